/*
 * Drives the office page and one driver's phone side by side through changes to routes that are
 * already under way: removing an order, closing the route, handing it over, deleting it and
 * correcting its distance. The tests share the server, both pages and the data, so they build on
 * each other and must run in order. Each invoices clients that the others don't use, and ends by
 * finding its rows through driver or state. After each one the stored relations are checked for
 * breaks.
 */
import { afterEach, expect, test } from "vitest";
import { aMilisegundos } from "#domain/tiempo";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import { entregar, iniciarRuta, prepararEntrega, retomarEntrega, tomarTelefono } from "./entregas/telefono";
import { crearAdministrador, entrar } from "./ingresar";
import { irA, responder } from "./pantalla";

/** The office follows its routes and puts them right, while somebody drives them. */

const server = await forThisFile(() => startTestServer({ environment: { TILE_ADDRESS: "none" } }));
const administrador = await crearAdministrador(server);
const empresa = await fundarEmpresa(server);
await server.addPerson({ userId: "rosa", roleId: "entregador", profile: { displayName: "Rosa Díaz" } });
const browser = await forThisFile(launchBrowser);
const oficina = await entrar(browser, server, "Administrativo", administrador);
// The office stays in this section for the whole file; the tests look for rows straight away
// without navigating here first.
await irA(oficina, "Entregas");
const telefono = await forThisFile(() => tomarTelefono(browser, empresa));
afterEach(async () => expect(await relacionesRotas(server.host().store)).toEqual([]));

const boton = (name: string | RegExp) => oficina.getByRole("button", { name, exact: true });
/**
 * Matches a row by any text it contains, a driver or a state. An action on it needs exactly one
 * matching row, so routes left over from an earlier test matter.
 */
const fila = (texto: string | RegExp) => oficina.getByRole("row").filter({ hasText: texto });
/**
 * Builds a pattern for an amount as the screen shows it: 13800 becomes `\$\s13\.800`. The `\s`
 * also accepts a non-breaking space, and the escaped dots match only real dots.
 */
const enPesos = (valor: number) =>
  new RegExp(`\\$\\s${valor.toLocaleString("es-CO").replaceAll(".", "\\.")}`);

test("an order leaves a running route, and the delivery that its driver is entering goes on", async () => {
  // `Promise.all` keeps the order of the clients, so `pedidos[2]` is the third client's order
  // whichever invoice finishes first.
  const pedidos = await Promise.all([0, 1, 2].map((i) => empresa.facturar(clienteId(i), [["PAN-1K", 2]])));
  await empresa.despachar(pedidos);
  const { page } = telefono;
  await iniciarRuta(page);
  await entregar(page, "Supermercado El Vergel", { efectivo: 13_800 }, "COBRAR");
  await fila("Carlos Ramírez").getByText("1 de 3").waitFor();
  await fila("Carlos Ramírez").getByText(enPesos(13_800)).waitFor();

  await prepararEntrega(page, "Tienda Doña Rosa", { efectivo: 13_800 });
  await boton(/^Ver la ruta/).click();
  // The third order is neither delivered nor being entered, so taking it off tests only whether
  // the driver's open entry survives.
  const { facturaNum } = await empresa.leer("pedidos", pedidos[2] ?? "");
  await oficina.getByLabel(`Marcar ${facturaNum}`).check();
  await boton("Quitar de la ruta").click();
  await responder(oficina, /¿Quitar 1 pedido de la ruta\?/, "Confirmar");
  await responder(oficina, /1 pedido fuera de la ruta/, "Entendido");
  await responder(page, "La oficina cambió tu ruta. Abre de nuevo la entrega.", "Entendido");
  await retomarEntrega(page, "Tienda Doña Rosa", "COBRAR");
  const resumen = oficina.getByLabel("Resumen de la ruta");
  // One of three was delivered before. The removal lowers the total to two, and the resumed
  // delivery raises the count to two.
  await resumen.getByText("2 de 2").waitFor();
  expect(await empresa.leer("pedidos", pedidos[2] ?? "")).toMatchObject({ estado: "FACTURADO" });

  // He forgot to close his day.
  await boton("Cerrar ruta").click();
  // Two deliveries of 13,800 each give 27,600, the cash that the confirmation must name.
  await responder(oficina, enPesos(27_600), "Confirmar");
  await responder(oficina, /cerrada/, "Entendido");
  await resumen.getByText("Cerrada").waitFor();
  // More than one button can carry this name, and a click on several matches would fail, so the
  // last one is taken.
  await boton("Entregas").last().click();
  // It was another day's route. Its money comes in today.
  await fila("Cerrada").getByText(enPesos(27_600)).waitFor();
});

