/*
 * Corrects two mistakes of the office, an order taken off a route and a route given out without
 * rates, and checks the outcome on the office's screen and the driver's phone. Both tests share
 * one server, company, office page and phone, and they run in order: the second begins on the
 * Entregas screen where the first ends.
 */
import type { Locator } from "playwright-core";
import { afterEach, expect, test } from "vitest";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import { entregar, iniciarRuta, tomarTelefono } from "./entregas/telefono";
import { crearAdministrador, entrar } from "./ingresar";
import { boton, irA, responder } from "./pantalla";

/** What somebody got wrong is put right on the screen on which he notices it, as if it hadn't happened. */

const server = await forThisFile(() => startTestServer({ environment: { TILE_ADDRESS: "none" } }));
const administrador = await crearAdministrador(server);
const empresa = await fundarEmpresa(server);
const browser = await forThisFile(launchBrowser);
const oficina = await entrar(browser, server, "Administrativo", administrador);
const telefono = await forThisFile(() => tomarTelefono(browser, empresa));
// After each test the store must hold no broken relations between its records, whatever the
// screens have shown.
afterEach(async () => expect(await relacionesRotas(server.host().store)).toEqual([]));

test("an order taken from a driver by mistake is his again, with the visit that he had made", async () => {
  // Promise.all keeps the order of the indexes, so the first id belongs to Supermercado El Vergel,
  // which is visited below, whichever invoice is made first.
  const pedidos = await Promise.all([0, 1].map((i) => empresa.facturar(clienteId(i), [["PAN-1K", 2]])));
  const [visitado = "", pendiente = ""] = pedidos;
  await empresa.despachar(pedidos);
  const { page } = telefono;
  await iniciarRuta(page);
  // The money for the whole order: two units at 6,900.
  await entregar(page, "Supermercado El Vergel", { efectivo: 13_800 }, "COBRAR");

  // elegir runs once the new state is chosen, because the fields that it fills in belong to that
  // state.
  async function cambiarEstado(pedidoId: string, estado: string, elegir = async (_dialogo: Locator) => {}) {
    const { facturaNum } = await empresa.leer("pedidos", pedidoId);
    await boton(oficina, `Cambiar estado de ${facturaNum}`).click();
    const dialogo = oficina.getByRole("dialog", { name: "Cambiar estado" });
    await dialogo.getByLabel(/^Nuevo estado/).selectOption(estado);
    await elegir(dialogo);
    await dialogo.getByLabel(/^Comentario/).fill("Era otro pedido");
    await boton(dialogo, "Cambiar estado").click();
    await responder(oficina, /cambiado de/, "Entendido");
  }
  await irA(oficina, "Pedidos");
  await cambiarEstado(visitado, "ANULADO");
  await cambiarEstado(pendiente, "FACTURADO");
  // Nothing was left on his route.
  await page.getByText("Sin rutas asignadas").waitFor();

  // The dialog has to offer the driver and the 13,800 of the lost visit by itself; the test reads
  // them and types neither.
  await cambiarEstado(visitado, "ENTREGADO", async (dialogo) => {
    const quien = dialogo.getByLabel("Quién lo entregó");
    expect(await quien.locator("option:checked").textContent()).toBe("Carlos Ramírez, hoy");
    expect(await dialogo.getByLabel("Efectivo").inputValue()).toBe("13.800");
  });
  await cambiarEstado(pendiente, "EN RUTA", async (dialogo) => {
    await dialogo.getByLabel("Ruta").selectOption({ index: 0 });
  });
  await irA(oficina, "Entregas");
  // One of two: the visited order counts as done again, and the other one is back on the route,
  // still to be delivered.
  await oficina.getByRole("row").filter({ hasText: "Carlos Ramírez" }).getByText("1 de 2").waitFor();
  await oficina.getByText(/\$\s13\.800/).waitFor();
});

test("a route that was given out before there were rates is paid by those that hold now", async () => {
  // Kept before anything is changed, so that escribir({}) can put the founding rates back.
  const tarifas = await empresa.leer("configuracion", "esquemaTarifasEntrega");
  const escribir = (cambios: object) =>
    server.host().store.commit(async (tx) => {
      tx.set("configuracion", "esquemaTarifasEntrega", { ...tarifas, ...cambios });
    });
  // With all four at zero the route earns nothing, which is what the notice below tells the office
  // before it creates the manifest.
  await escribir({ pagoBase: 0, porcentajeRecaudo: 0, valorPunto: 0, bonoDispersion: 0 });
  const pedidoId = await empresa.facturar(clienteId(3), [["PAN-1K", 2]]);
  const { facturaNum } = await empresa.leer("pedidos", pedidoId);
  await boton(oficina, "Nuevo manifiesto").click();
  await oficina.getByLabel(`Elegir ${facturaNum}`).check();
  await oficina.getByText(/^El entregador no gana nada con esta ruta\. Revisa en Ajustes/).waitFor();
  await oficina.getByLabel("Entregador").selectOption("Carlos Ramírez");
  await oficina.getByLabel("Zona").fill("Jordán");
  await boton(oficina, "Crear manifiesto").click();
  await responder(oficina, /creado/, "Entendido");

  await escribir({});
  // The route of the first test has been started, so this text picks out the new one.
  await oficina.getByRole("row").filter({ hasText: "Sin empezar" }).getByRole("button").click();
  await boton(oficina, "Pagar con las tarifas de hoy").click();
  // 35,000, plus 2% of the 13,800 to collect (276), plus 1,500, plus 5,000 make 41,776. The zero
  // is what the route was given out with.
  await responder(oficina, /^¿Pagar la ruta MAN-\d+ con \$\s41\.776, y no con \$\s0\?$/, "Confirmar");
  await responder(oficina, /se paga con las tarifas de hoy/, "Entendido");
  await oficina
    .getByLabel("Resumen de la ruta")
    .getByText(/\$\s41\.776/)
    .waitFor();
  // The offer has to go away once the route is paid by today's rates.
  await oficina.getByText(/^Con las tarifas de hoy/).waitFor({ state: "detached" });
});
