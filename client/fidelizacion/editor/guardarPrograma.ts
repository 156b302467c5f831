import { normalizarExtensionPrograma } from "#domain/fidelizacion/beneficioFidelizacion";
import type { BorradorPrograma } from "#domain/fidelizacion/edicion";
import { failureCode, leavesOutcomeOpen, newClientRequestId } from "../../services";
import { guardarProgramaFidelizacion } from "../../services/fidelizacion";

/** A save whose answer never came: it may have been done. */
export interface EnvioAbierto {
  requestId: string;
  draft: BorradorPrograma;
}

/**
 * Saves a programme. When the last save has no answer yet, that one is asked for first, word for word: a changed draft
 * sent in its place would make a second programme, or be refused as somebody else's change. `anotar` keeps what is
 * open until the next press.
 */
export async function guardarPrograma(
  draft: BorradorPrograma,
  abierto: EnvioAbierto | null,
  anotar: (envio: EnvioAbierto | null) => void,
): Promise<void> {
  if (!draft.fechaInicio || !draft.fechaFin) {
    throw new Error("Selecciona las fechas Desde y Hasta del programa.");
  }
  normalizarExtensionPrograma(draft);

  const enviar = async (envio: EnvioAbierto) => {
    anotar(envio);
    try {
      const guardado = await guardarProgramaFidelizacion(envio.draft, envio.requestId);
      anotar(null);
      return guardado;
    } catch (fallo) {
      if (!quedaAbierto(fallo)) anotar(null);
      throw fallo;
    }
  };
  if (!abierto) {
    await enviar({ requestId: newClientRequestId(), draft });
    return;
  }
  const guardado = await enviar(abierto).catch((fallo) => {
    // It was refused, so it never took effect: what has been changed since may do better.
    if (quedaAbierto(fallo) || abierto.draft === draft) throw fallo;
    return null;
  });
  if (guardado && abierto.draft === draft) return;
  const { id, version } = guardado ?? {};
  await enviar({
    requestId: newClientRequestId(),
    draft: { ...draft, ...(id && { id }), ...(version !== undefined && { version }) },
  });
}

function quedaAbierto(fallo: unknown): boolean {
  return leavesOutcomeOpen(fallo) || failureCode(fallo) === "functions/aborted";
}
