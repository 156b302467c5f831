import { startTransition, useCallback, useRef, useState } from "react";

/** A long list that screens draw when there is time, and that rules read at once. */
export interface ListaLocal<Item> {
  lista: Item[];
  /** Always the newest list, also before the screen shows it. */
  referencia: { readonly current: Item[] };
  /** `enseguida`: what the user has just done must not wait. */
  publicar: (siguiente: Item[], opciones?: { enseguida?: boolean }) => Item[];
}

export function useListaLocal<Item>(): ListaLocal<Item> {
  const [lista, setLista] = useState<Item[]>([]);
  const referencia = useRef(lista);
  const publicar = useCallback((siguiente: Item[], { enseguida = false } = {}) => {
    referencia.current = siguiente;
    if (enseguida) setLista(siguiente);
    else startTransition(() => setLista(siguiente));
    return siguiente;
  }, []);
  return { lista, referencia, publicar };
}
