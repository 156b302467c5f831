/*
 * Keeps two things in the device's storage: a copy of the cards for a given user, and the changes
 * still waiting for a published list. What is read back is checked for its shape, and entries that
 * don't fit are dropped one by one, so a damaged entry doesn't cost the others.
 */
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { esRegistro } from "#domain/registro";
import { readScopedJson, writeScopedJson } from "../../data";
import type { CambiosKpi } from "./cambiosPendientes";
import { deduplicarKpis, idDeKpi } from "./definicionKpi";

/** The user's cards on the device, and the changes of his that no published list has shown yet. */
const CLAVE_KPIS = "app_cached_kpis_v1";
const CLAVES_CAMBIOS = {
  orden: "app_pending_kpi_order_v1",
  borrado: "app_pending_kpi_deletion_v1",
  alta: "app_pending_kpi_upsert_v1",
} as const satisfies { [Cambio in keyof CambiosKpi]: string };

export function leerKpisCacheados(scopeUser: string): DefinicionKpi[] {
  const guardados = scopeUser === "" ? null : readScopedJson(CLAVE_KPIS, { scopeUser });
  return Array.isArray(guardados) ? deduplicarKpis(guardados.filter(esRegistro)) : [];
}

/** An empty list is never kept: it would open the dashboards with nothing. */
export function guardarKpisCacheados(scopeUser: string, kpis: readonly DefinicionKpi[]): void {
  if (scopeUser === "" || kpis.length === 0) return;
  writeScopedJson(CLAVE_KPIS, deduplicarKpis(kpis), { scopeUser });
}

export function leerCambiosKpi(): CambiosKpi {
  // A part that is missing or not a record counts as empty, without touching the other two.
  const leer = (cambio: keyof CambiosKpi) => {
    const guardado = readScopedJson(CLAVES_CAMBIOS[cambio]);
    return esRegistro(guardado) ? Object.entries(guardado).filter(([id]) => id !== "") : [];
  };
  // An order note without a usable time gets 0, which the merge never takes as known, so there it
  // goes only when the published card agrees. A deletion needs a finite number: the string "1000"
  // is dropped.
  return {
    orden: Object.fromEntries(
      leer("orden").flatMap(([id, valor]) =>
        esRegistro(valor) ? [[id, { ...valor, updatedAtMillis: Number(valor.updatedAtMillis) || 0 }]] : [],
      ),
    ),
    borrado: Object.fromEntries(
      leer("borrado").flatMap(([id, valor]) => (Number.isFinite(valor) ? [[id, Number(valor)]] : [])),
    ),
    alta: Object.fromEntries(
      leer("alta").flatMap(([id, valor]) =>
        esRegistro(valor) && idDeKpi(valor) !== "" ? [[id, valor]] : [],
      ),
    ),
  };
}

export function guardarCambiosKpi(cambios: CambiosKpi): void {
  // Empty parts are written too; otherwise settled changes would come back with the next
  // `leerCambiosKpi`.
  writeScopedJson(CLAVES_CAMBIOS.orden, cambios.orden);
  writeScopedJson(CLAVES_CAMBIOS.borrado, cambios.borrado);
  writeScopedJson(CLAVES_CAMBIOS.alta, cambios.alta);
}
