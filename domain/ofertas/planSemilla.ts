/*
 * Measures what a client has bought against the goals of a plan and works out how many display
 * stands he is due. `evaluarPlanSemilla` validates the settings, adds up the cycles given before,
 * measures either the cart or the purchases of the validity, and turns progress into cycles, units
 * and a sentence. Whatever can't be decided is thrown on the way and becomes a result with
 * `conocido` false, so callers get an answer instead of an exception. `cuentaParaExhibidor` stands
 * apart and tells which products belong to the goal.
 */
import { Regaladas } from "../incentivos/lineasPorSku";
import { enCifras } from "../numero";
import type { Producto } from "../productos/producto";
import { esRegistro } from "../registro";
import { aTexto, plegarCodigo } from "../texto";
import { esDia } from "../tiempo";
import { type Compra, compraDeOrigen, idDeCompra } from "./compras";
import { type Control, mensajesDe } from "./controles";
import { cantidadDe } from "./historialCompras";
import { esEnteroEntre, estaLleno, leer, leerLista, type PorLeer } from "./lectura";
import {
  ajustesDePatron,
  bonificacionesDe,
  CANTIDAD_MAXIMA,
  categoriaDe,
  categoriaDeParte,
  comprasDeVigencia,
  type DatosDeCompra,
  esBodega,
  esCompraDelCarrito,
  esDePatron,
  esSku,
  exigirDetalle,
  lineasMedidas,
  motivoDe,
  partesDe,
  productosPorSku,
  sinAnular,
  sonCiclos,
  sonProductosConCantidad,
  tieneVigencia,
} from "./patronesCompra";
import type {
  BeneficioComercial,
  ConfigMicroExhibidor,
  EstrategiaComercial,
  ProductoCantidad,
} from "./registros";

/** Buying given quantities earns display stands. */

export interface ResultadoPlanSemilla {
  /**
   * False when the goal couldn't be decided: then there are no cycles and no goals. Zero cycles
   * with true means that it was measured and nothing is due.
   */
  conocido: boolean;
  /** Cycles that are to be rewarded now. */
  ciclos: number;
  /** Display stands to give. */
  cantidad: number;
  /** `sku` is empty for the goal of a whole category. */
  metas: { sku: string; meta: number; progreso: number }[];
  /**
   * What to tell the user: the stands available, that they were already received, the progress, or
   * why nothing could be decided.
   */
  detalle: string;
}

type Beneficio = PorLeer<BeneficioComercial>;

export function esEstrategiaPlanSemilla(estrategia: EstrategiaComercial): boolean {
  return esDePatron(estrategia, "PLAN_SEMILLA", "micro_exhibidor");
}

/**
 * Returns the messages of what is wrong; an empty list is what `medirPlan` demands before it
 * measures. `tipo_display` lives outside the block, so it is merged in as `display` for one table
 * to check both.
 */
export function validarPlanSemilla(beneficio: Beneficio = {}): string[] {
  const { micro_exhibidor: exhibidor, tipo_display: display } = beneficio;
  if (!esRegistro(exhibidor)) return ["Configura la compra y el exhibidor que recibe el cliente."];
  return mensajesDe({ ...leer<ConfigMicroExhibidor>(exhibidor), display }, AJUSTES);
}

/**
 * Checks that concern one scope pass under the other, so leftover products don't invalidate a plan
 * by category, nor the reverse.
 */
const AJUSTES: readonly Control<PorLeer<ConfigMicroExhibidor> & { display?: unknown }>[] = [
  [
    ({ display }) => estaLleno(display) && aTexto(display).trim().length <= 120,
    "Selecciona o escribe el tipo de exhibidor.",
  ],
  [
    ({ alcance }) => alcance === "PRODUCTOS" || alcance === "CATEGORIA",
    "Elige productos o una categoría para la compra.",
  ],
  [
    ({ alcance, productos }) => alcance !== "PRODUCTOS" || sonProductosConCantidad(productos, 100),
    "Selecciona los productos y la cantidad requerida de cada uno, sin repetirlos.",
  ],
  [
    ({ alcance, categoria, cantidadCategoria: cantidad }) =>
      alcance !== "CATEGORIA" || (estaLleno(categoria) && esEnteroEntre(cantidad, 1, CANTIDAD_MAXIMA)),
    "Selecciona la categoría y las unidades que debe comprar.",
  ],
  [
    ({ periodo }) => periodo === "FACTURA" || periodo === "VIGENCIA",
    "Selecciona si la compra se completa en una factura o durante la vigencia.",
  ],
  [
    ({ frecuencia }) => frecuencia === "UNA_VEZ" || frecuencia === "CADA_META",
    "Selecciona cuántas veces puede recibir el exhibidor.",
  ],
  [
    ({ sku, cantidad }) => esSku(sku) && esEnteroEntre(cantidad, 1, CANTIDAD_MAXIMA),
    "Selecciona el exhibidor del inventario y su cantidad.",
  ],
  [
    ({ alcance, productos, sku }) =>
      alcance !== "PRODUCTOS" ||
      !leerLista<ProductoCantidad>(productos).some((uno) => plegarCodigo(uno.sku) === plegarCodigo(sku)),
    "El exhibidor de regalo debe ser diferente de los productos que activan la compra.",
  ],
  [({ bodegaId }) => esBodega(bodegaId), "Selecciona la bodega de salida del exhibidor."],
];

