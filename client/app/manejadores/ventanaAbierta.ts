import { readScopedItem, writeScopedItem } from "../../data";

/**
 * Which page of a browser something belongs to. Each holds a lock under its name for as long as it is open; where browsers
 * offer none, nobody can tell, and what was left counts as abandoned.
 */
export const ESTA_VENTANA = crypto.randomUUID?.() ?? String(Math.random());

const DE_ESTA_PESTANA = "talvo_ventana_anterior";
const EN_LA_PESTANA = { storage: "session", scope: "global" } as const;
/** The page that a reload replaces lets go of its lock a moment later than the new one begins. */
const PACIENCIA_MS = 2000;

const nombreDe = (ventana: string) => `talvo-ventana:${ventana}`;

let anterior = "";

/** Once a page. */
export function anunciarVentana(): void {
  if (anterior !== "") return;
  anterior = readScopedItem(DE_ESTA_PESTANA, EN_LA_PESTANA) ?? "ninguna";
  writeScopedItem(DE_ESTA_PESTANA, ESTA_VENTANA, EN_LA_PESTANA);
  void navigator.locks?.request(nombreDe(ESTA_VENTANA), () => new Promise(() => undefined));
}

/** Whether the page is gone, so that what it has left belongs to whoever finds it. */
export async function seCerro(ventana: string): Promise<boolean> {
  if (ventana === ESTA_VENTANA) return false;
  if (!navigator.locks) return true;
  const esperar = ventana === anterior;
  try {
    return await navigator.locks.request(
      nombreDe(ventana),
      esperar ? { signal: AbortSignal.timeout(PACIENCIA_MS) } : { ifAvailable: true },
      async (turno) => turno !== null,
    );
  } catch {
    return false;
  }
}
