import { useCallback, useState } from "react";

/**
 * Settings that the reader may change. They begin as the card wants them, and do so again whenever the card wants
 * something else (`clave`): what was chosen for the earlier card would be wrong on the new one.
 */
export function useAjuste<Valores extends object>(
  iniciales: Valores,
  clave: string,
): [valores: Valores, cambiar: (cambios: Partial<Valores>) => void] {
  const [estado, setEstado] = useState({ clave, valores: iniciales });
  const vigente = estado.clave === clave ? estado : { clave, valores: iniciales };
  if (vigente !== estado) setEstado(vigente);
  // Several changes may come at once, such as the two ends of a period.
  const cambiar = useCallback((cambios: Partial<Valores>) => {
    setEstado((anterior) => ({ ...anterior, valores: { ...anterior.valores, ...cambios } }));
  }, []);
  return [vigente.valores, cambiar];
}
