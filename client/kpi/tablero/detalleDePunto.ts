/*
 * Finds the facts behind a chart point and keeps them in a cache that belongs to the loader. The
 * kind of point and the origin of its figure decide the way: the card's own computation, the
 * published sums or the orders. Orders come from the device if it has them, otherwise from the
 * card's context. They are read in two steps, first the headers of a period and then the full
 * orders of the selection. A single seller gets a computation of his own, while a point of several
 * sellers gets their deliveries added.
 */
import { findUserInList, resolveUserDisplayName } from "#domain/identidad/usuario";
import { resolveLazyVendorFacts } from "#domain/kpi/calculo/graficos/detallesPerezosos";
import { buildVendorFacts } from "#domain/kpi/calculo/graficos/hechosDeVendedor";
import { GLOBAL_START } from "#domain/kpi/calendario/periodos";
import type { KpiMetricContext, PedidoKpi } from "#domain/kpi/contexto";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { analyzeSelectionCustomers } from "#domain/kpi/detalle/compradores";
import type { SelectionFacts } from "#domain/kpi/detalle/hechos";
import { computeSelectionFacts, filterSelectionRecords } from "#domain/kpi/detalle/hechosDePedidos";
import { factsFromDetails } from "#domain/kpi/detalle/hechosSinPedidos";
import type { ChartSelection } from "#domain/kpi/graficos/punto";
import { esPedidoDePersona } from "#domain/kpi/lectura/personas";
import type { AlcanceDeCifra } from "#domain/kpi/tablero/peticionDeResumen";
import { nombreEscrito, readResultPoints } from "#domain/kpi/textoDeResultado";
import { aNumero } from "#domain/numero";
import { aTexto } from "#domain/texto";
import { exportLocalOrdersByDate, getLocalOrdersByIds, type LocalFirstOrders } from "../../data/pedidos";
import type { CargadorDeDetalle } from "../graficos/propiedades";
import { calculateKpiMetricSoon } from "../motor";
import { loadMaterializedChartDetail } from "../resumenes";
import { createFactsCache } from "./cacheDeHechos";

/** Brings what lies behind a point of a card's chart, from where its figure came. */
export interface FuentesDeDetalle {
  /** The chart's indicator. */
  clave: string;
  contexto: KpiMetricContext;
  definicion: DefinicionKpi;
  /**
   * Null when there is no access to orders on the device; those of the context then serve.
   */
  delDispositivo: LocalFirstOrders | null;
  /** There are orders to read, on the device or in the card's context. */
  hayPedidos: boolean;
  /** The figure came from the published sums. */
  deResumenes: boolean;
  alcance: AlcanceDeCifra;
  /** Names the data that the answers are of. */
  sourceKey: string;
}

/**
 * Each loader starts with an empty cache, so answers from one sourceKey never turn up under
 * another loader.
 */
export function crearCargadorDeDetalle(fuentes: FuentesDeDetalle): CargadorDeDetalle {
  const cargar = createFactsCache((seleccion) => hechosDe(seleccion, fuentes));
  return Object.assign((seleccion: ChartSelection) => cargar(seleccion), {
    sourceKey: fuentes.sourceKey,
    peek: cargar.peek,
  });
}

/** Only orders tell who comes back, and how the deliveries of a seller went. */
const SABEN_MAS_LOS_PEDIDOS: ReadonlySet<string> = new Set(["clientes", "vendedores"]);

