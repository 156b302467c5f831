/*
 * Turns stored summaries of months, days, clients, sellers, segments and routes into the text that
 * charts are drawn from. A rule takes the question and the summaries, loads what it needs, writes
 * a line per point with `textoDePunto` and joins the lines with `unirLineas`. The three month
 * charts share one loader that pairs months with their days; the client rankings and the purchase
 * frequency share one reader of buyers. Where a scope has no such chart the answer is null, which
 * is not the same as a chart without data.
 */
import type { Dia } from "../../tiempo";
import { GLOBAL_START, summaryMonthLabel } from "../calendario/periodos";
import { FREQUENCY_BUCKETS } from "../detalle/hechosDePedidos";
import { agruparPor, deMayor } from "../sumas";
import { textoDePunto, unirLineas } from "../textoDeResultado";
import { activeClientsByDate, clientNameMap } from "./clientesDeResumenes";
import { type ConsultasDeResumenes, dimensionIdentity } from "./consultas";
import type { Pregunta, ReglasPublicadas, ValorPublicado } from "./peticion";
import type { KpiDimensionSummary, KpiSummary, TipoDeDimension } from "./registros";

/** Charts of the published figures. Each point carries its days, so that its reader can choose another period. */
export const GRAFICOS = {
  chart_historico_ventas: mesesDeVentas,
  chart_clientes_activos: clientesActivos,
  chart_historico_entregas: mesesDeEntregas,
  // The rest arguments are the question and the summaries, handed on unchanged. Only the measure
  // is fixed here: "ventas" ranks by amount, "compras" by number of orders, over the same clients.
  chart_clientes_top: (...de) => rankingDeClientes("ventas", ...de),
  chart_clientes_compras: (...de) => rankingDeClientes("compras", ...de),
  chart_frecuencia_compra: frecuenciaDeCompra,
  chart_vendedores_ranking: (...de) => rankingDeDimension("VENDOR", ...de),
  chart_segmentos: (...de) => rankingDeDimension("SEGMENT", ...de),
  chart_rutas_comparativo: (...de) => rankingDeDimension("ROUTE", ...de),
} satisfies ReglasPublicadas;

const SIN_DATOS = "Sin datos::0";
/**
 * Unlike `SIN_DATOS` it has a third part, an empty list. The client rankings and the purchase
 * frequency use it when nobody is left to show.
 */
const SIN_CLIENTES = "Sin datos::0::[]";

/**
 * The key is required because months and days are matched by it.
 */
type Periodo = KpiSummary & { periodKey: string };

interface Meses {
  meses: readonly Periodo[];
  diasDe: (mes: string) => readonly Periodo[];
}

async function mesesYDias({ peticion, scopeKey }: Pregunta, consultas: ConsultasDeResumenes): Promise<Meses> {
  const { startDate, endDate } = peticion;
  // Neither load needs the other, so they run side by side. If one fails, the whole chart fails.
  const [meses, dias] = await Promise.all([
    consultas.loadPeriodSummaries(scopeKey, "MONTH", startDate, endDate),
    consultas.loadPeriodSummaries(scopeKey, "DAY", startDate, endDate),
  ]);
  // The first seven characters of a day's key are its month: "2024-03-15" goes under "2024-03",
  // and must equal the key of the month's summary to be found again. A month without days gets an
  // empty list and keeps its point.
  const porMes = agruparPor(dias, ({ periodKey }) => periodKey.slice(0, 7));
  return { meses, diasDe: (mes) => porMes.get(mes) ?? [] };
}

/**
 * A day whose summary has no sales total stays in the series with 0 instead of leaving a gap.
 */
function diasConVentas(dias: readonly Periodo[]) {
  return dias.map(({ periodKey: date, salesTotal: amount = 0 }) => ({ date, amount }));
}

/** Over all time nobody asks who bought most in each month: that would bring every client of every month. */
async function mesesDeVentas(pregunta: Pregunta, consultas: ConsultasDeResumenes): Promise<ValorPublicado> {
  const { startDate, scopeType, scopeId = "" } = pregunta.peticion;
  const { meses, diasDe } = await mesesYDias(pregunta, consultas);
  // When this holds, no best client is looked up and the points say "N/A" with 0.
  const deTodos = startDate === GLOBAL_START && scopeType !== "VENDOR";
  const lineas = await Promise.all(
    meses.map(async ({ periodKey, salesTotal = 0, orderCount = 0, activeClientCount = 0 }) => {
      const mejor = deTodos ? null : await mejorCliente(periodKey, salesTotal);
      // The point's value is rounded while `numericValue` keeps the exact sum: 1234.6 is shown as
      // 1235. A single client over all time counts as 1 attended client in a month with orders and
      // as 0 in one without: 7 orders give min(1, 7) = 1.
      return textoDePunto(summaryMonthLabel(periodKey), Math.round(salesTotal), {
        numericValue: salesTotal,
        pedidos: orderCount,
        clientesAtendidos: deTodos && scopeType === "CLIENT" ? Math.min(1, orderCount) : activeClientCount,
        topCliente: mejor?.clientName ?? "N/A",
        topClienteMonto: mejor?.amount ?? 0,
        seriesByDate: diasConVentas(diasDe(periodKey)),
      });
    }),
  );
  return unirLineas(lineas, SIN_DATOS);

  // A seller gets no best client. The global scope asks for the best one of that month. Whatever
  // other scope comes here is read as a single client: `scopeId` names him, and the month's whole
  // total is his amount.
  async function mejorCliente(mes: string, amount: number) {
    if (scopeType === "VENDOR") return null;
    if (scopeType === "GLOBAL") return consultas.loadTopClientOfPeriod(mes);
    return { clientName: await consultas.loadClientName(scopeId), amount };
  }
}

