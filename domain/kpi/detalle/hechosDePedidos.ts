/*
 * Finds the orders behind a point of a chart and turns them into the facts told about it. Tests
 * for window, state, client and group pick the orders, and the frequency chart then narrows them
 * by how often the buyer bought. One loop sums sales, days, products and buyers together, and
 * afterwards one of two row collections becomes the list. Deliveries leave before that loop and
 * are counted by stage. A missing SKU, an unknown frequency group or an order with an amount but
 * no lines raises a RuleFailure, so no partial figure is returned.
 */
import { RuleFailure } from "../../ruleFailure";
import { aTexto, compararTextos, enMayusculas, primerTexto } from "../../texto";
import { diaEscrito } from "../../tiempo";
import { segmentoDe } from "../calculo/operaciones";
import { toDateKey } from "../calendario/periodos";
import type { PedidoKpi, ProductoKpi } from "../contexto";
import type { ChartSelection } from "../graficos/punto";
import { canonicalMetricKey } from "../indicadores";
import {
  buildClientAliasMap,
  type ClientAliasMap,
  type ClienteKpi,
  clientRouteName,
  findClientForRecord,
  SIN_CLIENTE,
} from "../lectura/clientes";
import { type EtapaDeEntrega, etapaDeEntrega } from "../lectura/entregas";
import { esCompra, esPedidoDevuelto, esVendido } from "../lectura/estados";
import {
  categoriaDe,
  nombreDeProducto,
  presentacionConocida,
  productosPorSkuPlegado,
} from "../lectura/lineas";
import { leerPedido } from "../lectura/pedidoLeido";
import { toMoneyNumber } from "../numeros";
import { deMayor, type Sumas, sumar, sumarPor } from "../sumas";
import { nombreEscrito } from "../textoDeResultado";
import { hechosDeDias } from "./dias";
import { estaEnSeleccion, type SelectionFacts, type SelectionFactsRow } from "./hechos";

/** The records that the facts of a chart are read from. */
export interface FuentesDeHechos {
  clientes?: readonly ClienteKpi[];
  catalogo?: readonly ProductoKpi[];
  /** The client of a client's own dashboard. */
  forcedContextId?: string;
}

/**
 * How often a client bought, as the chart of purchase frequency groups it. The last group is open: a shop sells thousands
 * of times a year to the client who stands for all strangers.
 */
export const FREQUENCY_BUCKETS: readonly { label: string; desde: number; hasta: number }[] = [
  { label: "1 compra", desde: 1, hasta: 1 },
  { label: "2-3 compras", desde: 2, hasta: 3 },
  { label: "4-6 compras", desde: 4, hasta: 6 },
  { label: "7-10 compras", desde: 7, hasta: 10 },
  { label: "+10 compras", desde: 11, hasta: Number.POSITIVE_INFINITY },
];

/**
 * The client's record comes first, so orders that name him by different aliases share one key;
 * empty texts fall through to the next choice.
 */
export function claveDeComprador(pedido: PedidoKpi, cliente: ClienteKpi | undefined): string {
  return cliente?.id || cliente?.codigo || aTexto(pedido.clienteId) || SIN_CLIENTE;
}

export function nombreDeComprador(pedido: PedidoKpi, cliente: ClienteKpi | undefined): string {
  return (
    primerTexto(cliente, ["nombre_negocio", "nombre"]) ||
    aTexto(pedido.clienteNombre) ||
    claveDeComprador(pedido, cliente)
  );
}

/** The orders behind a point of a chart. */
export function filterSelectionRecords(
  seleccion: ChartSelection,
  pedidos: readonly PedidoKpi[],
  fuentes: FuentesDeHechos,
  metricKey: unknown,
): PedidoKpi[] {
  const clave = canonicalMetricKey(metricKey);
  const porAlias = buildClientAliasMap(fuentes.clientes ?? []);
  // Tests that a selection doesn't need are null and are dropped; an order must pass the remaining
  // ones.
  const pruebas = [
    (pedido: PedidoKpi) => estaEnSeleccion(toDateKey(pedido.fecha), seleccion),
    pruebaDeEstado(seleccion),
    pruebaDeCliente(seleccion, porAlias, fuentes.forcedContextId),
    seleccion.temporal ? null : pruebaDeGrupo(seleccion, porAlias),
  ].filter((prueba) => prueba !== null);
  const elegidos = pedidos.filter((pedido) => pruebas.every((prueba) => prueba(pedido)));
  // Runs on the chosen orders because the frequency is counted within the window. A period is left
  // out, since its label names no frequency group and would fail.
  return !seleccion.temporal && clave === "chart_frecuencia_compra"
    ? conFrecuencia(elegidos, seleccion.label, porAlias)
    : elegidos;
}

