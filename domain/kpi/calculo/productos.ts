/*
 * Works out which products sell in a window, to whom and on which routes. Each rule starts from
 * `prepararProductos`, which takes the window's valid orders and joins them with the sums by SKU
 * that are remembered for that list of orders. The best seller is the SKU with the highest amount
 * in pesos, not in units; its units, purchases, clients and route are then read from the orders
 * that hold it. Lines without a SKU prove that something was sold, but enter no product's sum.
 */
import { formatCop } from "../../dinero";
import { promedioDe } from "../../numero";
import { claveSku } from "../../productos/producto";
import { aTexto, primerPresente } from "../../texto";
import type { KpiMetricContext, PedidoKpi } from "../contexto";
import { esCompra } from "../lectura/estados";
import { nombreDeProducto, productosPorSkuPlegado, SIN_SKU } from "../lectura/lineas";
import { leerPedido } from "../lectura/pedidoLeido";
import { recordarPorLista } from "../memoria";
import { contarPareto, deMayor, deMayorAMenor, grupoMayor, type Sumas, sumar, sumarPor } from "../sumas";
import { textoDeLiderEnDosLineas, textoDePunto, unirLineas } from "../textoDeResultado";
import { NADIE, type Reglas } from "./tipos";
import { summarizeOrderWindow } from "./ventana";
import { clientesPorCodigo, recortar } from "./ventas";

/** A window's sales by product. */
interface LoteProductos {
  contexto: KpiMetricContext;
  pedidos: readonly PedidoKpi[];
  /**
   * True as soon as one line exists, even one without a SKU. It tells a window without sales from
   * one whose sales can't be assigned to a product.
   */
  conLineas: boolean;
  /** Pesos by SKU; lines without one are left out. */
  importes: Sumas;
  /** As the lines name their products, for those that the catalogue has no more. */
  nombres: ReadonlyMap<string, string>;
}

/** Which products sell. Rejected and returned orders count: they were sold once. */
export const reglasProductos = {
  prod_historico_unidades: (contexto) => {
    const lote = prepararProductos(contexto);
    const lineas = deMayorAMenor(lote.importes)
      .slice(0, PRIMEROS)
      .map(([sku, importe]) => textoDePunto(recortar(nombreDe(sku, lote), 15), importe));
    return unirLineas(lineas, "Sin movimiento");
  },
  prod_best_seller: (contexto) => productoConImporte(contexto, 1, "Sin Ventas"),
  prod_worst_seller: (contexto) => productoConImporte(contexto, -1, "N/A"),
  prod_pareto_count: (contexto) => {
    const importes = deMayorAMenor(prepararProductos(contexto).importes).map(([, importe]) => importe);
    // Products whose sum is zero or negative are taken out before the count, so they neither add
    // to the total nor are counted.
    return contarPareto(importes.filter((importe) => importe > 0));
  },
  prod_cobertura: clientesPorProducto,
  prod_sin_rotacion: (contexto) => {
    const { importes } = prepararProductos(contexto);
    // `claveSku` brings the catalogue's SKU into the form of the keys in `importes`; the raw SKU
    // could miss its own sales. What is asked is whether a key exists, not how high its amount is.
    return (contexto.catalogo ?? NADIE).filter(({ activo, sku }) => activo && !importes.has(claveSku(sku)))
      .length;
  },
  // Units come from all orders that hold the product, while the two counts below take only those
  // that pass `esCompra`. With three such orders of which one doesn't pass, the units of three
  // stand beside a count of two.
  prod_best_seller_qty: (contexto) =>
    ventasDelMejor(contexto).reduce((suma, { unidades }) => suma + unidades, 0),
  prod_best_seller_inv_count: (contexto) => comprasDelMejor(contexto).length,
  prod_best_seller_cli_count: (contexto) =>
    new Set(comprasDelMejor(contexto).map(({ pedido }) => aTexto(pedido.clienteId))).size,
  prod_best_seller_top_route: mejorRutaDelMejor,
  prod_best_seller_top_client: mejorClienteDelMejor,
} satisfies Reglas;

const PRIMEROS = 50;

/** Kept with the window's orders, which all figures of products share. */
const ventasPorProducto = recordarPorLista((pedidos: readonly PedidoKpi[]) => {
  const importes: Sumas = new Map();
  const nombres = new Map<string, string>();
  let conLineas = false;
  for (const pedido of pedidos) {
    for (const { sku, amount, nombre } of leerPedido(pedido).lineas) {
      // Must come before the test for a SKU, or a window with only unassigned lines would be
      // reported as one without sales.
      conLineas = true;
      if (sku === SIN_SKU) continue;
      sumar(importes, sku, amount);
      // Later orders overwrite earlier ones, so the last name in the list's order remains.
      nombres.set(sku, nombre);
    }
  }
  return { importes, nombres, conLineas };
});

