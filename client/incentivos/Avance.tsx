/*
 * Shows progress on an incentive, in words and with a bar, to the person concerned or to somebody
 * looking at another's. The state of the count is settled first: nothing to show, still counting,
 * or failed. Only then are the figures read, either product by product or as one sum.
 */
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { BarraAvance } from "../ui/lists/BarraAvance";
import { mensajeDeError } from "../ui/mensajeDeError";
import styles from "./Avance.module.css";
import type { Contado } from "./contarAvance";
import { incentiveAmount } from "./incentivoVisual";

interface Props {
  incentivo: IncentiveRule;
  /** Undefined while it is counted. */
  avance: Contado | undefined;
  /** Whose it is; absent for who reads his own. */
  persona?: string;
}

/** How far somebody has come with an incentive. */
export function Avance({ incentivo, avance, persona }: Props) {
  // null and undefined differ: null draws nothing, undefined means the count is under way. Both
  // must be handled before avance is taken apart below.
  if (avance === null) return null;
  if (avance === undefined) return <p className={styles.avance}>Contando tu avance…</p>;
  // Whoever looks at another person's progress gets the cause of the failure; the person concerned
  // is referred to the office.
  if (avance instanceof Error) {
    return (
      <p className={styles.avance}>
        {persona
          ? `No se pudo contar el avance de ${persona}: ${mensajeDeError(avance)}`
          : "No se pudo contar tu avance. La oficina puede revisarlo."}
      </p>
    );
  }
  const { logrado, meta, porcentaje, productos, deRutas } = avance;
  // Names the bars, for example "Bono, Ana", so that several on a page can be told apart.
  const titulo = [incentivo.title || "tu incentivo", persona].filter(Boolean).join(", ");
  // The overall sum is left out here, since a surplus in one product would hide the lack in
  // another; porcentaje arrives already worked out.
  if (productos) {
    return (
      <div className={styles.avance}>
        <p>
          {persona ? `${persona} va` : "Vas"} en el <strong>{enteros(porcentaje)} %</strong>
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
        {persona ? `${persona} lleva` : "Llevas"} <strong>{incentiveAmount(incentivo, logrado)}</strong> de{" "}
        {incentiveAmount(incentivo, meta)} · {enteros(porcentaje)} %
      </p>
      <BarraAvance nombre={`Avance de ${titulo}`} avance={logrado} meta={meta} />
      {incentivo.metricType === "SALES_VOLUME" && <p>Cuentan los pedidos entregados</p>}
      {deRutas && <p>Cuentan las rutas cerradas</p>}
    </div>
  );
}

/** Never more than was reached: 99.9 % isn't won. */
function enteros(porcentaje: number): number {
  // The small addition makes up for floating-point error: 0.29 * 100 gives 28.999999999999996,
  // which should read 29. It is far too small to lift 99.9 to 100.
  return Math.floor(porcentaje + 1e-7);
}
