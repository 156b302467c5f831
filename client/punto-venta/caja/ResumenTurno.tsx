/*
 * Shows four figures of the running shift: expected cash, sales, payments through the bank and
 * refunds. All are read from the shift in the store whenever it changes, and nothing is drawn
 * while the summary is folded away or no shift runs.
 */
import { sumarPesos } from "#domain/dinero";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import { MEDIOS_POR_BANCO } from "#domain/punto-venta/medios";
import { efectivoEsperado } from "#domain/punto-venta/turno";
import styles from "./caja.module.css";
import { turnoActual } from "./estado";
import { useMostrador } from "./mostrador";

/** "Transferencias / datáfono" */
const POR_BANCO = MEDIOS_POR_BANCO.map(({ enTotal }, lugar) =>
  lugar === 0 ? enTotal : enTotal.toLowerCase(),
).join(" / ");

/** What the shift has taken in so far. Who counts blind doesn't see it. */
export function ResumenTurno() {
  const turno = useMostrador(turnoActual);
  const visible = useMostrador((estado) => estado.resumenVisible);
  if (!visible || !turno || turno.arqueoCiego) return null;
  const { base, totalVentas, ventas = 0, totalDevoluciones } = turno;
  // A means without a figure adds nothing to the list, while a real 0 stays in it. With two means,
  // 20000 and a missing one give a list of one; 1 isn't 2, so the total is passed on as undefined
  // instead of passing 20000 off as the whole.
  const porBanco = MEDIOS_POR_BANCO.flatMap(({ medio }) => turno[medio] ?? []);
  const seSabe = porBanco.length === MEDIOS_POR_BANCO.length;
  const cifras: [etiqueta: string, valor: string, detalle: string][] = [
    ["Efectivo esperado", formatoDineroPos(efectivoEsperado(turno)), `Base ${formatoDineroPos(base)}`],
    ["Ventas del turno", formatoDineroPos(totalVentas), `${ventas} ventas confirmadas`],
    [POR_BANCO, formatoDineroPos(seSabe ? sumarPesos(porBanco) : undefined), "Pagos registrados"],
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
