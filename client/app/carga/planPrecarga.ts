/**
 * What is loaded in the background once the first view stands, in this order, one task at a time. Nothing of it is
 * needed to work: a view whose data isn't there yet loads them itself.
 */
export type TareaPrecarga =
  "kpi-vendedor" | "kpi" | "despacho" | "compras" | "ruta-vendedor" | "clientes-productos";

export interface Puesto {
  /** Category of the role; empty for none. */
  categoria: string;
  /** A phone or tablet. */
  movil: boolean;
}

interface FilaPrecarga {
  tarea: TareaPrecarga;
  /** Part of the task's key. The two of the figures share one: a session has one of them at most. */
  nombre: string;
  label: string;
  /** Lower ones run first. */
  prioridad: number;
  para: (puesto: Puesto) => boolean;
}

const esVendedorDeEscritorio = ({ categoria, movil }: Puesto) => categoria === "vendedor" && !movil;
const esOficina = ({ categoria }: Puesto) => categoria === "admin";

const PLAN_PRECARGA: readonly FilaPrecarga[] = [
  {
    tarea: "kpi-vendedor",
    nombre: "kpi",
    label: "P1:kpi-vendedor",
    prioridad: 10,
    para: esVendedorDeEscritorio,
  },
  {
    tarea: "kpi",
    nombre: "kpi",
    label: "P2:kpi",
    prioridad: 20,
    para: ({ categoria }) => categoria !== "vendedor",
  },
  { tarea: "despacho", nombre: "despacho", label: "P3:despacho", prioridad: 30, para: esOficina },
  { tarea: "compras", nombre: "compras", label: "P4:compras", prioridad: 40, para: esOficina },
  {
    tarea: "ruta-vendedor",
    nombre: "ruta-vendedor",
    label: "P5:ruta-vendedor",
    prioridad: 50,
    para: esVendedorDeEscritorio,
  },
  {
    tarea: "clientes-productos",
    nombre: "catalogos",
    label: "P6:clientes-productos",
    prioridad: 60,
    para: () => true,
  },
];

/** Counts the sign-ins of a page, so that the tasks run again after each. */
export interface SesionPrecarga extends Puesto {
  usuarioId: string;
  generacion: number;
}

export interface EncargoPrecarga {
  tarea: TareaPrecarga;
  clave: string;
  label: string;
  prioridad: number;
}

export function planDePrecarga(sesion: SesionPrecarga): EncargoPrecarga[] {
  return PLAN_PRECARGA.filter(({ para }) => para(sesion)).map(({ tarea, nombre, label, prioridad }) => ({
    tarea,
    clave: claveDeTarea(sesion, nombre),
    label,
    prioridad,
  }));
}

function claveDeTarea({ usuarioId, categoria, generacion }: SesionPrecarga, nombre: string): string {
  return [usuarioId, categoria || "usuario", `g${generacion}`, nombre].join(":");
}

const TAREA_DE_VISTA: ReadonlyMap<string, string> = new Map([
  ["KPI_VIEW", "kpi"],
  ["KPI_CHARTS", "kpi"],
  ["ENTREGAS", "despacho"],
  ["COMPRAS_REPORTES_LIST", "compras"],
  ["MERCANCIA_CARGA", "compras"],
]);

/** The key of the task that an office view waits for and that should come first; null when it waits for none. */
export function tareaPorAdelantar(sesion: SesionPrecarga, vistaAdministrativa: string): string | null {
  const nombre = esOficina(sesion) ? TAREA_DE_VISTA.get(vistaAdministrativa) : undefined;
  return nombre ? claveDeTarea(sesion, nombre) : null;
}

export interface RitmoArranque {
  /** From signing in until the heavy listeners may start. */
  esperaMs: number;
  /** How long an idle moment is waited for after that. */
  inactividadMs: number;
}

/** The weaker the device, the longer the first view has it for itself. */
export function ritmoDeArranque({ android, movil }: { android: boolean; movil: boolean }): RitmoArranque {
  if (android) return { esperaMs: 2200, inactividadMs: 2200 };
  return movil ? { esperaMs: 150, inactividadMs: 600 } : { esperaMs: 0, inactividadMs: 400 };
}
