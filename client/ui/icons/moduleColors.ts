/**
 * Lists the keys of the modules and gives many of them an accent colour, which callers look up by
 * a plain string. The table is checked against the union, so an unknown key won't compile, but a
 * key may lack a colour, as `HOME` and `SETTINGS` do. A missing one yields undefined, which the
 * caller has to handle.
 */
export type ModuleKey =
  | "POS"
  | "CARTERA"
  | "DASHBOARD"
  | "HOME"
  | "AJUSTES"
  | "SETTINGS"
  | "PEDIDOS_LIST"
  | "INVENTARIO_LIST"
  | "CLIENTES_LIST"
  | "AYUDA_SOPORTE"
  | "VISITAS"
  | "GESTOR_VISITAS"
  | "GESTOR_RUTAS"
  | "OFERTAS"
  | "FIDELIZACION"
  | "VENTAS_LIST"
  | "USUARIOS"
  | "REPORTES"
  | "UTILIDAD"
  | "CONTABILIDAD"
  | "GASTOS_GENERALES"
  | "BUZON_ERP"
  | "COMPRAS_REPORTES_LIST"
  | "GASTOS"
  | "GASTOS_REGISTRO"
  | "FLUJO_DE_CAJA"
  | "SALUD_INVENTARIO"
  | "ENTREGAS"
  | "COSTOS"
  | "PRODUCTOS"
  | "INCENTIVOS"
  | "CRM"
  | "MERCANCIA_CARGA"
  | "KPI_CHARTS"
  | "KPI_VIEW"
  | "CARGUE_DIARIO"
  | "LOGOUT"
  | "APK_ANDROID_DOWNLOAD";

/** The colour by which people find a module: its tile in the menu and in the header of its views. */
export const MODULE_ACCENT_COLORS = {
  POS: "#9B5CFF",
  CARTERA: "#7C3AED",
  DASHBOARD: "#6D5DFB",
  AJUSTES: "var(--primary, #2F83F4)",
  PEDIDOS_LIST: "#EA580C",
  INVENTARIO_LIST: "#F43F5E",
  CLIENTES_LIST: "#2563EB",
  AYUDA_SOPORTE: "#B7FF00",
  GESTOR_VISITAS: "#c026d3",
  GESTOR_RUTAS: "#9B5CFF",
  OFERTAS: "#EA7CE8",
  FIDELIZACION: "#EC4899",
  VENTAS_LIST: "#16A34A",
  REPORTES: "#4F46E5",
  UTILIDAD: "#10B981",
  CONTABILIDAD: "#047857",
  GASTOS_GENERALES: "#8553F4",
  BUZON_ERP: "#8553F4",
  COMPRAS_REPORTES_LIST: "#10B981",
  GASTOS_REGISTRO: "#FF6B95",
  FLUJO_DE_CAJA: "#2563EB",
  SALUD_INVENTARIO: "#7C3AED",
  ENTREGAS: "#9333EA",
  PRODUCTOS: "#2563EB",
  INCENTIVOS: "#4F46E5",
  CRM: "#63F28A",
  MERCANCIA_CARGA: "#8B5CF6",
  KPI_CHARTS: "#06B6D4",
  KPI_VIEW: "#4F46E5",
  CARGUE_DIARIO: "#16A34A",
  LOGOUT: "#DC2626",
} as const satisfies Partial<Record<ModuleKey, string>>;

/**
 * A map finds only the table's own keys; indexing the object with `constructor` would return an
 * inherited function.
 */
const BY_KEY = new Map<string, string>(Object.entries(MODULE_ACCENT_COLORS));

/** The colour of a module that is only known by its key; some have none. */
export function moduleColor(key: string): string | undefined {
  // The match is exact: `POS` gives `#9B5CFF`, `pos` gives undefined. `AJUSTES` gives a CSS
  // `var()` with a fallback, so the result isn't always a hex code.
  return BY_KEY.get(key);
}
