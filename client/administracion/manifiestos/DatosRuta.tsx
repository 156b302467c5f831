import { type ReactNode, useId } from "react";
import { formatCop, sumarPesos } from "#domain/dinero";
import { contar } from "#domain/numero";
import type { PropsOficina } from "../../app/modulos";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { SelectorFecha } from "../../ui/pickers/SelectorFecha";
import styles from "./manifiesto.module.css";
import type { RutaNueva } from "./rutaNueva";
import type { PedidoPorDespachar } from "./usePedidosPorDespachar";

interface Props {
  ruta: RutaNueva;
  entregadores: PropsOficina["adminUsers"];
  pedidos: readonly PedidoPorDespachar[];
  textoBoton: string;
  /** Nothing may change while the route is on its way. */
  bloqueada: boolean;
  ocupado: boolean;
  alCambiar: (cambios: Partial<RutaNueva>) => void;
  alCrear: () => void;
}

const TIPOS = [
  ["URBANO", "Urbana"],
  ["VIAJERO", "Viajera"],
] as const;

/** Who delivers, where and when. */
export function DatosRuta(props: Props) {
  const { ruta, entregadores, pedidos, textoBoton, bloqueada, ocupado, alCambiar, alCrear } = props;
  const elegidos = new Set(ruta.pedidosIds);
  const total = sumarPesos(pedidos.filter(({ id }) => elegidos.has(id)).map((pedido) => pedido.total));
  const urbana = ruta.tipoDespacho === "URBANO";
  return (
    <section className={styles.datos} aria-label="Datos de la ruta">
      <fieldset className={styles.campos} disabled={bloqueada}>
        <Campo etiqueta="Entregador">
          {(id) => (
            <select
              id={id}
              data-control-size="standard"
              value={ruta.entregadorId}
              onChange={(evento) => alCambiar({ entregadorId: evento.target.value })}
            >
              <option value="">Seleccionar…</option>
              {entregadores.map((entregador) => (
                <option key={entregador.id} value={entregador.id}>
                  {entregador.displayName}
                </option>
              ))}
            </select>
          )}
        </Campo>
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
        <Campo etiqueta={urbana ? "Zona" : "Ciudad"}>
          {(id) => (
            <input
              id={id}
              type="text"
              data-control-size="standard"
              maxLength={80}
              value={ruta.lugar}
              onChange={(evento) => alCambiar({ lugar: evento.target.value })}
            />
          )}
        </Campo>
        {!urbana && (
          <Campo etiqueta="Kilómetros">
            {(id) => (
              <CampoCantidad
                fueraDeLimites="seAjusta"
                id={id}
                data-control-size="standard"
                decimales={1}
                emptyZero
                value={ruta.km}
                onValueChange={(km) => alCambiar({ km })}
              />
            )}
          </Campo>
        )}
        <div className={styles.campo}>
          <span>Día</span>
          <SelectorFecha
            fullWidth
            {...(styles.fecha && { buttonClassName: styles.fecha })}
            buttonLabel="Día de la ruta"
            value={ruta.fecha}
            onChange={(fecha) => alCambiar({ fecha })}
          />
        </div>
      </fieldset>
      <div className={styles.cierre}>
        <p className={styles.resumen} aria-live="polite">
          <strong>{contar(elegidos.size, "pedido")}</strong>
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

function Campo({ etiqueta, children }: { etiqueta: string; children: (id: string) => ReactNode }) {
  const id = useId();
  return (
    <div className={styles.campo}>
      <label htmlFor={id}>{etiqueta}</label>
      {children(id)}
    </div>
  );
}
