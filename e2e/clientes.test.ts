/*
 * Keeps client records through a real browser: creating, searching, editing, exporting, commenting
 * and deleting, with lost answers, a lost connection and a second editor in between. What the page
 * shows is compared with the documents that `empresa.leer` reads from the server. Server, page and
 * clients are shared: N-100 is made in the first test and changed or opened in later ones, and
 * N-200 is made in the second and deleted in the fourth. A test may also start on the page where
 * the one before ended, so their order matters.
 */
import { readFile } from "node:fs/promises";
import { expect, test } from "vitest";
import { aMilisegundos } from "#domain/tiempo";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import { crearAdministrador, entrar } from "./ingresar";
import { irA, responder } from "./pantalla";

/** The office keeps its clients, from the first entry to the sheet with all of them. */

const server = await forThisFile(startTestServer);
const administrador = await crearAdministrador(server);
const empresa = await fundarEmpresa(server);
// The deletion test needs a client whom an order names, and this invoice provides one.
await empresa.facturar(clienteId(0), [["ARZ-500", 2]]);
await server.host().store.commit(async (tx) => {
  // Each list gets a single entry whose id is the name of its document. That is why the new client
  // below has "listasPrecios" as his price list, the id of the entry, but "Centro" and "TIENDA" as
  // route and segment, the names of theirs.
  const maestro = (documento: string, nombre: string) =>
    tx.merge("configuracion", documento, { items: [{ id: documento, nombre }] });
  maestro("maestroRutas", "Centro");
  maestro("listasPrecios", "Tienda a tienda");
  maestro("maestroSegmentos", "TIENDA");
});

const browser = await forThisFile(launchBrowser);
const page = await entrar(browser, server, "Administrativo", administrador, { width: 1280 });
await page.getByRole("heading", { name: "Hola, Administrador" }).waitFor();

/**
 * The heading of the list is the sign that a form has closed. `exact` keeps longer headings
 * containing the same word from passing for it.
 */
const enLista = () => page.getByRole("heading", { name: "Clientes", exact: true }).waitFor();
/**
 * Closes the notice with this text on the screen; `empresa.leer`, by contrast, reads a stored
 * document.
 */
const leer = (aviso: string) => responder(page, aviso, "Entendido");

