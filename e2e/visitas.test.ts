/*
 * Plays visits through real browser pages against one test server, from the request to the report,
 * the cancellation and the deletion, and compares what the pages show with what the store holds.
 * The setup runs once: it starts server and browser, writes three users and two clients, and signs
 * in the office page that later tests go on using where the last one left it. The tests therefore
 * run in order and share one store. Where a test writes its own documents it removes the visits
 * again, because the last test counts those that remain.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { WriteFields } from "#domain/documents";
import { DEFAULT_PAGE_SETTINGS } from "#domain/protocol";
import { DIA_MS, diaEnBogota, diaEscrito, sumarDias } from "#domain/tiempo";
import { createUser } from "../server/identity/accounts";
import { hashPassword } from "../server/identity/passwords";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { crearAdministrador, entrar as entrarCon } from "./ingresar";
import { boton, irA, responder } from "./pantalla";

/** A seller asks for a merchandiser, the office sends one, and he tells what he found. */

const CLAVE = "la de todos";

/**
 * Reads `browser` and `server`, which are declared further down, only when it is called; a call
 * before those two lines have finished would throw. The shared password is the default, so only
 * the administrator has to bring his own.
 */
const entrar = (tarjeta: string, usuario: string, clave = CLAVE, width?: number) =>
  entrarCon(browser, server, tarjeta, { usuario, clave }, { width, height: 800 });

/** Twelve million pixels, no two of them alike. */
async function fotoDeTelefono(page: Page): Promise<Buffer> {
  // The function runs inside the page and sees nothing of this module. Its result has to be
  // serialized on the way back, so the picture travels as base64 text and becomes bytes out here.
  const texto = await page.evaluate(() => {
    const lienzo = Object.assign(document.createElement("canvas"), { width: 4000, height: 3000 });
    const dibujo = lienzo.getContext("2d");
    for (let n = 0; n < 40_000; n += 1) {
      // Large factors scatter the squares once the remainders are taken. For n = 1, x is 7919 %
      // 4000 = 3919, y is 104729 % 3000 = 2729 and the colour is #ec4ba7. So much detail
      // compresses badly, which keeps the file big.
      const [x = 0, y = 0, color = 0] = [n * 7919, n * 104_729, n * 15_485_863];
      // Without the padding a small number would give too few digits for a colour: n = 0 yields
      // "0", which has to become "000000".
      if (dibujo) dibujo.fillStyle = `#${(color % 0xffffff).toString(16).padStart(6, "0")}`;
      dibujo?.fillRect(x % 4000, y % 3000, 40, 40);
    }
    // A data URL is a header, a comma and the base64 content; only what follows the comma can be
    // decoded.
    return lienzo.toDataURL("image/jpeg", 0.95).split(",")[1] ?? "";
  });
  return Buffer.from(texto, "base64");
}

/**
 * Types to narrow the list, then clicks the option. The name becomes a pattern, so a part such as
 * "Ocobo" is enough, but it must fit exactly one option, or the click fails.
 */
async function elegirCliente(page: Page, nombre: string): Promise<void> {
  await page.getByRole("combobox").first().fill(nombre);
  await page.getByRole("option", { name: new RegExp(nombre) }).click();
}

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
/**
 * The tests reach the same data as the server through this, to set up situations no page offers
 * and to check what was really written.
 */
const { store } = server.host();
const administrador = await crearAdministrador(server);
/**
 * Hashed once, outside the transaction, and shared by the three users.
 */