test("a route goes to somebody else halfway, and its first driver hears of the money in his hand", async () => {
  const pedidos = await Promise.all([3, 4].map((i) => empresa.facturar(clienteId(i), [["CAF-250", 1]])));
  await empresa.despachar(pedidos);
  const { page } = telefono;
  await page.getByRole("button", { name: "Inicio" }).click();
  await iniciarRuta(page);
  await entregar(page, "Minimercado Los Ángeles", { efectivo: 13_450 }, "COBRAR");
  // Left unfinished on purpose: the amount typed here, 13,450, is the one that the phone's notice
  // must name after the handover.
  await prepararEntrega(page, "Autoservicio La 37", { efectivo: 13_450 });

  await fila("En curso").getByRole("button").click();
  await boton("Cambiar entregador").click();
  await oficina.getByLabel(/^Nuevo entregador/).selectOption("Rosa Díaz");
  await boton("Cambiar").click();
  await responder(oficina, /Rosa Díaz tiene la ruta MAN-/, "Entendido");
  await responder(page, /Autoservicio La 37 ya no está en tu ruta\. Si recibiste \$ 13\.450/, "Entendido");
  await page.getByText("Sin rutas asignadas").waitFor();

  await boton("Entregas").last().click();
  // Only the undelivered order moves to the new driver, so the count starts again at 0 of 1.
  await fila("Rosa Díaz").getByText("0 de 1").waitFor();
  await fila("Rosa Díaz").getByText("Sin empezar").waitFor();
  await fila("Rosa Díaz").getByRole("button").click();
  await boton("Eliminar").click();
  await responder(oficina, /¿Eliminar la ruta/, "Confirmar");
  await responder(oficina, /eliminada/, "Entendido");
  await fila("Rosa Díaz").waitFor({ state: "detached" });
  // Read after the route is gone, because `updatedAt` serves below as the expected version of the
  // order.
  const suelto = await empresa.leer("pedidos", pedidos[1] ?? "");
  expect(suelto).toMatchObject({ estado: "FACTURADO" });

  // Sent out by its state alone it is on nobody's phone, so a route may have it.
  await empresa.llamar(empresa.admin, "actualizarEstadoPedidoSeguro", {
    pedidoId: pedidos[1] ?? "",
    nuevoEstado: "EN RUTA",
    extras: { motivo: "Sale otra vez" },
    opciones: { expectedUpdatedAtMs: aMilisegundos(suelto.updatedAt) },
  });
  await boton("Nuevo manifiesto").click();
  await fila("En camino sin ruta").getByRole("checkbox").check();
  await oficina.getByLabel("Entregador").selectOption("Rosa Díaz");
  await oficina.getByLabel("Zona").fill("Centro");
  await boton("Crear manifiesto").click();
  await responder(oficina, /creado/, "Entendido");
  await fila("Rosa Díaz").getByText("0 de 1").waitFor();
});

test("a route given to the wrong driver, over ten times its distance, is put right and paid once", async () => {
  // Sets the rates before the route is created: nothing on collections and 900 per kilometre, so
  // that the pay follows from the distance alone.
  await server.host().store.commit(async (tx) => {
    tx.set("configuracion", "esquemaTarifasViajero", { porcentajeRecaudo: 0, valorKm: 900 });
  });
  const pedidoId = await empresa.facturar(clienteId(5), [["CAF-250", 1]]);
  const { facturaNum } = await empresa.leer("pedidos", pedidoId);
  await boton("Nuevo manifiesto").click();
  await oficina.getByLabel(`Elegir ${facturaNum}`).check();
  await oficina.getByLabel("Entregador").selectOption("Carlos Ramírez");
  await oficina.getByText("Viajera", { exact: true }).click();
  await oficina.getByRole("textbox", { name: "Ciudad" }).fill("Espinal");
  // The dot separates thousands: 1,040 km at 900 gives the 936,000 expected in the next step.
  await oficina.getByLabel("Kilómetros").fill("1.040");
  await oficina.getByText(/^1\.040 km se pagan con \$\s936\.000\.$/).waitFor();
  await boton("Crear manifiesto").click();
  await responder(oficina, /creado/, "Entendido");
  const { page } = telefono;
  await page.getByRole("button", { name: "Inicio" }).click();
  await iniciarRuta(page);

  // It was the wrong one of his routes.
  await fila("En curso").getByRole("button").click();
  await boton("Cambiar entregador").click();
  // The same driver is a valid choice here: he gets the route back as one not yet started, which
  // is why the phone has to start it again below.
  await oficina.getByLabel(/^Nuevo entregador/).selectOption("Carlos Ramírez, otra vez sin empezar");
  await boton("Cambiar").click();
  await responder(oficina, /Carlos Ramírez tiene la ruta MAN-/, "Entendido");
  await page.getByText("Tienes 1 ruta de entrega").waitFor();
  await page.getByRole("button", { name: "Inicio" }).click();
  await iniciarRuta(page);
  // Waits until the office sees the route running again, so that the distance is corrected on a
  // started route.
  await oficina.getByLabel("Resumen de la ruta").getByText("En curso").waitFor();

  await oficina.getByLabel("Kilómetros de la ruta").fill("104");
  await boton("Corregir").click();
  await responder(oficina, "Kilómetros corregidos.", "Entendido");
  // 104 km at 900 is 93,600, a tenth of the first figure.
  await oficina.getByLabel("Resumen de la ruta").getByText(enPesos(93_600)).waitFor();
  await boton("Cambiar entregador").click();
  await oficina.getByLabel(/^Nuevo entregador/).selectOption("Rosa Díaz");
  await oficina
    .getByText("Nadie fue visitado: la ruta pasa entera, y quien la tenía no cobra por ella.")
    .waitFor();
  await boton("Cambiar").click();
  await responder(oficina, /Rosa Díaz tiene la ruta MAN-/, "Entendido");
  await page.getByText("Sin rutas asignadas").waitFor();
  await oficina.getByLabel("Resumen de la ruta").getByText("Sin empezar").waitFor();
  // The route's id is taken from the order after both handovers, so the check reads the route that
  // holds the order now.
  const { manifiestoId = "" } = await empresa.leer("pedidos", pedidoId);
  // The corrected distance and its pay must have come along to the new driver, not the 936,000
  // from the start.
  expect(await empresa.leer("manifiestos_entrega", String(manifiestoId))).toMatchObject({
    entregadorNombre: "Rosa Díaz",
    kmRuta: 104,
    tarifaBase: 93_600,
  });
});
