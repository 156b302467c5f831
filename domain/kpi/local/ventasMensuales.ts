import type { Dia } from "../../tiempo";
import { isDateInPeriod, mesCorto } from "../calendario/periodos";
import { agruparPor } from "../sumas";
import { readResultPoints, textoDePunto, unirLineas } from "../textoDeResultado";

/** What was sold on a day. */
export interface TotalDelDia {
  amount: number;
  count: number;
}

/**
 * The chart of monthly sales from the totals that a device keeps, at once. What a full computation had found out about
 * a month before stays with it.
 */
export function buildMonthlySalesSeries(
  dias: Readonly<Record<Dia, TotalDelDia>> | null,
  start: Dia,
  end: Dia,
  anterior = "",
): string | null {
  if (!dias) return null;
  const conocidos = new Map(readResultPoints(anterior).map(({ label, details }) => [label, details[0]]));
  const enVentana = Object.entries(dias)
    .filter(([dia]) =>
      end === "" ? dia >= start || start === "GLOBAL_START" : isDateInPeriod(dia, start, end),
    )
    .sort(([a], [b]) => (a < b ? -1 : 1));
  const lineas = [...agruparPor(enVentana, ([dia]) => dia.slice(0, 7))].map(([mes, suyos]) => {
    const nombre = mesCorto(mes);
    return textoDePunto(
      nombre,
      suyos.reduce((suma, [, { amount }]) => suma + amount, 0),
      {
        ...conocidos.get(nombre),
        totalPedidos: suyos.reduce((suma, [, { count }]) => suma + count, 0),
        seriesByDate: suyos.map(([date, { amount }]) => ({ date, amount })),
        lazyDetailRef: `chart_historico_ventas::${mes}`,
      },
    );
  });
  return unirLineas(lineas, "Sin datos::0");
}
