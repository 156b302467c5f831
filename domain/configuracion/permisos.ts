import { INCENTIVES_PERMISSIONS } from "../permisos/grupos";

/** Who may write each document of `configuracion`: any of these. Screens show by it, the server decides by it. */
export const PERMISOS_DE_CONFIGURACION = {
  ajustesApp: ["ajustes:editar_empresa", "ajustes:editar_impresion"],
  maestroMensajes: ["ajustes:editar_maestros"],
  maestroEmpaques: ["ajustes:editar_empaques"],
  maestroSegmentos: ["ajustes:editar_maestros"],
  maestroRutas: ["ajustes:editar_maestros"],
  maestroFormasPago: ["ajustes:editar_maestros"],
  maestroCanales: ["ajustes:editar_maestros"],
  maestroMotivosVisita: ["ajustes:editar_maestros"],
  maestroMotivosNoVenta: ["ajustes:editar_maestros"],
  maestroPedidosStatuses: ["ajustes:editar_maestros"],
  maestroCategorias: ["ajustes:editar_maestros", "productos:editar"],
  maestroPresentaciones: ["ajustes:editar_maestros", "productos:editar"],
  listasPrecios: ["ajustes:editar_listas_precios"],
  maestroNumeraciones: ["ajustes:editar_numeracion"],
  ofertasTipos: ["ofertas:editar"],
  remuneracionRules: ["liquidaciones:editar", "incentivos:editar"],
  incentivosLista: ["incentivos:crear", "incentivos:editar", "incentivos:eliminar"],
  esquemaTarifasEntrega: ["entregas:configurar_tarifas"],
  esquemaTarifasViajero: ["entregas:configurar_tarifas"],
} as const satisfies Readonly<Record<string, readonly string[]>>;

/** Who sees what everybody is paid: nobody changes what he can't see. */
export const PERMISOS_DE_PAGOS: readonly string[] = [
  ...["liquidaciones:ver", "incentivos:ver", "kpi:ver_global"],
  ...PERMISOS_DE_CONFIGURACION.remuneracionRules,
];

export type DocumentoDeConfiguracion = keyof typeof PERMISOS_DE_CONFIGURACION;

export type AccionDeLista = "crear" | "editar" | "eliminar";

/** Who may do this to an entry of a list: any of these. Of incentives each has its own right. */
export function permisosDeEntrada(
  documento: DocumentoDeConfiguracion,
  accion: AccionDeLista,
): readonly string[] {
  return documento === "incentivosLista" ? [`incentivos:${accion}`] : PERMISOS_DE_CONFIGURACION[documento];
}

/** Whoever holds one finds something of his among the settings. Names for products are kept with the products. */
export const PERMISOS_DE_AJUSTES: readonly string[] = [
  "ajustes:ver",
  ...INCENTIVES_PERMISSIONS,
  ...Object.values(PERMISOS_DE_CONFIGURACION)
    .flat()
    .filter((permiso) => permiso !== "productos:editar"),
];
