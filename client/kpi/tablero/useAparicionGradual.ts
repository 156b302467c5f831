import { useEffect, useState } from "react";

/**
 * How many cards are drawn: a few at first, and more with every frame, so that the first ones are there at once. The
 * key names what is shown; another one begins anew.
 */
export function useAparicionGradual(
  clave: string,
  total: number,
  { gradual, inicial, porCuadro }: { gradual: boolean; inicial: number; porCuadro: number },
): number {
  const [avance, setAvance] = useState({ clave, limite: inicial });
  const limite = avance.clave === clave ? avance.limite : inicial;

  useEffect(() => {
    if (limite >= total) return;
    // What has been drawn stays, whatever made it appear.
    if (!gradual) return setAvance({ clave, limite: total });
    const crecer = () => setAvance({ clave, limite: limite + porCuadro });
    // What was just added gets a frame to itself before more follows.
    let cuadro = requestAnimationFrame(() => {
      cuadro = requestAnimationFrame(crecer);
    });
    return () => cancelAnimationFrame(cuadro);
  }, [gradual, clave, limite, total, porCuadro]);
  return gradual ? Math.min(limite, total) : total;
}
