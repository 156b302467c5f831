import {
  esClaveDe,
  esResultadoDeTarjeta,
  KPI_CARD_KEY_FIELDS,
  type KpiCardResult,
  parseKpiCardKey,
  type TarjetaBuscada,
} from "#domain/kpi/resultadoDeTarjeta";
import { type Dia, diaEnBogota, sumarDias } from "#domain/tiempo";
import { KeyedChains } from "../../base/chain";
import { serverNow } from "../../data";
import { inTransaction, type ViewStateRecord, withLocalDbRetry } from "../../data/pedidos";

/**
 * What each card showed last, kept with the device's orders: the next opening of a dashboard shows it at once. A page
 * holds today's results in memory, under the copy of the orders that they belong to.
 */

interface TarjetaGuardada extends ViewStateRecord {
  result: KpiCardResult;
}

const VISTA = "kpi-card-v1:";
/** A weekend may pass without a network; beyond that a figure is of no use to anybody. */
const DIAS_GUARDADOS = 7;

const resultados = new Map<string, KpiCardResult>();
const restauraciones = new Map<string, Promise<void>>();
/** Up to when a result is known to be stored. */
const guardadoHasta = new Map<string, number>();
const escrituras = new KeyedChains();

export function claveDeEntrada(scopeHash: string | null, clave: string): string {
  return scopeHash && clave ? `${scopeHash}:${clave}` : "";
}

export function peekKpiCard(scopeHash: string | null, clave: string): KpiCardResult | null {
  return resultados.get(claveDeEntrada(scopeHash, clave)) ?? null;
}

/** Whether a dashboard has this card's figure of today at hand; answers after `restoreTodayKpiCards`. */
export function hasTodayKpiCard(scopeHash: string | null, buscada: Omit<TarjetaBuscada, "dia">): boolean {
  if (!scopeHash) return false;
  const prefijo = `${scopeHash}:`;
  const tarjeta = { ...buscada, dia: diaEnBogota(serverNow()) };
  return [...resultados.keys()].some(
    (entrada) => entrada.startsWith(prefijo) && esClaveDe(entrada.slice(prefijo.length), tarjeta),
  );
}

/** Brings today's results into memory, once a day and again after a failure. */
export function restoreTodayKpiCards(scopeHash: string): Promise<void> {
  const dia = diaEnBogota(serverNow());
  const vez = `${scopeHash}:${dia}`;
  const conocida = restauraciones.get(vez);
  if (conocida) return conocida;
  const restauracion = restaurar(scopeHash, dia).catch((error: unknown) => {
    restauraciones.delete(vez);
    throw error;
  });
  restauraciones.set(vez, restauracion);
  return restauracion;
}

async function restaurar(scopeHash: string, dia: Dia): Promise<void> {
  const rango = IDBKeyRange.bound([scopeHash, VISTA], [scopeHash, `${VISTA}\uffff`]);
  const vencidas: [string, string][] = [];
  await withLocalDbRetry(() =>
    inTransaction(["view_state"], "readonly", async (transaccion) => {
      for (const guardada of await transaccion.objectStore("view_state").getAll(rango)) {
        const clave = guardada.view.slice(VISTA.length);
        const suDia = parseKpiCardKey(clave)?.[KPI_CARD_KEY_FIELDS.day];
        if (typeof suDia !== "string" || suDia < sumarDias(dia, -DIAS_GUARDADOS)) {
          vencidas.push([scopeHash, guardada.view]);
        } else if (suDia === dia) {
          recibir(claveDeEntrada(scopeHash, clave), guardada);
        }
      }
    }),
  );
  // Each day has records of its own: without this they would fill the device.
  if (vencidas.length > 0) borrar(vencidas).catch(() => undefined);
}

function borrar(claves: readonly [string, string][]): Promise<void> {
  return inTransaction(["view_state"], "readwrite", async (transaccion) => {
    const vistas = transaccion.objectStore("view_state");
    await Promise.all(claves.map((clave) => vistas.delete(clave)));
  });
}

/** Takes a stored result over, unless memory holds a newer one. */
function recibir(entrada: string, guardada: ViewStateRecord | undefined): boolean {
  const result = guardada && "result" in guardada ? guardada.result : undefined;
  if (!esResultadoDeTarjeta(result)) return false;
  const enMemoria = resultados.get(entrada);
  if (!enMemoria || enMemoria.updatedAt < result.updatedAt) resultados.set(entrada, result);
  guardadoHasta.set(entrada, Math.max(guardadoHasta.get(entrada) ?? 0, result.updatedAt));
  return true;
}

/** A card's last result, from memory or from the device; null when it has none. */
export async function readKpiCard(
  scopeHash: string,
  clave: string,
  signal: AbortSignal,
): Promise<KpiCardResult | null> {
  const entrada = claveDeEntrada(scopeHash, clave);
  const guardada = await withLocalDbRetry(
    () =>
      inTransaction(
        ["view_state"],
        "readonly",
        (transaccion) => transaccion.objectStore("view_state").get([scopeHash, VISTA + clave]),
        signal,
      ),
    signal,
  );
  if (!recibir(entrada, guardada)) await restoreTodayKpiCards(scopeHash);
  return resultados.get(entrada) ?? null;
}

function mismoResultado(
  { updatedAt: _una, ...uno }: KpiCardResult,
  { updatedAt: _otra, ...otro }: KpiCardResult,
): boolean {
  return JSON.stringify(uno) === JSON.stringify(otro);
}

/** Keeps what a card shows now. Completes when it is stored, or when there was nothing new to store. */
export async function persistKpiCard(
  scopeHash: string | null,
  clave: string,
  result: KpiCardResult,
): Promise<void> {
  const entrada = claveDeEntrada(scopeHash, clave);
  if (!scopeHash || entrada === "") return;
  const actual = resultados.get(entrada);
  const igual = actual !== undefined && mismoResultado(actual, result);
  if (igual && (guardadoHasta.get(entrada) ?? 0) >= actual.updatedAt) return;
  if (!igual && (actual === undefined || actual.updatedAt < result.updatedAt))
    resultados.set(entrada, result);
  await escrituras.run(entrada, async () => {
    const ultimo = resultados.get(entrada) ?? result;
    if ((guardadoHasta.get(entrada) ?? 0) >= ultimo.updatedAt) return;
    const registro: TarjetaGuardada = { scopeHash, view: VISTA + clave, result: ultimo };
    await withLocalDbRetry(() =>
      inTransaction(["view_state"], "readwrite", (transaccion) =>
        transaccion.objectStore("view_state").put(registro),
      ),
    );
    guardadoHasta.set(entrada, ultimo.updatedAt);
  });
}
