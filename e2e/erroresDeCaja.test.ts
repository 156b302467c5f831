/*
 * Drives a real browser through mistakes made at one till and checks that the same screens lead
 * back out of them. Server, browser and shop are set up once, and the tests run in order on that
 * one shop: the base a close leaves in the drawer is what the next shift opens with, and the shift
 * that the third test leaves open is the one the last test sells in. Each test seats people with
 * sentarse, works through the labels on the screen and closes its seats at the end. The first
 * three also compare account balances before and after a correction. Moving a test or running it
 * alone changes what it inherits.
 */
import { randomUUID } from "node:crypto";
import type { Page } from "playwright-core";
import { afterAll, expect, test } from "vitest";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { unaCaja } from "../server/testing/mostrador";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { perderRespuesta } from "./copias/red";
import { boton, responder } from "./pantalla";
import { abrirOperacion, cerrarPuestos, cobrarEnEfectivo, leer, sentarse, tocar } from "./punto-venta/caja";
import { ARTICULOS, fundarTienda } from "./punto-venta/tienda";

/** What people type wrongly at a till, and how they find the way back on the same screen. */

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const tienda = await fundarTienda(server);
// Runs even if a test fails before it reaches its own cerrar calls.
afterAll(() => cerrarPuestos());

/** Counts blind, tolerates little, and nobody reviews its closes. The first of the list: everybody begins at it. */
async function cajaEstricta(): Promise<void> {
  // The later numbers lean on these limits. With diferenciaMaxima at 1.000, the differences of 500
  // and 900 in the next tests close at once, while the first test's wrong base is far beyond it.
  await tienda.llamar(tienda.admin, "operarPuntoVenta", {
    accion: "CONFIGURAR",
    requestId: randomUUID(),
    cajaId: "",
    ...unaCaja({
      nombre: "Entrada",
      cuentaEfectivo: "110511",
      configuracion: {
        ventas: { listaPrecioId: "general", clientePredeterminadoId: "MOSTRADOR" },
        controlCaja: {
          diferenciaMaxima: 1_000,
          arqueoCiego: true,
          entregaCierre: true,
          baseConservar: 50_000,
          cuentaEntrega: "1105",
          contabilizarDiferencias: true,
          cuentaFaltante: CUENTAS_DEL_MOSTRADOR.faltantes,
          cuentaSobrante: CUENTAS_DEL_MOSTRADOR.sobrantes,
        },
      },
    }),
  });
}

/**
 * Fills and confirms, but doesn't wait for the outcome, because a count may be accepted or
 * refused: the caller reads the message it expects. Since fill replaces the old text, it can be
 * called again on a form that is still open.
 */
async function contar(page: Page, efectivo: string, observacion: string): Promise<void> {
  await page.getByLabel("Efectivo contado").fill(efectivo);
  await page.getByLabel("Observación del arqueo").fill(observacion);
  await boton(page, "Confirmar cierre").click();
}

const verHistorial = (page: Page) => boton(page, "Historial").click();

