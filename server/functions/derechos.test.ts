import { afterAll, beforeAll, expect, test } from "vitest";
import { type Distribuidora, openDistribuidora } from "../testing/distribuidora";

let empresa: Distribuidora;
beforeAll(async () => {
  empresa = await openDistribuidora();
  await empresa.write("clientes_visitas", "V1", { clienteCodigo: "C1", mercaderistaId: "mera" });
});
afterAll(() => empresa.stop());

const opciones = { requestId: "r", expectedUpdatedAtMs: 1 };

/** Each with a request that somebody with the right could make. */
test.each<[nombre: string, solicitud: object]>([
  ["crearPedidoSeguro", { pedido: { clienteId: "C1", items: [] }, opciones }],
  ["editarPedidoSeguro", { pedidoId: "P", patch: {}, opciones }],
  ["actualizarEstadoPedidoSeguro", { pedidoId: "P", nuevoEstado: "ANULADO", extras: {}, opciones }],
  ["eliminarPedidoSeguro", { pedidoId: "P" }],
  ["operarComprasInventario", { accion: "ELIMINAR_COMPRA", requestId: "r", facturaId: "F" }],
  ["reconciliarAjustesCostoPedidoSeguro", { facturaCompraId: "F" }],
  ["guardarClienteSeguro", { clienteId: "C1", cliente: {}, opciones }],
  ["configurarCreditoCliente", { clienteId: "C1", habilitado: true, cupo: 1, dias: 1, version: 0 }],
  ["completarVisitaMercaderista", { visitaId: "V1", clienteCodigo: "C1", comentario: "Hecho" }],
  ["crearManifiestoSeguro", { requestId: "r", entregadorId: "ener", pedidosIds: ["P"] }],
  ["registrarEntregaSeguro", { versionTesoreria: 1, entrega: {}, requestId: "r" }],
  ["finalizarManifiestoSeguro", { manifiestoId: "M" }],
])("%s is for those who may, and tells an ended session apart", async (nombre, solicitud) => {
  await expect(empresa.call(null, nombre, solicitud)).rejects.toMatchObject({ code: "unauthenticated" });
  await expect(empresa.call(empresa.nadie, nombre, solicitud)).rejects.toMatchObject({
    code: "permission-denied",
  });
});
