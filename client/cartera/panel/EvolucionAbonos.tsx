/*
 * Draws the payments of the period as columns, with the total above and the total of the previous
 * period below for comparison. Totals and columns come ready in pagos, and only the heights are
 * computed here. A column covers the days from desde to hasta, and desde is also its key, so no
 * two may begin on the same day. With an empty series the axis has no first or last column to read
 * and passes empty strings on.
 */
import { formatCopCentavos } from "#domain/dinero";
import { diaEscrito, diasEscritos } from "#domain/tiempo";
import { BotonAccion } from "../../ui/toolbar";
import { Apartado } from "../piezas/Apartado";
import styles from "./dashboard.module.css";
import type { AbrirDetalle, DashboardListo } from "./Metricas";

/** What clients have paid day by day, and in as many days before. */
export function EvolucionAbonos({
  pagos,
  onDetalle,
}: {
  pagos: DashboardListo["pagos"];
  onDetalle: AbrirDetalle;
}) {
  const { total, anterior, anteriorDesde, anteriorHasta, serie } = pagos;
  // Heights are relative to the largest column: 200 and 50 become 100% and 25%. The floor of 1
  // keeps a period without payments, or an empty series, from dividing by zero.
  const mayor = Math.max(1, ...serie.map(({ importe }) => importe));
  return (
    <Apartado
      superficie
      titulo="Evolución de abonos"
      acciones={
        <BotonAccion onClick={() => onDetalle("Abonos del período", "ABONOS")}>Ver abonos</BotonAccion>
      }
    >
      <p className={styles.totalAbonos}>{formatCopCentavos(total)}</p>
      <div>
        <div
          className={styles.columnas}
          role="img"
          aria-label={`Abonos del período: ${formatCopCentavos(total)}. Período anterior: ${formatCopCentavos(anterior)}`}
        >
          {serie.map(({ desde, hasta, importe, cantidad }) => (
            <span
              key={desde}
              className={styles.columna}
              title={`${diasEscritos(desde, hasta)} · ${formatCopCentavos(importe)} · ${cantidad} abonos`}
            >
              <span className={styles.altura} style={{ height: `${(importe / mayor) * 100}%` }} />
            </span>
          ))}
        </div>
        <div className={styles.eje}>
          <span>{diaEscrito(serie[0]?.desde ?? "")}</span>
          <span>{diaEscrito(serie.at(-1)?.hasta ?? "")}</span>
        </div>
      </div>
      <p className={styles.comparacion}>
        Período anterior <strong>{formatCopCentavos(anterior)}</strong>
        <span>
          {diaEscrito(anteriorDesde)} — {diaEscrito(anteriorHasta)}
        </span>
      </p>
    </Apartado>
  );
}
