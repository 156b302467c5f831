import { enCentavos } from "../dinero";
import { claveSku } from "../productos/producto";
import { devolverLinea, type Lote, precioNeto } from "./devoluciones";
import { claseDeLinea } from "./lineas";
import type { LineaPedido } from "./pedido";
import { listPriceFor, subtotalDeLinea } from "./precios";
import { Acuerdos, type ContextoVentas, exigir } from "./revisionVentas";

interface ContextoVueltas extends ContextoVentas {
  lotes?: readonly Lote[];
}

/**
 * What comes back to the company, and what is given for it. A return is worth what was paid, an exchange costs
 * nothing: so both need the order that the goods come from, or somebody who may set prices and discounts.
 */
export function preciarVueltas(vueltas: readonly LineaPedido[], contexto: ContextoVueltas): LineaPedido[] {
  const acuerdos = new Acuerdos(contexto.anteriores ?? []);
  let { lotes } = contexto;
  return vueltas.map((linea) => {
    const positiva = { ...linea, unidades: Math.abs(linea.unidades) };
    const esDevolucion = claseDeLinea(linea) === "devolucion";
    const acordada = acuerdos.tomar(positiva, esLaMismaVuelta) !== null;
    const vuelta = lotes && devolverLinea(lotes, positiva);
    if (vuelta && !acordada) exigirQueEstuviera(positiva, vuelta.faltan, contexto);
    lotes = vuelta?.quedan;
    const datos = { contexto, acordada, valor: vuelta?.valor };
    return esDevolucion ? devolucion(positiva, datos) : cambio(positiva, datos);
  });
}

interface Datos {
  contexto: ContextoVueltas;
  /** It stands on the order already. */
  acordada: boolean;
  /** What was paid for the goods: absent without an order behind them, null when nobody can tell. */
  valor: number | null | undefined;
}

function esLaMismaVuelta(una: LineaPedido, otra: LineaPedido): boolean {
  const { cambioRecibido: recibido } = una;
  return (
    claseDeLinea(una) === claseDeLinea(otra) &&
    enCentavos(precioNeto(una)) === enCentavos(precioNeto(otra)) &&
    claveSku(recibido?.sku) === claveSku(otra.cambioRecibido?.sku) &&
    (recibido?.unidades ?? 0) === (otra.cambioRecibido?.unidades ?? 0)
  );
}

function exigirQueEstuviera(linea: LineaPedido, faltan: number, { productos }: ContextoVueltas): void {
  if (faltan === 0) return;
  const { sku, unidades } = linea.cambioRecibido ?? linea;
  const nombre = productos.get(claveSku(sku))?.nombre ?? sku;
  const quedan = Math.max(0, unidades - faltan);
  exigir(false, `De "${nombre}" se puede devolver como máximo ${quedan} de esa factura.`);
}

function devolucion(linea: LineaPedido, { contexto, acordada, valor }: Datos): LineaPedido {
  const { unidades, descuento = 0 } = linea;
  const conPrecio = (precio: number, menos: number) => ({
    ...linea,
    precio: -Math.abs(precio),
    descuento: menos,
    subtotal: subtotalDeLinea(-Math.abs(precio), unidades, menos),
  });
  if (acordada || contexto.puedeEditarPrecios) return conPrecio(linea.precio, descuento);
  exigir(valor !== undefined, "Elige la factura de la que viene la devolución.");
  exigir(valor !== null, "Lo que se vendió en un combo o kit solo lo devuelve quien puede editar precios.");
  const pagado = valor / unidades;
  return enCentavos(precioNeto(linea)) === enCentavos(pagado)
    ? conPrecio(linea.precio, descuento)
    : conPrecio(pagado, 0);
}

function cambio(linea: LineaPedido, { contexto, acordada, valor }: Datos): LineaPedido {
  const { cambioRecibido: recibido } = linea;
  if (!acordada && !contexto.puedeEditarDescuentos) {
    exigir(recibido !== undefined && valor !== undefined, "Elige la factura de la que viene el cambio.");
    exigir(
      valorDeLista(linea, contexto) <= valorDeLista(recibido, contexto),
      "Lo que se entrega en un cambio no puede valer más que lo que vuelve.",
    );
  }
  return { ...linea, precio: 0, subtotal: 0 };
}

function valorDeLista(
  { sku, unidades }: { sku: string; unidades: number },
  { productos, listaPrecios }: ContextoVueltas,
): number {
  return enCentavos(listPriceFor(productos.get(claveSku(sku)) ?? {}, listaPrecios) * unidades);
}
