import type { Numeracion } from "../pedidos/numeracion";

/** The company's lists, each a field of a document of `configuracion`, kept current on every screen. */

export type OpcionMaestro = { id: string; nombre: string };

/** Older channels have their name in `label`. */
export type Canal = { id?: string; nombre?: string; label?: string };

type Empaque = OpcionMaestro & { incrementoPrecioPorcentaje?: number };

export type ListaPrecios = OpcionMaestro & { activa?: boolean };

/**
 * Only told to others who read this list. What an order goes through, and what that does to stock, is decided by the
 * orders' own rules: no screen offers to change it here.
 */
type EstadoPedidoMaestro = OpcionMaestro & { action: "SUBTRACT" | "ADD" | "NONE" };

type TipoOferta = OpcionMaestro & {
  descripcion?: string;
  requiere_sku?: boolean;
  limite_uso_cliente?: number;
  combinable_con?: string;
  minimo_pedido?: number;
  regla_avanzada_texto?: string;
};

export interface Maestros {
  tiposOfertas: readonly TipoOferta[];
  empaquesConfig: readonly Empaque[];
  segmentos: readonly OpcionMaestro[];
  formasDePago: readonly OpcionMaestro[];
  numeraciones: readonly Numeracion[];
  motivosVisita: readonly OpcionMaestro[];
  canales: readonly Canal[];
  pedidosStatuses: readonly EstadoPedidoMaestro[];
  motivosNoVenta: readonly OpcionMaestro[];
  rutas: readonly OpcionMaestro[];
  listasDePrecios: readonly ListaPrecios[];
}

export type ClaveMaestro = keyof Maestros;

interface DefinicionMaestro<Lista> {
  /** In `configuracion`. */
  documento: string;
  campo: string;
  /** Stands in until the document has one. */
  predeterminado: Lista;
  /** An emptied list counts as missing: orders without states could not be worked with. */
  nuncaVacio?: boolean;
}

const TIPOS_OFERTA_PREDETERMINADOS: readonly TipoOferta[] = [
  {
    id: "DESC_PROD",
    nombre: "Descuento en Producto",
    descripcion: "Desc. directo en SKU",
    requiere_sku: true,
    limite_uso_cliente: 1,
    combinable_con: "NINGUNA",
    minimo_pedido: 0,
    regla_avanzada_texto: "{}",
  },
  {
    id: "COMBO_2X1",
    nombre: "Combo 2x1",
    descripcion: "Combos de promoción",
    requiere_sku: true,
    limite_uso_cliente: 0,
    combinable_con: "TODAS",
    minimo_pedido: 0,
    regla_avanzada_texto: "{}",
  },
  {
    id: "GIFTS",
    nombre: "Regalo",
    descripcion: "Artículo gratuito",
    requiere_sku: false,
    limite_uso_cliente: 1,
    combinable_con: "TODAS",
    minimo_pedido: 0,
    regla_avanzada_texto: "{}",
  },
];

const ESTADOS_PEDIDO_PREDETERMINADOS: readonly EstadoPedidoMaestro[] = [
  { id: "s-fact", nombre: "FACTURADO", action: "SUBTRACT" },
  { id: "s-anul", nombre: "ANULADO", action: "ADD" },
  { id: "s-esp", nombre: "EN ESPERA", action: "NONE" },
  { id: "s-env", nombre: "ENVIADO", action: "NONE" },
  { id: "s-trans", nombre: "EN TRÁNSITO", action: "NONE" },
  { id: "s-rev", nombre: "REVISIÓN", action: "NONE" },
];

const items = (documento: string) => ({ documento, campo: "items", predeterminado: [] });

export const MAESTROS: { readonly [Clave in ClaveMaestro]: DefinicionMaestro<Maestros[Clave]> } = {
  tiposOfertas: {
    documento: "ofertasTipos",
    campo: "tipos",
    predeterminado: TIPOS_OFERTA_PREDETERMINADOS,
  },
  empaquesConfig: { ...items("maestroEmpaques"), nuncaVacio: true },
  segmentos: items("maestroSegmentos"),
  formasDePago: items("maestroFormasPago"),
  numeraciones: { documento: "maestroNumeraciones", campo: "numeraciones", predeterminado: [] },
  motivosVisita: items("maestroMotivosVisita"),
  canales: items("maestroCanales"),
  pedidosStatuses: {
    documento: "maestroPedidosStatuses",
    campo: "items",
    predeterminado: ESTADOS_PEDIDO_PREDETERMINADOS,
    nuncaVacio: true,
  },
  motivosNoVenta: items("maestroMotivosNoVenta"),
  rutas: items("maestroRutas"),
  listasDePrecios: items("listasPrecios"),
};

/** What every master holds before its document has answered. */
export const MAESTROS_PREDETERMINADOS: Maestros = {
  tiposOfertas: MAESTROS.tiposOfertas.predeterminado,
  empaquesConfig: MAESTROS.empaquesConfig.predeterminado,
  segmentos: MAESTROS.segmentos.predeterminado,
  formasDePago: MAESTROS.formasDePago.predeterminado,
  numeraciones: MAESTROS.numeraciones.predeterminado,
  motivosVisita: MAESTROS.motivosVisita.predeterminado,
  canales: MAESTROS.canales.predeterminado,
  pedidosStatuses: MAESTROS.pedidosStatuses.predeterminado,
  motivosNoVenta: MAESTROS.motivosNoVenta.predeterminado,
  rutas: MAESTROS.rutas.predeterminado,
  listasDePrecios: MAESTROS.listasDePrecios.predeterminado,
};

export const CLAVES_MAESTROS: readonly ClaveMaestro[] = Object.keys(MAESTROS).filter(esClaveMaestro);

function esClaveMaestro(clave: string): clave is ClaveMaestro {
  return Object.hasOwn(MAESTROS, clave);
}
