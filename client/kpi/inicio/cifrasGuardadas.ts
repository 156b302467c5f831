/*
 * Reads summary figures kept on the device and returns them only if they belong to the current
 * month and are complete.
 */
import { aNumero } from "#domain/numero";
import { esRegistro } from "#domain/registro";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import { readScopedJson, serverNow } from "../../data";
import type { InicioSummaryStats } from "./resumenDeInicio";

const CLAVE = "admin-dashboard:stats-v2";

/** The month's figures as an earlier version left them on the device; none for another month. */
export function readCachedInicioStats(hoy: Dia = diaEnBogota(serverNow())): InicioSummaryStats | null {
  // Both storages may hold a copy; of those for this month, the one with the latest updatedAt
  // wins.
  const [reciente] = (["local", "session"] as const)
    .map((storage) => readScopedJson(CLAVE, { storage }))
    .filter(esRegistro)
    .filter(({ monthKey }) => monthKey === hoy.slice(0, 7))
    .sort((a, b) => aNumero(b.updatedAt) - aNumero(a.updatedAt));
  if (!reciente) return null;
  const { dayKey, cumplimiento } = reciente;
  // Number turns a missing field into NaN, and a single such figure rejects the whole copy.
  const cifras = {
    ventasMes: Number(reciente.ventasMes),
    countPedidos: Number(reciente.countPedidos),
    ventasHoy: Number(reciente.ventasHoy),
    visitasMes: Number(reciente.visitasMes),
  };
  if (!Object.values(cifras).every(Number.isFinite)) return null;
  // Sales of another day count as 0 today, while the month's figures still hold.
  return { ...cifras, ventasHoy: dayKey === hoy ? cifras.ventasHoy : 0, cumplimiento: aNumero(cumplimiento) };
}
