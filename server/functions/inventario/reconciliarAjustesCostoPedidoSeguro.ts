/*
 * Brings the costs in orders into line with one purchase. It collects the orders that already
 * carry an adjustment from this purchase and those that still lack a cost it can supply, then
 * works through them in portions, each in a transaction of its own. Inside the transaction the
 * purchase and the adjustments are read again, and `reajustarPedido` writes the order, the
 * documents that stem from it and the new adjustments together.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { type AjusteCosto, reajustarCostos } from "#domain/compras/ajustesCosto";
import { costosDeCompra } from "#domain/compras/costos";
import type { FacturaCompra } from "#domain/compras/facturaCompra";
import { diaDeCompra } from "#domain/compras/guardado";
import { encodeValue, Timestamp } from "#domain/documents";
import { costosDeOrigen, seguirCostos } from "#domain/pedidos/mercancia";
import { diaDePedido, type Pedido } from "#domain/pedidos/pedido";
import { claveSku } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { momentoEnBogota } from "#domain/tiempo";
import { documentsOf, sql } from "../../documents/figures";
import type { Need, Reader } from "../../documents/transaction";
import { documentosDeOrigen } from "../../steps/devoluciones";
import { type Call, defineFunction } from "../function";

/** What a purchase tells of its goods, and from which day on. */
interface Costos {
  /**
   * Empty when there is nothing to tell: then no orders are searched for, and none counts as later
   * than the purchase.
   */
  desde: string;
  /**
   * Looked up with `claveSku(sku)`, so the keys must have that form.
   */
  porSku: ReadonlyMap<string, number>;
}

/**
 * Stands for a purchase that is gone, has no costs or is only to be reverted. Orders with
 * adjustments are still gone through, but with no cost to give them.
 */
const NINGUNO: Costos = { desde: "", porSku: new Map() };

/** So many orders change together. */
const POR_TRANSACCION = 50;

/**
 * Tells orders what their goods cost, where they were sold before any purchase said so. Twice gives the same. A purchase
 * may be dated years back: the orders since then are looked through beside the transactions, and few change at a time.
 */
export const reconciliarAjustesCostoPedidoSeguro = defineFunction({
  name: "reconciliarAjustesCostoPedidoSeguro",
  permission: ["compras:crear", "compras:editar", "compras:eliminar"],
  payload: z.object({ facturaCompraId: z.string().min(1), soloRevertir: z.boolean().nullish() }),
  inPortions: true,
  async run(call, { facturaCompraId, soloRevertir }) {
    const leerCostos = (reader: Reader) =>
      soloRevertir ? NINGUNO : leerCostosDeCompra(reader, facturaCompraId);
    const ajustes = await ajustesDeCompra(call, facturaCompraId);
    const ajustados = ajustes.map(({ pedidoId }) => pedidoId);
    // An order can have an adjustment and still lack the cost of another line; the set keeps it
    // from being handled twice. 120 orders make portions of 50, 50 and 20.
    const pedidos = [...new Set([...ajustados, ...(await pedidosSinCosto(call, await leerCostos(call)))])];
    for (let primero = 0; primero < pedidos.length; primero += POR_TRANSACCION) {
      const ids = new Set(pedidos.slice(primero, primero + POR_TRANSACCION));
      const anotados = ajustes.flatMap(({ id, pedidoId }) => (ids.has(pedidoId) ? [id] : []));
      const needs: Need[] = [
        { collection: "pedidos", ids: [...ids] },
        { collection: "ajustes_costo_pedido", ids: anotados },
      ];
      await call.inTransaction(async (tx) => {
        // The purchase may have changed since the orders were looked for.
        const costos = await leerCostos(tx);
        const vigentes = await tx.getMany("ajustes_costo_pedido", anotados);
        const suyos = [...vigentes].map(([id, data]) => comoRegistro<AjusteCosto>(id, data));
        for (const id of ids) {
          const delPedido = suyos.filter(({ pedidoId }) => pedidoId === id);
          await reajustarPedido(tx, { facturaCompraId, pedidoId: id }, delPedido, costos);
        }
      }, needs);
    }
    return {};
  },
});

