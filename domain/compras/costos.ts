import { formatCop, roundToCents } from "../dinero";
import { aNumero } from "../numero";
import { claveSku, type PrecioLista, type Producto } from "../productos/producto";
import { esRegistro } from "../registro";
import { aMilisegundos } from "../tiempo";
import { type CostoDicho, type FacturaCompra, type LineaCompra, trajoMercancia } from "./facturaCompra";

export interface LineaCompraNormal {
  sku: string;
  qty: number;
  /** With VAT, less discount. Not rounded. */
  unitCost: number;
  totalValue: number;
  producto: string;
  presentacion: string;
}

export const IVA_USUAL = 19;

/** A purchase line of any age under the names that its fields have now. */
export function lineaActual(linea: LineaCompra): LineaCompra {
  const { qty, unidades, precio, descuento, nombre, empaque, ...actual } = linea;
  return {
    ...actual,
    cantidad: linea.cantidad ?? qty ?? unidades,
    precioUnitario: linea.precioUnitario ?? precio,
    descuentoPorcentaje: linea.descuentoPorcentaje ?? descuento,
    descripcion: linea.descripcion || nombre,
    presentacion: linea.presentacion || empaque,
  };
}

/** Purchase lines of any age with what one unit cost; lines without product or quantity are left out. */
export function normalizePurchaseLines(lineas: readonly LineaCompra[]): LineaCompraNormal[] {
  return lineas
    .map(lineaActual)
    .map((linea) => {
      const sku = claveSku(linea.sku);
      const qty = Math.max(0, aNumero(linea.cantidad));
      const precio = Math.max(0, aNumero(linea.precioUnitario));
      const descuento = Math.min(100, Math.max(0, aNumero(linea.descuentoPorcentaje)));
      const iva = Math.max(0, aNumero(linea.ivaPorcentaje, IVA_USUAL));
      const unitCost = precio * (1 - descuento / 100) * (1 + iva / 100);
      return {
        sku,
        qty,
        unitCost,
        totalValue: unitCost * qty,
        producto: linea.descripcion || sku,
        presentacion: linea.presentacion || "",
      };
    })
    .filter(({ sku, qty }) => sku !== "" && qty > 0);
}

/** What the goods of a purchase are worth, with VAT, less discounts. Not rounded. */
export function valorDeLineas(lineas: readonly LineaCompra[]): number {
  return normalizePurchaseLines(lineas).reduce((suma, { totalValue }) => suma + totalValue, 0);
}

/** Old invoices hold gaps among them. */
export function lineasDeCompra(factura: FacturaCompra): readonly LineaCompra[] {
  const lineas = factura.lineas ?? factura.items;
  return Array.isArray(lineas) ? lineas.filter(esRegistro) : [];
}

/** The moment by which purchases are ordered: the newest one tells what a product costs. */
export function purchaseInvoiceMillis(factura: FacturaCompra): number {
  for (const valor of [factura.updatedAt, factura.createdAt, factura.fecha, factura.fechaCreacion]) {
    const milisegundos = aMilisegundos(valor);
    if (milisegundos > 0) return milisegundos;
  }
  return 0;
}

/**
 * What one unit of each product cost by a purchase: all that was paid for it, over all its units, for what a supplier
 * gives on top makes the others cheaper. Goods that are still on their way, or a void purchase, tell nothing; nor does
 * one that came without its price: 0 is what an unknown cost is stored as.
 */
export function costosDeCompra(factura: FacturaCompra | null): Map<string, CostoDicho> {
  if (!factura || !trajoMercancia(factura)) return new Map();
  const sumas = new Map<string, { unidades: number; valor: number }>();
  for (const { sku, qty, totalValue } of normalizePurchaseLines(lineasDeCompra(factura))) {
    const { unidades, valor } = sumas.get(sku) ?? { unidades: 0, valor: 0 };
    sumas.set(sku, { unidades: unidades + qty, valor: valor + totalValue });
  }
  const momento = purchaseInvoiceMillis(factura);
  const costos = [...sumas].map(([sku, { unidades, valor }]): [string, CostoDicho] => [
    sku,
    { costo: roundToCents(valor / unidades), desde: factura.costosDesde?.[sku] ?? momento },
  ]);
  return new Map(costos.filter(([, { costo }]) => costo > 0));
}

/** What one unit of each product costs now, by the newest purchase that holds it. Products never bought are absent. */
export function costosVigentes(
  skus: Iterable<string>,
  facturas: readonly FacturaCompra[],
): Map<string, CostoDicho> {
  const buscados = new Set([...skus].map(claveSku));
  const costos = new Map<string, CostoDicho>();
  for (const [sku, uno] of facturas.flatMap((factura) => [...costosDeCompra(factura)])) {
    if (buscados.has(sku) && uno.desde > (costos.get(sku)?.desde ?? -1)) costos.set(sku, uno);
  }
  return costos;
}

