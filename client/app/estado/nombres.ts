import { resolveUserDisplayNameFromList } from "#domain/identidad/usuario";
import { aTexto } from "#domain/texto";
import { isVisitCompleted } from "#domain/visitas/visita";
import type { Visita } from "../../data";
import { raiz } from "./raiz";

/** Who did what, by the name that the list of people has now. */

const SUFIJO_ROL = /\s*\(\s*(?:administrador|admin|vendedor|mercaderista|entregador|supervisor)\s*\)\s*$/i;

/** Older records hold names with the role behind them: "Ana Ruiz (vendedor)". */
function quitarSufijoRol(nombre: unknown): string {
  return aTexto(nombre).trim().replace(SUFIJO_ROL, "");
}

function nombreVisibleUsuario(id: unknown, ...alternativas: unknown[]): string {
  const usuarioId = quitarSufijoRol(id);
  const alternativa = alternativas.map(quitarSufijoRol).find((nombre) => nombre !== "") ?? usuarioId;
  if (usuarioId === "" && alternativa === "") return "";
  return quitarSufijoRol(
    resolveUserDisplayNameFromList(raiz().personas.usuarios, usuarioId || alternativa, alternativa),
  );
}

export function nombreUsuario(id: string, alternativa?: string): string {
  const { sesion } = raiz().sesion;
  const otro = alternativa ?? (sesion?.displayName || id || "Sistema");
  return resolveUserDisplayNameFromList(raiz().personas.usuarios, id.trim(), otro);
}

/** Who is at work, as records name him. */
export function actorSesion(): { actorId: string; actorName: string } {
  const { sesion } = raiz().sesion;
  const actorId = sesion?.user.trim() ?? "";
  return { actorId, actorName: nombreUsuario(actorId, sesion?.displayName || actorId || "Sistema") };
}

export function enriquecerNombresVisitas(visitas: Visita[]): Visita[] {
  return visitas.map((visita) => {
    const { asignadoPorId, usuarioId, asignadoPorNombre, usuario, mercaderistaId, mercaderistaNombre } =
      visita;
    const { updatedById, updatedByNombre, completedById, completedByNombre } = visita;
    const asignador = nombreVisibleUsuario(asignadoPorId || usuarioId, asignadoPorNombre, usuario);
    const mercaderista = nombreVisibleUsuario(mercaderistaId, mercaderistaNombre);
    const editor = nombreVisibleUsuario(updatedById, updatedByNombre, asignador);
    // A name here says that the visit took place: one that is still to come must not get any.
    const hecha = isVisitCompleted(visita);
    const autor = nombreVisibleUsuario(
      completedById || updatedById || usuarioId,
      completedByNombre,
      updatedByNombre,
      mercaderista,
      usuario,
    );
    return {
      ...visita,
      ...(asignador && { usuario: asignador, asignadoPorNombre: asignador }),
      ...(mercaderista && { mercaderistaNombre: mercaderista }),
      ...(editor && { updatedByNombre: editor }),
      ...(hecha && autor && { completedByNombre: autor }),
    };
  });
}
