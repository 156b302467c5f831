import { diaEnBogota } from "#domain/tiempo";
import { serverNow } from "../../data";
import { sessionScope } from "../sessionScope";
import {
  type ArgumentosConsulta,
  consultaReciente,
  consultarCarteraConCache,
  olvidarConsultas,
} from "./consultas";
import { fetchCreditHistoryDeduped, isCreditHistoryStale, readCachedCreditHistory } from "./historialSaldo";
import { consultarSaldoFavorCliente } from "./llamadas";
import { consultarResumenYDashboard, leerResumenConfirmado, olvidarResumenes } from "./resumenes";
import { subirRevisionCartera } from "./revision";
import type { ClaseConsulta } from "./validez";

/**
 * Something about debts, payments or limits has changed: what is kept on the device goes, and every open screen reads
 * anew. Called after each confirmed write, and when the server tells of somebody else's.
 */
export function invalidarCacheCartera(): void {
  const sesion = sessionScope();
  if (sesion === "") return;
  olvidarResumenes(sesion);
  olvidarConsultas(sesion);
  subirRevisionCartera(sesion);
}

const RECIENTE_MS = 300_000;

/** Reads what the sections of the receivables show first, so that they open at once. What fails is asked again there. */
export async function prepararCartera(roleId: string, clienteId = ""): Promise<void> {
  if (sessionScope() === "" || roleId === "") return;
  const hoy = diaEnBogota(serverNow());
  const pregunta = { clienteId, desde: `${hoy.slice(0, 7)}-01`, hasta: hoy, corte: hoy };
  const confirmado = leerResumenConfirmado(roleId, pregunta);
  const resumenReciente = confirmado && serverNow() - confirmado.savedAt < RECIENTE_MS;
  const pedir = <Clase extends ClaseConsulta>(clase: Clase, ...args: ArgumentosConsulta<Clase>) =>
    consultaReciente(roleId, clase, args) ? undefined : consultarCarteraConCache(roleId, clase, args);

  await Promise.allSettled([
    resumenReciente ? undefined : consultarResumenYDashboard(roleId, pregunta),
    pedir("facturas", clienteId, "", "", ""),
    pedir("gestiones", clienteId, "", ""),
    pedir("recibos", clienteId, ""),
    pedir("automatizacion"),
    ...(clienteId
      ? [pedir("historial", clienteId, "", ""), pedir("facturas", clienteId, "", "TODAS", "")]
      : []),
  ]);
}

/** Reads the first page of a client's credit balance unless the device has the present one. */
export async function precargarSaldoFavor(clienteId: string, saldoFavorUpdatedAt: string): Promise<void> {
  const sesion = sessionScope();
  if (sesion === "" || clienteId === "") return;
  if (!isCreditHistoryStale(readCachedCreditHistory(clienteId), saldoFavorUpdatedAt)) return;
  await fetchCreditHistoryDeduped(clienteId, "", saldoFavorUpdatedAt, sesion, () =>
    consultarSaldoFavorCliente(clienteId),
  );
}