/**
 * What changes on a product when a purchase is saved or goes; null when it keeps its cost. `compra` is the newest cost that the
 * remaining purchases state. It counts unless the cost from before all purchases, or one that somebody has typed, is newer.
 * `nuevo`: the saved purchase states a cost of this product for the first time. It may be dated back, to when it should have
 * been stated.
 */
export function costoSegunCompras(
  { costo = 0, costoDeCompras }: Pick<Producto, "costo" | "costoDeCompras">,
  compra: CostoDicho | undefined,
  { ahora, nuevo }: { ahora: number; nuevo: CostoDicho | undefined },
): Required<Pick<Producto, "costo" | "costoDeCompras">> | null {
  if (!costoDeCompras && compra && !nuevo) {
    // An earlier version has noted nothing: the cost that stands may be that of the purchase that goes.
    const { costo: dicho, desde: hasta } = compra;
    return { costo: dicho, costoDeCompras: { dicho, antes: dicho, hasta } };
  }
  const esTecleado = costoDeCompras !== undefined && costoDeCompras.dicho !== costo;
  const { antes, hasta = 0 } =
    esTecleado || !costoDeCompras ? { antes: costo, hasta: ahora } : costoDeCompras;
  // A cost that is dated back is older than what later purchases state, but never replaces what somebody has typed.
  const deCompras = esTecleado ? hasta : Math.min(hasta, nuevo?.desde ?? hasta);
  const dicho = compra && compra.desde >= deCompras ? compra.costo : antes;
  return dicho === costo && !nuevo
    ? null
    : { costo: dicho, costoDeCompras: { dicho, antes, hasta: deCompras } };
}

/**
 * The products of which a change of a purchase tells another cost than before. A corrected number, quantity or day
 * tells nothing new: an old purchase that is put right doesn't bring its old costs back.
 */
export function skusConOtroCosto(antes: FacturaCompra | null, despues: FacturaCompra | null): string[] {
  const [anteriores, nuevos] = [costosDeCompra(antes), costosDeCompra(despues)];
  const skus = new Set([...anteriores.keys(), ...nuevos.keys()]);
  return [...skus].filter((sku) => anteriores.get(sku)?.costo !== nuevos.get(sku)?.costo);
}

/**
 * Since when a purchase states each of its costs. `dichos` holds the moments of those that it stated before. A corrected price
 * keeps the moment of the one that it replaces, and a product that had been left out takes that of the others: otherwise an old
 * invoice that is put right would decide what its goods cost today.
 */
export function anotarCostos(
  dichos: ReadonlyMap<string, number>,
  despues: FacturaCompra,
  ahora: number,
): { [sku: string]: number } {
  const llegada = Math.min(...dichos.values(), ahora);
  return Object.fromEntries(
    [...costosDeCompra(despues).keys()].map((sku) => [sku, dichos.get(sku) ?? llegada]),
  );
}

/**
 * What to say while a purchase line is typed by which a unit would cost more than any list sells it for; empty when all is
 * well. Mostly it has a zero too many, or boxes were counted as units.
 */
export function avisoDeCosto(linea: LineaCompra, { precios = {} }: Pick<Producto, "precios">): string {
  const [normal] = normalizePurchaseLines([linea]);
  const venta = Math.max(
    0,
    ...Object.values(precios).map((precio) => aNumero(esRegistro(precio) ? precio.precio_base : precio)),
  );
  if (!normal || venta === 0 || normal.unitCost <= venta) return "";
  return `Una unidad costaría ${formatCop(normal.unitCost)}, con IVA, y se vende a ${formatCop(venta)}. Revisa si al precio le sobra un cero o si escribiste cajas en vez de unidades.`;
}

/** Price lists with a new cost and the margin that it leaves, in percent of the price. */
export function pricesWithCost(
  precios: Producto["precios"],
  costo: number,
): { [lista: string]: PrecioLista & Required<Pick<PrecioLista, "costo" | "margen">> } {
  return Object.fromEntries(
    Object.entries(precios ?? {}).map(([lista, guardado]) => {
      const precio: PrecioLista = esRegistro(guardado) ? guardado : { precio_base: aNumero(guardado) };
      const base = aNumero(precio.precio_base);
      const margen = base > 0 ? roundToCents(((base - costo) / base) * 100) : 0;
      return [lista, { ...precio, costo: roundToCents(costo), margen }];
    }),
  );
}
