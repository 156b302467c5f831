/*
 * Turns the facts of a selection into the labelled, formatted tiles of a panel. factsToDetailTiles
 * lets teselasDe choose a builder by category; the builder lists its tiles in reading order, and
 * those that came out null are dropped at the end. Builders can therefore name a tile without
 * checking first that its figure is known, because the small writers pesos, cuenta, porcentaje and
 * puntaje answer null for a missing one. Labels are also keys: the leaders of a seller are looked
 * up by their exact text.
 */
import { formatCop } from "../../dinero";
import { contar } from "../../numero";
import { diaEscrito, diasEscritos } from "../../tiempo";
import type { ChartDetailCategory } from "../indicadores";
import { enPorcentaje, formatDecimalEsCo } from "../numeros";
import type { CustomerAnalysis, SelectionFacts } from "./hechos";

/** A figure behind a point of a chart, as its panel shows it. */
export interface DetailTile {
  label: string;
  value: string;
  description?: string;
}

type Tesela = DetailTile | null;
type Cifra = number | undefined;

/**
 * Makes a writer of tiles out of a number format. Undefined, NaN and infinite values give null,
 * while 0 is a figure like any other and gets its tile. An empty description is left out of the
 * object.
 */
const conCifra =
  (escribir: (valor: number) => string) =>
  (label: string, valor: Cifra, description?: string): Tesela =>
    valor === undefined || !Number.isFinite(valor)
      ? null
      : { label, value: escribir(valor), ...(description ? { description } : {}) };

const pesos = conCifra(formatCop);
const cuenta = conCifra(formatDecimalEsCo);
const porcentaje = conCifra(enPorcentaje);
const puntaje = conCifra((valor) => `${formatDecimalEsCo(valor)}/100`);

/** Nothing where it couldn't be divided. */
function entre(parte: Cifra, total: Cifra): Cifra {
  // A total of zero or less gives undefined, so the tile of the ratio disappears: sales of 100
  // over 0 orders show no average at all.
  return parte === undefined || total === undefined || total <= 0 ? undefined : parte / total;
}

function fecha(label: string, dia: string | undefined): Tesela {
  return dia ? { label, value: diaEscrito(dia) } : null;
}

/** What to tell of a selection, the most important first. What nobody knows is left out. */
export function factsToDetailTiles(categoria: ChartDetailCategory, hechos: SelectionFacts): DetailTile[] {
  return teselasDe(categoria, hechos).filter((tesela) => tesela !== null);
}

function teselasDe(categoria: ChartDetailCategory, hechos: SelectionFacts): Tesela[] {
  // The order of the checks decides: "clientes" without an analysis and "rutas" without visits
  // fall through to the tiles of sales.
  if (categoria === "clientes" && hechos.customerAnalysis)
    return deCompradores(hechos, hechos.customerAnalysis);
  if (categoria === "vendedores") return deVendedor(hechos);
  if (categoria === "pdv") return deAuditoria(hechos);
  if (categoria === "entregas") return deEntregas(hechos);
  if (categoria === "rutas" && hechos.visits !== undefined)
    return [cuenta("Visitas finalizadas", hechos.visits)];
  return deVentas(categoria, hechos);
}

function deCompradores(hechos: SelectionFacts, analisis: CustomerAnalysis): Tesela[] {
  const { individual, buyers, comparison } = analisis;
  const antes = comparison && diasEscritos(comparison.startDate, comparison.endDate);
  // Tiles that only make sense for a group of customers vanish when the selection is a single one.
  const deVarios = (...teselas: Tesela[]) => (individual ? [] : teselas);
  const comparadas = (...teselas: Tesela[]) => (comparison ? teselas : []);
  // Retention divides by the previous buyers, so a comparison without any is set aside for that
  // tile and for the customers who didn't repeat. With 40 previous buyers and 30 retained it shows
  // 75 %. The variations still use comparison itself.
  const previos = comparison && comparison.previousBuyers > 0 ? comparison : undefined;
  return [
    pesos("Ventas del período", hechos.sales),
    ...deVarios(cuenta("Clientes compradores", buyers)),
    individual ? pesos("Compra promedio por pedido", entre(hechos.sales, hechos.orders)) : null,
    ...deVarios(
      ...comparadas(
        cuenta("Primera compra registrada", analisis.firstRecorded),
        cuenta("Clientes recurrentes", analisis.returning),
      ),
      cuenta("Clientes con varias compras", analisis.repeatBuyers),
      buyers > 5 ? porcentaje("Venta concentrada en los 5 principales", analisis.topFiveShare) : null,
      porcentaje(
        "Retención de compradores",
        previos && (previos.retained / previos.previousBuyers) * 100,
        antes,
      ),
      cuenta("Clientes que no repitieron", previos?.notRepeated, antes),
      porcentaje("Variación de compradores", comparison?.buyerChange, antes),
    ),
    porcentaje("Variación de ventas", comparison?.salesChange, antes),
    cuenta("Pedidos", hechos.orders),
    cuenta("Referencias compradas", hechos.references),
  ];
}

/**
 * These texts must equal the labels of the leaders letter by letter. Their order here is the order
 * of the tiles.
 */
const LIDERES_DE_VENDEDOR = [
  "Mejor ruta",
  "Producto más vendido por cantidad",
  "Producto con mayor venta en dinero",
  "Mejor cliente",
];

