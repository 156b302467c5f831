/*
 * Draws the purchases of a client as a timeline or as a table, both built from the same two
 * helpers. First plegar cuts the list to what the fold allows and makes the button that toggles
 * it; then useFilas picks the rows near the visible part of the scrolling frame and gives the
 * heights that stand in for the rest. The fold state belongs to the parent and comes in through
 * props, so neither view keeps any of its own.
 */
import { useVirtualizer } from "@tanstack/react-virtual";
import { type ReactNode, useRef } from "react";
import { formatKardexCurrency, formatKardexDate } from "#domain/clientes/kardex/formato";
import type { PedidoKardex } from "#domain/clientes/kardex/indice";
import { aNumero } from "#domain/numero";
import { BotonAccion } from "../../ui/toolbar";
import { textoSinCompras } from "./historialDesconocido";
import { KardexIcons } from "./iconos";
import styles from "./kardex.module.css";
import type { Carga } from "./useKardex";

interface Props {
  /** Newest first. */
  historial: readonly PedidoKardex[];
  /**
   * Read only when there are no orders, to choose the words for the empty list.
   */
  carga: Carga;
  desplegado: boolean;
  onAlternar: () => void;
}

/**
 * The rest of the props, desplegado and onAlternar, travels on to plegar as one object. The
 * virtualizer must count visibles and not historial, or a folded list would keep the scroll height
 * of the full one.
 */
export function LineaDeTiempo({ historial, carga, ...plegado }: Props) {
  const { visibles, boton } = plegar(historial, 10, plegado);
  const { marco, filas, antes, despues } = useFilas(visibles.length, 62);
  return (
    <section className={styles.tarjeta}>
      <h2 className={styles.titulo}>Historial de Compras</h2>
      {historial.length === 0 && (
        <p className={styles.vacio}>{textoSinCompras(carga, "Sin compras registradas")}</p>
      )}
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reachable by keyboard */}
      <section ref={marco} className={styles.marcoAlto} tabIndex={0} aria-label="Historial de compras">
        <ol className={styles.tiempo} style={{ paddingTop: antes, paddingBottom: despues }}>
          {filas.map(({ index }) => {
            const pedido = visibles[index];
            return (
              pedido && (
                <li key={index}>
                  <span className={styles.glifo}>
                    <KardexIcons.ShoppingCart />
                  </span>
                  <span className={styles.compra}>
                    <strong>#{numeroDe(pedido)}</strong>
                    <span className={styles.menor}>
                      {pedido.items?.length ?? 0} productos - {unidadesDe(pedido)} uds
                    </span>
                  </span>
                  <span className={styles.importe}>
                    <strong>{formatKardexCurrency(aNumero(pedido.total))}</strong>
                    <span className={styles.menor}>{formatKardexDate(pedido.fecha)}</span>
                  </span>
                </li>
              )
            );
          })}
        </ol>
      </section>
      {boton}
    </section>
  );
}

/**
 * States outside this table get the tone "info", and so does a missing state, which is shown as
 * "N/A".
 */
const TONO_DE_ESTADO: Readonly<Record<string, string>> = { ENTREGADO: "success", PENDIENTE: "warning" };