/**
 * The clients are counted from what each bought by day, not taken from the month's summary, which
 * gives only the orders and the sales.
 */
async function clientesActivos(pregunta: Pregunta, consultas: ConsultasDeResumenes): Promise<ValorPublicado> {
  const { peticion, scopeKey } = pregunta;
  const { startDate, endDate, clients = [] } = peticion;
  const [{ meses }, compradores] = await Promise.all([
    mesesYDias(pregunta, consultas),
    consultas.loadClientRangeSummaries(startDate, endDate, scopeKey),
  ]);
  const porMes = agruparPor(activeClientsByDate(compradores, clientNameMap(clients)), ({ date }) =>
    date.slice(0, 7),
  );
  const lineas = meses.flatMap(({ periodKey, salesTotal = 0, orderCount = 0 }) => {
    const seriesByDate = porMes.get(periodKey);
    // `flatMap` drops the empty list, so a month without active clients has no point at all,
    // unlike in the sales chart.
    if (!seriesByDate) return [];
    // The set counts a client once however many days he bought on: days with clients [a, b] and
    // [b, c] make 3, not 4.
    const clientes = new Set(seriesByDate.flatMap(({ clientIds }) => clientIds)).size;
    return textoDePunto(summaryMonthLabel(periodKey), clientes, {
      clientesActivos: clientes,
      clientesAtendidos: clientes,
      pedidos: orderCount,
      numericValue: salesTotal,
      seriesByDate,
    });
  });
  return unirLineas(lineas, SIN_DATOS);
}

async function mesesDeEntregas(pregunta: Pregunta, consultas: ConsultasDeResumenes): Promise<ValorPublicado> {
  const { meses, diasDe } = await mesesYDias(pregunta, consultas);
  // Used for the month and for each of its days, so that the series measures the same thing as the
  // point.
  const salidos = ({ deliveredCount = 0, dispatchedCount = 0 }: KpiSummary) =>
    deliveredCount + dispatchedCount;
  const lineas = meses.map((mes) => {
    const { periodKey, orderCount = 0, deliveredCount = 0, cancelledCount = 0, returnCount = 0 } = mes;
    // Cancelled orders are treated as part of `returnCount`: they are taken off for `rechazados`,
    // but the rate is worked out of the whole. With 200 orders, 12 returns and 5 cancelled, 7 are
    // refused and the rate is 6%. Without orders the rate is 0%, which avoids dividing by zero.
    return textoDePunto(summaryMonthLabel(periodKey), Math.round(salidos(mes)), {
      pedidosEntregados: deliveredCount,
      entregados: deliveredCount,
      despachados: mes.dispatchedCount ?? 0,
      pendientes: mes.pendingCount ?? 0,
      anulados: cancelledCount,
      rechazados: returnCount - cancelledCount,
      tasaRechazo: `${orderCount > 0 ? Math.round((returnCount / orderCount) * 100) : 0}%`,
      pedidos: orderCount,
      seriesByDate: diasDe(periodKey).map((dia) => ({ date: dia.periodKey, amount: salidos(dia) })),
    });
  });
  return unirLineas(lineas, SIN_DATOS);
}

interface Comprador {
  id: string;
  name: string;
  orders: number;
  amount: number;
  serie: { date: Dia; amount: number; units: number }[];
}

/** Who bought or brought something back in the window; null for a seller, whose clients aren't published. */
async function clientesEn(
  { peticion, scopeKey }: Pregunta,
  consultas: ConsultasDeResumenes,
): Promise<Comprador[] | null> {
  const { scopeType, startDate, endDate, clients = [] } = peticion;
  // Comes before the load, so a seller's question costs no query.
  if (scopeType === "VENDOR") return null;
  const nombres = clientNameMap(clients);
  const clientes = await consultas.buyersInRange(scopeKey, startDate, endDate);
  // An id is trimmed before its name is looked up, and whoever has a blank one is dropped at the
  // end. Dates are sorted as text, which is their order in time for year-month-day keys. `units`
  // holds the orders of the day, not pieces sold.
  return clientes
    .map((cliente): Comprador => {
      const id = cliente.scopeId.trim();
      return {
        id,
        name: nombres.get(id) ?? (id || "Cliente"),
        orders: cliente.activeClientOrderCount ?? 0,
        amount: cliente.salesTotal ?? 0,
        serie: Object.entries(cliente.salesSeriesByDate ?? {})
          .sort(([a], [b]) => (a < b ? -1 : 1))
          .map(([date, { salesTotal, orderCount }]) => ({ date, amount: salesTotal, units: orderCount })),
      };
    })
    .filter(({ id }) => id !== "");
}

