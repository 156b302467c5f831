import type { Maestros } from "#domain/configuracion/maestros";
import type { Producto } from "#domain/productos/producto";
import type { RoleModuleProps } from "./propiedades";

/** Each module's own part of what the root gives. */

/** Fields of a product that a field module has seen change. A list would overwrite what it doesn't show. */
export type CambioProducto = Partial<Producto> & { sku: string };

interface SoloEnCalle {
  empaques: readonly string[];
  setCatalogo: (cambios: readonly CambioProducto[]) => void;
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
  | "onNumeracionesActualizadas"
  | "modo"
  | "onSaveCliente"
  | "segmentos"
  | "rutas"
  | "canales"
  | "usuarios"
  | "currentUserId"
>;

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

export type PropsSupervisor = Pick<
  RoleModuleProps,
  | "session"
  | "clientes"
  | "catalogo"
  | "ofertas"
  | "allPedidos"
  | "localFirstOrders"
  | "localFirstEnabled"
  | "vendedores"
  | "onLogout"
  | "onDataRequirementChange"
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
    | "dashboardIdentity"
    | "appMessages"
    | "remuneracionRulesReady"
    | "setRemuneracionRules"
    | "localFirstVendorMode"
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
    | "selectedDate"
    | "onSaveVisit"
  >;

export type PropsMercaderista = PropsEnCalle &
  Pick<
    RoleModuleProps,
    | "localFirstEnabled"
    | "historicalDataReady"
    | "visitsDataReady"
    | "setMercaderistaCurrentScreen"
    | "onOpenMap"
    | "onCompleteVisit"
  >;

/** The office has everything but what is made for one module. */
export type PropsAdministracion = Omit<
  RoleModuleProps,
  | "session"
  | "currentUserId"
  | "dashboardIdentity"
  | "usuarios"
  | "vendedores"
  | "onNumeracionesActualizadas"
  | "onSaveCliente"
  | "remuneracionRulesReady"
  | "localFirstVendorMode"
  | "localFirstCardScopeHash"
  | "historicalLoadState"
  | "historicalDataReady"
  | "isLoadingHistorial"
  | "visitsDataReady"
  | "isLoadingClientes"
  | "isLoadingCatalogo"
  | "kpiPresentationUsers"
  | "kpiPresentationRules"
  | "currentScreenExternal"
  | "setVendedorCurrentScreen"
  | "setMercaderistaCurrentScreen"
  | "selectedDate"
  | "onDataRequirementChange"
  | "modo"
  | "onCompleteVisit"
  | "onUpsertVisitaLocal"
>;