async function hechosDe(seleccion: ChartSelection, fuentes: FuentesDeDetalle): Promise<SelectionFacts> {
  const { clave, contexto, delDispositivo, hayPedidos, deResumenes } = fuentes;
  const { category, temporal } = seleccion;
  // This category comes before the question of origin, so its facts are computed from the context
  // even if the figure came from the published sums.
  if (category === "pdv") return hechosDePdv(seleccion, clave, contexto);
  // The value of the point is already the whole answer here.
  if (clave === "chart_rutas_visitas") return { visits: seleccion.numericValue };
  // A "ventas" point from the published sums is answered by them. A "clientes" point goes on to
  // the orders if there are any and the device can be read; otherwise the sums answer it, too.
  if (deResumenes && !(hayPedidos && delDispositivo && SABEN_MAS_LOS_PEDIDOS.has(category))) {
    return loadMaterializedChartDetail(peticionDeDetalle(fuentes), seleccion);
  }
  if (!hayPedidos) throw new Error("El historial local de pedidos aún no está listo.");

  // Without the device, the orders of the context are both the selection and the history.
  const { pedidos, historia } = delDispositivo
    ? await leerPedidosLocales(seleccion, delDispositivo, fuentes)
    : { pedidos: contexto.globalPeds ?? [], historia: contexto.globalPeds ?? [] };
  // A point that isn't temporal stands for one person; a temporal one for all sellers of its
  // period, and that one goes on below.
  if (category === "vendedores" && !temporal) return hechosDeVendedor(seleccion, pedidos, fuentes);
  const hechos = computeSelectionFacts(seleccion, pedidos, contexto, clave);
  // The history reaches back before the selection, which is how a returning customer is told from
  // a new one.
  if (category === "clientes") return analyzeSelectionCustomers(seleccion, historia, contexto, clave, hechos);
  if (category !== "vendedores") return hechos;
  return {
    ...hechos,
    effectiveCustomers: hechos.customers,
    ...(await entregasDe(seleccion, pedidos, contexto)),
  };
}

async function hechosDePdv(
  seleccion: ChartSelection,
  clave: string,
  contexto: KpiMetricContext,
): Promise<SelectionFacts> {
  // Computes the chart again and reads its points back from the text of the result. A temporal
  // selection takes the details of all points, another only those with its own label.
  const puntos = readResultPoints(aTexto(await calculateKpiMetricSoon(clave, contexto)));
  const suyos = puntos.filter(({ label }) => seleccion.temporal || label === seleccion.label);
  return factsFromDetails(
    seleccion,
    suyos.flatMap(({ details }) => details),
  );
}

async function leerPedidosLocales(
  seleccion: ChartSelection,
  { access, revision }: LocalFirstOrders,
  { clave, contexto }: FuentesDeDetalle,
): Promise<{ pedidos: readonly PedidoKpi[]; historia: readonly PedidoKpi[] }> {
  const { category, startDate, endDate, temporal } = seleccion;
  // Who buys again can only be told by what he bought before.
  const desdeSiempre = category === "clientes" || startDate === GLOBAL_START;
  // For "ventas" in March 2026 this asks from 2026-03-01 to 2026-03-31. For "clientes" only the
  // end is set, so that earlier purchases come along.
  const rango = { dateTo: endDate, ...(!desdeSiempre && { dateFrom: startDate }) };
  const cabeceras = await exportLocalOrdersByDate(access.scope, revision, rango);
  // No headers at all is an error, while an empty list is a valid answer and goes on.
  if (!cabeceras) throw new Error("Los encabezados de la selección no están disponibles en IndexedDB.");

  let elegidos = filterSelectionRecords(seleccion, cabeceras, contexto, clave);
  // Narrowed to the person before the full orders are read, so that nobody else's are loaded.
  if (category === "vendedores" && !temporal) {
    const persona = colaborador(seleccion, contexto);
    elegidos = elegidos.filter((pedido) => esPedidoDePersona(pedido, persona));
  }
  // Deliveries get by with the headers, which saves the second read.
  if (category === "entregas") return { pedidos: elegidos, historia: cabeceras };
  const ids = elegidos.map(({ id }) => aTexto(id));
  // Reads the same revision as the headers. Only the selection is completed; the history stays as
  // headers.
  const completos = await getLocalOrdersByIds(access.scope, ids, revision);
  if (!completos) throw new Error("Los productos de la selección no están disponibles en IndexedDB.");
  return { pedidos: completos, historia: cabeceras };
}

/**
 * Looks for the person by vendorId, then vendedorId, then the label, taking the first that isn't
 * empty. If that finds nobody, the label is compared with the displayed names as nombreEscrito
 * writes them. It throws rather than show the facts of somebody else.
 */
