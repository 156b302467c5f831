import { type RefObject, useState } from "react";
import { backendAuth } from "../../data";
import { useScrollPlace } from "../../ui/useScrollPlace";

/** What somebody looked for in the list of clients, and how far he had scrolled. */
interface Lugar {
  usuario: string;
  texto: string;
  grupo: string;
  scrolled: number;
}

let recordado: Lugar | undefined;

/** The list as the same person left it: whoever comes back from a client goes on with the next one. */
export function useLugarRecordado(lista: RefObject<Element | null>): Lugar {
  const [lugar] = useState(() => {
    const usuario = backendAuth.currentUser?.uid ?? "";
    if (recordado?.usuario !== usuario) recordado = { usuario, texto: "", grupo: "clientes", scrolled: 0 };
    return recordado;
  });

  useScrollPlace(lista, lugar);
  return lugar;
}
