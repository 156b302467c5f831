import { IVA_USUAL, lineaActual, lineasDeCompra } from "#domain/compras/costos";
import type { FacturaCompra, LineaCompra } from "#domain/compras/facturaCompra";
import { aNumero } from "#domain/numero";
import { claveSku } from "#domain/productos/producto";

/** A line while it is typed: every field is there. */
export interface LineaEscrita {
  /** What the page knows it by while lines come and go. */
  clave: string;
  sku: string;
  cantidad: number;
  precioUnitario: number;
  descuentoPorcentaje: number;
  ivaPorcentaje: number;
  /** What else is stored of it. */
  guardada: LineaCompra;
}

export function lineaNueva(): LineaEscrita {
  return {
    clave: crypto.randomUUID(),
    sku: "",
    cantidad: 1,
    precioUnitario: 0,
    descuentoPorcentaje: 0,
    ivaPorcentaje: IVA_USUAL,
    guardada: {},
  };
}

export function lineasEscritas(factura: FacturaCompra | null): LineaEscrita[] {
  const lineas = factura ? lineasDeCompra(factura).map(lineaActual) : [];
  if (lineas.length === 0) return [lineaNueva()];
  return lineas.map((guardada, lugar) => ({
    // Read again after somebody else's change, a field keeps its place and the cursor.
    clave: `guardada-${lugar}`,
    sku: claveSku(guardada.sku),
    cantidad: aNumero(guardada.cantidad),
    precioUnitario: aNumero(guardada.precioUnitario),
    descuentoPorcentaje: aNumero(guardada.descuentoPorcentaje),
    ivaPorcentaje: aNumero(guardada.ivaPorcentaje, IVA_USUAL),
    guardada,
  }));
}

/** Lines without a product were only begun. */
export function lineasPorGuardar(
  escritas: readonly LineaEscrita[],
  productos: ReadonlyMap<string, { nombre: string; presentacion?: string }>,
): LineaCompra[] {
  return escritas
    .filter(({ sku }) => sku !== "")
    .map(({ clave: _clave, guardada, ...linea }) => {
      const producto = productos.get(linea.sku);
      const esLaMisma = claveSku(guardada.sku) === linea.sku;
      return {
        ...(esLaMisma ? guardada : { descripcion: producto?.nombre, presentacion: producto?.presentacion }),
        ...linea,
      };
    });
}
