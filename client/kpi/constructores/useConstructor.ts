import { useCallback, useRef, useState } from "react";
import { showError } from "../../ui/notifier";
import { useUnsavedWork } from "../../ui/unsavedWork";

/** What every section of a builder is given: the card as it stands, and the way to change it. */
export interface Edicion<Copia> {
  copia: Copia;
  cambiar: (cambios: Partial<Copia> | ((copia: Copia) => Copia)) => void;
}

/**
 * A working copy with its save: one at a time, and whatever fails leaves the copy as it is. `abrir` reads the card as
 * it is now: what somebody else has changed meanwhile is saved with what was changed here.
 */
export function useConstructor<Copia extends object>(
  abrir: () => Copia,
  {
    falta,
    guardar,
    fallo,
  }: {
    /** Why it can't be saved; empty when it can. */
    falta: (copia: Copia) => string;
    guardar: (copia: Copia) => Promise<void>;
    fallo: (error: unknown) => string;
  },
) {
  const [abierta] = useState(abrir);
  const [copia, setCopia] = useState(abierta);
  const dejar = useUnsavedWork(copia !== abierta && copia);
  const [guardando, setGuardando] = useState(false);
  const ocupado = useRef(false);
  const cambiar = useCallback(
    (cambios: Partial<Copia> | ((copia: Copia) => Copia)) =>
      setCopia((antes) => (typeof cambios === "function" ? cambios(antes) : { ...antes, ...cambios })),
    [],
  );
  const alGuardar = async () => {
    if (ocupado.current) return;
    const alDia = conLoDeOtros(copia, abierta, abrir());
    const motivo = falta(alDia);
    if (motivo) {
      showError(motivo);
      return;
    }
    ocupado.current = true;
    setGuardando(true);
    try {
      await guardar(alDia);
    } catch (error) {
      showError(fallo(error));
    } finally {
      ocupado.current = false;
      setGuardando(false);
    }
  };
  return { copia, cambiar, guardando, alGuardar, dejar };
}

function conLoDeOtros<Copia extends object>(copia: Copia, abierta: Copia, ahora: Copia): Copia {
  const sinTocar = Object.entries(ahora).filter(
    ([campo]) => Reflect.get(copia, campo) === Reflect.get(abierta, campo),
  );
  return { ...copia, ...Object.fromEntries(sinTocar) };
}