test("a base, a count and a sale that were entered wrongly are put right at the till, and the books agree", async () => {
  await cajaEstricta();
  const { page: cajera, ...puesto } = await sentarse(browser, tienda, tienda.cajera);
  await boton(cajera, "Abrir caja").click();
  // There are fifty thousand.
  await cajera.getByLabel("Base contada").fill("500.000");
  // The button that opens the form and the one that submits it bear the same name. Once both are
  // on the page, last() picks the one in the form; a plain click would match two and fail.
  await boton(cajera, "Abrir caja").last().click();
  await leer(cajera, "Operación de caja confirmada.");
  // The customer pays by card.
  await tocar(cajera, ARTICULOS["PAN-MOL"].nombre);
  // Entered as cash although it was paid by card, which is the second mistake. The bread costs
  // 7.450, so the till now expects 500.000 + 7.450 = 507.450.
  await cobrarEnEfectivo(cajera, "10.000");
  await leer(cajera, /^Venta confirmada/);

  await abrirOperacion(cajera, "Arqueo y cierre");
  // An honest count, yet it is 457.450 short of what the wrong base makes the till expect.
  await contar(cajera, "50.000", "Conté dos veces");
  // Each refusal is read before the next count is entered, so the three counts can't run into one
  // another. Small changes to the amount don't help: all stay far outside the 1.000 allowed.
  for (const intento of ["50.100", "50.200"]) {
    await leer(cajera, "La diferencia supera el máximo permitido. Cuenta de nuevo el efectivo.");
    await contar(cajera, intento, "Conté dos veces");
  }
  await leer(cajera, /^Ya van 3 conteos con diferencia/);
  expect(await boton(cajera, "Confirmar cierre").isDisabled()).toBe(true);
  // Leaves the shift open with its wrong base, for the supervisor to close.
  await boton(cajera, "Cancelar").click();

  const { page: supervisora, ...suPuesto } = await sentarse(browser, tienda, tienda.supervisora, {
    width: 375,
    height: 740,
  });
  await supervisora.getByLabel("Caja", { exact: true }).click();
  await supervisora.getByText("Entrada", { exact: true }).click();
  await abrirOperacion(supervisora, "Arqueo y cierre");
  await supervisora.getByLabel("Base con la que abrió").fill("50.000");
  // The corrected base has been worked in: 50.000 + 7.450. Waiting for it keeps the count from
  // being confirmed against the old expectation.
  await supervisora.getByText("$ 57.450,00").waitFor();
  // The third mistake, a zero too many in the count. It is 442.550 over, and the supervisor's
  // close is accepted all the same.
  await contar(supervisora, "500.000", "Se escribió mal la base");
  await leer(supervisora, "Caja cerrada y arqueo registrado.");
  // What was counted less the base that stays: 500.000 - 50.000 counts as handed over.
  expect(await tienda.saldoDe("1105")).toBe(450_000);

  await verHistorial(supervisora);
  await boton(supervisora, "Solicitar nuevo conteo").click();
  await supervisora.getByLabel("Motivo").fill("Un cero de más");
  await boton(supervisora, "Solicitar nuevo conteo").last().click();
  await leer(supervisora, "Revisión registrada. El cajero puede realizar un nuevo conteo.");
  await supervisora.getByText("Anulado", { exact: true }).waitFor();
  // Asking for a new count has to take the first close out of the books as well, or the 450.000
  // would remain beside the second close.
  expect(await tienda.saldoDe("1105")).toBe(0);
  await abrirOperacion(supervisora, "Arqueo y cierre");
  // Now 7.450 short, the price of the bread that was never paid in cash. The return further down
  // has to clear this shortage.
  await contar(supervisora, "50.000", "Falta el pan de molde");
  await leer(supervisora, "Caja cerrada y arqueo registrado.");

  await boton(cajera, "Abrir caja").click();
  // No base is typed this time. The shift opens with the 50.000 that the close left, which the
  // count at its end confirms.
  await boton(cajera, "Abrir caja").last().click();
  await leer(cajera, "Operación de caja confirmada.");
  // The sale belongs to the closed shift and the return is made during the next one. As no cash
  // leaves the drawer, the new shift must still come out at 50.000.
  await boton(supervisora, "Devolver").click();
  await supervisora.getByText("Ese efectivo nunca entró a la caja").click();
  await supervisora.getByLabel("Motivo").fill("Pagó con datáfono");
  await supervisora.getByText("Confirmo que no sale efectivo de la caja.").click();
  await boton(supervisora, "Confirmar devolución").click();
  await leer(supervisora, "Devolución total registrada e inventario reintegrado.");

  await tocar(cajera, ARTICULOS["PAN-MOL"].nombre);
  await boton(cajera, "Cobrar venta").click();
  await cajera.getByRole("dialog").getByText("Datáfono").click();
  await cajera.getByLabel("Referencia de pago confirmado").fill("AP-1203");
  await cajera.getByText(/^Verifiqué/).click();
  await cajera.getByRole("button", { name: /^Confirmar cobro/ }).click();
  await leer(cajera, /^Venta confirmada/);
  await abrirOperacion(cajera, "Arqueo y cierre");
  await contar(cajera, "50.000", "Sin novedad");
  await leer(cajera, "Caja cerrada y arqueo registrado.");

  // The bread was sold twice and returned once, so its price stands here once, under the card.
  expect(await tienda.saldoDe(CUENTAS_DEL_MOSTRADOR.tarjeta)).toBe(ARTICULOS["PAN-MOL"].precio);
  for (const cuenta of ["1105", CUENTAS_DEL_MOSTRADOR.faltantes, CUENTAS_DEL_MOSTRADOR.sobrantes, "110511"]) {
    // The account goes into both sides of the comparison so that a failure names the one that is
    // off.
    expect({ cuenta, saldo: await tienda.saldoDe(cuenta) }).toEqual({ cuenta, saldo: 0 });
  }
  expect(await relacionesRotas(server.host().store)).toEqual([]);
  await puesto.cerrar();
  await suPuesto.cerrar();
});