type Prueba = ((pedido: PedidoKpi) => boolean) | null;

/**
 * Deliveries must show voided orders too. For sellers the orders also come back unfiltered, and
 * `computeSelectionFacts` drops the unsold ones itself.
 */
function pruebaDeEstado({ category }: ChartSelection): Prueba {
  if (category === "entregas" || category === "vendedores") return null;
  return esVendido;
}

function pruebaDeCliente(
  { temporal, details }: ChartSelection,
  porAlias: ClientAliasMap,
  forzado: string | undefined,
): Prueba {
  // The client of a client's own dashboard goes before the point's, and a period ignores the
  // client in its details.
  const buscado = enMayusculas(forzado || (temporal ? "" : details.clientId));
  if (buscado === "") return null;
  const cliente = porAlias.get(buscado);
  // An order may carry the id or the code, so both are accepted beside the text that was searched.
  const claves = new Set([buscado, cliente?.id, cliente?.codigo].map(enMayusculas));
  // A client without id or code would leave "" in the set, and orders without a client would then
  // match.
  claves.delete("");
  return ({ clienteId }) => claves.has(enMayusculas(clienteId));
}

function pruebaDeGrupo({ category, label, details }: ChartSelection, porAlias: ClientAliasMap): Prueba {
  // Hides the imported function of this name. Both sides go through `nombreEscrito` because a
  // label comes from the chart's written result, where a name may look different from the one in
  // the records.
  const enMayusculas = (texto: unknown) => nombreEscrito(aTexto(texto)).toUpperCase();
  if (category === "rutas") {
    const ruta = enMayusculas(details.routeName || label);
    return (pedido) => enMayusculas(clientRouteName(pedido, porAlias)) === ruta;
  }
  if (category === "segmentos") {
    const segmento = enMayusculas(label);
    return (pedido) => enMayusculas(segmentoDe(findClientForRecord(pedido, porAlias))) === segmento;
  }
  // Products are chosen by line in `lineaBuscada`, and clients by `pruebaDeCliente`.
  return null;
}

function conFrecuencia(pedidos: readonly PedidoKpi[], label: string, porAlias: ClientAliasMap): PedidoKpi[] {
  const rango = FREQUENCY_BUCKETS.find((uno) => uno.label === label);
  if (!rango) throw new RuleFailure("Rango de frecuencia no reconocido");
  const compradorDe = (pedido: PedidoKpi) => claveDeComprador(pedido, findClientForRecord(pedido, porAlias));
  // Counts purchases, but the filter below returns the buyer's other orders as well, so returns
  // still lower the sums. Three purchases fall in "2-3 compras", eleven in "+10 compras".
  const compras = sumarPor(pedidos.filter(esCompra), compradorDe, () => 1);
  return pedidos.filter((pedido) => {
    // Somebody without a purchase has 0 and fits no group, as the lowest begins at 1.
    const veces = compras.get(compradorDe(pedido)) ?? 0;
    return veces >= rango.desde && veces <= rango.hasta;
  });
}

function hechosDeEntregas(pedidos: readonly PedidoKpi[]): SelectionFacts {
  // Returns are tested apart from the stages, so the counts need not add up to `orders`.
  const en = (etapa: EtapaDeEntrega) => pedidos.filter((pedido) => etapaDeEntrega(pedido) === etapa).length;
  return {
    orders: pedidos.length,
    delivered: en("ENTREGADO"),
    dispatched: en("EN_CAMINO"),
    pending: en("PENDIENTE"),
    cancelled: en("ANULADO"),
    returns: pedidos.filter(esPedidoDevuelto).length,
  };
}

