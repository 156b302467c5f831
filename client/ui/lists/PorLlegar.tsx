import { useEsperaVencida } from "../useEsperaVencida";

const PACIENCIA_MS = 8000;

/**
 * What a list says while its records haven't come to this device: that it is empty would be a lie. `lista` names it, such
 * as "los clientes".
 */
export function PorLlegar({ lista }: { lista: string }) {
  const tardan = useEsperaVencida(true, 0, PACIENCIA_MS);
  return tardan ? todaviaNoLlegan(lista) : `Cargando ${lista}…`;
}

export function todaviaNoLlegan(lista: string): string {
  const nombre = lista.charAt(0).toUpperCase() + lista.slice(1);
  return `${nombre} todavía no han llegado a este dispositivo. Aparecerán aquí por sí solos.`;
}
