/*
 * Builds a chart with a point for each month and another with one for each segment, both from the
 * sold orders in the chart's window. They are generators that yield between groups, so that
 * whoever runs them can pause, and they return the finished text at the end. Clients are counted
 * by distinct key among the purchases, while amounts take in every sold order of the group. Who is
 * new is judged by first purchases from the whole list of orders, not just those in the window.
 * Each point also registers a callback that makes the rows of its detail.
 */
import { aTexto, primerTexto } from "../../../texto";
import { GLOBAL_START, mesCorto } from "../../calendario/periodos";
import type { PedidoKpi } from "../../contexto";
import { SIN_CLIENTE } from "../../lectura/clientes";
import { esCompra } from "../../lectura/estados";
import { parseAmountText } from "../../numeros";
import { agruparPor, deMayor, grupoMayor, sumarPor } from "../../sumas";
import { textoDePunto, unirLineas } from "../../textoDeResultado";
import { esDeUnAmbito, type LoteVentas } from "../lote";
import { clientesPorIdOCodigo } from "../operaciones";
import { type EnPasos, NADIE, type Reglas } from "../tipos";
import { comprasPorCliente, comprasPorSegmento } from "./compras";
import { registerLazyDetail } from "./detallesPerezosos";
import { filaDePedido } from "./filas";
import { claveDeCliente, type Identidades, identidadesDe, importeDe, primerasCompras } from "./identidades";
import { diaDe, SIN_DATOS_CERO, vendidosEnVentana, ventanaDelGrafico } from "./lote";
import { addSeriesPoint, type Serie, seriesToArray } from "./serie";

/** How many clients buy, who is new, and what kind of clients they are. */
export const graficosDeClientes = {
  chart_historico_clientes: clientesActivos,
  chart_clientes_activos: clientesActivos,
  chart_segmentos: segmentos,
  chart_clientes_segmentos: segmentos,
} satisfies Reglas<LoteVentas>;

/**
 * The month's sales and their daily series read the total this way; the segments use importeDe
 * instead.
 */
function importe({ total }: PedidoKpi): number {
  return parseAmountText(total);
}

/** The first purchases of those whom the chart is about. */
function primerasDe(lote: LoteVentas): ReadonlyMap<string, string> {
  // For a single scope only its own orders count, so a client who bought elsewhere before is still
  // new to it.
  return primerasCompras(esDeUnAmbito(lote) ? lote.propios : lote.todos);
}

function* clientesActivos(lote: LoteVentas): EnPasos {
  const identidades = identidadesDe(lote.contexto);
  const primeras = primerasDe(lote);
  const enSuVentana = vendidosEnVentana(lote);
  const meses = agruparPor(enSuVentana, (pedido) => diaDe(pedido).slice(0, 7));
  // Orders without a day have gathered under the empty key, which is no month.
  meses.delete("");
  let anterior: { mes: string; clientes: ReadonlySet<string> } | null = null;
  const lineas: string[] = [];
  // The months must run from the oldest, as each is compared with the one before it in this list.
  // That is the last month with sold orders, not always the calendar's: with none in February,
  // March is compared with January.
  for (const [mes, pedidos] of [...meses].sort(([a], [b]) => (a < b ? -1 : 1))) {
    yield;
    const clientes = new Set(pedidos.filter(esCompra).map(claveDeCliente));
    // Purchases without a known client share this key and would count as one client more.
    clientes.delete(SIN_CLIENTE);
    const detalles = {
      ...contarClientes(mes, clientes, anterior, primeras),
      ...detallesDeMes(pedidos, lote, identidades),
      lazyDetailRef: registerLazyDetail(`chart_historico_clientes::${mes}`, () =>
        pedidos.map((pedido) => filaDePedido(pedido, identidades)),
      ),
    };
    lineas.push(textoDePunto(mesCorto(mes), clientes.size, detalles));
    // This must follow contarClientes, which still needs the former month.
    anterior = { mes, clientes };
  }
  return unirLineas(lineas, SIN_DATOS_CERO);
}

function contarClientes(
  mes: string,
  clientes: ReadonlySet<string>,
  anterior: { mes: string; clientes: ReadonlySet<string> } | null,
  primeras: ReadonlyMap<string, string>,
) {
  const claves = [...clientes];
  const retenidos = anterior ? claves.filter((clave) => anterior.clientes.has(clave)).length : 0;
  // Won back are those who skipped the former month but first bought before it. A day is compared
  // with a month here: "2026-01-20" comes before "2026-03", but "2026-03-05" does not, since a
  // longer text follows its own beginning. A client without a first purchase falls back to the
  // present month and is not counted.
  const recuperados = anterior
    ? claves.filter((clave) => !anterior.clientes.has(clave) && (primeras.get(clave) ?? mes) < anterior.mes)
    : [];
  // If 15 of the former month's 20 clients buy again, retention is "75%". Without a former month,
  // or with no clients in it, it is "0%", which also avoids a division by zero.
  return {
    clientesActivos: clientes.size,
    clientesAtendidos: clientes.size,
    numericValue: clientes.size,
    clientesNuevos: claves.filter((clave) => primeras.get(clave)?.startsWith(mes)).length,
    clientesRecuperados: recuperados.length,
    tasaRetencion: `${anterior?.clientes.size ? Math.round((retenidos / anterior.clientes.size) * 100) : 0}%`,
  };
}