test("a client is created, found, changed, and stands in the sheet of all clients", async () => {
  await irA(page, "Clientes");
  await page.getByRole("button", { name: "Nuevo cliente" }).click();
  const campos = {
    Código: "N-100",
    "NIT o cédula": "901555444-1",
    Nombre: "Marleny Ñustes",
    Negocio: "Tienda El Ocobo",
    Celular: "3105550199",
    Dirección: "Carrera 4 # 12-30",
    Barrio: "La Pola",
    Ciudad: "Ibagué",
  };
  // Labels are matched from their beginning only, so one may go on with a mark or a hint, while
  // "Nombre" doesn't match a label that has the word further on.
  for (const [campo, valor] of Object.entries(campos)) {
    await page.getByRole("textbox", { name: new RegExp(`^${campo}`) }).fill(valor);
  }
  // Of each of its lists the company has one entry, which nobody has to choose.
  await page.getByLabel(/^Vendedor/).selectOption({ index: 1 });
  await page.getByRole("button", { name: "Crear", exact: true }).click();
  await enLista();
  await leer("Cliente creado");
  // Route, segment and price list were not touched in the form; they come from the lists with one
  // entry.
  expect(await empresa.leer("clientes", "N-100")).toMatchObject({
    nombre_negocio: "Tienda El Ocobo",
    ruta: "Centro",
    segmento: "TIENDA",
    lista_precios: "listasPrecios",
  });

  // Lower case, no tilde, and one word each from the person's name and the business: the search
  // has to ignore accents and look for the words separately.
  await page.getByRole("searchbox", { name: "Buscar cliente" }).fill("nustes ocobo");
  await page.getByRole("button", { name: /Tienda El Ocobo/ }).click();
  await page.getByRole("textbox", { name: "Horario Entrega" }).fill("7-11");
  await page.getByRole("button", { name: "Guardar" }).click();
  await enLista();
  await leer("Cliente actualizado");
  // The route is checked again because saving one changed field must not lose the others.
  expect(await empresa.leer("clientes", "N-100")).toMatchObject({
    horario_recepcion: "7-11",
    ruta: "Centro",
  });

  await page.getByRole("button", { name: /^Tienda El Ocobo/ }).click();
  await page.getByRole("button", { name: "Facturas" }).click();
  await page.getByRole("heading", { name: "Facturas" }).waitFor();
  // The company does have an invoice, but another client's. An empty list shows that the page was
  // opened for this client alone.
  await page.getByText("No hay pedidos con estos filtros.").waitFor();
  await page.goBack();
  await page.getByRole("main").getByRole("button", { name: "Visitas" }).click();
  await page.getByRole("heading", { name: "Visitas" }).waitFor();
  await page.getByText("No hay visitas aquí.").waitFor();
  await page.goBack();
  await page.getByRole("button", { name: "Kardex" }).click();
  const exportar = page.getByRole("button", { name: "Exportar" });
  await exportar.waitFor();
  await page.getByText("Historial de Compras").waitFor();
  // The wait begins before the click and is awaited after it; begun later, it could miss a quick
  // download.
  const descarga = page.waitForEvent("download");
  await exportar.click();
  const archivo = await descarga;
  expect(archivo.suggestedFilename()).toMatch(/^Clientes360_\d{4}-\d\d-\d\d\.xlsx$/);
  // A workbook is a zip file.
  expect((await readFile(await archivo.path())).subarray(0, 2).toString()).toBe("PK");
  await page.getByRole("main").getByRole("button", { name: "Facturas" }).click();
  await page.getByRole("heading", { name: "Facturas" }).waitFor();
});

test("a new client is stored as his form says in the end, although nobody heard of the first time", async () => {
  await irA(page, "Clientes");
  await page.getByRole("button", { name: "Nuevo cliente" }).click();
  const campos = {
    Código: "N-200",
    "NIT o cédula": "901555444-2",
    Nombre: "Eduvina Lasso",
    Negocio: "Granero Sur",
  };
  const contacto = { Celular: "3105550111", Dirección: "Calle 9 # 3-21", Barrio: "Centro", Ciudad: "Ibagué" };
  const escribir = (campo: string, texto: string) =>
    page.getByRole("textbox", { name: new RegExp(`^${campo}`) }).fill(texto);
  // The fields are filled one after another, each finished before the next begins.
  for (const [campo, texto] of Object.entries({ ...campos, ...contacto })) await escribir(campo, texto);
  await page.getByRole("combobox", { name: /^Ruta/ }).selectOption("Centro");
  await page.getByLabel(/^Lista de Precios/).selectOption({ label: "Tienda a tienda" });
  await page.getByLabel(/^Vendedor/).selectOption({ index: 1 });

  // What is sent arrives; no answer comes back, however often it is asked.
  await page.route("**/*", async (route) => {
    // Only POST requests lose their answers. The rest is passed on as usual, so the page itself
    // keeps working.
    if (route.request().method() !== "POST") return route.fallback();
    await route.fetch();
    await route.abort();
  });
  const crear = page.getByRole("button", { name: "Crear", exact: true });
  await crear.click();
  await page.getByText("No se pudo guardar el cliente").waitFor();
  // Answers have to come through again before the next attempt, which is meant to succeed.
  await page.unrouteAll();
  await leer("No se pudo guardar el cliente");
  // The client is stored although the page reported a failure, so the next attempt meets its own
  // code on the server.
  expect(await empresa.leer("clientes", "N-200")).toMatchObject({ celular: "3105550111" });
  // The number changes between the two attempts. The second must neither be refused as a duplicate
  // nor be answered with the result of the first: 3105550122 has to be what is stored.
  await escribir("Celular", "3105550122");
  await crear.click();
  await enLista();
  await leer("Cliente creado");
  expect(await empresa.leer("clientes", "N-200")).toMatchObject({ celular: "3105550122" });
});

