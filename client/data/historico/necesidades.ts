/*
 * Works out, from the role, the open screen and the permissions, which historical lists and
 * deferred modules have to be loaded. Tables of screen codes, separate for administrators, sellers
 * and merchandisers, hold the answers. Two plain functions look the open screen up in the table of
 * the role, and two hooks wrap them, adding the condition that a session is active and keeping the
 * result stable between renders. For modules, the permissions of the assigned role have the last
 * word.
 */
import { useMemo } from "react";
import { isAdminRoleName } from "#domain/permisos/categoriaRol";
import { ANALYTICS_PERMISSIONS } from "#domain/permisos/grupos";
import type { RegistroRol } from "#domain/permisos/permisos";
import { roleHasAnyPermission } from "#domain/permisos/roles";
import type { ClaveHistorica } from "./colecciones";

/** Which data the open view needs. What no view needs is not loaded. */
export const ORDEN_MODULOS_DIFERIDOS = [
  "kpis",
  "ofertas",
  "comentarios",
  "remuneracion",
  "incentivos",
] as const;

/**
 * Taken from the array above, so a name added there must also get an entry in the permissions and
 * in each table by module, or the types fail. The flags that `useModulosDiferidos` returns are
 * written by hand and need their own lines.
 */
export type ModuloDiferido = (typeof ORDEN_MODULOS_DIFERIDOS)[number];

type PorModulo = Readonly<Record<ModuloDiferido, ReadonlySet<string>>>;

/** Any one of them grants the module. */
export const PERMISOS_MODULOS_DIFERIDOS: Readonly<Record<ModuloDiferido, readonly string[]>> = {
  kpis: ANALYTICS_PERMISSIONS,
  ofertas: [
    "ofertas:ver",
    "ofertas:crear",
    "ofertas:editar",
    "ofertas:eliminar",
    "ofertas:activar_desactivar",
    "incentivos:ver",
  ],
  comentarios: [
    "clientes:ver",
    "clientes:ver_detalle",
    "clientes:ver_kpi",
    "clientes:ver_seguimiento",
    "clientes:agregar_comentarios",
    "reportes:clientes",
  ],
  remuneracion: [
    "incentivos:ver",
    "incentivos:ver_progreso",
    "kpi:ver_cliente",
    "kpi:ver_global",
    "reportes:ver",
    "ventas:ver",
  ],
  incentivos: [
    "incentivos:ver",
    "incentivos:crear",
    "incentivos:editar",
    "incentivos:eliminar",
    "incentivos:ver_progreso",
  ],
};

/**
 * Splits at any run of white space, so "OFERTAS INCENTIVOS" gives two codes. A space at either end
 * would add an empty entry.
 */
const vistas = (lista: string): ReadonlySet<string> => new Set(lista.split(/\s+/));

/**
 * Codes are matched exactly, capitals included. One view may need several modules: DASHBOARD
 * stands under `kpis` and `remuneracion`, so these two are loaded there.
 */
export const VISTAS_ADMIN_POR_MODULO: PorModulo = {
  kpis: vistas(
    "DASHBOARD KPI_CONFIG KPI_VIEW KPI_CHARTS CLIENTE_KPI CLIENTE_KARDEX PROVEEDOR_KPI REPORTES INCENTIVOS VENTAS_LIST AJUSTES SALUD_INVENTARIO",
  ),
  ofertas: vistas("OFERTAS INCENTIVOS KPI_VIEW REPORTES SALUD_INVENTARIO"),
  comentarios: vistas(
    "CLIENTES_LIST CLIENTES_VIEW CLIENTES_VIEW_ONLY CLIENTE_COMENTARIOS CLIENTE_SEGUIMIENTO_PROFUNDO REPORTES GESTOR_RUTAS INTELIGENCIA_CLIENTES AJUSTES",
  ),
  remuneracion: vistas(
    "DASHBOARD INCENTIVOS SALUD_INVENTARIO KPI_CONFIG KPI_VIEW KPI_CHARTS CLIENTE_KPI PROVEEDOR_KPI REPORTES VENTAS_LIST AJUSTES",
  ),
  incentivos: vistas("INCENTIVOS KPI_VIEW SALUD_INVENTARIO KPI_CHARTS REPORTES AJUSTES"),
};

/**
 * INCENTIVOS_VIEW stands under each module but `comentarios`, while VISITA needs `comentarios`
 * alone.
 */
export const PANTALLAS_VENDEDOR_POR_MODULO: PorModulo = {
  kpis: vistas("KPI RUTA_KPI CLIENTE_KPI_FACTURACION PARETO_VIEW COMISIONES_VIEW INCENTIVOS_VIEW"),
  ofertas: vistas("OFERTAS VER_OFERTAS REGISTRAR_VENTA CAMBIOS_DEVOLUCIONES INCENTIVOS_VIEW"),
  comentarios: vistas("CLIENTE VISITA REGISTRAR_VENTA"),
  remuneracion: vistas("DASHBOARD RUTA KPI RUTA_KPI CLIENTE_KPI_FACTURACION COMISIONES_VIEW INCENTIVOS_VIEW"),
  incentivos: vistas("COMISIONES_VIEW INCENTIVOS_VIEW ESTRATEGIA"),
};

