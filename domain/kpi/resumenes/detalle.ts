/*
 * Gathers the facts shown when someone touches a point of a chart: sales, orders, customers,
 * leaders, goal and rows. The request and the selection are first joined into one point, which the
 * helpers pass along. Segments and routes are answered from the company's figures; for the rest
 * the scope is narrowed to the touched client or seller, and then the category chooses products,
 * deliveries or sales. Sales facts are laid over each other in steps, so a later step replaces
 * fields of an earlier one and their order matters.
 */
import { RuleFailure } from "../../ruleFailure";
import { aTexto, plegar, primerTexto } from "../../texto";
import { type Dia, esDia } from "../../tiempo";
import { GLOBAL_START, type KpiDateRange, mesDe } from "../calendario/periodos";
import { resolveKpiTarget } from "../cuotas";
import { type SelectionFacts, type SelectionFactsRow, selectionCacheKey } from "../detalle/hechos";
import { FREQUENCY_BUCKETS } from "../detalle/hechosDePedidos";
import type { ChartSelection } from "../graficos/punto";
import { canonicalMetricKey } from "../indicadores";
import { deMayor, sumarPor } from "../sumas";
import { nombreEscrito } from "../textoDeResultado";
import { clientNameMap } from "./clientesDeResumenes";
import type { ConsultasDeResumenes } from "./consultas";
import { hechosDeProductos, productRowsForRange, unidadesDe } from "./detalleDeProductos";
import type { KpiValueRequest } from "./peticion";
import { diasConVentas, type Punto } from "./puntoDeDetalle";
import { leerAmbito, scopeKeyOf } from "./registros";

/** What is behind a point of a chart whose figures were published. */

/** Points with one key have the same facts. */
export function claveDeDetalle(contexto: KpiValueRequest, seleccion: ChartSelection): string {
  const { scopeType, scopeId, fieldKey, targetSource, targetValue } = contexto;
  // The request's own dates enter the key through this window alone, so requests that lead to the
  // same goal window can share an answer.
  const { start, end } = ventanaDeMeta(contexto, seleccion);
  const propias = [scopeType, scopeId, fieldKey, start, end, selectionCacheKey(seleccion)];
  // JSON keeps the parts apart whatever characters they hold, and writes an undefined one as null,
  // so no part shifts into the place of another.
  return JSON.stringify([...propias, targetSource, targetValue]);
}

function ventanaDeMeta(
  contexto: KpiValueRequest,
  { temporal, startDate, endDate }: ChartSelection,
): KpiDateRange {
  // A point that isn't a moment in time, such as a client or a product, is measured over the whole
  // window of the request.
  if (!temporal) return { start: contexto.startDate, end: contexto.endDate };
  const { commercialCycleStartDate: desde, commercialCycleEndDate: hasta } = contexto;
  // The cycle counts when it holds the whole point; one that sticks out on either side falls
  // through to calendar months.
  const enCiclo = esDia(desde) && esDia(hasta) && desde <= startDate && endDate <= hasta;
  if (enCiclo) return { start: desde, end: hasta };
  // Must come before the widening to months: `metaYLideres` compares this start with
  // `GLOBAL_START` to know that there is no goal to show.
  if (startDate === GLOBAL_START) return { start: startDate, end: endDate };
  // A point from 2024-05-10 to 2024-06-03 is measured from 2024-05-01 to 2024-06-30.
  return { start: mesDe(startDate).start, end: mesDe(endDate).end };
}

export async function materializedChartDetail(
  contexto: KpiValueRequest,
  seleccion: ChartSelection,
  consultas: ConsultasDeResumenes,
  hoy: Dia,
): Promise<SelectionFacts> {
  const { scopeType, scopeId = "", fieldKey, clients = [] } = contexto;
  // Without an id the scope key would stand for nobody, so it fails before anything is read.
  if (scopeType !== "GLOBAL" && scopeId.trim() === "") throw new RuleFailure("Falta el contexto del detalle");
  const punto: Punto = {
    contexto,
    seleccion,
    consultas,
    hoy,
    clave: canonicalMetricKey(fieldKey),
    scopeKey: scopeKeyOf(scopeType, scopeId),
    meta: ventanaDeMeta(contexto, seleccion),
    nombres: clientNameMap(clients),
  };
  const porRuta = punto.clave === "chart_rutas_comparativo";
  const { category } = seleccion;
  // Groups leave before the scope is narrowed. On the route chart the category says "vendedores",
  // and `ambitoDelPunto` would search for a seller with the route's name.
  if (category === "segmentos" || (category === "vendedores" && porRuta)) return hechosDeGrupo(punto);
  // A copy with the narrower scope; the goal window and the names stay those of the whole request.
  const propio = { ...punto, scopeKey: await ambitoDelPunto(punto) };
  if (category === "productos") return hechosDeProductos(propio);
  if (category === "entregas") return hechosDeEntregas(propio);
  return hechosDeVentas(propio);
}

