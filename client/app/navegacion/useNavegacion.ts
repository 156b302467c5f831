import { useEffect, useLayoutEffect } from "react";
import { isIosDevice } from "../../base/iosDevice";
import { useRaiz } from "../estado/raiz";
import { seguirGesto } from "./gestoDeslizarAtras";
import { seguirHistorial } from "./historial";
import { puedeRetroceder, retroceder } from "./retroceso";
import { animarRetroceso, terminarTransicionRetroceso } from "./transicion";

declare global {
  interface WindowEventMap {
    /** A module of the office asks for a step back of the browser. */
    "admin:request-browser-back": Event;
  }
}

/** Every way back through the views, while somebody is signed in. */
export function useNavegacion({ usuario, estrecha }: { usuario: string; estrecha: boolean }): void {
  const vistas = useRaiz((actual) => actual.vistas);
  const enMapa = useRaiz(({ mapa }) => mapa.cliente !== null);

  useEffect(() => (usuario === "" ? undefined : seguirHistorial(terminarTransicionRetroceso)), [usuario]);
  useEffect(() => {
    // iPhones and iPads have this gesture themselves.
    if (usuario === "" || !estrecha || isIosDevice()) return;
    return seguirGesto({ puedeRetroceder, retroceder });
  }, [usuario, estrecha]);
  useEffect(() => {
    const alPedirRetroceso = (evento: Event) => {
      evento.preventDefault();
      animarRetroceso(() => history.back());
    };
    window.addEventListener("admin:request-browser-back", alPedirRetroceso);
    return () => window.removeEventListener("admin:request-browser-back", alPedirRetroceso);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever shows now is what was gone back to.
  useLayoutEffect(terminarTransicionRetroceso, [vistas, enMapa]);
}
