/*
 * Lists the orders that wait for a route and lets them be searched and marked, one by one or
 * together. The search text is the one state kept here; the selection belongs to the parent, which
 * gets a complete new list of ids through alElegir after each change. Orders pass through
 * buscarPedidos first, and both the table and the button for all work on what it leaves visible,
 * so ids hidden by the search stay selected. Loading, failure and missing access each have their
 * own text or notice.
 */
import { useState } from "react";
import { formatCop } from "#domain/dinero";
import { NO_VE_LOS_PEDIDOS } from "#domain/permisos/copiaPedidos";
import { diaEscrito } from "#domain/tiempo";
import { Falla } from "../../ui/lists/Falla";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { VerMas } from "../../ui/lists/VerMas";
import { BotonAccion, Buscador, Casilla } from "../../ui/toolbar";
import styles from "./manifiesto.module.css";
import { buscarPedidos } from "./rutaNueva";
import type { PedidoPorDespachar } from "./usePedidosPorDespachar";

interface Props {
  /** Null while they are being loaded. */
  pedidos: readonly PedidoPorDespachar[] | null;
  /** Older ones wait, too, and come when they are asked for. */
  hayMas: boolean;
  cargandoMas: boolean;
  falla: boolean;
  /** They aren't for the person who works here. */
  sinAcceso: boolean;
  /**
   * May hold ids that the search hides at the moment, so a change here must start from this list
   * and not from the visible rows.
   */
  elegidos: readonly string[];
  bloqueada: boolean;
  alElegir: (ids: readonly string[]) => void;
  alCargarMas: () => void;
  alReintentar: () => void;
}

/** The orders that wait for a route. */
export function ListaPedidos(props: Props) {
  const { pedidos, hayMas, cargandoMas, falla, sinAcceso, elegidos, bloqueada, alElegir } = props;
  const { alCargarMas, alReintentar } = props;
  const [consulta, setConsulta] = useState("");
  const visibles = buscarPedidos(pedidos ?? [], consulta);
  const marcados = new Set(elegidos);
  // What the button for all may add. An order on its way or delivered before is left out here, yet
  // its own checkbox still works, for whoever wants to send it out again.
  const libres = visibles.filter(
    ({ rutaSinCerrar, enCamino, seEntrego }) => !rutaSinCerrar && !enCamino && !seEntrego,
  );
  // The length check matters because `every` is true for an empty list, which would count as all
  // chosen when nothing can be.
  const todos = libres.length > 0 && libres.every(({ id }) => marcados.has(id));

  const alternar = (id: string) =>
    alElegir(marcados.has(id) ? elegidos.filter((otro) => otro !== id) : [...elegidos, id]);
  const alternarTodos = () => {
    // Adding takes the free orders, removing takes the visible ones, also those marked by hand.
    // With "x" hidden by the search, "a" marked and "a" and "b" free, [a, x] becomes [x, a, b];
    // the next click leaves [x].
    const ids = new Set((todos ? visibles : libres).map(({ id }) => id));
    const otros = elegidos.filter((id) => !ids.has(id));
    alElegir(todos ? otros : [...otros, ...ids]);
  };

  // An order on a route that isn't closed can't be ticked, because it would then be on two at
  // once.
  const casilla = ({ id, factura, rutaSinCerrar }: PedidoPorDespachar) => (
    <Casilla
      etiquetaAccesible={`Elegir ${factura}`}
      disabled={bloqueada || rutaSinCerrar !== undefined}
      checked={marcados.has(id)}
      onChange={() => alternar(id)}
    />
  );

  return (
    <section className={styles.pedidos} aria-label="Pedidos por despachar">
      <div className={styles.herramientas}>
        <Buscador
          etiquetaAccesible="Buscar pedido, cliente o ciudad"
          value={consulta}
          onChange={(evento) => setConsulta(evento.target.value)}
          onClear={() => setConsulta("")}
        />
        {libres.length > 0 && (
          <BotonAccion activo={todos} disabled={bloqueada} onClick={alternarTodos}>
            {todos ? "Quitar todos" : "Elegir todos"}
          </BotonAccion>
        )}
      </div>
      {falla && <Falla texto="No se pudieron consultar los pedidos." alReintentar={alReintentar} />}
      <Tabla
        etiqueta="Pedidos por despachar"
        columnas={[{ titulo: "Elegir", marca: true, celda: casilla }, ...COLUMNAS]}
        filas={visibles}
        ocupada={pedidos === null && !falla && !sinAcceso}
        vacia={sinAcceso ? NO_VE_LOS_PEDIDOS : textoVacio({ pedidos, hayMas, falla, consulta })}
      />
      <VerMas
        texto="Pedidos más antiguos"
        lista={{ hayMas, cargandoMas, loading: false, cargarMas: alCargarMas, errorAlCargarMas: undefined }}
      />
    </section>
  );
}

/**
 * Kept outside the component since nothing here depends on its state; the checkbox column does,
 * and is put in front at each render.
 */
const COLUMNAS: readonly Columna<PedidoPorDespachar>[] = [
  {
    titulo: "Cliente",
    principal: true,
    celda: ({ cliente, nota }) => (
      <>
        {cliente}
        {nota && <small>{nota}</small>}
      </>
    ),
  },
  { titulo: "Factura", sola: true, celda: ({ factura }) => factura },
  { titulo: "Ciudad", sola: true, celda: ({ ciudad }) => ciudad },
  { titulo: "Fecha", sola: true, celda: ({ fecha }) => diaEscrito(fecha) },
  { titulo: "Total", importe: true, celda: ({ total }) => formatCop(total) },
];

function textoVacio({
  pedidos,
  hayMas,
  falla,
  consulta,
}: Pick<Props, "pedidos" | "hayMas" | "falla"> & { consulta: string }) {
  // After a failure this gives false instead of a text, since the notice above the table already
  // tells of it and nothing is being loaded any more.
  if (pedidos === null) return !falla && "Consultando los pedidos…";
  // Asked before the search texts: an empty list without a search means that no order waits, not
  // that none matches.
  if (consulta === "") return "No hay pedidos por despachar. Aparecen aquí cuando se facturan.";
  return hayMas
    ? "Ninguno de los pedidos más recientes coincide con la búsqueda."
    : "Ningún pedido coincide con la búsqueda.";
}
