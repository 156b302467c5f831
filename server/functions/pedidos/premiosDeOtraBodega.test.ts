/*
 * These tests sell, edit, void and deliver orders that carry a soap prize, and compare the stock
 * of two warehouses as they go. The setup leaves nothing in the main warehouse, so a prize taken
 * from the wrong one shows at once in the pair of numbers that `quedan` reads. The domain code
 * adds the prize to the lines in `conPremio`; a seller then sends them through the server's
 * functions. All tests share one store, so each begins with the stock and the offer that the one
 * before has left.
 */
import { afterEach, expect, test } from "vitest";
import { getWarehouseStock } from "#domain/inventario/existencias";
import { aplicarOfertasAlPedido } from "#domain/pedidos/ofertasDePedido";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { aMilisegundos } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { openDistribuidora, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import { jornadaDe, unaEntrega } from "../../testing/jornadaDePrueba";
import { UNA_SOLA_VEZ } from "../../testing/lineasAlAzar";

/** A prize leaves the warehouse that its offer names, and goes back there. */

const empresa = await forThisFile(openDistribuidora);
await empresa.write("ofertas", UNA_SOLA_VEZ.id, UNA_SOLA_VEZ);
// All there is of the prize stands in the other warehouse.
const existencias = { stock_disponible: 1_000, stock_en_bodegas: 1_000, stock_bodegas: { norte: 1_000 } };
// The two entries cancel out, -1,000 and +1,000, and are stored in the same commit as the
// product's new figures. History and stock have to agree, because the relations are checked after
// each test.
await empresa.store.commit(async (tx) => {
  tx.update("productos", "JABON", { ...existencias, validar_stock: true });
  const traslado = { sku: "JABON", existencia: 0, origen: "AJUSTE", documentoId: "" } as const;
  tx.create("historial_cambios_inventario", "sale", {
    ...traslado,
    bodegaId: "principal",
    unidades: -1_000,
  });
  tx.create("historial_cambios_inventario", "entra", { ...traslado, bodegaId: "norte", unidades: 1_000 });
});
afterEach(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

async function quedan(): Promise<{ principal: number; norte: number }> {
  const jabon = await empresa.read("productos", "JABON");
  return { principal: getWarehouseStock(jabon), norte: getWarehouseStock(jabon, "norte") };
}

function conPremio(clienteId: string): LineaPedido[] {
  return aplicarOfertasAlPedido([unaLinea("ARROZ", 3)], [UNA_SOLA_VEZ.id], [UNA_SOLA_VEZ], {
    catalogo: [
      { sku: "ARROZ", nombre: "ARROZ" },
      { sku: "JABON", nombre: "JABON" },
    ],
    fechaHora: Date.now(),
    historialComprasCliente: [],
    cliente: { codigo: clienteId },
  }).lineas;
}

const vender = async (items: readonly LineaPedido[], clienteId: string) =>
  String(
    (await empresa.call(empresa.vendedora, "crearPedidoSeguro", unPedido(items, { clienteId }))).pedidoId,
  );

/**
 * Reads `updatedAt` anew for each edit, since the request names the version of the order that it
 * expects to change.
 */
async function editar(pedidoId: string, items: readonly LineaPedido[]): Promise<void> {
  const { updatedAt } = await empresa.read("pedidos", pedidoId);
  await empresa.call(empresa.vendedora, "editarPedidoSeguro", {
    pedidoId,
    patch: { items },
    opciones: { expectedUpdatedAtMs: aMilisegundos(updatedAt), cambioRelacionadoVersion: 2 },
  });
}

const lineasDe = async (pedidoId: string) => (await empresa.read("pedidos", pedidoId)).items as LineaPedido[];

test("a prize comes from the warehouse of its offer, whatever happens to its order", async () => {
  const pedidoId = await vender(conPremio("C1"), "C1");
  expect(await quedan()).toEqual({ principal: 0, norte: 999 });
  expect(await lineasDe(pedidoId)).toMatchObject([
    { sku: "ARROZ" },
    { bodegaSalida: "norte", bodegaSalidaNombre: "Norte" },
  ]);

  // The next prizes come from somewhere else; this one is out already.
  const beneficio = {
    ...UNA_SOLA_VEZ.beneficio,
    micro_exhibidor: { ...UNA_SOLA_VEZ.beneficio.micro_exhibidor, bodegaId: "principal" },
  };
  await empresa.write("ofertas", UNA_SOLA_VEZ.id, { ...UNA_SOLA_VEZ, beneficio });
  // The stored lines are sent back with one more. If the edit looked up the warehouse in the
  // changed offer, norte would be back at 1,000 and principal below 0.
  await editar(pedidoId, [...(await lineasDe(pedidoId)), unaLinea("ACEITE", 1)]);
  expect(await quedan()).toEqual({ principal: 0, norte: 999 });
  // The next test sells this prize again and counts on norte, so the offer must be as it was.
  await empresa.write("ofertas", UNA_SOLA_VEZ.id, UNA_SOLA_VEZ);

  await empresa.mover(pedidoId, "ANULADO");
  expect(await quedan()).toEqual({ principal: 0, norte: 1_000 });
  await empresa.mover(pedidoId, "FACTURADO");
  // This edit leaves the prize out of an order that is in force again, so norte has to end at
  // 1,000, as it did after voiding.
  await editar(pedidoId, [unaLinea("ARROZ", 1)]);
  expect(await quedan()).toEqual({ principal: 0, norte: 1_000 });
});

test("a prize that stays on the truck goes back to the warehouse of its offer", async () => {
  const { despachar, entregar } = jornadaDe(() => empresa);
  const pedidoId = await vender(conPremio("C2"), "C2");
  // Read after the sale, when the prize is already out: its return must show as exactly one more
  // in norte.
  const antes = await quedan();
  const manifiestoId = String((await despachar([pedidoId])).manifiestoId);
  await empresa.store.commit(async (tx) =>
    tx.update("manifiestos_entrega", manifiestoId, { estado: "EN_CURSO" }),
  );
  // He had paid for the prize, too: a fifth of it all by what both had cost.
  const entrega = unaEntrega(pedidoId, 10, { efectivo: 4_800 });
  const [linea] = entrega.items;
  // All 3 of the rice are handed over and 0 of 1 prize, so the visit is a partial delivery.
  await entregar({
    ...entrega,
    clienteId: "C2",
    estadoFinal: "ENTREGADO_PARCIAL",
    items: [
      { ...linea, cantidadSolicitada: 3, cantidadEntregada: 3 },
      {
        ...linea,
        sku: "JABON",
        cantidadSolicitada: 1,
        cantidadEntregada: 0,
        causaNovedad: "CLIENTE_SIN_DINERO",
      },
    ],
  });
  await empresa.mover(pedidoId, "ENTREGADO");
  expect(await quedan()).toEqual({ ...antes, norte: antes.norte + 1 });
});

test("no page says from which warehouse goods are taken", async () => {
  const pedidoId = await vender([unaLinea("ARROZ", 1, { bodegaSalida: "norte" })], "C2");
  expect(await lineasDe(pedidoId)).not.toHaveProperty("0.bodegaSalida");
  // Norte has plenty of soap, but the warehouse on the line is ignored. The order is measured
  // against principal, which has 0, and is refused.
  await expect(vender([unaLinea("JABON", 1, { bodegaSalida: "norte" })], "C2")).rejects.toThrow(
    'Stock insuficiente para "JABON". Disponible: 0.',
  );
});