interface Fila extends Omit<SelectionFactsRow, "orders"> {
  /** Ids of the purchases, and their first and last day; empty where goods only came back. */
  compras: Set<string>;
  firstDate: string;
  lastDate: string;
}

/**
 * What one order brings to a row. Where `esCompra` is false the amount still counts, but neither
 * the order nor its day does.
 */
interface Movimiento {
  id: string;
  dia: string;
  esCompra: boolean;
}

/** The rows of a list, each fed by several orders. */
class Filas {
  private readonly filas = new Map<string, Fila>();

  /**
   * Adds to the row of `id`, creating it with the first name given. Returns the live row, so the
   * caller can set its description afterwards. Without `unidades` a new row has no units at all,
   * instead of a misleading 0.
   */
  sumar(id: string, nombre: string, movimiento: Movimiento, importe: number, unidades?: number): Fila {
    const fila = this.filas.get(id) ?? {
      id,
      name: nombre,
      amount: 0,
      compras: new Set<string>(),
      firstDate: "",
      lastDate: "",
      ...(unidades === undefined ? {} : { units: 0 }),
    };
    fila.amount += importe;
    if (unidades !== undefined) fila.units = (fila.units ?? 0) + unidades;
    if (movimiento.esCompra) {
      const { dia } = movimiento;
      // A set of ids: an order with two lines of the same product is one purchase in that row.
      fila.compras.add(movimiento.id);
      // "" sorts before any day, so the first day needs its own test for empty; the last day
      // doesn't.
      if (fila.firstDate === "" || dia < fila.firstDate) fila.firstDate = dia;
      if (dia > fila.lastDate) fila.lastDate = dia;
    }
    this.filas.set(id, fila);
    return fila;
  }

  ordenadas(describir: (fila: Fila) => string | undefined): SelectionFactsRow[] {
    return [...this.filas.values()].sort(deMayor("amount", "id")).map((fila) => {
      // Takes out the set and the first day, which are working data. The description is still made
      // from the full row and may use them.
      const { compras, firstDate: _primera, lastDate, ...datos } = fila;
      return {
        ...datos,
        ...(lastDate !== "" && { lastDate }),
        orders: compras.size,
        description: describir(fila),
      };
    });
  }
}

