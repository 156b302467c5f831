/*
 * Drives the loyalty module through a real browser against a test server, and compares what the
 * page says with what the store holds. The tests share one server, one signed-in page and one
 * programme, so they must run in order: the first publishes the programme, the second earns and
 * redeems, the third spends a coupon on an order, the fourth uses up the budget, and the last
 * takes points back and changes the rules. Balances carry over from one test to the next.
 * `cuentaDe` reads them from the store, while the other helpers press, fill and dismiss on the
 * page.
 */
import { randomUUID } from "node:crypto";
import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import type { CuentaFidelizacion } from "#domain/fidelizacion/registros";
import { PRESS_INTERVAL_MS } from "../client/ui/notifier";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { perderRespuesta } from "./copias/red";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import { crearAdministrador, entrar } from "./ingresar";
import { irA } from "./pantalla";

/** One loyalty programme from its first draft to its last coupon, with points and budget worked out by hand. */

const VERGEL = clienteId(0);
const ROSA = clienteId(1);

const server = await forThisFile(startTestServer);
const administrador = await crearAdministrador(server);
const empresa = await fundarEmpresa(server);
const browser = await forThisFile(launchBrowser);
const page = await entrar(browser, server, "Administrativo", administrador);
await irA(page, "Fidelización");

/**
 * Names match exactly, because a loose match ignores case and accepts parts: "Control" would also
 * find "Cerrar control · club del barrio". Pass a dialog as `en` when the page behind it may hold
 * a button of the same name.
 */
const boton = (nombre: string, en: Page | Locator = page) =>
  en.getByRole("button", { name: nombre, exact: true });
const campo = (etiqueta: string, en: Locator) => en.getByLabel(etiqueta, { exact: true });
/**
 * The press is looked for inside the dialog that carries this text, so a different notice on the
 * screen makes the step fail instead of being dismissed unread.
 */
async function leer(mensaje: string): Promise<void> {
  const aviso = page.getByRole("alertdialog").or(page.getByRole("dialog")).filter({ hasText: mensaje });
  await boton("Entendido", aviso).click();
}
/** Successes within a second of each other are told once. */
async function leerExito(mensaje: string): Promise<void> {
  await leer(mensaje);
  // Without this pause the next success could fall within the same second, and the `leerExito`
  // waiting for it would never see its notice.
  await page.waitForTimeout(1_000);
}
const programa = () => page.getByRole("row", { name: /Club del barrio/ });

async function cuentaDe(cliente: string) {
  // Takes the first programme in the store, which is enough only while this company has a single
  // one.
  const [guardado] = await server.host().store.query({ collection: "fidelizacion_programas" });
  // An account is stored under the programme's id and the client's, joined by an underscore.
  const cuenta = await empresa.leer("fidelizacion_cuentas", `${guardado?.id}_${cliente}`);
  const { lotes, ajustePendiente, puntosCanjeados } = cuenta as unknown as CuentaFidelizacion;
  // There is no balance to read: the points lie in lots, and what is left in them is added up.
  const puntos = lotes.reduce((suma, lote) => suma + lote.puntos, 0);
  // The reserved budget belongs to the programme and not to the client, so it reads the same
  // whichever client is asked for.
  return { puntos, ajustePendiente, puntosCanjeados, reservado: guardado?.data.presupuestoReservado };
}

