/*
 * Adds an analysis of buyers to facts that were computed before for the same selection. The orders
 * are filtered once for the selection's own window and once for the window before it, and each set
 * is folded into a map from buyer key to totals. The same key also indexes the first purchases, so
 * counts, comparison and rows agree on who is who. An open-ended selection has no window before
 * it, and then the comparison is left out.
 */
import { formatCop } from "../../dinero";
import { sumaDe } from "../../numero";
import { aTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { ventanaAnterior } from "../calculo/proveedores";
import { GLOBAL_START, toDateKey } from "../calendario/periodos";
import type { PedidoKpi } from "../contexto";
import type { ChartSelection } from "../graficos/punto";
import { canonicalMetricKey } from "../indicadores";
import {
  buildClientAliasMap,
  type ClientAliasMap,
  findClientForRecord,
  SIN_CLIENTE,
} from "../lectura/clientes";
import { esCompra, esPedidoDevuelto } from "../lectura/estados";
import { enPorcentaje, toMoneyNumber } from "../numeros";
import { deMayor } from "../sumas";
import type { CustomerAnalysis, SelectionFacts, SelectionFactsRow } from "./hechos";
import {
  claveDeComprador,
  type FuentesDeHechos,
  filterSelectionRecords,
  nombreDeComprador,
} from "./hechosDePedidos";

interface Comprador {
  nombre: string;
  /** His purchases, also those that came back, and what all his orders come to. */
  pedidos: number;
  importe: number;
  /** Ids of those that he kept. */
  compras: Set<string>;
  /**
   * Day of the latest purchase kept; "" sorts before any date, so the first such purchase replaces
   * it.
   */
  ultima: Dia;
}

interface Ventana {
  /**
   * Includes orders without a known buyer and buyers dropped from the map, so it can differ from
   * the sum of the buyers' amounts.
   */
  ventas: number;
  compradores: ReadonlyMap<string, Comprador>;
}

/**
 * Turns the marker for "no client" into "", which callers skip; otherwise all anonymous orders
 * would count as one large buyer.
 */
function claveConocida(pedido: PedidoKpi, porAlias: ClientAliasMap): string {
  const clave = claveDeComprador(pedido, findClientForRecord(pedido, porAlias));
  return clave === SIN_CLIENTE ? "" : clave;
}

/**
 * Adds who bought: newly, again, or no longer, against the window before. `pedidos` must reach back to the beginning
 * of the records, else everybody looks new.
 */
export function analyzeSelectionCustomers(
  seleccion: ChartSelection,
  pedidos: readonly PedidoKpi[],
  fuentes: FuentesDeHechos,
  metricKey: unknown,
  hechos: SelectionFacts,
): SelectionFacts {
  const { startDate, endDate, temporal, details } = seleccion;
  const porAlias = buildClientAliasMap(fuentes.clientes ?? []);
  // The window is spread last, so it replaces the dates while category, label and details of the
  // selection stay.
  const compradoresEn = (ventana: { startDate: Dia; endDate: Dia }) =>
    leerVentana(filterSelectionRecords({ ...seleccion, ...ventana }, pedidos, fuentes, metricKey), porAlias);
  // Reads the whole list of orders, not the filtered ones: a client who bought earlier on another
  // route or another product is still returning.
  const primeras = primerasCompras(pedidos, endDate, porAlias);
  const desdeSiempre = startDate === GLOBAL_START;
  // With a start of 2026-03-01, a first purchase on 2026-02-10 makes a client returning and one on
  // 2026-03-09 doesn't. Without a known first day the start stands in, and it isn't before itself.
  const esRecurrente = (clave: string) => !desdeSiempre && (primeras.get(clave) ?? startDate) < startDate;

  const actual = compradoresEn(seleccion);
  const dias = desdeSiempre ? null : ventanaAnterior(startDate, endDate);
  const anterior = dias && { ...compradoresEn({ startDate: dias.start, endDate: dias.end }), dias };
  const claves = [...actual.compradores.keys()];
  const returning = claves.filter(esRecurrente).length;
  // Shares and changes are left out, not set to zero, when their divisor isn't positive.
  const analisis: CustomerAnalysis = {
    individual: Boolean(fuentes.forcedContextId || (!temporal && details.clientId)),
    buyers: claves.length,
    firstRecorded: desdeSiempre ? 0 : claves.length - returning,
    returning,
    repeatBuyers: [...actual.compradores.values()].filter(({ compras }) => compras.size > 1).length,
    ...(actual.ventas > 0 ? { topFiveShare: parteDeCinco(actual) } : {}),
    ...(anterior ? { comparison: comparar(actual, anterior) } : {}),
  };
  // Other points keep the rows and the title that came in with `hechos`; here both are replaced
  // because they are spread after it.
  const porComprador = temporal || canonicalMetricKey(metricKey) === "chart_frecuencia_compra";
  return {
    ...hechos,
    ...(porComprador
      ? {
          rows: filasDeCompradores(actual, anterior, (clave) =>
            desdeSiempre
              ? "Comprador del historial"
              : esRecurrente(clave)
                ? "Recurrente"
                : "Primera compra registrada",
          ),
          listTitle: "Clientes y evolución de compras",
        }
      : {}),
    customerAnalysis: analisis,
  };
}

function primerasCompras(
  pedidos: readonly PedidoKpi[],
  hasta: Dia,
  porAlias: ClientAliasMap,
): Map<string, Dia> {
  const primeras = new Map<string, Dia>();
  for (const pedido of pedidos) {
    const dia = toDateKey(pedido.fecha);
    if (dia === "" || dia > hasta || !esCompra(pedido)) continue;
    // A purchase that came back doesn't make anybody a client, so a later one that is kept still
    // counts as the first.
    if (esPedidoDevuelto(pedido)) continue;
    const clave = claveConocida(pedido, porAlias);
    // Days are ISO text, so comparing text compares dates; "9999" sorts after them and lets the
    // first one in.
    if (clave !== "" && dia < (primeras.get(clave) ?? "9999")) primeras.set(clave, dia);
  }
  return primeras;
}

/** Returned orders take part in the sums, but who only returned bought nothing. */
function leerVentana(pedidos: readonly PedidoKpi[], porAlias: ClientAliasMap): Ventana {
  const compradores = new Map<string, Comprador>();
  let ventas = 0;
  for (const pedido of pedidos) {
    const importe = toMoneyNumber(pedido.total);
    // Added before the check for a buyer, so that anonymous orders still count in the window's
    // sales.
    ventas += importe;
    const cliente = findClientForRecord(pedido, porAlias);
    const clave = claveConocida(pedido, porAlias);
    if (clave === "") continue;
    const comprador = compradores.get(clave) ?? {
      nombre: nombreDeComprador(pedido, cliente),
      pedidos: 0,
      importe: 0,
      compras: new Set<string>(),
      ultima: "",
    };
    comprador.importe += importe;
    if (esCompra(pedido)) comprador.pedidos++;
    if (esCompra(pedido) && !esPedidoDevuelto(pedido)) {
      // A set of ids, so an order that appears twice is one purchase when repeat buyers are
      // counted.
      comprador.compras.add(aTexto(pedido.id));
      const dia = toDateKey(pedido.fecha);
      if (dia > comprador.ultima) comprador.ultima = dia;
    }
    compradores.set(clave, comprador);
  }
  // Drops buyers whose orders all came back, after their amounts have already entered `ventas`.
  return { ventas, compradores: new Map([...compradores].filter(([, { compras }]) => compras.size > 0)) };
}

/**
 * Needs sales above zero, which the caller checks. Buyers of 300, 250, 200, 100, 100 and 50 in
 * sales of 1000 give 950 / 1000, that is 95.
 */
function parteDeCinco({ ventas, compradores }: Ventana): number {
  const mayores = [...compradores.values()]
    .map(({ importe }) => importe)
    .sort((a, b) => b - a)
    .slice(0, 5);
  return (sumaDe(mayores) / ventas) * 100;
}

function comparar(
  actual: Ventana,
  anterior: Ventana & { dias: { start: Dia; end: Dia } },
): CustomerAnalysis["comparison"] {
  const previousBuyers = anterior.compradores.size;
  const buyers = actual.compradores.size;
  // Buyers of both windows; the remaining former buyers are `notRepeated`. Buyers who are new to
  // the window affect neither figure.
  const retained = [...anterior.compradores.keys()].filter((clave) => actual.compradores.has(clave)).length;
  return {
    startDate: anterior.dias.start,
    endDate: anterior.dias.end,
    previousBuyers,
    retained,
    notRepeated: previousBuyers - retained,
    ...(anterior.ventas > 0 ? { salesChange: cambio(actual.ventas, anterior.ventas) } : {}),
    ...(previousBuyers > 0 ? { buyerChange: cambio(buyers, previousBuyers) } : {}),
  };
}

/**
 * Percent of change against the former value, which must not be zero; callers test that first.
 * From 200 to 150 gives -25.
 */
function cambio(actual: number, anterior: number): number {
  return ((actual - anterior) / anterior) * 100;
}

function filasDeCompradores(
  actual: Ventana,
  anterior: Ventana | null,
  situacionDe: (clave: string) => string,
): SelectionFactsRow[] {
  // The set joins both windows without duplicates, so clients who stopped buying also get a row,
  // with amount 0 and their name and last day from the former window.
  const claves = new Set([...actual.compradores.keys(), ...(anterior?.compradores.keys() ?? [])]);
  const filas = [...claves].map((clave): SelectionFactsRow => {
    const ahora = actual.compradores.get(clave);
    const antes = anterior?.compradores.get(clave);
    const partes = [clave, ahora ? situacionDe(clave) : "No compró en el período"];
    if (anterior) partes.push(`Compra anterior: ${formatCop(antes?.importe ?? 0)}`);
    if (ahora && antes && antes.importe > 0) {
      partes.push(`Variación: ${enPorcentaje(cambio(ahora.importe, antes.importe))}`);
    }
    return {
      id: clave,
      name: (ahora ?? antes)?.nombre ?? clave,
      amount: ahora?.importe ?? 0,
      orders: ahora?.pedidos ?? 0,
      lastDate: ahora?.ultima || antes?.ultima,
      description: partes.join(" · "),
    };
  });
  return filas.sort(deMayor("amount", "id"));
}