/** What the orders behind a point tell. Fails where the device doesn't hold the lines that it would need. */
export function computeSelectionFacts(
  seleccion: ChartSelection,
  pedidos: readonly PedidoKpi[],
  fuentes: FuentesDeHechos,
  metricKey: unknown,
): SelectionFacts {
  const { category, temporal } = seleccion;
  const filtrados = filterSelectionRecords(seleccion, pedidos, fuentes, metricKey);
  if (category === "entregas") return hechosDeEntregas(filtrados);
  const contados = category === "vendedores" ? filtrados.filter(esVendido) : filtrados;

  const clave = canonicalMetricKey(metricKey);
  const deProductos = category === "productos";
  // Made before the loop, so a product point without SKU fails even when there are no orders.
  const buscada = lineaBuscada(seleccion, clave);
  const porAlias = buildClientAliasMap(fuentes.clientes ?? []);
  const productos = productosPorSkuPlegado(fuentes.catalogo ?? []);
  const ids = new Set<string>();
  const referencias = new Set<string>();
  const rutas = new Set<string>();
  const ventasPorDia: Sumas = new Map();
  // Holds buyers for a product point and products for the others; `compradores` below sums whole
  // orders by buyer.
  const filas = new Filas();
  const compradores = new Filas();
  const buyers = new Set<string>();
  let sales = 0;
  let units = 0;

  for (const pedido of contados) {
    // Must come before anything of the order is added, as its lines feed units, references and
    // rows.
    exigirLineas(pedido);
    const id = aTexto(pedido.id);
    const dia = toDateKey(pedido.fecha);
    const movimiento = { id, dia, esCompra: esCompra(pedido) };
    const cliente = findClientForRecord(pedido, porAlias);
    const comprador = claveDeComprador(pedido, cliente);
    const nombre = nombreDeComprador(pedido, cliente);
    // For an order of 500 with a line of 120 for the chosen product, a product point adds 120 from
    // its lines and a month adds the 500.
    let importe = deProductos ? 0 : toMoneyNumber(pedido.total);
    let cuenta = !deProductos;
    for (const leida of leerPedido(pedido).lineas) {
      const producto = productos.get(leida.sku);
      if (!buscada(leida.sku, categoriaDe(producto))) continue;
      units += leida.units;
      referencias.add(leida.sku);
      if (deProductos) {
        cuenta = true;
        importe += leida.amount;
        filas.sumar(comprador, nombre, movimiento, leida.amount, leida.units);
      } else {
        const titulo = nombreDeProducto(producto, leida.nombre);
        const fila = filas.sumar(leida.sku, titulo, movimiento, leida.amount, leida.units);
        // Keeps the first presentation that isn't empty, even if later lines bring another.
        fila.description ||= presentacionConocida(leida.linea, producto);
      }
    }
    // An order without a matching line would otherwise add its id, its day and its buyer to a
    // product that it doesn't contain.
    if (!cuenta) continue;
    // Returned goods change the sales above zero or below, but an order that isn't a purchase
    // doesn't raise the count of orders.
    if (movimiento.esCompra) ids.add(id);
    sales += importe;
    sumar(ventasPorDia, dia, importe);
    if (temporal && category === "rutas") rutas.add(clientRouteName(pedido, porAlias));
    // Anonymous orders are already in sales, days and orders; they are kept out of the number of
    // customers and the list by buyer.
    if (comprador === SIN_CLIENTE) continue;
    if (movimiento.esCompra) buyers.add(comprador);
    const fila = compradores.sumar(comprador, nombre, movimiento, importe);
    fila.description = cliente?.codigo || comprador;
  }

  const deCompradores = category === "clientes" && (temporal || clave === "chart_frecuencia_compra");
  // Both lists come sorted by amount; the list of buyers also tells the first purchase within the
  // period, which may not be the client's first ever.
  const rows = deCompradores
    ? compradores.ordenadas(
        ({ description, firstDate }) =>
          `${description} · Primera compra del período: ${diaEscrito(firstDate)}`,
      )
    : filas.ordenadas(({ description }) => description || undefined);
  // In lists of buyers, rows without a purchase are dropped although their amounts stay in
  // `sales`. Lists of products keep such rows.
  return {
    sales,
    orders: ids.size,
    customers: buyers.size,
    units,
    references: referencias.size,
    ...hechosDeDias(ventasPorDia),
    ...(rutas.size > 0 ? { routeNames: [...rutas].sort(compararTextos) } : {}),
    rows: deCompradores || deProductos ? rows.filter(({ orders = 0 }) => orders > 0) : rows,
    listTitle: tituloDeLista(category, deCompradores),
  };
}

export function tituloDeLista(category: ChartSelection["category"], deCompradores = false): string {
  if (category === "productos" || deCompradores) return "Clientes compradores";
  return category === "vendedores" ? "Productos vendidos" : "Productos comprados";
}

/** Which lines belong to the point: those of a product, of a category, or all. */
function lineaBuscada({ category, temporal, details, label }: ChartSelection, clave: string) {
  // A period takes whole orders, whatever product its details may name.
  if (temporal) return () => true;
  if (clave === "chart_categorias_venta") {
    const categoria = enMayusculas(label);
    return (_sku: string, suya: string) => enMayusculas(nombreEscrito(suya)) === categoria;
  }
  // Folds the selected SKU alone; the line's is compared just as `leerPedido` gives it.
  const sku = enMayusculas(details.sku);
  if (sku !== "") return (suyo: string) => suyo === sku;
  // Going on would accept the lines of every product and show their sum as that of one.
  if (category === "productos") throw new RuleFailure("Falta el SKU del producto seleccionado.");
  return () => true;
}

/** An order with an amount but without lines would make every figure of products wrong, and nobody would see it. */
function exigirLineas({ id, total, items }: PedidoKpi): void {
  // An order of zero may lack lines, since there is no amount to explain; a negative total without
  // lines fails like a positive one.
  if (toMoneyNumber(total) === 0 || items?.length) return;
  throw new RuleFailure(
    `El pedido ${aTexto(id)} tiene importe, pero sus líneas no están disponibles en IndexedDB.`,
  );
}
