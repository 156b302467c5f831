/*
 * Measures what is spent with one provider, or with all, in a window and in the equally long one
 * before it. `prepararGastos` has to run first: it selects the expenses and derives totals, days
 * and accounts, from which the rules then only read. Several rules take the first or last element
 * without sorting, so they depend on `dias` being ascending and `porCuenta` descending. Days are
 * compared as text, which works because year, month and day stand in that order. Amounts are read
 * through `montoDe`, so that numbers and written amounts add up alike.
 */
import type { GastoGeneral } from "../../gastos/gasto";
import { aTexto, plegar } from "../../texto";
import { type Dia, diasEntre, esDia, sumarDias } from "../../tiempo";
import { GLOBAL_START } from "../calendario/periodos";
import type { KpiMetricContext } from "../contexto";
import { agruparPor, deMayorAMenor, type Sumas, sumarPor } from "../sumas";
import { textoDePunto, unirLineas } from "../textoDeResultado";
import { NADIE, type Regla, type Reglas } from "./tipos";

/** What the company spends with a provider, or with all of them, in a window and in the one just before. */
export interface LoteGastos {
  contexto: KpiMetricContext;
  gastos: readonly GastoGeneral[];
  /**
   * Empty also where the window has no valid start or end; `totalAnterior` is then 0.
   */
  anteriores: readonly GastoGeneral[];
  total: number;
  totalAnterior: number;
  /** The days on which something was spent. */
  dias: readonly Dia[];
  /**
   * Highest sum first, so the element at 0 is the account on which most was spent.
   */
  porCuenta: readonly [string, number][];
}

export const reglasProveedores = {
  prov_gastos_total: ({ total }) => total,
  prov_gastos_cantidad: ({ gastos }) => gastos.length,
  prov_gasto_promedio: ({ gastos, total }) => (gastos.length === 0 ? 0 : total / gastos.length),
  prov_variacion_periodo: ({ total, totalAnterior }) => {
    // From 100 to 150 gives 50. Without earlier spending there is nothing to divide by, so any
    // spending now counts as 100 and none as 0.
    if (totalAnterior > 0) return ((total - totalAnterior) / totalAnterior) * 100;
    return total > 0 ? 100 : 0;
  },
  prov_frecuencia_dias: ({ dias }) => {
    const [primero, ultimo] = [dias.at(0), dias.at(-1)];
    // The gaps between the days add up to the distance from first to last, so the days in between
    // needn't be read. Spending on the 1st, 4th and 10th gives 9 / 2 = 4.5. A single day has no
    // gap and gives 0.
    return dias.length < 2 || !primero || !ultimo ? 0 : diasEntre(primero, ultimo) / (dias.length - 1);
  },
  prov_dias_ultimo_gasto: ({ dias, contexto }) => {
    const ultimo = dias.at(-1);
    const hasta = diaDe(contexto.endDate);
    // Counted up to the window's end, or up to today where that isn't a valid day. An expense
    // after that day gives 0 and not a negative number; the final `|| 0` catches NaN, which
    // `Math.max` would let through.
    return ultimo ? Math.max(0, diasEntre(ultimo, esDia(hasta) ? hasta : contexto.hoy)) || 0 : 0;
  },
  prov_concentracion_cuenta: ({ total, porCuenta }) =>
    total > 0 ? ((porCuenta[0]?.[1] ?? 0) / total) * 100 : 0,
  prov_gasto_maximo: ({ gastos }) => montosOrdenados(gastos).at(-1) ?? 0,
  prov_gasto_minimo: ({ gastos }) => montosOrdenados(gastos).at(0) ?? 0,
  // Accounts whose names differ only in runs of spaces count once. Expenses without an account
  // aren't counted, though `porCuenta` gathers them under "Sin cuenta".
  prov_cuentas_cantidad: ({ gastos }) =>
    new Set(
      gastos.map(({ cuentaContable }) => plegarNombre(cuentaContable)).filter((cuenta) => cuenta !== ""),
    ).size,
  prov_ultimo_gasto: ({ gastos }) => ultimoGasto(gastos)?.monto ?? 0,
  prov_ultima_fecha: ({ gastos }) => ultimoGasto(gastos)?.fecha ?? "Sin gastos",
  prov_top_cuenta: ({ porCuenta }) => porCuenta[0]?.[0] ?? "Sin gastos",
  prov_gastos_por_dia: agrupadosPor(({ fecha }) => diaDe(fecha)),
  prov_gastos_por_mes: agrupadosPor(({ fecha }) => aTexto(fecha).slice(0, 7)),
  prov_gastos_por_cuenta: agrupadosPor(({ cuentaContable }) => aTexto(cuentaContable)),
  prov_gastos_por_billetera: agrupadosPor(({ wallet }) => aTexto(wallet) || "COSTOS"),
  prov_gastos_por_responsable: agrupadosPor(
    ({ creadoPorNombre }) => aTexto(creadoPorNombre) || "Sin responsable",
  ),
  prov_comparacion_periodos: ({ gastos, total, anteriores, totalAnterior }) =>
    unirLineas([
      textoDePunto("Período actual", total, gastos),
      textoDePunto("Período anterior", totalAnterior, anteriores),
    ]),
  prov_gasto_acumulado: ({ gastos, dias }) => {
    // Grows from line to line, so the days have to be visited in ascending order. With 100 on the
    // 1st and 50 on the 3rd the lines show 100 and 150, but each carries only its own day's
    // expenses; the 2nd gets no line.
    let acumulado = 0;
    const lineas = dias.map((dia) => {
      const delDia = gastos.filter(({ fecha }) => diaDe(fecha) === dia);
      acumulado += sumarMontos(delDia);
      return textoDePunto(dia, acumulado, delDia);
    });
    return unirLineas(lineas, SIN_GASTOS);
  },
  prov_gastos_mayores: ({ gastos }) => {
    // Copied before sorting, because `sort` works in place and the same list serves the other
    // rules.
    const lineas = [...gastos]
      .sort((a, b) => montoDe(b) - montoDe(a))
      .slice(0, 10)
      .map((gasto) => textoDePunto(`${diaDe(gasto.fecha)} · ${cuentaDe(gasto)}`, montoDe(gasto), [gasto]));
    return unirLineas(lineas, SIN_GASTOS);
  },
} satisfies Reglas<LoteGastos>;

