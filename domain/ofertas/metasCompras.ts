/*
 * Decides whether a client's purchases reach the goal that a rule sets, and says so in a sentence.
 * A rule's loose `valor` is first given its defaults and then checked; the same checks serve
 * whoever edits a rule and the evaluation itself. The evaluation turns orders and returns into
 * history rows, keeps those of the period, and gives up as undecided if one of them lacks the
 * detail it needs. What remains is summed, or taken invoice by invoice, compared with the goal and
 * worded. Nothing is kept between calls.
 */
import { cents, formatCopExacto } from "../dinero";
import { aNumero, enCifras, sumaDe } from "../numero";
import { aTexto } from "../texto";
import { type Dia, esDia, finDeMes } from "../tiempo";
import type { Compra } from "./compras";
import { type Control, mensajesDe } from "./controles";
import {
  agregarHistorialCompras,
  type ComprasQueCuentan,
  type FilaHistorialCompras,
} from "./historialCompras";
import { leer, type PorLeer } from "./lectura";
import type { EstrategiaComercial, ReglaActivacion } from "./registros";

/**
 * What is read from each history row. FACTURAS and PRODUCTOS are counts and take whole goals; the
 * other two accept fractions.
 */
type Metrica = "FACTURAS" | "IMPORTE" | "UNIDADES" | "PRODUCTOS";

export interface CriterioMetaCompras {
  id: string;
  nombre: string;
  /**
   * Ends the progress sentence, as in "Lleva 2 de 3 facturas."
   */
  unidad: string;
  metrica: Metrica;
  /** Measures each purchase by itself; the others add up those of the period. */
  individual?: true;
}

/**
 * The one list of goals: validation, evaluation and `esCriterioMetaCompras` all look ids up here,
 * so a new entry is accepted everywhere as soon as its `metrica` can be measured.
 */
export const criteriosMetaCompras: readonly CriterioMetaCompras[] = [
  {
    id: "CLIENTE_FACTURAS_PERIODO",
    nombre: "Clientes que completen un número de facturas",
    unidad: "facturas",
    metrica: "FACTURAS",
  },
  {
    id: "CLIENTE_MONTO_ACUMULADO",
    nombre: "Clientes que acumulen un importe de compras",
    unidad: "pesos acumulados",
    metrica: "IMPORTE",
  },
  {
    id: "CLIENTE_UNIDADES_ACUMULADAS",
    nombre: "Clientes que acumulen unidades compradas",
    unidad: "unidades acumuladas",
    metrica: "UNIDADES",
  },
  {
    id: "CLIENTE_MONTO_FACTURA",
    nombre: "Clientes que alcancen un importe en una sola factura",
    unidad: "pesos en una factura",
    metrica: "IMPORTE",
    individual: true,
  },
  {
    id: "CLIENTE_UNIDADES_FACTURA",
    nombre: "Clientes que compren unidades en una sola factura",
    unidad: "unidades en una factura",
    metrica: "UNIDADES",
    individual: true,
  },
  {
    id: "CLIENTE_PRODUCTOS_FACTURA",
    nombre: "Clientes que compren productos diferentes en una sola factura",
    unidad: "productos diferentes",
    metrica: "PRODUCTOS",
    individual: true,
  },
];

/**
 * The ids are what validation accepts. `periodoDe` has a case for each but HISTORICO, which takes
 * its default branch; another id added here without a case would silently measure the whole
 * history.
 */
export const periodosMetaCompras = [
  { id: "HISTORICO", nombre: "Todo el historial" },
  { id: "MES", nombre: "Mes actual" },
  { id: "VIGENCIA", nombre: "Vigencia de la acción" },
  { id: "FECHAS", nombre: "Fechas específicas" },
] as const;

/** The goal that a rule carries in its `valor`. */
interface MetaCompras {
  /**
   * Left unknown because the rule may hold anything; `esMeta` accepts numbers and nothing else.
   */
  cantidad: unknown;
  periodo: string;
  estado: string;
  /** First and last day of the period FECHAS. */
  inicio: string;
  fin: string;
}

