import { moduloDeRol } from "#domain/permisos/categoriaRol";
import { ANALYTICS_PERMISSIONS, COMMENTS_PERMISSIONS, OFFERS_PERMISSIONS } from "#domain/permisos/grupos";

/**
 * Every view of the application with what it needs. A new view is one row here: the root loads by it, the menu is
 * ordered by it. Icons and colours belong to the interface kit, under the same keys.
 */

/** Data that loads late: only while a view needs it, and only for roles that may see it. */
const PERMISOS_MODULOS_DIFERIDOS = {
  kpis: ANALYTICS_PERMISSIONS,
  ofertas: OFFERS_PERMISSIONS,
  comentarios: COMMENTS_PERMISSIONS,
  // The company's goals are in it. What others are paid isn't, for whom it isn't meant.
  remuneracion: ANALYTICS_PERMISSIONS,
  // Figures go by them: a challenge takes the place of a quota, and a bonus is paid.
  incentivos: [...ANALYTICS_PERMISSIONS, "incentivos:crear", "incentivos:editar", "incentivos:eliminar"],
} as const;

export type ModuloDiferido = keyof typeof PERMISOS_MODULOS_DIFERIDOS;
export type HistoriaDeVista = "visitas" | "facturasCompra";

export type Necesidad =
  | "clientes"
  | "productos"
  | HistoriaDeVista
  /** The published figures, from which the view also takes users and other lists. */
  | "proyeccionKpi"
  | ModuloDiferido;

export type GrupoMenu = "ESTRATEGICO" | "OPERATIVO" | "ADMINISTRATIVO";

export interface Vista {
  necesita: readonly Necesidad[];
  /** Its group and its place in the whole menu; absent: the view is reached from others. */
  menu?: readonly [grupo: GrupoMenu, lugar: number];
}

/** The short lists that every dashboard goes by, whoever reads it: its cards, people, pay, incentives and comments. */
const DE_TABLERO = ["proyeccionKpi", "kpis", "remuneracion", "incentivos", "comentarios"] as const;

