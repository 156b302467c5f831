import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { leerSesionGuardada } from "../../auth";
import type { ModoSnapshotKpi } from "../carga/datosDeVista";
import { type CambiosKpi, SIN_CAMBIOS_KPI } from "../kpis/cambiosPendientes";
import { leerCambiosKpi, leerKpisCacheados } from "../kpis/copiaKpis";
import type { SnapshotKpi } from "../kpis/publicados";

export interface ParteKpis {
  kpis: readonly DefinicionKpi[];
  /** Whose list it is, when it may not be replaced by the copy of a device; empty: whatever comes is better. */
  protegidos: string;
  cambios: CambiosKpi;
  /** The edition of the published cards on which the user made his last change. */
  revisionLocal: number | null;
  /** The published figures that the open view goes by, with whom and what they were loaded for. */
  snapshot: (SnapshotKpi & { usuario: string; modo: ModoSnapshotKpi }) | null;
  cargando: boolean;
  /** They were loaded, or can't be had now: nothing waits for them any longer. */
  resuelto: boolean;
}

export function kpisIniciales(): ParteKpis {
  const usuario = leerSesionGuardada()?.user ?? "";
  const kpis = leerKpisCacheados(usuario);
  return {
    kpis,
    protegidos: kpis.length > 0 ? usuario : "",
    cambios: usuario === "" ? SIN_CAMBIOS_KPI : leerCambiosKpi(),
    revisionLocal: null,
    snapshot: null,
    cargando: false,
    resuelto: false,
  };
}
