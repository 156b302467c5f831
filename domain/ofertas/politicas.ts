/*
 * Builds, once when the module loads, a table that tells for a strategy key how the strategy is
 * carried out, whether it can stand on an invoice, which rule criteria it admits and which
 * function checks its benefit. Two lists of tuples feed it: invoice strategies admit the criteria
 * of the order and of the client together, the rest just those of the client. politicaDeEstrategia
 * turns a stored strategy into a key and looks it up, and aplicaEnFactura reduces the answer to
 * yes or no. The criteria lists are exported too; the activation rules use that of the order to
 * tell its rules from the others.
 */
import { aTexto } from "../texto";
import {
  validarArriendoEsp,
  validarBilletePrem,
  validarExhibicion,
  validarOpFachada,
  validarTomaBarrio,
} from "./beneficiosAcuerdo";
import {
  validarBarrido,
  validarComboCandado,
  validarDocena13,
  validarEscaleraVol,
  validarKitPro,
  validarMadrugon,
  validarRematazo,
  validarTiraImpulso,
} from "./beneficiosFactura";
import { validarBlindaje } from "./blindaje";
import type { PorLeer } from "./lectura";
import { criteriosMetaCompras } from "./metasCompras";
import { validarPasaporte } from "./pasaporte";
import { validarPlanSemilla } from "./planSemilla";
import type { BeneficioComercial, EstrategiaComercial } from "./registros";

/** What can be asked of the order. */
export const condicionesPedido: readonly string[] = [
  "PEDIDO_MIN_ITEMS",
  "PEDIDO_MIN_UNIDADES",
  "PEDIDO_MIN_VAL",
  "PEDIDO_MIN_CATEGORIAS",
  "SKU_MIN_QTY",
  "CATEGORIA_MIN_QTY",
  "CATEGORIA_MIN_MONTO",
];

/** What can be asked of the client, or of the day. */
export const condicionesCliente: readonly string[] = [
  "CONDICION_PAGO",
  "DIA_SEMANA",
  "CLIENTE_NUEVO",
  "CLIENTE_INACTIVO",
  "CLIENTE_NUM_FACTURAS",
  ...criteriosMetaCompras.map(({ id }) => id),
  "CLIENTE_TICKET_PROMEDIO",
  "CLIENTE_ULTIMA_COMPRA_MONTO",
  "CLIENTE_SEGMENTO",
  "CLIENTE_CANAL",
  "CLIENTE_RUTA",
  "CLIENTE_CIUDAD",
  "CLIENTE_ZONA",
  "CLIENTE_LISTA_PRECIO",
  "CLIENTE_CODIGO",
];

/**
 * Kept apart from the two lists above: none of these enters the reglasPermitidas of a policy.
 */
export const criteriosLimiteUso: readonly string[] = [
  "MAX_CLIENTE",
  "MAX_PEDIDOS",
  "MAX_TOTAL_COPS",
  "MAX_REGION",
  "MAX_POR_DIA",
  "MAX_POR_SEMANA",
  "MAX_POR_MES",
];

type Ejecucion =
  | "FACTURA_BONIFICACION"
  | "FACTURA_COMBO"
  | "FACTURA_DESCUENTO"
  /** Agreed with the shop, outside the invoice. */
  | "OPERACION_TRADE"
  /** For the sales team. */
  | "INCENTIVO_INTERNO";

type ValidarBeneficio = (beneficio: PorLeer<BeneficioComercial>) => string[];

/** How a strategy is carried out, and what may be asked for it. */
export interface PoliticaComercial {
  estrategia: string;
  ejecucion: Ejecucion;
  admiteAplicacionFactura: boolean;
  reglasPermitidas: ReadonlySet<string>;
  validarBeneficio: ValidarBeneficio;
}