/** The views of the office. */
export const VISTAS_ADMIN = {
  KPI_VIEW: { necesita: ["clientes", "productos", "ofertas", ...DE_TABLERO], menu: ["ESTRATEGICO", 0] },
  KPI_CHARTS: { necesita: ["clientes", "productos", ...DE_TABLERO], menu: ["ESTRATEGICO", 1] },
  CRM: { necesita: ["clientes", "productos", "visitas"], menu: ["ESTRATEGICO", 2] },
  OFERTAS: { necesita: ["productos", "ofertas"], menu: ["ESTRATEGICO", 3] },
  // Beside the offers, whose place it shares.
  FIDELIZACION: { necesita: ["clientes", "productos"], menu: ["ESTRATEGICO", 3] },
  VENTAS_LIST: {
    necesita: ["clientes", "productos", "proyeccionKpi", "kpis", "remuneracion"],
    menu: ["ESTRATEGICO", 4],
  },
  SALUD_INVENTARIO: {
    necesita: [
      "clientes",
      "productos",
      "facturasCompra",
      "proyeccionKpi",
      "kpis",
      "ofertas",
      "remuneracion",
      "incentivos",
    ],
    menu: ["ESTRATEGICO", 5],
  },
  FLUJO_DE_CAJA: { necesita: ["clientes", "productos", "facturasCompra"], menu: ["ESTRATEGICO", 6] },
  REPORTES: {
    necesita: [
      "clientes",
      "productos",
      "visitas",
      "facturasCompra",
      "kpis",
      "ofertas",
      "comentarios",
      "remuneracion",
      "incentivos",
    ],
    menu: ["ESTRATEGICO", 7],
  },
  PEDIDOS_LIST: { necesita: ["clientes", "productos"], menu: ["OPERATIVO", 8] },
  CARGUE_DIARIO: { necesita: ["clientes", "productos"], menu: ["OPERATIVO", 9] },
  ENTREGAS: { necesita: ["clientes", "productos"], menu: ["OPERATIVO", 10] },
  CLIENTES_LIST: { necesita: ["clientes", "visitas", "comentarios"], menu: ["OPERATIVO", 11] },
  GESTOR_RUTAS: { necesita: ["clientes", "visitas", "comentarios"], menu: ["OPERATIVO", 12] },
  GESTOR_VISITAS: { necesita: ["clientes", "visitas"], menu: ["OPERATIVO", 13] },
  INVENTARIO_LIST: { necesita: ["productos", "facturasCompra"], menu: ["OPERATIVO", 14] },
  PRODUCTOS: { necesita: ["productos", "facturasCompra"], menu: ["OPERATIVO", 15] },
  POS: { necesita: ["clientes", "productos"], menu: ["OPERATIVO", 16] },
  MERCANCIA_CARGA: { necesita: ["clientes", "productos", "facturasCompra"], menu: ["OPERATIVO", 17] },
  INCENTIVOS: {
    necesita: ["productos", "kpis", "ofertas", "remuneracion", "incentivos"],
    menu: ["ADMINISTRATIVO", 19],
  },
  CARTERA: { necesita: ["clientes"], menu: ["ADMINISTRATIVO", 20] },
  CONTABILIDAD: { necesita: ["clientes", "productos", "facturasCompra"], menu: ["ADMINISTRATIVO", 21] },
  UTILIDAD: { necesita: ["clientes", "productos"], menu: ["ADMINISTRATIVO", 22] },
  GASTOS_REGISTRO: { necesita: ["clientes"], menu: ["ADMINISTRATIVO", 23] },
  GASTOS_GENERALES: {
    necesita: ["clientes", "facturasCompra", "proyeccionKpi"],
    menu: ["ADMINISTRATIVO", 24],
  },
  COMPRAS_REPORTES_LIST: {
    necesita: ["clientes", "productos", "facturasCompra"],
    menu: ["ADMINISTRATIVO", 25],
  },
  BUZON_ERP: { necesita: ["clientes", "productos", "facturasCompra"], menu: ["ADMINISTRATIVO", 26] },
  AYUDA_SOPORTE: { necesita: [], menu: ["ADMINISTRATIVO", 27] },
  AJUSTES: {
    necesita: ["productos", "kpis", "comentarios", "remuneracion", "incentivos"],
    menu: ["ADMINISTRATIVO", 28],
  },
  // Beside the settings, whose place it shares.
  USUARIOS: { necesita: [], menu: ["ADMINISTRATIVO", 28] },
  ADMIN_PEDIDO_CREATE: { necesita: ["clientes", "productos", "ofertas"] },
  ADMIN_PEDIDO_EDIT: { necesita: ["clientes", "productos", "ofertas"] },
  CARGUE: { necesita: ["clientes", "productos"] },
  CLIENTES_CREATE: { necesita: ["clientes"] },
  CLIENTES_EDIT: { necesita: ["clientes", "comentarios"] },
  CLIENTES_IMPORT: { necesita: ["clientes"] },
  CLIENTES_VIEW: { necesita: ["clientes", "visitas", "comentarios"] },
  CLIENTES_VIEW_ONLY: { necesita: ["clientes", "visitas", "comentarios"] },
  CLIENTE_COMENTARIOS: { necesita: ["clientes", "visitas", "comentarios"] },
  CLIENTE_FACTURAS: { necesita: ["clientes"] },
  CLIENTE_KARDEX: { necesita: ["clientes", "productos", "visitas", "kpis"] },
  CLIENTE_KPI: { necesita: ["clientes", "productos", ...DE_TABLERO] },
  CLIENTE_SEGUIMIENTO_PROFUNDO: { necesita: ["clientes", "visitas", "comentarios"] },
  CLIENTE_VISITAS_LIST: { necesita: ["clientes", "visitas"] },
  COSTOS: { necesita: ["productos", "facturasCompra"] },
  DASHBOARD: { necesita: ["clientes", "productos", "visitas", ...DE_TABLERO] },
  DATA_ENTRY: { necesita: ["clientes", "productos"] },
  FACTURA_COMPRA_VIEW: { necesita: ["clientes", "productos", "facturasCompra"] },
  HISTORIAL_PRODUCTOS: { necesita: ["productos", "facturasCompra", "proyeccionKpi"] },
  INTELIGENCIA_CLIENTES: { necesita: ["clientes", "productos", "visitas", "proyeccionKpi", "comentarios"] },
  KPI_CONFIG: { necesita: ["clientes", "productos", "proyeccionKpi", "kpis", "remuneracion"] },
  ORGANIZADOR_RUTAS: { necesita: ["clientes", "visitas"] },
  PEDIDOS_IMPORT: { necesita: ["productos"] },
  PROVEEDOR_KPI: { necesita: ["clientes", ...DE_TABLERO] },
  VISITAS: { necesita: ["clientes"] },
} as const satisfies Readonly<Record<string, Vista>>;

export type AdminViewKey = keyof typeof VISTAS_ADMIN;

