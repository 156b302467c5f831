import type { Maestros } from "#domain/configuracion/maestros";
import type { Manejadores } from "./manejadores/contrato";
import type { CambiosEditorPedido, EditorPedido, RoleModuleProps } from "./propiedades";

/** Each module's own part of what the root gives. */

export interface SoloEnCalle {
  empaques: readonly string[];
  /** Only here: the server has moved the counters itself. */
  setNumeraciones: (numeraciones: Maestros["numeraciones"]) => void;
}

export type PropsPuntoVenta = Pick<
  RoleModuleProps,
  | "catalogo"
  | "clientes"
  | "listasDePrecios"
  | "appSettings"
  | "formasDePago"
  | "numeraciones"
  | "modo"
  | "segmentos"
  | "rutas"
  | "canales"
  | "usuarios"
  | "currentUserId"
> &
  // A cashier reads nobody's rights, and the office sells nothing.
  Partial<Pick<RoleModuleProps, "roles" | "onNumeracionesActualizadas" | "onSaveCliente">>;

export type PropsCartera = Pick<RoleModuleProps, "clientes" | "adminUsers">;

export type PropsEntregador = Pick<
  RoleModuleProps,
  | "session"
  | "clientes"
  | "onLogout"
  | "formasDePago"
  | "segmentos"
  | "rutas"
  | "listasDePrecios"
  | "canales"
  | "adminUsers"
>;

/** What sellers and merchandisers have in common. */
type PropsEnCalle = SoloEnCalle &
  Pick<
    RoleModuleProps,
    | "session"
    | "adminUsers"
    | "appSettings"
    | "clientes"
    | "catalogo"
    | "listasDePrecios"
    | "formasDePago"
    | "segmentos"
    | "rutas"
    | "canales"
    | "motivosVisita"
    | "motivosNoVenta"
    | "tiposOfertas"
    | "empaquesConfig"
    | "numeraciones"
    | "ofertas"
    | "remuneracionRules"
    | "achievements"
    | "onSaveCliente"
    | "localFirstOrders"
    | "allPedidos"
    | "onPrepareHistoricalData"
    | "allVisitas"
    | "onUpsertVisitaLocal"
    | "allComentarios"
    | "kpis"
    | "setKpis"
    | "onViewClientKpi"
    | "currentScreenExternal"
    | "handleOpenClientMap"
    | "handleOpenMapsRoute"
  >;

export type PropsVendedor = PropsEnCalle &
  Pick<
    RoleModuleProps,
    | "currentUserId"
    | "dashboardIdentity"
    | "appMessages"
    | "remuneracionRulesReady"
    | "achievementsReady"
    | "setRemuneracionRules"
    | "localFirstVendorMode"
    | "kpisReady"
    | "localFirstCardScopeHash"
    | "historicalLoadState"
    | "isLoadingHistorial"
    | "onEnsureFullData"
    | "visitsDataStatus"
    | "isLoadingClientes"
    | "isLoadingCatalogo"
    | "kpiPresentationUsers"
    | "kpiPresentationRules"
    | "setVendedorCurrentScreen"
    | "selectedClientId"
    | "selectedDate"
    | "onSaveVisit"
  >;

/** What the office shows and where it stands. */
export type PropsOficina = Pick<
  RoleModuleProps,
  | "currentUser"
  | "onLogout"
  | "adminUsers"
  | "setAdminUsers"
  | "simulatedUsers"
  | "roles"
  | "setRoles"
  | "appSettings"
  | "appMessages"
  | "mobileHeaderMenuOpen"
  | "onCloseMobileHeaderMenu"
  | "clientes"
  | "catalogo"
  | "empaques"
  | "ofertas"
  | "setOfertas"
  | "remuneracionRules"
  | "achievements"
  | "achievementsReady"
  | "localFirstOrders"
  | "localFirstEnabled"
  | "allPedidos"
  | "pedidosFullReady"
  | "isHydratingFullData"
  | "onEnsureFullData"
  | "onPrepareHistoricalData"
  | "allVisitas"
  | "visitsDataStatus"
  | "purchasesDataStatus"
  | "allComentarios"
  | "kpis"
  | "kpisReady"
  | "setKpis"
  | "adminView"
  | "setAdminView"
  | "goBackAdmin"
  | "selectedClientId"
  | "setSelectedClientId"
  | "selected"
  | "handleAdminEditClient"
  | "handleAdminAddClient"
  | "handleAdminImportClients"
  | "handleAdminViewInvoices"
  | "onViewClient"
  | "onViewVisitas"
  | "onViewComentarios"
  | "onViewClientKpi"
  | "onViewProviderKpi"
  | "selectedProductoSku"
  | "onViewHistorialProducto"
  | "selectedFacturaCompra"
  | "editingFacturaCompra"
  | keyof EditorPedido
  | Exclude<keyof Maestros, "empaquesConfig">
>;

/** The office also changes everything that is shared. */
export type PropsAdministracion = PropsOficina &
  CambiosEditorPedido &
  Omit<Manejadores, "onSaveCliente" | "onUpsertVisitaLocal"> &
  Pick<RoleModuleProps, "displayedRoute" | "handleSaveCliente">;