const SIN_GASTOS = "Sin gastos::0::[]";

export function prepararGastos(contexto: KpiMetricContext): LoteGastos {
  const { startDate = "", endDate = "" } = contexto;
  const gastos = gastosEntre(contexto, startDate, endDate);
  const anterior = ventanaAnterior(startDate, endDate);
  // Uses the same provider filter as the current window, so the two totals can be compared.
  const anteriores = anterior ? gastosEntre(contexto, anterior.start, anterior.end) : [];
  return {
    contexto,
    gastos,
    anteriores,
    total: sumarMontos(gastos),
    totalAnterior: sumarMontos(anteriores),
    dias: [...new Set(gastos.map(({ fecha }) => diaDe(fecha)))].sort(),
    porCuenta: deMayorAMenor(sumarPor(gastos, cuentaDe, montoDe)),
  };
}

/** The window of equal length that ends the day before another begins; null where that has no length. */
export function ventanaAnterior(startDate: string, endDate: string): { start: Dia; end: Dia } | null {
  const [desde, hasta] = [diaDe(startDate), diaDe(endDate)];
  // An open, invalid or reversed window has no length that could be carried back.
  if (!esDia(desde) || !esDia(hasta) || hasta < desde) return null;
  // For 10 to 19 May the distance is 9 days, so the earlier window starts 10 days before the 10th,
  // on 30 April, and ends on 9 May: ten days each, with no overlap.
  return { start: sumarDias(desde, -diasEntre(desde, hasta) - 1), end: sumarDias(desde, -1) };
}