export function evaluarPlanSemilla(
  estrategia: EstrategiaComercial,
  datos: DatosDeCompra,
): ResultadoPlanSemilla {
  try {
    return medirPlan(estrategia, datos);
  } catch (error) {
    // A `RuleFailure` brings its own sentence; any other error, such as one from malformed data,
    // gets the general one.
    const detalle = motivoDe(error, "Completa el detalle de las compras.");
    return { conocido: false, ciclos: 0, cantidad: 0, metas: [], detalle };
  }
}

function medirPlan(estrategia: EstrategiaComercial, datos: DatosDeCompra): ResultadoPlanSemilla {
  const { historial, actual = [], catalogo = [], fecha } = datos;
  const ajustes = ajustesDePatron(estrategia);
  const { micro_exhibidor: plan } = ajustes;
  exigirDetalle(
    plan !== undefined && validarPlanSemilla(ajustes).length === 0 && esDia(fecha),
    "Completa la configuración del exhibidor.",
  );
  exigirDetalle(Array.isArray(historial), "El historial de compras todavía no está disponible.");
  const porFactura = plan.periodo === "FACTURA";
  exigirDetalle(porFactura || tieneVigencia(estrategia), "Selecciona la vigencia para acumular las compras.");

  // Read for an invoice plan too, because "UNA_VEZ" depends on it; hence the history is required
  // even when just the cart is measured.
  const entregados = ciclosDados(estrategia, historial);
  const delCarrito = actual.filter(esCompraDelCarrito);
  // An empty cart becomes no purchase at all: `lineasMedidas` throws for an order without items,
  // and the client would see an error instead of a progress of zero.
  const compras = porFactura
    ? [{ estado: "FACTURADO", items: delCarrito }].filter(({ items }) => items.length > 0)
    : comprasDeVigencia(estrategia, { historial, fecha }, { exigirOrigen: false });
  const metas = medirMetas(plan, compras, productosPorSku(catalogo));

  // The goal that is furthest behind decides: 13 of 6 and 9 of 4 give two cycles, 13 of 6 and 3 of
  // 4 give none.
  const alcanzados = Math.min(...metas.map(({ meta, progreso }) => Math.floor(progreso / meta)));
  const yaRecibido = plan.frecuencia === "UNA_VEZ" && entregados > 0;
  const ciclos = Math.min(CANTIDAD_MAXIMA, ciclosPorDar(plan, { alcanzados, entregados }));
  const cantidad = ciclos * plan.cantidad;
  // Cycles are capped, but their product with the units per cycle can still exceed the limit: 2
  // cycles of 60,000 stands make 120,000, and the result is undecided rather than cut down.
  exigirDetalle(
    cantidad <= CANTIDAD_MAXIMA,
    "La cantidad de exhibidores supera el máximo permitido por factura.",
  );
  return {
    conocido: true,
    ciclos,
    cantidad,
    metas,
    detalle: textoDelPlan(plan, { cantidad, yaRecibido, metas }),
  };
}

/**
 * Looks at the whole history, not just the validity. Orders that were undone don't count, so their
 * stands can be earned again.
 */
function ciclosDados(estrategia: EstrategiaComercial, historial: readonly Compra[]): number {
  const marcas = sinAnular(historial)
    .flatMap((compra) => bonificacionesDe(estrategia, compra))
    .map((linea) => linea.micro_exhibidor);
  return marcas.reduce((suma, marca) => {
    // A gift of this strategy without a readable mark stops the evaluation; skipping it could
    // grant the same stand twice.
    exigirDetalle(sonCiclos(marca), "Hay entregas anteriores del exhibidor que requieren revisión.");
    return suma + marca.ciclos;
  }, 0);
}

