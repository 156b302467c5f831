/*
 * Runs advances, corrections and the history of one client, C1, against a company that all the
 * tests here share. The balance and movements that one test leaves are where the next begins, so
 * their order matters. Requests go out as the accountant, through `llamar`.
 */
import { randomUUID } from "node:crypto";
import { afterEach, expect, test } from "vitest";
import type { HistorialSaldoFavor } from "#domain/cartera/historialSaldoFavor";
import { aMilisegundos } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { conCartera } from "../../testing/cartera";
import { openDistribuidora, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";

const empresa = await conCartera(await forThisFile(openDistribuidora));
afterEach(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

const llamar = (nombre: string, solicitud: object) => empresa.call(empresa.contadora, nombre, solicitud);
const historial = async (cursor = "") =>
  (await llamar("consultarSaldoFavorCliente", { clienteId: "C1", cursor })) as unknown as HistorialSaldoFavor;

/**
 * `campos` is spread last, so a case can replace any field, even the random id with `undefined`.
 */
const unAnticipo = (anticipo: number, campos: object = {}) => ({
  clienteId: "C1",
  anticipo,
  motivo: "Anticipo recibido",
  motivoTipo: "ANTICIPO",
  explicacion: " Abonó ",
  documentoOrigen: "",
  requestId: randomUUID(),
  ...campos,
});

test("an advance that was sent twice answers the balance as it is by then", async () => {
  const solicitud = unAnticipo(30_000);
  expect(await llamar("registrarSaldoFavorCliente", solicitud)).toMatchObject({
    disponible: 30_000,
    repetido: false,
    clienteActualizado: { id: "C1", saldoFavorDisponible: 30_000 },
  });
  // A second advance in between tells a fresh balance from a stored answer: the repeated request
  // must say 35,000, not the 30,000 it was first told.
  await llamar("registrarSaldoFavorCliente", unAnticipo(5_000));
  const repetida = await llamar("registrarSaldoFavorCliente", solicitud);
  expect(repetida).toMatchObject({ disponible: 35_000, repetido: true });
  const { clienteActualizado, movimientos } = await historial();
  expect(clienteActualizado).toEqual(repetida.clienteActualizado);
  expect(aMilisegundos(clienteActualizado?.updatedAt)).toBe(
    aMilisegundos(clienteActualizado?.saldoFavorUpdatedAt),
  );
  // Newest first, each advance once, and the explanation without its outer spaces.
  expect(movimientos.map(({ anticipo, explicacion }) => [anticipo, explicacion])).toEqual([
    [5_000, "Abonó"],
    [30_000, "Abonó"],
  ]);
});

test("an advance is corrected as far as the client hasn't used it", async () => {
  const { disponible, movimientos } = await historial();
  // The newest movement is the 5,000 of the test before.
  const [ultimo] = movimientos;
  const corregir = (accion: string, anticipo: number, version = 0) =>
    llamar("corregirSaldoFavorCliente", unAnticipo(anticipo, { accion, movimientoId: ultimo?.id, version }));
  // From 5,000 to 9,000 the balance gains only the difference, 4,000.
  expect(await corregir("EDITAR", 9_000)).toMatchObject({ disponible: disponible + 4_000 });
  // The edit raised the version to 1, so the same request with 0 is out of date.
  await expect(corregir("EDITAR", 9_000)).rejects.toThrow("El saldo cambió. Revisa el historial.");

  // The order may take the whole balance, 39,000, and does: nothing is left to take back.
  const saldoFavorMaximo = disponible + 4_000;
  const pedido = unPedido([unaLinea("ARROZ", 50)], { saldoFavorUsar: true, saldoFavorMaximo });
  await empresa.call(empresa.admin, "crearPedidoSeguro", pedido);
  // Even one peso less, 8,999 for 9,000, is more than the client has left.
  for (const accion of ["EDITAR", "ANULAR"]) {
    await expect(corregir(accion, 8_999, 1)).rejects.toThrow("El cliente ya usó parte de este saldo.");
  }
  // With 9,000 of new money the old advance can be cancelled: 0 + 9,000 - 9,000 is 0. What counts
  // is the balance, not which advance was spent.
  await llamar("registrarSaldoFavorCliente", unAnticipo(9_000));
  expect(await corregir("ANULAR", 9_000, 1)).toMatchObject({ disponible: 0 });
  // Version 2 is the current one, so it is the cancelled state that refuses this.
  await expect(corregir("ANULAR", 9_000, 2)).rejects.toThrow("El saldo ya no se puede modificar.");
});

test("the history comes in pages that a device can keep", async () => {
  // With the advances of the tests before there are more than twenty, which fills one page and
  // starts a second. Its empty cursor says that nothing follows.
  for (let n = 0; n < 20; n++) await llamar("registrarSaldoFavorCliente", unAnticipo(1_000 + n));
  const primera = await historial();
  const segunda = await historial(primera.siguiente);
  expect([primera.movimientos.length, segunda.siguiente]).toEqual([20, ""]);
  // No movement may stand on both pages.
  const ids = [...primera.movimientos, ...segunda.movimientos].map(({ id }) => id);
  expect(new Set(ids).size).toBe(ids.length);
});

test.each([
  [{ anticipo: 10.5 }, "invalid-argument"],
  [{ anticipo: 0 }, "invalid-argument"],
  [{ anticipo: "50.000" }, "invalid-argument"],
  [{ motivo: "Otro acuerdo" }, "invalid-argument"],
  [{ requestId: undefined }, "invalid-argument"],
  [{ clienteId: "NADIE" }, "failed-precondition"],
])("%o is refused for good", async (campos, code) => {
  await expect(llamar("registrarSaldoFavorCliente", unAnticipo(10, campos))).rejects.toMatchObject({ code });
});
