/*
 * Lists the goods that the deliverer has to collect for exchanges, with product, packaging and
 * quantity. It does no filtering: the caller passes the rows that belong here, and each is drawn
 * in the given order.
 */
import { enCifras } from "#domain/numero";
import type { FilaDeFactura } from "#domain/pedidos/filasFactura";
import { presentacionDe } from "#domain/pedidos/lineas";
import { DevolucionInventarioBadge } from "./Insignias";
import styles from "./lineas.module.css";

/** What exchanges bring back: whoever delivers has to know what to take along. */
export function CambiosARecogerSection({ items }: { items: readonly FilaDeFactura[] }) {
  // No rows, no section: otherwise the heading would stand alone.
  if (items.length === 0) return null;
  // Rows are keyed by their original index, as one SKU may occur in several lines. The badge gets
  // reintegrarInventario only when it is exactly false; a missing value leaves the prop out, and
  // the badge's own default applies.
  return (
    <section className={styles.porRecoger} aria-label="Cambios a recoger">
      <h3>CAMBIOS A RECOGER</h3>
      {items.map(({ linea, indiceOriginal }) => (
        <div key={indiceOriginal} className={styles.recogida}>
          <div className={styles.recogidaProducto}>
            <strong>{linea.nombre}</strong>
            <span>
              {linea.sku} · {presentacionDe(linea) || "—"}
            </span>
            {linea.cambioRecibido && linea.cambioRol === "recoger" && (
              <>
                <DevolucionInventarioBadge
                  {...(linea.cambioRecibido.reintegrarInventario === false && {
                    reintegrarInventario: false,
                  })}
                />
                <span>Motivo: {linea.cambioRecibido.motivo}</span>
              </>
            )}
          </div>
          <div className={styles.recogidaCantidad}>
            <span>CANTIDAD</span>
            <strong>{enCifras(linea.unidades, 6)}</strong>
          </div>
        </div>
      ))}
    </section>
  );
}