/** How far each goal has come. */
function medirMetas(
  plan: ConfigMicroExhibidor,
  compras: readonly Compra[],
  productos: ReadonlyMap<string, Producto>,
): ResultadoPlanSemilla["metas"] {
  const porCategoria = plan.alcance === "CATEGORIA";
  const categoria = plegarCodigo(plan.categoria);
  const exhibidor = plegarCodigo(plan.sku);
  const progreso = new Map<string, number>();
  const porId = new Map(compras.map((compra) => [idDeCompra(compra), compra]));
  // One instance for all the purchases, so that what it keeps is shared between an order and its
  // returns.
  const regaladas = new Regaladas();
  for (const compra of compras) {
    const origen = porId.get(compraDeOrigen(compra));
    for (const { linea, contada } of lineasMedidas(compra)) {
      // If nothing comes back from `descontar`, the units of the line itself are used.
      const [{ units } = contada] = regaladas.descontar([contada], origen);
      for (const parte of partesDe(linea)) {
        const sku = plegarCodigo(parte.sku);
        exigirDetalle(sku !== "" && cantidadDe(parte) > 0, "Revisa los componentes de la compra.");
        // The stand never counts towards its own goal. A plan by products can't list it, but in a
        // plan by category it may belong to that category.
        if (sku === exhibidor) continue;
        const datos = { compra, linea, productos, mandaLaLinea: true };
        // The category is looked up just for this scope, as an unknown one throws and would
        // needlessly stop a plan by products.
        if (porCategoria && categoriaDeParte(sku, datos) !== categoria) continue;
        const clave = porCategoria ? "" : sku;
        // Five kits with one A and one B add 5 to each product, or 10 to the single counter of a
        // category.
        progreso.set(clave, (progreso.get(clave) ?? 0) + units * cantidadDe(parte));
      }
    }
  }
  const metas = porCategoria ? [{ sku: "", cantidad: plan.cantidadCategoria ?? 0 }] : (plan.productos ?? []);
  return metas.map(({ sku, cantidad }) => {
    // Rounded before cycles are floored: a sum of fractions that ends at 2.9999999999999996 has to
    // count as 3. Returns can't push progress below zero.
    const avance = Math.round((progreso.get(plegarCodigo(sku)) ?? 0) * 1e6) / 1e6;
    return { sku, meta: cantidad, progreso: Math.max(0, avance) };
  });
}

/** Which products of an order have earned a display stand that it earns by itself. */
export function cuentaParaExhibidor(
  { alcance, categoria, productos = [] }: ConfigMicroExhibidor,
  catalogo: readonly Producto[],
): (sku: string) => boolean {
  // The list is folded once, and the function returned can then be asked for many SKUs.
  if (alcance === "PRODUCTOS") {
    const pedidos = new Set(productos.map(({ sku }) => plegarCodigo(sku)));
    return (sku) => pedidos.has(plegarCodigo(sku));
  }
  // Goes by today's catalogue alone; categories noted at the sale play no part here, unlike in
  // `medirMetas`.
  const conocidos = productosPorSku(catalogo);
  return (sku) => plegarCodigo(categoriaDe(conocidos.get(plegarCodigo(sku)))) === plegarCodigo(categoria);
}

/**
 * Over the validity, progress includes what was already rewarded: 3 cycles reached and 2 given
 * leave 1. If returns bring it down to 1 reached, the result is 0, not a debt.
 */
function ciclosPorDar(
  { frecuencia, periodo }: ConfigMicroExhibidor,
  { alcanzados, entregados }: { alcanzados: number; entregados: number },
): number {
  if (frecuencia === "UNA_VEZ") return entregados > 0 ? 0 : Math.min(1, alcanzados);
  // An invoice is measured by itself: what earlier ones earned doesn't count against it.
  return periodo === "FACTURA" ? alcanzados : Math.max(0, alcanzados - entregados);
}

/**
 * Progress is shown when no stand is due, as in "A: 13 de 6; B: 3 de 4". A category goal has no
 * SKU, so the plan's category takes its place.
 */
function textoDelPlan(
  { categoria = "" }: ConfigMicroExhibidor,
  {
    cantidad,
    yaRecibido,
    metas,
  }: { cantidad: number; yaRecibido: boolean; metas: ResultadoPlanSemilla["metas"] },
): string {
  if (cantidad === 1) return "1 exhibidor disponible.";
  if (cantidad > 1) return `${cantidad} exhibidores disponibles.`;
  if (yaRecibido) return "El cliente ya recibió el exhibidor de esta acción.";
  return metas
    .map(({ sku, meta, progreso }) => `${sku || categoria}: ${enCifras(progreso)} de ${enCifras(meta)}`)
    .join("; ");
}
