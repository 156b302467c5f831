import type { GestionCartera, GestionGuardada } from "#domain/cartera/consultas";
import { consultarGestionesCartera, guardarGestionCartera, leavesOutcomeOpen } from "../../services";

const CAMBIADA =
  "Otra persona cambió esta gestión. Lo que escribiste sigue aquí: revisa lo demás y guárdala de nuevo.";

type Enviada = Parameters<typeof guardarGestionCartera>[0];

/**
 * Saves one collection action, however often its form is sent. A save whose answer was lost may have made it: what is
 * changed after that goes on top of it, and doesn't become a second promise. Where somebody else has changed it meanwhile,
 * `alCambiar` gets it as it is now, and the next save goes on from there.
 */
export function guardadoDeGestion(
  abierta: GestionCartera | null,
  alCambiar: (actual: GestionCartera) => void = () => undefined,
) {
  let { id = "", version = 0 } = abierta ?? {};
  let sinRespuesta: Enviada | null = null;

  async function enviar(gestion: Enviada): Promise<void> {
    sinRespuesta = gestion;
    try {
      ({ id } = await guardarGestionCartera(gestion));
      version = gestion.version + 1;
      sinRespuesta = null;
    } catch (fallo) {
      if (leavesOutcomeOpen(fallo)) throw fallo;
      sinRespuesta = null;
      const actual = id ? await leer(gestion.clienteId, id) : undefined;
      if (!actual || actual.version === version) throw fallo;
      ({ version } = actual);
      alCambiar(actual);
      throw new Error(CAMBIADA);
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

async function leer(clienteId: string, id: string): Promise<GestionCartera | undefined> {
  const pagina = await consultarGestionesCartera(clienteId, "", false, id).catch(() => null);
  return pagina?.gestiones.find((gestion) => gestion.id === id);
}
