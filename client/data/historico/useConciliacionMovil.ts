import { useEffect } from "react";
import { catchUpSyncFeeds } from "../feeds/syncEventFeed";

/**
 * A phone ends the connections of pages that are out of sight, and takes its time to notice when it wakes. What was
 * missed is asked for at once, by another road.
 */
export function useConciliacionMovil(activa: boolean): void {
  useEffect(() => {
    if (!activa) return;
    let estuvoFuera = false;
    const alCambiar = () => {
      if (document.visibilityState === "hidden" || !navigator.onLine) {
        estuvoFuera = true;
        return;
      }
      if (!estuvoFuera) return;
      estuvoFuera = false;
      catchUpSyncFeeds().catch((error: unknown) =>
        console.warn("[Sync] No se pudo conciliar el feed móvil con el servidor.", error),
      );
    };
    document.addEventListener("visibilitychange", alCambiar);
    window.addEventListener("offline", alCambiar);
    window.addEventListener("online", alCambiar);
    return () => {
      document.removeEventListener("visibilitychange", alCambiar);
      window.removeEventListener("offline", alCambiar);
      window.removeEventListener("online", alCambiar);
    };
  }, [activa]);
}
