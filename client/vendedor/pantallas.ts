import type { ReactNode } from "react";
import { ANALYTICS_PERMISSIONS } from "#domain/permisos/grupos";
import { pantallaDeVendedor } from "../app/conexiones/propsVendedor";
import type { PantallaVendedor } from "../app/vistas";
import { lazyView } from "../shell/lazyView";

/**
 * A screen that brings its own data is just `lazyView(() => import(…))`; `pantallaDeVendedor` gives it what it names of
 * the root's.
 */
interface Pantalla {
  pantalla: PantallaVendedor;
  label: string;
  /** Reached from elsewhere: the first screen doesn't offer it. */
  fueraDeInicio?: true;
  /** The key of its icon and colour. */
  icono: string;
  /** Any of them opens it; without any, everybody may. */
  permisos: readonly string[];
  Vista: () => ReactNode;
}

/** What a client's record needs. */
const FICHA_CLIENTE = [
  "onSaveCliente",
  "adminUsers",
  "clientes",
  "formasDePago",
  "segmentos",
  "rutas",
  "canales",
  "listasDePrecios",
  "setVendedorCurrentScreen",
  "onViewClientKpi",
] as const;

/** Every screen of the seller, in the order of the first one. */
const PANTALLAS: readonly Pantalla[] = [
  {
    pantalla: "REGISTRAR_VENTA",
    label: "Tomar pedido",
    icono: "VENTAS_LIST",
    permisos: ["pedidos:crear", "pedidos:ver"],
    Vista: pantallaDeVendedor(
      lazyView(() => import("./pedido/PedidoDeVendedor")),
      "currentUserId",
      "clientes",
      "catalogo",
      "isLoadingCatalogo",
      "ofertas",
      "empaques",
      "empaquesConfig",
      "listasDePrecios",
      "formasDePago",
      "motivosNoVenta",
      "appSettings",
      "adminUsers",
      "localFirstOrders",
      "allVisitas",
      "onUpsertVisitaLocal",
      "setNumeraciones",
      "setVendedorCurrentScreen",
      "handleOpenClientMap",
      "onViewClientKpi",
    ),
  },
  {
    pantalla: "HISTORIAL",
    label: "Mis pedidos",
    icono: "PEDIDOS_LIST",
    permisos: ["pedidos:ver"],
    Vista: pantallaDeVendedor(
      lazyView(() => import("./pedido/MisPedidos")),
      "clientes",
      "currentUserId",
      "setVendedorCurrentScreen",
    ),
  },
  {
    pantalla: "KPI",
    label: "Indicadores",
    icono: "KPI_VIEW",
    permisos: ANALYTICS_PERMISSIONS,
    Vista: pantallaDeVendedor(
      lazyView(() => import("./desempeno/VendedorKpiModule")),
      "kpis",
      "kpisReady",
      "currentUserId",
      "dashboardIdentity",
      "clientes",
      "catalogo",
      "adminUsers",
      "achievements",
      "achievementsReady",
      "remuneracionRules",
      "allComentarios",
      "localFirstCardScopeHash",
    ),
  },
  {
    pantalla: "INCENTIVOS_VIEW",
    label: "Incentivos",
    icono: "INCENTIVOS",
    permisos: ["incentivos:ver", "incentivos:ver_progreso"],
    Vista: pantallaDeVendedor(
      lazyView(() => import("./desempeno/Incentivos")),
      "achievements",
      "achievementsReady",
      "currentUserId",
      "adminUsers",
      "allVisitas",
      "visitsDataStatus",
    ),
  },
  {
    pantalla: "CLIENTE",
    label: "Clientes",
    icono: "CLIENTES_LIST",
    permisos: ["clientes:ver", "clientes:ver_detalle"],
    Vista: pantallaDeVendedor(
      lazyView(() => import("./clientes/Clientes")),
      "isLoadingClientes",
      ...FICHA_CLIENTE,
    ),
  },
  {
    pantalla: "CLIENTE_KPI_FACTURACION",
    label: "Kardex de cliente",
    fueraDeInicio: true,
    icono: "CLIENTES_LIST",
    permisos: ["clientes:ver_kpi"],
    Vista: pantallaDeVendedor(
      lazyView(() => import("./clientes/KardexDeCliente")),
      "selectedClientId",
      "clientes",
      "catalogo",
      "adminUsers",
      "localFirstOrders",
      "localFirstCardScopeHash",
    ),
  },
  {
    pantalla: "CREAR_CLIENTE",
    label: "Nuevo cliente",
    icono: "USUARIOS",
    permisos: ["clientes:crear"],
    Vista: pantallaDeVendedor(
      lazyView(() => import("./clientes/NuevoCliente")),
      ...FICHA_CLIENTE,
    ),
  },
  {
    pantalla: "VISITA",
    label: "Visitas de mercaderista",
    icono: "GESTOR_VISITAS",
    permisos: ["visitas:ver", "visitas:crear"],
    Vista: pantallaDeVendedor(
      lazyView(() => import("./visitas/Visitas")),
      "allVisitas",
      "visitsDataStatus",
      "clientes",
      "motivosVisita",
      "currentUserId",
      "onSaveVisit",
    ),
  },
  {
    pantalla: "CRM_VIEW",
    label: "Notificaciones",
    fueraDeInicio: true,
    icono: "CRM",
    permisos: [],
    Vista: pantallaDeVendedor(
      lazyView(() => import("./Notificaciones")),
      "clientes",
      "adminUsers",
      "currentUserId",
      "setVendedorCurrentScreen",
      "handleOpenClientMap",
    ),
  },
];

type Permite = (permisos: readonly string[]) => boolean;

function puedeAbrir({ permisos }: Pantalla, permite: Permite): boolean {
  return permisos.length === 0 || permite(permisos);
}

/** A screen by its key; nothing for one that this person may not open. */
export function pantallaPermitida(clave: string, permite: Permite): Pantalla | undefined {
  return PANTALLAS.find((una) => una.pantalla === clave && puedeAbrir(una, permite));
}

/** What the first screen offers this person. */
export function pantallasDeInicio(permite: Permite): Pantalla[] {
  return PANTALLAS.filter((una) => !una.fueraDeInicio && puedeAbrir(una, permite));
}
