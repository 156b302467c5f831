/*
 * Drives the app in a browser against a test server to check that an order keeps the prices it was
 * agreed at, and that earned offers and printing work. Changes by the office are written straight
 * into the server's store, while the seller works through the page; results are then read from the
 * screen and the store. Server, browser and page are shared by the tests, which run in order: each
 * finds the page, the orders and the offers as the one before left them.
 */
import { expect, onTestFinished, test } from "vitest";
import { formatCop } from "#domain/dinero";
import type { Fields } from "#domain/documents";
import { diaEnBogota } from "#domain/tiempo";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa, PRODUCTOS } from "./entregas/empresa";
import { contratarVendedora, entrarEnTelefono } from "./ingresar";
import { responder } from "./pantalla";
import { agregarProducto, escribirUnidades } from "./pedidos/tarjeta";

/** What was agreed with a client stays on his order, while the office changes what it offers. */

const CLAVE = "trato hecho";
const CAFE = PRODUCTOS["CAF-250"].precio;

/**
 * Writes under the same id each time, so a later call changes the very offer the order was sold
 * with. The percentage comes off the price: 10 leaves 0.9 of it. `campos` comes last and can
 * override, as `activo: false` does.
 */
const ofrecer = (descuento_agresivo: number, campos: Fields = {}) =>
  server.host().store.commit(async (tx) =>
    tx.set("ofertas", "cafe", {
      id: "cafe",
      nombre: "Semana del café",
      activo: true,
      estrategia_id: "REMATAZO",
      beneficio: { skus_remate: ["CAF-250"], descuento_agresivo, motivo_remate: "Rotación" },
      ...campos,
    }),
  );

/**
 * Plain names must match whole; a pattern serves for buttons whose name goes on after the part
 * that is known.
 */
const boton = (name: string | RegExp) => page.getByRole("button", { name, exact: typeof name === "string" });

/**
 * The total may stand in several places, and Playwright refuses to wait on more than one match, so
 * the first will do.
 */
const alaVista = (total: number) =>
  page.locator(".invoice-total, .pedido-factura-card").getByText(formatCop(total)).first().waitFor();

/**
 * The wait for the print button makes sure that editing is over before the next step presses
 * EDITAR again.
 */
async function guardar(): Promise<void> {
  await boton("ACTUALIZAR").click();
  await responder(page, "actualizada con éxito", "Entendido");
  await boton("Imprimir factura").waitFor();
}

/**
 * Takes the first order the query returns, so it suits only a test that runs while there is just
 * one.
 */
async function guardado(): Promise<Fields> {
  const [pedido] = await server.host().store.query({ collection: "pedidos" });
  return pedido?.data ?? {};
}

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const empresa = await fundarEmpresa(server);
await contratarVendedora(server, CLAVE, [
  "pedidos:ver",
  "pedidos:crear",
  "pedidos:editar",
  "pedidos:imprimir",
  "clientes:ver",
  "ofertas:ver",
]);
await ofrecer(10);
const page = await entrarEnTelefono(browser, server, "Vendedor", { usuario: "vera", clave: CLAVE });
await page.getByRole("heading", { name: "Hola, Vera Luna" }).waitFor();

test("an order keeps its offer while that is changed, paused and deleted", async () => {
  await boton("Clientes").click();
  await page.getByRole("button", { name: /^Tienda Doña Rosa/ }).click();
  await boton("Tomar pedido").click();
  await agregarProducto(page, "café");
  await escribirUnidades(page, "Café", 10);
  await boton("Agregar Semana del café").click();
  await boton("FACTURAR").click();
  await responder(page, "FV-10481", "Entendido");
  expect(await guardado()).toMatchObject({ total: CAFE * 9 });

  await ofrecer(5);
  await boton("Mis pedidos").click();
  await page.getByRole("button", { name: /^FV-10481/ }).click();
  await boton("EDITAR").click();
  await escribirUnidades(page, "Café", 8);
  // The offer now gives 5 %, but the eight units left keep the agreed 10 %: 8 × 0.9 = 7.2.
  await alaVista(CAFE * 7.2);
  // More than was agreed costs what it costs today, and the old price comes back with the old units.
  await escribirUnidades(page, "Café", 20);
  // Ten at the agreed 0.9 and ten more at the full price: 9 + 10 = 19.
  await alaVista(CAFE * 19);
  await escribirUnidades(page, "Café", 10);
  await alaVista(CAFE * 9);
  await agregarProducto(page, "café");
  // A coffee added anew takes today's 5 %: 9 + 0.95 = 9.95.
  await alaVista(CAFE * 9.95);
  await guardar();
  expect(await guardado()).toMatchObject({ total: CAFE * 9.95 });

  await ofrecer(5, { activo: false });
  await boton("EDITAR").click();
  await agregarProducto(page, "panela");
  await alaVista(CAFE * 9.95 + PRODUCTOS["PAN-1K"].precio);
  await guardar();

  await server.host().store.commit(async (tx) => tx.delete("ofertas", "cafe"));
  await boton("EDITAR").click();
  await escribirUnidades(page, "Café", 4);
  // Four agreed units make 3.6 and the one added later 0.95, though the offer is gone from the
  // store.
  await alaVista(CAFE * (3.6 + 0.95) + PRODUCTOS["PAN-1K"].precio);
  await boton("Quitar Semana del café").click();
  await alaVista(CAFE * 5 + PRODUCTOS["PAN-1K"].precio);
  await guardar();
  // Each of the three calls of `guardar` counts as one edit.
  expect(await guardado()).toMatchObject({ total: CAFE * 5 + PRODUCTOS["PAN-1K"].precio, num_ediciones: 3 });
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});

