/*
 * Works out the figures, leading names and rankings for one chart point in a period.
 * `hechosDePunto` starts from the facts the metric wrote in the point's first detail and, when
 * that detail has a transactions array, lays over them what the rows of the period add up to.
 * `segmentRows` ranks segments without looking at a period, so a caller who wants only some days
 * has to narrow the point first. Its rows are then handed to `topSegmentText`, which takes the
 * first as the leader and relies on their order.
 */
import { formatCop } from "../../dinero";
import { aNumero } from "../../numero";
import { aTexto, compararTextos, enMinusculas, primerPresente, primerTexto } from "../../texto";
import { toDateKey } from "../calendario/periodos";
import type { ChartDetailCategory } from "../indicadores";
import { presentacionAnotada } from "../lectura/lineas";
import { deMayor } from "../sumas";
import { porcentajeDe } from "./modelos";
import { isDayInRange, type RangoGrafico } from "./periodosGrafico";
import { type ChartDataPoint, type DetallePunto, primerDetalle, registrosDe } from "./punto";

/** What is known about the point of a chart that somebody touched: from its transactions, else from its own facts. */

/** Stands for every name that isn't known. */
export const SIN_NOMBRE = "N/A";

export interface FilaDeRanking {
  name: string;
  amount: number;
  units: number;
  presentacion: string;
  /**
   * City and hood come from the last row of the group that has them, while `presentacion` keeps
   * the first one found.
   */
  city: string;
  hood: string;
}

export interface HechosDePunto {
  numericValue: number;
  /**
   * The metric's own figure, except under `clientes`, where a non-zero sum of the period's
   * transactions replaces it.
   */
  ventasPeriodo: number;
  pedidos: number;
  clientesAtendidos: number;
  ticketPromedio: number;
  unidades: number;
  meta: number;
  /** Whole per cent of `meta`; 0 without one. */
  cumplimiento: number;
  topCliente: string;
  topProducto: string;
  topCategoria: string;
  topVendedor: string;
  zona: string;
  /**
   * The three rankings are empty when the detail has no transactions array.
   */
  clientes: readonly FilaDeRanking[];
  productos: readonly FilaDeRanking[];
  vendedores: readonly FilaDeRanking[];
}

export function hechosDePunto(
  punto: ChartDataPoint,
  category: ChartDetailCategory,
  rango: RangoGrafico,
): HechosDePunto {
  const detalle = primerDetalle(punto);
  // Computed even when there are transactions, since it supplies the quota and the names that the
  // rows leave blank.
  const propios = hechosPropios(detalle);
  // Only a missing array falls back to the metric's facts. An empty one goes on and gives zeros,
  // so a period without sales doesn't show figures from elsewhere.
  if (!Array.isArray(detalle.transactions)) return propios;
  const transacciones = [...registrosDe(detalle, "transactions")].filter(({ date }) =>
    isDayInRange(toDateKey(date), rango),
  );
  const { nombres, ...cifras } = hechosDeTransacciones(transacciones, propios.meta);
  // Order matters: names found in the rows replace the metric's, and those dropped by
  // `soloConocidos` leave the metric's in place.
  const conNombres = { ...propios, ...soloConocidos(nombres) };
  // Clients are counted by the metric itself, whose transactions may be cut.
  if (category !== "clientes") return { ...conNombres, ...cifras };
  const { clientes, productos, vendedores } = cifras;
  // A sum of 0 counts as no answer here, so the metric's own sales stay.
  const ventasPeriodo = cifras.numericValue || propios.ventasPeriodo;
  return { ...conNombres, clientes, productos, vendedores, ventasPeriodo };
}

function hechosPropios(detalle: DetallePunto): HechosDePunto {
  // Alternative field names are tried in the order given, so `clientesAtendidos` goes before
  // `clientesActivos`.
  const numero = (...campos: string[]) => aNumero(primerPresente(detalle, campos));
  const nombre = (...campos: string[]) => primerTexto(detalle, campos) || SIN_NOMBRE;
  const numericValue = numero("numericValue");
  const meta = numero("meta");
  return {
    numericValue,
    ventasPeriodo: numero("ventasPeriodo"),
    pedidos: numero("pedidos"),
    clientesAtendidos: numero("clientesAtendidos", "clientesActivos"),
    ticketPromedio: numero("ticketPromedio"),
    unidades: numero("unidadesVendidas", "unidades"),
    meta,
    cumplimiento: meta > 0 ? Math.round(porcentajeDe(numericValue, meta)) : 0,
    topCliente: nombre("topCliente", "clienteTop"),
    topProducto: nombre("topProducto"),
    topCategoria: nombre("topCategoria"),
    topVendedor: nombre("topVendedor"),
    zona: nombre("zona", "topZona"),
    clientes: [],
    productos: [],
    vendedores: [],
  };
}

