import type { ListaPrecios } from "../configuracion/maestros";
import { cents, enCentavos } from "../dinero";
import { getWarehouseStock, isProductInWarehouse, vigilaExistencias } from "../inventario/existencias";
import { aNumero, enCifras, redondearUnidades } from "../numero";
import { ofertaDeGrupo, ofertasDeLinea } from "../ofertas/lineaOferta";
import type { LineaOferta } from "../ofertas/motor";
import type { OfertaPos } from "../ofertas/ofertaPos";
import { esKit } from "../pedidos/lineas";
import { conCostos } from "../pedidos/mercancia";
import type { LineaPedido } from "../pedidos/pedido";
import { conPesoDeRegalos } from "../pedidos/reparto";
import { claveSku, type Producto } from "../productos/producto";
import { RuleFailure } from "../ruleFailure";
import { aTexto } from "../texto";
import { diaEnBogota } from "../tiempo";
import { bodegaDeCaja, type Caja, normalizarConfiguracionCaja } from "./caja";
import type { ProductoPos } from "./catalogo";
import { ofertaDisponible } from "./ofertaDisponible";
import { type ClavesDePrecio, clavesDePrecio, listaDePrecios, precioEnLista } from "./precioVenta";
import {
  type ClienteDeVenta,
  type LineaCarritoPos,
  totalDeVenta,
  unidadesPorSku,
  valorarVenta,
} from "./ventaConOfertas";

/** All that decides what a sale at a register costs. */
export interface Tienda {
  caja: Caja;
  cliente: ClienteDeVenta;
  /** The list that was chosen for a counter sale. */
  listaPrecioId: string;
  listas: readonly ListaPrecios[];
  /** By SKU in upper case. */
  productos: ReadonlyMap<string, Producto>;
  /** The counter's settings of these products, likewise. */
  ajustes: ReadonlyMap<string, ProductoPos>;
  /** The offers that the sale names, as far as they exist. */
  ofertas: ReadonlyMap<string, OfertaPos>;
  /** The largest discount by hand, in percent; 0 for who may give none. */
  descuentoMaximo: number;
  ahora: number;
}

/** With what every line is held against. */
interface Mostrador extends Tienda {
  categoriasPermitidas: ReadonlySet<string>;
  precios: ClavesDePrecio;
}

export interface VentaRevisada {
  items: LineaPedido[];
  total: number;
  ofertas: OfertaPos[];
}

/** What one sale holds at most. */
export const LINEAS_MAXIMAS = 100;
export const UNIDADES_MAXIMAS = 1_000_000;

/**
 * The lines of a sale as the company sells them. What the till has sent says what was chosen; every price, discount
 * and gift is worked out anew, and a sale that comes out otherwise than the cashier saw it is refused.
 */
export function revisarVenta(enviadas: readonly LineaOferta[], abierta: Tienda): VentaRevisada {
  const { categoriasPermitidas } = normalizarConfiguracionCaja(abierta.caja).ventas;
  const tienda: Mostrador = {
    ...abierta,
    categoriasPermitidas: new Set(categoriasPermitidas),
    precios: clavesDePrecio(listaDeVenta(abierta), abierta.listas),
  };
  const carrito = enviadas.filter((linea) => linea.esBonificacion !== true && !esKit(linea));
  exigirLineas(carrito, enviadas);
  exigirProductos(enviadas, tienda);
  const lineas = carrito.map((linea) => lineaDeCarrito(linea, tienda));
  const ofertas = ofertasElegidas(enviadas, tienda);
  const valoradas = valorar(lineas, enviadas, ofertas, tienda);
  exigirCantidades(valoradas, tienda);
  const total = totalDeVenta(valoradas);
  if (total <= 0) throw new RuleFailure("El total de la venta debe ser mayor que cero.");
  const items = conPesoDeRegalos(valoradas.map((linea) => lineaDePedido(linea, tienda)));
  return { items, total, ofertas };
}

