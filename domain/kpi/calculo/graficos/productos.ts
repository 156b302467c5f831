/*
 * Builds the charts of best-selling products, one over the chart's window and one over the current
 * month. For the first, `lineasPorProducto` groups the lines of the sold orders by SKU,
 * `resumirProducto` totals one product at a time, and `productosMasVendidos` writes the points and
 * sorts them by value. Totals count only the days of the window, while each product's series holds
 * all days. The work pauses at intervals through `yield`, so a caller can do other things in
 * between. `productosDelMes` goes its own way: it ignores the window and ranks by units.
 */
import { aTexto, plegar, primerPresente, primerTexto } from "../../../texto";
import type { Dia } from "../../../tiempo";
import { abreviaturaDeMes, isDateInPeriod, mesDe } from "../../calendario/periodos";
import type { PedidoKpi } from "../../contexto";
import { esCompra } from "../../lectura/estados";
import {
  categoriaDe,
  nombreDeProducto,
  presentacionConocida,
  productosPorSkuPlegado,
} from "../../lectura/lineas";
import { type LineaLeida, leerPedido } from "../../lectura/pedidoLeido";
import { parseAmountText } from "../../numeros";
import { deMayor, grupoMayor, type Sumas, sumar } from "../../sumas";
import { textoDePunto, unirLineas } from "../../textoDeResultado";
import type { LoteVentas } from "../lote";
import { type EnPasos, NADIE, type Reglas } from "../tipos";
import { comprasPorCliente } from "./compras";
import { registerLazyDetail } from "./detallesPerezosos";
import { filasDeLineas } from "./filas";
import { claveDeCliente, type Identidades, identidadesDe } from "./identidades";
import { pedidosDelGrafico, SIN_DATOS_CERO, vendidos, ventanaDelGrafico } from "./lote";
import { nombreDeCliente } from "./nombres";
import { addSeriesPoint, type Serie, seriesToArray } from "./serie";

/** What sells. Returned goods take back what they had brought. */
export const graficosDeProductos = {
  chart_productos_top: productosMasVendidos,
  chart_historico_productos: productosMasVendidos,
  chart_productos_top_mes: productosDelMes,
} satisfies Reglas<LoteVentas>;

/** What an order tells of each of its lines. */
interface Venta {
  /**
   * May be empty when the order has no readable day; the series then skips it.
   */
  dia: Dia;
  mes: string;
  /**
   * Settled once per order, so the lines needn't compare dates again.
   */
  enVentana: boolean;
  vendedor: string;
  cliente: string;
  esCompra: boolean;
}

/** A product's lines, each with its sale in the same place: there are too many of them for a record each. */
interface LineasDeProducto {
  lineas: LineaLeida[];
  ventas: Venta[];
}

/**
 * These two sizes set only how often the work pauses; the result is the same with others.
 */
const PEDIDOS_POR_PASO = 2000;
const PRODUCTOS_POR_PASO = 50;

function* lineasPorProducto(
  pedidos: readonly PedidoKpi[],
  lote: LoteVentas,
  { sellerOfOrder }: Identidades,
): Generator<void, Map<string, LineasDeProducto>> {
  const { start, end } = ventanaDelGrafico(lote);
  const productos = new Map<string, LineasDeProducto>();
  for (const [posicion, pedido] of pedidos.entries()) {
    // Position 0 also matches, so the first pause comes before any order is read, and the next at
    // 2000 and 4000.
    if (posicion % PEDIDOS_POR_PASO === 0) yield;
    const { dia, lineas } = leerPedido(pedido);
    // All lines of an order share this one object. `resumirProducto` counts orders by its
    // identity, so a copy per line would count an order with two lines of a product twice.
    const venta = {
      dia,
      mes: abreviaturaDeMes(dia),
      enVentana: isDateInPeriod(dia, start, end),
      vendedor: sellerOfOrder(pedido).name,
      cliente: claveDeCliente(pedido),
      esCompra: esCompra(pedido),
    };
    for (const linea of lineas) {
      let producto = productos.get(linea.sku);
      if (!producto) {
        producto = { lineas: [], ventas: [] };
        productos.set(linea.sku, producto);
      }
      // The two lists must grow together, since a line finds its sale by position alone.
      producto.lineas.push(linea);
      producto.ventas.push(venta);
    }
  }
  return productos;
}

