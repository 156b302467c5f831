import { useEffect, useState } from "react";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { resetViewScroll } from "../../ui/resetViewScroll";
import { stepBack } from "../../ui/unsavedWork";

/**
 * The client whose record is open, by his code; empty for none. He stands in the browser's history, so that the phone's
 * back button leads from the record to the list.
 */
export function useClienteAbierto() {
  const [codigo, setCodigo] = useState(() => clienteDe(history.state));
  useEffect(() => {
    const alRetroceder = ({ state }: PopStateEvent) => setCodigo(clienteDe(state));
    window.addEventListener("popstate", alRetroceder);
    return () => window.removeEventListener("popstate", alRetroceder);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a record starts at its top, and so does the list.
  useEffect(resetViewScroll, [codigo]);
  return {
    codigo,
    abrir(elegido: string) {
      if (elegido === "") return;
      history.pushState({ ...history.state, clienteAbierto: elegido }, "");
      setCodigo(elegido);
    },
    cerrar: stepBack,
  };
}

function clienteDe(estado: unknown): string {
  return esRegistro(estado) ? aTexto(estado.clienteAbierto) : "";
}

/** From another screen to a client's record, and by the back button back there. */
export function mostrarCliente(codigo: string, irAClientes: () => void): void {
  irAClientes();
  history.replaceState({ ...history.state, clienteAbierto: codigo }, "");
}
