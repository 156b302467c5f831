import { useEffect, useEffectEvent, useState } from "react";
import { onNetworkReturn } from "../base/network";

export interface Lectura<Data> {
  /** What was read last for this key; it stays while it is read anew, and when that fails. */
  data: Data | undefined;
  loading: boolean;
  /** Why the last question had no answer. */
  error: unknown;
  /** Reads once more, after a failure or because something changed. */
  retry: () => void;
}

interface Resultado<Data> {
  key: string;
  data: Data | undefined;
  error: unknown;
  /** The question that this answers. */
  pregunta: string;
}

/**
 * Reads something and keeps the order: a late answer never takes the place of a newer one, and one for another key, or
 * for a screen that has gone (as when the session ends), is dropped.
 *
 *     const { data: facturas, loading, error, retry } = useLectura({
 *       key: clienteId,
 *       ask: () => consultarFacturas(clienteId),
 *     });
 *
 * `key` names what is asked for, and null asks nothing. A new `revision` of the same thing is read behind what is
 * shown. What failed is asked again as soon as the network is back. `ask` gets a signal that ends when nobody wants the
 * answer any more.
 */
export function useLectura<Data>({
  key,
  revision = "",
  ask,
}: {
  key: string | null;
  revision?: string | number;
  ask: (signal: AbortSignal) => Promise<Data>;
}): Lectura<Data> {
  const [resultado, setResultado] = useState<Resultado<Data> | null>(null);
  const [vez, setVez] = useState(0);
  const pregunta = JSON.stringify([key, revision, vez]);
  const preguntar = useEffectEvent(ask);

  useEffect(() => {
    if (key === null) return;
    const interes = new AbortController();
    const responder = (respuesta: (antes: Resultado<Data> | null) => Resultado<Data>) => {
      if (!interes.signal.aborted) setResultado(respuesta);
    };
    // Async, so that a question which throws at once has failed like any other.
    const leer = async () => preguntar(interes.signal);
    leer().then(
      (data) => responder(() => ({ key, data, error: undefined, pregunta })),
      (error: unknown) =>
        responder((antes) => ({
          key,
          data: antes?.key === key ? antes.data : undefined,
          error: error ?? new Error("Error desconocido"),
          pregunta,
        })),
    );
    return () => interes.abort();
  }, [key, pregunta]);

  const propio = resultado !== null && resultado.key === key ? resultado : null;
  const loading = key !== null && propio?.pregunta !== pregunta;
  const error = loading ? undefined : propio?.error;
  useEffect(() => {
    if (error === undefined) return;
    return onNetworkReturn(() => setVez((antes) => antes + 1));
  }, [error]);
  return { data: propio?.data, loading, error, retry: () => setVez((antes) => antes + 1) };
}
