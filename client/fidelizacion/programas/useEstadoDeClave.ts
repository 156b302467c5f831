import { useState } from "react";

/**
 * What is only good for one client, role and session: with another key it begins anew, and what a former one still
 * wants to change is dropped.
 */
export function useEstadoDeClave<Estado extends object>(
  clave: string,
  inicial: () => Estado,
): [estado: Estado, cambiar: (cambios: Partial<Estado>) => void] {
  const [guardado, setGuardado] = useState(() => ({ clave, estado: inicial() }));
  let vigente = guardado;
  if (guardado.clave !== clave) {
    vigente = { clave, estado: inicial() };
    setGuardado(vigente);
  }
  const cambiar = (cambios: Partial<Estado>) =>
    setGuardado((antes) =>
      antes.clave === clave ? { clave, estado: { ...antes.estado, ...cambios } } : antes,
    );
  return [vigente.estado, cambiar];
}
