import { useEffect, useEffectEvent, useState } from "react";
import type { CollectionName, FieldOf, StoredIn } from "#domain/colecciones";
import type { DocumentRecord } from "#domain/documents";
import type { BackendQuery } from "../../backend";
import { backendDb } from "../backendSession";

export type Consulta<C extends string> = BackendQuery<C>;

interface ConsultaViva<C extends string> {
  /** What is found now; undefined until this question has its answer. */
  data: readonly DocumentRecord<StoredIn<C>>[] | undefined;
  /** Until then what the question before found, for lists that needn't go blank meanwhile. */
  last: readonly DocumentRecord<StoredIn<C>>[] | undefined;
  loading: boolean;
  /** Why nothing new comes. */
  error: unknown;
  retry: () => void;
}

/** Without a network nothing fails: the question waits for it, and then is answered by itself. */
const SIN_RESPUESTA_MS = 10_000;

/** What is found on the server at every moment, by one question or several together. None finds nothing. */
export function useConsultaViva<C extends string>(consultas: readonly Consulta<C>[]): ConsultaViva<C> {
  const [respuesta, setRespuesta] = useState<{
    a: string;
    documentos: readonly DocumentRecord<StoredIn<C>>[];
  } | null>(null);
  const [error, setError] = useState<unknown>();
  const [intento, setIntento] = useState(0);
  const clave = JSON.stringify(consultas);
  const escuchar = useEffectEvent((alCambiar: () => void, alFallar: (error: unknown) => void) => {
    const partes: (readonly DocumentRecord<StoredIn<C>>[] | undefined)[] = consultas.map(() => undefined);
    const finales = consultas.map((consulta, i) =>
      backendDb.listen(
        consulta,
        ({ documents }) => {
          partes[i] = documents;
          const hallados = partes.filter((parte) => parte !== undefined);
          if (hallados.length < partes.length) return;
          setRespuesta({ a: clave, documentos: hallados.flat() });
          alCambiar();
        },
        alFallar,
      ),
    );
    if (partes.length === 0) {
      setRespuesta({ a: clave, documentos: [] });
      alCambiar();
    }
    return finales;
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another question, or another attempt, listens anew.
  useEffect(() => {
    setError(undefined);
    const espera = setTimeout(
      () => setError(new Error("El servidor no ha respondido la consulta.")),
      SIN_RESPUESTA_MS,
    );
    const finales = escuchar(
      () => {
        clearTimeout(espera);
        setError(undefined);
      },
      (failure) => {
        console.warn("[Consulta] El servidor no la respondió:", failure);
        clearTimeout(espera);
        setError(failure);
      },
    );
    return () => {
      clearTimeout(espera);
      for (const dejar of finales) dejar();
    };
  }, [clave, intento]);
  const last = respuesta?.documentos;
  const data = respuesta?.a === clave ? last : undefined;
  return {
    data,
    last,
    loading: data === undefined && error === undefined,
    error,
    retry: () => setIntento((antes) => antes + 1),
  };
}

/** As many values as one filter takes. */
const POR_FILTRO = 30;

/** The questions for the documents that hold one of many values. */
export function consultasPor<C extends string>(
  collection: CollectionName<C>,
  field: FieldOf<C>,
  values: readonly string[],
): Consulta<C>[] {
  return Array.from({ length: Math.ceil(values.length / POR_FILTRO) }, (_, i) => ({
    collection,
    filters: [{ field, operator: "in", value: values.slice(i * POR_FILTRO, (i + 1) * POR_FILTRO) }],
  }));
}