test("a comment changes no price, although its packaging has become dearer", async () => {
  const encarecer = (incrementoPrecioPorcentaje: number) =>
    server.host().store.commit(async (tx) =>
      tx.set("configuracion", "maestroEmpaques", {
        items: [{ id: "c", nombre: "Caja", incrementoPrecioPorcentaje }],
      }),
    );
  await encarecer(10);
  const precio = Math.round(CAFE * 1.1);
  const { pedidoId } = await empresa.llamar(empresa.admin, "crearPedidoSeguro", {
    pedido: {
      clienteId: clienteId(5),
      vendedorId: "vera",
      items: [{ sku: "CAF-250", nombre: "Café", empaque: "Caja", precio, unidades: 2, subtotal: precio * 2 }],
    },
    opciones: { requestId: crypto.randomUUID() },
  });
  // Has to come after the order was made: that was agreed with 10 % for the box, and saving it at
  // 20 % must not work the price out again.
  await encarecer(20);
  await boton("Volver al inicio").click();
  await boton("Mis pedidos").click();
  await page.getByText("Cigarrería Punto Frío").click();
  await boton("EDITAR").click();
  await page.getByPlaceholder(/^Notas importantes/).fill("Por la puerta de atrás");
  await guardar();
  expect(await empresa.leer("pedidos", String(pedidoId))).toMatchObject({
    total: precio * 2,
    comentario: "Por la puerta de atrás",
  });
});

test("what a client has earned by his purchases is offered as soon as there is signal", async () => {
  const hoy = diaEnBogota(Date.now());
  await server.host().store.commit(async (tx) =>
    tx.set("ofertas", "pasaporte", {
      id: "pasaporte",
      nombre: "Pasaporte de compras",
      activo: true,
      estrategia_id: "PASAPORTE",
      fecha_inicio: hoy,
      beneficio: {
        compras_requeridas: 2,
        monto_minimo_compra: 5_000,
        pasaporte: {
          compraInsuficiente: "CONSERVAR",
          frecuencia: "UNA_VEZ",
          productos: [{ sku: "PAN-1K", cantidad: 3 }],
          bodegaId: "principal",
        },
      },
    }),
  );
  // Somebody else has sold him both: her phone knows nothing of them.
  for (let i = 0; i < 2; i += 1) {
    await empresa.entregar(await empresa.facturar(clienteId(3), [["CAF-250", 1]]));
  }
  await boton("Volver al inicio").click();
  await boton("Clientes").click();
  // Registered before the signal is cut: the page is shared, and a failure halfway would otherwise
  // leave the next test offline.
  onTestFinished(() => page.context().setOffline(false));
  await page.context().setOffline(true);
  await page.getByRole("button", { name: /^Minimercado Los Ángeles/ }).click();
  await boton("Tomar pedido").click();
  await agregarProducto(page, "café");
  await page.getByText("Necesita señal: depende de lo que el cliente ha comprado.").waitFor();
  expect(await boton("Agregar Pasaporte de compras").isDisabled()).toBe(true);
  await page.context().setOffline(false);
  // Playwright waits until the button is enabled, which gives the page time to learn of the
  // purchases.
  await boton("Agregar Pasaporte de compras").click();
  await boton("FACTURAR").click();
  await responder(page, "guardada y numerada con éxito", "Entendido");
  const pedidos = await server.host().store.query({ collection: "pedidos" });
  // The three free units are a line of their own with a subtotal of 0, so the total stays at one
  // coffee. The list of items has to match in full, without further lines.
  expect(pedidos.map(({ data }) => data)).toContainEqual(
    expect.objectContaining({
      clienteId: clienteId(3),
      total: CAFE,
      items: [
        expect.objectContaining({ sku: "CAF-250" }),
        expect.objectContaining({ sku: "PAN-1K", unidades: 3, subtotal: 0 }),
      ],
    }),
  );
});

test("a page with an order prints the order, all of it and nothing else", async () => {
  const lineas = Array.from({ length: 60 }, () => ["PAN-1K", 1] as const);
  await empresa.facturar(clienteId(2), lineas, { vendedorId: "vera" });
  await boton("Mis pedidos").click();
  await page.getByText("Granero La Esquina").click();
  await boton("EDITAR").waitFor();
  await page.emulateMedia({ media: "print" });
  expect(await page.locator("button:visible").count()).toBe(0);
  // Nobody wrote a comment: the box that asks for one is no part of the document.
  expect(await page.getByLabel("Comentarios").isVisible()).toBe(false);
  await page.getByText("FACTURA", { exact: true }).waitFor();
  // Latin-1 keeps one character per byte, so a binary PDF can be searched as text. The `\b` keeps
  // `/Type /Pages`, the page tree, out of the count.
  const hojas = (await page.pdf({ width: "375px", height: "740px" }))
    .toString("latin1")
    .match(/\/Type \/Page\b/g);
  expect(hojas?.length).toBeGreaterThan(3);

  // Print hides the buttons, so EDITAR can be pressed only back on the screen.
  await page.emulateMedia({ media: "screen" });
  await boton("EDITAR").click();
  const comentario = page.getByLabel("Comentarios");
  await comentario.fill("Entregar por detrás.\n".repeat(12));
  await page.emulateMedia({ media: "print" });
  // Zero means that no line of the comment is left to scroll to, which paper couldn't show.
  expect(await comentario.evaluate((caja) => caja.scrollHeight - caja.clientHeight)).toBe(0);
});
