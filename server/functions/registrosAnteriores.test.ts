/*
 * Writes an order and a product straight into the store in older shapes and then works on them
 * through today's functions. The order keeps its state in `status`, and the product stands under
 * an id that isn't its SKU. Both tests check the refusals, the stock and the fields that are left
 * afterwards.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { aMilisegundos } from "#domain/tiempo";
import { openDistribuidora, PRECIOS, unaLinea, unPedido } from "../testing/distribuidora";
import { forThisFile } from "../testing/forThisFile";

/** Records as earlier systems wrote them work like those of today. */

const empresa = await forThisFile(openDistribuidora);
// The price is that of ARROZ, so a line made for ARROZ fits this product once its SKU is changed.
await empresa.write("productos", "prod-0815", {
  sku: "PANELA",
  nombre: "Panela",
  activo: true,
  validar_stock: true,
  stock_disponible: 10,
  costo: 500,
  precios: { General: { precio_base: PRECIOS.ARROZ } },
});

const existencias = async (id: string) => Number((await empresa.read("productos", id)).stock_disponible);

/**
 * Written directly, the order takes nothing out of stock, although its three units count as
 * delivered.
 */
async function pedidoAnterior(status: string): Promise<string> {
  const id = randomUUID();
  await empresa.write("pedidos", id, {
    clienteId: "C1",
    facturaNum: `A-${id}`,
    status,
    total: 6_000,
    items: [unaLinea("ARROZ", 3)],
  });
  return id;
}

test("an order with its state under the older name is delivered, and void, like any other", async () => {
  const pedidoId = await pedidoAnterior("Entregado");
  const antes = await existencias("ARROZ");
  const { updatedAt } = await empresa.read("pedidos", pedidoId);
  // The version as it was before any change; it is used again at the end, when it is outdated.
  const opciones = { expectedUpdatedAtMs: aMilisegundos(updatedAt) };
  await expect(
    empresa.call(empresa.admin, "editarPedidoSeguro", { pedidoId, patch: { notas: "x" }, opciones }),
  ).rejects.toThrow("Un pedido entregado no se puede editar.");
  await expect(empresa.call(empresa.admin, "eliminarPedidoSeguro", { pedidoId })).rejects.toThrow(
    "Anula el pedido antes de eliminarlo.",
  );
  await expect(empresa.mover(pedidoId, "ENTREGADO")).rejects.toThrow(
    "El pedido ya está en estado ENTREGADO.",
  );
  await empresa.mover(pedidoId, "ANULADO");
  // Voiding gives back the three units of the line, though nothing had recorded them as out.
  expect((await existencias("ARROZ")) - antes).toBe(3);
  const anulado = await empresa.read("pedidos", pedidoId);
  expect(anulado).toMatchObject({ estado: "ANULADO" });
  // The old field must go, or the order would hold two states that disagree.
  expect(anulado).not.toHaveProperty("status");
  // Whoever heard no answer makes the change again from the order as he saw it.
  await expect(
    empresa.call(empresa.admin, "actualizarEstadoPedidoSeguro", {
      pedidoId,
      nuevoEstado: "ANULADO",
      extras: { motivo: "Revisado" },
      opciones,
    }),
  ).rejects.toThrow("El pedido ya está en estado ANULADO.");
});

test("a product that stands under another id than its SKU is bought and sold", async () => {
  // Small letters and blanks around the SKU must still lead to the product.
  const linea = { ...unaLinea("ARROZ", 4), sku: " panela " };
  await empresa.call(empresa.admin, "crearPedidoSeguro", unPedido([linea]));
  expect(await existencias("prod-0815")).toBe(6);
  const compra = await empresa.call(empresa.admin, "operarComprasInventario", {
    accion: "GUARDAR_COMPRA",
    requestId: randomUUID(),
    facturaId: "FC-1",
    factura: {
      total: 11_900,
      mercanciaRecibida: true,
      bodegaId: "norte",
      lineas: [{ sku: "PANELA", cantidad: 10, precioUnitario: 1_000 }],
    },
  });
  // The invoice of 11,900 over 10 units gives a cost of 1,190, which replaces the 500. The stock
  // is the 6 left plus 10.
  expect(compra.productos).toMatchObject([{ id: "prod-0815", data: { costo: 1_190, stock_disponible: 16 } }]);
});
