import type { OfertaPosEditada } from "#domain/punto-venta/ofertaEditada";
import { LISTA_TIENDAS } from "./maestros";

/** How a register of the demo company differs from a new one, and how it stands today. */
export interface FilaCaja {
  nombre: string;
  sede: string;
  cuentaEfectivo: string;
  bodegaId?: string;
  /** Numbering of its own. */
  numeracionId?: string;
  /** Goals in pesos of a day and a month. */
  metas?: readonly [diaria: number, mensual: number];
  /** Every control is on: blind counts by notes and coins, verified means, review, handover and delivery. */
  vigilada?: boolean;
  relevo?: boolean;
  hoy: "cerrada" | "en revisión" | "por recibir" | "abierta" | "inactiva";
  /** What is sold here, where the warehouse doesn't carry everything. */
  surtido?: readonly string[];
}

export const CAJAS: readonly FilaCaja[] = [
  {
    nombre: "Caja mostrador Ibagué",
    sede: "Sede principal",
    cuentaEfectivo: "110510",
    numeracionId: "num-2",
    metas: [400_000, 6_000_000],
    hoy: "cerrada",
  },
  {
    nombre: "Caja bodega Espinal",
    sede: "Espinal",
    cuentaEfectivo: "110511",
    bodegaId: "espinal",
    vigilada: true,
    hoy: "en revisión",
    surtido: ["GRA-001", "BEB-006", "ACE-001"],
  },
  {
    nombre: "Caja rápida Ibagué",
    sede: "Sede principal",
    cuentaEfectivo: "110512",
    relevo: true,
    hoy: "por recibir",
  },
  {
    nombre: "Caja Cajamarca",
    sede: "Cajamarca",
    cuentaEfectivo: "110513",
    bodegaId: "cajamarca",
    hoy: "abierta",
    surtido: ["GRA-001", "GRA-010", "ASE-003"],
  },
  { nombre: "Caja de ferias", sede: "Ferias y eventos", cuentaEfectivo: "110514", hoy: "inactiva" },
];

/** [product, least units, for sale at the counter]: the others are sold by the unit. */
export const PRODUCTOS_POS: readonly (readonly [sku: string, minimo: number, activo: boolean])[] = [
  ["BEB-006", 6, true],
  ["DUL-011", 1, false],
  ["GRA-009", 1, true],
  ["ASE-003", 2, true],
  ["BEB-004", 1, true],
  ["PER-002", 1, true],
];

/** What is particular about each offer; it begins three weeks ago. */
export const OFERTAS_POS: readonly (Partial<OfertaPosEditada> &
  Pick<OfertaPosEditada, "nombre" | "clase">)[] = [
  { nombre: "Aseo al 8 %", clase: "DESCUENTO", skus: ["ASE-001", "ASE-004", "ASE-005"], porcentaje: 8 },
  {
    nombre: "Más arroz, menos precio",
    clase: "VOLUMEN",
    sku: "GRA-001",
    niveles: [
      { cantidad: 6, descuento: 3 },
      { cantidad: 12, descuento: 6 },
    ],
  },
  {
    nombre: "Agua 12 + 1",
    clase: "BONIFICACION",
    sku: "BEB-006",
    skuRegalo: "BEB-006",
    cadaUnidades: 12,
    unidadesRegalo: 1,
  },
  {
    nombre: "Combo desayuno",
    clase: "COMBO",
    precioCombo: 19_900,
    componentes: [
      { sku: "BEB-001", cantidad: 1 },
      { sku: "GRA-010", cantidad: 2 },
    ],
  },
  {
    nombre: "Kit lonchera",
    clase: "KIT",
    precioCombo: 8_500,
    componentes: [
      { sku: "BEB-008", cantidad: 1 },
      { sku: "DUL-003", cantidad: 1 },
      { sku: "DUL-006", cantidad: 1 },
    ],
  },
  { nombre: "Madrugón del 3 %", clase: "MADRUGON", porcentaje: 3, horaLimite: "09:00" },
  { nombre: "Te extrañamos", clase: "REACTIVACION", porcentaje: 5, diasSinCompra: 45 },
  {
    nombre: "Café de la casa",
    clase: "DESCUENTO",
    skus: ["BEB-001"],
    porcentaje: 12,
    combinable: false,
    maxCliente: 2,
    maxPedidos: 200,
    maxDia: 20,
    presupuesto: 500_000,
    retos: {
      cajero: { activo: true, metrica: "UNIDADES", meta: 40 },
      cliente: { activo: true, metrica: "VENTAS", meta: 2 },
    },
  },
];

export const LISTA_DEL_MOSTRADOR = { id: "lista-1", nombre: LISTA_TIENDAS };
