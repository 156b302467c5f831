import {
  clavesHistoricasParaVista,
  type HistoriaDeVista,
  necesidadesDeVista,
  type VistasActuales,
} from "../vistas";
import type { Puesto } from "./planPrecarga";

/** Which of the published figures the current view goes by: a seller's own, the dashboard's or all of them. */
export type ModoSnapshotKpi = "context" | "dashboard" | "full";

type Situacion = Puesto & VistasActuales;

const PANTALLAS_CONTEXTO: ReadonlySet<unknown> = new Set(["KPI", "CLIENTE_KPI_FACTURACION"]);

export function modoSnapshotKpi(situacion: Situacion): ModoSnapshotKpi | null {
  const { categoria, movil, vistaAdministrativa, pantallaVendedor } = situacion;
  if (categoria === "vendedor" && PANTALLAS_CONTEXTO.has(pantallaVendedor)) return "context";
  if (categoria === "vendedor" && !movil) return "full";
  if (categoria === "admin" && vistaAdministrativa === "DASHBOARD") return "dashboard";
  return usaProyeccionKpi(situacion) ? "full" : null;
}

export function usaProyeccionKpi(situacion: Situacion): boolean {
  return necesidadesDeVista(situacion.categoria, situacion).has("proyeccionKpi");
}

/** The histories to keep in step now. Comments are added while somebody may see them here. */
export function clavesHistoricasActuales(
  situacion: Situacion,
  { conComentarios }: { conComentarios: boolean },
): (HistoriaDeVista | "comentarios")[] {
  const rutaKpi = situacion.categoria === "vendedor" && situacion.pantallaVendedor === "RUTA_KPI";
  const claves = new Set<HistoriaDeVista | "comentarios">([
    ...clavesHistoricasParaVista(situacion.categoria, situacion),
    ...(rutaKpi ? (["visitas"] as const) : []),
    ...(conComentarios ? (["comentarios"] as const) : []),
  ]);
  return [...claves].sort();
}

const VISTAS_ANALITICAS: ReadonlySet<unknown> = new Set([
  "DASHBOARD",
  "KPI_VIEW",
  "KPI_CHARTS",
  "CLIENTE_KPI",
  "REPORTES",
]);

/** Whether the histories give way to the figures that the current view shows. */
export function priorizaAnalitica(situacion: Situacion): boolean {
  const { categoria, movil, vistaAdministrativa } = situacion;
  if (categoria === "admin") return VISTAS_ANALITICAS.has(vistaAdministrativa);
  return categoria === "vendedor" && (!movil || usaProyeccionKpi(situacion));
}