test("a draft is published although an answer was lost, and a group joins", async () => {
  await boton("Nuevo programa").click();
  const nuevo = page.getByRole("dialog", { name: "Nuevo programa" });
  await campo("Nombre", nuevo).fill("Club");
  await campo("Cuándo se ganan", nuevo).selectOption({ label: "Al confirmar la entrega" });
  // Typed key by key with its thousands separator. If it were read as ten instead of ten thousand,
  // the 52 points expected later would come out as 52.000.
  await campo("Por cada", nuevo).pressSequentially("10.000");
  await campo("Puntos ganados", nuevo).fill("1");
  await campo("Presupuesto máximo ($)", nuevo).fill("30000");
  await boton("Añadir recompensa", nuevo).click();
  // The reward has a "Nombre" of its own, so from here on its fields are looked up within their
  // section.
  const recompensa = nuevo.locator("section").filter({ hasText: "Recompensas y límites" });
  await campo("Nombre", recompensa).fill("Diez mil de descuento");
  await campo("Puntos requeridos", recompensa).fill("20");
  await campo("Descuento ($)", recompensa).fill("10000");
  await campo("Tope por canje ($)", recompensa).fill("10000");
  // Has to be in place before the press whose answer it loses.
  await perderRespuesta(page, "guardarProgramaFidelizacion");
  await boton("Guardar programa", nuevo).click();
  await leer("No pudimos confirmar la respuesta del servicio");
  // The name changes before the second attempt, so the retry is not a mere repetition: it must
  // update the programme the first attempt left behind. `first()` picks the programme's name over
  // the reward's.
  await campo("Nombre", nuevo).first().fill("Club del barrio");
  await boton("Guardar programa", nuevo).click();
  await leerExito("Programa guardado.");

  // One programme came of it, with the second name.
  await programa().waitFor();
  // The heading row and one programme. A second programme from the retry would make it 3.
  expect(await page.getByRole("row").count()).toBe(2);
  await boton("Editar", programa()).click();
  const editado = page.getByRole("dialog", { name: "Editar programa" });
  await campo("Estado", editado).selectOption({ label: "Publicado" });
  await boton("Guardar programa", editado).click();
  await leerExito("Programa guardado.");
  await programa().getByText("ACTIVO").waitFor();

  await boton("Control", programa()).click();
  const control = page.getByRole("dialog", { name: "Control · Club del barrio" });
  // Each search must leave exactly one checkbox, or `check` fails on the ambiguity. The first
  // choice has to outlast the second search, which the "(2)" on the button confirms.
  await control.getByRole("searchbox", { name: "Clientes para inscribir" }).fill("vergel");
  await control.getByRole("checkbox").check();
  await control.getByRole("searchbox", { name: "Clientes para inscribir" }).fill("rosa");
  await control.getByRole("checkbox").check();
  await page.keyboard.press("Escape");
  await boton("Inscribir seleccionados (2)", control).click();
  await control.getByText("2 inscripciones confirmadas.").waitFor();
  await boton("Cerrar control · club del barrio").click();
});

test("what is delivered earns points, and a lost answer never takes them twice", async () => {
  // 10 × 52.000 = 520.000: 52 points. Nothing before the goods are there.
  const pedido = await empresa.facturar(VERGEL, [["ARZ-500", 10]]);
  // Zero, and not a missing account: enrolling the client in the first test already opened one.
  expect(await cuentaDe(VERGEL)).toMatchObject({ puntos: 0 });
  await empresa.entregar(pedido);
  expect(await cuentaDe(VERGEL)).toMatchObject({ puntos: 52 });

  await page
    .getByRole("combobox", { name: "Buscar o seleccionar cliente" })
    .or(page.getByRole("combobox"))
    .first()
    .click();
  await page.getByRole("option", { name: /El Vergel/ }).click();
  await boton("Recompensas").click();
  await page.getByText("52", { exact: true }).first().waitFor();
  await boton("Preparar canje").click();
  await perderRespuesta(page, "canjearRecompensaFidelizacion");
  await boton("Confirmar canje").click();
  await leer("No pudimos confirmar la respuesta del servicio");
  // After a lost answer the page offers to verify instead of confirming again, and this press must
  // find the redemption already made.
  await boton("Verificar canje").click();
  await leerExito("Canje confirmado.");
  await page.getByText("Cupón del cliente").waitFor();
  // 52 − 20 = 32 points, with 10.000 of the budget set aside for the coupon. Taken twice it would
  // read 12 points, 40 redeemed and 20.000 reserved.
  expect(await cuentaDe(VERGEL)).toEqual({
    puntos: 32,
    ajustePendiente: 0,
    puntosCanjeados: 20,
    reservado: 10_000,
  });

  await boton("Historial").click();
  await boton("Anular canje").click();
  await leerExito("Canje anulado; se restituyeron los puntos que siguen vigentes.");
  // Cancelling undoes all three figures, the budget included. The next tests count on starting
  // from 52 points and nothing reserved.
  expect(await cuentaDe(VERGEL)).toEqual({
    puntos: 52,
    ajustePendiente: 0,
    puntosCanjeados: 0,
    reservado: 0,
  });
});