test("two people change one phone number, and who is second reads the first one's before his own counts", async () => {
  await page.getByRole("searchbox", { name: "Buscar cliente" }).fill("ocobo");
  await page.getByRole("button", { name: /Tienda El Ocobo/ }).click();
  await page.getByRole("textbox", { name: /^Celular/ }).fill("3205550000");
  // Read just before the other person's save and sent along as the version he expects, so that his
  // change is accepted as up to date. The form in the browser was opened earlier and now holds an
  // older version.
  const { updatedAt } = await empresa.leer("clientes", "N-100");
  // The second person works past the browser, with a direct call to the server and a request id of
  // his own.
  await empresa.llamar(empresa.admin, "guardarClienteSeguro", {
    clienteId: "N-100",
    cliente: { celular: "3009998877" },
    opciones: { requestId: crypto.randomUUID(), expectedUpdatedAtMs: aMilisegundos(updatedAt) },
  });
  // Whether the other's change is here already or is told by the server's refusal.
  await page.getByRole("button", { name: "Guardar" }).click();
  // The first click on Guardar only brings the other's number to light. The second is made knowing
  // it, and so may overwrite it with 3205550000.
  await leer("Celular: ahora dice 3009998877.");
  await page.getByRole("button", { name: "Guardar" }).click();
  await enLista();
  await leer("Cliente actualizado");
  expect(await empresa.leer("clientes", "N-100")).toMatchObject({ celular: "3205550000" });
});

test("a client goes for good unless orders name him", async () => {
  const eliminar = async (buscado: string) => {
    await page.getByRole("searchbox", { name: "Buscar cliente" }).fill(buscado);
    await page.getByRole("button", { name: new RegExp(buscado) }).click();
    await page.getByRole("button", { name: "Eliminar cliente" }).click();
    // Confirmed only once the question names this client. The button is then looked for inside the
    // dialog, not on the page behind it.
    await page.getByText(`Eliminar ${buscado}`).waitFor();
    await page.getByRole("alertdialog").getByRole("button", { name: "Confirmar" }).click();
  };
  await eliminar("Supermercado El Vergel");
  await leer(
    "No se puede eliminar un cliente con pedidos o saldos. Para no venderle más, apaga «Cliente Activo» en su ficha.",
  );
  // The refusal leaves the client's form open; the search field for the next one is in the list.
  await page.getByRole("button", { name: "Cancelar" }).click();
  await eliminar("Granero Sur");
  await leer("Cliente N-200 eliminado exitosamente.");
  await enLista();
  // Reading a document that doesn't exist throws, so the rejection itself proves that the client
  // is gone.
  await expect(empresa.leer("clientes", "N-200")).rejects.toThrow("There is no");
});

