import { useEffect, useEffectEvent, useState } from "react";

/** Longer than an answer takes. */
const ESPERA_MS = 3000;

/**
 * A request that lies on the device because its answer is still missing. `releer` looks again, as after each attempt
 * to send one. What another tab of the browser keeps or clears up is noticed by itself, though not while it is merely
 * being sent there: that would take away for a moment what somebody types here.
 */
export function usePendiente<Solicitud extends { requestId: string }>(
  leer: () => Solicitud | null,
): [pendiente: Solicitud | null, releer: () => void] {
  const [pendiente, setPendiente] = useState(leer);
  const releer = () => {
    const leida = leer();
    setPendiente((antes) => (antes?.requestId === leida?.requestId ? antes : leida));
  };
  const alGuardar = useEffectEvent(releer);
  useEffect(() => {
    let espera: ReturnType<typeof setTimeout>;
    const oir = () => {
      clearTimeout(espera);
      espera = setTimeout(() => alGuardar(), ESPERA_MS);
    };
    window.addEventListener("storage", oir);
    return () => {
      clearTimeout(espera);
      window.removeEventListener("storage", oir);
    };
  }, []);
  return [pendiente, releer];
}
