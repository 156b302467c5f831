import { useEffect, useEffectEvent, useRef } from "react";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { invalidarCacheCartera } from "../services/cartera/preparar";

const ESPERA_MS = 1500;

/**
 * Every credit sale, delivery and payment changes the record of its client: that is how this screen learns of what
 * others do. On a busy morning that happens all the time, so the changes of a moment are read together.
 */
export function useCreditosCambiantes(clientes: readonly ClienteConId[]): void {
  const huella = huellaDeCreditos(clientes);
  const conocida = useRef(huella);
  const espera = useRef<ReturnType<typeof setTimeout>>(undefined);
  const leerDeNuevo = useEffectEvent(() => {
    espera.current ??= setTimeout(() => {
      espera.current = undefined;
      invalidarCacheCartera();
    }, ESPERA_MS);
  });
  useEffect(() => {
    const antes = conocida.current;
    conocida.current = huella;
    // The list that has just been opened tells nothing new.
    if (antes === huella || antes === "") return;
    leerDeNuevo();
  }, [huella]);
  useEffect(() => {
    // What failed without a network is asked for again by itself.
    const alVolverLaRed = () => leerDeNuevo();
    window.addEventListener("online", alVolverLaRed);
    return () => {
      window.removeEventListener("online", alVolverLaRed);
      clearTimeout(espera.current);
      espera.current = undefined;
    };
  }, []);
}

/** Changes with the credit of any client: each change of one moves the latest time. Empty without clients. */
function huellaDeCreditos(clientes: readonly ClienteConId[]): string {
  if (clientes.length === 0) return "";
  let ultimo = "";
  let comprometido = 0;
  for (const { creditoUpdatedAt = "", creditoComprometido = 0 } of clientes) {
    if (creditoUpdatedAt > ultimo) ultimo = creditoUpdatedAt;
    comprometido += creditoComprometido;
  }
  return `${clientes.length}:${ultimo}:${comprometido}`;
}
