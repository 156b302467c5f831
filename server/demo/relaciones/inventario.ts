import { getWarehouseStock } from "#domain/inventario/existencias";
import { BODEGA_PRINCIPAL } from "#domain/inventario/registros";
import { sumarPor } from "#domain/kpi/sumas";
import { aNumero } from "#domain/numero";
import { inventarioYaFuera, movimientoDeInventario, sumarUnidades } from "#domain/pedidos/inventarioFuera";
import { claseDeLinea } from "#domain/pedidos/lineas";
import type { Pedido } from "#domain/pedidos/pedido";
import { iguales, type Relacion } from "./libros";

/**
 * Every unit in a warehouse came there by an entry of the journal; the stock that a company begins with is its first
 * adjustment. The warehouses of a product add up to its stock.
 */
export const existencias: Relacion = async (libros) => {
  const cambios = await libros.todos("historial_cambios_inventario");
  const movidas = sumarPor(
    cambios,
    ({ sku, bodegaId }) => `${sku} en ${bodegaId}`,
    ({ unidades }) => aNumero(unidades),
  );
  const productos = await libros.todos("productos");
  return productos.flatMap((producto) => {
    const bodegas = [BODEGA_PRINCIPAL, ...Object.keys(producto.stock_bodegas ?? {})];
    const total = bodegas.reduce((suma, bodega) => suma + getWarehouseStock(producto, bodega), 0);
    const rotas = bodegas.flatMap((bodega) => {
      const lugar = `${producto.id} en ${bodega}`;
      const hay = getWarehouseStock(producto, bodega);
      const segunHistorial = movidas.get(lugar) ?? 0;
      return iguales(hay, segunHistorial)
        ? []
        : [`Existencias de ${lugar}: ${hay}, historial ${segunHistorial}.`];
    });
    if (iguales(total, aNumero(producto.stock_disponible))) return rotas;
    return [...rotas, `Las bodegas de ${producto.id} suman ${total}, no ${producto.stock_disponible}.`];
  });
};

/** Invoiced and not at the client's door yet: what he buys has left the stock, and what he returns hasn't come. */
const POR_ENTREGAR: ReadonlySet<unknown> = new Set(["FACTURADO", "EN RUTA", "ENVIADO", "EN TRANSITO"]);

/** On a truck, beside it, or never gone: an order in one of these stands for itself. */
const QUIEN_SABE: ReadonlySet<unknown> = new Set(["NO ENTREGADO", "DEVOLUCION"]);

/**
 * How much of a line somebody outside holds: its client, or who takes it to him. Told here once more: the rule that moves
 * the goods would only agree with itself.
 */
function parteFuera({ estado, registroEntrega }: Pedido, posicion: number): number {
  if (POR_ENTREGAR.has(estado)) return 1;
  switch (estado) {
    case "ENTREGADO":
    case "PARCIAL": {
      const { cantidadEntregada = 0, cantidadSolicitada = 0 } = registroEntrega?.items[posicion] ?? {};
      return registroEntrega ? cantidadEntregada / (cantidadSolicitada || 1) : 1;
    }
    default:
      return 0;
  }
}

/** Without what is still to come back. */
function sinVueltas(pedido: Pedido): Pedido {
  if (!POR_ENTREGAR.has(pedido.estado)) return pedido;
  const items = (pedido.items ?? []).filter((linea) => claseDeLinea(linea) !== "devolucion");
  return { ...pedido, items: items.map((linea) => ({ ...linea, cambioRecibido: undefined })) };
}

/** The goods that an order has out of stock are those that somebody holds, and those that the journal moved. */
export const inventarioDePedidos: Relacion = async (libros) => {
  const cambios = await libros.todos("historial_cambios_inventario");
  const dePedidos = cambios.filter(({ origen }) => ["PEDIDO", "ENTREGA", "POS"].includes(origen ?? ""));
  const movidas = sumarPor(
    dePedidos,
    ({ documentoId, sku, bodegaId }) => `${documentoId} ${sku} en ${bodegaId}`,
    ({ unidades }) => -aNumero(unidades),
  );
  const rotas: string[] = [];
  for (const pedido of await libros.todos("pedidos")) {
    const fuera = inventarioYaFuera(pedido);
    const sobran = movimientoDeInventario(
      fuera,
      sumarUnidades(sinVueltas(pedido), (_linea, i) => parteFuera(pedido, i)),
    );
    if (!QUIEN_SABE.has(pedido.estado) && sobran.length > 0) {
      rotas.push(`El pedido ${pedido.id} (${pedido.estado}) tiene fuera ${JSON.stringify(sobran)} de más.`);
    }
    for (const { sku, bodegaId, unidades } of movimientoDeInventario(fuera, {})) {
      const clave = `${pedido.id} ${sku} en ${bodegaId}`;
      const segunHistorial = movidas.get(clave) ?? 0;
      movidas.delete(clave);
      if (!iguales(unidades, segunHistorial)) {
        rotas.push(`El pedido ${clave} tiene fuera ${unidades}, historial ${segunHistorial}.`);
      }
    }
  }
  // What is left belongs to goods that came back and to deleted orders: nothing of them may be missing.
  for (const [clave, unidades] of movidas) {
    if (!iguales(unidades, 0)) rotas.push(`Del pedido ${clave} faltan ${unidades} por devolver.`);
  }
  return rotas;
};
