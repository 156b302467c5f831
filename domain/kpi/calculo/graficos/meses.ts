/*
 * Builds the chart of sales by month, in a general form and in one for a single client. Both take
 * the sold orders of the chart's window, split them with `porMes` and write one text point per
 * month, oldest first. The general form is a generator that pauses before each month, takes its
 * totals from `resumirMes` and compares purchases with the visits of the same month. The client
 * form runs in one go and lists the products bought. Detail rows are registered as functions, so
 * they need not be built along with the chart.
 */
import { aTexto, primerPresente, primerTexto } from "../../../texto";
import { mesCorto, summaryMonthLabel, toDateKey } from "../../calendario/periodos";
import type { PedidoKpi } from "../../contexto";
import { esCompra } from "../../lectura/estados";
import { costoDeProducto, presentacionConocida, productosPorSkuPlegado } from "../../lectura/lineas";
import { leerPedido } from "../../lectura/pedidoLeido";
import { parseAmountText } from "../../numeros";
import { agruparPor, deMayor, grupoMayor, type Sumas, sumar, sumarPor } from "../../sumas";
import { textoDePunto, unirLineas } from "../../textoDeResultado";
import { esDeUnAmbito, type LoteVentas } from "../lote";
import { type EnPasos, NADIE, type Reglas } from "../tipos";
import { registerLazyDetail } from "./detallesPerezosos";
import { filasDeLineas } from "./filas";
import { claveDeCliente, type Identidades, identidadesDe } from "./identidades";
import { diaDe, SIN_DATOS_CERO, vendidosEnVentana } from "./lote";
import { nombreDeCliente } from "./nombres";
import { productLabelWithPresentation } from "./productos";
import { addSeriesPoint, type Serie, seriesToArray } from "./serie";

/** Sales by month. */
export const graficosDeMeses = {
  // An id made only of blanks counts as none and leads to the general chart.
  chart_historico_ventas: (lote) =>
    lote.contexto.forcedContextId?.trim() ? mesesDeCliente(lote) : mesesDeVentas(lote),
} satisfies Reglas<LoteVentas>;

function porMes(pedidos: readonly PedidoKpi[]): [string, PedidoKpi[]][] {
  // The first seven characters of a day key are its year and month, so sorting them as text also
  // keeps different years in order.
  const meses = agruparPor(pedidos, (pedido) => diaDe(pedido).slice(0, 7));
  // Orders without a day fall under the empty key and are left out of the chart.
  meses.delete("");
  return [...meses].sort(([a], [b]) => (a < b ? -1 : 1));
}

/**
 * The order follows `getUTCDay`, where 0 is Sunday.
 */
const DIAS = ["Dom", "Lun", "Mar", "Mié", "Jue", "Vie", "Sáb"];

function diaDeSemana(dia: string): string {
  // The day is both built and read in UTC, so the machine's time zone can't move it to the day
  // before. An unreadable day gives NaN, finds no name and ends as "N/A".
  return DIAS[new Date(`${dia}T00:00:00Z`).getUTCDay()] ?? "N/A";
}

function* mesesDeVentas(lote: LoteVentas): EnPasos {
  const { contexto } = lote;
  const identidades = identidadesDe(contexto);
  const visitas = visitasPorMes(lote);
  const lineas: string[] = [];
  for (const [mes, pedidos] of porMes(vendidosEnVentana(lote))) {
    yield;
    // `valor` is taken out because it is the point's own value; the rest goes into its details.
    const { valor, ...ventas } = resumirMes(pedidos, lote, identidades);
    // The month's value sums all sold orders, but only those that `esCompra` accepts are counted
    // as orders.
    const compras = pedidos.filter(esCompra).length;
    // A purchase may come without a recorded visit, so contacts are at least as many as purchases
    // and the rate can't pass 100%. With 40 visits and 10 purchases it is 25% (10/40); with 8
    // visits and 10 purchases, 100% (10/10).
    const contactos = Math.max(visitas.get(mes) ?? 0, compras);
    const punto = textoDePunto(mesCorto(mes), valor, {
      totalPedidos: compras,
      strikeRate: `${contactos > 0 ? Math.round((compras / contactos) * 100) : 0}% (${compras}/${contactos})`,
      cicloComercial: 0,
      topZona: "N/A",
      ...ventas,
      lazyDetailRef: registerLazyDetail(`chart_historico_ventas::${mes}`, () =>
        pedidos.flatMap((pedido) => filasDeLineas(pedido, identidades, contexto)),
      ),
    });
    lineas.push(punto);
  }
  return unirLineas(lineas, SIN_DATOS_CERO);
}

