import { type Dia, sumarDias } from "../tiempo";

/** The reminders of an overdue invoice, by their days past due, that fell on a day after the last run. */
export function recordatoriosPendientes(
  vencimiento: Dia,
  dias: readonly number[],
  { anterior, hoy }: { anterior: Dia; hoy: Dia },
): number[] {
  return dias.filter((atraso) => {
    const toca = sumarDias(vencimiento, atraso);
    return toca > anterior && toca <= hoy;
  });
}
