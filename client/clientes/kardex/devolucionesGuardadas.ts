/*
 * Remembers returns figures between visits in a single scoped JSON record with one entry per
 * client key. The hook reads the entry when the key changes and shows it until the present figures
 * are certain; from then on it shows those and writes them back. Reading and writing both start
 * from the whole record, rebuilt field by field since stored JSON may have any shape.
 */
import { useEffect, useMemo } from "react";
import type { ReturnsSummary } from "#domain/clientes/kardex/devoluciones";
import { aNumero } from "#domain/numero";
import { esRegistro } from "#domain/registro";
import { readScopedJson, writeScopedJson } from "../../data";

/** The returns of clients as they were last known: they take longest to load. */

const CLAVE = "client_kardex_returns_summary_v1";
const MAXIMO = 300;

interface Guardado extends ReturnsSummary {
  updatedAt: number;
}

function leer(): [clave: string, resumen: Guardado][] {
  const guardados = readScopedJson(CLAVE);
  if (!esRegistro(guardados)) return [];
  return Object.entries(guardados).flatMap(([clave, valor]) =>
    esRegistro(valor)
      ? [
          [
            clave,
            {
              count: aNumero(valor.count),
              total: aNumero(valor.total),
              updatedAt: aNumero(valor.updatedAt),
            },
          ],
        ]
      : [],
  );
}

export function guardarDevoluciones(clave: string, resumen: ReturnsSummary, ahora: number): void {
  const otros = leer().filter(([otra]) => otra !== clave);
  const todos = [...otros, [clave, { ...resumen, updatedAt: ahora }] as const];
  // Newest first, so that the cut below drops the entries updated longest ago: with 300 stored and
  // one new key, 301 are sorted and the last falls away.
  todos.sort(([, a], [, b]) => b.updatedAt - a.updatedAt);
  writeScopedJson(CLAVE, Object.fromEntries(todos.slice(0, MAXIMO)));
}

export function devolucionesGuardadas(clave: string): ReturnsSummary | null {
  const guardado = leer().find(([otra]) => otra === clave)?.[1];
  return guardado ? { count: guardado.count, total: guardado.total } : null;
}

/** The returns to show: the present ones once they are certain, until then those of the last time. */
export function useDevoluciones(clave: string, actuales: ReturnsSummary, ciertas: boolean) {
  const guardadas = useMemo(() => devolucionesGuardadas(clave), [clave]);
  const { count, total } = actuales;
  useEffect(() => {
    // Uncertain figures must not replace the last certain ones. The effect depends on the two
    // numbers, so a new object with equal figures writes nothing.
    if (ciertas && clave !== "") guardarDevoluciones(clave, { count, total }, Date.now());
  }, [ciertas, clave, count, total]);
  return ciertas ? actuales : guardadas;
}