type VentasDeProducto = ReturnType<typeof resumirProducto>;

/** One product after another: its few groups stay at hand, which those of all products don't. */
function resumirProducto({ lineas, ventas }: LineasDeProducto) {
  /** Of all days, because the chart's reader may choose others. */
  const serie: Serie = new Map();
  const porVendedor: Sumas = new Map();
  const porCliente: Sumas = new Map();
  const porMes: Sumas = new Map();
  // A set of sales, not of lines: an order that has the product on three lines is one purchase.
  const compras = new Set<Venta>();
  let valor = 0;
  let unidades = 0;
  lineas.forEach(({ amount, units }, posicion) => {
    const venta = ventas[posicion];
    if (!venta) return;
    // Must stay above the window check, or the series would lose the days outside the window.
    addSeriesPoint(serie, venta.dia, amount, units);
    if (!venta.enVentana) return;
    valor += amount;
    unidades += units;
    if (venta.esCompra) compras.add(venta);
    sumar(porVendedor, venta.vendedor, amount);
    sumar(porCliente, venta.cliente, amount);
    sumar(porMes, venta.mes, amount);
  });
  // Three purchases by two clients give 3 in `pedidos` and 2 here.
  const compradores = new Set([...compras].map(({ cliente }) => cliente)).size;
  return { serie, porVendedor, porCliente, porMes, pedidos: compras.size, compradores, valor, unidades };
}

function* productosMasVendidos(lote: LoteVentas): EnPasos {
  const { contexto } = lote;
  const { start, end } = ventanaDelGrafico(lote);
  const identidades = identidadesDe(contexto);
  const catalogo = productosPorSkuPlegado(contexto.catalogo ?? NADIE);
  const pedidos = vendidos(pedidosDelGrafico(lote));
  // `yield*` hands the inner pauses on to the caller and then gives back the finished map.
  const productos = yield* lineasPorProducto(pedidos, lote, identidades);
  const zonas = new Map(comprasPorCliente(pedidos, identidades).map(({ clave, zona }) => [clave, zona]));
  // Covers each product in the sold orders of any day, including those later left out for having
  // no value in the window. An unknown category is the empty text, removed below so that it isn't
  // counted.
  const categorias = new Set([...productos.keys()].map((sku) => categoriaDe(catalogo.get(sku), "")));
  categorias.delete("");
  const detallar = (sku: string, primera: LineaLeida | undefined, ventas: VentasDeProducto): string => {
    const producto = catalogo.get(sku);
    const categoria = categoriaDe(producto, "Sin categoría");
    const porZona: Sumas = new Map();
    // Amounts reach a zone through the client, so all that a client bought of the product goes to
    // his one zone; clients without a known zone gather under "N/A".
    for (const [clave, importe] of ventas.porCliente) sumar(porZona, zonas.get(clave) ?? "N/A", importe);
    const zona = elegir(porZona);
    const nombre = nombreDeProducto(producto, primera?.nombre || sku);
    // The detail reference carries the window and the SKU, so the same product in another window
    // gets a reference of its own.
    return textoDePunto(nombre, ventas.valor, {
      sku,
      categoria,
      topCategoria: categoria,
      presentacion: primerTexto(producto, ["presentacion", "unidad"]) || "Estándar",
      unidades: ventas.unidades,
      unidadesVendidas: ventas.unidades,
      stock: parseAmountText(primerPresente(producto, ["stock", "stock_disponible"])),
      totalHistoricoProductos: productos.size,
      totalHistoricoCategorias: categorias.size,
      topVendedor: elegir(ventas.porVendedor),
      topCliente: nombreDeCliente(elegir(ventas.porCliente), contexto),
      topZona: zona,
      zona,
      topMes: elegir(ventas.porMes),
      pedidos: ventas.pedidos,
      clientesAtendidos: ventas.compradores,
      seriesByDate: seriesToArray(ventas.serie),
      lazyDetailRef: registerLazyDetail(["chart_historico_productos", start, end, sku].join("::"), () =>
        pedidos.flatMap((pedido) => filasDeLineas(pedido, identidades, contexto, sku)),
      ),
    });
  };

  // The value and SKU are kept beside the text because the sort needs them and the finished text
  // no longer offers them.
  const puntos: { sku: string; valor: number; texto: string }[] = [];
  let hechos = 0;
  for (const [sku, suyas] of productos) {
    if (hechos++ % PRODUCTOS_POR_PASO === 0) yield;
    const ventas = resumirProducto(suyas);
    // A product is left out when its window nets to zero, whether nothing was sold or returns
    // cancelled it all. Negative values stay. The check comes before `detallar`, so no text is
    // made for products that are dropped.
    if (ventas.valor !== 0)
      puntos.push({ sku, valor: ventas.valor, texto: detallar(sku, suyas.lineas[0], ventas) });
  }
  puntos.sort(deMayor("valor", "sku"));
  return unirLineas(
    puntos.map(({ texto }) => texto),
    SIN_DATOS_CERO,
  );
}