test("an order offers what its client can redeem, and is cheaper by it", async () => {
  const pedidoId = await empresa.facturar(VERGEL, [["ARZ-500", 1]]);
  await irA(page, "Pedidos");
  await page.getByText("El Vergel").first().click();
  await boton("Editar").click();
  // Redeems from within the order and waits until the page is ready for another press. It is used
  // twice, because the first coupon is cancelled from elsewhere. The order is one unit at 52.000,
  // so 10.000 off leaves 42.000.
  const canjearAqui = async () => {
    await boton("Aplicar recompensa: Diez mil de descuento · 20 puntos").click();
    // At the foot of the order, and in the bar that stays in sight.
    await page.getByText("$ 42.000", { exact: true }).first().waitFor();
    // While the redemption goes on, the order takes no other touch.
    await expect.poll(() => page.getByRole("button", { name: "Actualizar" }).isEnabled()).toBe(true);
    // "Quitar" lies where "Aplicar" was: pressed sooner it would be the second half of a double tap.
    await page.waitForTimeout(PRESS_INTERVAL_MS);
  };
  await canjearAqui();
  // Somebody else cancels it while it lies on this order.
  const [cupon] = await server.host().store.query({
    collection: "fidelizacion_cupones",
    filters: [{ field: "estado", operator: "==", value: "DISPONIBLE" }],
  });
  // Goes straight to the service and not through the page, so the open order still shows a coupon
  // that no longer exists for the server.
  await empresa.llamar(empresa.admin, "cancelarCanjeFidelizacion", { codigo: cupon?.id });
  // It lies where the last press was: another one so soon would count as its second half.
  await boton("Quitar recompensa").press("Enter");
  // Without "· 20 puntos" in its name, this button applies the coupon already redeemed instead of
  // redeeming a new one. That coupon was just cancelled, so it must be refused.
  await boton("Aplicar recompensa: Diez mil de descuento").click();
  await leer("El cupón no está disponible.");
  await canjearAqui();
  await page.getByRole("button", { name: "Actualizar" }).click();
  await leerExito("actualizado con éxito");
  expect(await empresa.leer("pedidos", pedidoId)).toMatchObject({
    totalAntesSaldo: 42_000,
    descuentoFidelizacion: 10_000,
  });
  // Two redemptions were made but only one stands: 52 − 20 = 32. This order has not been
  // delivered, so it adds no points.
  expect(await cuentaDe(VERGEL)).toMatchObject({ puntos: 32, puntosCanjeados: 20, reservado: 10_000 });
  // Ends on the history of El Vergel, where the last test goes on without navigating.
  await irA(page, "Fidelización");
  await page.getByRole("combobox").click();
  await page.getByRole("option", { name: /El Vergel/ }).click();
  await boton("Historial").click();
});

