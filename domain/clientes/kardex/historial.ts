/*
 * Reads orders for a client's kardex: his history, its totals, his favourite products, the day
 * each product was last sold, and what else to offer him. clientOrderHistory comes first, because
 * summarizeClientOrders relies on its newest-first order; the ranked favourites then feed
 * topFavoriteSkus and suggestCrossSell. Clients are compared by object identity, so the client
 * passed in must be the very object the index holds.
 */
import { traeVenta } from "../../kpi/lectura/estados";
import { aNumero } from "../../numero";
import { esAgrupada } from "../../ofertas/lineaOferta";
import { estadosDonde } from "../../pedidos/estados";
import { claseDeLinea, esRegalada, presentacionDe } from "../../pedidos/lineas";
import type { LineaPedido } from "../../pedidos/pedido";
import type { Producto } from "../../productos/producto";
import { aTexto, enMayusculas, primerPresente } from "../../texto";
import { aMilisegundos, type Dia, esDia } from "../../tiempo";
import {
  type ClienteConId,
  type ClientIndex,
  normalizeKardexText,
  type PedidoKardex,
  resolveOrderClient,
} from "./indice";

const SIN_VALOR: ReadonlySet<string> = new Set(["ANULADO", "ELIMINADO", "DELETED", "CANCELADO"]);

/**
 * Only a literal true marks a record as deleted; a 1 or the text "true" doesn't.
 */
export function estaEliminado(registro: { eliminado?: unknown; deleted?: unknown }): boolean {
  return registro.eliminado === true || registro.deleted === true;
}

/**
 * Rules out by state rather than in, so an order with an unfamiliar state still counts.
 */
export function isValidKardexOrder(pedido: PedidoKardex): boolean {
  return !estaEliminado(pedido) && !SIN_VALOR.has(enMayusculas(pedido.estado));
}

/** What a client has bought, newest first. An order that comes twice counts as its later copy says. */
export function clientOrderHistory(
  pedidos: readonly PedidoKardex[],
  indice: ClientIndex,
  cliente: ClienteConId,
): PedidoKardex[] {
  const suyos = pedidos
    .filter(isValidKardexOrder)
    .filter((pedido) => resolveOrderClient(pedido, indice)?.client === cliente);
  // An order without an id gets a key from its position, otherwise all such orders would collapse
  // into one.
  const porId = new Map(suyos.map((pedido, i) => [pedido.id?.trim() || `pedido-sin-id-${i}`, pedido]));
  return [...porId.values()]
    .map((pedido) => ({ pedido, instante: aMilisegundos(pedido.fecha) }))
    .sort((a, b) => b.instante - a.instante)
    .map(({ pedido }) => pedido);
}

export interface KardexSummary {
  /** What came back is taken off. */
  totalCompras: number;
  /** Those by which he bought something. */
  totalPedidos: number;
  ticketPromedio: number;
  productosUnicos: number;
  /** Day of the newest purchase, as stored. */
  ultimaCompra?: string;
}

/**
 * Expects the newest order first, since the first one with a sale gives ultimaCompra. Totals of
 * 100, 50 and -30, the last without a sale, make 120 over 2 orders, an average of 60.
 */
export function summarizeClientOrders(historial: readonly PedidoKardex[]): KardexSummary {
  const totalPedidos = historial.filter(traeVenta).length;
  const totalCompras = historial.reduce((suma, pedido) => suma + aNumero(pedido.total), 0);
  const skus = new Set(historial.flatMap((pedido) => (pedido.items ?? []).map((linea) => linea.sku)));
  return {
    totalCompras,
    totalPedidos,
    ticketPromedio: totalPedidos === 0 ? 0 : totalCompras / totalPedidos,
    productosUnicos: skus.size,
    ultimaCompra: historial.find(traeVenta)?.fecha,
  };
}

export interface KardexFavorite {
  sku: string;
  nombre: string;
  qty: number;
  total: number;
  /** Lines, not orders: bought twice in one order counts twice, and what came back doesn't. */
  pedidos: number;
  presentacion: string;
}

/**
 * Nets returns against sales by sku: 10 units sold at 2000 and 3 returned leave qty 7 and total
 * 14000. The name comes from the first line met, and the catalogue only fills in a presentation
 * that this line lacks.
 */
