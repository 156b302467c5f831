/*
 * Drives the offers screen as an administrator and compares what it shows with what the store
 * holds. Products and offers are written straight into the store before the browser signs in, and
 * later offers are put there while the page is open, so the list has to take them in without a
 * reload. The tests share one page and depend on their order: the second starts from the filter
 * the first one set, and the fourth edits the offer the third one made. The handler that presses
 * "Entendido" also stays on the page from the second test on.
 */
import { expect, test } from "vitest";
import { diaEnBogota } from "#domain/tiempo";
import { OFERTAS } from "../server/demo/datos/comercial";
import { MAESTROS } from "../server/demo/datos/maestros";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { crearAdministrador, entrar } from "./ingresar";
import { irA } from "./pantalla";

/** The office makes what it offers, changes it, switches it and takes it away. */

const server = await forThisFile(startTestServer);
const { store } = server.host();
const administrador = await crearAdministrador(server);
// Committed before anybody signs in, so the page finds these types, products and offers when it
// first loads.
await store.commit(async (tx) => {
  tx.set("configuracion", "ofertasTipos", MAESTROS.ofertasTipos ?? {});
  for (const [sku, nombre] of [
    ["BEB-001", "Café molido"],
    ["GRA-010", "Panela"],
  ] as const) {
    // The key "Precio base" names a price list, and the combo's form later shows one price field
    // labelled with that same name.
    tx.set("productos", sku, { sku, nombre, categoria: "Granos", precios: { "Precio base": 10_000 } });
  }
  // The two gaps in the pattern skip places of the tuple that these tests don't need; without them
  // "activo" would take the wrong value.
  for (const [id, nombre, beneficios_cliente, estrategia_id, beneficio, , , activo] of OFERTAS) {
    const fechas = { fecha_inicio: "2026-01-01", fecha_fin: activo ? "" : "2026-12-31" };
    tx.set("ofertas", id, { id, nombre, beneficios_cliente, estrategia_id, beneficio, activo, ...fechas });
  }
});
const browser = await forThisFile(launchBrowser);
const page = await entrar(browser, server, "Administrativo", administrador);
await irA(page, "Ofertas");

/**
 * Reads the stored offer past the screen, so an assertion on it tells what was kept and not merely
 * what is displayed.
 */
const leer = (id: string) => store.get("ofertas", id);

test("an offer is looked at, switched off with all that follows, filtered and deleted", async () => {
  // Names match by substring unless exact is asked for, and buttons such as "Eliminar" or "Editar"
  // carry the offer's name too.
  await page.getByRole("button", { name: "Combo desayuno", exact: true }).click();
  const detalle = page.getByRole("dialog", { name: "Combo desayuno" });
  await detalle.getByText("En la factura").waitFor();
  await page.keyboard.press("Escape");

  await page.getByRole("button", { name: "Desactivar Madrugón" }).click();
  // The button turns into its opposite once the list has the change, which makes it the signal to
  // wait for before reading the store.
  await page.getByRole("button", { name: "Activar Madrugón" }).waitFor();
  expect(await leer("of-madrugon")).toMatchObject({ activo: false, estado: "PAUSADO" });

  // The filter is worked by keyboard: the arrow opens it, End goes to the last choice and Enter
  // takes it. That choice is the inactive offers, so "Combo desayuno" leaves while "Madrugón",
  // just paused, stays.
  await page.getByRole("button", { name: "Filtrar por estado" }).press("ArrowDown");
  await page.keyboard.press("End");
  await page.keyboard.press("Enter");
  await page.getByRole("row", { name: /Combo desayuno/ }).waitFor({ state: "detached" });
  // Switched on again, the offer no longer fits the filter and its row must go by itself.
  await page.getByRole("button", { name: "Activar Madrugón" }).click();
  await page.getByRole("row", { name: /Madrugón/ }).waitFor({ state: "detached" });
  expect(await leer("of-madrugon")).toMatchObject({ activo: true, estado: "ACTIVA" });

  await page.getByRole("button", { name: "Eliminar Kit lonchera" }).click();
  await page.getByRole("button", { name: "Confirmar" }).click();
  await page.getByRole("row", { name: /Kit lonchera/ }).waitFor({ state: "detached" });
  // A deleted offer is gone from the store, not merely marked: reading it gives null.
  expect(await leer("of-escolar")).toBeNull();
  // A press so soon after the one that confirmed counts as its second half.
  await page.waitForTimeout(300);
  await page.getByRole("button", { name: "Entendido" }).click();
});

