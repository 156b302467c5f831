/*
 * Keeps a card's last result on the device and gives it back when the view opens. Reading is
 * asynchronous, and what was read is stored together with its key, so a change of key never shows
 * another card's figure. Saving goes straight to the device and leaves the shown result as it was
 * read.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import { esResultadoDeTarjeta, type KpiCardResult } from "#domain/kpi/resultadoDeTarjeta";
import { readCachedValue, scopedStorageKey, writeCachedValue } from "../../data";

export interface ResultadoDeInicio {
  /**
   * Null both before the reading ends and when nothing usable was stored; leido tells the two
   * apart.
   */
  resultado: KpiCardResult | null;
  /** It is known whether the device has one. */
  leido: boolean;
  guardar: (resultado: KpiCardResult) => void;
}

/** A company card's last figure, of whatever day: the home view opens with it. An empty key: none is kept. */
export function useResultadoDeInicio(clave: string): ResultadoDeInicio {
  const [leida, setLeida] = useState<{ clave: string; resultado: KpiCardResult | null } | null>(null);
  // Saving doesn't update what was read, so this remembers the last write and stops the same
  // result from being written again.
  const ultimaEscritura = useRef("");

  useEffect(() => {
    if (clave === "") return;
    let vigente = true;
    void readCachedValue(scopedStorageKey(clave)).then((guardado) => {
      // The stored value is checked for its shape first; anything else counts as no result.
      if (vigente) setLeida({ clave, resultado: esResultadoDeTarjeta(guardado) ? guardado : null });
    });
    return () => {
      vigente = false;
    };
  }, [clave]);

  const suya = leida?.clave === clave ? leida : null;
  const conocido = suya?.resultado?.updatedAt ?? 0;
  const guardar = useCallback(
    (resultado: KpiCardResult) => {
      const escritura = `${clave}:${resultado.updatedAt}`;
      // With a known time of 500, results of 400 or 500 are skipped, and one of 600 is written
      // once even if passed repeatedly.
      if (clave === "" || resultado.updatedAt <= conocido || escritura === ultimaEscritura.current) return;
      ultimaEscritura.current = escritura;
      void writeCachedValue(scopedStorageKey(clave), resultado);
    },
    [clave, conocido],
  );
  return { resultado: suya?.resultado ?? null, leido: clave === "" || suya !== null, guardar };
}