function crearPoliticaComercial(
  estrategia: string,
  ejecucion: Ejecucion,
  admiteAplicacionFactura: boolean,
  reglasPermitidas: Iterable<string>,
  validarBeneficio: ValidarBeneficio,
): PoliticaComercial {
  // The criteria are copied into a Set for each policy, so that asking for one doesn't scan a list
  // and two policies share no mutable collection.
  return {
    estrategia,
    ejecucion,
    admiteAplicacionFactura,
    reglasPermitidas: new Set(reglasPermitidas),
    validarBeneficio,
  };
}

const todas = [...condicionesPedido, ...condicionesCliente];

/**
 * The first member serves both as key of the table and as `estrategia`. It must be written in
 * upper case, since the lookup raises its key to upper case before comparing.
 */
const EN_FACTURA: readonly (readonly [string, Ejecucion, ValidarBeneficio])[] = [
  ["DOCENA_13", "FACTURA_BONIFICACION", validarDocena13],
  ["COMBO_CANDADO", "FACTURA_COMBO", validarComboCandado],
  ["ESCALERA_VOL", "FACTURA_DESCUENTO", validarEscaleraVol],
  ["REMATAZO", "FACTURA_DESCUENTO", validarRematazo],
  ["PLAN_SEMILLA", "FACTURA_BONIFICACION", validarPlanSemilla],
  ["KIT_PRO", "FACTURA_COMBO", validarKitPro],
  ["TIRA_IMPULSO", "FACTURA_BONIFICACION", validarTiraImpulso],
  ["PASAPORTE", "FACTURA_BONIFICACION", validarPasaporte],
  ["MADRUGON", "FACTURA_DESCUENTO", validarMadrugon],
  ["BLINDAJE", "FACTURA_BONIFICACION", validarBlindaje],
  ["BARRIDO", "FACTURA_DESCUENTO", validarBarrido],
];

/** What happens outside an invoice can ask nothing of an order. */
const FUERA_DE_FACTURA: readonly (readonly [string, Ejecucion, ValidarBeneficio])[] = [
  ["EXHIBICION", "OPERACION_TRADE", validarExhibicion],
  ["ARRIENDO_ESP", "OPERACION_TRADE", validarArriendoEsp],
  ["OP_FACHADA", "OPERACION_TRADE", validarOpFachada],
  ["TOMA_BARRIO", "OPERACION_TRADE", validarTomaBarrio],
  ["BILLETE_PREM", "INCENTIVO_INTERNO", validarBilletePrem],
];

/**
 * Values are typed as possibly undefined so that callers must deal with an unknown key. Keys have
 * to be unique across both lists: Object.fromEntries lets the last one win, so a repeated key
 * would lose its invoice policy.
 */
export const politicasComerciales: { readonly [clave: string]: PoliticaComercial | undefined } =
  Object.fromEntries([
    ...EN_FACTURA.map(([clave, ejecucion, validar]) => [
      clave,
      crearPoliticaComercial(clave, ejecucion, true, todas, validar),
    ]),
    ...FUERA_DE_FACTURA.map(([clave, ejecucion, validar]) => [
      clave,
      crearPoliticaComercial(clave, ejecucion, false, condicionesCliente, validar),
    ]),
  ]);

export function politicaDeEstrategia({
  estrategia_id,
  tipo,
}: EstrategiaComercial): PoliticaComercial | undefined {
  // An empty estrategia_id falls through to tipo, and case doesn't matter: "docena_13" finds
  // DOCENA_13.
  const clave = aTexto(estrategia_id || tipo).toUpperCase();
  // A key outside the table gives undefined, which aplicaEnFactura then answers with false.
  return Object.hasOwn(politicasComerciales, clave) ? politicasComerciales[clave] : undefined;
}

/** Whether a strategy can stand on an order or a counter sale at all. */
export function aplicaEnFactura(estrategia: EstrategiaComercial): boolean {
  return politicaDeEstrategia(estrategia)?.admiteAplicacionFactura === true;
}