function prepararProductos(contexto: KpiMetricContext): LoteProductos {
  const { peds = NADIE, startDate = "", endDate = "" } = contexto;
  const { valid: pedidos } = summarizeOrderWindow(peds, startDate, endDate);
  // The maps that are spread in here are the remembered ones, shared by the rules: read them, but
  // don't change them.
  return { contexto, pedidos, ...ventasPorProducto(pedidos) };
}

function nombreDe(sku: string, { contexto: { catalogo = NADIE }, nombres }: LoteProductos): string {
  return nombreDeProducto(productosPorSkuPlegado(catalogo).get(sku), nombres.get(sku));
}

/** The product that sold most (1) or least (-1), with its sales. */
function productoConImporte(contexto: KpiMetricContext, sentido: 1 | -1, sinSku: string): string {
  const lote = prepararProductos(contexto);
  if (!lote.conLineas) return "Sin ventas";
  // The sign turns the order round: for 900 and 200 with -1, -200 is greater than -900, so the
  // product with 200 comes first. If there are lines but none has a SKU, `extremo` is undefined
  // and the caller's `sinSku` is shown.
  const [extremo] = [...lote.importes].sort(deMayor(([, importe]) => sentido * importe, "0"));
  return extremo ? textoDeLiderEnDosLineas(nombreDe(extremo[0], lote), formatCop(extremo[1])) : sinSku;
}

/** How many clients a product reaches, on average. */
function clientesPorProducto(contexto: KpiMetricContext): number {
  const clientes = new Map<string, Set<string>>();
  // Only purchases make a client count as reached. A product without any purchase gets no entry
  // and so doesn't lower the average.
  for (const pedido of prepararProductos(contexto).pedidos.filter(esCompra)) {
    for (const { sku } of leerPedido(pedido).lineas) {
      if (sku !== SIN_SKU) clientes.set(sku, (clientes.get(sku) ?? new Set()).add(aTexto(pedido.clienteId)));
    }
  }
  // A client who buys a product twice is in its set once. If one product reached 3 clients and
  // another 1, the average is 2.
  const alcances = [...clientes.values()].map(({ size }) => size);
  return promedioDe(alcances);
}

/**
 * One entry for each order, even where the product stands on several of its lines: their units and
 * amounts are added up, so the number of entries is a number of orders.
 */
interface VentaDelMejor {
  pedido: PedidoKpi;
  unidades: number;
  importe: number;
}

/** The orders that hold the product that sold most. */
function ventasDelMejor(contexto: KpiMetricContext): VentaDelMejor[] {
  const { pedidos, importes } = prepararProductos(contexto);
  // Undefined when no line had a SKU; the figures built on this list then come out as 0.
  const mejor = grupoMayor(importes);
  if (mejor === undefined) return [];
  return pedidos.flatMap((pedido) => {
    const lineas = leerPedido(pedido).lineas.filter(({ sku }) => sku === mejor);
    if (lineas.length === 0) return [];
    return {
      pedido,
      unidades: lineas.reduce((suma, { units }) => suma + units, 0),
      importe: lineas.reduce((suma, { amount }) => suma + amount, 0),
    };
  });
}

function comprasDelMejor(contexto: KpiMetricContext): VentaDelMejor[] {
  return ventasDelMejor(contexto).filter(({ pedido }) => esCompra(pedido));
}

function mejorRutaDelMejor(contexto: KpiMetricContext): string | number {
  if (!prepararProductos(contexto).conLineas) return "Sin ventas";
  const clientes = clientesPorCodigo(contexto.clientes ?? NADIE);
  // The route in the client's own record goes before the one written on the order, so a client who
  // changed routes brings his earlier orders along. With 300 and 200 on one route and 400 on
  // another, the first wins with 500.
  const porRuta = sumarPor(
    ventasDelMejor(contexto),
    ({ pedido: { clienteId, ruta } }) =>
      aTexto(clientes.get(aTexto(clienteId))?.ruta) || aTexto(ruta) || "Sin Ruta",
    ({ importe }) => importe,
  );
  return grupoMayor(porRuta) ?? 0;
}

function mejorClienteDelMejor(contexto: KpiMetricContext): string | number {
  const { conLineas, pedidos } = prepararProductos(contexto);
  if (!conLineas) return "Sin ventas";
  const porCliente = sumarPor(
    ventasDelMejor(contexto),
    ({ pedido }) => aTexto(pedido.clienteId),
    ({ importe }) => importe,
  );
  const mejor = grupoMayor(porCliente);
  if (mejor === undefined) return 0;
  // Searched among all valid orders of the window, not only those with the best product: the
  // client's last one in the list's order gives the name. "N/A" appears if that order bears none,
  // even if an earlier one does.
  const ultimo = pedidos.findLast(({ clienteId }) => aTexto(clienteId) === mejor);
  return aTexto(primerPresente(ultimo, ["clienteNombre"])) || "N/A";
}
