import type { GestionCartera, GestionGuardada } from "#domain/cartera/consultas";
import { guardarGestionCartera, leavesOutcomeOpen } from "../../services";

type Enviada = Parameters<typeof guardarGestionCartera>[0];

/**
 * Saves one collection action, however often its form is sent. A save whose answer was lost may have made it: what is
 * changed after that goes on top of it, and doesn't become a second promise.
 */
export function guardadoDeGestion(abierta: GestionCartera | null) {
  let { id = "", version = 0 } = abierta ?? {};
  let sinRespuesta: Enviada | null = null;

  async function enviar(gestion: Enviada): Promise<void> {
    sinRespuesta = gestion;
    try {
      ({ id } = await guardarGestionCartera(gestion));
      version = gestion.version + 1;
      sinRespuesta = null;
    } catch (fallo) {
      if (!leavesOutcomeOpen(fallo)) sinRespuesta = null;
      throw fallo;
    }
  }

  return async (gestion: GestionGuardada, requestId: string): Promise<void> => {
    if (sinRespuesta) {
      const esLaMisma = sinRespuesta.requestId === requestId;
      await enviar(sinRespuesta);
      if (esLaMisma) return;
    }
    await enviar({ ...gestion, ...(id && { id }), version, requestId });
  };
}
