import { cents, enCentavos, formatCopExacto } from "../dinero";
import { enCifras } from "../numero";
import { claveSku } from "../productos/producto";
import { Acuerdos } from "./acuerdo";
import { devolverLinea, type Lote, precioNeto, type Vuelta } from "./devoluciones";
import { claseDeLinea } from "./lineas";
import type { LineaPedido } from "./pedido";
import { listPriceFor, subtotalDeLinea } from "./precios";
import { type ContextoVentas, exigir } from "./revisionVentas";

/** The order that goods come back from. */
interface OrigenDeVueltas {
  /** What the client holds of it. */
  lotes: readonly Lote[];
  /** It hasn't been at his door yet. */
  porLlegar: boolean;
}

export interface ContextoVueltas extends ContextoVentas {
  origen?: OrigenDeVueltas;
  puedeAjustarExistencias: boolean;
}

/**
 * What comes back to the company, and what is given for it. A return is worth what was paid, an exchange costs
 * nothing: so both need the order that the goods come from, or somebody who may set prices and discounts, and who may
 * add to the stock where they go back into it.
 */
export function preciarVueltas(vueltas: readonly LineaPedido[], contexto: ContextoVueltas): LineaPedido[] {
  const acuerdos = new Acuerdos(contexto.anteriores ?? []);
  let lotes = contexto.origen?.lotes;
  return vueltas.map((linea) => {
    const positiva = { ...linea, unidades: Math.abs(linea.unidades) };
    const esDevolucion = claseDeLinea(linea) === "devolucion";
    const vuelta = lotes && devolverLinea(lotes, positiva);
    lotes = vuelta?.quedan;
    // What stands on the order already may stay.
    const acordada = acuerdos.tomar(positiva, esLaMismaVuelta) !== null;
    if (!acordada) exigirProcedencia(positiva, vuelta, contexto);
    const valor = acordada ? undefined : vuelta?.valor;
    return esDevolucion ? devolucion(positiva, valor, contexto) : cambio(positiva, contexto, { acordada });
  });
}

function esLaMismaVuelta(una: LineaPedido, otra: LineaPedido): boolean {
  const { cambioRecibido: recibido } = una;
  return (
    claseDeLinea(una) === claseDeLinea(otra) &&
    enCentavos(precioNeto(una)) === enCentavos(precioNeto(otra)) &&
    vuelveAlInventario(una) === vuelveAlInventario(otra) &&
    claveSku(recibido?.sku) === claveSku(otra.cambioRecibido?.sku) &&
    (recibido?.unidades ?? 0) === (otra.cambioRecibido?.unidades ?? 0)
  );
}

function vuelveAlInventario(linea: LineaPedido): boolean {
  if (claseDeLinea(linea) === "devolucion") return linea.reintegrarInventario !== false;
  return linea.cambioRecibido !== undefined && linea.cambioRecibido.reintegrarInventario !== false;
}

/** Nothing comes back that the client doesn't have; and without an invoice nobody knows whether he does. */
function exigirProcedencia(
  linea: LineaPedido,
  vuelta: Vuelta | undefined,
  { origen, productos, ...contexto }: ContextoVueltas,
): void {
  const esDevolucion = claseDeLinea(linea) === "devolucion";
  if (!vuelta) {
    const puede = esDevolucion ? contexto.puedeEditarPrecios : contexto.puedeEditarDescuentos;
    exigir(puede, `Elige la factura de la que viene ${esDevolucion ? "la devolución" : "el cambio"}.`);
    exigir(
      contexto.puedeAjustarExistencias || !vuelveAlInventario(linea),
      "Elige la factura de la que viene la mercancía: sin ella solo la devuelve al inventario quien puede ajustar existencias.",
    );
    return;
  }
  if (vuelta.faltan === 0) return;
  exigir(
    !origen?.porLlegar,
    "Esa factura todavía no se ha entregado: no hay nada que devolver de ella. Cambia el pedido mismo.",
  );
  const { sku, unidades } = linea.cambioRecibido ?? linea;
  const nombre = productos.get(claveSku(sku))?.nombre ?? sku;
  const quedan = Math.max(0, unidades - vuelta.faltan);
  exigir(false, `De "${nombre}" se puede devolver como máximo ${enCifras(quedan)} de esa factura.`);
}

/** `valor`: what was paid for the goods; undefined where the line's own price holds. */
function devolucion(
  linea: LineaPedido,
  valor: number | undefined,
  { puedeEditarPrecios, productos }: ContextoVueltas,
): LineaPedido {
  const { sku, unidades, descuento = 0 } = linea;
  const conPrecio = (precio: number, menos: number) => ({
    ...linea,
    precio: -Math.abs(precio),
    descuento: menos,
    subtotal: subtotalDeLinea(-Math.abs(precio), unidades, menos),
  });
  const comoSePide = conPrecio(linea.precio, descuento);
  if (valor === undefined || puedeEditarPrecios) return comoSePide;
  if (enCentavos(comoSePide.subtotal) === -enCentavos(cents(valor))) return comoSePide;
  const pagado = valor / unidades;
  const nombre = productos.get(claveSku(sku))?.nombre ?? sku;
  exigir(
    enCentavos(-comoSePide.subtotal) <= enCentavos(valor) + 1,
    `Por ${enCifras(unidades)} de "${nombre}" se pagaron ${formatCopExacto(cents(valor))}: no se puede devolver más.`,
  );
  return conPrecio(pagado, 0);
}

function cambio(
  linea: LineaPedido,
  contexto: ContextoVueltas,
  { acordada }: { acordada: boolean },
): LineaPedido {
  if (!acordada) exigirQueValgaLoMismo(linea, contexto);
  return { ...linea, precio: 0, subtotal: 0 };
}

/** What has no price isn't worth nothing: nobody knows what it is worth, but for what is handed out for its like. */
function exigirQueValgaLoMismo(linea: LineaPedido, contexto: ContextoVueltas): void {
  const { sku, unidades, cambioRecibido: recibido } = linea;
  const esElMismo = claveSku(recibido?.sku) === claveSku(sku);
  const valor = valorDeLista(linea, contexto);
  const nombre = contexto.productos.get(claveSku(sku))?.nombre ?? sku;
  exigir(esElMismo || valor > 0, `"${nombre}" no tiene precio: solo se entrega a cambio de otro igual.`);
  if (contexto.puedeEditarDescuentos) return;
  exigir(recibido !== undefined, "Elige la factura de la que viene el cambio.");
  exigir(
    esElMismo ? unidades <= recibido.unidades : valor <= valorDeLista(recibido, contexto),
    "Lo que se entrega en un cambio no puede valer más que lo que vuelve.",
  );
}

function valorDeLista(
  { sku, unidades }: { sku: string; unidades: number },
  { productos, listaPrecios, listas }: ContextoVueltas,
): number {
  return enCentavos(listPriceFor(productos.get(claveSku(sku)) ?? {}, listaPrecios, listas) * unidades);
}