/**
 * The quota is passed in because it belongs to the point and not to its rows. Names are returned
 * apart from the figures, with an empty string for unknown, so that the caller can merge them by
 * another rule.
 */
function hechosDeTransacciones(transacciones: readonly DetallePunto[], meta: number) {
  const numericValue = sumar(transacciones, "amount");
  const pedidos = distintos(transacciones, "orderId");
  // Sales without a client name are gathered under "Desconocido" so that their amount stays in the
  // ranking. Equal amounts are settled by units and then by name, which keeps the order stable
  // between runs.
  const clientes = agrupar(transacciones, ({ clientName }) => aTexto(clientName) || "Desconocido", {
    exacto: true,
  }).sort((a, b) => b.amount - a.amount || b.units - a.units || compararTextos(a.name, b.name));
  // Rows with neither product name nor sku are left out of this ranking, though their amounts
  // still count in `numericValue`.
  const productos = porImporte(agrupar(transacciones, (fila) => primerTexto(fila, ["productName", "sku"])));
  const vendedores = porImporte(
    agrupar(transacciones, (fila) => primerTexto(fila, ["salespersonName"]) || "No asignado"),
  );
  const [producto] = productos;
  return {
    numericValue,
    pedidos,
    clientesAtendidos: distintos(transacciones, "clientId"),
    ticketPromedio: pedidos > 0 ? numericValue / pedidos : 0,
    unidades: sumar(transacciones, "units"),
    cumplimiento: meta > 0 ? Math.round(porcentajeDe(numericValue, meta)) : 0,
    clientes,
    productos,
    vendedores,
    nombres: {
      topCliente: clientes[0]?.name ?? "",
      topProducto: producto ? [producto.name, producto.presentacion].filter(Boolean).join(" - ") : "",
      topCategoria: masFrecuente(transacciones, ["category"]),
      topVendedor: vendedores[0]?.name ?? "",
      zona: masFrecuente(transacciones, ["zone", "zona"]),
    },
  };
}

/**
 * Removes empty names altogether. Spreading a key that holds "" would wipe out the name it is laid
 * over.
 */
function soloConocidos<Nombres extends { [campo: string]: string }>(nombres: Nombres): Partial<Nombres> {
  const conocidos: Partial<Nombres> = {};
  for (const campo in nombres) if (nombres[campo] !== "") conocidos[campo] = nombres[campo];
  return conocidos;
}

function sumar(filas: readonly DetallePunto[], campo: string): number {
  return filas.reduce((total, fila) => total + aNumero(fila[campo]), 0);
}

/**
 * Rows without a value don't count: orders "1", "1", "" and "2" make 2.
 */
function distintos(filas: readonly DetallePunto[], campo: string): number {
  return new Set(filas.map((fila) => aTexto(fila[campo])).filter((valor) => valor !== "")).size;
}

/**
 * One row a name, however its case was typed; it keeps the form that was written first. Names that come from a register
 * are `exacto`: "LA 14" and "La 14" are two clients there.
 */
function agrupar(
  filas: readonly DetallePunto[],
  nombreDe: (fila: DetallePunto) => string,
  { exacto = false } = {},
): FilaDeRanking[] {
  const grupos = new Map<string, FilaDeRanking>();
  for (const fila of filas) {
    const name = nombreDe(fila).trim();
    if (name === "") continue;
    const clave = exacto ? name : name.toLowerCase();
    // The row created here is changed in place by the lines below, so storing it again for a known
    // key alters nothing, not even the order of the groups.
    const grupo = grupos.get(clave) ?? { name, amount: 0, units: 0, presentacion: "", city: "", hood: "" };
    grupos.set(clave, grupo);
    grupo.amount += aNumero(fila.amount);
    grupo.units += aNumero(fila.units);
    grupo.presentacion ||= presentacionAnotada(fila);
    grupo.city = aTexto(fila.city) || grupo.city;
    grupo.hood = aTexto(fila.hood) || grupo.hood;
  }
  return [...grupos.values()];
}