export interface ResultadoMetaCompras {
  /**
   * True implies `conocido`, since an undecided goal is reported as not reached.
   */
  cumple: boolean;
  /** Whether the history allowed to decide. */
  conocido: boolean;
  /**
   * The best single invoice or the sum of the period, rounded and not below zero; 0 when
   * undecided.
   */
  actual: number;
  meta: number;
  /**
   * The goal less `actual`, not below zero. When undecided it is the whole goal.
   */
  faltante: number;
  texto: string;
}

export interface OpcionesMetaCompras {
  /** The client's orders and returns. */
  pedidos: readonly Compra[] | undefined;
  /**
   * Also the last day that counts: each period is cut off here, so later purchases stay out.
   */
  fecha: Dia;
  /** The day whose month MES measures; `fecha` when absent. */
  fechaPeriodo?: Dia;
  /** Its validity is the period VIGENCIA. */
  oferta?: EstrategiaComercial;
  /** The purchase that is being made. */
  actual?: Compra;
}

/**
 * The largest goal accepted, itself included.
 */
const META_MAXIMA = 1_000_000_000_000;
const TOLERANCIA = 0.000001;

export function esCriterioMetaCompras(criterio: unknown): boolean {
  return criteriosMetaCompras.some(({ id }) => id === criterio);
}

/**
 * Fills in the defaults, the whole history and invoiced purchases, just for null or absent fields.
 * `cantidad` passes through unconverted so that validation sees its real type.
 */
function normalizarMetaCompras(regla: PorLeer<ReglaActivacion>): MetaCompras {
  const { cantidad, periodo, estado, inicio, fin } = leer<MetaCompras>(regla.valor);
  return {
    cantidad,
    periodo: aTexto(periodo ?? "HISTORICO"),
    estado: aTexto(estado ?? "FACTURADAS"),
    inicio: aTexto(inicio),
    fin: aTexto(fin),
  };
}

export function validarMetaCompras(regla: PorLeer<ReglaActivacion>): string[] {
  const criterio = criteriosMetaCompras.find(({ id }) => id === regla.criterio);
  // Returns at once because the check of the quantity depends on the metric of a known criterion.
  if (!criterio) return ["La condición de compras no está registrada."];
  const { metrica } = criterio;
  return mensajesDe(
    { ...normalizarMetaCompras(regla), operador: aTexto(regla.operador ?? ">="), metrica },
    CONTROLES,
  );
}

/**
 * Each pair holds a condition that must be true and the message for when it isn't. The list stands
 * below the function that uses it, which works because it is read when that function is called,
 * after the module has loaded.
 */
const CONTROLES: readonly Control<MetaCompras & { operador: string; metrica: Metrica }>[] = [
  [
    ({ cantidad, metrica }) => esMeta(cantidad, metrica),
    "Indica una meta de compras válida y mayor que cero.",
  ],
  [({ operador }) => [">=", "<=", "="].includes(operador), "Selecciona una comparación válida para la meta."],
  [
    ({ periodo }) => periodosMetaCompras.some(({ id }) => id === periodo),
    "Selecciona el período de compras.",
  ],
  [({ estado }) => esEstadoDeMeta(estado), "Selecciona qué compras cuentan para la meta."],
  [
    ({ periodo, inicio, fin }) => periodo !== "FECHAS" || (esDia(inicio) && esDia(fin) && inicio <= fin),
    "Selecciona las fechas inicial y final del período de compras.",
  ],
];

/**
 * Besides checking, it narrows the type, which lets the evaluation hand the state on to the
 * history.
 */
function esEstadoDeMeta(estado: string): estado is ComprasQueCuentan {
  return estado === "FACTURADAS" || estado === "ENTREGADAS";
}

/**
 * The range is written as a negated condition so that NaN, for which every comparison is false, is
 * refused too. 2.5 passes as an amount but not as a number of invoices.
 */
