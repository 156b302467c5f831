import type { Value } from "../documents";
import type { Dia, Hora } from "../tiempo";

/** So many units of a product. */
export type ProductoCantidad = { sku: string; cantidad: number };

/** A price for everybody, or one for each price list, by the list's id or name. */
type PrecioPorLista = number | { [lista: string]: number };

type OperadorRegla = ">=" | "<=" | "=";

export type ReglaActivacion = {
  criterio: string;
  /** ">=" when absent. */
  operador?: OperadorRegla;
  /** Its form depends on the criterion. */
  valor?: Value;
};

export type LimiteUso = { criterio: string; operador?: "<="; valor: number };

/** What comes on top of a combo or kit. */
export type BeneficioAdicional = {
  tipo: "PRODUCTOS" | "DESCUENTO" | "MIXTO" | "PAGUE_LLEVE";
  productos?: ProductoCantidad[];
  /** Pesos off each combo or kit. */
  descuento?: number;
  pague?: number;
  lleve?: number;
};

/** What a shop receives for keeping a trade agreement. */
export type CumplimientoCliente = {
  tipo: "PRODUCTOS" | "DINERO" | "MIXTO";
  productos?: ProductoCantidad[];
  monto?: number;
  formaDinero?: "SALIDA" | "FACTURA";
  bodegaId?: string;
  /** Clients who receive the money in the other form. */
  excepcionesClientes?: { clienteCodigo: string; formaDinero: "SALIDA" | "FACTURA" }[];
};

export type RecursoActividad = { concepto: string; valor: number };

/** Concentrating the purchases of a category on its strategic products. */
export type ConfigBlindaje = {
  categoria: string;
  skus: string[];
  /** Least amount of the category, in pesos. */
  compraMinima: number;
  periodo: "FACTURA" | "VIGENCIA";
  frecuencia: "UNA_VEZ" | "CADA_COMPRA";
  tipo: "DESCUENTO" | "PRODUCTOS";
  descuento?: number;
  productos?: ProductoCantidad[];
  bodegaId: string;
};

/** A card of stamps. */
export type ConfigPasaporte = {
  /** What a purchase below the minimum does to the stamps collected. */
  compraInsuficiente: "CONSERVAR" | "REINICIAR";
  frecuencia: "UNA_VEZ" | "CADA_META";
  productos: ProductoCantidad[];
  bodegaId: string;
};

/** Display stands for buying given quantities. */
export type ConfigMicroExhibidor = {
  alcance: "PRODUCTOS" | "CATEGORIA";
  productos?: ProductoCantidad[];
  categoria?: string;
  cantidadCategoria?: number;
  periodo: "FACTURA" | "VIGENCIA";
  frecuencia: "UNA_VEZ" | "CADA_META";
  /** The display stand. */
  sku: string;
  cantidad: number;
  bodegaId: string;
};

