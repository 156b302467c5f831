/*
 * Draws how far a seller has come with one incentive, from a count that is handed in. The cases
 * without figures are settled first, each by an early return: nothing to count, still counting,
 * and unreadable. What remains is a result, drawn either product by product or as one total
 * against its goal, with a bar for each.
 */
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import type { AvanceIncentivo } from "#domain/kpi/calculo/remuneracion";
import { incentiveAmount } from "../../incentivos";
import { BarraAvance } from "../../ui/lists/BarraAvance";
import styles from "./incentivos.module.css";

/** Null where nothing counts it. */
export type Contado = AvanceIncentivo | "ILEGIBLE" | null;

/** How far a seller has come with an incentive; undefined while it is counted. */
export function Avance({ incentivo, avance }: { incentivo: IncentiveRule; avance: Contado | undefined }) {
  if (avance === null) return null;
  if (avance === undefined) return <p className={styles.avance}>Contando tu avance…</p>;
  if (avance === "ILEGIBLE") {
    return <p className={styles.avance}>No se pudo contar tu avance. La oficina puede revisarlo.</p>;
  }
  const { logrado, meta, porcentaje, productos } = avance;
  const titulo = incentivo.title || "tu incentivo";
  // The presence of the list decides, not its length: an empty one also comes this way and shows
  // only the overall percentage. With two or more products the text explains that the one furthest
  // behind sets that percentage.
  if (productos) {
    return (
      <div className={styles.avance}>
        <p>
          Vas en el <strong>{enteros(porcentaje)} %</strong>
          {productos.length > 1 && ": cuenta el producto que va más atrás"}
        </p>
        <ul className={styles.productos}>
          {productos.map(({ sku, name, actual, assigned, percent }) => (
            <li key={sku}>
              <span>{name || sku}</span>
              <span className={styles.cifras}>
                <strong>{incentiveAmount(incentivo, actual)}</strong> de{" "}
                {incentiveAmount(incentivo, assigned)} · {enteros(percent)} %
              </span>
              <BarraAvance nombre={`Avance de ${name || sku}, ${titulo}`} avance={actual} meta={assigned} />
            </li>
          ))}
        </ul>
      </div>
    );
  }
  return (
    <div className={styles.avance}>
      <p>
        Llevas <strong>{incentiveAmount(incentivo, logrado)}</strong> de {incentiveAmount(incentivo, meta)} ·{" "}
        {enteros(porcentaje)} %
      </p>
      <BarraAvance nombre={`Avance de ${titulo}`} avance={logrado} meta={meta} />
      {incentivo.metricType === "SALES_VOLUME" && <p>Cuentan los pedidos entregados</p>}
    </div>
  );
}

/** Never more than was reached: 99.9 % isn't won. */
function enteros(porcentaje: number): number {
  // Rounds down, but first adds a ten-millionth so that a floating point error doesn't cost a
  // whole percent: 0.29 * 100 gives 28.999999999999996 and still becomes 29, while 99.9 becomes
  // 99.
  return Math.floor(porcentaje + 1e-7);
}
