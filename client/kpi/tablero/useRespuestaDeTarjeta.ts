/*
 * Gets a card's answer, either from memory or by calculation, and tells whether the last attempt
 * failed. Once the question can be asked, an effect first tries the remembered exact answer and
 * otherwise calculates, at once or after a short delay. Answers and failures are kept with the
 * signature they belong to, so a changed question hides the old ones without a reset.
 */
import { useCallback, useEffect, useState } from "react";
import type { KpiCardResult } from "#domain/kpi/resultadoDeTarjeta";
import { esDeEdicion } from "#domain/kpi/tablero/cifraMostrada";
import { diaEnBogota } from "#domain/tiempo";
import { serverNow } from "../../data";
import { type ConsultaDeTarjeta, calcularCifra } from "./calcularCifra";
import type { MemoriaDeTarjeta } from "./useMemoriaDeTarjeta";

/**
 * The delay grows by place up to the maximum: index 3 waits 15 ms, and from index 12 on it is 60
 * ms.
 */
const ESPERA_POR_LUGAR_MS = 5;
const ESPERA_MAXIMA_MS = 60;
const OCIO_MS = 120;

/** A card's answer as things stand; null until it is there. */
export function useRespuestaDeTarjeta(
  consulta: ConsultaDeTarjeta,
  {
    firma,
    indice,
    pregunta,
    memoria,
  }: {
    /** Everything that the figure depends on. */
    firma: string;
    indice: number;
    /** Everything is there to answer it. */
    pregunta: boolean;
    memoria: MemoriaDeTarjeta;
  },
): { respuesta: KpiCardResult | null; fallo: boolean; reintentar: () => void } {
  const { plan, cobertura, edicion, firmaDeMeta } = consulta;
  const [dada, setDada] = useState<{ firma: string; resultado: KpiCardResult } | null>(null);
  const [fallida, setFallida] = useState("");
  const [intento, setIntento] = useState(0);
  const { exacto, guardar } = memoria;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt asks the same again
  useEffect(() => {
    if (!pregunta) return;
    // A remembered answer is considered when there is an edition and the summaries cover the whole
    // card.
    const conocido = edicion && cobertura.enTodo && exacto();
    const esDeHoy = conocido && diaEnBogota(conocido.updatedAt) === diaEnBogota(serverNow());
    // It must also be from today in Bogotá by the server's clock, from this edition, and computed
    // against the same goal; otherwise the card is calculated anew.
    if (esDeHoy && esDeEdicion(conocido, edicion) && conocido.goalSignature === firmaDeMeta) {
      setDada({ firma, resultado: conocido });
      return;
    }
    let vigente = true;
    const responder = () => {
      calcularCifra(consulta).then(
        (resultado) => {
          // The question has changed or the card is gone: a late answer must be neither shown nor
          // saved.
          if (!vigente) return;
          setDada({ firma, resultado });
          setFallida("");
          guardar(resultado);
        },
        (error: unknown) => {
          if (!vigente) return;
          console.warn(`[KPI] No fue posible responder ${plan.clave}:`, error);
          setFallida(firma);
        },
      );
    };
    // responder returns nothing, so a card begun at once has no start to cancel; the other branch
    // gives a function that does.
    const dejar = cobertura.principal ? responder() : cuandoHayaOcio(indice, responder);
    return () => {
      vigente = false;
      dejar?.();
    };
  }, [pregunta, consulta, firma, indice, exacto, guardar, intento]);

  // Checked at render, since the effect runs later: an answer to another signature or goal is
  // hidden at once.
  const suya = dada?.firma === firma && dada.resultado.goalSignature === firmaDeMeta ? dada : null;
  const reintentar = useCallback(() => {
    setFallida("");
    setIntento((veces) => veces + 1);
  }, []);
  return { respuesta: suya?.resultado ?? null, fallo: fallida === firma, reintentar };
}

/** The first cards begin at once, later ones a little later, and all wait until the page has a moment. */
function cuandoHayaOcio(indice: number, empezar: () => void): () => void {
  let ocio: number | undefined;
  const espera = setTimeout(
    () => {
      if (typeof requestIdleCallback === "undefined") empezar();
      else ocio = requestIdleCallback(empezar, { timeout: OCIO_MS });
    },
    Math.min(Math.max(indice, 0) * ESPERA_POR_LUGAR_MS, ESPERA_MAXIMA_MS),
  );
  // Either stage may be pending: the timer, or the idle callback that it has requested.
  return () => {
    clearTimeout(espera);
    if (ocio !== undefined) cancelIdleCallback(ocio);
  };
}