function exigirLineas(carrito: readonly LineaOferta[], enviadas: readonly LineaOferta[]): void {
  const skus = new Set(carrito.map(({ sku }) => claveSku(sku)));
  const cantidades = enviadas.every(
    (linea) =>
      linea.unidades > 0 &&
      linea.unidades <= UNIDADES_MAXIMAS &&
      (!esKit(linea) || Number.isInteger(linea.unidades)),
  );
  const vacia = carrito.length === 0 && !enviadas.some(esKit);
  if (!vacia && cantidades && skus.size === carrito.length && carrito.length <= LINEAS_MAXIMAS) return;
  throw new RuleFailure("Revisa los productos de la venta.", "invalid-argument");
}

/** What is sold, given away or lies in a combo must all be for sale at this register. */
function exigirProductos(enviadas: readonly LineaOferta[], tienda: Mostrador): void {
  for (const linea of enviadas) {
    const vendidos = esKit(linea) ? (linea.componentes ?? []) : [linea];
    for (const { sku, nombre } of vendidos) {
      if (seVende(sku, tienda)) continue;
      const conocido = aTexto(tienda.productos.get(claveSku(sku))?.nombre) || nombre || sku;
      throw new RuleFailure(`El producto ${conocido} ya no está disponible en esta caja.`);
    }
  }
}

function seVende(sku: string, { caja, productos, ajustes, categoriasPermitidas }: Mostrador): boolean {
  const producto = productos.get(claveSku(sku));
  if (!producto || producto.activo === false || ajustes.get(claveSku(sku))?.activo === false) return false;
  const permitida =
    categoriasPermitidas.size === 0 || categoriasPermitidas.has(aTexto(producto.categoria).trim());
  return permitida && isProductInWarehouse(producto, bodegaDeCaja(caja));
}

/** The list that prices are taken from, as the client's record or the cashier names it. */
export function listaDeVenta({ cliente, listaPrecioId }: Pick<Tienda, "cliente" | "listaPrecioId">): string {
  return cliente.registrado ? aTexto(cliente.registrado.lista_precios) : listaPrecioId;
}

/** A line of the cart; it keeps the price that it was added with, so a new price needs a new line. */
function lineaDeCarrito(linea: LineaOferta, tienda: Mostrador): LineaCarritoPos {
  const producto = tienda.productos.get(claveSku(linea.sku)) ?? {};
  const nombre = nombreDe(linea.sku, tienda);
  const precio = precioEnLista(producto, tienda.precios);
  if (precio <= 0 || enCentavos(precio) !== enCentavos(linea.precio)) {
    throw new RuleFailure(`El precio de ${nombre} cambió. Quítalo de la venta y agrégalo de nuevo.`);
  }
  const descuento = linea.descuento_manual ?? 0;
  if (!(descuento >= 0 && descuento <= tienda.descuentoMaximo)) {
    throw new RuleFailure(`El descuento de ${nombre} supera el permitido.`);
  }
  return { sku: linea.sku, nombre, qty: linea.unidades, precio, descuento };
}

function ofertasElegidas(enviadas: readonly LineaOferta[], tienda: Tienda): OfertaPos[] {
  const { caja, cliente, listas, ahora } = tienda;
  const lugar = {
    hoy: diaEnBogota(ahora),
    cajaId: caja.id,
    listaId: listaDePrecios(listaDeVenta(tienda), listas)?.id ?? "",
    registrado: cliente.registrado !== null,
  };
  const nombradas = new Map(
    enviadas.flatMap((linea) =>
      ofertasDeLinea(linea).map((id) => [id, linea.oferta_aplicada_id === id ? linea.oferta_nombre : ""]),
    ),
  );
  return [...nombradas].map(([id = "", nombre]) => {
    const oferta = tienda.ofertas.get(id);
    if (oferta && ofertaDisponible(oferta, lugar)) return oferta;
    const conocida = oferta?.nombre || nombre || "elegida";
    throw new RuleFailure(`La oferta ${conocida} ya no está disponible. Ajusta la venta.`);
  });
}

/** Counting change takes a while: a discount until ten o'clock holds for a sale that was begun before. */
export const ESPERAS_MS = [0, 120_000];

