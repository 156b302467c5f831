/*
 * Works out how closed delivery routes ended, from two sources: the figures a route's record kept
 * and the state its orders show now. A caller first picks the closed routes of a window, then has
 * them added up; before that, each route is summarized on its own by finding its orders, counting
 * them and weighing the count against the record. Which source wins differs by figure: some take
 * the larger, others the first positive one. Routes without a telling figure drop out, and null is
 * the answer when none is left.
 */
import type { ManifiestoEntrega } from "../../entregas/registros";
import { aNumero } from "../../numero";
import { aTexto, primerPresente, primerTexto } from "../../texto";
import { isDateInPeriod } from "../calendario/periodos";
import type { PedidoKpi } from "../contexto";
import {
  isDeliveredOrder,
  isFailedDelivery,
  isPartialDelivery,
  isPunctualDelivery,
  isResendOrder,
  isVoidOrRejectedOrder,
  orderDeclaredValue,
} from "../lectura/entregas";
import { recordarPorLista, recordarPorListas } from "../memoria";
import { parseMoneyAmount } from "../numeros";

/** How a delivery route ended. */
export interface ManifestOutcome {
  /** Orders of the route. */
  total: number;
  delivered: number;
  failed: number;
  reenviosConteo: number;
  reenviosValor: number;
  anuladosConteo: number;
  anuladosValor: number;
  punctual: number;
  parcialesConteo: number;
  parcialesValor: number;
  /**
   * Draws partly on the same kept fields as anuladosValor, so the two must not be added up.
   */
  devolucionesValor: number;
  piezasTotalesEntregadas: number;
}

type Manifiesto = ManifiestoEntrega & { id?: string };

/** The routes that were closed within a window. */
export function finishedManifests(
  manifiestos: readonly Manifiesto[],
  start: string,
  end: string,
): Manifiesto[] {
  return manifiestos.filter(
    (manifiesto) =>
      aTexto(manifiesto.estado).toUpperCase() === "FINALIZADO" &&
      isDateInPeriod(primerPresente(manifiesto, ["fecha", "createdAt"]), start, end),
  );
}

/**
 * What the closed routes of a window add up to; null when none of them tells anything, so that the orders must. Orders
 * that changed after their route was closed count as they are now.
 */
export function sumManifestOutcomes(
  cerrados: readonly Manifiesto[],
  pedidos: readonly PedidoKpi[],
): ManifestOutcome | null {
  const contables = cerrados.map((manifiesto) => summarizeManifest(manifiesto, pedidos)).filter(diceAlgo);
  const [primero, ...siguientes] = contables;
  if (!primero) return null;
  // A copy, because the first summary may be remembered: adding into it would change what the next
  // call gets.
  const suma = { ...primero };
  for (const resultado of siguientes) for (const campo of CAMPOS) suma[campo] += resultado[campo];
  return suma;
}

/**
 * The compiler checks that each name is a field, not that each field is named. One left out would
 * keep the value of the first route alone.
 */
const CAMPOS = [
  "total",
  "delivered",
  "failed",
  "reenviosConteo",
  "reenviosValor",
  "anuladosConteo",
  "anuladosValor",
  "punctual",
  "parcialesConteo",
  "parcialesValor",
  "devolucionesValor",
  "piezasTotalesEntregadas",
] as const satisfies readonly (keyof ManifestOutcome)[];

/**
 * Punctual orders and pieces are no news by themselves: a route with 40 pieces and 0 elsewhere
 * drops out.
 */
function diceAlgo({ punctual, piezasTotalesEntregadas, ...resultado }: ManifestOutcome): boolean {
  return Object.values(resultado).some((valor) => valor > 0);
}

const pedidosPorId = recordarPorLista(
  (pedidos: readonly PedidoKpi[]) => new Map(pedidos.map((pedido) => [aTexto(pedido.id).trim(), pedido])),
);

/**
 * Read twice: once for the figure, once to see whether the route kept one at all, be it 0.
 */
const COMPLETOS = ["entregadosTotal", "totalEntregados", "pedidosEntregados"];

