/*
 * Sets the credit in use against the credit approved, as three amounts, a meter and three counts.
 * All the amounts come ready in credito; the available one is shown as given and not worked out
 * from the other two. The percentage is the one value computed here, and it feeds both the bar and
 * its spoken label.
 */
import { formatCopCentavos } from "#domain/dinero";
import { BotonAccion } from "../../ui/toolbar";
import { Apartado } from "../piezas/Apartado";
import { Cifras } from "../piezas/Cifras";
import styles from "./dashboard.module.css";
import type { AbrirDetalle, DashboardListo } from "./Metricas";

/** How much credit clients have, and how much of it is in use. */
export function ControlCupos({
  credito,
  onDetalle,
}: {
  credito: DashboardListo["credito"];
  onDetalle: AbrirDetalle;
}) {
  const { cupo, comprometido, disponible, clientes, facturas, vencidas } = credito;
  // No approved credit counts as 0% and avoids a division by zero. The value may pass 100: 1250
  // committed of 1000 gives 125, which the label reads as "125.0%" while the bar stops at full
  // width.
  const uso = cupo > 0 ? (comprometido / cupo) * 100 : 0;
  return (
    <Apartado
      superficie
      titulo="Control de cupos"
      acciones={
        <BotonAccion onClick={() => onDetalle("Cupos por cliente", "CLIENTES")}>Ver clientes</BotonAccion>
      }
    >
      <Cifras
        cifras={[
          ["Cupo aprobado", formatCopCentavos(cupo)],
          ["Comprometido", formatCopCentavos(comprometido)],
          ["Disponible", formatCopCentavos(disponible)],
        ]}
      />
      <div
        className={styles.medidor}
        role="img"
        aria-label={`Uso del cupo: ${uso === 0 ? 0 : uso.toFixed(1)}%`}
      >
        <span style={{ width: `${Math.min(100, uso)}%` }} />
      </div>
      <ul className={styles.recuento}>
        <li>
          <strong>{clientes}</strong> clientes con seguimiento
        </li>
        <li>
          <strong>{facturas}</strong> facturas pendientes
        </li>
        <li>
          <strong>{vencidas}</strong> facturas vencidas
        </li>
      </ul>
    </Apartado>
  );
}
