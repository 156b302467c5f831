import type { Dia } from "../../../tiempo";

/** What a day adds to a point of a chart; the chart groups days into the periods that its reader chooses. */
export interface SeriesPoint {
  date: Dia;
  amount: number;
  units: number;
}

export type Serie = Map<Dia, SeriesPoint>;

export function addSeriesPoint(serie: Serie, date: Dia, amount: number, units = 0): void {
  if (date === "") return;
  const punto = serie.get(date);
  if (punto) {
    punto.amount += amount;
    punto.units += units;
  } else {
    serie.set(date, { date, amount, units });
  }
}

export function seriesToArray(serie: Serie): SeriesPoint[] {
  return [...serie.values()].sort((a, b) => (a.date < b.date ? -1 : 1));
}