function valorar(
  lineas: readonly LineaCarritoPos[],
  enviadas: readonly LineaOferta[],
  ofertas: readonly OfertaPos[],
  tienda: Mostrador,
): LineaOferta[] {
  const bodegaId = bodegaDeCaja(tienda.caja);
  const catalogo = [...tienda.productos.values()]
    .filter(({ sku = "" }) => seVende(sku, tienda))
    .map((producto) => ({ ...producto, stock_disponible: getWarehouseStock(producto, bodegaId) }));
  const lista = tienda.cliente.registrado ? undefined : listaDePrecios(tienda.listaPrecioId, tienda.listas);
  const unidadesDeCombo = Object.fromEntries(
    enviadas.filter(esKit).map((linea) => [ofertaDeGrupo(linea), linea.unidades]),
  );
  const buscada = huella(enviadas);
  for (const orden of ordenesPosibles(enviadas, ofertas)) {
    for (const espera of ESPERAS_MS) {
      const { lineas: valoradas } = valorarVenta({
        lineas,
        ofertas,
        catalogo,
        unidadesDeCombo,
        lista,
        cliente: tienda.cliente,
        ofertasElegidas: orden,
        ahora: tienda.ahora - espera,
      });
      if (huella(valoradas) === buscada) return valoradas;
    }
  }
  throw new RuleFailure("La venta cambió de precio. Revísala antes de cobrar.");
}

/**
 * Of two offers with one priority the one that was chosen first is tried first, which the lines don't tell. What adds
 * lines of its own stands behind the others, but was perhaps chosen before them.
 */
function ordenesPosibles(enviadas: readonly LineaOferta[], ofertas: readonly OfertaPos[]): string[][] {
  const ids = ofertas.map(({ id }) => id);
  const propias = new Set(
    enviadas.filter((linea) => linea.esBonificacion === true || esKit(linea)).map(ofertaDeGrupo),
  );
  const alReves = [...ids.filter((id) => propias.has(id)), ...ids.filter((id) => !propias.has(id))];
  return alReves.join() === ids.join() ? [ids] : [ids, alReves];
}

/** The same for the same goods at the same money, in whatever order. */
function huella(lineas: readonly LineaOferta[]): string {
  return lineas
    .map(({ sku, unidades, esBonificacion, subtotal }) =>
      JSON.stringify([
        sku,
        redondearUnidades(unidades),
        esBonificacion === true,
        enCentavos(cents(subtotal)),
      ]),
    )
    .sort()
    .join();
}

function exigirCantidades(lineas: readonly LineaOferta[], tienda: Tienda): void {
  const bodegaId = bodegaDeCaja(tienda.caja);
  for (const { sku, todas, vendidas } of unidadesPorSku(lineas)) {
    const producto = tienda.productos.get(claveSku(sku)) ?? {};
    const minimo = tienda.ajustes.get(claveSku(sku))?.minimo ?? 1;
    if (vendidas > 0 && vendidas < minimo) {
      throw new RuleFailure(`El mínimo del POS para ${nombreDe(sku, tienda)} es ${enCifras(minimo)}.`);
    }
    if (vigilaExistencias(producto) && todas > getWarehouseStock(producto, bodegaId)) {
      throw new RuleFailure(
        `No hay existencias suficientes para ${nombreDe(sku, tienda)}, incluyendo las ofertas.`,
      );
    }
  }
}

function nombreDe(sku: string, { productos }: Tienda): string {
  return aTexto(productos.get(claveSku(sku))?.nombre) || sku;
}

function lineaDePedido(linea: LineaOferta, { productos }: Tienda): LineaPedido {
  const producto = esKit(linea) ? undefined : productos.get(claveSku(linea.sku));
  const vendida: LineaPedido = {
    ...linea,
    qty: linea.unidades,
    subtotal: cents(linea.subtotal),
    clase: "venta",
  };
  return {
    ...conCostos(vendida, (sku) => aNumero(productos.get(sku)?.costo)),
    ...(producto && {
      presentacion: aTexto(producto.presentacion),
      fidelizacionCategoria: aTexto(producto.categoria),
    }),
  };
}
