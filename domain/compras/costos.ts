import { roundToCents } from "../dinero";
import { aNumero } from "../numero";
import { claveSku, type PrecioLista, type Producto } from "../productos/producto";
import { esRegistro } from "../registro";
import { plegarEstado } from "../texto";
import { aMilisegundos, esDia, momentoEnBogota } from "../tiempo";
import type { FacturaCompra, LineaCompra } from "./factura-compra";

export interface LineaCompraNormal {
  sku: string;
  qty: number;
  /** With VAT, less discount. Not rounded. */
  unitCost: number;
  totalValue: number;
  producto: string;
  presentacion: string;
}

const IVA_USUAL = 19;

/** Purchase lines of any age with what one unit cost; lines without product or quantity are left out. */
export function normalizePurchaseLines(lineas: readonly LineaCompra[]): LineaCompraNormal[] {
  return lineas
    .map((linea) => {
      const sku = claveSku(linea.sku);
      const qty = Math.max(0, aNumero(linea.cantidad ?? linea.qty ?? linea.unidades));
      const precio = Math.max(0, aNumero(linea.precioUnitario ?? linea.precio));
      const descuento = Math.min(100, Math.max(0, aNumero(linea.descuentoPorcentaje ?? linea.descuento)));
      const iva = Math.max(0, aNumero(linea.ivaPorcentaje, IVA_USUAL));
      const unitCost = precio * (1 - descuento / 100) * (1 + iva / 100);
      return {
        sku,
        qty,
        unitCost,
        totalValue: unitCost * qty,
        producto: linea.descripcion || linea.nombre || sku,
        presentacion: linea.presentacion || linea.empaque || "",
      };
    })
    .filter(({ sku, qty }) => sku !== "" && qty > 0);
}

export function lineasDeCompra(factura: FacturaCompra): readonly LineaCompra[] {
  return factura.lineas ?? factura.items ?? [];
}

/** The moment by which purchases are ordered: the newest one tells what a product costs. */
export function purchaseInvoiceMillis(factura: FacturaCompra): number {
  for (const valor of [factura.updatedAt, factura.createdAt, factura.fecha, factura.fechaCreacion]) {
    const milisegundos = esDia(valor) ? momentoEnBogota(valor) : aMilisegundos(valor);
    if (milisegundos > 0) return milisegundos;
  }
  return 0;
}

/** What one unit of each product costs now, by the newest purchase that holds it. Products never bought are absent. */
export function costosVigentes(
  skus: Iterable<string>,
  facturas: readonly FacturaCompra[],
): Map<string, number> {
  const buscados = new Set([...skus].map(claveSku));
  const costos = new Map<string, number>();
  const recientes = facturas
    .filter(({ estado }) => plegarEstado(estado) !== "ANULADO")
    .map((factura) => ({ factura, momento: purchaseInvoiceMillis(factura) }))
    .sort((a, b) => b.momento - a.momento);
  for (const { factura } of recientes) {
    for (const { sku, unitCost } of normalizePurchaseLines(lineasDeCompra(factura))) {
      if (buscados.has(sku) && !costos.has(sku)) costos.set(sku, roundToCents(unitCost));
    }
  }
  return costos;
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
