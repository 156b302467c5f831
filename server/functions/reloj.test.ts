/*
 * Moves the server's clock and checks what orders make of it: their day follows the clock back,
 * while `updatedAt` must never go back. The second half offers dates that no order may have, both
 * to a new order and to an existing one.
 */
import { expect, onTestFinished, test } from "vitest";
import { aMilisegundos, DIA_MS, diaEnBogota } from "#domain/tiempo";
import { serverTime } from "../serverClock";
import { openDistribuidora, unaLinea, unPedido } from "../testing/distribuidora";
import { forThisFile } from "../testing/forThisFile";
import { moveServerClock } from "../testing/moveServerClock";

const empresa = await forThisFile(openDistribuidora);

const crear = (campos = {}) =>
  empresa.call(empresa.admin, "crearPedidoSeguro", unPedido([unaLinea("ARROZ", 1)], campos));

test("after a clock that ran ahead, days are right again and versions still grow", async () => {
  // Registered before the clock moves, so that it is put right even if an expectation fails.
  onTestFinished(() => moveServerClock(0));
  moveServerClock(2 * DIA_MS);
  const adelantado = await empresa.read("pedidos", String((await crear()).pedidoId));
  moveServerClock(0);
  const siguiente = await empresa.read("pedidos", String((await crear()).pedidoId));
  expect(siguiente.fecha).toBe(diaEnBogota(serverTime()));
  expect(adelantado.fecha).not.toBe(siguiente.fecha);
  // The second order was written two days "earlier" and still has the greater version.
  expect(aMilisegundos(siguiente.updatedAt)).toBeGreaterThan(aMilisegundos(adelantado.updatedAt));
});

test.each(["1999-03-05", "2099-03-05", "2026-02-30"])("no order is dated %s", async (fecha) => {
  await expect(crear({ fecha })).rejects.toMatchObject({ code: "invalid-argument" });
  const { pedidoId, updatedAtMs } = await crear();
  // The version is current, so only the date can be at fault.
  const opciones = { expectedUpdatedAtMs: updatedAtMs, cambioRelacionadoVersion: 2 };
  await expect(
    empresa.call(empresa.admin, "editarPedidoSeguro", { pedidoId, patch: { fecha }, opciones }),
  ).rejects.toMatchObject({ code: "invalid-argument" });
});
