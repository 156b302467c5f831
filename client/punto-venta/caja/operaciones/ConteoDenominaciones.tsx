/*
 * Handles a cash count as a list of denominations with a quantity each: one part makes the empty
 * list, one edits it and one prints it. The editor holds no state: a typed quantity goes out
 * through onChange as a new list, and the figures move once the owner passes that list back.
 * Subtotals and total both come from sumarConteo, so they follow the same rule.
 */
import { formatoDineroPos } from "#domain/punto-venta/formato";
import { type ConteoDenominacion, sumarConteo } from "#domain/punto-venta/turno";
import { CampoCantidad } from "../../../ui/fields/CampoCantidad";
import { enterGoesOn } from "../../../ui/forms/enterGoesOn";
import styles from "./operaciones.module.css";

/**
 * Limits the quantity of one row, not the total.
 */
const CANTIDAD_MAXIMA = 1_000_000;

/** A drawer counted note by note and coin by coin. */
export function ConteoDenominaciones({
  conteo,
  onChange,
}: {
  /**
   * The position in this list leads a row back to its entry, and valor is the React key, so a
   * denomination may stand in it only once.
   */
  conteo: readonly ConteoDenominacion[];
  /**
   * Gets a new array, because with() copies the list and replaces one entry. Typing 3 in the
   * second row of 50000 × 0, 20000 × 0 gives 50000 × 0, 20000 × 3.
   */
  onChange: (conteo: readonly ConteoDenominacion[]) => void;
}) {
  return (
    <div className={styles.conteo}>
      <p className={styles.nota}>Indica cuántos billetes o monedas hay de cada valor.</p>
      <table className={styles.tabla} onKeyDown={enterGoesOn}>
        <thead>
          <tr>
            <th scope="col">Denominación</th>
            <th scope="col">Cantidad</th>
            <th scope="col">Subtotal</th>
          </tr>
        </thead>
        <tbody>
          {conteo.map(({ valor, cantidad }, posicion) => (
            <tr key={valor}>
              <th scope="row">{formatoDineroPos(valor)}</th>
              <td>
                <CampoCantidad
                  data-control-size="compact"
                  aria-label={`Cantidad de ${formatoDineroPos(valor)}`}
                  placeholder="0"
                  emptyZero
                  value={cantidad}
                  max={CANTIDAD_MAXIMA}
                  onValueChange={(contada) => onChange(conteo.with(posicion, { valor, cantidad: contada }))}
                />
              </td>
              <td>{formatoDineroPos(sumarConteo([{ valor, cantidad }]))}</td>
            </tr>
          ))}
        </tbody>
      </table>
      <p className={styles.totalContado}>
        <span>Total contado</span>
        <output>{formatoDineroPos(sumarConteo(conteo))}</output>
      </p>
    </div>
  );
}

/** Nothing counted yet, in the order of the register's list. */
export function conteoVacio(denominaciones: readonly number[]): ConteoDenominacion[] {
  // Zeros rather than missing rows, so that the editor has a line to fill in for each
  // denomination.
  return denominaciones.map((valor) => ({ valor, cantidad: 0 }));
}

/** For a report: what there is none of needs no line. */
export function TablaConteo({ conteo }: { conteo: readonly ConteoDenominacion[] }) {
  // Rows at 0 are filtered out of the view only; conteo itself stays whole. A count of nothing
  // leaves just the header.
  return (
    <table className={styles.tabla}>
      <thead>
        <tr>
          <th scope="col">Denominación</th>
          <th scope="col">Cantidad</th>
          <th scope="col">Subtotal</th>
        </tr>
      </thead>
      <tbody>
        {conteo
          .filter(({ cantidad }) => cantidad > 0)
          .map(({ valor, cantidad }) => (
            <tr key={valor}>
              <th scope="row">{formatoDineroPos(valor)}</th>
              <td>{cantidad}</td>
              <td>{formatoDineroPos(sumarConteo([{ valor, cantidad }]))}</td>
            </tr>
          ))}
      </tbody>
    </table>
  );
}
