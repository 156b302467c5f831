import { useEffect, useState } from "react";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import { serverNow } from "../backendSession";

const CADA_MINUTO_MS = 60_000;

function hoy(): Dia {
  return diaEnBogota(serverNow());
}

/** The business day, also on a page that stays open over midnight or wakes up on another day. */
export function useTodayKey(): Dia {
  const [dia, setDia] = useState(hoy);
  useEffect(() => {
    const mirar = () => setDia(hoy());
    const reloj = setInterval(mirar, CADA_MINUTO_MS);
    document.addEventListener("visibilitychange", mirar);
    return () => {
      clearInterval(reloj);
      document.removeEventListener("visibilitychange", mirar);
    };
  }, []);
  return dia;
}
