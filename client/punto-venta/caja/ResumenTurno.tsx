import { cents } from "#domain/dinero";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import { efectivoEsperado } from "#domain/punto-venta/turno";
import styles from "./caja.module.css";
import { turnoActual } from "./estado";
import { useMostrador } from "./mostrador";

/** What the shift has taken in so far. Who counts blind doesn't see it. */
export function ResumenTurno() {
  const turno = useMostrador(turnoActual);
  const visible = useMostrador((estado) => estado.resumenVisible);
  if (!visible || !turno || turno.arqueoCiego) return null;
  const { base, totalVentas, ventas = 0, transferencia, tarjeta, totalDevoluciones } = turno;
  const porBanco =
    transferencia === undefined || tarjeta === undefined ? undefined : cents(transferencia + tarjeta);
  const cifras: [etiqueta: string, valor: string, detalle: string][] = [
    ["Efectivo esperado", formatoDineroPos(efectivoEsperado(turno)), `Base ${formatoDineroPos(base)}`],
    ["Ventas del turno", formatoDineroPos(totalVentas), `${ventas} ventas confirmadas`],
    ["Transferencias / datáfono", formatoDineroPos(porBanco), "Pagos registrados"],
    ["Devoluciones", formatoDineroPos(totalDevoluciones), "Reembolsos del turno"],
  ];
  return (
    <section id="pos-resumen-turno" className={styles.resumen} aria-label="Resumen del turno">
      {cifras.map(([etiqueta, valor, detalle]) => (
        <div key={etiqueta}>
          <span>{etiqueta}</span>
          <strong>{valor}</strong>
          <small>{detalle}</small>
        </div>
      ))}
    </section>
  );
}