test("a withdrawal that was typed too high is corrected where it stands, by its cashier and after the close", async () => {
  const { page: cajera, ...puesto } = await sentarse(browser, tienda, tienda.cajera);
  // Other entries may already stand on this account, so the checks below compare against the
  // balance at the start.
  const saldo = await tienda.saldoDe("1110");
  await boton(cajera, "Abrir caja").click();
  await boton(cajera, "Abrir caja").last().click();
  await leer(cajera, "Operación de caja confirmada.");
  await abrirOperacion(cajera, "Ingreso / retiro");
  await cajera.getByLabel("Tipo").selectOption({ label: "Retiro hacia otra caja o banco" });
  await cajera.getByLabel("Importe").fill("300.000");
  await cajera.getByLabel("Cuenta de destino").selectOption("1110");
  await cajera.getByLabel("Motivo").fill("Consignación");
  await boton(cajera, "Registrar retiro").click();
  await leer(cajera, "Operación de caja confirmada.");
  // Used by the cashier during the shift and by the supervisor after the close. The row is found
  // by the original 300.000 both times, as it keeps that amount after a correction. The importe is
  // typed and also looked for in the confirmation, so it needs its thousands point and no
  // decimals.
  const corregir = async (page: Page, importe: string) => {
    await verHistorial(page);
    await page.getByRole("row").filter({ hasText: "$ 300.000,00" }).getByText("Corregir").click();
    await page.getByLabel("Importe correcto").fill(importe);
    await page.getByLabel("Motivo").fill("Un cero de más");
    await boton(page, "Corregir importe").click();
    await leer(page, "Operación de caja confirmada.");
    await page.getByText(`Corregido a $ ${importe},00`).waitFor();
  };
  await corregir(cajera, "30.000");
  // The correction replaces the withdrawal instead of adding to it: 30.000 arrived, neither
  // 300.000 nor 330.000.
  expect(await tienda.saldoDe("1110")).toBe(saldo + 30_000);
  await abrirOperacion(cajera, "Arqueo y cierre");
  await cajera.getByLabel("Efectivo contado").fill("19.500");
  // The till expects 50.000 - 30.000 = 20.000, so 19.500 is 500 short and within the limit.
  // Keeping all of it as the base means that nothing is handed over.
  await cajera.getByLabel("Base que permanece en caja").fill("19.500");
  await contar(cajera, "19.500", "Sin novedad");
  await leer(cajera, "Caja cerrada y arqueo registrado.");

  const { page: supervisora, ...suPuesto } = await sentarse(browser, tienda, tienda.supervisora);
  // With 30.500 withdrawn the till should have held 19.500, just what was counted: the late
  // correction explains the shortage of the close.
  await corregir(supervisora, "30.500");
  expect(await tienda.saldoDe("1110")).toBe(saldo + 30_500);
  await supervisora.getByText("Anulado", { exact: true }).first().waitFor();
  expect(await relacionesRotas(server.host().store)).toEqual([]);
  await puesto.cerrar();
  await suPuesto.cerrar();
});

