/*
 * Prices a cart from stored records: the till gives the warehouse and the default client, the
 * client or the cart gives the price list, and valorarVenta applies the offers to the lines.
 * Everything is read through the one reader passed in, and nothing is written.
 */
import type { Cliente } from "#domain/clientes/cliente";
import { productsInWarehouse } from "#domain/inventario/existencias";
import type { OfertaPos } from "#domain/ofertas/ofertaPos";
import type { LineaPedido } from "#domain/pedidos/pedido";
import type { Producto } from "#domain/productos/producto";
import { bodegaDeCaja, normalizarConfiguracionCaja } from "#domain/punto-venta/caja";
import { clavesDePrecio, listaDePrecios, precioEnLista } from "#domain/punto-venta/precioVenta";
import { totalDeVenta, valorarVenta } from "#domain/punto-venta/ventaConOfertas";
import { comoRegistro } from "#domain/registro";
import type { Reader } from "../documents/transaction";
import { leerListasDePrecios } from "../steps/listas";

export interface CarritoLleno {
  cajaId: string;
  lineas: readonly { sku: string; qty: number; descuento?: number }[];
  /** Ids of the offers that the cashier has switched on. */
  ofertas?: readonly string[];
  /** How many of each combo, by the offer's id. */
  combos?: { [ofertaId: string]: number };
  /**
   * An empty id counts as no client, just like a missing one.
   */
  clienteId?: string;
  /** Of a sale without a client. */
  listaPrecioId?: string;
  /**
   * The caller gives the moment of the sale, so valuing does not depend on the real clock.
   */
  ahora: number;
}

/** A cart as a till prices it, by the same rule and from the same records, ready to be charged. */
export async function valorarCarrito(
  reader: Reader,
  { cajaId, lineas, ofertas = [], combos = {}, clienteId = "", listaPrecioId = "", ahora }: CarritoLleno,
): Promise<{ items: LineaPedido[]; total: number; clienteId?: string; listaPrecioId?: string }> {
  const caja = await reader.get("pos_cajas", cajaId);
  const leerCliente = async (id: string) => {
    const guardado = id ? await reader.get("clientes", id) : null;
    return guardado && comoRegistro<Cliente>(id, guardado);
  };
  const { clientePredeterminadoId } = normalizarConfiguracionCaja(caja).ventas;
  // The till's default client is read only for a sale without a client; a named client who is not
  // found does not fall back to him.
  const cliente = {
    registrado: await leerCliente(clienteId),
    mostrador: clienteId ? null : await leerCliente(clientePredeterminadoId),
  };
  const listas = await leerListasDePrecios(reader);
  // Only a missing list gives way to the cart's; an empty text on the client's record stays as it
  // is.
  const lista = cliente.registrado?.lista_precios ?? listaPrecioId;
  const claves = clavesDePrecio(lista, listas);
  const productos = (await reader.query({ collection: "productos" })).map(({ id, data }) =>
    comoRegistro<Producto>(id, data),
  );
  const catalogo = productsInWarehouse(productos, bodegaDeCaja(caja ?? {}));
  // Holds the products of all warehouses, unlike catalogo, so a line finds its name and price
  // whatever the till's warehouse. If two products share a sku, the later one wins.
  const deSku = new Map(productos.map((producto) => [producto.sku, producto]));
  const valorada = valorarVenta({
    lineas: lineas.map(({ sku, qty, descuento = 0 }) => {
      // An unknown sku does not stop the sale: the line takes the sku as its name and is priced
      // from an empty product.
      const producto: Producto = deSku.get(sku) ?? {};
      return { sku, nombre: producto.nombre ?? sku, qty, precio: precioEnLista(producto, claves), descuento };
    }),
    ofertasElegidas: ofertas,
    ofertas: (await reader.query({ collection: "pos_ofertas" })).map(({ id, data }) =>
      comoRegistro<OfertaPos>(id, data),
    ),
    catalogo,
    cliente,
    unidadesDeCombo: combos,
    ahora,
    lista: clienteId ? undefined : listaDePrecios(listaPrecioId, listas),
  });
  // The units that valorarVenta settled on replace the quantity, and the total comes from the same
  // lines. The result carries either the client or the price list, never both.
  return {
    items: valorada.lineas.map((linea) => ({ ...linea, qty: linea.unidades })),
    total: totalDeVenta(valorada.lineas),
    ...(clienteId ? { clienteId } : { listaPrecioId }),
  };
}
