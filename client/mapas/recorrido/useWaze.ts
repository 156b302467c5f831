import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";
import type { Posicion } from "#domain/mapas/geometria";
import type { Camara, Mapa } from "../adaptador";

const VUELTA_MAXIMA_MS = 3_600_000;

interface Salida {
  ts: number;
  camara: Camara;
  /** The page was really left; without the application nothing happens. */
  dejoLaPagina: boolean;
}

/**
 * Hands the destination to the navigation application. Phones free the memory of a map that lies in the background
 * for long: whoever comes back finds a fresh one (`vuelta` is its key) where he left it.
 */
export function useWaze(mapa: RefObject<Mapa | null>, alVolver: () => void) {
  const salida = useRef<Salida | null>(null);
  const [{ vuelta, camara }, setRegreso] = useState<{ vuelta: number; camara: Camara | null }>({
    vuelta: 0,
    camara: null,
  });

  const openInWaze = ({ lat, lng }: Posicion) => {
    if (!Number.isFinite(lat) || !Number.isFinite(lng) || !mapa.current) return;
    salida.current = { ts: Date.now(), camara: mapa.current.camara(), dejoLaPagina: false };
    window.location.assign(`waze://?ll=${encodeURIComponent(`${lat},${lng}`)}&navigate=yes`);
  };

  const regresar = useEffectEvent(alVolver);
  useEffect(() => {
    let cuadro = 0;
    let repaso: ReturnType<typeof setTimeout> | undefined;
    const olvidar = () => {
      cancelAnimationFrame(cuadro);
      clearTimeout(repaso);
    };
    const handleMapResume = () => {
      const ultima = salida.current;
      if (document.hidden) {
        if (ultima) ultima.dejoLaPagina = true;
        return;
      }
      if (ultima?.dejoLaPagina && Date.now() - ultima.ts < VUELTA_MAXIMA_MS) {
        salida.current = null;
        setRegreso(({ vuelta: veces }) => ({ vuelta: veces + 1, camara: ultima.camara }));
        return;
      }
      olvidar();
      cuadro = requestAnimationFrame(() => {
        mapa.current?.ajustarTamano();
        regresar();
        // Bars of the browser slide in and out for a moment longer.
        repaso = setTimeout(() => mapa.current?.ajustarTamano(), 180);
      });
    };
    window.addEventListener("pageshow", handleMapResume);
    window.addEventListener("focus", handleMapResume);
    document.addEventListener("visibilitychange", handleMapResume);
    return () => {
      olvidar();
      window.removeEventListener("pageshow", handleMapResume);
      window.removeEventListener("focus", handleMapResume);
      document.removeEventListener("visibilitychange", handleMapResume);
    };
  }, [mapa]);

  return { openInWaze, vuelta, camara };
}