function esMeta(cantidad: unknown, metrica: Metrica): boolean {
  if (typeof cantidad !== "number" || !(cantidad > 0 && cantidad <= META_MAXIMA)) return false;
  return (metrica !== "FACTURAS" && metrica !== "PRODUCTOS") || Number.isSafeInteger(cantidad);
}

/** Sums of decimals drift: a goal is reached within a millionth. */
function compararMeta(valor: number, operador: unknown, meta: number): boolean {
  // An upper limit gets no tolerance: with a goal of 10,000, a value of 10,000 passes and
  // 10,000.01 doesn't.
  if (operador === "<=") return valor <= meta;
  if (operador === "=") return Math.abs(valor - meta) < TOLERANCIA;
  // An absent operator lands here as well, so at least so much is the default.
  return valor + TOLERANCIA >= meta;
}

/** Whether a client's purchases reach the goal of a rule. What can't be decided isn't reached. */
export function evaluarMetaCompras(
  regla: PorLeer<ReglaActivacion>,
  opciones: OpcionesMetaCompras,
): ResultadoMetaCompras {
  const { cantidad, ...ajustes } = normalizarMetaCompras(regla);
  const meta = aNumero(cantidad);
  // Shared by both undecided exits, so that neither reports partial progress.
  const sinDecidir = (texto: string): ResultadoMetaCompras => ({
    cumple: false,
    conocido: false,
    actual: 0,
    meta,
    faltante: meta,
    texto,
  });
  const criterio = criteriosMetaCompras.find(({ id }) => id === regla.criterio);
  const { pedidos, fecha, actual: compraActual } = opciones;
  // Worked out before the rule is validated, so its limits may be nonsense at this point; they
  // aren't used until the check below has passed.
  const periodo = periodoDe(ajustes, opciones);
  // An empty list of orders goes on and is measured as zero, whereas an absent one stops here: no
  // purchases and no knowledge of them are different answers.
  if (
    !criterio ||
    validarMetaCompras(regla).length > 0 ||
    !esDia(fecha) ||
    !Array.isArray(pedidos) ||
    !periodo ||
    !esEstadoDeMeta(ajustes.estado)
  ) {
    return sinDecidir("El historial de compras todavía no está disponible.");
  }

  // The purchase being made can be the one invoice that a goal asks for, but it isn't delivered
  // yet and doesn't add to what was accumulated before.
  const cuentaActual = criterio.individual && ajustes.estado === "FACTURADAS" && compraActual;
  // Days are compared as text, which works because year, month and day stand in that order. An
  // empty `desde` sorts before any day and so sets no start.
  const filas = [
    ...agregarHistorialCompras(pedidos, ajustes.estado, fecha).filas,
    ...(cuentaActual ? agregarHistorialCompras([compraActual], "FACTURADAS", fecha).filas : []),
  ].filter((fila) => fila.fecha >= periodo.desde && fila.fecha <= periodo.hasta);
  // Comes after the filter, so an unclear purchase outside the period spoils nothing. A single
  // unclear row within it leaves the goal undecided.
  if (!filas.every((fila) => sePuedeMedir(fila, criterio.metrica))) {
    return sinDecidir("Hay compras o devoluciones sin el detalle necesario para comprobar esta meta.");
  }

  // For goals of one invoice, rows without a positive amount are dropped; otherwise a purchase
  // that came back whole would pass as a small one under "<=".
  const valores = filas
    .filter(({ importe }) => !criterio.individual || importe > 0)
    .map((fila) => valorDe(fila, criterio.metrica));
  // The leading 0 gives 0 for no invoices, where `Math.max` alone would give -Infinity.
  const alcanzado = criterio.individual ? Math.max(0, ...valores) : sumaDe(valores);
  const actual = cents(Math.max(0, alcanzado));
  // Each invoice is tried, not just the best: with 5000 and 2000, a goal of at most 3000 is met by
  // the second while `actual` shows 5000. Without invoices `some` is false, yet an empty sum of 0
  // does meet an upper limit.
  const cumple = criterio.individual
    ? valores.some((valor) => compararMeta(valor, regla.operador, meta))
    : compararMeta(actual, regla.operador, meta);
  const faltante = cents(Math.max(0, meta - actual));
  const texto = textoDeMeta(criterio, regla.operador, { actual, meta, faltante, cumple });
  return { cumple, conocido: true, actual, meta, faltante, texto };
}