function detallesDeMes(pedidos: readonly PedidoKpi[], lote: LoteVentas, identidades: Identidades) {
  const clientes = clientesPorIdOCodigo(lote.contexto.clientes ?? NADIE);
  const nombreDe = (clave: string) => primerTexto(clientes.get(clave), ["nombre", "name"]);
  const compras = comprasPorCliente(pedidos, identidades).sort(deMayor("importe", "clave"));
  const zona =
    grupoMayor(
      sumarPor(
        compras,
        (una) => una.zona,
        (una) => una.importe,
      ),
    ) ?? "N/A";
  const ventas: Serie = new Map();
  // Every sold order enters this series, while seriesByDate below takes only purchases and counts
  // clients instead of money.
  for (const pedido of pedidos) addSeriesPoint(ventas, diaDe(pedido), importe(pedido));
  const segmentRanking = comprasPorSegmento(compras);
  const [mejorSegmento] = segmentRanking;
  // The list is sorted by amount, so its two ends are the top and the bottom client. With one
  // client both are the same, and with none both read "N/A".
  const [mayor] = compras;
  const menor = compras.at(-1);
  return {
    clienteTop: mayor ? nombreDe(mayor.clave) || mayor.clave : "N/A",
    clienteBajo: menor ? nombreDe(menor.clave) || menor.clave : "N/A",
    topSegmento: mejorSegmento?.name ?? "N/A",
    topSegmentoMonto: mejorSegmento?.amount ?? 0,
    segmentRanking,
    zona,
    topZona: zona,
    ventasPeriodo: sumarImportes(pedidos),
    pedidos: pedidos.filter(esCompra).length,
    seriesByDate: [...agruparPor(pedidos.filter(esCompra), diaDe)]
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .map(([date, suyos]) => {
        // A client who orders twice in a day counts once for that day, but again on another day,
        // so the days can add up to more than the month's active clients.
        const conocidas = [...new Set(suyos.map(claveDeCliente))].filter((clave) => clave !== SIN_CLIENTE);
        // A client on record without a name is shown as "Cliente", and one not on record by the
        // id.
        return {
          date,
          amount: conocidas.length,
          clientIds: conocidas,
          clients: conocidas.map((id) => ({ id, name: clientes.has(id) ? nombreDe(id) || "Cliente" : id })),
        };
      }),
    salesSeriesByDate: seriesToArray(ventas),
  };
}

function sumarImportes(pedidos: readonly PedidoKpi[]): number {
  return pedidos.reduce((suma, pedido) => suma + importe(pedido), 0);
}

function* segmentos(lote: LoteVentas): EnPasos {
  // Both dates also go into the key of the detail, which keeps the rows of different windows
  // apart.
  const { start, end } = ventanaDelGrafico(lote);
  const identidades = identidadesDe(lote.contexto);
  const primeras = primerasDe(lote);
  const grupos: {
    name: string;
    pedidos: PedidoKpi[];
    compras: number;
    amount: number;
    clientes: string[];
    topZona: string;
  }[] = [];
  const enSuVentana = vendidosEnVentana(lote);
  yield;
  for (const [name, pedidos] of agruparPor(enSuVentana, identidades.segmentOfOrder)) {
    yield;
    const amount = pedidos.reduce((suma, pedido) => suma + importeDe(pedido), 0);
    const compras = pedidos.filter(esCompra);
    const clientes = [...new Set(compras.map(claveDeCliente))];
    const topZona = grupoMayor(sumarPor(pedidos, identidades.zoneOfOrder, importeDe)) ?? "N/A";
    // A segment whose amounts cancel out to exactly 0 gets no point; one below zero does.
    if (amount !== 0) grupos.push({ name, pedidos, compras: compras.length, amount, clientes, topZona });
  }
  grupos.sort(deMayor("amount", "name"));
  // One ranking is shared by all points, so it is made after the sort and before the lines that
  // carry it.
  const segmentRanking = grupos.map(({ name, amount, clientes, compras, topZona }) => ({
    name,
    amount,
    clients: clientes.length,
    orders: compras,
    topZona,
  }));
  const lineas = grupos.map(({ name, pedidos, compras, amount, clientes, topZona }) => {
    const serie: Serie = new Map();
    for (const pedido of pedidos) addSeriesPoint(serie, diaDe(pedido), importeDe(pedido));
    // With a start of 2026-03-01, a first purchase on 2026-03-05 makes a client new and one on
    // 2026-02-20 does not. A window without a real start would make everybody new, so there nobody
    // is.
    const esNuevo = (clave: string) => start !== GLOBAL_START && aTexto(primeras.get(clave)) >= start;
    return textoDePunto(name, amount, {
      clientesActivos: clientes.length,
      clientesAtendidos: clientes.length,
      clientesNuevos: clientes.filter(esNuevo).length,
      clientesRecuperados: 0,
      tasaRetencion: "0%",
      topSegmento: name,
      topSegmentoMonto: amount,
      segmentRanking,
      zona: topZona,
      topZona,
      numericValue: amount,
      pedidos: compras,
      seriesByDate: seriesToArray(serie),
      lazyDetailRef: registerLazyDetail(["chart_segmentos", start, end, name].join("::"), () =>
        pedidos.map((pedido) => filaDePedido(pedido, identidades)),
      ),
    });
  });
  return unirLineas(lineas, SIN_DATOS_CERO);
}
