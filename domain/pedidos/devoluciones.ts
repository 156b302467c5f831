import { sumarPesos } from "../dinero";
import { aNumero, redondearUnidades } from "../numero";
import { claveSku } from "../productos/producto";
import { plegarEstado } from "../texto";
import { aMilisegundos } from "../tiempo";
import { liberaDinero, tieneResultadoDeVisita } from "./cambios";
import { claseDeLinea, esKit } from "./lineas";
import type { LineaPedido, Pedido } from "./pedido";

/**
 * What can still come back of an order. Every unit that was sold comes back once, and for what was paid for it.
 */

/** Units of a product that the client holds, bought at one price. */
export interface Lote {
  sku: string;
  unidades: number;
  /** Paid for one unit, less discounts and rewards; null for what was sold in a kit, which has one price for all. */
  precio: number | null;
  /** What one unit had cost the company, where the order tells. */
  costo?: number;
}

/** In these states the client has received nothing, or has given all of it back. */
const SIN_MERCANCIA: readonly string[] = [
  "PENDIENTE",
  "REVISION",
  "EN ESPERA",
  "ANULADO",
  "RECHAZADO",
  "NO ENTREGADO",
  "DEVOLUCION",
];

/** What the client holds of an order after the documents that refer to it: returns take away, exchanges replace. */
export function lotesDePedido(origen: Pedido, documentos: readonly Pedido[]): Lote[] {
  return descontarVueltas(origen, documentos).quedan;
}

/** What an order brought in, less what was given back for it already. */
export function valorPorDevolver(origen: Pedido, documentos: readonly Pedido[]): number {
  const vendido = (origen.items ?? []).map(({ subtotal }) => Math.max(0, aNumero(subtotal)));
  const vigentes = documentos.filter(({ estado }) => !liberaDinero(estado));
  const devuelto = vigentes.map(({ items = [] }) => -valorDevuelto(items));
  return sumarPesos([...vendido, ...devuelto, -aNumero(origen.descuentoFidelizacion)]);
}

/** What the returns among these lines give back. */
export function valorDevuelto(lineas: readonly LineaPedido[]): number {
  const devoluciones = lineas.filter((linea) => claseDeLinea(linea) === "devolucion");
  return sumarPesos(devoluciones.map(({ subtotal }) => Math.abs(aNumero(subtotal))));
}

/** Units that came back of an order without having been in it: none, as long as nothing went wrong at a door. */
export function devueltoSinVender(origen: Pedido, documentos: readonly Pedido[]): number {
  return descontarVueltas(origen, documentos).faltan;
}

/** Whether a change leaves the client with less of an order, or with none of it. */
export function dejaMenos(antes: Pedido, despues: Pedido): boolean {
  const quedan = unidadesPorSku(lotesVendidos(despues));
  if (quedan.size === 0) return true;
  return [...unidadesPorSku(lotesVendidos(antes))].some(
    ([sku, unidades]) => (quedan.get(sku) ?? 0) < unidades,
  );
}

function unidadesPorSku(lotes: readonly Lote[]): Map<string, number> {
  const suma = new Map<string, number>();
  for (const { sku, unidades } of lotes) suma.set(sku, redondearUnidades((suma.get(sku) ?? 0) + unidades));
  return suma;
}

function descontarVueltas(origen: Pedido, documentos: readonly Pedido[]): Pick<Vuelta, "quedan" | "faltan"> {
  const lineas = documentos
    .filter(({ estado }) => !liberaDinero(estado))
    .toSorted((uno, otro) => aMilisegundos(uno.createdAt) - aMilisegundos(otro.createdAt))
    .flatMap(({ items = [] }) => items);
  let quedan = lotesVendidos(origen);
  let faltan = 0;
  for (const linea of lineas) {
    const vuelta = devolverLinea(quedan, linea);
    quedan = vuelta.quedan;
    faltan = redondearUnidades(faltan + vuelta.faltan);
  }
  return { quedan, faltan };
}

