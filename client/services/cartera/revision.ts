import { notify } from "../../base/notify";
import { sessionScope } from "../sessionScope";

/**
 * How often the receivables of a session have changed, as far as this device knows. Whoever shows them reads them anew
 * with each change, and an answer that was asked for before a change is out of date.
 */
const revisiones = new Map<string, number>();
const oyentes = new Set<() => void>();

export function revisionCartera(sesion = sessionScope()): number {
  return revisiones.get(sesion) ?? 0;
}

export function subirRevisionCartera(sesion = sessionScope()): void {
  revisiones.set(sesion, revisionCartera(sesion) + 1);
  for (const oyente of oyentes) notify(oyente);
}

export function seguirRevisionCartera(oyente: () => void): () => void {
  oyentes.add(oyente);
  return () => oyentes.delete(oyente);
}

const CAMBIO_DURANTE_LA_CONSULTA =
  "La cartera cambió durante la consulta. Vuelve a consultar los datos actuales.";

/** Notes session and revision; the answer's arrival checks that they still hold. */
export function vigenciaDeConsulta(): { sesion: string; revision: number; exigir: () => void } {
  const sesion = sessionScope();
  const revision = revisionCartera(sesion);
  return {
    sesion,
    revision,
    exigir() {
      if (sesion === sessionScope() && revision === revisionCartera(sesion)) return;
      throw new Error(CAMBIO_DURANTE_LA_CONSULTA);
    },
  };
}
