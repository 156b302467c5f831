import { useEffect, useEffectEvent, useState } from "react";

/**
 * A request that lies on the device because its answer is still missing. `releer` looks again, as after each attempt
 * to send one; what another tab of the browser keeps or clears up is noticed by itself.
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
    const oir = () => alGuardar();
    window.addEventListener("storage", oir);
    return () => window.removeEventListener("storage", oir);
  }, []);
  return [pendiente, releer];
}
