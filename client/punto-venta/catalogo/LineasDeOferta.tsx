/*
 * Draws the rows that offers bring into a sale, below those the cashier chose. Out of all priced
 * lines it keeps gifts and kits, as the rest have rows of their own. A gift can only be read,
 * while a kit has a quantity field whose valid values are dispatched as combosCambiados for the
 * offer behind it.
 */
import { ofertaDeGrupo } from "#domain/ofertas/lineaOferta";
import type { LineaOferta } from "#domain/ofertas/motor";
import { esKit } from "#domain/pedidos/lineas";
import { formatoCantidadPos, formatoDineroPos } from "#domain/punto-venta/formato";
import { UNIDADES_MAXIMAS } from "#domain/punto-venta/revisionVenta";
import { usePos } from "../caja/mostrador";
import { CampoDeLinea } from "./CampoDeLinea";
import styles from "./catalogo.module.css";

/** What offers add to a sale: gifts, combos and kits. */
export function LineasDeOferta({
  lineas,
  bloqueada,
}: {
  /**
   * May be the complete priced list; the cashier's own lines are sorted out here.
   */
  lineas: readonly LineaOferta[];
  bloqueada: boolean;
}) {
  // Keyed by the offer's group where there is one, since the same SKU may be given away by two
  // offers. The SKU serves only for lines without a group.
  return lineas
    .filter((linea) => linea.esBonificacion || esKit(linea))
    .map((linea) => (
      <LineaDeOferta key={linea.oferta_grupo_id ?? linea.sku} linea={linea} bloqueada={bloqueada} />
    ));
}

function LineaDeOferta({ linea, bloqueada }: { linea: LineaOferta; bloqueada: boolean }) {
  const { despachar } = usePos().mostrador;
  // A kit without listed components shows an empty description instead of failing.
  const { nombre = "", unidades, subtotal, componentes = [] } = linea;
  function elegirUnidades(cantidad: number) {
    // Anything but a whole number from 1 to UNIDADES_MAXIMAS is dropped without a message: 0, 2.5
    // and NaN dispatch nothing, so a kit can't be removed by typing 0.
    const posible = Number.isInteger(cantidad) && cantidad > 0 && cantidad <= UNIDADES_MAXIMAS;
    // A kit is addressed by its offer, not by a SKU, because its units are kept apart from the
    // lines of the cart.
    if (posible) despachar({ tipo: "combosCambiados", ofertaId: ofertaDeGrupo(linea), unidades: cantidad });
  }

  return (
    <li className={styles.linea} data-oferta>
      <div className={styles.producto}>
        <span className={styles.nombreLinea}>{nombre}</span>
        <span className={styles.dato}>
          {linea.esBonificacion
            ? `${formatoCantidadPos(unidades)} unidades bonificadas`
            : componentes.map(({ sku, qty = 1 }) => `${sku} × ${formatoCantidadPos(qty)}`).join(" · ")}
        </span>
      </div>
      <div className={styles.cantidades}>
        {esKit(linea) && (
          <CampoDeLinea
            className={styles.cantidad}
            aria-label={`Cantidad de combo ${nombre}`}
            value={unidades}
            disabled={bloqueada}
            onValueChange={elegirUnidades}
          />
        )}
        <strong className={styles.importe}>{formatoDineroPos(subtotal)}</strong>
      </div>
    </li>
  );
}