function colaborador({ details, label }: ChartSelection, { adminUsers = [] }: KpiMetricContext) {
  const persona =
    findUserInList(adminUsers, aTexto(details.vendorId) || aTexto(details.vendedorId) || label) ??
    adminUsers.find((uno) => nombreEscrito(resolveUserDisplayName(uno)) === label);
  if (!persona) throw new Error("No se pudo identificar al colaborador del detalle local.");
  return persona;
}

/**
 * Computes the ranking again as if this person were the only one in it, so its first point is his.
 */
async function hechosDeVendedor(
  seleccion: ChartSelection,
  pedidos: readonly PedidoKpi[],
  { contexto }: FuentesDeDetalle,
): Promise<SelectionFacts> {
  const persona = colaborador(seleccion, contexto);
  // Orders from the device have already been narrowed to the person, but those of the context
  // haven't.
  const suyos = pedidos.filter((pedido) => esPedidoDePersona(pedido, persona));
  // Both lists are replaced, or the computation could still reach the orders of the others through
  // globalPeds.
  const propio: KpiMetricContext = {
    ...contexto,
    chartAnalysis: false,
    peds: suyos,
    globalPeds: suyos,
    userContext: persona,
    startDate: seleccion.startDate,
    endDate: seleccion.endDate,
  };
  const [punto] = readResultPoints(aTexto(await calculateKpiMetricSoon("chart_vendedores_ranking", propio)));
  const details = punto?.details[0];
  // A person without a point in the ranking still gets facts: the selection is emptied to a value
  // of 0 so that the figure of the chart isn't carried over.
  if (!punto || !details) {
    const vacia = { ...seleccion, numericValue: 0, details: {} };
    const hechos = buildVendorFacts(propio, vacia, suyos);
    return { ...hechos, effectiveCustomers: hechos.customers };
  }
  const hechos = resolveLazyVendorFacts({ ...seleccion, numericValue: punto.value, details });
  if (!hechos) throw new Error("No se pudo resolver el detalle del historial local.");
  // Where both name the same fact, the one counted from the orders wins, as it is spread last.
  // effectiveCustomers is taken afterwards and so agrees with it.
  const completos = {
    ...hechos,
    ...computeSelectionFacts(seleccion, suyos, propio, "chart_vendedores_ranking"),
  };
  return { ...completos, effectiveCustomers: completos.customers };
}

/** How the deliveries of a period went, for a point that stands for several sellers. */
async function entregasDe(
  { startDate, endDate }: ChartSelection,
  pedidos: readonly PedidoKpi[],
  contexto: KpiMetricContext,
): Promise<SelectionFacts> {
  // The period is that of the point and not that of the card: for March in a chart of the year,
  // only March counts.
  const deEllos = {
    ...contexto,
    chartAnalysis: false,
    peds: pedidos,
    globalPeds: pedidos,
    startDate,
    endDate,
  };
  const numero = async (clave: string) => aNumero(await calculateKpiMetricSoon(clave, deEllos));
  return {
    cancelled: await numero("des_anulados_estado_count"),
    cancelledAmount: await numero("des_anulados_estado_valor"),
    deliverySuccessPercent: await numero("des_entrega_perfecta"),
  };
}

/**
 * Puts the card's context into the form that the published details are asked in. Lists and dates
 * that the context lacks are sent empty, while scopeId and targetSource are left out when there is
 * nothing to send.
 */
function peticionDeDetalle({ clave, contexto, definicion, alcance }: FuentesDeDetalle) {
  const { ambito, ambitoId } = alcance;
  const { startDate = "", endDate = "", clientes = [], catalogo = [], adminUsers = [] } = contexto;
  const { remuneracionRules = [], commercialCycleStartDate = "", commercialCycleEndDate = "" } = contexto;
  return {
    fieldKey: clave,
    startDate,
    endDate,
    scopeType: ambito,
    clients: clientes,
    catalog: catalogo,
    ...(ambitoId !== "" && { scopeId: ambitoId }),
    users: adminUsers,
    remuneracionRules,
    commercialCycleStartDate,
    commercialCycleEndDate,
    targetValue: aNumero(definicion.targetValue),
    ...(definicion.targetSource ? { targetSource: aTexto(definicion.targetSource) } : {}),
  };
}
