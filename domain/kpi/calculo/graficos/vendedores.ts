/*
 * Ranks the sellers of a chart's window by what their orders add up to, and turns each one into a
 * line of text with an object of details. Orders are grouped by seller id, summed and sorted
 * first; then the generator pauses before each seller, whose details are worked out only at that
 * point. Rows and facts for a closer look are passed on as functions instead of being computed
 * here. Both chart keys run the same generator.
 */
import type { Dia } from "../../../tiempo";
import { isDateInPeriod, mesDe } from "../../calendario/periodos";
import type { PedidoKpi } from "../../contexto";
import { esCompra } from "../../lectura/estados";
import { categoriaDe, productosPorSkuPlegado } from "../../lectura/lineas";
import { leerPedido } from "../../lectura/pedidoLeido";
import { cuotaDeVendedor } from "../../pago";
import { agruparPor, deMayor, grupoMayor, type Sumas, sumar, sumarPor } from "../../sumas";
import { textoDePunto, unirLineas } from "../../textoDeResultado";
import type { LoteVentas } from "../lote";
import { type EnPasos, NADIE, type Reglas } from "../tipos";
import { comprasPorCliente, comprasPorSegmento } from "./compras";
import { registerLazyDetail } from "./detallesPerezosos";
import { filasDeLineas } from "./filas";
import { buildVendorFacts } from "./hechosDeVendedor";
import { type Identidades, identidadesDe, primerasCompras } from "./identidades";
import { diaDe, pedidosDelGrafico, SIN_DATOS_CERO, vendidosEnVentana, ventanaDelGrafico } from "./lote";
import { nombreDeCliente } from "./nombres";
import { addSeriesPoint, type Serie, seriesToArray } from "./serie";

/** Who sold how much, and to whom. */
export const graficosDeVendedores = {
  chart_vendedores_ranking: rankingDeVendedores,
  chart_historico_vendedores: rankingDeVendedores,
} satisfies Reglas<LoteVentas>;

interface Ventas {
  id: string;
  nombre: string;
  valor: number;
  pedidos: readonly PedidoKpi[];
}

function* rankingDeVendedores(lote: LoteVentas): EnPasos {
  const identidades = identidadesDe(lote.contexto);
  const pedidos = vendidosEnVentana(lote);
  // Grouping goes by id, so two sellers with the same name stay apart. A seller whose amounts
  // cancel out, such as 500 and -500, is dropped, while a negative sum stays in the ranking.
  const vendedores = [...agruparPor(pedidos, (pedido) => identidades.sellerOfOrder(pedido).id)]
    .map(([id, suyos]) => ({
      id,
      nombre: nombreDe(id, suyos, identidades),
      valor: suyos.reduce((suma, pedido) => suma + leerPedido(pedido).importe, 0),
      pedidos: suyos,
    }))
    .filter(({ valor }) => valor !== 0)
    .sort(deMayor("valor", "id"));
  const lineas: string[] = [];
  for (const ventas of vendedores) {
    yield;
    lineas.push(textoDePunto(ventas.nombre, ventas.valor, detallesDe(ventas, lote, identidades)));
  }
  return unirLineas(lineas, SIN_DATOS_CERO);
}

/** Some orders know their seller only by his id: any that has his name gives it. */
function nombreDe(id: string, pedidos: readonly PedidoKpi[], { sellerOfOrder }: Identidades): string {
  const conNombre = pedidos.find((pedido) => sellerOfOrder(pedido).name !== id);
  return conNombre ? sellerOfOrder(conNombre).name : id;
}