function elegir(sumas: Sumas): string {
  // Without any group there is no winner, and the charts show "N/A".
  return grupoMayor(sumas) ?? "N/A";
}

/** A product's name with how it is packed, unless the name says so. */
export function productLabelWithPresentation(nombre: unknown, presentacion: unknown): string {
  const texto = aTexto(nombre).trim() || "Sin nombre";
  const empaque = aTexto(presentacion).trim();
  const plegado = plegar(empaque);
  // Both sides are compared folded. "Arroz" with "Bolsa" becomes "Arroz - Bolsa", but "Arroz bolsa
  // 500 g" stays as it is, and so does a name whose packing is empty or the standard one.
  if (plegado === "" || plegado === "estandar" || plegar(texto).includes(plegado)) return texto;
  return `${texto} - ${empaque}`;
}

/**
 * Decides between products with equal units: the greater amount first, then the SKU.
 */
const porImporte = deMayor<{ sku: string; importe: number }>("importe", "sku");

/** This month's ten products with most units. */
function productosDelMes(lote: LoteVentas): string {
  const { contexto } = lote;
  // The month comes from `hoy`, so the window chosen for the chart has no effect here.
  const { start, end } = mesDe(contexto.hoy);
  const catalogo = productosPorSkuPlegado(contexto.catalogo ?? NADIE);
  const ventas = new Map<
    string,
    { sku: string; nombre: string; presentacion: string; unidades: number; importe: number }
  >();
  for (const pedido of vendidos(pedidosDelGrafico(lote))) {
    if (!isDateInPeriod(pedido.fecha, start, end)) continue;
    for (const { sku: leido, units, amount, linea } of leerPedido(pedido).lineas) {
      const producto = catalogo.get(leido);
      const escrito = primerTexto(linea, ["descripcion", "nombre"]);
      // When the line itself has no SKU, the one given by `leerPedido` is not used for grouping,
      // and the name takes its place.
      const sku = aTexto(linea.sku).trim() === "" ? "" : leido;
      const nombre = nombreDeProducto(producto, escrito) || sku || "Sin nombre";
      // Names are put in capitals for the key only, so "Pan" and "PAN" without a SKU add up as one
      // product under the name met first.
      const clave = sku || nombre.toUpperCase();
      const suyas = ventas.get(clave) ?? {
        sku: sku || nombre,
        nombre,
        presentacion: "Estandar",
        unidades: 0,
        importe: 0,
      };
      suyas.unidades += units;
      suyas.importe += amount;
      // While the packing is still the default, each further line may supply one. Once found, it
      // is not overwritten.
      if (suyas.presentacion === "Estandar") {
        suyas.presentacion =
          primerTexto(producto, ["presentacion", "unidad"]) ||
          presentacionConocida(linea, producto) ||
          "Estandar";
      }
      ventas.set(clave, suyas);
    }
  }
  // Products whose returns match or exceed their sales are removed before the cut to ten, so they
  // take no place. At 40 units each, one that brought 300 goes before one that brought 200.
  const lineas = [...ventas.values()]
    .filter(({ unidades }) => unidades > 0)
    .sort((a, b) => b.unidades - a.unidades || porImporte(a, b))
    .slice(0, 10)
    .map(({ sku, nombre, presentacion, unidades, importe }) => {
      // Rounded only after adding and sorting, so cents still count in the sum and in the order of
      // ties.
      const redondeado = Math.round(importe);
      return textoDePunto(nombre, redondeado, {
        sku,
        unidades,
        ventas: redondeado,
        numericValue: redondeado,
        presentacion,
      });
    });
  return unirLineas(lineas, SIN_DATOS_CERO);
}
