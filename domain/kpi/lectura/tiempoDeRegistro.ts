import { primerPresente } from "../../texto";
import { aMilisegundos, diaEnBogota, esDia, horaEnBogota, momentoEnBogota } from "../../tiempo";

/** When something happened, for figures: a bare day counts from its beginning in Bogotá. 0 when unknown. */
export function metricTimeMillis(valor: unknown): number {
  return esDia(valor) ? momentoEnBogota(valor) : aMilisegundos(valor);
}

/** The moment of a record: the server's own time where there is one, else the day that it names. */
export function recordTimeMillis(registro: object): number {
  return (
    metricTimeMillis(primerPresente(registro, ["createdAt", "timestamp", "created_at"])) ||
    metricTimeMillis(primerPresente(registro, ["fecha"]))
  );
}

/** "05/03/2026" */
export function escribirFecha(instante: number): string {
  return diaEnBogota(instante).split("-").reverse().join("/");
}

/** "05/03/2026 20:30" */
export function escribirFechaYHora(instante: number): string {
  return `${escribirFecha(instante)} ${horaEnBogota(instante)}`;
}