/**
 * DASHBOARD is in none of these sets, so a merchandiser's dashboard loads no deferred module,
 * whereas a seller's loads `remuneracion`.
 */
export const PANTALLAS_MERCADERISTA_POR_MODULO: PorModulo = {
  kpis: vistas("KPI AVANCE CLIENTE_KPI PARETO_VIEW COMISIONES_VIEW INCENTIVOS_VIEW"),
  ofertas: vistas("OFERTAS FACTURAR SUGERIDO CAMBIOS_DEVOLUCIONES NO_VENTA INCENTIVOS_VIEW"),
  comentarios: vistas("VISITA VISITA_HISTORIAL CLIENTE CREAR_CLIENTE FACTURAR SUGERIDO HISTORIAL NO_VENTA"),
  remuneracion: vistas("KPI AVANCE CLIENTE_KPI COMISIONES_VIEW INCENTIVOS_VIEW"),
  incentivos: vistas("COMISIONES_VIEW INCENTIVOS_VIEW ESTRATEGIA"),
};

/**
 * Holds DASHBOARD, so an administrator who has not chosen a view yet already loads visits.
 */
export const VISTAS_ADMIN_CON_VISITAS = vistas(
  "DASHBOARD CLIENTE_KARDEX REPORTES CLIENTES_LIST CLIENTES_VIEW CLIENTES_VIEW_ONLY CLIENTE_COMENTARIOS CLIENTE_SEGUIMIENTO_PROFUNDO CLIENTE_VISITAS_LIST CRM ORGANIZADOR_RUTAS GESTOR_RUTAS GESTOR_VISITAS INTELIGENCIA_CLIENTES",
);
/**
 * REPORTES is here and among the views with visits, so it loads both lists. DASHBOARD is not here:
 * invoices wait until a view asks for them.
 */
export const VISTAS_ADMIN_CON_FACTURAS = vistas(
  "BUZON_ERP CONTABILIDAD COSTOS FACTURA_COMPRA_VIEW COMPRAS_REPORTES_LIST FLUJO_DE_CAJA GASTOS_GENERALES HISTORIAL_PRODUCTOS INVENTARIO_LIST MERCANCIA_CARGA PRODUCTOS REPORTES SALUD_INVENTARIO",
);
export const PANTALLAS_VENDEDOR_CON_VISITAS = vistas(
  "RUTA CLIENTE HISTORIAL VISITA REGISTRAR_VENTA REGISTRAR_NO_VENTA",
);
/**
 * Holds DASHBOARD, unlike the seller's set above: a merchandiser loads visits from the start, a
 * seller on opening one of the listed screens.
 */
export const PANTALLAS_MERCADERISTA_CON_VISITAS = vistas(
  "DASHBOARD VISITA VISITA_HISTORIAL GESTION_VISITA CLIENTE HISTORIAL NO_VENTA",
);

/**
 * One view for each kind of user. The role decides which of the three is looked at, and the others
 * have no effect even when filled in.
 */
interface VistasAbiertas {
  categoriaRol: string;
  vistaAdministrativa?: string | null | undefined;
  pantallaVendedor?: string | null | undefined;
  pantallaMercaderista?: string | null | undefined;
}

/**
 * Nothing is loaded unless `habilitada` is true and there is an identity; null, undefined and
 * empty text count as no identity.
 */
interface SesionConVistas extends VistasAbiertas {
  habilitada: boolean;
  identidadSesion: string | null | undefined;
}

/** A view that is not chosen yet is the dashboard. */
export function clavesHistoricasParaVista(abiertas: VistasAbiertas): ClaveHistorica[] {
  const { categoriaRol } = abiertas;
  const vista = abiertas.vistaAdministrativa || "DASHBOARD";
  const vendedor = abiertas.pantallaVendedor || "DASHBOARD";
  const mercaderista = abiertas.pantallaMercaderista || "DASHBOARD";
  // The administrator check comes first. For other roles `facturasCompra` stays undefined, which
  // the filter below drops like false, so purchase invoices are never asked for outside
  // administration.
  const necesarias: Partial<Record<ClaveHistorica, boolean>> = isAdminRoleName(categoriaRol)
    ? { facturasCompra: VISTAS_ADMIN_CON_FACTURAS.has(vista), visitas: VISTAS_ADMIN_CON_VISITAS.has(vista) }
    : {
        visitas:
          (categoriaRol === "vendedor" && PANTALLAS_VENDEDOR_CON_VISITAS.has(vendedor)) ||
          (categoriaRol === "mercaderista" && PANTALLAS_MERCADERISTA_CON_VISITAS.has(mercaderista)),
      };
  // Filtering a fixed array keeps the result sorted and free of duplicates. An administrator gets
  // both keys on REPORTES and just `visitas` on DASHBOARD. Comments cannot come from here; they
  // are decided as a deferred module.
  return (["facturasCompra", "visitas"] as const).filter((clave) => necesarias[clave]);
}

