/*
 * Gets one card's figure by one of two effects, computing it on the device or asking for the
 * published summaries, and keeps the answer under the signature it was asked with. Both effects
 * write to the same state, and a figure is handed out only while its signature and goal signature
 * match the present question. The cleanup of each effect clears a flag, so an answer that comes
 * after the question has changed is dropped. Published figures, and computed ones unless `local`
 * is set, also go to the stored results, which the second effect consults before it asks.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import type { KpiCardResult } from "#domain/kpi/resultadoDeTarjeta";
import { esDeEdicion } from "#domain/kpi/tablero/cifraMostrada";
import { calcularCifra } from "./calcularCifra";
import { pedirResumenes } from "./cifraDeResumenes";
import { readCardResult, writeCardResult } from "./resultadosGuardados";
import type { PreguntaDeTarjeta } from "./useCifraConocida";

/**
 * The card at place 4 waits 4 × 5 = 20 ms. From place 12 on the maximum of 60 ms holds, and a
 * negative place counts as 0.
 */
const ESPERA_POR_LUGAR_MS = 5;
const ESPERA_MAXIMA_MS = 60;
const OCIO_MS = 120;

/** The true figure: computed from the records of the device, or asked of the published summaries. */
export function useCifraVerdadera(
  pregunta: PreguntaDeTarjeta,
  {
    calcula,
    local,
    porUsuario,
    activo,
    datosListos,
    recordado,
  }: {
    /** The device has to compute it. */
    calcula: boolean;
    local: boolean;
    porUsuario: boolean;
    activo: boolean;
    datosListos: boolean;
    recordado: KpiCardResult | null;
  },
): { calculado: KpiCardResult | null; fallo: boolean; reintentar: () => void } {
  const { indice, plan, contexto, firma, firmaDeMeta, cobertura, edicion, ambito, ambitoId } = pregunta;
  const [calculada, setCalculada] = useState<{ firma: string; resultado: KpiCardResult } | null>(null);
  const [fallida, setFallida] = useState("");
  const [intento, setIntento] = useState(0);
  useEffect(() => {
    if (!calcula) return;
    return cuandoHayaOcio(indice, (vigente) => {
      void calcularCifra({ plan, contexto, firmaDeMeta, contadores: null }).then((resultado) => {
        if (!vigente()) return;
        setCalculada({ firma, resultado });
        if (!local) writeCardResult(firma, resultado, porUsuario);
      });
    });
  }, [calcula, indice, plan, contexto, firmaDeMeta, firma, local, porUsuario]);

  // The effect below reads the remembered result through a ref, so that a new one doesn't send
  // another request.
  const anterior = useRef(recordado);
  anterior.current = recordado;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt asks the same again
  useEffect(() => {
    if (!activo || !cobertura.usa || !edicion) return;
    if (ambito !== "GLOBAL" && ambitoId === "") return;
    const exacto = readCardResult(firma, porUsuario);
    // A stored result spares the request only if it belongs to the present edition and was made
    // with the same goals.
    if (exacto && esDeEdicion(exacto, edicion) && exacto.goalSignature === firmaDeMeta) {
      setCalculada({ firma, resultado: exacto });
      return;
    }
    let vigente = true;
    const alcance = { ambito, ambitoId, edicion, anterior: anterior.current, datosListos };
    pedirResumenes({ plan, contexto, firmaDeMeta, cobertura, ...alcance }).then(
      (resultado) => {
        if (!vigente) return;
        setCalculada({ firma, resultado });
        setFallida("");
        writeCardResult(firma, resultado, porUsuario);
      },
      (error: unknown) => {
        if (!vigente) return;
        console.warn(`[KPI] No fue posible leer el resumen materializado de ${plan.clave}:`, error);
        // The failure is kept as the signature that failed, so it stops counting as soon as the
        // card asks for something else.
        setFallida(firma);
      },
    );
    return () => {
      vigente = false;
    };
  }, [
    activo,
    cobertura,
    edicion,
    ambito,
    ambitoId,
    firma,
    porUsuario,
    firmaDeMeta,
    plan,
    contexto,
    datosListos,
    intento,
  ]);

  // Right after the question changes, the state still holds the earlier figure. This hides it in
  // the same render, before an effect has run.
  const suya =
    calculada?.firma === firma && calculada.resultado.goalSignature === firmaDeMeta ? calculada : null;
  const reintentar = useCallback(() => {
    setFallida("");
    setIntento((veces) => veces + 1);
  }, []);
  return { calculado: suya?.resultado ?? null, fallo: fallida === firma, reintentar };
}

/** The first cards begin at once, later ones a little later, and all wait until the page has a moment. */
function cuandoHayaOcio(indice: number, trabajar: (vigente: () => boolean) => void): () => void {
  let vigente = true;
  let ocio: number | undefined;
  const empezar = () => trabajar(() => vigente);
  const espera = setTimeout(
    () => {
      if (typeof requestIdleCallback === "undefined") empezar();
      else ocio = requestIdleCallback(empezar, { timeout: OCIO_MS });
    },
    Math.min(Math.max(indice, 0) * ESPERA_POR_LUGAR_MS, ESPERA_MAXIMA_MS),
  );
  return () => {
    vigente = false;
    clearTimeout(espera);
    // The idle request exists only once the timer has fired, so both stages have to be undone.
    if (ocio !== undefined) cancelIdleCallback(ocio);
  };
}
