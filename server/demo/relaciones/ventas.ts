import { sumarPesos } from "#domain/dinero";
import { agruparPor, sumarPor } from "#domain/kpi/sumas";
import { liberaDinero } from "#domain/pedidos/cambios";
import { devueltoSinVender } from "#domain/pedidos/devoluciones";
import { claseDeLinea, esKit, faltaPrecio, isGiftLine } from "#domain/pedidos/lineas";
import { costosDeOrigen, loQueSale, loQueVuelve } from "#domain/pedidos/mercancia";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { subtotalDeLinea } from "#domain/pedidos/precios";
import { iguales, type Libros, type Relacion } from "./libros";

/** An order costs what its lines do, and each line what its price and discount give. */
export const importesDePedidos: Relacion = async (libros) => {
  const rotas: string[] = [];
  for (const { id, items = [], total = 0 } of await libros.todos("pedidos")) {
    const suma = sumarPesos(items.map(({ subtotal }) => subtotal));
    if (!iguales(suma, total)) rotas.push(`Las líneas del pedido ${id} suman ${suma}, no ${total}.`);
    for (const [posicion, linea] of items.entries()) {
      if (!cuestaLoQueDice(linea)) {
        rotas.push(`La línea ${posicion + 1} del pedido ${id} no cuesta ${linea.subtotal}.`);
      }
      if (faltaPrecio(linea)) {
        rotas.push(`${linea.sku} del pedido ${id} no cuesta nada, y nadie decidió regalarlo.`);
      }
      if (linea.ganadaCon && !estaSuCompra(linea, items)) {
        rotas.push(`${linea.sku} del pedido ${id} sigue gratis sin la compra que lo ganó.`);
      }
    }
  }
  return rotas;
};

/** Whether what has earned a gift still stands beside it, and has paid for it as well. */
function estaSuCompra(
  { ganadaCon = [], pesoDeRegalo = 0 }: LineaPedido,
  items: readonly LineaPedido[],
): boolean {
  const compra = items.some((linea) => linea.esBonificacion !== true && ganadaCon.includes(linea.sku));
  return compra && pesoDeRegalo > 0;
}

function cuestaLoQueDice(linea: LineaPedido): boolean {
  const { precio, unidades, descuento = 0, subtotal } = linea;
  const clase = claseDeLinea(linea);
  if (clase === "cambio" || isGiftLine(linea)) return subtotal === 0;
  if (clase === "devolucion" && subtotal > 0) return false;
  // What was delivered in part is worth its share of the whole line, to the cent.
  if (esKit(linea)) return subtotal - subtotalDeLinea(precio, unidades, 0) < 0.011;
  return Math.abs(subtotal - subtotalDeLinea(precio, unidades, descuento)) < 0.011;
}

/** A combo or kit costs the company what is in it, wherever it was sold. */
export const costosDeConjuntos: Relacion = async (libros) => {
  const pedidos = await libros.todos("pedidos");
  return pedidos.flatMap(({ id, items = [] }) =>
    items.filter(esKit).flatMap((linea) => {
      const { costoContableSnapshot: costo = 0, unidades } = linea;
      // A component without a cost makes the sum none at all.
      const partes = loQueSale(linea).reduce(
        (suma, parte) => suma + parte.unidades * (parte.costo ?? Number.NaN),
        0,
      );
      if (Math.abs(costo * unidades - partes) < 0.01) return [];
      return [
        `${linea.sku} del pedido ${id} costó ${costo * unidades}, no los ${partes} que suman sus productos.`,
      ];
    }),
  );
};

/** Orders, and the returns and exchanges of each. */
async function porOrigen(libros: Libros) {
  const pedidos = await libros.porId("pedidos");
  const documentos = agruparPor(pedidos.values(), ({ pedidoOrigenId = "" }) => pedidoOrigenId);
  documentos.delete("");
  return { pedidos, documentos };
}

/** What was sold cost the company what its clients have kept of it: goods come back for what they had cost. */
export const costosDeLoVendido: Relacion = async (libros) => {
  const { pedidos, documentos } = await porOrigen(libros);
  return [...documentos].flatMap(([id, todos]) => {
    const origen = pedidos.get(id);
    const suyos = todos.filter(({ estado }) => !liberaDinero(estado));
    if (!origen || suyos.length === 0) return [];
    const esVenta = (linea: LineaPedido) => claseDeLinea(linea) === "venta";
    const vueltas = suyos.flatMap(({ items = [] }) => items).filter((linea) => !esVenta(linea));
    const salieron = [...(origen.items ?? []).filter(esVenta), ...vueltas].flatMap(loQueSale);
    const volvieron = vueltas
      .flatMap(loQueVuelve)
      .map(({ unidades, ...resto }) => ({ ...resto, unidades: -unidades }));
    const movidas = [...salieron, ...volvieron];
    const quedan = sumarPor(
      movidas,
      ({ sku }) => sku,
      ({ unidades }) => unidades,
    );
    const costaron = sumarPor(
      movidas,
      ({ sku }) => sku,
      ({ unidades, costo = 0 }) => unidades * costo,
    );
    const alVender = costosDeOrigen(origen, suyos);
    return [...quedan].flatMap(([sku, unidades]) => {
      const alVenderse = alVender.get(sku);
      // A visit that left none of it with the client has taken it off the order: it was never sold.
      if (alVenderse === undefined) return [];
      const [costo, debido] = [costaron.get(sku) ?? 0, unidades * alVenderse];
      if (Math.abs(costo - debido) < 0.01) return [];
      return [`Lo que quedó de ${sku} del pedido ${id} costó ${costo}, no ${debido}.`];
    });
  });
};

/** Nothing came back of an order that wasn't in it. */
export const devoluciones: Relacion = async (libros) => {
  const { pedidos, documentos } = await porOrigen(libros);
  return [...documentos].flatMap(([origen, suyos]) => {
    // Nothing had been in an order that is gone.
    const sobran = devueltoSinVender(pedidos.get(origen) ?? {}, suyos);
    return sobran > 0
      ? [`Del pedido ${origen} volvieron ${sobran} unidades más de las que se vendieron.`]
      : [];
  });
};