const passwordHash = await hashPassword(CLAVE);
await store.commit(async (tx) => {
  for (const [username, roleId] of [
    ["vera", "vendedor"],
    ["mera", "mercaderista"],
    ["paola", "mercaderista"],
  ] as const) {
    // The user name is the id as well, which is why visits further down can name "mera" or "paola"
    // directly as their merchandiser.
    const persona = {
      userId: username,
      username,
      roleId,
      passwordHash,
      profile: { displayName: username },
    };
    await createUser(tx, DEFAULT_PAGE_SETTINGS.loginDomain, persona);
  }
  for (const [codigo, nombre] of [
    ["C1", "Tienda El Ocobo"],
    ["C2", "Tienda Que Cerró"],
  ] as const) {
    tx.create("clientes", codigo, {
      codigo,
      nombre,
      nombre_negocio: nombre,
      activo: true,
      celular: "3120000000",
      direccion: "Cra 5 # 37-08",
      gps_lat: 4.44,
      gps_lon: -75.22,
      vendedor_id: "vera",
    });
  }
});
/**
 * One page for the whole file. Tests may rely on the section it was left in: the last one presses
 * "Programar visita" without going to the visits first.
 */
const oficina = await entrar("Administrativo", "administrador", administrador.clave);

test("a visit is asked for, given to a merchandiser and completed by her", async () => {
  const vera = await entrar("Vendedor", "vera", CLAVE, 375);
  await vera.getByRole("button", { name: /Visitas de mercaderista/ }).click();
  await boton(vera, "Pedir visita").click();
  await elegirCliente(vera, "Ocobo");
  await vera.getByLabel(/^Motivo/).selectOption("Montar oferta");
  await vera.getByLabel("Comentario").fill("Hay espacio junto a la caja");
  await vera.getByLabel("Foto").setInputFiles("docs/entrega.webp");
  await boton(vera, "Pedir visita").click();
  await responder(vera, /pendiente de asignación/, "Entendido");
  await vera.getByText("Por asignar").waitFor();

  await irA(oficina, "Notificaciones");
  await oficina.getByText(/vera solicitó una visita a Tienda El Ocobo/).waitFor();
  await boton(oficina, "Marcar leídas").click();
  await oficina.getByText("Estás al día").waitFor();
  await boton(oficina, "Eliminar: Visita solicitada").click();
  await oficina.getByText("No tienes avisos sin leer.").waitFor();

  await irA(oficina, "Visitas");
  await boton(oficina, "Asignar la visita a Tienda El Ocobo").click();
  await oficina.getByText("Hay espacio junto a la caja").last().waitFor();
  await oficina.getByRole("img", { name: "Foto de la solicitud" }).waitFor();
  await oficina.getByLabel(/^Mercaderista/).selectOption("paola");
  // The row behind may carry a button of a similar name; the last match is the one in the form
  // just opened.
  await boton(oficina, "Asignar").last().click();
  await responder(oficina, "Visita asignada.", "Entendido");
  // She signs in after the assignment, so the single unread notice must have been waiting for her.
  const paola = await entrar("Mercaderista", "paola", CLAVE, 375);
  await boton(paola, "Ver avisos: 1 sin leer").waitFor();

  // She can't after all.
  await boton(oficina, "Mover la visita a Tienda El Ocobo").click();
  await oficina.getByLabel(/^Mercaderista/).selectOption("mera");
  await boton(oficina, "Guardar").click();
  await responder(oficina, "Visita reprogramada.", "Entendido");
  // That she has it is no news any more.
  await boton(paola, "Ver avisos: 1 sin leer").click();
  await paola.getByText(/Ya no tienes la visita a Tienda El Ocobo/).waitFor();
  // And a day goes by.
  const ayer = sumarDias(diaEnBogota(Date.now()), -1);
  // Moves the only visit there is to yesterday, so that the planned day and the day of completion
  // differ. At the end `fecha` must be today and `fechaProgramada` yesterday; with equal days a
  // mix-up would go unnoticed.
  await store.commit(async (tx) => {
    for (const { id } of await tx.query({ collection: "clientes_visitas" }))
      tx.update("clientes_visitas", id, { fecha: ayer });
  });

  const mera = await entrar("Mercaderista", "mera", CLAVE, 375);
  await boton(mera, "Ver avisos: 1 sin leer").click();
  await mera.getByRole("button", { name: /^Visita asignada/ }).click();
  await mera.getByRole("img", { name: "Foto de la solicitud" }).waitFor();
  await mera.getByRole("link", { name: "Llamar a Tienda El Ocobo: 3120000000" }).waitFor();
  await boton(mera, "Ver Tienda El Ocobo en el mapa").click();
  await mera.getByRole("dialog", { name: /Tienda El Ocobo/ }).waitFor();
  await mera.keyboard.press("Escape");
  await boton(mera, "Completar la visita a Tienda El Ocobo").click();
  // Without signal she can't send it, and the phone closes the page before there is one.
  await mera.getByLabel(/^Qué hiciste/).fill("Quedó montada la oferta");
  const foto = await fotoDeTelefono(mera);
  // Given as bytes, without a file on disk. The name matters: after the reload it shows that the
  // photo was kept along with the text.
  await mera.getByLabel("Foto").setInputFiles({ name: "IMG_0001.jpg", mimeType: "image/jpeg", buffer: foto });
  // Cuts off this page's whole context and no other, so the office and the seller stay connected.
  await mera.context().setOffline(true);
  await boton(mera, "Completar").last().click();
  await responder(mera, /No hay conexión/, "Entendido");
  await boton(mera, "Volver").click();
  await mera.getByRole("row", { name: /Tienda El Ocobo.*Informe sin enviar/ }).waitFor();
  await boton(mera, "Abrir menu lateral").click();
  await boton(mera, "Cerrar sesión").click();
  // Cancelled, because the session and the unsent report are needed for the rest of the test.
  await responder(mera, "Aún tienes 1 informe de visita sin enviar en este teléfono.", "Cancelar");
  await mera.context().setOffline(false);
  // The reload drops everything the page held in memory; text and photo found afterwards can only
  // come from what the phone stored.
  await mera.reload();
  await mera.getByRole("main").getByRole("button", { name: "Visitas", exact: true }).click();
  await boton(mera, "Completar la visita a Tienda El Ocobo").click();
  expect(await mera.getByLabel(/^Qué hiciste/).inputValue()).toBe("Quedó montada la oferta");
  await boton(mera, "IMG_0001.jpg").waitFor();
  await boton(mera, "Completar").last().click();
  await responder(mera, "Visita completada.", "Entendido");
  const [visita] = await store.query({ collection: "clientes_visitas" });
  expect(visita?.data).toMatchObject({
    estado: "Finalizada",
    completedById: "mera",
    usuarioId: "vera",
    fecha: diaEnBogota(Date.now()),
    fechaProgramada: ayer,
  });
  const actividades = await store.query({ collection: "crm_actividades" });
  // Comparing the whole list also proves that there is exactly one activity: a second one, or an
  // open one, would fail.
  expect(actividades.map(({ data }) => data.completada)).toEqual([true]);
  // What goes up over a slow network is a small part of what the camera took.
  const guardada = await fetch(String(visita?.data.imageUrl));
  expect((await guardada.arrayBuffer()).byteLength).toBeLessThan(foto.byteLength / 5);

  // Who asked, who sent her and she herself read the same.
  await boton(mera, /^Hechas/).click();
  await boton(oficina, /^Hechas/).click();
  // Nobody has touched the seller's page since her request, so her row must have changed by
  // itself.
  for (const page of [vera, oficina, mera]) {
    const fila = page.getByRole("row", { name: /Tienda El Ocobo/ });
    await fila.getByText("Quedó montada la oferta").waitFor();
    await fila.getByText(diaEscrito(diaEnBogota(Date.now()))).waitFor();
    await fila.getByText("mera", { exact: true }).waitFor();
  }
});