/** From this margin on a product is one that the company lives on; below it brings people in. */
const MARGEN_RENTABLE = 0.3;

interface ProductoDelMes {
  nombre: string;
  /**
   * Looked up once, at the product's first line of the month. Zero or less is treated as an
   * unknown cost.
   */
  costo: number;
  importe: number;
}

/** In one pass: a company's year is a long list. */
function resumirMes(pedidos: readonly PedidoKpi[], lote: LoteVentas, { sellerOfOrder }: Identidades) {
  const { contexto } = lote;
  const catalogo = productosPorSkuPlegado(contexto.catalogo ?? NADIE);
  const productos = new Map<string, ProductoDelMes>();
  // Counted by day first and folded into weekdays at the end, so the weekday is worked out once
  // per day and not once per order.
  const pedidosPorDia: Sumas = new Map();
  const porCliente: Sumas = new Map();
  const porVendedor: Sumas = new Map();
  const serie: Serie = new Map();
  let valor = 0;
  let lineasRentables = 0;
  let lineasContadas = 0;
  for (const pedido of pedidos) {
    const { dia, importe, lineas, unidades } = leerPedido(pedido);
    valor += importe;
    addSeriesPoint(serie, dia, importe, unidades);
    if (esCompra(pedido)) sumar(pedidosPorDia, dia, 1);
    sumar(porCliente, claveDeCliente(pedido), importe);
    sumar(porVendedor, sellerOfOrder(pedido).name, importe);
    lineasContadas += lineas.length;
    for (const { sku, amount, precio, nombre } of lineas) {
      let producto = productos.get(sku);
      if (!producto) {
        producto = { nombre, costo: costoDeProducto(catalogo.get(sku)), importe: 0 };
        productos.set(sku, producto);
      }
      producto.importe += amount;
      // The margin is a share of the price, not of the cost: price 100 and cost 70 give 0.3, which
      // just reaches the limit, while cost 80 gives 0.2. Without a known cost or a positive price
      // it is 0, so the line counts as "Tráfico".
      const margen = producto.costo > 0 && precio > 0 ? (precio - producto.costo) / precio : 0;
      if (margen >= MARGEN_RENTABLE) lineasRentables++;
    }
  }
  // The share is of lines, not of money: 7 of 9 lines give 78%, and the other part is 100 - 78 =
  // 22, so the two always add up to 100 after rounding. With no lines this is NaN, which is why
  // the text below checks `lineasContadas` first.
  const rentables = Math.round((lineasRentables / lineasContadas) * 100);
  // Products are kept by SKU but ranked here by name, so several SKUs with one name compete as
  // one.
  const porProducto = sumarPor(
    productos.values(),
    ({ nombre }) => nombre,
    ({ importe }) => importe,
  );
  const porDiaDeSemana = sumarPor(
    pedidosPorDia,
    ([dia]) => diaDeSemana(dia),
    ([, cuantos]) => cuantos,
  );
  return {
    valor,
    mixProductos:
      lineasContadas === 0 ? "Sin datos" : `${rentables}% Rentables / ${100 - rentables}% Tráfico`,
    productosComprados: productos.size,
    productosVendidos: productos.size,
    diaMayorVenta: grupoMayor(porDiaDeSemana) ?? "N/A",
    topCliente: nombreDeCliente(grupoMayor(porCliente), contexto),
    topVendedor: grupoMayor(porVendedor) ?? "N/A",
    topProducto: grupoMayor(porProducto) ?? "N/A",
    seriesByDate: seriesToArray(serie),
  };
}

/** In a chart of one seller or client only visits to a client count. */
function visitasPorMes(lote: LoteVentas): Sumas {
  const visitas = lote.contexto.visits ?? NADIE;
  // Visits without a client code are dropped only in a chart of one scope; the general chart
  // counts them too.
  const contadas = esDeUnAmbito(lote) ? visitas.filter(({ clienteCodigo }) => clienteCodigo) : visitas;
  return sumarPor(
    contadas,
    ({ fecha, createdAt }) => toDateKey(fecha || createdAt).slice(0, 7),
    () => 1,
  );
}

