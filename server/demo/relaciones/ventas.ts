import { sumarPesos } from "#domain/dinero";
import { cabeLoDevuelto } from "#domain/pedidos/devoluciones";
import { claseDeLinea, esKit, isGiftLine } from "#domain/pedidos/lineas";
import type { LineaPedido, Pedido } from "#domain/pedidos/pedido";
import { subtotalDeLinea } from "#domain/pedidos/precios";
import { iguales, type Relacion } from "./libros";

/** An order costs what its lines do, and each line what its price and discount give. */
export const importesDePedidos: Relacion = async (libros) => {
  const rotas: string[] = [];
  for (const { id, items = [], total = 0 } of await libros.todos<Pedido>("pedidos")) {
    const suma = sumarPesos(items.map(({ subtotal }) => subtotal));
    if (!iguales(suma, total)) rotas.push(`Las líneas del pedido ${id} suman ${suma}, no ${total}.`);
    for (const [posicion, linea] of items.entries()) {
      if (!cuestaLoQueDice(linea)) {
        rotas.push(`La línea ${posicion + 1} del pedido ${id} no cuesta ${linea.subtotal}.`);
      }
    }
  }
  return rotas;
};

function cuestaLoQueDice(linea: LineaPedido): boolean {
  const { precio, unidades, descuento = 0, subtotal } = linea;
  const clase = claseDeLinea(linea);
  if (clase === "cambio" || isGiftLine(linea)) return subtotal === 0;
  if (clase === "devolucion" && subtotal > 0) return false;
  if (esKit(linea)) return subtotal <= subtotalDeLinea(precio, unidades, 0);
  // What was delivered in part is worth its share of the whole line, to the cent.
  return Math.abs(subtotal - subtotalDeLinea(precio, unidades, descuento)) < 0.011;
}

/** Nothing came back of an order that wasn't in it. What happened at the door since is for people to settle. */
export const devoluciones: Relacion = async (libros) => {
  const pedidos = await libros.todos<Pedido>("pedidos");
  const documentos = new Map<string, Pedido[]>();
  for (const pedido of pedidos) {
    const { pedidoOrigenId: origen } = pedido;
    if (origen) documentos.set(origen, [...(documentos.get(origen) ?? []), pedido]);
  }
  return pedidos
    .filter((pedido) => !pedido.registroEntrega && !cabeLoDevuelto(pedido, documentos.get(pedido.id) ?? []))
    .map(({ id }) => `Del pedido ${id} volvió más de lo que se vendió.`);
};