export function KardexDetallado({ historial, carga, ...plegado }: Props) {
  const { visibles, boton } = plegar(historial, 15, plegado);
  // Called before the check for an empty history, since React needs hooks in the same order at
  // every render. The 48 is the row height in pixels, against 62 in the timeline.
  const { marco, filas, antes, despues } = useFilas(visibles.length, 48);
  return (
    <section className={styles.tarjeta}>
      <h2 className={styles.titulo}>Kardex de Compras</h2>
      {historial.length === 0 ? (
        <p className={styles.vacio}>{textoSinCompras(carga, "Sin compras")}</p>
      ) : (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reachable by keyboard
        <section ref={marco} className={styles.marcoAlto} tabIndex={0} aria-label="Kardex de compras">
          <table className={styles.detalle}>
            <thead>
              <tr>
                <th>Fecha</th>
                <th>Factura</th>
                <th>Vendedor</th>
                <th>Items</th>
                <th>Uds</th>
                <th>Total</th>
                <th>Estado</th>
              </tr>
            </thead>
            <tbody>
              <Hueco alto={antes} />
              {filas.map(({ index }) => {
                // Widened locally because creado_por isn't part of PedidoKardex; it names the
                // seller when vendedorNombre is missing or empty.
                const pedido: (PedidoKardex & { creado_por?: string }) | undefined = visibles[index];
                if (!pedido) return null;
                const { estado = "" } = pedido;
                return (
                  <tr key={index}>
                    <td>
                      <strong>{formatKardexDate(pedido.fecha)}</strong>
                    </td>
                    <td className={styles.factura}>#{numeroDe(pedido)}</td>
                    <td>{pedido.vendedorNombre || pedido.creado_por || "-"}</td>
                    <td>{pedido.items?.length ?? 0}</td>
                    <td>{unidadesDe(pedido)}</td>
                    <td>{formatKardexCurrency(aNumero(pedido.total))}</td>
                    <td>
                      <span className={styles.estado} data-tono={TONO_DE_ESTADO[estado] ?? "info"}>
                        {estado || "N/A"}
                      </span>
                    </td>
                  </tr>
                );
              })}
              <Hueco alto={despues} />
            </tbody>
          </table>
        </section>
      )}
      {boton}
    </section>
  );
}

/** A good client has thousands of orders: only those in view are drawn. */
function useFilas(cuantas: number, alto: number) {
  const marco = useRef<HTMLDivElement>(null);
  // Until the frame has been measured, initialRect stands in for it, so the first render already
  // has rows: at 62 pixels each, 640 hold about 11, and overscan adds up to 12 more beyond the
  // edge.
  const lista = useVirtualizer({
    count: cuantas,
    // Passed as a function because the ref is still null during the first render and is filled
    // only once the frame is mounted.
    getScrollElement: () => marco.current,
    // Rows aren't measured after drawing, so this height is taken as exact. If the styles make a
    // row taller or shorter, alto has to change with them, or the scroll positions drift.
    estimateSize: () => alto,
    overscan: 12,
    initialRect: { width: 0, height: 640 },
  });
  const filas = lista.getVirtualItems();
  // antes and despues replace the rows left out, so that the scrollbar keeps the length of the
  // whole list. With 100 rows of 62 pixels and rows 20 to 44 drawn, antes is 20 × 62 = 1240 and
  // despues is 6200 − 2790 = 3410. With no rows both are 0.
  return {
    marco,
    filas,
    antes: filas[0]?.start ?? 0,
    despues: lista.getTotalSize() - (filas.at(-1)?.end ?? 0),
  };
}

/**
 * A table body can't be padded as the timeline's list is, so a blank row takes up the height. At 0
 * it yields false, which React draws as nothing.
 */
function Hueco({ alto }: { alto: number }) {
  return alto > 0 && <tr aria-hidden style={{ height: alto }} />;
}

/**
 * The cut keeps the start of the list, which is the newest part only because historial comes
 * newest first. The button appears only when there is something to hide: 11 orders get one at a
 * limit of 10 and none at 15.
 */
function plegar(
  historial: readonly PedidoKardex[],
  pocos: number,
  { desplegado, onAlternar }: Pick<Props, "desplegado" | "onAlternar">,
): { visibles: readonly PedidoKardex[]; boton: ReactNode } {
  return {
    visibles: desplegado ? historial : historial.slice(0, pocos),
    boton: historial.length > pocos && (
      <BotonAccion className={styles.alternar} aria-expanded={desplegado} onClick={onAlternar}>
        {desplegado ? "Ver menos" : `Ver todo - ${historial.length}`}
      </BotonAccion>
    ),
  };
}

/**
 * An empty invoice number counts as missing too, and the last six characters of the id stand in:
 * "p-1234567" gives "234567". With neither, the result is an empty string.
 */
function numeroDe({ facturaNum, id = "" }: PedidoKardex): string {
  return facturaNum || id.slice(-6);
}

/**
 * A line counts by qty, and by unidades only where qty is null or undefined; a qty of 0 stays and
 * doesn't fall through. An order without items adds up to 0.
 */
function unidadesDe({ items = [] }: PedidoKardex): number {
  return items.reduce((suma, linea) => suma + aNumero(linea.qty ?? linea.unidades), 0);
}