test("a wrong count is put right while somebody sells in the next shift", async () => {
  const { page: cajera, ...puesto } = await sentarse(browser, tienda, tienda.cajera);
  const saldo = await tienda.saldoDe("1105");
  const abrir = async () => {
    await boton(cajera, "Abrir caja").click();
    await boton(cajera, "Abrir caja").last().click();
    await leer(cajera, "Operación de caja confirmada.");
  };
  await abrir();
  await abrirOperacion(cajera, "Arqueo y cierre");
  await cajera.getByLabel("Efectivo contado").fill("20.400");
  // The base is 19.500, so the count of 20.400 is 900 over, still within the limit, and those 900
  // are handed over to 1105.
  await cajera.getByLabel("Base que permanece en caja").fill("19.500");
  await contar(cajera, "20.400", "Sin novedad");
  await leer(cajera, "Caja cerrada y arqueo registrado.");
  expect(await tienda.saldoDe("1105")).toBe(saldo + 900);
  // The next shift is open before the correction starts, and it stays open for the tests that
  // follow.
  await abrir();

  const { page: supervisora, ...suPuesto } = await sentarse(browser, tienda, tienda.supervisora, {
    width: 375,
    height: 740,
  });
  // It is another cashier's: she doesn't begin at it.
  await supervisora.getByLabel("Caja", { exact: true }).click();
  await supervisora.getByText("Entrada", { exact: true }).click();
  await verHistorial(supervisora);
  const cierre = supervisora.getByRole("row").filter({ hasText: "$ 20.400,00" });
  await cierre.getByText("Corregir").click();
  await supervisora.getByLabel("Importe correcto").fill("19.500");
  await supervisora.getByLabel("Motivo").fill("Estaba el vuelto de un domicilio");
  await boton(supervisora, "Corregir importe").click();
  await leer(supervisora, "Operación de caja confirmada.");
  // With the count corrected to the base of 19.500 nothing was left to hand over, so the 900 have
  // to leave the account again.
  expect(await tienda.saldoDe("1105")).toBe(saldo);
  expect(await relacionesRotas(server.host().store)).toEqual([]);
  await puesto.cerrar();
  await suPuesto.cerrar();
});

test("an offer whose product was withdrawn leaves the till, and can be switched off", async () => {
  const { page: cajera, ...puesto } = await sentarse(browser, tienda, tienda.cajera);
  const ofertas = cajera.getByRole("group", { name: "Ofertas exclusivas del POS" });
  await ofertas.getByText("Chocolate -10 %").waitFor();
  // Written straight to the store while the cashier's page is open. The page isn't reloaded, so
  // the offer has to disappear by itself.
  await server.host().store.commit(async (tx) => tx.merge("productos", "CHO-CO", { activo: false }));
  await ofertas.getByText("Chocolate -10 %").waitFor({ state: "detached" });
  // The breakfast has chocolate in it.
  expect(await ofertas.getByText("Desayuno").count()).toBe(0);
  // An offer without the withdrawn product stays, which shows that the group wasn't simply
  // emptied. count() doesn't wait, so both counts come after the wait for the first offer to go.
  expect(await ofertas.getByText("Kit de aseo").count()).toBe(1);

  const { page: supervisora, ...suPuesto } = await sentarse(browser, tienda, tienda.supervisora);
  await boton(supervisora, "Configurar cajas").click();
  const pestanas = supervisora.getByRole("navigation", { name: "Administración del POS" });
  await boton(pestanas, "Ofertas").click();
  // The offer has left the till but must still be found here, or nobody could switch it off.
  await boton(supervisora, "Editar oferta Chocolate -10 %").click();
  await supervisora.getByLabel("Estado").selectOption("Desactivada");
  await boton(supervisora, "Guardar configuración").click();
  await leer(supervisora, "Configuración exclusiva del POS guardada.");
  await supervisora.getByRole("row").filter({ hasText: "Chocolate -10 %" }).getByText("Inactiva").waitFor();
  await puesto.cerrar();
  await suPuesto.cerrar();
});

test("whoever leaves while a sale waits for its answer reads that it waits, and not that it is lost", async () => {
  const { page: cajera, ...puesto } = await sentarse(browser, tienda, tienda.cajera);
  await tocar(cajera, ARTICULOS["PAN-MOL"].nombre);
  // Has to be in place before the charge, since it concerns the answer to VENDER.
  await perderRespuesta(cajera, "VENDER");
  await cobrarEnEfectivo(cajera, "10.000");
  await leer(cajera, "No se pudo confirmar la respuesta.");
  await cajera.keyboard.press("Escape");
  await boton(cajera, "Cerrar sesion").click();
  // Cancelling keeps her signed in, so that the result can still be asked for from the same
  // screen.
  await responder(cajera, "Aún tienes 1 venta sin confirmar en este equipo.", "Cancelar");
  await boton(cajera, "Consultar resultado").click();
  // The sale did reach the server and only its answer was missing: asking finds it, without a
  // second charge.
  await leer(cajera, "Venta confirmada");
  await puesto.cerrar();
});