test("of several who want the last coupons at once only those get one for whom there is a budget", async () => {
  const [guardado] = await server.host().store.query({ collection: "fidelizacion_programas" });
  const recompensa = guardado?.data.recompensas[0];
  await empresa.entregar(await empresa.facturar(ROSA, [["ACE-900", 10]]));
  // A fresh `requestId` for each call makes these four separate redemptions and not retries of
  // one.
  const canjear = (cliente: string) =>
    empresa.llamar(empresa.admin, "canjearRecompensaFidelizacion", {
      clienteId: cliente,
      programaId: guardado?.id,
      recompensaId: recompensa?.id,
      requestId: randomUUID(),
    });
  // All four start together, and `allSettled` keeps the refusals from ending the test. Of the
  // 30.000 budget 10.000 is already reserved, so there is room for two more coupons of 10.000.
  const resultados = await Promise.allSettled([VERGEL, ROSA, VERGEL, ROSA].map(canjear));
  expect(resultados.filter(({ status }) => status === "fulfilled")).toHaveLength(2);
  // Who wins is left open. El Vergel's 32 points pay for one coupon at most, while Rosa's 118
  // could pay for both, so only the sum of their balances is certain.
  const [vergel, rosa] = [await cuentaDe(VERGEL), await cuentaDe(ROSA)];
  // 10 × 118.500 = 1.185.000: 118 points.
  expect(vergel.puntos + rosa.puntos).toBe(32 + 118 - 40);
  expect(vergel.reservado).toBe(30_000);
});

test("what comes back is reviewed by a person, and a new version leaves the old one in the records", async () => {
  const antes = await cuentaDe(VERGEL);
  // A return is a line with a negative price and subtotal: 2 × −52.000 = −104.000.
  const vuelve = { sku: "ARZ-500", precio: -52_000, unidades: 2, subtotal: -104_000, tag: "Devolución" };
  const pedido = { clienteId: VERGEL, items: [vuelve], total: -104_000 };
  const opciones = { requestId: randomUUID() };
  const { pedidoId } = await empresa.llamar(empresa.admin, "crearPedidoSeguro", { pedido, opciones });
  await empresa.entregar(String(pedidoId));

  await boton("Revisar devolución").click();
  // At one point for each full 10.000, the 104.000 returned comes to 10. The client holds 32 or 12
  // points by now, depending on who won the coupons, and either covers it.
  await campo("Puntos a revertir", page.locator("form")).fill("10");
  const motivo = campo("Compra de origen y explicación", page.locator("form"));
  await motivo.fill("Factura");
  await boton("Confirmar revisión").click();
  // The browser itself holds back the form, because "Factura" is shorter than the field's minimum
  // length.
  expect(await motivo.evaluate((area: HTMLTextAreaElement) => area.validity.tooShort)).toBe(true);
  await motivo.fill("Vino de la primera compra de arroz");
  await boton("Confirmar revisión").click();
  await leerExito("Revisión registrada con su historial.");
  // Only the balance moves, and only by what was entered in the review. Points redeemed and budget
  // reserved stay as they were.
  expect(await cuentaDe(VERGEL)).toEqual({ ...antes, puntos: antes.puntos - 10 });

  await boton("Programas").click();
  await boton("Editar", programa()).click();
  const editado = page.getByRole("dialog", { name: "Editar programa" });
  await campo("Puntos ganados", editado).fill("2");
  // An example that can't be worked out, in a section that is closed again: saving shows where it is.
  const simulador = editado.getByText("Simular una compra antes de publicar");
  await simulador.click();
  await boton("Añadir producto de ejemplo", editado).click();
  await campo("Precio de ejemplo ($)", editado).fill("gratis");
  await simulador.click();
  await boton("Guardar programa", editado).click();
  // `fill` waits for a visible field, so this passes only if the refused save opened the closed
  // section again.
  await campo("Precio de ejemplo ($)", editado).fill("5000");
  await boton("Guardar programa", editado).click();
  await leerExito("Programa guardado.");
  await boton("Control", programa()).click();
  const control = page.getByRole("dialog", { name: "Control · Club del barrio" });
  await boton("Versiones", control).click();
  // Four saves went through: "Club", "Club del barrio", the publication and the two points. The
  // attempt with "gratis" must not count.
  await control.getByText("Versión 4").waitFor();
  // The last entry is the oldest version, which must still show the draft state although the
  // programme has been published since.
  await control.getByText("Configuración guardada").last().click();
  await control.getByText("BORRADOR ·").last().waitFor();
  // After all that this file has written, no record may point to one that does not exist.
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});
