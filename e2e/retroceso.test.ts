/*
 * Walks through the office with the browser's back button and checks where each step leads: out of
 * forms and dialogs, past what was closed already, to the old scroll position, and to the first
 * view after a reload. One page serves the office tests in turn, so its history and window size
 * pass from test to test, and the order of the tests matters. The last test signs a seller in on a
 * page of her own and follows what happens after she saves a client.
 */
import { expect, test } from "vitest";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import { contratarVendedora, crearAdministrador, entrar } from "./ingresar";
import { irA, responder } from "./pantalla";

/** The browser's back button in the office: out of a form or a dialog first, then through the views. */

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const administrador = await crearAdministrador(server);
const empresa = await fundarEmpresa(server);
await empresa.facturar(clienteId(0), [["ARZ-500", 1]]);
const page = await entrar(browser, server, "Administrativo", administrador);

/**
 * A plain string must match the whole name, while a pattern may match a part, as for buttons whose
 * name goes on with changing text. With several matches the first is taken.
 */
const boton = (name: string | RegExp) =>
  page.getByRole("button", { name, exact: typeof name === "string" }).first();
const ir = (modulo: string) => irA(page, modulo);
/**
 * Waits for the heading with exactly this title, which is how these tests tell which view is open.
 */
const en = (titulo: string) => page.getByRole("heading", { name: titulo, exact: true }).first().waitFor();

test("a step back leaves a form for its list, and asks for what was typed", async () => {
  await ir("Productos");
  await boton("Nuevo producto").click();
  await en("Nuevo producto");
  // Nothing has been typed yet, so the form goes without a question.
  await page.goBack();
  await en("Productos");

  await boton("Nuevo producto").click();
  const nombre = page.getByRole("textbox", { name: "Nombre *" });
  await nombre.fill("Panela");
  const pregunta = page.getByRole("alertdialog", { name: "¿Salir sin guardar?" });
  // The form now holds "Panela", so the step back brings up the question instead of the list.
  await page.goBack();
  await pregunta.waitFor();
  // Another step back is no answer that loses anything.
  await page.goBack();
  await pregunta.waitFor({ state: "detached" });
  expect(await nombre.inputValue()).toBe("Panela");
  // The second step back only closed the question and kept the text. This third one asks again,
  // and now the answer is to leave.
  await page.goBack();
  await pregunta.getByRole("button", { name: "Confirmar" }).click();
  await en("Productos");

  await boton("Categorías").click();
  const dialogo = page.getByRole("dialog", { name: "Categorías" });
  await dialogo.waitFor();
  await page.goBack();
  await dialogo.waitFor({ state: "detached" });
  await en("Productos");
});

test("what was closed by its own button, or left by the menu, isn't gone back to", async () => {
  await ir("Ajustes");
  await boton(/^Rutas/).click();
  await boton("Nueva ruta").click();
  await boton("Cancelar").click();
  await en("Rutas");
  // The form was closed with "Cancelar", so one step back must lead from the list of routes to
  // "Ajustes" and not into the form again.
  await page.goBack();
  await en("Ajustes");

  await boton(/^Rutas/).click();
  await boton("Nueva ruta").click();
  // This time the form is left open and the menu leads away from it. Going back from "Compras"
  // must skip both the form and the list of routes.
  await ir("Compras");
  await en("Compras");
  await page.goBack();
  await en("Ajustes");
  await page.goBack();
  // This view is the one in which the test before ended, so this test can't run alone.
  await en("Productos");
});

test("whoever comes back from a form goes on where he was in the list", async () => {
  await ir("Ajustes");
  await page.setViewportSize({ width: 375, height: 700 });
  await en("Ajustes");
  const desplazado = () => page.evaluate(() => document.scrollingElement?.scrollTop ?? 0);
  await boton(/^Tarifa viajera/).scrollIntoViewIfNeeded();
  // Makes sure that the list is well scrolled down. With a position near zero, the comparison at
  // the end would hold even if nothing were restored.
  await expect.poll(desplazado).toBeGreaterThan(400);
  const antes = await desplazado();
  await boton(/^Tarifa viajera/).click();
  await en("Tarifa viajera");
  await boton("Guardar").waitFor();
  // The form must start at its top and not take over the list's position.
  expect(await desplazado()).toBe(0);
  await page.goBack();
  await expect.poll(desplazado).toBe(antes);
});

test("what was opened from an order leads back to it, step by step", async () => {
  // The test before left the window at the width of a phone.
  await page.setViewportSize({ width: 1440, height: 900 });
  await ir("Pedidos");
  await boton(/^FV-10481/).click();
  await boton("Abrir cartera del cliente").click();
  await en("Facturas y saldos pendientes");
  await boton("Cupo y plazo").click();
  await en("Supermercado El Vergel");
  await page.goBack();
  await en("Facturas y saldos pendientes");
  await page.goBack();
  await boton("Abrir cartera del cliente").waitFor();
  await page.goBack();
  await en("Pedidos");
});

test("after a reload a step back leads to the first view, whatever was open before", async () => {
  await ir("Productos");
  await boton("Categorías").click();
  await page.getByRole("dialog", { name: "Categorías" }).waitFor();
  // The reload happens with a dialog open, so the history still holds entries of views and dialogs
  // that the new page no longer has open.
  await page.reload();
  const inicio = page.locator('[aria-current="page"][aria-label="Inicio"]');
  await inicio.waitFor();
  await ir("Pedidos");
  await en("Pedidos");
  await page.goBack();
  await inicio.waitFor();
});

test("a seller who has corrected a client reads that it was saved, back in his list", async () => {
  const permissions = ["clientes:ver", "clientes:editar"];
  await contratarVendedora(server, "ruta de ventas", permissions);
  // Gives the client the fields of a complete record and makes vera its seller, so that it is in
  // her list and her form can be saved with one change.
  await server.host().store.commit(async (tx) =>
    tx.merge("clientes", clienteId(1), {
      nit: "900123",
      segmento: "MINORISTA",
      ruta: "Principal",
      barrio: "Restrepo",
      vendedor: "vera",
      vendedor_id: "vera",
    }),
  );
  const quien = { usuario: "vera", clave: "ruta de ventas" };
  const telefono = await entrar(browser, server, "Vendedor", quien, { width: 375 });
  await telefono.getByRole("button", { name: "Clientes", exact: true }).click();
  const rosa = telefono.getByRole("button", { name: /^Tienda Doña Rosa/ });
  await rosa.click();
  await telefono.getByLabel("Encargado").fill("Rosa Elvira");
  await telefono.getByRole("button", { name: "Guardar", exact: true }).click();
  await responder(telefono, "Cliente actualizado", "Entendido");
  // The client's button belongs to the list, so seeing it again shows that saving has closed the
  // form.
  await rosa.waitFor();
});
