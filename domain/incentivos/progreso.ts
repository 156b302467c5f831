/*
 * Measures how far one collaborator has come towards the unit targets of a strategy. The incentive
 * is validated first; then his orders pass through once, by day, by line, by combo component and
 * by free units, and are summed under folded product codes. The rows are built from those sums
 * afterwards, so products without a target add nothing. An invalid goal or threshold throws a
 * RuleFailure instead of giving a figure.
 */
import { recordarPorLista } from "../kpi/memoria";
import { aNumero, redondearUnidades } from "../numero";
import { esKit } from "../pedidos/lineas";
import type { Pedido } from "../pedidos/pedido";
import { RuleFailure } from "../ruleFailure";
import { plegarCodigo } from "../texto";
import type { EstrategiaIncentivo, IncentiveRule } from "./incentivo";
import { getOrderSkuLines, type OrderSkuLine, Regaladas } from "./lineasPorSku";
import { incentiveOrderDay, isOrderOfSellerIds, originOf, saleDay } from "./pedidosDeIncentivo";

export interface IncentiveProgressRow {
  sku: string;
  name: string;
  assigned: number;
  actual: number;
  revenue: number;
  percent: number;
  /** Units still needed to win. */
  missing: number;
}

export interface IncentiveProgress {
  currentAmount: number;
  target: number;
  /** Of the product that lags behind most. */
  percent: number;
  isWon: boolean;
  missing: number;
  rows: IncentiveProgressRow[];
}

/**
 * Returns look up the order they came from here; of two orders with the same id the later one
 * stays.
 */
const pedidosPorId = recordarPorLista(
  (pedidos: readonly (Pedido & { id: string })[]) => new Map(pedidos.map((pedido) => [pedido.id, pedido])),
);

/** How far a collaborator is with the products of a strategy. He wins when every one reaches the threshold. */
export function evaluateIncentiveProgress(
  incentivo: IncentiveRule,
  pedidos: readonly (Pedido & { id: string })[],
): IncentiveProgress {
  const { estrategia, desde, hasta } = leerEstrategia(incentivo);
  const umbral = aNumero(incentivo.winningThreshold ?? 100);
  if (umbral <= 0 || umbral > 100)
    throw new RuleFailure("El porcentaje para ganar debe estar entre 0 y 100.");

  const vendedorIds = [estrategia.userId, ...(estrategia.userAliases ?? [])];
  const porId = pedidosPorId(pedidos);
  const vendidos = new Map<string, { units: number; amount: number }>();
  // One instance must serve the whole loop: it holds what each origin has left of free units, and
  // several returns may draw on the same origin.
  const regaladas = new Regaladas();
  for (const pedido of pedidos) {
    if (!isOrderOfSellerIds(pedido, vendedorIds)) continue;
    // An order may take something old back and sell something new.
    const [sale, vuelve] = [saleDay(pedido), incentiveOrderDay(pedido, porId)].map(
      (dia) => dia !== "" && dia >= desde && dia <= hasta,
    );
    // Orders that leave here are never read line by line, so one without delivery detail from
    // another period can't make the evaluation throw.
    if (!sale && !vuelve) continue;
    // Each line is judged by its own day: what came back by the day of the origin, what was sold
    // by the day of this order.
    const contadas = getOrderSkuLines(pedido).filter(({ units }) => (units < 0 ? vuelve : sale));
    const partes = contadas.flatMap((linea) => porPartes(linea, pedido));
    for (const { sku, units, amount } of regaladas.descontar(partes, originOf(pedido, porId))) {
      const suma = vendidos.get(sku) ?? { units: 0, amount: 0 };
      vendidos.set(sku, { units: suma.units + units, amount: suma.amount + amount });
    }
  }

  const rows = estrategia.targets.map((meta): IncentiveProgressRow => {
    const assigned = aNumero(meta.units);
    // Refusing 0 here also keeps the division by the target below defined.
    if (!Number.isSafeInteger(assigned) || assigned <= 0) {
      throw new RuleFailure("La meta vinculada contiene cantidades inválidas.");
    }
    const sku = plegarCodigo(meta.sku);
    const { units: actual, amount: revenue } = vendidos.get(sku) ?? { units: 0, amount: 0 };
    // The threshold is rounded up to whole units: of 5 units at 90 percent, 4.5 becomes 5. Returns
    // can push the actual units below 0, and then more is missing than the threshold itself asks
    // for.
    return {
      sku,
      name: meta.name ?? "",
      assigned,
      actual,
      revenue,
      percent: (actual / assigned) * 100,
      missing: Math.max(0, Math.ceil((assigned * umbral) / 100) - actual),
    };
  });
  const sumar = (campo: "actual" | "assigned" | "missing") =>
    rows.reduce((suma, row) => suma + row[campo], 0);
  // A surplus in one product raises the current amount but doesn't make up for another that lags.
  // The strategy has at least one target by now; without rows the lowest percent would be Infinity
  // and the incentive won. The 1e-7 absorbs binary rounding: 57 of 100 gives 56.99999999999999
  // percent.
  return {
    currentAmount: sumar("actual"),
    target: sumar("assigned"),
    percent: Math.min(...rows.map((row) => row.percent)),
    isWon: rows.every((row) => row.percent + 1e-7 >= umbral),
    missing: sumar("missing"),
    rows,
  };
}

/** Whoever sells two of a product in a combo has sold two of it. The amount is shared by the pieces. */
function porPartes(linea: OrderSkuLine, { items = [] }: Pedido): OrderSkuLine[] {
  const conjunto = items.find((una) => esKit(una) && plegarCodigo(una.sku) === linea.sku);
  const partes = (conjunto?.componentes ?? []).map(({ sku, qty, cantidad }) => ({
    sku: plegarCodigo(sku),
    cuantas: aNumero(qty ?? cantidad),
  }));
  const piezas = partes.reduce((suma, { cuantas }) => suma + cuantas, 0);
  // A line that is no combo, or whose components hold no quantities, stays as it is.
  if (piezas === 0) return [linea];
  // The price of the single pieces plays no part: two combos of three A and one B for 800 give 6 A
  // with 600 and 2 B with 200.
  return partes.map(({ sku, cuantas }) => ({
    sku,
    units: redondearUnidades(linea.units * cuantas),
    amount: (linea.amount * cuantas) / piezas,
  }));
}

/** The incentive must be its collaborator's and lie within the strategy's period. */
function leerEstrategia(incentivo: IncentiveRule): {
  estrategia: EstrategiaIncentivo;
  desde: string;
  hasta: string;
} {
  const { strategy: estrategia, assignedUserId, startDate: desde, endDate: hasta } = incentivo;
  // Days are compared as text, which works because they are written year first. The collaborator's
  // id must match exactly, without folding.
  if (
    !estrategia?.targets?.length ||
    !estrategia.userId ||
    estrategia.userId !== assignedUserId ||
    !desde ||
    !hasta ||
    desde > hasta ||
    desde < estrategia.startDate ||
    hasta > estrategia.endDate
  ) {
    throw new RuleFailure(
      "El incentivo no tiene una meta de Estrategia válida para su colaborador y periodo.",
    );
  }
  return { estrategia, desde, hasta };
}