/** The settings of a strategy's benefit: each strategy reads its own. */
export type BeneficioComercial = {
  // A dozen and one more
  modo_aplicacion?: string;
  sku_lider?: string;
  skus_lider?: string[];
  sku_bonificado?: string;
  cada_unidades?: number;
  bonificacion_cantidad?: number;
  productos_config?: {
    sku_lider: string;
    sku_bonificado: string;
    cada_unidades: number;
    bonificacion_cantidad: number;
  }[];
  // Combos
  productos_combo?: ProductoCantidad[];
  modo_combo?: string;
  descuento_combo?: number;
  precio_combo?: PrecioPorLista;
  dar_beneficio_adicional_combo?: boolean;
  beneficio_adicional_combo?: BeneficioAdicional;
  /** The complement of `sku_lider`: both cost less together. */
  sku_hueso?: string;
  // Steps by volume
  tiers?: { cantidad: number; descuento: number }[];
  alcance_escalera?: string;
  categoria_escalera?: string;
  sku_escalera?: string;
  skus_escalera?: string[];
  // Clearance
  skus_remate?: string[];
  descuento_agresivo?: number;
  motivo_remate?: string;
  // Agreements with a shop
  tipo_exhibicion?: string;
  metros_cuadrados?: number;
  bonificacion_exhibicion?: number;
  ubicacion_requerida?: string;
  bonificacion_mensual?: number;
  periodo_exclusividad_meses?: number;
  inversion_branding?: number;
  periodo_contrato_meses?: number;
  cumplimiento?: CumplimientoCliente;
  // An activity in the neighbourhood
  tipo_activacion?: string;
  recursos_actividad?: RecursoActividad[];
  /** Older form: one concept and its amount. */
  recursos_necesarios?: string;
  presupuesto_actividad?: number;
  dar_beneficio_cliente?: boolean;
  // Professional kits
  productos_kit?: ProductoCantidad[];
  /** Older form: one unit of each. */
  skus_kit?: string[];
  precio_kit?: PrecioPorLista;
  temporada?: string;
  dar_beneficio_adicional_kit?: boolean;
  beneficio_adicional_kit?: BeneficioAdicional;
  // Prizes for the sales team
  meta_unidades?: number;
  metas_productos_billete?: ProductoCantidad[];
  premio_billete?: string;
  monto_incentivo?: number;
  productos_premio_billete?: ProductoCantidad[];
  bodega_premio_billete?: string;
  // Impulse purchases
  tipo_beneficio_impulso?: string;
  descuento_impulso?: number;
  // Until an hour of the day
  hora_limite?: Hora;
  beneficio_porcentaje?: number;
  // Clients who stopped buying
  dias_sin_compra?: number;
  descuento_reactivacion?: number;
  oferta_reactivacion?: string;
  // Patterns of purchase
  porcentaje_objetivo?: number;
  blindaje?: ConfigBlindaje;
  compras_requeridas?: number;
  monto_minimo_compra?: number;
  pasaporte?: ConfigPasaporte;
  tipo_display?: string;
  micro_exhibidor?: ConfigMicroExhibidor;
};

/**
 * A commercial action that shops are offered. Collection `ofertas`; those of the counter are `OfertaPos`. People
 * and older systems wrote them, so whoever reads one takes nothing for granted.
 */
export type EstrategiaComercial = {
  id?: string;
  /** Written on the lines that it touches. */
  nombre?: string;
  /** Becomes the label of the lines, in preference to `nombre`. */
  etiqueta?: string;
  descripcion?: string;
  beneficios_cliente?: string;
  /** A key of `politicasComerciales`. */
  estrategia_id?: string;
  /** The key where `estrategia_id` is empty; on older documents the kind of offer. */
  tipo?: string;
  beneficio?: BeneficioComercial;
  /** Older name of `beneficio`. */
  parametros_mecanica?: BeneficioComercial;
  /** Older settings. */
  condiciones?: { sku?: string; skus?: string[]; descuentoPct?: number; precioFijo?: number };
  porcentajeDescuento?: number;
  cantidadObsequio?: number;
  skuObsequio?: string;
  activo?: boolean;
  publicada?: boolean;
  estado?: string;
  requiere_aprobacion?: boolean;
  aprobacion_estado?: string;
  /** Both days belong to it; an empty last day leaves it open. */
  fecha_inicio?: Dia;
  fecha_fin?: Dia;
  regla_activacion?: ReglaActivacion[];
  /** "OR": one rule is enough. */
  operadorRegla?: string;
  limite_uso?: LimiteUso[];
  /** The higher, the earlier it is tried; 100 when absent. */
  prioridad?: number;
  /** False: no other strategy beside it. */
  combinable?: boolean;
  modo_concurrencia?: string;
  ofertasIncompatibles?: string[];
};

/** An offer as it read when an order was sold under it. Those of the order's lines that it counted are named by their `renglon`. */
export type OfertaAcordada = {
  oferta: EstrategiaComercial;
  /** Absent where nobody has noted it: all lines. */
  renglones?: number[];
};
