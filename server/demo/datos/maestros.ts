/*
 * Supplies the master lists of the demo company, keyed in MAESTROS by the configuration document
 * they belong to, along with its warehouses and accounts. Names that other tables also need are
 * constants declared first, because MAESTROS reads them while the module loads. Routes aren't
 * typed in but derived from the neighbourhoods.
 */
import type { WriteFields } from "#domain/documents";
import { opciones } from "../../start/firstLists";
import { BARRIOS } from "./lugares";

/**
 * The counter uses this name as well, in LISTA_DEL_MOSTRADOR, where the id "lista-1" is written
 * out again; a new id has to be changed in both places.
 */
export const LISTA_TIENDAS = "Tienda a tienda";
export const LISTA_MAYORISTAS = "Mayorista";

export const SEGMENTOS = ["Tradicional", "Autoservicios", "Institucional", "Mayoristas"];
/**
 * Client rows repeat these names letter by letter, so renaming a channel means changing those rows
 * too.
 */
export const CANALES = ["Tienda de barrio", "Autoservicio", "Restaurante y cafetería", "Mayorista"];
/**
 * The Set drops repeats and keeps first appearances: twenty neighbourhoods give six routes,
 * Centro, Norte, Jordán, Sur, Espinal and Cajamarca. A route without a neighbourhood can't appear.
 */
export const RUTAS = [...new Set(Object.values(BARRIOS).map(({ ruta }) => ruta))];
/**
 * Unlike the segments and channels, this holds what opciones returns, not bare names, so MAESTROS
 * uses it without another call.
 */
export const FORMAS_DE_PAGO = opciones("fp", [
  "Contado",
  "Transferencia",
  "Crédito 15 días",
  "Crédito 30 días",
]);
/** By document of `configuracion`: what this company has besides the first lists, or in place of them. */
export const MAESTROS: Readonly<Record<string, WriteFields>> = {
  maestroSegmentos: { items: opciones("seg", SEGMENTOS) },
  maestroCanales: { items: opciones("can", CANALES) },
  maestroRutas: { items: opciones("ruta", RUTAS) },
  maestroFormasPago: { items: FORMAS_DE_PAGO },
  maestroPresentaciones: { items: opciones("pre", ["Unidad", "Display", "Caja", "Paca", "Bolsa"]) },
  maestroEmpaques: {
    items: [
      { id: "emp-1", nombre: "Unidad", incrementoPrecioPorcentaje: 0 },
      { id: "emp-2", nombre: "Display", incrementoPrecioPorcentaje: 0 },
      { id: "emp-3", nombre: "Caja", incrementoPrecioPorcentaje: 10 },
      { id: "emp-4", nombre: "Obsequio", incrementoPrecioPorcentaje: 0 },
    ],
  },
  ofertasTipos: {
    tipos: [
      { id: "REMATAZO", nombre: "Descuento en productos" },
      { id: "ESCALERA_VOL", nombre: "Escalera por volumen" },
      { id: "DOCENA_13", nombre: "Docena de trece" },
      { id: "COMBO_CANDADO", nombre: "Combo" },
      { id: "KIT_PRO", nombre: "Kit" },
      { id: "MADRUGON", nombre: "Madrugón" },
      { id: "BARRIDO", nombre: "Reactivación" },
    ],
  },
  listasPrecios: {
    items: [
      { id: "lista-1", nombre: LISTA_TIENDAS, activa: true },
      { id: "lista-2", nombre: LISTA_MAYORISTAS, activa: true },
    ],
  },
  maestroNumeraciones: {
    numeraciones: [
      { id: "num-1", prefijo: "FV", siguienteNum: 1001, activa: true },
      { id: "num-2", prefijo: "POS", siguienteNum: 1, activa: true },
      { id: "num-3", prefijo: "FA", siguienteNum: 1, activa: false },
    ],
  },
  esquemaTarifasEntrega: {
    pagoBase: 45_000,
    porcentajeRecaudo: 0.5,
    valorPunto: 1_800,
    valorKm: 0,
    bonoDispersion: 6_000,
    puntoPartida: { lat: 4.4389, lng: -75.2322, nombre: "Bodega principal" },
  },
  esquemaTarifasViajero: {
    pagoBase: 0,
    porcentajeRecaudo: 1,
    valorPunto: 0,
    valorKm: 950,
    bonoDispersion: 0,
    puntoPartida: { lat: 4.4389, lng: -75.2322, nombre: "Bodega principal" },
  },
};

/**
 * The keys are the ids that tills give as bodegaId and transfers as destination. Transfers leave
 * from "principal", which has no entry here.
 */
export const BODEGAS = {
  espinal: "Bodega Espinal",
  cajamarca: "Bodega Cajamarca",
} as const;

/** [code, name, kind, uses]: besides the two accounts that every company has. */
export const CUENTAS: readonly (readonly [string, string, string, readonly string[]])[] = [
  ["110510", "Caja mostrador Ibagué", "CAJA", ["POS"]],
  ["110511", "Caja bodega Espinal", "CAJA", ["POS"]],
  ["110512", "Caja rápida Ibagué", "CAJA", ["POS"]],
  ["110513", "Caja Cajamarca", "CAJA", ["POS"]],
  ["110514", "Caja de ferias", "CAJA", ["POS"]],
  ["111010", "Cuenta de ahorros", "BANCO", ["POS"]],
  ["111020", "Datáfono", "TARJETA", ["POS"]],
  ["136530", "Faltantes de caja", "FALTANTE", ["POS"]],
  ["429581", "Sobrantes de caja", "SOBRANTE", ["POS"]],
];