interface ProductoComprado {
  name: string;
  sku: string;
  amount: number;
  units: number;
  presentacion: string;
}

/** One client's months, with the invoices and products of each. */
function mesesDeCliente(lote: LoteVentas): string {
  const { contexto } = lote;
  const cliente = contexto.clientData;
  const clientId = contexto.forcedContextId?.trim() ?? "";
  const nombre = primerTexto(cliente, ["nombre_negocio", "nombre"]) || "Cliente";
  const identidades = identidadesDe(contexto);
  const lineas = porMes(vendidosEnVentana(lote)).map(([mes, pedidos]) => {
    const serie: Serie = new Map();
    let total = 0;
    for (const pedido of pedidos) {
      // The total keeps its decimals. It is rounded only for the point's value, while
      // `numericValue` and the average use it as it is.
      total += parseAmountText(pedido.total);
      addSeriesPoint(serie, diaDe(pedido), parseAmountText(pedido.total));
    }
    const compras = pedidos.filter(esCompra).length;
    const productos = productosComprados(pedidos, lote);
    // The list comes sorted by amount, so its first product is the month's top one; a month
    // without lines has none.
    const [mejor] = productos;
    // There is one client, so `clientesAtendidos` is 1 if he bought and 0 if not. The average
    // divides by at least 1, which keeps a month with no purchases from dividing by zero.
    return textoDePunto(summaryMonthLabel(mes), Math.round(total), {
      lazyDetailRef: registerLazyDetail(`chart_historico_ventas:client:${clientId}:${mes}`, () =>
        pedidos.flatMap((pedido) =>
          filasDeLineas(pedido, identidades, contexto).map((fila) => ({
            ...fila,
            clientName: nombre,
            clientId: fila.clientId || clientId,
            zone: contexto.clientLocation || fila.zone,
          })),
        ),
      ),
      numericValue: total,
      pedidos: compras,
      clientesAtendidos: Math.min(1, compras),
      ticketPromedio: total / Math.max(1, compras),
      topCliente: nombre,
      topProducto: mejor ? productLabelWithPresentation(mejor.name, mejor.presentacion) : "N/A",
      topProductoPresentacion: mejor?.presentacion ?? "",
      productosDetalle: productos,
      topVendedor: "N/A",
      zona: contexto.clientLocation || "N/A",
      unidades: productos.reduce((suma, { units }) => suma + units, 0),
      productosVendidos: productos.length,
      seriesByDate: seriesToArray(serie),
    });
  });
  return unirLineas(lineas, SIN_DATOS_CERO);
}

/** One product in two packings is two. */
function productosComprados(pedidos: readonly PedidoKpi[], { contexto }: LoteVentas): ProductoComprado[] {
  const catalogo = productosPorSkuPlegado(contexto.catalogo ?? NADIE);
  const productos = new Map<string, ProductoComprado>();
  for (const { sku: leido, amount, units, linea } of pedidos.flatMap((pedido) => leerPedido(pedido).lineas)) {
    const producto = catalogo.get(leido);
    // The SKU is shown as written on the line; the form read by `leerPedido` serves only to find
    // the product in the catalogue.
    const sku = aTexto(linea.sku).trim();
    // The line's own text goes before the catalogue's name, so the client's list shows what his
    // invoice said.
    const name =
      primerTexto(linea, ["descripcion", "nombre"]) ||
      aTexto(primerPresente(producto, ["nombre"])).trim() ||
      sku ||
      "Producto";
    const presentacion = presentacionConocida(linea, producto);
    // A line without a SKU is known by its name. "A1" packed as "caja" and as "unidad" makes two
    // keys, while "A1" and "a1" in one packing make the same key.
    const clave = `${sku || name}|${presentacion}`.toLowerCase();
    // The name and SKU of the first line stay; later lines add only amounts and units.
    const suyo = productos.get(clave) ?? { name, sku, amount: 0, units: 0, presentacion };
    suyo.amount += amount;
    suyo.units += units;
    productos.set(clave, suyo);
  }
  // On equal amounts the SKU, or the name where there is none, decides the order.
  return [...productos.values()].sort(deMayor("amount", ({ sku, name }) => sku || name));
}