test("a merchandiser asks for a visit, too, and whoever assigns it is told", async () => {
  const mera = await entrar("Mercaderista", "mera", CLAVE, 375);
  await mera.getByRole("main").getByRole("button", { name: "Visitas", exact: true }).click();
  await boton(mera, "Pedir visita").click();
  await elegirCliente(mera, "Ocobo");
  await mera.getByLabel(/^Motivo/).selectOption("Montar oferta");
  await boton(mera, "Pedir visita").click();
  await responder(mera, /pendiente de asignación/, "Entendido");
  await boton(mera, /^Por asignar/).click();
  await mera.getByRole("row", { name: /Tienda El Ocobo/ }).waitFor();

  await irA(oficina, "Notificaciones");
  await oficina.getByRole("button", { name: /mera solicitó una visita a Tienda El Ocobo/ }).click();
  // Pressing the notice has already led to the visits, so only the tab is left to choose.
  await boton(oficina, /^Por asignar/).click();
  await boton(oficina, "Cancelar la visita a Tienda El Ocobo").click();
  await boton(oficina, "Cancelar la visita").click();
  await responder(oficina, "Estado: Cancelada", "Entendido");

  // Of another one her report arrives, and the answer doesn't: nothing of it waits on her phone any more.
  const [fecha, mercaderistaId] = [diaEnBogota(Date.now()), "mera"];
  const visita = { clienteCodigo: "C1", clienteNombre: "Tienda El Ocobo", tipo: "Mercaderista", fecha };
  // Written straight to the store under a known id, so that the test can delete this visit at its
  // end.
  await store.commit(async (tx) =>
    tx.create("clientes_visitas", "V-mera", { ...visita, estado: "Pendiente", mercaderistaId }),
  );
  // Plays a connection that breaks after the request got through. Every call but the one that
  // completes a visit passes unchanged.
  await mera.route("**/call", async (route) => {
    if (!route.request().postData()?.includes("completarVisitaMercaderista")) return route.continue();
    // The server has to carry out the call before the page sees it fail; aborting first would test
    // a report that never arrived.
    await route.fetch();
    await route.abort();
  });
  await boton(mera, /^Programadas/).click();
  await boton(mera, "Completar la visita a Tienda El Ocobo").click();
  await mera.getByLabel(/^Qué hiciste/).fill("Surtida");
  await boton(mera, "Completar").last().click();
  await responder(mera, /No hay conexión/, "Entendido");
  await boton(mera, "Volver").click();
  await boton(mera, /^Hechas/).click();
  await mera.getByRole("row", { name: /Surtida/ }).waitFor();
  await boton(mera, "Abrir menu lateral").click();
  await boton(mera, "Cerrar sesión").click();
  const pregunta = mera.getByRole("alertdialog");
  await pregunta.getByText("¿Cerrar sesión?").waitFor();
  // The text is read once, without retrying, hence the wait for the question just before. In the
  // first test the same question did mention an unsent report.
  expect(await pregunta.innerText()).not.toContain("sin enviar");
  await store.commit(async (tx) => tx.delete("clientes_visitas", "V-mera"));
});

