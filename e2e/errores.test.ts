import { randomUUID } from "node:crypto";
import type { Browser, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, type Empresa, fundarEmpresa } from "./entregas/empresa";
import { entrar as entrarCon, ponerClave } from "./ingresar";
import { boton, irA, llenar, responder } from "./pantalla";

/** What was typed wrongly is put right by whoever typed it, on the screen where he did, after others have gone on. */

const CLAVE = "libros al dia";
/** Has credit, 30 days of it. */
const CLIENTE = clienteId(4);

let browser: Browser;
let server: TestServer;
let empresa: Empresa;
let oficina: Page;
/** An invoice on credit whose seller says that he has got money for it. */
let reportada: string;

beforeAll(async () => {
  browser = await launchBrowser();
  server = await startTestServer();
  empresa = await fundarEmpresa(server);
  const nubia = await server.addPerson({
    userId: "nubia",
    roleId: "administrador",
    profile: { displayName: "Nubia Peñaloza" },
    permissions: ["admin:full_access"],
  });
  const vera = await server.addPerson({
    userId: "vera",
    roleId: "vendedor",
    profile: { displayName: "Vera Cruz" },
    permissions: ["pedidos:ver", "pedidos:crear", "clientes:ver"],
  });
  reportada = await empresa.facturar(CLIENTE, [["ARZ-500", 2]], { creditoUsar: true });
  await empresa.entregar(reportada);
  const dinero = { importe: 40_000, metodo: "EFECTIVO", banco: "", observacion: "" };
  const reporte = { pedidoId: reportada, clienteId: CLIENTE, ...dinero, requestId: randomUUID() };
  // Before she gets a password: that ends her session.
  await empresa.llamar(vera, "reportarCobroCliente", reporte);
  await ponerClave(server, CLAVE, nubia, vera);
  oficina = await entrar("Administrativo", "nubia");
});
afterEach(async () => expect(await relacionesRotas(server.host().store)).toEqual([]));
afterAll(async () => {
  await browser?.close();
  await server?.stop();
});

const entrar = (tarjeta: string, usuario: string, width?: number) =>
  entrarCon(browser, server, tarjeta, { usuario, clave: CLAVE }, { width, height: 900 });

test("reported money that was confirmed by mistake is its seller's again, until it turns up", async () => {
  await irA(oficina, "Cartera");
  await boton(oficina, "Confirmar cobro").click();
  await responder(oficina, "Cobro confirmado y aplicado a la factura.", "Entendido");
  const telefono = await entrar("Vendedor", "vera", 375);
  await boton(telefono, "Ver avisos").waitFor();

  const secciones = oficina.getByRole("navigation", { name: "Secciones de cartera" });
  await boton(secciones, "Clientes").click();
  await oficina.getByRole("row", { name: "Seleccionar Autoservicio La 37" }).click();
  await boton(oficina, "Anular abono").click();
  await oficina.getByLabel("Motivo de anulación").fill("Nadie lo ha entregado");
  await boton(oficina, "Confirmar anulación").click();
  await responder(oficina, "Abono anulado.", "Entendido");
  await boton(telefono, "Ver avisos: 1 sin leer").click();
  await telefono.getByText(/Autoservicio La 37, factura FV-\d+: Nadie lo ha entregado/).waitFor();
  await foto(telefono, "reporte");

  await boton(secciones, "Facturas").click();
  await boton(oficina, "Registrar abono").first().click();
  const abono = oficina.getByRole("form", { name: "Registrar abono" });
  await abono.getByLabel("Importe").fill("40.000");
  await abono.getByRole("button", { name: "Registrar abono" }).click();
  await responder(oficina, /^Abono registrado/, "Entendido");
  await boton(telefono, "Ver avisos").waitFor();
});

test("a purchase price with a zero too many is told at once, and put right in what was sold meanwhile", async () => {
  await irA(oficina, "Compras");
  await boton(oficina, "Nueva compra").click();
  await oficina.getByRole("combobox", { name: "Proveedor" }).fill("Molinos del Tolima");
  await llenar(oficina, {
    "Número de factura *": "MT-77",
    Unidades: "10",
    "Precio por unidad, sin IVA": "420.000",
  });
  await boton(oficina, "Producto 1").click();
  await oficina.getByRole("menuitemradio", { name: /arroz/i }).first().click();
  await oficina.getByText(/^Una unidad costaría/).waitFor();
  await foto(oficina, "compra");
  await boton(oficina, "Guardar compra").click();
  await responder(oficina, /guardada con éxito/, "Entendido");
  const vendido = await empresa.facturar(clienteId(0), [["ARZ-500", 1]]);

  await boton(oficina, /^Ver factura MT-77/).click();
  await boton(oficina, "Corregir").click();
  await llenar(oficina, { "Precio por unidad, sin IVA": "42.000" });
  expect(await oficina.getByText(/^Una unidad costaría/).count()).toBe(0);
  await boton(oficina, "Guardar compra").click();
  await responder(oficina, /guardada con éxito/, "Entendido");
  expect(await empresa.leer("pedidos", vendido)).toMatchObject({
    items: [{ costoContableSnapshot: 49_980 }],
  });
});

async function foto(page: Page, nombre: string) {
  await page.waitForTimeout(700);
  await page.screenshot({ path: `/tmp/w5/${nombre}.png` });
}