function deVendedor(hechos: SelectionFacts): Tesela[] {
  const { sales, orders, bestDay, cancelledAmount, leaders = [] } = hechos;
  return [
    pesos("Total ventas", sales),
    porcentaje("Entrega exitosa", hechos.deliverySuccessPercent),
    cuenta(
      "Número de anulados",
      hechos.cancelled,
      cancelledAmount === undefined ? undefined : formatCop(cancelledAmount),
    ),
    pesos("Venta promedio por pedido", entre(sales, orders)),
    cuenta("Unidades vendidas", hechos.units),
    cuenta("Clientes con venta efectiva", hechos.effectiveCustomers),
    ...LIDERES_DE_VENDEDOR.map((label): Tesela => {
      // A leader that is missing from the facts leaves a null, and one whose label isn't in the
      // list isn't shown.
      const lider = leaders.find((uno) => uno.label === label);
      return lider ? teselaDeLider(lider, lider.description) : null;
    }),
    pesos("Día con mejor venta", bestDay?.amount, bestDay && diaEscrito(bestDay.date)),
  ];
}

type Lider = NonNullable<SelectionFacts["leaders"]>[number];

function teselaDeLider({ label, name, amount }: Lider, explicacion?: string): DetailTile {
  // The explanation goes before the amount, and with neither of them the tile has no description.
  const description = explicacion || (amount === undefined ? "" : formatCop(amount));
  return { label, value: name, ...(description ? { description } : {}) };
}

function deAuditoria(hechos: SelectionFacts): Tesela[] {
  return [
    puntaje("Puntaje de auditoría", hechos.score),
    cuenta("Auditorías", hechos.audits),
    cuenta("Establecimientos evaluados", hechos.customers),
    puntaje("Puntaje mínimo", hechos.minimum),
    puntaje("Puntaje máximo", hechos.maximum),
    ...(hechos.criteria ?? []).map(({ name, score, samples }) =>
      puntaje(name, score, samples === undefined ? undefined : contar(samples, "evaluación", "evaluaciones")),
    ),
  ];
}

function deEntregas(hechos: SelectionFacts): Tesela[] {
  // The share is taken over delivered orders, not over the whole period: 45 perfect of 50
  // delivered give 90 %. With none delivered it is undefined and the tile goes; a share of 0
  // passes through the && below as 0 and is shown.
  const completas = entre(hechos.perfect, hechos.delivered);
  return [
    cuenta("Pedidos del período", hechos.orders),
    cuenta("Entregados", hechos.delivered),
    cuenta("Despachados", hechos.dispatched),
    cuenta("Pendientes", hechos.pending),
    cuenta("Anulados", hechos.cancelled),
    cuenta("Devoluciones y anulaciones", hechos.returns),
    porcentaje(
      "Entrega completa",
      completas && completas * 100,
      "Sobre pedidos entregados; no mide puntualidad",
    ),
  ];
}

function deVentas(categoria: ChartDetailCategory, hechos: SelectionFacts): Tesela[] {
  const { sales, orders, customers, units, bestDay, leaders = [] } = hechos;
  const deProductos = categoria === "productos";
  const deClientes = categoria === "clientes";
  // Keeps a group of tiles for some categories only, without breaking the order of the list. The
  // tiles are built even when the condition is false, which is harmless because the writers only
  // format.
  const para = (condicion: boolean, ...teselas: Tesela[]) => (condicion ? teselas : []);
  return [
    pesos(deProductos ? "Venta del producto / selección" : "Venta de la selección", sales),
    porcentaje("Participación en el período", hechos.participation),
    cuenta("Pedidos", orders),
    pesos(deProductos ? "Venta del producto por pedido" : "Venta promedio por pedido", entre(sales, orders)),
    cuenta("Clientes compradores", customers),
    ...para(deProductos || categoria === "ventas", cuenta("Unidades vendidas", units)),
    ...para(deProductos || deClientes, cuenta("Referencias compradas", hechos.references)),
    ...para(deProductos, pesos("Venta promedio por unidad", entre(sales, units))),
    ...para(
      deClientes,
      cuenta("Pedidos por cliente", entre(orders, customers)),
      pesos("Compra promedio por cliente", entre(sales, customers)),
    ),
    ...para(categoria === "ventas", ...deMeta(hechos)),
    ...para(
      deClientes || deProductos,
      fecha("Primera compra del período", hechos.firstDate),
      fecha("Última compra del período", hechos.lastDate),
    ),
    cuenta("Días con venta", hechos.daysWithSales),
    pesos("Mejor día por venta", bestDay?.amount, bestDay && diaEscrito(bestDay.date)),
    ...leaders.map((lider) => teselaDeLider(lider)),
  ];
}

/** The goal may be that of a longer period than was touched: then its own sales are measured against it. */
function deMeta({ goal = 0, goalProgressSales, sales }: SelectionFacts): Tesela[] {
  if (goal <= 0) return [];
  // With a goal of 200, sales of 50 and goalProgressSales of 120, the progress is 60 % and 80 is
  // missing. With 250 sold it is 125 %, and the missing part stops at 0 instead of going negative.
  const vendido = goalProgressSales ?? sales;
  // The accumulated sales get a tile only when they differ from the selection's sales, which would
  // otherwise appear twice.
  const aparte = goalProgressSales !== undefined && goalProgressSales !== sales;
  return [
    pesos("Meta asignada", goal, "Meta del período principal"),
    aparte ? pesos("Venta acumulada del período", vendido, "Base real utilizada para medir la meta") : null,
    porcentaje(
      "Cumplimiento",
      vendido === undefined ? undefined : (vendido / goal) * 100,
      "Avance acumulado del período principal",
    ),
    pesos(
      "Faltante para la meta",
      vendido === undefined ? undefined : Math.max(0, goal - vendido),
      "Descuenta todo lo vendido en el período principal",
    ),
  ];
}
