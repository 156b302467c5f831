import { useEffect, useState } from "react";
import { type Actividad, subscribeActividades } from "../services/actividades";

/** What a person still has to do; undefined until it is known. */
export function useActividades(ownerId: string) {
  const [leidas, setLeidas] = useState<{ de: string; actividades: readonly Actividad[] }>();
  const [fallo, setFallo] = useState<unknown>();
  const [vez, setVez] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once more after a failure.
  useEffect(() => {
    setFallo(undefined);
    return subscribeActividades(ownerId, (actividades) => setLeidas({ de: ownerId, actividades }), setFallo);
  }, [ownerId, vez]);
  return {
    actividades: leidas?.de === ownerId ? leidas.actividades : undefined,
    fallo,
    reintentar: () => setVez(vez + 1),
  };
}
