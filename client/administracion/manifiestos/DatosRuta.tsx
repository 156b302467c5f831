/*
 * Draws the form for a delivery route beside its orders: who takes it, of which type, where and
 * when, with the sum of the chosen orders and what the delivery person would earn. The route
 * belongs to the caller, who gets edits as partial objects through alCambiar and the press of the
 * button through alCrear. The route holds order ids only, so the orders are looked up in pedidos,
 * and both the sum and the expected pay come from those found. The current rates serve the note on
 * kilometres and the pay.
 */
import { formatCop, sumarPesos } from "#domain/dinero";
import { calcularTarifaManifiesto, type TarifasVigentes, tarifasDeRuta } from "#domain/entregas/tarifa";
import { opcionesDePersonas } from "#domain/identidad/usuario";
import { aNumero, contar } from "#domain/numero";
import type { PropsOficina } from "../../app/modulos";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoFecha } from "../../ui/fields/CampoFecha";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Aviso } from "../../ui/forms/Aviso";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { pagoEscrito } from "./KilometrosRuta";
import styles from "./manifiesto.module.css";
import type { RutaNueva } from "./rutaNueva";
import { useTarifas } from "./TarifasDeHoy";
import type { PedidoPorDespachar } from "./usePedidosPorDespachar";

interface Props {
  ruta: RutaNueva;
  entregadores: PropsOficina["adminUsers"];
  /** The people haven't come. */
  sinPersonas: boolean;
  pedidos: readonly PedidoPorDespachar[];
  textoBoton: string;
  /** Nothing may change while the route is on its way. */
  bloqueada: boolean;
  ocupado: boolean;
  alCambiar: (cambios: Partial<RutaNueva>) => void;
  alCrear: () => void;
}

/**
 * The const assertion keeps the values as literals, so they fit the route's own type when one is
 * chosen.
 */
const TIPOS = [
  ["URBANO", "Urbana"],
  ["VIAJERO", "Viajera"],
] as const;

/** Who delivers, where and when. */
export function DatosRuta(props: Props) {
  const { ruta, entregadores, sinPersonas, pedidos, textoBoton, bloqueada, ocupado } = props;
  const { alCambiar, alCrear } = props;
  // A set, so that an order listed twice counts once and each lookup below is quick.
  const ids = new Set(ruta.pedidosIds);
  const elegidos = pedidos.filter(({ id }) => ids.has(id));
  const total = sumarPesos(elegidos.map((pedido) => pedido.total));
  const urbana = ruta.tipoDespacho === "URBANO";
  // Undefined hides the expected pay altogether, while null is passed on to it as an answer.
  const tarifas = useTarifas(ruta);
  // A blocked route locks the fields but not the button, which depends on ocupado alone and takes
  // its text from the caller. Zone and city are one field, lugar, so what was typed stays when the
  // type changes. The kilometres stay in the route as well, though their field is shown for
  // travelling routes only.
  return (
    <section className={styles.datos} aria-label="Datos de la ruta">
      <fieldset className={styles.campos} disabled={bloqueada}>
        <CampoSeleccion
          etiqueta="Entregador *"
          nota={
            entregadores.length === 0 &&
            (sinPersonas ? <PorLlegar lista="las personas" /> : "Nadie puede llevar rutas.")
          }
          opciones={[{ valor: "", etiqueta: "Seleccionar…" }, ...opcionesDePersonas(entregadores)]}
          value={ruta.entregadorId}
          onValueChange={(entregadorId) => alCambiar({ entregadorId })}
        />
        <div className={styles.campo} role="radiogroup" aria-label="Tipo de ruta">
          <span>Tipo de ruta</span>
          <div className={styles.tipos}>
            {TIPOS.map(([tipoDespacho, etiqueta]) => (
              <label key={tipoDespacho}>
                <input
                  type="radio"
                  name="tipoDespacho"
                  checked={ruta.tipoDespacho === tipoDespacho}
                  onChange={() => alCambiar({ tipoDespacho })}
                />
                {etiqueta}
              </label>
            ))}
          </div>
        </div>
        <CampoTexto
          etiqueta={urbana ? "Zona *" : "Ciudad *"}
          maxLength={80}
          value={ruta.lugar}
          onValueChange={(lugar) => alCambiar({ lugar })}
        />
        {!urbana && (
          <CampoCantidad
            etiqueta="Kilómetros"
            fueraDeLimites="seAjusta"
            decimales={1}
            emptyZero
            // A zero too many is seen in pesos.
            nota={tarifas && ruta.km > 0 && pagoEscrito({ valorKm: aNumero(tarifas.valorKm) }, ruta.km)}
            value={ruta.km}
            onValueChange={(km) => alCambiar({ km })}
          />
        )}
        <CampoFecha etiqueta="Día *" value={ruta.fecha} onValueChange={(fecha) => alCambiar({ fecha })} />
      </fieldset>
      {tarifas !== undefined && elegidos.length > 0 && (
        <PagoPrevisto ruta={ruta} tarifas={tarifas} elegidos={elegidos} />
      )}
      <div className={styles.cierre}>
        <p className={styles.resumen} aria-live="polite">
          <strong>{contar(ids.size, "pedido")}</strong>
          <span>{formatCop(total)}</span>
        </p>
        <button
          type="button"
          className={styles.crear}
          data-control-size="large"
          disabled={ocupado}
          onClick={alCrear}
        >
          {textoBoton}
        </button>
      </div>
    </section>
  );
}

interface PropsPago {
  ruta: RutaNueva;
  tarifas: TarifasVigentes | null;
  elegidos: readonly PedidoPorDespachar[];
}

/** What the delivery person will get for this route. Without it, missing rates would only be noticed when he is paid. */
function PagoPrevisto({ ruta: { tipoDespacho, km }, tarifas, elegidos }: PropsPago) {
  // Kilometres typed before the type was changed don't count: an urban route that still holds km
  // 120 is calculated with kmRuta 0.
  const ruta = { tipoDespacho, kmRuta: tipoDespacho === "VIAJERO" ? km : 0 };
  // The rates are laid over the route, giving the calculation one object shaped like a stored
  // manifest.
  const manifiesto = { ...ruta, ...tarifasDeRuta(ruta, tarifas) };
  const { tarifaBase } = calcularTarifaManifiesto(manifiesto, elegidos);
  // When a share of the collected money is part of the rates, the amount holds only if every
  // chosen order is paid, and the sentence says so.
  if (tarifaBase > 0) {
    const siRecauda = manifiesto.porcentajeRecaudo > 0 ? " si recauda todo" : "";
    return <p className={styles.pago}>{`El entregador gana ${formatCop(tarifaBase)}${siRecauda}.`}</p>;
  }
  // Its kilometres have still to be typed.
  if (tipoDespacho === "VIAJERO" && km === 0 && manifiesto.valorKm > 0) return null;
  // Reached when the pay comes to nothing for want of a rate. A travelling route with km 0 and
  // valorKm 0 gets here at once, as typing kilometres wouldn't help; with a valorKm above 0 it has
  // returned null before.
  const tarifa = tipoDespacho === "VIAJERO" ? "Tarifa viajera" : "Tarifa urbana";
  return <Aviso>{`El entregador no gana nada con esta ruta. Revisa en Ajustes la "${tarifa}".`}</Aviso>;
}