/** The seller's screens. */
const PANTALLAS_VENDEDOR = {
  // The offers for the first order, which may be taken where there is no signal.
  DASHBOARD: ["visitas", "ofertas", "remuneracion"],
  KPI: DE_TABLERO,
  RUTA_KPI: DE_TABLERO,
  RUTA: ["visitas", "remuneracion"],
  OFERTAS: ["ofertas"],
  SIN_STOCK: [],
  CLIENTE: ["visitas", "comentarios"],
  CAMBIOS_DEVOLUCIONES: ["ofertas"],
  VER_OFERTAS: ["ofertas"],
  REGISTRAR_VENTA: ["visitas", "ofertas", "comentarios"],
  REGISTRAR_NO_VENTA: ["visitas"],
  CLIENTE_KPI_FACTURACION: DE_TABLERO,
  VISITA: ["visitas", "comentarios"],
  HISTORIAL: ["visitas"],
  INCENTIVOS_VIEW: ["visitas", "proyeccionKpi", "kpis", "ofertas", "remuneracion", "incentivos"],
  COMISIONES_VIEW: ["proyeccionKpi", "kpis", "remuneracion", "incentivos"],
  PARETO_VIEW: ["proyeccionKpi", "kpis"],
  RESUMEN: [],
  CREAR_CLIENTE: [],
  FACTURAS_ANTERIORES: [],
  PEDIDOS_CLIENTE: [],
  CRM_VIEW: [],
  ESTRATEGIA: ["incentivos"],
} as const satisfies Readonly<Record<string, readonly Necesidad[]>>;

export type PantallaVendedor = keyof typeof PANTALLAS_VENDEDOR;

export const VISTA_INICIAL = "DASHBOARD";

/** Where each role stands; the root keeps both. */
export interface VistasActuales {
  vistaAdministrativa?: string | null | undefined;
  pantallaVendedor?: string | null | undefined;
}

/** What the current view of a role needs. `categoria` is a role category, or the name of a role. */
export function necesidadesDeVista(categoria: string, vistas: VistasActuales): ReadonlySet<Necesidad> {
  if (categoria === "") return new Set();
  const modulo = moduloDeRol(categoria);
  if (modulo === "vendedor") return leer(PANTALLAS_VENDEDOR, vistas.pantallaVendedor);
  return new Set(modulo === "admin" ? vistaAdmin(vistas.vistaAdministrativa)?.necesita : []);
}

function leer(
  pantallas: Readonly<Record<string, readonly Necesidad[]>>,
  pantalla: string | null | undefined,
): ReadonlySet<Necesidad> {
  return new Set(pantalla && Object.hasOwn(pantallas, pantalla) ? pantallas[pantalla] : []);
}

/** The row of an office view; nothing for a key that names none. */
export function vistaAdmin(vista: string | null | undefined): Vista | undefined {
  const vistas: Readonly<Record<string, Vista>> = VISTAS_ADMIN;
  return vista && Object.hasOwn(vistas, vista) ? vistas[vista] : undefined;
}

export function modulosDiferidosParaVista(categoria: string, vistas: VistasActuales): ModuloDiferido[] {
  const necesita = necesidadesDeVista(categoria, vistas);
  return MODULOS_DIFERIDOS.filter((modulo) => necesita.has(modulo));
}

/** In the order in which they load. */
const MODULOS_DIFERIDOS: readonly ModuloDiferido[] = [
  "kpis",
  "ofertas",
  "comentarios",
  "remuneracion",
  "incentivos",
];

/** Any one of them is enough. */
export function permisosDeModuloDiferido(modulo: ModuloDiferido): readonly string[] {
  return PERMISOS_MODULOS_DIFERIDOS[modulo];
}

/** The histories that a view needs besides the orders. Without a view, the first one is meant. */
export function clavesHistoricasParaVista(categoria: string, vistas: VistasActuales): HistoriaDeVista[] {
  const necesita = necesidadesDeVista(categoria, {
    vistaAdministrativa: vistas.vistaAdministrativa || VISTA_INICIAL,
    pantallaVendedor: vistas.pantallaVendedor || VISTA_INICIAL,
  });
  const claves: HistoriaDeVista[] = ["facturasCompra", "visitas"];
  return claves.filter((clave) => necesita.has(clave));
}

/** The screen on which a seller left off, if it can be opened again. A strategy needs its choice first. */
export function pantallaVendedorRestaurable(valor: unknown): PantallaVendedor | null {
  const pantalla = typeof valor === "string" ? valor.trim() : "";
  return esClaveDe(PANTALLAS_VENDEDOR, pantalla) && pantalla !== "ESTRATEGIA" ? pantalla : null;
}

/** A key from outside, such as the browser's history, as a view; whatever names none leads home. */
export function leerVistaAdmin(vista: string): AdminViewKey {
  return esClaveDe(VISTAS_ADMIN, vista) ? vista : VISTA_INICIAL;
}

export function leerPantallaVendedor(pantalla: string): PantallaVendedor {
  return esClaveDe(PANTALLAS_VENDEDOR, pantalla) ? pantalla : VISTA_INICIAL;
}

function esClaveDe<Tabla extends object>(tabla: Tabla, clave: string): clave is keyof Tabla & string {
  return Object.hasOwn(tabla, clave);
}