async function rankingDeClientes(
  por: "ventas" | "compras",
  pregunta: Pregunta,
  consultas: ConsultasDeResumenes,
): Promise<ValorPublicado> {
  const clientes = await clientesEn(pregunta, consultas);
  // Null means that this isn't published. An empty list goes on and ends as `SIN_CLIENTES`.
  if (!clientes) return null;
  // Who only brought goods back is no buyer, but without him the sales would add up to more than was sold.
  const lineas = clientes
    .filter(({ orders, amount }) => orders > 0 || (por === "ventas" && amount !== 0))
    .sort(deMayor(({ orders, amount }) => (por === "ventas" ? amount : orders), "id"))
    .map(({ id, name, orders, amount, serie }) => {
      // The same measure as in the sort above; both must change together, or the points would be
      // out of order. A client with 3 orders for 1500.5 shows 1501 under "ventas" and 3 under
      // "compras", where the series also takes each day's orders as its amount.
      const valor = por === "ventas" ? amount : orders;
      return textoDePunto(name, Math.round(valor), {
        clientId: id,
        pedidos: orders,
        clientesAtendidos: 1,
        ventasPeriodo: amount,
        numericValue: valor,
        topCliente: name,
        seriesByDate: serie.map((dia) => (por === "ventas" ? dia : { ...dia, amount: dia.units })),
      });
    });
  return unirLineas(lineas, SIN_CLIENTES);
}

async function frecuenciaDeCompra(
  pregunta: Pregunta,
  consultas: ConsultasDeResumenes,
): Promise<ValorPublicado> {
  const clientes = await clientesEn(pregunta, consultas);
  if (!clientes) return null;
  const compradores = clientes.filter(({ orders }) => orders > 0);
  if (compradores.length === 0) return SIN_CLIENTES;
  // Both ends of a bucket belong to it. A bucket that nobody falls into still gives a point with
  // 0, so the chart keeps its full scale.
  const lineas = FREQUENCY_BUCKETS.map(({ label, desde, hasta }) => {
    const clients = compradores
      .filter(({ orders }) => orders >= desde && orders <= hasta)
      .map(({ id, name, orders, amount }) => ({ id, name, orders, amount }));
    const pedidos = clients.reduce((suma, { orders }) => suma + orders, 0);
    return textoDePunto(label, clients.length, { clientesAtendidos: clients.length, pedidos, clients });
  });
  return unirLineas(lineas);
}

async function rankingDeDimension(
  tipo: TipoDeDimension,
  { peticion }: Pregunta,
  consultas: ConsultasDeResumenes,
): Promise<ValorPublicado> {
  const { scopeType, startDate, endDate } = peticion;
  // Sums by seller, segment or route are answered for the global scope only.
  if (scopeType !== "GLOBAL") return null;
  const [sumas, dias] = await Promise.all([
    consultas.loadDimensionRange(tipo, startDate, endDate),
    consultas.loadDimensionHistory(tipo, startDate, endDate),
  ]);
  // Days and sums must be keyed by the same function, or the lookup below would find no series.
  const series = agruparPor(dias, dimensionIdentity);
  // The points keep the order in which the sums were loaded; nothing is sorted here.
  const lineas = sumas.map((suma) => {
    const nombre = nombreDe(tipo, suma);
    return textoDePunto(nombre, Math.round(suma.amount), {
      pedidos: suma.orderCount,
      ...(suma.vendorId && { vendorId: suma.vendorId }),
      numericValue: suma.amount,
      ...(tipo === "SEGMENT" && { topSegmento: nombre }),
      seriesByDate: (series.get(dimensionIdentity(suma)) ?? []).map(({ periodKey: date, amount }) => ({
        date,
        amount,
      })),
    });
  });
  return unirLineas(lineas, SIN_DATOS);
}

/**
 * An empty name counts as a missing one. A seller without a name is shown by his id before the
 * general label is used.
 */
function nombreDe(tipo: TipoDeDimension, suma: KpiDimensionSummary): string {
  if (tipo === "SEGMENT") return suma.segmentName || "Sin segmento";
  if (tipo === "ROUTE") return suma.routeName || "Sin ruta";
  return suma.vendorName || suma.vendorId || "Sin vendedor";
}