test("what is written about a client outlives the page, and goes with him", async () => {
  const { store } = server.host();
  const vieja = { codigo: "N-300", nombre: "Tienda Vieja", nombre_negocio: "Tienda Vieja", activo: true };
  // The delivery record names the client, but the order it belongs to doesn't exist. It therefore
  // must not keep him from being deleted below.
  await store.commit(async (tx) => {
    tx.create("clientes", "N-300", vieja);
    // Its order is gone; how it ended stays for whoever drove there.
    tx.create("registros_entregas", "e-300", {
      pedidoId: "gone",
      clienteId: "N-300",
      estadoFinal: "RECHAZADO",
      fecha: "2026-12-01",
    });
  });
  // Goes to the comments by way of the menu and the search, so it works after a reload as well as
  // from another client. Waiting for the activity heading makes sure that the page is there before
  // anything is typed.
  const bitacora = async (nombre: string) => {
    await irA(page, "Clientes");
    await page.getByRole("searchbox", { name: "Buscar cliente" }).fill(nombre);
    await page.getByRole("button", { name: new RegExp(`^${nombre}`) }).click();
    await page.getByRole("main").getByRole("button", { name: "Comentarios" }).click();
    await page.getByText(/^Actividad Reciente/).waitFor();
  };
  await bitacora("Tienda Vieja");
  const caja = page.getByRole("textbox", { name: "Comentario" });
  await caja.fill("No fiarle nada");
  await page.context().setOffline(true);
  await page.getByRole("button", { name: "Comentar", exact: true }).click();
  await page.getByText("Sin enviar").waitFor();
  // Leaving for an empty page drops all that the application holds in memory. What comes back
  // later can only come from what it has stored. The connection returns before the next address is
  // opened, or the application couldn't load.
  await page.goto("about:blank");
  await page.context().setOffline(false);
  await page.goto(server.url);
  await bitacora("Tienda Vieja");
  // The comment is back in its box but not sent by itself; the click below does that. The count of
  // 1 shows that the failed attempt didn't leave a second one.
  expect(await caja.inputValue()).toBe("No fiarle nada");
  await page.getByRole("button", { name: "Comentar", exact: true }).click();
  await responder(page, /Comentario/, "Entendido");
  await page.getByText("Actividad Reciente (1)").waitFor();
  expect(await caja.inputValue()).toBe("");

  await page.goBack();
  await page.getByRole("button", { name: "Eliminar cliente" }).click();
  await responder(page, /eliminar este cliente/, "Confirmar");
  await leer("eliminado exitosamente");
  // Another client gets the code of the deleted one. Had the old comments stayed under N-300, he
  // would inherit them, and the count would be 1 instead of 0.
  const nueva = {
    codigo: "N-300",
    nombre: "Panadería Nueva",
    nombre_negocio: "Panadería Nueva",
    activo: true,
  };
  await store.commit(async (tx) => tx.create("clientes", "N-300", nueva));
  await bitacora("Panadería Nueva");
  await page.getByText("Actividad Reciente (0)").waitFor();
  await page.goBack();
  await page.getByRole("button", { name: "Kardex" }).click();
  await page.getByText("Historial de Compras").waitFor();
});

test("whoever leaves a form is asked for what he typed, by whatever road, and finds the list as it was", async () => {
  await irA(page, "Inicio");
  await irA(page, "Clientes");
  const buscador = page.getByRole("searchbox", { name: "Buscar cliente" });
  await buscador.fill("ocobo");
  await page.getByRole("button", { name: /Tienda El Ocobo/ }).click();
  const encargado = page.getByRole("textbox", { name: "Encargado de Compras" });
  await encargado.fill("Doña Luz");
  const pregunta = page.getByRole("alertdialog", { name: "¿Salir sin guardar?" });
  // Kept as functions, so that each way out is tried only when its turn comes: back, cancel,
  // another module, and logging out.
  for (const salir of [
    () => page.goBack(),
    () => page.getByRole("button", { name: "Cancelar" }).click(),
    () => irA(page, "Entregas"),
    () => page.getByRole("button", { name: "Cerrar sesión" }).click(),
  ]) {
    await salir();
    await pregunta.getByRole("button", { name: "Cancelar" }).click();
    // The next round waits for the same question, so this one must be gone first, or its button
    // could be taken for the new one.
    await pregunta.waitFor({ state: "detached" });
    expect(await encargado.inputValue()).toBe("Doña Luz");
  }
  await page.goBack();
  // This time leaving is confirmed, and the list must still hold the search it had before the form
  // was opened.
  await pregunta.getByRole("button", { name: "Confirmar" }).click();
  await enLista();
  expect(await buscador.inputValue()).toBe("ocobo");
});
