import { useEffect, useState } from "react";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import { onClockSet } from "../../base/clockSet";
import { serverNow } from "../backendSession";

const CADA_MINUTO_MS = 60_000;

function hoy(): Dia {
  return diaEnBogota(serverNow());
}

/**
 * The business day, also on a page that stays open over midnight, wakes up on another day, or hears from the server only
 * now that the device's clock is wrong.
 */
export function useTodayKey(): Dia {
  const [dia, setDia] = useState(hoy);
  useEffect(() => {
    const mirar = () => setDia(hoy());
    const reloj = setInterval(mirar, CADA_MINUTO_MS);
    document.addEventListener("visibilitychange", mirar);
    const olvidarReloj = onClockSet(mirar);
    // It may have been set between drawing and now.
    mirar();
    return () => {
      olvidarReloj();
      clearInterval(reloj);
      document.removeEventListener("visibilitychange", mirar);
    };
  }, []);
  return dia;
}