/** Here a view that is not chosen yet needs nothing. */
export function modulosDiferidosParaVista({
  categoriaRol,
  vistaAdministrativa,
  pantallaVendedor,
  pantallaMercaderista,
}: VistasAbiertas): Set<ModuloDiferido> {
  // Goes through the modules in their fixed order and keeps those whose set holds the view, so a
  // code that no set lists gives an empty result.
  const conVista = (tabla: PorModulo, vista: string | null | undefined) =>
    new Set(ORDEN_MODULOS_DIFERIDOS.filter((modulo) => tabla[modulo].has(vista ?? "")));
  if (isAdminRoleName(categoriaRol)) return conVista(VISTAS_ADMIN_POR_MODULO, vistaAdministrativa);
  switch (categoriaRol) {
    case "vendedor":
      return conVista(PANTALLAS_VENDEDOR_POR_MODULO, pantallaVendedor);
    case "mercaderista":
      return conVista(PANTALLAS_MERCADERISTA_POR_MODULO, pantallaMercaderista);
    // A supervisor gets offers whatever screen is open.
    case "supervisor":
      return new Set(["ofertas"]);
    // A role that is not known here loads nothing.
    default:
      return new Set();
  }
}

/** The historical lists that the open view needs, sorted. */
export function useClavesHistoricas(sesion: SesionConVistas): ClaveHistorica[] {
  // Taken apart so that the memo below depends on the values: a caller may build a new `sesion`
  // object on each render without causing a new result.
  const {
    habilitada,
    identidadSesion,
    categoriaRol,
    vistaAdministrativa,
    pantallaVendedor,
    pantallaMercaderista,
  } = sesion;
  const activa = habilitada && Boolean(identidadSesion);
  // The same array comes back until one of the values changes, so effects that depend on it do not
  // run again for nothing.
  return useMemo(() => {
    const abiertas = { categoriaRol, vistaAdministrativa, pantallaVendedor, pantallaMercaderista };
    return activa ? clavesHistoricasParaVista(abiertas) : [];
  }, [activa, categoriaRol, vistaAdministrativa, pantallaVendedor, pantallaMercaderista]);
}

/** What the assigned role permits, and what of it the open view loads. */
export function useModulosDiferidos({
  habilitada,
  identidadSesion,
  categoriaRol,
  vistaAdministrativa,
  pantallaVendedor,
  pantallaMercaderista,
  rolAsignado,
}: SesionConVistas & { rolAsignado: (RegistroRol & { id: string }) | null | undefined }) {
  const activa = habilitada && Boolean(identidadSesion);
  // The `cargar` flags need an active session, a view that uses the module and a permission. The
  // `permitir` flags need the permission alone, so they can be true while nothing is loaded.
  return useMemo(() => {
    const abiertas = { categoriaRol, vistaAdministrativa, pantallaVendedor, pantallaMercaderista };
    const deLaVista = activa ? modulosDiferidosParaVista(abiertas) : new Set<ModuloDiferido>();
    // Without an assigned role each module is refused. Otherwise that role is handed over as the
    // sole entry of the role list, and one matching permission is enough.
    const permite = (modulo: ModuloDiferido): boolean =>
      Boolean(rolAsignado) &&
      roleHasAnyPermission(
        rolAsignado?.id ?? "",
        PERMISOS_MODULOS_DIFERIDOS[modulo],
        rolAsignado ? [rolAsignado] : [],
      );
    // For a seller on OFERTAS whose role grants "incentivos:ver", `cargarOfertas` is true.
    // `permitirIncentivos` is true as well, but `cargarIncentivos` is false because that screen
    // does not use the module.
    const carga = (modulo: ModuloDiferido): boolean => deLaVista.has(modulo) && permite(modulo);
    return {
      cargarKpis: carga("kpis"),
      cargarOfertas: carga("ofertas"),
      cargarComentarios: carga("comentarios"),
      cargarRemuneracion: carga("remuneracion"),
      cargarIncentivos: carga("incentivos"),
      permitirKpis: permite("kpis"),
      permitirOfertas: permite("ofertas"),
      permitirComentarios: permite("comentarios"),
      permitirRemuneracion: permite("remuneracion"),
      permitirIncentivos: permite("incentivos"),
    };
  }, [activa, categoriaRol, vistaAdministrativa, pantallaVendedor, pantallaMercaderista, rolAsignado]);
}