function lotesVendidos(pedido: Pedido): Lote[] {
  if (SIN_MERCANCIA.includes(plegarEstado(pedido.estado))) return [];
  const vendidas = (pedido.items ?? []).map((linea, posicion) => ({ linea, posicion }));
  const ventas = vendidas.filter(
    ({ linea }) => claseDeLinea(linea) === "venta" && aNumero(linea.unidades) > 0,
  );
  const bruto = ventas.reduce((suma, { linea }) => suma + aNumero(linea.subtotal), 0);
  const recompensa = bruto > 0 ? Math.min(1, aNumero(pedido.descuentoFidelizacion) / bruto) : 0;
  return ventas.flatMap(({ linea, posicion }): Lote[] => {
    const unidades = unidadesRecibidas(pedido, linea, posicion);
    if (esKit(linea)) {
      return (linea.componentes ?? []).map(({ sku, qty, cantidad }) => ({
        sku: claveSku(sku),
        unidades: redondearUnidades(unidades * aNumero(qty ?? cantidad)),
        precio: null,
      }));
    }
    const precio = (aNumero(linea.subtotal) / aNumero(linea.unidades)) * (1 - recompensa);
    return [{ sku: claveSku(linea.sku), unidades, precio, costo: linea.costoContableSnapshot }];
  });
}

function unidadesRecibidas(pedido: Pedido, { unidades }: LineaPedido, posicion: number): number {
  const { registroEntrega: registro } = pedido;
  if (!registro || !tieneResultadoDeVisita(pedido.estado)) return aNumero(unidades);
  return aNumero(registro.items[posicion]?.cantidadEntregada);
}

export interface Vuelta {
  quedan: Lote[];
  /** What was paid for what comes back; null when nobody can tell. */
  valor: number | null;
  /** Units that the client never had, or has given back already. */
  faltan: number;
}

/** What a line brings back of these units; a line that sells brings nothing. */
export function devolverLinea(lotes: readonly Lote[], linea: LineaPedido): Vuelta {
  const { cambioRecibido: recibido } = linea;
  switch (claseDeLinea(linea)) {
    case "devolucion":
      return sacar(lotes, linea.sku, Math.abs(aNumero(linea.unidades)), precioNeto(linea));
    case "cambio": {
      if (!recibido) return { quedan: [...lotes], valor: 0, faltan: 0 };
      const vuelta = sacar(lotes, recibido.sku, aNumero(recibido.unidades));
      const unidades = Math.abs(aNumero(linea.unidades));
      // What the client takes home instead was paid for with what he brought.
      const precio = vuelta.valor === null ? null : vuelta.valor / unidades;
      return { ...vuelta, quedan: [...vuelta.quedan, { sku: claveSku(linea.sku), unidades, precio }] };
    }
    case "venta":
      return { quedan: [...lotes], valor: 0, faltan: 0 };
  }
}

/** What one unit costs or gives back, less its discount. */
export function precioNeto({ precio, descuento }: LineaPedido): number {
  return Math.abs(aNumero(precio)) * (1 - aNumero(descuento) / 100);
}

/** Takes units out of what the client holds: first those of the price that is named, then the cheapest. */
function sacar(lotes: readonly Lote[], deSku: string, cuantas: number, precioNombrado = 0): Vuelta {
  const sku = claveSku(deSku);
  const distancia = ({ precio }: Lote) =>
    precio !== null && Math.abs(precio - precioNombrado) < 0.01 ? -1 : (precio ?? Number.MAX_VALUE);
  const quedan: Lote[] = [];
  let faltan = cuantas;
  let valor: number | null = 0;
  for (const lote of lotes.toSorted((uno, otro) => distancia(uno) - distancia(otro))) {
    const salen = lote.sku === sku ? Math.min(lote.unidades, faltan) : 0;
    if (salen > 0) valor = valor === null || lote.precio === null ? null : valor + salen * lote.precio;
    faltan = redondearUnidades(faltan - salen);
    const unidades = redondearUnidades(lote.unidades - salen);
    if (unidades > 0) quedan.push({ ...lote, unidades });
  }
  return { quedan, valor, faltan };
}