test("what a merchandiser saw reaches the client whatever the office does to her visit meanwhile", async () => {
  const hoy = diaEnBogota(Date.now());
  const ayer = sumarDias(hoy, -1);
  const porOtra = {
    estado: "Finalizada",
    completedById: "paola",
    completedByNombre: "Paola",
    comentario: "Lista",
  };
  // What the office does to each visit while the phone is offline: an empty object changes
  // nothing, fields are merged into the visit, and null deletes it.
  const casos: Readonly<Record<string, WriteFields | null>> = {
    "La Espera": {},
    "La Movida": { mercaderistaId: "paola", fueDe: ["mera"] },
    "La Cancelada": { estado: "Cancelada" },
    "La Hecha": porOtra,
    "La Borrada": null,
  };
  const clientes = Object.keys(casos);
  await store.commit(async (tx) => {
    for (const nombre of clientes) {
      tx.create("clientes", nombre, { codigo: nombre, nombre, nombre_negocio: nombre, activo: true });
      // The client's name doubles as its code and as part of the visit's id, so every later step
      // can find all three from one key of `casos`.
      tx.create("clientes_visitas", `V ${nombre}`, {
        clienteCodigo: nombre,
        clienteNombre: nombre,
        tipo: "Mercaderista",
        estado: "Pendiente",
        mercaderistaId: "mera",
        fecha: hoy,
      });
    }
  });
  const mera = await entrar("Mercaderista", "mera", CLAVE, 375);
  await mera.getByRole("main").getByRole("button", { name: "Visitas", exact: true }).click();
  // The visits must have reached the phone before the network goes; this waits for the last one
  // created.
  await boton(mera, "Completar la visita a La Borrada").waitFor();
  await mera.context().setOffline(true);
  for (const nombre of clientes) {
    await boton(mera, `Completar la visita a ${nombre}`).click();
    await mera.getByLabel(/^Qué hiciste/).fill(`Faltan góndolas en ${nombre}`);
    await mera.getByLabel("Foto").setInputFiles("docs/entrega.webp");
    // Leaves the form without trying to send, so each report remains as a draft.
    await boton(mera, "Volver").click();
  }
  // She was there yesterday.
  await mera.evaluate((dia) => {
    // The key is found by its ending, whatever stands before it.
    const clave = Object.keys(localStorage).find((nombre) => nombre.endsWith("informes_de_visita_v1")) ?? "";
    const texto = localStorage.getItem(clave) ?? "";
    // Moves the time of writing back by one day in all the stored reports at once. `dia` comes in
    // as an argument because the page can't see DIA_MS, and the subtraction turns the matched
    // digits into a number.
    localStorage.setItem(
      clave,
      texto.replace(/"escritoEn":(\d+)/g, (_, en) => `"escritoEn":${en - dia}`),
    );
  }, DIA_MS);
  await store.commit(async (tx) => {
    for (const [nombre, cambio] of Object.entries(casos)) {
      // An empty object counts as true, so "La Espera" is merged with nothing; only null goes on
      // to the deletion.
      if (cambio) tx.merge("clientes_visitas", `V ${nombre}`, cambio);
      else tx.delete("clientes_visitas", `V ${nombre}`);
    }
  });

  await mera.context().setOffline(false);
  await mera.reload();
  await mera.getByRole("main").getByRole("button", { name: "Visitas", exact: true }).click();
  for (const nombre of clientes) {
    // Even the deleted visit, and the one that is now somebody else's, must still have a row as
    // long as its report is unsent.
    await mera.getByRole("row", { name: new RegExp(`${nombre}.*Informe sin enviar`) }).waitFor();
    await boton(mera, `Completar la visita a ${nombre}`).click();
    await boton(mera, "entrega.webp").waitFor();
    if (nombre === "La Borrada") {
      // By a slip: it stands nowhere else.
      await boton(mera, "Borrar informe").click();
      await responder(mera, "¿Borrar el informe?", "Cancelar");
    }
    // The button is named after what can still be done with the report, so either label is
    // accepted here; the store decides below.
    await boton(mera, /^(Completar|Dejar en la bitácora)$/)
      .last()
      .click();
    await responder(mera, /Visita completada|comentario/i, "Entendido");
  }
  await mera.getByText("Informe sin enviar").waitFor({ state: "detached" });
  const escritos = await store.query({ collection: "clientes_comentarios" });
  for (const nombre of clientes) {
    const suyos = escritos.filter(({ data }) => data.clienteCodigo === nombre);
    // Exactly one for each client: a report may neither get lost nor be written twice.
    expect(suyos, nombre).toHaveLength(1);
    expect(suyos[0]?.data, nombre).toMatchObject({
      comentario: `Faltan góndolas en ${nombre}`,
      imageUrl: expect.stringContaining("/"),
    });
    // The comment bears the day she wrote it, not the day it was sent.
    expect(diaEnBogota(Number(suyos[0]?.data.escritoEn)), nombre).toBe(ayer);
  }
  // Only these two end as completed by her, the second although it had been given to paola
  // meanwhile. The other three were cancelled, done by someone else or deleted.
  for (const suya of ["V La Espera", "V La Movida"]) {
    expect(await store.get("clientes_visitas", suya)).toMatchObject({ fecha: ayer, completedById: "mera" });
  }
  expect(await store.get("clientes", "La Espera")).toMatchObject({ ultimo_visita: ayer });
  await mera.close();
  // Takes away the five visits and their clients, or the count in the last test would be wrong.
  await store.commit(async (tx) => {
    for (const nombre of clientes) {
      tx.delete("clientes_visitas", `V ${nombre}`);
      tx.delete("clientes", nombre);
    }
  });
});