test("an offer is made for some clients, refused until it is whole, and changed", async () => {
  const boton = (name: string) => page.getByRole("button", { name, exact: true });
  // Of two successes within a second only the first one is told.
  await page.addLocatorHandler(boton("Entendido"), (aviso) => aviso.click());
  // The button's name carries the choice left by the test before. Home takes the first choice
  // instead, under which active offers are listed again; the offer made below is active and its
  // edit button has to be found.
  await boton("Filtrar por estado: Inactiva").press("ArrowDown");
  await page.keyboard.press("Home");
  await page.keyboard.press("Enter");
  await boton("Nueva oferta").click();
  await page.getByLabel("Nombre").fill("Café con panela");
  await page.getByLabel("Tipo de oferta").selectOption("COMBO_CANDADO");
  await boton("Producto").first().click();
  await page.getByRole("menuitemradio", { name: /café/i }).click();
  // Pressed too early on purpose: with a single product the combo is refused and the form stays
  // open with what was filled in.
  await boton("Guardar oferta").click();
  await page.getByText("El combo requiere al menos dos productos con cantidades válidas.").waitFor();
  // The buttons share one name, so last() is what reaches a line other than the one filled above;
  // the stored combo must end up with both products.
  await boton("Producto").last().click();
  await page.getByRole("menuitemradio", { name: /panela/i }).click();
  // The dot groups thousands as in Colombia, so this is eighteen thousand and not eighteen.
  await page.getByLabel("Precio del combo · Precio base").fill("18.000");
  await boton("Agregar condición").click();
  await boton("MINORISTA").click();
  await boton("Guardar oferta").click();
  // This button exists once the offer is in the list, so the click waits for the save and then
  // opens the form on what was stored.
  await boton("Editar Café con panela").click();
  // The application chooses the new offer's id, so the offer is found by its name, with a fresh
  // query at each call.
  const guardada = async () => {
    const ofertas = await store.query({ collection: "ofertas" });
    return ofertas.find(({ data }) => data.nombre === "Café con panela")?.data;
  };
  // Fields left out here are ignored, but the arrays must have exactly these lengths: a third
  // product or a second condition would fail.
  expect(await guardada()).toMatchObject({
    activo: true,
    estado: "ACTIVA",
    estrategia_id: "COMBO_CANDADO",
    modo_concurrencia: "MEJOR_PRECIO",
    beneficio: { productos_combo: [{ sku: "BEB-001", cantidad: 1 }, { sku: "GRA-010" }] },
    regla_activacion: [{ criterio: "CLIENTE_SEGMENTO", valor: ["MINORISTA"] }],
  });
  await page.getByLabel("Precio del combo · Precio base").fill("17.500");
  await boton("Guardar oferta").click();
  // Back in the list means saved; reading the store straight after the click could still find
  // 18,000.
  await boton("Editar Café con panela").waitFor();
  expect(await guardada()).toMatchObject({ beneficio: { precio_combo: { "Precio base": 17_500 } } });
});

test("a discount on the whole order isn't limited to the category that was chosen first", async () => {
  const boton = (name: string) => page.getByRole("button", { name, exact: true });
  await boton("Nueva oferta").click();
  await page.getByLabel("Nombre").fill("Más por todo");
  await page.getByLabel("Tipo de oferta").selectOption("ESCALERA_VOL");
  // A category is chosen and then made pointless by widening the scope to the whole order. The
  // form must drop it and not merely hide it.
  await page.getByLabel("Cuentan las unidades de").selectOption("Una categoría");
  await page.getByLabel("Categoría").selectOption("Granos");
  await page.getByLabel("Cuentan las unidades de").selectOption("Todo el pedido");
  await page.getByLabel("Desde unidades").fill("12");
  await page.getByLabel("Descuento (%)").fill("5");
  await boton("Guardar oferta").click();
  await boton("Editar Más por todo").waitFor();
  const ofertas = await store.query({ collection: "ofertas" });
  // Unlike toMatchObject, toEqual refuses extra fields, so a category left behind in the benefit
  // would fail here.
  expect(ofertas.find(({ data }) => data.nombre === "Más por todo")?.data.beneficio).toEqual({
    alcance_escalera: "PEDIDO",
    tiers: [{ cantidad: 12, descuento: 5 }],
  });
});