function gastosEntre(
  { gastos = NADIE, providerId = "", providerName = "" }: KpiMetricContext,
  start: string,
  end: string,
): GastoGeneral[] {
  const nombre = plegarNombre(providerName);
  // Without id and name every expense fits. Otherwise either match is enough, so an expense that
  // bears only the provider's name is found as well.
  const esDelProveedor = ({ beneficiario, beneficiarioContactoId }: GastoGeneral) =>
    (!providerId && !providerName) ||
    (providerId !== "" && aTexto(beneficiarioContactoId).trim() === providerId) ||
    (nombre !== "" && plegarNombre(beneficiario) === nombre);
  return gastos.filter((gasto) => {
    const dia = diaDe(gasto.fecha);
    // `GLOBAL_START` opens the window at its beginning and an empty `end` opens it at its end. The
    // other bounds are included and must be plain ten-character days like `dia`.
    const dentro = (start === GLOBAL_START || dia >= start) && (end === "" || dia <= end);
    // An expense without a date is dropped even from an open window, since it couldn't be placed
    // on any day.
    return dia !== "" && dentro && esDelProveedor(gasto);
  });
}

function diaDe(fecha: unknown): Dia {
  return aTexto(fecha).slice(0, 10);
}

function plegarNombre(nombre: unknown): string {
  return plegar(nombre).replace(/\s+/g, " ");
}

function cuentaDe({ cuentaContable }: GastoGeneral): string {
  return aTexto(cuentaContable) || "Sin cuenta";
}

/** In a text a dot always separates thousands: "12.5" is 125. */
function montoDe({ monto }: GastoGeneral): number {
  const valor: unknown = monto;
  // Only digits, commas and minus signs are kept, and the first comma becomes the decimal point:
  // "$ 1.234,50" turns into "1234,50" and then 1234.5.
  const numero =
    typeof valor === "number"
      ? valor
      : Number(
          aTexto(valor)
            .replace(/[^\d,-]/g, "")
            .replace(",", "."),
        );
  // A text with two commas doesn't make a number and counts as 0. The expense itself stays in the
  // list, so it still enters the count and the average and can be the minimum.
  return Number.isFinite(numero) ? numero : 0;
}

function montosOrdenados(gastos: readonly GastoGeneral[]): number[] {
  // `map` has already made a new array, so sorting here leaves the expenses in their order.
  return gastos.map(montoDe).sort((a, b) => a - b);
}

function sumarMontos(gastos: readonly GastoGeneral[]): number {
  return gastos.reduce((suma, gasto) => suma + montoDe(gasto), 0);
}

/** Of expenses of one moment the first counts. */
function ultimoGasto(gastos: readonly GastoGeneral[]): GastoGeneral | undefined {
  // Compares the whole text of `fecha` and not only its day, so a time of day, where there is one,
  // decides within a day.
  return gastos.reduce<GastoGeneral | undefined>(
    (ultimo, gasto) => (ultimo && aTexto(ultimo.fecha) >= aTexto(gasto.fecha) ? ultimo : gasto),
    undefined,
  );
}

/**
 * Called while the table of rules is being built, further up. It must therefore remain a hoisted
 * function, and `SIN_GASTOS` may be read only inside the returned rule, which runs later.
 */
function agrupadosPor(grupoDe: (gasto: GastoGeneral) => string): Regla<LoteGastos> {
  return ({ gastos }) => {
    // Takes effect only where `grupoDe` yields an empty text; rules with a fallback of their own,
    // such as "COSTOS", never get here with one.
    const grupos = agruparPor(gastos, (gasto) => grupoDe(gasto) || "Sin especificar");
    const totales: Sumas = new Map([...grupos].map(([grupo, suyos]) => [grupo, sumarMontos(suyos)]));
    // The totals set the order of the groups, and each name then fetches its expenses from
    // `grupos` as the detail of its line.
    const lineas = deMayorAMenor(totales).map(([grupo, total]) =>
      textoDePunto(grupo, total, grupos.get(grupo)),
    );
    return unirLineas(lineas, SIN_GASTOS);
  };
}