test("a visit waits for somebody else once whoever was to make it has left", async () => {
  const fecha = diaEnBogota(Date.now());
  const visita = { clienteCodigo: "C1", clienteNombre: "Tienda El Ocobo", tipo: "Mercaderista", fecha };
  await store.commit(async (tx) => {
    // Both changes go into one commit, so the office never sees the visit assigned while paola is
    // still active.
    tx.create("clientes_visitas", "V-paola", { ...visita, estado: "Pendiente", mercaderistaId: "paola" });
    tx.merge("usuarios", "paola", { activo: false });
  });
  await irA(oficina, "Visitas");
  await boton(oficina, /^Por asignar/).click();
  await boton(oficina, "Asignar la visita a Tienda El Ocobo").click();
  const guardar = boton(oficina, "Guardar");
  // The visit still names paola, but she no longer counts as a choice: saving stays blocked until
  // somebody else is selected.
  expect(await guardar.isDisabled()).toBe(true);
  await oficina.getByLabel(/^Mercaderista/).selectOption("mera");
  await guardar.click();
  await responder(oficina, "Visita reprogramada.", "Entendido");
  await boton(oficina, /^Programadas/).click();
  await oficina.getByRole("row", { name: /Tienda El Ocobo.*mera/ }).waitFor();
  await store.commit(async (tx) => tx.delete("clientes_visitas", "V-paola"));
});