export function rankFavoriteProducts(
  historial: readonly PedidoKardex[],
  catalogo: readonly (Producto & { sku?: string })[],
): KardexFavorite[] {
  const presentaciones = new Map(catalogo.map((producto) => [producto.sku, producto.presentacion]));
  const porSku = new Map<string, KardexFavorite>();
  for (const linea of historial.flatMap((pedido) => pedido.items ?? [])) {
    const vuelve = claseDeLinea(linea) === "devolucion";
    // A return may be stored with either sign; it is taken off in both cases.
    const unidades = vuelve ? -Math.abs(unidadesDe(linea)) : unidadesDe(linea);
    const favorito = porSku.get(linea.sku) ?? {
      sku: linea.sku,
      nombre: linea.nombre ?? "",
      qty: 0,
      total: 0,
      pedidos: 0,
      presentacion: presentacionDe(linea) || presentaciones.get(linea.sku) || "",
    };
    favorito.qty += unidades;
    favorito.total += unidades * Math.abs(aNumero(linea.precio));
    favorito.pedidos += Number(!vuelve);
    porSku.set(linea.sku, favorito);
  }
  // Products that came back entirely, with 0 units or fewer left, drop out.
  return [...porSku.values()].filter(({ qty }) => qty > 0).sort((a, b) => b.qty - a.qty);
}

function unidadesDe(linea: LineaPedido): number {
  return aNumero(linea.qty ?? linea.unidades);
}

const VENDIDOS: ReadonlySet<string> = new Set([
  ...estadosDonde(({ venta }) => venta === "FACTURADA"),
  "ENTREGADO TOTAL",
  "ENTREGADO PARCIAL",
  "PAGADO",
]);

/** When each product was last sold to the client. Gifts, exchanges and returns don't count. */
export function latestInvoiceDateBySku(pedidos: readonly PedidoKardex[]): Map<string, Dia> {
  const ultimas = new Map<string, Dia>();
  for (const pedido of pedidos) {
    if (estaEliminado(pedido) || !VENDIDOS.has(normalizeKardexText(pedido.estado))) continue;
    const fecha = diaDeFactura(pedido);
    if (!fecha) continue;
    for (const linea of pedido.items ?? []) {
      const sku = aTexto(linea?.sku).trim();
      if (sku === "" || !esVenta(linea)) continue;
      // Days written year first sort as text just as they do in time, and the empty string lies
      // before all of them, so the latest day wins whatever the sequence of the orders.
      if (fecha > (ultimas.get(sku) ?? "")) ultimas.set(sku, fecha);
    }
  }
  return ultimas;
}

/**
 * The first filled field decides. If it doesn't start with a day the result is null, without
 * trying the next one, and the caller skips the order.
 */
function diaDeFactura(pedido: PedidoKardex & { fechaFactura?: string }): Dia | null {
  const dia = aTexto(pedido.fechaFactura || pedido.fecha_factura || pedido.fecha).slice(0, 10);
  return esDia(dia) ? dia : null;
}

function esVenta(linea: LineaPedido): boolean {
  // An older line may not say what it cost.
  const importe = aNumero(primerPresente(linea, ["subtotal", "precio"]), Number.NaN);
  return claseDeLinea(linea) === "venta" && !esRegalada(linea, importe) && unidadesDe(linea) > 0;
}

export interface CrossSellSuggestion {
  sku: string;
  nombre: string;
  cnt: number;
}

/**
 * Takes the top of the list as it stands, so it must be ranked already. Blank skus go after the
 * cut, which can leave fewer than five.
 */
export function topFavoriteSkus(favoritos: readonly KardexFavorite[]): string[] {
  return favoritos
    .slice(0, 5)
    .map((favorito) => aTexto(favorito.sku).trim())
    .filter((sku) => sku !== "");
}

/** What others buy beside the client's favourites and he doesn't, as far as it can still be sold. */
export function suggestCrossSell(
  favoritos: readonly KardexFavorite[],
  candidatos: readonly PedidoKardex[],
  indice: ClientIndex,
  cliente: ClienteConId,
  seOfrece: (sugerencia: CrossSellSuggestion) => boolean = () => true,
): CrossSellSuggestion[] {
  if (favoritos.length === 0) return [];
  const principales = new Set(topFavoriteSkus(favoritos));
  // All favourites are kept out of the suggestions, though only the top five decide which orders
  // are looked at.
  const conocidos = new Set(favoritos.map((favorito) => favorito.sku));
  const sugerencias = new Map<string, CrossSellSuggestion>();
  for (const pedido of candidatos) {
    const lineas = pedido.items ?? [];
    if (!lineas.some((linea) => principales.has(linea.sku)) || !isValidKardexOrder(pedido)) continue;
    // His own orders are left out; one whose client can't be resolved still counts.
    if (resolveOrderClient(pedido, indice)?.client === cliente) continue;
    for (const linea of lineas) {
      const { sku, nombre = "" } = linea;
      if (conocidos.has(sku) || esAgrupada(linea)) continue;
      const sugerencia = sugerencias.get(sku) ?? { sku, nombre, cnt: 0 };
      // Counts lines, so a product standing twice in one order adds 2.
      sugerencias.set(sku, { ...sugerencia, cnt: sugerencia.cnt + 1 });
    }
  }
  // Filtering before the cut lets products that can be offered fill the six places.
  return [...sugerencias.values()]
    .filter(seOfrece)
    .sort((a, b) => b.cnt - a.cnt)
    .slice(0, 6);
}
