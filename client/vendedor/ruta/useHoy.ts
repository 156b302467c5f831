import { useEffect, useState } from "react";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import { serverNow } from "../../data";

const CADA_MS = 60_000;

/** Today, also on a phone whose page has been open since yesterday. */
export function useHoy(): Dia {
  const [hoy, setHoy] = useState(() => diaEnBogota(serverNow()));
  useEffect(() => {
    const mirar = () => setHoy(diaEnBogota(serverNow()));
    const reloj = setInterval(mirar, CADA_MS);
    document.addEventListener("visibilitychange", mirar);
    return () => {
      clearInterval(reloj);
      document.removeEventListener("visibilitychange", mirar);
    };
  }, []);
  return hoy;
}