test("a visit is planned, called off and deleted, and a client without orders too", async () => {
  await boton(oficina, "Programar visita").click();
  await elegirCliente(oficina, "Cerró");
  await oficina.getByLabel(/^Mercaderista/).selectOption("mera");
  await oficina.getByLabel(/^Motivo/).selectOption("Capacitar");
  await boton(oficina, "Programar").click();
  await responder(oficina, /Visita registrada/, "Entendido");
  await boton(oficina, /^Programadas/).click();
  await boton(oficina, "Cancelar la visita a Tienda Que Cerró").click();
  await boton(oficina, "Cancelar la visita").click();
  await responder(oficina, "Estado: Cancelada", "Entendido");
  await oficina.getByRole("button", { name: /^Canceladas/ }).click();
  await boton(oficina, "Eliminar la visita a Tienda Que Cerró").click();
  await responder(oficina, /¿Eliminar esta visita/, "Confirmar");
  await responder(oficina, "Visita eliminada.", "Entendido");
  // The two left over are the one completed in the first test and the one cancelled in the second;
  // a visit not cleaned up by a test between would show here.
  expect(await store.count("clientes_visitas")).toBe(2);

  await irA(oficina, "Por visitar");
  await oficina.getByRole("row", { name: /Tienda Que Cerró/ }).waitFor();

  await irA(oficina, "Clientes");
  // Starts listening before the click and is awaited after it; a download that began earlier than
  // the wait would be missed.
  const descarga = oficina.waitForEvent("download");
  await boton(oficina, "Descargar").click();
  expect((await descarga).suggestedFilename()).toMatch(/^clientes_.*\.csv$/);
  await oficina.getByRole("button", { name: /Tienda Que Cerró/ }).click();
  await boton(oficina, "Eliminar cliente").click();
  await responder(oficina, /eliminar este cliente/, "Confirmar");
  await responder(oficina, /eliminado exitosamente/, "Entendido");
  await oficina.getByRole("button", { name: /Tienda El Ocobo/ }).waitFor();
  // Null means the record itself is gone, not merely hidden from the list.
  expect(await store.get("clientes", "C2")).toBeNull();
});