/** A client or a seller that was touched has figures of his own. */
async function ambitoDelPunto({ seleccion, scopeKey, consultas }: Punto): Promise<string> {
  const { category, details, temporal, label, startDate, endDate } = seleccion;
  // A moment in time names no client or seller, so the dashboard's own scope holds.
  if (temporal) return scopeKey;
  const { tipo } = leerAmbito(scopeKey);
  const cliente = aTexto(details.clientId).trim();
  if (category === "clientes" && cliente !== "") {
    const suyo = scopeKeyOf("CLIENT", cliente);
    // A client's dashboard may open that client and no other, while the company's may open any.
    if (tipo === "CLIENT" && scopeKey !== suyo) {
      throw new RuleFailure("El cliente no corresponde al contexto");
    }
    // Figures are kept by seller or by client, not for the pair, so the client's own total would
    // also include what he bought from others.
    if (tipo === "VENDOR") throw new RuleFailure("El detalle requiere resumen por vendedor y cliente");
    return suyo;
  }
  if (category !== "vendedores") return scopeKey;
  const vendedores = async () => consultas.loadDimensionRange("VENDOR", startDate, endDate);
  // The id sent with the point wins. Otherwise the seller is searched by the name as the chart
  // writes it; the list runs from largest to smallest, so of two with the same name the larger is
  // taken. The ranking is loaded in this second case alone.
  const vendedor =
    aTexto(details.vendorId).trim() ||
    (await vendedores()).find(({ vendorName = "" }) => nombreEscrito(vendorName) === label)?.vendorId;
  if (!vendedor) throw new RuleFailure("Falta la identidad del vendedor; actualiza el gráfico");
  const suyo = scopeKeyOf("VENDOR", vendedor);
  // From the company any seller can be opened; from a seller just himself; from a client none.
  if (tipo !== "GLOBAL" && scopeKey !== suyo) {
    throw new RuleFailure("El vendedor no corresponde al contexto");
  }
  return suyo;
}

const CAMPOS_SEGMENTO = ["segmento", "segment", "canal"];
const CAMPOS_RUTA = ["ruta", "route", "rutaNombre"];

/** A segment or a route, which only the company's figures know. */
async function hechosDeGrupo({ contexto, seleccion, consultas, nombres }: Punto): Promise<SelectionFacts> {
  const { startDate, endDate, category, temporal, label } = seleccion;
  if (contexto.scopeType !== "GLOBAL") {
    throw new RuleFailure("El desglose dimensional requiere su contexto global");
  }
  const porSegmento = category === "segmentos";
  const [historia, compras] = await Promise.all([
    consultas.loadDimensionHistory(porSegmento ? "SEGMENT" : "ROUTE", startDate, endDate),
    consultas.loadClientRangeSummaries(startDate, endDate),
  ]);
  // On a moment in time all groups count; otherwise the days of the touched one, matched by its
  // written label.
  const dias = historia.filter(
    ({ segmentName = "", routeName = "" }) =>
      temporal || nombreEscrito(porSegmento ? segmentName : routeName) === label,
  );
  // Clients without a segment or route fall under the same label, so that group can be opened too.
  const grupoDe = (cliente: object) =>
    porSegmento
      ? primerTexto(cliente, CAMPOS_SEGMENTO) || "Sin segmento"
      : primerTexto(cliente, CAMPOS_RUTA) || "Sin ruta";
  // Purchases may name a client by any of his three keys, so all of them go into the set. Group
  // names are compared folded, so capitals don't separate a client from his group.
  const propios = new Set(
    (contexto.clients ?? [])
      .filter((cliente) => temporal || plegar(nombreEscrito(grupoDe(cliente))) === plegar(label))
      .flatMap((cliente) => [cliente.id, cliente.codigo, primerTexto(cliente, ["clienteId"])].map(aTexto)),
  );
  const clientes = filasDeClientes(
    compras.filter(({ scopeId }) => temporal || propios.has(scopeId)),
    nombres,
  );
  // Sales and orders come from the group's own days, while customers and the leader come from the
  // purchases of its clients.
  return {
    sales: dias.reduce((suma, { amount }) => suma + amount, 0),
    orders: dias.reduce((suma, { orderCount }) => suma + orderCount, 0),
    ...diasConVentas(
      sumarPor(
        dias,
        ({ periodKey }) => periodKey,
        ({ amount }) => amount,
      ),
      seleccion,
    ),
    customers: clientes.length,
    leaders: liderDe(clientes),
  };
}

