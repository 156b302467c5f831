import { leTocaba, situacionDeVisita } from "#domain/visitas/visita";
import { GUARDADO_AQUI, type Visita } from "../../data";
import { escritosAqui } from "../../services/escritos";

/** The reports of visits that wait on this device, each with its visit as its person knew it. */
export const informes = escritosAqui<Visita>(GUARDADO_AQUI.informes);

export interface QuienInforma {
  id: string;
  /** He may also complete visits that others were to make. */
  terminaOtras: boolean;
}

/**
 * Why a report can't complete its visit any more; empty while it can. What somebody saw at the client's belongs there all
 * the same.
 */
export function porQueNoSeCompleta(visita: Visita, { id, terminaOtras }: QuienInforma): string {
  switch (situacionDeVisita(visita)) {
    case "CANCELADA":
      return "La visita ya no está programada.";
    case "HECHA":
      return visita.completedById === id
        ? ""
        : `La visita la completó ${visita.completedByNombre || "otra persona"}.`;
    default:
      return leTocaba(visita, id) || terminaOtras ? "" : "La visita la hace otra persona.";
  }
}

/**
 * The visits whose reports wait here, as they are now. One that was deleted can't be made any more, as if it had been called
 * off.
 */
export function visitasConInforme(visitas: readonly Visita[]): Visita[] {
  return Object.entries(informes.todos()).flatMap(([id, { datos }]) => {
    const actual = visitas.find((visita) => visita.id === id);
    if (actual) return [actual];
    return datos ? [{ ...datos, estado: "Cancelada" }] : [];
  });
}

/** A report may arrive although its answer doesn't. What was written since waits on. */
export function olvidarLlegados(visitas: readonly Visita[], usuarioId: string): void {
  const esperan = informes.todos();
  for (const { id, completedById, comentario } of visitas) {
    const llego = completedById === usuarioId && esperan[id]?.texto.trim() === comentario;
    if (llego) informes.olvidar(id);
  }
}
