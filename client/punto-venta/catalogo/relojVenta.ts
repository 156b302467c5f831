import type { OfertaPos } from "#domain/ofertas/ofertaPos";
import { diaEnBogota, esHora, momentoEnBogota, sumarDias } from "#domain/tiempo";

const MINUTO_MS = 60_000;

/**
 * The next moment at which offers give something else: at midnight, when their days change, and a minute after the
 * hour until which an early-hour offer holds.
 */
export function proximoCambioDeOfertas(ofertas: readonly OfertaPos[], ahora: number): number {
  const hoy = diaEnBogota(ahora);
  const horas = ofertas.flatMap(({ clase, beneficio }) => {
    const hora = beneficio?.hora_limite || "00:00";
    return clase === "MADRUGON" && esHora(hora) ? [momentoEnBogota(hoy, hora) + MINUTO_MS] : [];
  });
  const medianoche = momentoEnBogota(sumarDias(hoy, 1));
  return Math.min(medianoche, ...horas.filter((momento) => momento > ahora));
}
