import { useRef, useState } from "react";
import { showWarning } from "../ui/notifier";
import { sessionScope } from "./sessionScope";

interface Operacion<Respuesta> {
  /** `vigente` tells whether the person who began it is still here. */
  hacer: (vigente: () => boolean) => Promise<Respuesta>;
  alLograr?: (respuesta: Respuesta) => void;
  /** In place of the notice that tells why it failed. */
  alFallar?: (error: unknown) => void;
}

export type Ejecutar = <Respuesta>(operacion: Operacion<Respuesta>) => Promise<void>;

/**
 * Runs one thing at a time: a press while something is on its way does nothing. When somebody else has signed in
 * meanwhile, neither success nor failure is told to him. `alTerminar` follows each, before anything is free again, and
 * learns why it failed if it did.
 */
export function useOperacion(
  explicar: (error: unknown) => string,
  alTerminar?: (fallo: unknown) => void,
): { ocupado: boolean; ejecutar: Ejecutar } {
  const [ocupado, setOcupado] = useState(false);
  const enCurso = useRef(false);

  async function ejecutar<Respuesta>({ hacer, alLograr, alFallar }: Operacion<Respuesta>): Promise<void> {
    if (enCurso.current) return;
    enCurso.current = true;
    setOcupado(true);
    const sesion = sessionScope();
    const vigente = () => sesion === sessionScope();
    let fallo: unknown;
    try {
      const respuesta = await hacer(vigente);
      if (vigente()) alLograr?.(respuesta);
    } catch (error) {
      fallo = error;
      if (!vigente()) return;
      if (alFallar) alFallar(error);
      else showWarning(explicar(error));
    } finally {
      enCurso.current = false;
      alTerminar?.(fallo);
      setOcupado(false);
    }
  }

  return { ocupado, ejecutar };
}
