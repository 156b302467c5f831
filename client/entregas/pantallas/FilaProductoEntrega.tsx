/*
 * Draws one line of an order as a table row, with the delivered quantity in an editable field.
 * Both edits, the quantity and the cause of a shortfall, are dispatched with the line's position
 * and not its sku, so posicion must be the line's index in cobro.lineasEntrega. The new values
 * return through the linea prop.
 */
import { CAUSAS_FALTANTE } from "#domain/entregas/novedades";
import type { LineaEntrega } from "#domain/entregas/registros";
import { decimalesDe, enCifras } from "#domain/numero";
import { claseDeLinea, deOtraBodega, presentacionDe } from "#domain/pedidos/lineas";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { importe } from "../importe";
import { usePanel } from "../panel/PanelContext";
import styles from "./cobro.module.css";

export function FilaProductoEntrega({
  linea,
  posicion,
  pedida,
  valor,
}: {
  linea: LineaEntrega;
  posicion: number;
  /** The line of the order behind it. */
  pedida: LineaPedido | undefined;
  /** What it adds to the amount due. */
  valor: number;
}) {
  const { panel } = usePanel();
  const presentacion = presentacionDe(linea);
  const { nombre, sku, cantidadEntregada, cantidadSolicitada, causaNovedad } = linea;
  // With 3 ordered and 2 delivered the row is marked and asks for a cause; at 3 of 3 the selector
  // goes away.
  const incompleta = cantidadEntregada < cantidadSolicitada;
  // Taken from the ordered quantity, not the delivered one, so the field keeps its precision while
  // he types. More than zero decimals makes it a weight field.
  const decimales = decimalesDe(cantidadSolicitada);
  return (
    <tr className={incompleta ? styles.incompleta : undefined}>
      <td>
        <span className={styles.producto}>{nombre}</span>
        <span className={styles.sku}>
          {sku}
          {presentacion && ` • ${presentacion}`}
        </span>
        {pedida?.bodegaSalida && <span className={styles.sku}>{deOtraBodega(pedida)}</span>}
        {pedida && claseDeLinea(pedida) !== "venta" && (
          <span className={styles.recoger}>{porRecoger(pedida)}</span>
        )}
        {incompleta && (
          <select
            className={styles.causa}
            data-control-size="compact"
            aria-label={`Motivo del faltante de ${nombre}`}
            value={causaNovedad}
            onChange={({ target }) => {
              // A select gives back a plain string. Looking it up in the list yields the typed
              // cause, and a value that isn't there dispatches nothing.
              const elegida = CAUSAS_FALTANTE.find(({ causa }) => causa === target.value);
              if (elegida) panel.despachar({ tipo: "causaCambiada", posicion, causa: elegida.causa });
            }}
          >
            {CAUSAS_FALTANTE.map(({ causa, label }) => (
              <option key={causa} value={causa}>
                {label}
              </option>
            ))}
          </select>
        )}
      </td>
      <td>
        <CampoCantidad
          fueraDeLimites="seAjusta"
          className={styles.cantidad}
          max={cantidadSolicitada}
          decimales={decimales}
          esPeso={decimales > 0}
          data-control-size="standard"
          aria-label={`Cantidad entregada de ${nombre}`}
          value={cantidadEntregada}
          onFocus={({ target }) => target.select()}
          onValueChange={(cantidad) => panel.despachar({ tipo: "cantidadCambiada", posicion, cantidad })}
        />
        <span className={styles.solicitada}>/{enCifras(cantidadSolicitada)}</span>
      </td>
      <td>{importe(valor)}</td>
    </tr>
  );
}

/** What goes back into the truck. */
function porRecoger({ cambioRecibido: recibido }: LineaPedido): string {
  // The caller has already ruled out plain sales, so a line without goods received in exchange is
  // taken for a return. For an exchange, an empty name falls back to the sku as a missing one
  // does, which is why this is || and not ??.
  if (!recibido) return "Devolución: se recoge";
  return `Cambio: se recoge ${enCifras(recibido.unidades)} × ${recibido.nombre || recibido.sku}`;
}
