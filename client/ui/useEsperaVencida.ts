import { useEffect, useState } from "react";

const LIMITE_MS = 30_000;

/** Nothing loads for ever: what hasn't come by then is said to have failed. It is still taken when it comes. */
export function useEsperaVencida(esperando: boolean, intento: unknown = 0, limiteMs = LIMITE_MS): boolean {
  const [vencida, setVencida] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt has its own time
  useEffect(() => {
    setVencida(false);
    if (!esperando) return;
    const limite = setTimeout(() => setVencida(true), limiteMs);
    return () => clearTimeout(limite);
  }, [esperando, intento, limiteMs]);
  return esperando && vencida;
}