/**
 * Orders are required here because the frequency ranges compare them.
 */
type FilaDeCliente = SelectionFactsRow & { orders: number };

/** Clients who bought, the largest first. */
function filasDeClientes(
  clientes: readonly { scopeId: string; salesTotal?: number; activeClientOrderCount?: number }[],
  nombres: ReadonlyMap<string, string>,
): FilaDeCliente[] {
  // Who only returned goods has an amount but zero orders and is dropped. The order by amount
  // matters: `liderDe` takes the first row.
  return clientes
    .map(({ scopeId: id, salesTotal: amount = 0, activeClientOrderCount: orders = 0 }) => ({
      id,
      name: nombres.get(id) ?? (id || "Cliente"),
      amount,
      orders,
    }))
    .filter(({ orders }) => orders > 0)
    .sort(deMayor("amount", "id"));
}

type Lideres = NonNullable<SelectionFacts["leaders"]>;

function liderDe([mayor]: readonly SelectionFactsRow[]): Lideres {
  // Expects rows already sorted; an empty list gives no leader instead of one with zero.
  return mayor ? [{ label: "Cliente con mayor venta", name: mayor.name, amount: mayor.amount }] : [];
}

async function hechosDeEntregas({ seleccion, scopeKey, consultas }: Punto): Promise<SelectionFacts> {
  // Counts that the record lacks are shown as zero.
  const resumen = await consultas.summaryForRange(scopeKey, seleccion.startDate, seleccion.endDate);
  return {
    orders: resumen.orderCount ?? 0,
    delivered: resumen.deliveredCount ?? 0,
    dispatched: resumen.dispatchedCount ?? 0,
    pending: resumen.pendingCount ?? 0,
    cancelled: resumen.cancelledCount ?? 0,
    returns: resumen.returnCount ?? 0,
    perfect: resumen.perfectDeliveryCount ?? 0,
  };
}

/**
 * Shown as a note when the selection starts at `GLOBAL_START`, where no goal is resolved.
 */
const SIN_META =
  "Las metas y su cumplimiento no se comparan en Histórico total porque no existe una meta completa para todo ese período. Selecciona Mes, Semana, Días o Fecha para ver una comparación real.";

/** Sales of the company, a seller or a client. */
async function hechosDeVentas(punto: Punto): Promise<SelectionFacts> {
  const { seleccion, scopeKey, consultas } = punto;
  const { startDate, endDate, category } = seleccion;
  const { tipo } = leerAmbito(scopeKey);
  const [resumen, dias] = await Promise.all([
    consultas.summaryForRange(scopeKey, startDate, endDate),
    consultas.loadPeriodSummaries(scopeKey, "DAY", startDate, endDate),
  ]);
  const ventasPorDia = new Map(dias.map(({ periodKey, salesTotal = 0 }) => [periodKey, salesTotal]));
  const hechos: SelectionFacts = {
    sales: resumen.salesTotal ?? 0,
    orders: resumen.activeClientOrderCount ?? 0,
    ...diasConVentas(ventasPorDia, seleccion),
  };
  // Has to run before the clients below: it sets customers to 0 or 1 and puts products in the
  // rows, and on the frequency chart `clientesDelPunto` then replaces the customers.
  if (tipo === "CLIENT") Object.assign(hechos, await productosDelCliente(punto, hechos));
  const porFrecuencia = punto.clave === "chart_frecuencia_compra";
  // A client's own figures need no list of buyers, except on the frequency chart, where his orders
  // must still be tested against the touched range.
  const deTodos = (tipo !== "CLIENT" || porFrecuencia) && (category === "ventas" || category === "clientes");
  if (deTodos) Object.assign(hechos, await clientesDelPunto(punto));
  if (category !== "ventas" && category !== "vendedores") return hechos;
  const { leaders = [], ...metas } = await metaYLideres(punto);
  // The leaders are joined by hand because the spread of `metas` would otherwise lose the top
  // client. He comes first, then product and seller.
  return { ...hechos, ...metas, leaders: [...(hechos.leaders ?? []), ...leaders] };
}

async function productosDelCliente(
  { seleccion, scopeKey, consultas }: Punto,
  { orders = 0 }: SelectionFacts,
): Promise<SelectionFacts> {
  const { startDate, endDate } = seleccion;
  const productos = await consultas.loadProductsForRange(scopeKey, startDate, endDate);
  const rows = productRowsForRange(productos, startDate, endDate);
  const listTitle = "Productos comprados por el cliente";
  // The scope is a single client, so customers is 1 if he ordered at all, be it once or ten times.
  return { customers: orders > 0 ? 1 : 0, rows, references: rows.length, listTitle };
}