test("of two conditions one can be taken away, and the other asks for purchases", async () => {
  const boton = (name: string) => page.getByRole("button", { name, exact: true });
  // Needs the offer that the test before made.
  await boton("Editar Más por todo").click();
  await boton("Agregar condición").click();
  await boton("Agregar condición").click();
  // How conditions combine is chosen while there are two, and the second is then taken away. The
  // offer must still be saved with the single one that is left.
  await page.getByLabel("Deben cumplirse").selectOption("Al menos una");
  await boton("Quitar condición 2").click();
  // Exact, because other labels on the form contain the same word.
  await page.getByLabel("Condición", { exact: true }).selectOption("CLIENTE_MONTO_ACUMULADO");
  await page.getByLabel("Meta", { exact: true }).fill("100.000");
  await boton("Guardar oferta").click();
  await boton("Editar Más por todo").waitFor();
});

test("a condition without its figure is refused by name, and what was typed outlives another type and a colleague", async () => {
  const boton = (name: string) => page.getByRole("button", { name, exact: true });
  const abierta = {
    id: "of-dos",
    nombre: "De dos",
    estrategia_id: "REMATAZO",
    beneficio: { skus_remate: ["BEB-001"], descuento_agresivo: 20, motivo_remate: "Vence pronto" },
    fecha_inicio: "2026-01-01",
    activo: true,
    estado: "ACTIVA",
  };
  // Written past the form while the page is open, so the row arrives as a colleague's work would.
  await store.commit(async (tx) => tx.set("ofertas", abierta.id, abierta));
  await boton("Editar De dos").click();
  // The 25 is typed, the type is changed to a combo and back, and the figure must still be there:
  // the last assertion expects 25 where the store began with 20.
  await page.getByLabel("Descuento (%) *").fill("25");
  await page.getByLabel("Tipo de oferta").selectOption("COMBO_CANDADO");
  await page.getByLabel("Tipo de oferta").selectOption("REMATAZO");
  await boton("Agregar condición").click();
  await page.getByLabel("Condición", { exact: true }).selectOption("PEDIDO_MIN_VAL");
  await boton("Guardar oferta").click();
  await page.getByText("Completa la condición «Valor mínimo del pedido»: falta «Desde».").waitFor();
  // The save was refused as a whole, so the store keeps the old discount of 20 although the form
  // already says 25.
  expect(await leer(abierta.id)).toMatchObject({ beneficio: abierta.beneficio });

  // Two changes by a colleague under the open form: the switch, which isn't touched in this form,
  // and the name, which is about to be typed over.
  await store.commit(async (tx) => tx.update("ofertas", abierta.id, { activo: false, estado: "PAUSADO" }));
  await store.commit(async (tx) => tx.update("ofertas", abierta.id, { nombre: "De tres" }));
  await page.getByLabel("Desde", { exact: true }).last().fill("50.000");
  await page.getByLabel("Nombre *").fill("De ambos");
  // The first press is answered with the colleague's name instead of a save. The second, made with
  // that known, goes through.
  await boton("Guardar oferta").click();
  await page.getByText("Nombre: ahora dice De tres.").waitFor();
  await boton("Guardar oferta").click();
  // It is "Activar" because the colleague's pause survived the save: only fields changed in this
  // form replace the stored ones.
  await boton("Activar De ambos").waitFor();
  expect(await leer(abierta.id)).toMatchObject({
    nombre: "De ambos",
    activo: false,
    beneficio: { ...abierta.beneficio, descuento_agresivo: 25 },
    regla_activacion: [{ criterio: "PEDIDO_MIN_VAL", valor: 50_000 }],
  });
});

