import { primerPresente } from "../../texto";
import { aMilisegundos, diaEnBogota, horaEnBogota } from "../../tiempo";

/** The moment of a record: the server's own time where there is one, else the day that it names. */
export function recordTimeMillis(registro: object): number {
  return (
    aMilisegundos(primerPresente(registro, ["createdAt", "timestamp", "created_at"])) ||
    aMilisegundos(primerPresente(registro, ["fecha"]))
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