async function clientesDelPunto(punto: Punto): Promise<SelectionFacts> {
  const { seleccion, clave, scopeKey, consultas, nombres } = punto;
  const { startDate, endDate, category, temporal, label } = seleccion;
  const compras = await consultas.buyersInRange(scopeKey, startDate, endDate);
  let clientes = filasDeClientes(compras, nombres);
  const hechos: SelectionFacts = {};
  if (clave === "chart_frecuencia_compra" && !temporal) {
    // The label is the sole link to the range, so it must match one of the buckets exactly.
    const rango = FREQUENCY_BUCKETS.find((uno) => uno.label === label);
    if (!rango) throw new RuleFailure("Rango de frecuencia no reconocido");
    // Both ends belong to the range: for 2 to 4 orders, clients with 2 and 4 stay and one with 5
    // goes.
    clientes = clientes.filter(({ orders }) => orders >= rango.desde && orders <= rango.hasta);
    // The day figures were worked out for all buyers and don't hold for one range. `Object.assign`
    // copies undefined values too, so these entries erase them; leaving them out would keep the
    // old ones.
    const sinDias = {
      firstDate: undefined,
      lastDate: undefined,
      daysWithSales: undefined,
      bestDay: undefined,
    };
    Object.assign(hechos, sumasDe(clientes), sinDias);
  }
  // A client chart lists all the rows, a sales chart names just the largest.
  const lista =
    category === "clientes"
      ? { rows: clientes, listTitle: "Clientes de la selección" }
      : { leaders: liderDe(clientes) };
  return { ...hechos, customers: clientes.length, ...lista };
}

function sumasDe(clientes: readonly FilaDeCliente[]): SelectionFacts {
  return {
    sales: clientes.reduce((suma, { amount }) => suma + amount, 0),
    orders: clientes.reduce((suma, { orders }) => suma + orders, 0),
  };
}

/** How the point stands with its goal, and what and who sold most. */
async function metaYLideres(punto: Punto): Promise<SelectionFacts> {
  // Two windows are at work here: units, products and sellers follow the selection, while the goal
  // and its progress follow `meta`, which may be longer.
  const { contexto, seleccion, scopeKey, meta, hoy, consultas, nombres } = punto;
  const { startDate, endDate } = seleccion;
  const { users = [] } = contexto;
  const { tipo, id } = leerAmbito(scopeKey);
  // Each question is asked where its answer is used. A seller ranking makes sense for the company
  // alone, and a window without a goal needs no progress.
  const [productos, vendedores, compradores, deMeta] = await Promise.all([
    consultas.loadProductsForRange(scopeKey, startDate, endDate),
    tipo === "GLOBAL" ? consultas.loadDimensionRange("VENDOR", startDate, endDate) : [],
    tipo === "VENDOR" ? consultas.buyersInRange(scopeKey, startDate, endDate) : null,
    meta.start === GLOBAL_START ? null : consultas.summaryForRange(scopeKey, meta.start, meta.end),
  ]);
  const filas = productRowsForRange(productos, startDate, endDate);
  const [producto] = filas;
  const [vendedor] = vendedores;
  const usuario = users.find((uno) => aTexto(uno.id) === id);
  // A goal needs the company or a seller found among the users; a client has progress but no goal.
  const conMeta = deMeta && (tipo === "GLOBAL" || (tipo === "VENDOR" && usuario));
  // The dates are written after the spread so that the goal is resolved for its own window, not
  // for that of the request.
  const peticion = { ...contexto, hoy, startDate: meta.start, endDate: meta.end, adminUsers: users };
  const leaders: Lideres = [
    ...(producto
      ? [{ label: "Producto con mayor venta", name: producto.name, amount: producto.amount }]
      : []),
    ...(vendedor
      ? [
          {
            label: "Vendedor con mayor venta",
            name: vendedor.vendorName || vendedor.vendorId || "",
            amount: vendedor.amount,
          },
        ]
      : []),
  ];
  // Spreading a false or null condition adds no field, so what doesn't apply is absent and can't
  // replace facts already gathered by the caller.
  return {
    ...(conMeta && {
      goal: resolveKpiTarget("ventas_totales", { ...peticion, userContext: usuario ?? null }),
    }),
    ...(deMeta && { goalProgressSales: deMeta.salesTotal ?? 0 }),
    ...(startDate === GLOBAL_START && { note: SIN_META }),
    ...(compradores && { effectiveCustomers: filasDeClientes(compradores, nombres).length }),
    units: unidadesDe(filas),
    references: filas.length,
    leaders,
  };
}