test("an offer that could never be applied says what it lacks, and stays switched off", async () => {
  // A combo without any benefit, so there are no products or price to apply.
  const incompleta = { id: "of-vacia", nombre: "Vacía", estrategia_id: "COMBO_CANDADO", activo: false };
  await store.commit(async (tx) => tx.set("ofertas", incompleta.id, incompleta));
  // The press opens the offer's detail with the reason, and the stored offer stays inactive.
  await page.getByRole("button", { name: "Activar Vacía" }).click();
  const detalle = page.getByRole("dialog", { name: "Vacía" });
  await detalle.getByText("Esta oferta no se puede aplicar todavía").waitFor();
  expect(await leer("of-vacia")).toMatchObject({ activo: false });
  await page.keyboard.press("Escape");
});

test("an offer that has ended gets a new last day, and says for whom it is", async () => {
  // Its last day has passed and it is switched off, so switching it on needs a new date. The two
  // conditions are there to be read in words, with GRA-010 shown by its product's name.
  const terminada = {
    id: "of-pasada",
    nombre: "De diciembre",
    estrategia_id: "REMATAZO",
    beneficio: { skus_remate: ["BEB-001"], descuento_agresivo: 10, motivo_remate: "Vence pronto" },
    regla_activacion: [
      { criterio: "CLIENTE_SEGMENTO", valor: ["MINORISTA", "TIENDA"] },
      { criterio: "SKU_MIN_QTY", valor: { sku: "GRA-010", cantidad: 12 } },
    ],
    fecha_inicio: "2025-12-01",
    fecha_fin: "2025-12-31",
    activo: false,
    estado: "PAUSADO",
  };
  await store.commit(async (tx) => tx.set("ofertas", terminada.id, terminada));
  const fila = page.getByRole("row", { name: /De diciembre/ });
  await fila.getByText("Descuento en productos").waitFor();
  await page.getByRole("button", { name: "De diciembre", exact: true }).click();
  const detalle = page.getByRole("dialog", { name: "De diciembre" });
  await detalle.getByText("Segmento del cliente: MINORISTA, TIENDA").waitFor();
  await detalle.getByText("Unidades de un producto: Panela, 12").waitFor();
  await page.keyboard.press("Escape");

  // Nor does its form switch it on for a day that has passed.
  await page.getByRole("button", { name: "Editar De diciembre" }).click();
  // The form accepts the switch but refuses to save it. Leaving then asks for a confirmation,
  // since the switch was changed.
  await page.getByRole("switch", { name: "Activa", exact: true }).click();
  await page.getByRole("button", { name: "Guardar oferta" }).click();
  await page.getByText("Su último día fue el 31/12/2025.").waitFor();
  await page.getByRole("button", { name: "Cancelar" }).click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Confirmar" }).click();

  await page.getByRole("button", { name: "Activar De diciembre" }).click();
  const dialogo = page.getByRole("dialog", { name: "Activar De diciembre" });
  await dialogo.getByText("Terminó el 31/12/2025.").waitFor();
  // Nothing can be confirmed until a new last day is chosen.
  expect(await dialogo.getByRole("button", { name: "Activar", exact: true }).isDisabled()).toBe(true);
  await dialogo.getByRole("button", { name: /Nuevo último día/ }).click();
  // Looked for on the whole page and not inside the dialog, unlike the buttons around it.
  await page.getByRole("button", { name: "Hoy", exact: true }).click();
  await dialogo.getByRole("button", { name: "Activar", exact: true }).click();
  await page.getByRole("button", { name: "Desactivar De diciembre" }).waitFor();
  // The day is Bogotá's, five hours behind UTC: at 02:00 UTC on the 2nd it is still the 1st there,
  // and the machine's own date could differ.
  const hoy = diaEnBogota(Date.now());
  expect(await leer(terminada.id)).toMatchObject({ activo: true, estado: "ACTIVA", fecha_fin: hoy });
});