async function leerCostosDeCompra(reader: Reader, facturaCompraId: string): Promise<Costos> {
  const guardada = await reader.get("facturas_compra", facturaCompraId);
  const factura = guardada && comoRegistro<FacturaCompra>(facturaCompraId, guardada);
  const costos = [...costosDeCompra(factura)];
  if (!factura || costos.length === 0) return NINGUNO;
  return { desde: diaDeCompra(factura), porSku: new Map(costos.map(([sku, { costo }]) => [sku, costo])) };
}

async function ajustesDeCompra(
  reader: Reader,
  facturaCompraId: string,
): Promise<(AjusteCosto & { id: string })[]> {
  const ajustes = await reader.query({
    collection: "ajustes_costo_pedido",
    filters: [{ field: "facturaCompraId", operator: "==", value: facturaCompraId }],
  });
  return ajustes.map(({ id, data }) => comoRegistro<AjusteCosto>(id, data));
}

/** The orders since the purchase that hold one of its products without a cost. */
async function pedidosSinCosto(call: Call, { desde, porSku }: Costos): Promise<string[]> {
  if (desde === "") return [];
  const momento = JSON.stringify(encodeValue(Timestamp.fromMillis(momentoEnBogota(desde))));
  // Each line is taken apart into its components and itself, so a combo of two gives three parts.
  // Only parts whose cost is missing, zero or blank are gathered. Where there are none,
  // `array_agg` yields NULL and the order drops out.
  const pedidos = await call.figures<{ id: string; skus: (string | null)[] }>(sql`
    SELECT id, skus FROM ${documentsOf("pedidos")} AS pedido, LATERAL (
      SELECT array_agg(parte ->> 'sku') AS skus
      FROM jsonb_array_elements(CASE jsonb_typeof(data -> 'items') WHEN 'array' THEN data -> 'items' END) AS linea,
        jsonb_array_elements(
          CASE jsonb_typeof(linea -> 'componentes') WHEN 'array' THEN linea -> 'componentes' ELSE '[]' END || linea
        ) AS parte
      WHERE coalesce(parte ->> 'costoContableSnapshot', '0') IN ('0', '')
    ) AS sin_costo
    WHERE (data -> 'createdAt'::text) >= ${momento}::jsonb AND skus IS NOT NULL ORDER BY id`);
  // Products are matched here rather than in the query because `claveSku` has to be applied to
  // each. One match is enough.
  return pedidos.filter(({ skus }) => skus.some((sku) => porSku.has(claveSku(sku)))).map(({ id }) => id);
}

async function reajustarPedido(
  call: Call,
  deQuien: Pick<AjusteCosto, "facturaCompraId" | "pedidoId">,
  anotados: readonly (AjusteCosto & { id: string })[],
  { desde, porSku }: Costos,
): Promise<void> {
  const { pedidoId } = deQuien;
  const guardado = await call.get("pedidos", pedidoId);
  const { items = [], ...pedido } = comoRegistro<Pedido>(pedidoId, guardado ?? {});
  // Sales on the very day of the purchase count. Orders with old adjustments get here whatever
  // their date, so the day is checked again.
  const esDespues = desde !== "" && diaDePedido(pedido).slice(0, 10) >= desde;
  const cambio = reajustarCostos(items, anotados, esDespues ? porSku : NINGUNO.porSku);
  if (!cambio) return;
  // Of an order that is gone only the adjustments are left to settle.
  if (guardado) {
    call.update("pedidos", pedidoId, { items: cambio.items });
    // Taken from the items just changed, so that the documents stemming from the order follow its
    // new costs.
    const deOrigen = costosDeOrigen({ items: cambio.items }, []);
    for (const { id, items: suyas = [] } of await documentosDeOrigen(call, pedidoId)) {
      const alDia = seguirCostos(suyas, deOrigen);
      if (alDia) call.update("pedidos", id, { items: alDia });
    }
  }
  // The old adjustments are replaced as a whole; any left behind would stand beside its successor.
  for (const { id } of anotados) call.delete("ajustes_costo_pedido", id);
  for (const ajuste of cambio.ajustes) {
    call.create("ajustes_costo_pedido", randomUUID(), { ...ajuste, ...deQuien } satisfies AjusteCosto);
  }
}