/** Null when the period can't be told. */
function periodoDe(
  { periodo, inicio, fin }: Pick<MetaCompras, "periodo" | "inicio" | "fin">,
  { fecha, fechaPeriodo = fecha, oferta = {} }: OpcionesMetaCompras,
): { desde: Dia; hasta: Dia } | null {
  // The earlier of the last day and today; an empty last day means no end. On 10 March, an end of
  // 31 March becomes 10 March.
  const hastaHoy = (ultimo: string) => (ultimo !== "" && ultimo < fecha ? ultimo : fecha);
  switch (periodo) {
    case "MES":
      if (!esDia(fechaPeriodo)) return null;
      // From 2026-03-10 the first seven characters give 2026-03-01. A month already past ends on
      // its own last day instead of today.
      return { desde: `${fechaPeriodo.slice(0, 7)}-01`, hasta: hastaHoy(finDeMes(fechaPeriodo)) };
    case "VIGENCIA":
      return { desde: aTexto(oferta.fecha_inicio), hasta: hastaHoy(aTexto(oferta.fecha_fin)) };
    case "FECHAS":
      return { desde: inicio, hasta: hastaHoy(fin) };
    default:
      return { desde: "", hasta: fecha };
  }
}

/**
 * Tells unknown from zero before anything is added up. An incomplete row is refused for every
 * metric, amounts included.
 */
function sePuedeMedir(fila: FilaHistorialCompras, metrica: Metrica): boolean {
  if (!fila.completa) return false;
  switch (metrica) {
    case "UNIDADES":
      return fila.unidades !== null;
    case "PRODUCTOS":
      return fila.productos !== null;
    // Nobody knows which invoice a return without origin has undone.
    case "FACTURAS":
      return fila.origen === undefined;
    case "IMPORTE":
      return true;
  }
}

function valorDe({ importe, unidades, productos }: FilaHistorialCompras, metrica: Metrica): number {
  switch (metrica) {
    case "IMPORTE":
      return importe;
    case "UNIDADES":
      // Unknown units have been turned away by `sePuedeMedir`, so this 0 doesn't hide a gap during
      // an evaluation.
      return unidades ?? 0;
    case "PRODUCTOS":
      // Counts products with a quantity still above zero, not units: one left with none adds
      // nothing.
      return [...(productos?.values() ?? [])].filter((cantidad) => cantidad > 0).length;
    case "FACTURAS":
      // An invoice whose amount has come down to zero stops counting: of 5000, 3000 and 2000,
      // returning the 3000 leaves 2.
      return importe > 0 ? 1 : 0;
  }
}

function textoDeMeta(
  { metrica, individual, unidad }: CriterioMetaCompras,
  operador: unknown,
  { actual, meta, faltante, cumple }: { actual: number; meta: number; faltante: number; cumple: boolean },
): string {
  const escribir = metrica === "IMPORTE" ? formatCopExacto : enCifras;
  const avance = `${individual ? "Mejor factura" : "Lleva"} ${escribir(actual)} de ${escribir(meta)} ${unidad}.`;
  if (cumple) return `${avance} Meta cumplida.`;
  // The gap is told for minimum goals alone. Whoever overshot an upper limit lacks 0, and a
  // sentence saying so would mislead.
  const minimo = (operador ?? ">=") === ">=";
  return `${avance} ${minimo ? `Le faltan ${escribir(faltante)}.` : "Todavía no cumple la condición."}`;
}
