import { aMilisegundos, type Dia, diaEnBogota } from "../tiempo";
import type { CrmActividad } from "../visitas/registros";
import { esVisitaCancelada } from "../visitas/visita";

export interface DiaDeAgenda<Actividad> {
  dia: Dia;
  /** It was to be done before today. */
  atrasado: boolean;
  actividades: Actividad[];
}

/** What is still to be done, day by day: what is late comes first. What was given no day is for today. */
export function agendaDe<Actividad extends CrmActividad>(
  actividades: readonly Actividad[],
  hoy: Dia,
): DiaDeAgenda<Actividad>[] {
  const dias = new Map<Dia, Actividad[]>();
  const abiertas = actividades.filter(estaAbierta);
  for (const actividad of abiertas.toSorted((a, b) => aMilisegundos(a.fecha) - aMilisegundos(b.fecha))) {
    const momento = aMilisegundos(actividad.fecha);
    const dia = momento > 0 ? diaEnBogota(momento) : hoy;
    dias.set(dia, [...(dias.get(dia) ?? []), actividad]);
  }
  return [...dias]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([dia, suyas]) => ({ dia, atrasado: dia < hoy, actividades: suyas }));
}

/** The entry of a visit that was called off stays behind: nobody has to go there. */
export function estaAbierta({ completada, estado_visita: estado }: CrmActividad): boolean {
  return completada !== true && !esVisitaCancelada({ estado });
}
