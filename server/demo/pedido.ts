/*
 * Makes the demo company's sales orders and moves them along. Lines are drawn at random from the
 * articles that sell, cut to the stock at hand and priced by the client's list; they then go into
 * an order through the server function that creates orders. Reading gives the stored order with
 * its id, and a change of state reads it first to send its last update time along.
 */
import { cents, sumarPesos } from "#domain/dinero";
import { getWarehouseStock } from "#domain/inventario/existencias";
import type { LineaPedido, Pedido } from "#domain/pedidos/pedido";
import { listPriceFor } from "#domain/pedidos/precios";
import type { Producto } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos } from "#domain/tiempo";
import { type Articulo, articulosDe } from "./datos/catalogo";
import { LISTA_MAYORISTAS, LISTA_TIENDAS } from "./datos/maestros";
import type { Empresa } from "./empresa";

export type PedidoDemo = Pedido & { id: string };

/** What a client takes today of what there is. */
export async function elegirLineas(
  empresa: Empresa,
  codigo: string,
  cuantas: number,
): Promise<LineaPedido[]> {
  const { azar, datos, store } = empresa;
  // Clients are tuples: the first place holds the code, the sixth the kind of client. An unknown
  // code buys as a shop, not as a wholesaler.
  const cliente = datos.clientes.find(([uno]) => uno === codigo);
  const mayorista = cliente?.[5] === "Mayorista";
  const vendibles = articulosDe(datos.categorias).filter(({ rotacion }) => rotacion > 0);
  const elegidos = new Set<Articulo>();
  // The set swallows repeated draws, so the loop counts different articles. Without the smaller of
  // both numbers it would never end when five are wanted and only three sell.
  while (elegidos.size < Math.min(cuantas, vendibles.length)) {
    // The exponent widens the gap between fast and slow articles: a rotation of 10 weighs about
    // 25, one of 1 still 1.
    elegidos.add(azar.pesado(vendibles, ({ rotacion }) => rotacion ** 1.4));
  }
  const productos = await store.getMany(
    "productos",
    [...elegidos].map(({ sku }) => sku),
  );
  return [...elegidos].flatMap(({ sku, precio }) => {
    const producto = comoRegistro<Producto>(sku, productos.get(sku) ?? {});
    const pedidas = unidadesPedidas(empresa, precio) * (mayorista ? 4 : 1);
    // A wholesaler asking for 4 times 12 gets 30 when 30.7 are in stock. Articles with less than
    // one whole unit give no line, so fewer lines than asked for, even none, can come back.
    const unidades = Math.min(pedidas, Math.floor(getWarehouseStock(producto)));
    return unidades > 0 ? [lineaDeVenta(producto, unidades, mayorista)] : [];
  });
}

/** Cheap things are bought by the dozen. */
function unidadesPedidas({ azar }: Empresa, precio: number): number {
  // Both limits are exclusive: a price of exactly 3,000 already falls into the next group.
  if (precio < 3_000) return azar.uno([6, 12, 12, 24]);
  if (precio < 9_000) return azar.uno([3, 6, 6, 12]);
  return azar.uno([1, 2, 3, 4]);
}

function lineaDeVenta(producto: Producto, unidades: number, mayorista = false): LineaPedido {
  const listas = [LISTA_TIENDAS, LISTA_MAYORISTAS];
  const precio = listPriceFor(producto, mayorista ? LISTA_MAYORISTAS : LISTA_TIENDAS, listas);
  const { sku = "", nombre, presentacion } = producto;
  // The price is multiplied before rounding, so a line rounds once and not once per unit.
  const subtotal = cents(precio * unidades);
  return {
    sku,
    nombre,
    presentacion,
    empaque: "UNIDAD",
    precio,
    unidades,
    descuento: 0,
    subtotal,
    tag: "Base",
  };
}

/** Lets the client's seller make an order, or somebody else for him; answers its id. */
export async function hacerPedido(
  empresa: Empresa,
  codigo: string,
  items: readonly LineaPedido[],
  campos: Partial<Pedido> = {},
  quien?: string,
): Promise<string> {
  const cliente = await empresa.store.get("clientes", codigo);
  const vendedorId = String(cliente?.vendedor_id);
  // The caller may be someone else, but the seller named in the options stays the client's own.
  // The extra fields are spread last and therefore win over the client, lines and total set here.
  const respuesta = await empresa.llamar(quien ?? vendedorId, "crearPedidoSeguro", {
    pedido: { clienteId: codigo, items, total: sumarPesos(items.map(({ subtotal }) => subtotal)), ...campos },
    opciones: { requestId: empresa.id("pedido"), appVersion: "2.2.0", vendedorId },
  });
  return String(respuesta.pedidoId);
}

export async function leerPedido({ store }: Empresa, id: string): Promise<PedidoDemo> {
  const guardado = await store.get("pedidos", id);
  // Stops at a missing order; otherwise an empty record would pass for one.
  if (!guardado) throw new Error(`There is no order ${id}.`);
  return comoRegistro<Pedido>(id, guardado);
}

/** Lets the office move an order to another state. */
export async function cambiarEstado(
  empresa: Empresa,
  pedidoId: string,
  nuevoEstado: string,
  motivo: string,
  recaudo?: { montoEfectivo: number; montoTransferencia: number },
): Promise<void> {
  // Read right before the call, since this time is sent as the one expected; a value kept from
  // earlier could be out of date.
  const { updatedAt } = await leerPedido(empresa, pedidoId);
  await empresa.llamar(empresa.usuario("asistente"), "actualizarEstadoPedidoSeguro", {
    pedidoId,
    nuevoEstado,
    extras: { motivo, recaudo, auditoria: { detalleGestion: motivo } },
    opciones: { versionTesoreria: 1, expectedUpdatedAtMs: aMilisegundos(updatedAt) },
  });
}