/**
 * Sorts in place, which is harmless only because `agrupar` has just built the array; don't pass in
 * one that somebody else holds.
 */
function porImporte(filas: FilaDeRanking[]): FilaDeRanking[] {
  return filas.sort(deMayor("amount", "name"));
}

/**
 * Counts rows, not amounts: two small sales in one category beat a single large one in another.
 */
function masFrecuente(filas: readonly DetallePunto[], campos: readonly string[]): string {
  const cuenta = new Map<string, number>();
  for (const fila of filas) {
    const valor = primerTexto(fila, campos);
    if (valor !== "") cuenta.set(valor, (cuenta.get(valor) ?? 0) + 1);
  }
  let mejor = "";
  // The empty string is never a key, so the first value has to beat 0. The strict comparison
  // leaves a tie with the value that was seen first.
  for (const [valor, veces] of cuenta) if (veces > (cuenta.get(mejor) ?? 0)) mejor = valor;
  return mejor;
}

export interface FilaDeSegmento {
  name: string;
  amount: number;
  clients: number;
  orders: number;
  /**
   * From transactions, the first zone found in the order of the segment's rows.
   */
  topZona: string;
  percentage: number;
}

/** The segments behind a point, from all its transactions, else as the metric ranked them. */
export function segmentRows(punto: ChartDataPoint): FilaDeSegmento[] {
  const detalle = primerDetalle(punto);
  const grupos = new Map<string, DetallePunto[]>();
  for (const fila of registrosDe(detalle, "transactions")) {
    // Rows without a segment are skipped, so neither the rows nor the total behind the percentages
    // includes them.
    const clave = enMinusculas(fila.segment);
    if (clave !== "") grupos.set(clave, [...(grupos.get(clave) ?? []), fila]);
  }
  // Each group has at least one row, so `filas[0]` exists and gives the spelling to show.
  const deTransacciones = [...grupos.values()].map((filas) => ({
    name: primerTexto(filas[0], ["segment"]),
    amount: sumar(filas, "amount"),
    clients: distintos(filas, "clientId"),
    orders: distintos(filas, "orderId"),
    topZona: filas.map((fila) => primerTexto(fila, ["zone", "zona"])).find(Boolean) ?? SIN_NOMBRE,
  }));
  // The metric's ranking is used when no transaction names a segment, even if there are
  // transactions. It keeps the order it came in, and entries without a name are dropped.
  const filas =
    deTransacciones.length > 0
      ? deTransacciones.sort(deMayor("amount", "name"))
      : [...registrosDe(detalle, "segmentRanking")].flatMap((fila) => {
          const name = primerTexto(fila, ["name"]);
          if (name === "") return [];
          const { amount, clients, orders } = fila;
          const cifras = { amount: aNumero(amount), clients: aNumero(clients), orders: aNumero(orders) };
          return [{ name, ...cifras, topZona: primerTexto(fila, ["topZona"]) || SIN_NOMBRE }];
        });
  // Shares are taken of the rows listed, not of the point's value: 600 and 200 give 75 and 25 per
  // cent.
  const total = filas.reduce((suma, { amount }) => suma + amount, 0);
  return filas.map((fila) => ({ ...fila, percentage: porcentajeDe(fila.amount, total) }));
}

/** The segment that leads, with what it brought. */
export function topSegmentText(
  punto: ChartDataPoint,
  category: ChartDetailCategory,
  filas: readonly FilaDeSegmento[],
): string {
  if (category !== "clientes" && category !== "segmentos" && category !== "vendedores") return SIN_NOMBRE;
  const detalle = primerDetalle(punto);
  const propio = primerTexto(detalle, ["topSegmento"]);
  // For sellers with transactions the ranked rows take precedence over the segment that the metric
  // wrote down.
  const deFilas = category === "vendedores" && Array.isArray(detalle.transactions);
  // The metric's segment is used if it is a real name, and also for sellers when the rows turn out
  // empty. A stored "N/A" counts as no name and lets the first row answer.
  if (propio !== "" && propio !== SIN_NOMBRE && !(deFilas && filas[0])) {
    return conImporte(propio, aNumero(detalle.topSegmentoMonto));
  }
  return filas[0] ? conImporte(filas[0].name, filas[0].amount) : SIN_NOMBRE;
}

function conImporte(nombre: string, importe: number): string {
  // An amount of 0 or less is left out, so the name stands alone.
  return importe > 0 ? `${nombre} - ${formatCop(importe)}` : nombre;
}