function detallesDe(ventas: Ventas, lote: LoteVentas, identidades: Identidades): object {
  const { id, nombre, valor, pedidos } = ventas;
  const { contexto, todos } = lote;
  const { start, end } = ventanaDelGrafico(lote);
  const { achievements, adminUsers: users = NADIE } = contexto;
  // The quota as of a day, never below 0. A day after the window is pulled back to its end: where
  // the window ends on the 15th, the quota of that month is asked for the 15th, not for the
  // month's last day.
  const metaAl = (dia: Dia) =>
    Math.max(0, cuotaDeVendedor({ id, nombre }, { achievements, users, dia: dia > end ? end : dia }));
  const meses = new Set(pedidos.map((pedido) => diaDe(pedido).slice(0, 7)));
  // A quota is a month's: it says nothing of what was sold in several.
  const meta = start.slice(0, 7) === end.slice(0, 7) ? metaAl(end) : 0;
  // Taken from all orders, not from the seller's own: a client whose first purchase was with a
  // colleague before the window is not new here.
  const primeras = primerasCompras(todos);
  const compras = comprasPorCliente(pedidos, identidades);
  // Clients without a purchase are not counted as served, yet their entries still go into the
  // segments and the choice of the top client.
  const compradores = compras.filter((una) => una.pedidos > 0);
  const cuantas = pedidos.filter(esCompra).length;
  const segmentRanking = comprasPorSegmento(compras);
  // The first entry counts as the best, so comprasPorSegmento has to return the largest segment
  // first.
  const [mejorSegmento] = segmentRanking;
  const mejorCliente = grupoMayor(new Map(compras.map(({ clave, importe }) => [clave, importe])));
  return {
    vendorId: id,
    meta,
    metas: Object.fromEntries([...meses].map((mes) => [mes, metaAl(mesDe(`${mes}-01`).end)])),
    cumplimiento: meta > 0 ? Math.round((valor / meta) * 100) : 0,
    pedidos: cuantas,
    clientesAtendidos: compradores.length,
    clientesNuevos: compradores.filter(({ clave }) => isDateInPeriod(primeras.get(clave), start, end)).length,
    ...detallesDeLineas(pedidos, lote),
    topCliente: nombreDeCliente(mejorCliente, contexto),
    topSegmento: mejorSegmento?.name ?? "N/A",
    topSegmentoMonto: mejorSegmento?.amount ?? 0,
    segmentRanking,
    zona:
      grupoMayor(
        sumarPor(
          compras,
          ({ zona }) => zona,
          ({ pedidos: cuantos }) => cuantos,
        ),
      ) ?? "N/A",
    ticketPromedio: Math.round(valor / Math.max(1, cuantas)),
    lazyDetailRef: registerLazyDetail(
      ["chart_historico_vendedores", start, end, id].join("::"),
      () => pedidos.flatMap((pedido) => filasDeLineas(pedido, identidades, contexto)),
      (seleccion) =>
        buildVendorFacts(
          contexto,
          seleccion,
          pedidosDelGrafico(lote).filter((pedido) => identidades.sellerOfOrder(pedido).id === id),
        ),
    ),
  };
}

/**
 * Goes through the orders once for three results. The top category is the one with the most order
 * lines, whatever their amount: 3 lines in one category lose to 2 + 2 lines of two products in
 * another.
 */
function detallesDeLineas(pedidos: readonly PedidoKpi[], { contexto }: LoteVentas) {
  const productos = productosPorSkuPlegado(contexto.catalogo ?? NADIE);
  const lineasPorSku: Sumas = new Map();
  const serie: Serie = new Map();
  const mayorLinea: Sumas = new Map();
  for (const pedido of pedidos) {
    const { dia, importe, lineas, unidades } = leerPedido(pedido);
    addSeriesPoint(serie, dia, importe, unidades);
    for (const { sku, amount, nombre } of lineas) {
      sumar(lineasPorSku, sku, 1);
      // Keeps the biggest single line of a product, not its sum: one line of 150 beats two of 100.
      // The first line starts from its own amount, so a negative one is not lifted to 0.
      mayorLinea.set(nombre, Math.max(amount, mayorLinea.get(nombre) ?? amount));
    }
  }
  const porCategoria = sumarPor(
    lineasPorSku,
    ([sku]) => categoriaDe(productos.get(sku), "General"),
    ([, lineas]) => lineas,
  );
  const topProducto = grupoMayor(mayorLinea) ?? "N/A";
  return { topCategoria: grupoMayor(porCategoria) ?? "N/A", topProducto, seriesByDate: seriesToArray(serie) };
}
