import { randomUUID } from "node:crypto";
import { z } from "zod";
import { type AjusteCosto, completarCostos, revertirCostos } from "#domain/compras/ajustesCosto";
import { lineasDeCompra, normalizePurchaseLines } from "#domain/compras/costos";
import type { FacturaCompra } from "#domain/compras/facturaCompra";
import { diaDeCompra, mercanciaRecibida } from "#domain/compras/guardado";
import { roundToCents } from "#domain/dinero";
import { encodeValue, Timestamp } from "#domain/documents";
import { diaDePedido, type Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { plegarEstado } from "#domain/texto";
import { momentoEnBogota } from "#domain/tiempo";
import { type Call, defineFunction } from "../function";

/** Tells orders what their goods cost, where they were sold before any purchase said so. Twice gives the same. */
export const reconciliarAjustesCostoPedidoSeguro = defineFunction({
  name: "reconciliarAjustesCostoPedidoSeguro",
  permission: ["compras:crear", "compras:editar", "compras:eliminar"],
  payload: z.object({ facturaCompraId: z.string().min(1), soloRevertir: z.boolean().nullish() }),
  async run(call, { facturaCompraId, soloRevertir }) {
    await revertir(call, facturaCompraId);
    const guardada = soloRevertir ? null : await call.get("facturas_compra", facturaCompraId);
    const factura = guardada && comoRegistro<FacturaCompra>(facturaCompraId, guardada);
    if (!factura || !mercanciaRecibida(factura) || plegarEstado(factura.estado) === "ANULADO") return {};

    const costos = new Map(
      normalizePurchaseLines(lineasDeCompra(factura)).map(({ sku, unitCost }) => [
        sku,
        roundToCents(unitCost),
      ]),
    );
    for (const { id, items = [] } of await pedidosDesde(call, diaDeCompra(factura))) {
      const completado = completarCostos(items, costos);
      if (!completado) continue;
      call.update("pedidos", id, { items: completado.items });
      for (const ajuste of completado.ajustes) {
        const anotado: AjusteCosto = { ...ajuste, facturaCompraId, pedidoId: id };
        call.create("ajustes_costo_pedido", randomUUID(), anotado);
      }
    }
    return {};
  },
});

async function revertir(call: Call, facturaCompraId: string): Promise<void> {
  const ajustes = await call.query({
    collection: "ajustes_costo_pedido",
    filters: [{ field: "facturaCompraId", operator: "==", value: facturaCompraId }],
  });
  const registros = ajustes.map(({ id, data }) => comoRegistro<AjusteCosto>(id, data));
  for (const [id, data] of await call.getMany(
    "pedidos",
    registros.map(({ pedidoId }) => pedidoId),
  )) {
    const suyos = registros.filter(({ pedidoId }) => pedidoId === id);
    const { items = [] } = comoRegistro<Pedido>(id, data);
    call.update("pedidos", id, { items: revertirCostos(items, suyos) });
  }
  for (const { id } of registros) call.delete("ajustes_costo_pedido", id);
}

async function pedidosDesde(call: Call, dia: string): Promise<(Pedido & { id: string })[]> {
  if (dia === "") return [];
  const pedidos = await call.query({
    collection: "pedidos",
    filters: [
      {
        field: "createdAt",
        operator: ">=",
        value: encodeValue(Timestamp.fromMillis(momentoEnBogota(dia))),
      },
    ],
  });
  return pedidos
    .map(({ id, data }) => comoRegistro<Pedido>(id, data))
    .filter((pedido) => diaDePedido(pedido).slice(0, 10) >= dia);
}