/** What a route kept when it was closed, and what its orders say today: the larger figure counts. */
const summarizeManifest = recordarPorListas(
  (manifiesto: Manifiesto, pedidos: readonly PedidoKpi[]): ManifestOutcome => {
    const ids = idsDePedidos(manifiesto);
    const cuenta = contarPedidos(pedidosDeRuta(manifiesto, ids, pedidos));
    // Tries the names in turn and passes over a 0, so a later name can still answer.
    const primero = (campos: readonly string[]) =>
      campos.map((campo) => aNumero(primerPresente(manifiesto, [campo]))).find((valor) => valor !== 0) ?? 0;
    // The largest of the count and all kept figures, never below 0: 2 counted and 3 kept give 3.
    const mayor = (contado: number, campos: readonly string[]) =>
      Math.max(contado, 0, ...campos.map((campo) => parseMoneyAmount(primerPresente(manifiesto, [campo]))));

    const totalRuta = primero(["totalPedidosRuta", "pedidosTotales", "totalPedidos"]) || ids.length;
    const completos = primero(COMPLETOS);
    const enParte = primero(["entregadosParcial", "pedidosParciales"]);
    const porPorcentaje = (totalRuta * primero(["efectividadPct", "porcentajeEfectividad"])) / 100;
    // Where a route kept that nothing was delivered, another one may have delivered its orders since.
    const loGuardo = COMPLETOS.some((campo) => primerPresente(manifiesto, [campo]) !== undefined);
    // A kept figure holds even when it is 0. Without one, partial deliveries come first, then the
    // count, then the percentage: 20 orders at 85 percent make 17.
    const delivered = loGuardo
      ? completos + enParte
      : positivo(enParte, cuenta.delivered, Math.round(porPorcentaje));
    const reenviosConteo = mayor(cuenta.reenviosConteo, ["reenviosConteo"]);
    const anuladosConteo = mayor(cuenta.anuladosConteo, ["anuladosConteo", "rechazados", "anulados"]);
    const fallidos = positivo(
      reenviosConteo + anuladosConteo,
      primero(["noEntregados", "reenvios"]) + primero(["rechazados", "anulados"]),
    );
    const total = positivo(totalRuta, delivered + fallidos);
    // With a total of 10, 8 delivered and no failure known, failed is 2; were more delivered than
    // the total, the negative rest is passed over and gives 0. Punctual falls back to delivered
    // and is capped by it.
    return {
      total,
      delivered,
      failed: positivo(fallidos, total - delivered),
      reenviosConteo,
      reenviosValor: mayor(cuenta.reenviosValor, ["reenviosValor", "valorReenvios"]),
      anuladosConteo,
      anuladosValor: mayor(cuenta.anuladosValor, [
        "anuladosValor",
        "valorAnulados",
        "valorRechazado",
        "valorRechazos",
      ]),
      punctual: Math.min(delivered, positivo(cuenta.punctual, primero(["puntualesTotal"]), delivered)),
      parcialesConteo: mayor(cuenta.parcialesConteo, ["parcialesConteo", "entregadosParcial", "parciales"]),
      parcialesValor: mayor(cuenta.parcialesValor, ["parcialesValor", "valorParciales"]),
      devolucionesValor: mayor(cuenta.fallidosValor, [
        "devolucionesValor",
        "valorDevoluciones",
        "valorRechazos",
        "valorRechazado",
        "valorAnulados",
      ]),
      piezasTotalesEntregadas: primero(["piezasTotalesEntregadas"]),
    };
  },
);

/** The first figure that says something. */
function positivo(...valores: readonly number[]): number {
  return valores.find((valor) => valor > 0) ?? 0;
}

function propiosDe(manifiesto: Manifiesto): readonly unknown[] {
  const propios = primerPresente(manifiesto, ["pedidos"]);
  return Array.isArray(propios) ? propios.filter(Boolean) : [];
}

function idDe(pedido: unknown): string {
  if (typeof pedido !== "object" || pedido === null) return aTexto(pedido).trim();
  return primerTexto(pedido, ["id", "pedidoId", "pedido_id"]);
}

function idsDePedidos(manifiesto: Manifiesto): string[] {
  // A list of ids in the record, even an empty one, goes before the ids of embedded orders.
  const ids: unknown = manifiesto.pedidosIds;
  if (Array.isArray(ids)) return ids.map(idDe);
  return propiosDe(manifiesto)
    .map(idDe)
    .filter((id) => id !== "");
}

/** A route knows its orders itself, or names them. */
function pedidosDeRuta(
  manifiesto: Manifiesto,
  ids: readonly string[],
  pedidos: readonly PedidoKpi[],
): readonly object[] {
  const propios = propiosDe(manifiesto).filter((pedido) => typeof pedido === "object" && pedido !== null);
  if (ids.length === 0) return propios;
  // An order embedded in the route wins over the one from the list. An id found in neither yields
  // an empty array, which flatMap drops, so fewer orders may be counted than the route has.
  const porId = new Map(propios.map((pedido) => [idDe(pedido), pedido]));
  return ids.flatMap((id) => porId.get(id) ?? pedidosPorId(pedidos).get(id) ?? []);
}

function contarPedidos(pedidos: readonly object[]) {
  const cuenta = {
    delivered: 0,
    punctual: 0,
    reenviosConteo: 0,
    reenviosValor: 0,
    anuladosConteo: 0,
    anuladosValor: 0,
    parcialesConteo: 0,
    parcialesValor: 0,
    fallidosValor: 0,
  };
  // The checks are independent: an order that passes several of them raises each of those counts.
  for (const pedido of pedidos) {
    if (isDeliveredOrder(pedido)) cuenta.delivered++;
    if (isPunctualDelivery(pedido)) cuenta.punctual++;
    const valor = orderDeclaredValue(pedido);
    if (isFailedDelivery(pedido)) cuenta.fallidosValor += valor;
    if (isResendOrder(pedido)) {
      cuenta.reenviosConteo++;
      cuenta.reenviosValor += valor;
    }
    if (isVoidOrRejectedOrder(pedido)) {
      cuenta.anuladosConteo++;
      cuenta.anuladosValor += valor;
    }
    if (isPartialDelivery(pedido)) {
      cuenta.parcialesConteo++;
      cuenta.parcialesValor += valor;
    }
  }
  return cuenta;
}
