/*
 * Lists the products a client buys most, as a ranked table cut to a number of rows that the user
 * sets. The ranking isn't worked out here: rows appear in the order of favoritos, and the place
 * number is simply the position in it. Dates of the last purchase come from a separate lookup by
 * sku, ultimasFacturas, and are joined to each row as it is drawn.
 */
import { useId, useState } from "react";
import { formatKardexCurrency, formatKardexDate } from "#domain/clientes/kardex/formato";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { useViewportBelow } from "../../ui/viewport";
import { textoSinCompras } from "./historialDesconocido";
import styles from "./kardex.module.css";
import type { Kardex } from "./useKardex";

/** What the client buys most. */
export function KardexFavoritesSection({ kardex }: { kardex: Kardex }) {
  // Kept as the user set it, even above the number of favourites: with 4 products and a value of
  // 10, slice just returns the 4. The field takes 1 as its minimum, so the table isn't cut to
  // nothing.
  const [cuantos, setCuantos] = useState(10);
  const estrecha = useViewportBelow();
  // Ties the label to the number field with an id that stays unique if the section appears more
  // than once on a page.
  const id = useId();
  const { favoritos, ultimasFacturas, cargas } = kardex;
  // The position starts at 0, so puesto < 3 marks places 1 to 3. React writes data-primeros as
  // "true" or "false" instead of leaving it out, so styles must match the value and not just the
  // attribute. Rows are keyed by sku, or by nombre where the sku is empty, and those keys must not
  // repeat. A sku absent from ultimasFacturas shows a dash for its date.
  return (
    <section className={styles.tarjeta} aria-label="Productos favoritos">
      <div className={styles.cabecera}>
        <h2 className={styles.titulo}>{estrecha ? "Favoritos" : "Productos Favoritos"}</h2>
        <span className={styles.cuantos}>
          <label htmlFor={id}>Mostrar:</label>
          <CampoCantidad
            fueraDeLimites="seAjusta"
            id={id}
            className="input"
            data-control-size="compact"
            min={1}
            value={cuantos}
            onValueChange={setCuantos}
          />
        </span>
        <span className={styles.menor}>Total: {favoritos.length}</span>
      </div>
      {favoritos.length === 0 ? (
        <p role="status" className={styles.vacio}>
          {textoSinCompras(cargas.historial, "Este cliente todavía no tiene productos comprados.")}
        </p>
      ) : (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reachable by keyboard
        <section className={styles.marcoAncho} tabIndex={0} aria-label="Lista de favoritos">
          <table className={styles.favoritos}>
            <thead>
              <tr>
                <th>
                  <span className={styles.oculto}>Puesto</span>
                </th>
                <th>Producto</th>
                <th>Uds</th>
                <th>Monto</th>
                <th>Pedidos</th>
                <th>Última compra</th>
              </tr>
            </thead>
            <tbody>
              {favoritos
                .slice(0, cuantos)
                .map(({ sku, nombre, presentacion, qty, total, pedidos }, puesto) => (
                  <tr key={sku || nombre}>
                    <td>
                      <span className={styles.puesto} data-primeros={puesto < 3}>
                        {puesto + 1}
                      </span>
                    </td>
                    <td>
                      <strong>{nombre}</strong>
                      <span className={styles.menor}>{[sku, presentacion].filter(Boolean).join(" • ")}</span>
                    </td>
                    <td>
                      {qty} <span className={styles.menor}>uds</span>
                    </td>
                    <td>
                      {formatKardexCurrency(total)} <span className={styles.menor}>total</span>
                    </td>
                    <td>
                      {pedidos} <span className={styles.menor}>pedidos</span>
                    </td>
                    <td>{ultimasFacturas.has(sku) ? formatKardexDate(ultimasFacturas.get(sku)) : "—"}</td>
                  </tr>
                ))}
            </tbody>
          </table>
        </section>
      )}
    </section>
  );
}
