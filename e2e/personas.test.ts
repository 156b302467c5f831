/*
 * Drives the staff screen in a browser: the administrator's page creates a role and a person,
 * while a second page shows what that person notices of each change. Both tests share the
 * administrator's page, and the second starts on the screen where the first left it. Names and
 * passwords are typed as people would, and the outcome is read from the screen or, for the role,
 * from the store.
 */
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { abrir as abrirPagina, crearAdministrador, ingresar } from "./ingresar";
import { irA, responder } from "./pantalla";

/** Somebody begins to work here, loses his password, and leaves. */

const abrir = () => abrirPagina(browser, server);

/**
 * `page` is only assigned further down. That works because nothing calls this before the setup has
 * run.
 */
const boton = (name: string) => page.getByRole("button", { name, exact: true });

async function enVista(algo: Locator): Promise<void> {
  await algo.waitFor();
  // Something without a box counts as 0 high at 0, and fails because y must be above 0. At y 860 a
  // height of 40 just fits, as 900 is the limit, and 41 doesn't.
  const { y = 0, height = 0 } = (await algo.boundingBox()) ?? {};
  expect([y > 0, y + height <= 900]).toEqual([true, true]);
}

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const administrador = await crearAdministrador(server);
const page = await abrir();
await ingresar(page, "Administrativo", administrador);

test("a person gets a role of his own, signs in, gets a new password and is switched off", async () => {
  await irA(page, "Personas y roles");
  await boton("Nuevo rol").click();
  await page.getByLabel(/^Nombre/).fill("Vendedor");
  await page.getByLabel(/^Dónde trabaja su gente/).selectOption("Oficina");
  // The form is several screens long, and whoever sends it from its top must see there what is wrong.
  await enVista(boton("Crear rol"));
  // Sent with the name Vendedor and no permission switched on, the form has to refuse, and its
  // alert must be in view without scrolling.
  await boton("Crear rol").click();
  await enVista(page.getByRole("alert"));
  await page.getByLabel(/^Nombre/).fill("Auxiliar de cartera");
  await page.getByLabel("Buscar permiso").fill("cliente");
  await page.getByRole("switch", { name: "Ver Clientes", exact: true }).click();
  await boton("Crear rol").click();
  await responder(page, "Rol creado.", "Entendido");
  // Read under `oficina`, not under the role's name. toMatchObject compares arrays by their full
  // length, so one permission too many would fail here.
  expect(await server.host().store.get("roles", "oficina")).toMatchObject({
    nombre: "Auxiliar de cartera",
    permissions: ["clientes:ver"],
  });

  await boton("Nueva persona").click();
  await page.getByLabel(/^Nombre y apellido/).fill("Rosa Díaz");
  await page.getByLabel(/^Usuario de ingreso/).fill("Rosa Díaz");
  await page.getByLabel(/^Rol/).selectOption("Auxiliar de cartera");
  await page.getByRole("textbox", { name: /^Contraseña/ }).fill("la primera");
  await boton("Crear persona").click();
  await responder(page, "Persona creada.", "Entendido");

  // A second page for Rosa, kept open so that the changes made below can be seen arriving in it.
  // She typed nothing special: `Rosa Díaz` as the user name signs in as `rosa.diaz`.
  const rosa = await abrir();
  await ingresar(rosa, "Administrativo", { usuario: "rosa.diaz", clave: "la primera" });
  await rosa.getByRole("button", { name: "Clientes", exact: true }).first().waitFor();

  await boton("Cambiar la contraseña de Rosa Díaz").click();
  await page.getByRole("textbox", { name: /^Contraseña/ }).fill("la segunda");
  await boton("Cambiar contraseña").click();
  await responder(page, "Contraseña de Rosa Díaz cambiada.", "Entendido");
  // Whoever knew the old one is out.
  await responder(rosa, /sesión/, "Entendido");
  await ingresar(rosa, "Administrativo", { usuario: "rosa.diaz", clave: "la segunda" });
  await rosa.getByRole("button", { name: "Clientes", exact: true }).first().waitFor();

  await boton("Editar a Rosa Díaz").click();
  await page.getByRole("switch", { name: "Puede ingresar" }).click();
  await boton("Guardar").click();
  await responder(page, "Persona actualizada.", "Entendido");
  await page
    .getByRole("row", { name: /Rosa Díaz/ })
    .getByText("Desactivado")
    .waitFor();
  // Nobody presses anything on Rosa's page here: it has to reach the screen with this button by
  // itself once she is switched off.
  await rosa.getByRole("button", { name: "Vendedor", exact: true }).waitFor();
});

test("whoever goes by keyboard is where he was once a form or a dialog has been refused", async () => {
  // Answers the page's calls with a refusal before they reach the server, so the forms below fail
  // after being sent and nothing is stored.
  await page.route("**/call", async (ruta) => {
    await ruta.fulfill({
      json: { time: Date.now(), error: { code: "failed-precondition", message: "Ahora no se puede." } },
    });
  });
  const nombre = page.getByLabel(/^Nombre y apellido/);
  // A locator is looked up anew at each use, so this one serves the form for a new person and
  // later the password dialog.
  const clave = page.getByRole("textbox", { name: /^Contraseña/ });
  const enfocado = (campo: Locator) => campo.evaluate((elemento) => elemento === document.activeElement);

  await boton("Nueva persona").click();
  await page.getByLabel(/^Rol/).selectOption("Administrador");
  await clave.fill("la primera");
  // Filled last, so that the focus is here when Enter sends the form, and here is where it must be
  // found after the refusal.
  await nombre.fill("Iris Paz");
  await page.keyboard.press("Enter");
  await page.getByText("Ahora no se puede.").waitFor();
  // Polled, because the focus may come back a moment after the message appears.
  await expect.poll(() => enfocado(nombre)).toBe(true);
  await boton("Cancelar").click();
  // The form holds what was typed, so leaving it brings up a question first.
  await responder(page, "se perderá", "Confirmar");

  await page
    .getByRole("button", { name: /^Cambiar la contraseña de/ })
    .first()
    .click();
  await clave.fill("la segunda");
  // Out of the field and back by keyboard alone, so Enter is pressed in the password field.
  await page.keyboard.press("Tab");
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Enter");
  await page.getByText("Ahora no se puede.").waitFor();
  await expect.poll(() => enfocado(clave)).toBe(true);
  // The page outlives this test, and with the route in place its calls would go on being refused.
  await page.unroute("**/call");
});
