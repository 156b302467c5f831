/*
 * Gives people narrow sets of rights and has each of them finish a piece of work on the screen,
 * from an order or a stock count to the close of a till. The tests share one server and one shop,
 * so orders and stock add up from test to test; that is why several of them compare with a value
 * read beforehand or with the store's own count. People of the office sit down through sentar and
 * those of the counter through atender. Work that belongs to somebody else, such as the driver's,
 * is called straight on the server.
 */
import { randomUUID } from "node:crypto";
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, expect, test } from "vitest";
import { crearRegistroNovedad, lineasDeEntrega } from "#domain/entregas/registroEntrega";
import { comoPedido } from "#domain/pedidos/pedido";
import { forThisFile } from "../server/testing/forThisFile";
import { type NewPerson, signInAgain } from "../server/testing/testCompany";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId } from "./entregas/empresa";
import { entrar as entrarCon, ponerClave } from "./ingresar";
import { boton, crearPersona, empezarPedido, irA, responder } from "./pantalla";
import { abrirCaja, abrirOperacion, atender, cerrarPuestos, leer } from "./punto-venta/caja";
import { CLAVE, fundarTienda } from "./punto-venta/tienda";

/** Whoever holds a right ends the work that it is for: no button refuses him, and nothing leads nowhere. */

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const tienda = await fundarTienda(server);
// The pages at the counter stay open until the last test has ended and are closed together.
afterAll(() => cerrarPuestos());

/** Somebody of the office with these rights alone, at her desk. */
async function sentar(persona: NewPerson & { userId: string }, tarjeta = "Administrativo"): Promise<Page> {
  // The person is added first, and the result is what gets the password. Only then can the sign-in
  // below work, with the userId as user name.
  await ponerClave(server, CLAVE, await server.addPerson(persona));
  return entrarCon(browser, server, tarjeta, { usuario: persona.userId, clave: CLAVE });
}

/** The client wants nothing of it, and the driver says why. */
async function rechazar(pedidoId: string): Promise<void> {
  const { entregador } = tienda;
  const pedido = comoPedido(pedidoId, await tienda.leer("pedidos", pedidoId));
  // Built with the domain's own functions from the stored order, so that the server gets the
  // record in the form that it expects.
  const visita = {
    pedido,
    lineas: lineasDeEntrega(pedido),
    entregadorId: entregador.userId,
    entregadorNombre: "",
    fecha: new Date().toISOString(),
  };
  // Goes to the server as the driver, with a new requestId for each call. The reason given here is
  // the one that the office later finds in its dialog.
  await tienda.llamar(entregador, "registrarEntregaSeguro", {
    versionTesoreria: 1,
    entrega: crearRegistroNovedad(visita, "ANULAR", "Pedido Duplicado"),
    requestId: randomUUID(),
  });
}

/** What the company's administrator changes of a role meanwhile. */
const cambiarRol = (id: string, permissions: readonly string[]) =>
  server.host().store.commit(async (tx) => tx.update("roles", id, { permissions: [...permissions] }));

test("an order is made by somebody who may neither edit nor see clients, and nothing leads out of it", async () => {
  const page = await sentar({
    userId: "olga",
    roleId: "oficina_pedidos",
    permissions: ["pedidos:ver", "pedidos:crear", "pedidos:editar"],
    profile: { puede_ver_todos_pedidos: true },
  });
  // She holds no right over clients and must still find one for her order.
  await empezarPedido(page, "Vergel", "Panela");
  await boton(page, "Abrir WhatsApp del cliente").waitFor();
  // count() doesn't wait. The button waited for above shows that the client is on the screen by
  // now, so a zero means that the two buttons are really missing.
  expect(
    await page.getByRole("button", { name: /^(Editar cliente|Ver detalles del cliente)$/ }).count(),
  ).toBe(0);
  await boton(page, "FACTURAR").click();
  await responder(page, /éxito/, "Entendido");
});

test("a supervisor comments on a client and deletes it; what others wrote isn't hers to delete", async () => {
  const { store } = server.host();
  await store.commit(async (tx) => {
    // Written under another user, so that the supervisor has a comment before her that isn't her
    // own.
    const deOtro = { clienteCodigo: clienteId(0), usuarioId: "otro", usuario: "Otro" };
    tx.create("clientes_comentarios", randomUUID(), { ...deOtro, comentario: "Paga los lunes" });
  });
  const page = await sentar({ userId: "sofia", roleId: "supervisor" }, "Supervisor");
  await irA(page, "Clientes");
  await page.getByRole("button", { name: /Vergel/ }).click();
  await boton(page, "Comentarios").click();
  await page.getByText("Paga los lunes").waitFor();
  await page.getByRole("textbox").fill("Pide el exhibidor nuevo");
  await boton(page, "Comentar").click();
  await responder(page, /comentario/i, "Entendido");
  await page.getByRole("listitem").getByText("Pide el exhibidor nuevo").waitFor();
  await boton(page, "Eliminar registro").click();
  await responder(page, "¿Eliminar registro?", "Confirmar");
  await page.getByText("Pide el exhibidor nuevo").waitFor({ state: "detached" });
  // The store decides: her own comment must be gone from it and the other one still there,
  // whichever of them the screen shows.
  const quedan = await store.query({ collection: "clientes_comentarios" });
  expect(quedan.map(({ data }) => data.comentario)).toEqual(["Paga los lunes"]);
});

test("accounting finds what was sold, also in cash, and takes it along as a file", async () => {
  // Makes sure that there is a sale to find, even if this test runs alone.
  await tienda.facturar(clienteId(0), [["ARZ-500", 2]]);
  const page = await sentar({
    userId: "nubia",
    roleId: "contabilidad",
    profile: { puede_ver_todos_pedidos: true },
  });
  await irA(page, "Pedidos");
  await page
    .getByRole("button", { name: /Vergel/ })
    .first()
    .click();
  await boton(page, "Imprimir").waitFor();
  await boton(page, "Volver").click();
  await boton(page, "Descargar").click();
  // The wait begins before the click and is awaited only after it. Begun later, it could miss a
  // download that starts at once.
  const archivo = page.waitForEvent("download");
  await boton(page.getByRole("dialog"), "Descargar").click();
  const texto = await readFile(await (await archivo).path(), "utf8");
  // The first line holds the titles and each further one an order. trim takes off a line break at
  // the end, which would otherwise count as one order more.
  const [titulos, ...facturas] = texto.trim().split("\n");
  expect(titulos).toContain(
    "Fecha;Factura;Cliente;NIT;Vendedor;Estado;Total;Recompensa;Saldo a favor;Forma de pago",
  );
  // Compared with the store and not with a fixed number, because the tests before have added
  // orders of their own.
  expect(facturas).toHaveLength(await server.host().store.count("pedidos"));
  expect(facturas.join("\n")).toContain("Vergel");
});

test("a role says what it lacks, and its person's work opens while she looks on", async () => {
  // Her only right is to register payments, which opens nothing without the right to see the
  // clients' balances.
  const page = await sentar({
    userId: "ruth",
    roleId: "oficina_cobros",
    rol: { nombre: "Cobros" },
    permissions: ["contabilidad:registrar_cobros"],
    profile: { displayName: "Ruth Paz" },
  });
  await page.getByText("A tu rol le falta «Ver cartera de clientes». Pídelo a un administrador.").waitFor();

  const jefa = await sentar({ userId: "jefa", roleId: "admin", profile: { displayName: "Jefa" } });
  await irA(jefa, "Personas y roles");
  // Used twice, since the editor of the role has to be opened anew after it was saved.
  const abrirRol = async () => {
    await jefa.getByRole("button", { name: /^Roles/ }).click();
    await boton(jefa, "Editar el rol Cobros").click();
  };
  await abrirRol();
  await jefa.getByText("No abre nada sin «Ver cartera de clientes».").waitFor();
  await jefa.getByRole("switch", { name: "Ver cartera de clientes", exact: true }).click();
  // The warning goes as soon as the switch is on, before anything is saved.
  await jefa.getByText("No abre nada sin «Ver cartera de clientes».").waitFor({ state: "detached" });
  await boton(jefa, "Guardar rol").click();
  await responder(jefa, "Rol actualizado.", "Entendido");
  // Ruth's page hasn't been reloaded or touched since it showed what was missing; the new module
  // has to appear by itself.
  await boton(page.getByRole("navigation", { name: "Módulos" }), "Cartera").waitFor();

  await abrirRol();
  await jefa.getByRole("switch", { name: "Ver Pedidos", exact: true }).click();
  await boton(jefa, "Guardar rol").click();
  // The right to see orders isn't enough while the person doesn't receive them. The office asks
  // about that, and "Confirmar" switches it on for Ruth as well, as the next message says.
  await responder(jefa, /Ruth Paz todavía no recibe los pedidos/, "Confirmar");
  await responder(jefa, /quedó encendido/, "Entendido");
  await irA(page, "Pedidos");
  // An order in the list shows that the data has arrived, and not just the menu entry.
  await page
    .getByRole("button", { name: /Vergel/ })
    .first()
    .waitFor();
});

test("whoever only counts the products saves his count, and describes none", async () => {
  const page = await sentar({
    userId: "beto",
    roleId: "bodega",
    permissions: ["productos:ver", "inventario:ajustar_stock"],
  });
  await irA(page, "Productos");
  await boton(page, "Editar Pan de molde").click();
  // She may see the product but not describe it, so the name is locked while the stock below can
  // be filled in.
  expect(await page.getByLabel(/^Nombre/).isDisabled()).toBe(true);

  await page.getByLabel("Bodega principal").fill("188");
  await page.getByLabel(/^Motivo del ajuste/).fill("Conteo de la mañana");
  await boton(page, "Guardar producto").click();
  await responder(page, "Producto guardado.", "Entendido");
  // The number typed is the stock itself and not a difference: 188 counted means 188 stored,
  // whatever was there before.
  expect(await tienda.existencias("PAN-MOL")).toBe(188);
});

test("a warehouse hand receives what was bought, all that the paper names", async () => {
  // Saved by the administrator as not yet received, so the goods are still to come in.
  await tienda.llamar(tienda.admin, "operarComprasInventario", {
    accion: "GUARDAR_COMPRA",
    requestId: randomUUID(),
    facturaId: "FC-77",
    factura: {
      numeroFactura: "A-77",
      proveedor: "Molino del Tolima",
      total: 119_000,
      mercanciaRecibida: false,
      lineas: [{ sku: "CHO-CO", cantidad: 50, precioUnitario: 2_000 }],
    },
  });
  // Read after the purchase was saved, so that the 50 pieces compared at the end can come only
  // from receiving them.
  const antes = await tienda.existencias("CHO-CO");
  const page = await sentar({
    userId: "wilson",
    roleId: "bodega_2",
    permissions: ["compras:ver", "compras:recibir_mercancia"],
  });
  await irA(page, "Compras");
  await boton(page, "Ver factura A-77 de Molino del Tolima").click();
  await boton(page, "Recibir mercancía").waitFor();
  // Her rights cover seeing and receiving, so the button to correct the invoice must be missing.
  // The button waited for above shows that the invoice is already drawn.
  expect(await boton(page, "Corregir").count()).toBe(0);
  await boton(page, "Recibir mercancía").click();
  await responder(page, "¿Llegó todo lo de la factura A-77? Entra a Bodega principal.", "Confirmar");
  await responder(page, "La mercancía de la factura A-77 entró a la bodega.", "Entendido");
  // Once received, the invoice no longer offers the button, so the same goods can't be taken in
  // twice from here.
  await boton(page, "Recibir mercancía").waitFor({ state: "detached" });
  expect(await tienda.existencias("CHO-CO")).toBe(antes + 50);
});

test("whoever may see the visits sees everybody's", async () => {
  // The visit names nobody who is to make it, so it isn't hers and it is listed under "Por
  // asignar".
  const visita = { clienteCodigo: clienteId(0), clienteNombre: "Tienda El Vergel", tipo: "Mercaderista" };
  await server.host().store.commit(async (tx) => tx.create("clientes_visitas", randomUUID(), visita));
  const page = await sentar({ userId: "vera", roleId: "oficina_visitas", permissions: ["visitas:ver"] });
  await irA(page, "Visitas");
  await page.getByRole("button", { name: /^Por asignar/ }).click();
  await page.getByRole("cell", { name: "Tienda El Vergel" }).waitFor();
});

test("an assistant who plans a visit and a route finds only who can make them", async () => {
  // Adds somebody without a password: these people only have to turn up in the lists, or stay out
  // of them, and don't sign in.
  const persona = (userId: string, roleId: string, displayName: string, ...permissions: string[]) =>
    server.addPerson({ userId, roleId, permissions, profile: { displayName } });
  await persona("mera", "mercaderista", "Mera Gil", "visitas:ver");
  // Marta is in a marketing role but may not see visits, and Darío may see deliveries but not
  // register them. Neither may be offered below.
  await persona("marta", "mercadeo_2", "Marta Solo Comenta", "clientes:ver", "clientes:agregar_comentarios");
  await persona("dario", "entregador_2", "Darío Solo Mira", "entregas:ver");
  // A manifest needs an invoiced order to carry, and its invoice number finds the right checkbox
  // further down.
  const pedidoId = await tienda.facturar(clienteId(1), [["PAN-1K", 2]]);
  const { facturaNum } = await tienda.leer("pedidos", pedidoId);
  const page = await sentar({ userId: "asis", roleId: "asistente" });
  // Reads the options as they are at that moment without waiting, so the callers poll it until the
  // people have loaded.
  const quienes = (campo: RegExp) => page.getByLabel(campo).getByRole("option").allTextContents();

  await irA(page, "Visitas");
  await boton(page, "Programar visita").click();
  // The whole list is compared, so one person too many fails as well as one too few.
  await expect.poll(() => quienes(/^Mercaderista/)).toEqual(["Elige quién va", "Mera Gil"]);
  await page.getByLabel(/^Mercaderista/).selectOption("Mera Gil");
  await page.getByRole("combobox", { name: /liente/ }).fill("Rosa");
  await page.getByRole("option", { name: /Rosa/ }).click();
  await page.getByLabel(/^Motivo/).selectOption({ index: 1 });
  await boton(page, "Programar").click();
  await responder(page, /[Vv]isita/, "Entendido");

  await irA(page, "Entregas");
  await boton(page, "Nuevo manifiesto").click();
  await expect.poll(() => quienes(/^Entregador/)).toEqual(["Seleccionar…", "Carlos Ramírez"]);
  await page.getByLabel(/^Entregador/).selectOption("Carlos Ramírez");
  await page.getByLabel(/^Zona/).fill("Centro");
  await page.getByRole("checkbox", { name: new RegExp(String(facturaNum)) }).check();
  await boton(page, "Crear manifiesto").click();
  await responder(page, /Manifiesto MAN-\d+ creado/, "Entendido");
});

test("the office reads what a route brought back, and decides it as the driver's reason says", async () => {
  const { entregador } = tienda;
  await signInAgain(server.host().store, entregador);
  // Two orders of two clients, so that the notice has something to count and the list something to
  // shrink by.
  const pedidos = [
    await tienda.facturar(clienteId(2), [["PAN-1K", 2]]),
    await tienda.facturar(clienteId(3), [["PAN-1K", 2]]),
  ];
  const manifiestoId = await tienda.despachar(pedidos);
  // Puts the route under way directly in the store, where the driver would otherwise have started
  // it.
  await server.host().store.commit(async (tx) => {
    tx.update("manifiestos_entrega", manifiestoId, { estado: "EN_CURSO" });
  });
  const page = await sentar({ userId: "tina", roleId: "asistente" });
  for (const pedidoId of pedidos) await rechazar(pedidoId);
  // The route is finished only after both orders have been refused, so both come back for the
  // office to decide.
  await tienda.llamar(entregador, "finalizarManifiestoSeguro", { manifiestoId });

  await irA(page, "Notificaciones");
  // The notice itself gives the count, and a click on it opens the orders with the filter already
  // set.
  await page.getByRole("button", { name: /^Pedidos por revisar MAN-\d+: 2 pedidos por revisar\./ }).click();
  // Only those, which "Todos los estados" would hide among all others.
  expect(await page.getByLabel("Estado", { exact: true }).inputValue()).toBe("POR REVISAR");
  await page.getByRole("row", { name: /Granero La Esquina/ }).waitFor();
  // The buttons that must be left after each decision: two orders, then one, then none.
  for (const quedan of [1, 0]) {
    await page
      .getByRole("button", { name: /^Cambiar estado de/ })
      .first()
      .click();
    const dialogo = page.getByRole("dialog", { name: "Cambiar estado" });
    // The driver's reason must already stand in the comment without anybody typing it. It is
    // polled because the field may be filled a moment after the dialog opens.
    await expect.poll(() => dialogo.getByLabel(/^Comentario/).inputValue()).toBe("Pedido Duplicado");
    await boton(dialogo, "Cambiar estado").click();
    await responder(page, /"RECHAZADO" a "ANULADO"/, "Entendido");
    await expect.poll(() => page.getByRole("button", { name: /^Cambiar estado de/ }).count()).toBe(quedan);
  }
  await irA(page, "Notificaciones");
  // With both orders decided, the notice has to go by itself; nobody has marked it as read.
  await page.getByText("Estás al día").waitFor();
});

test("whoever keeps the people of the company finds no button for those who may do more than he", async () => {
  // Called for what it creates, a role named "Archivo" without any rights and a person in it. The
  // page that it opens isn't used.
  await sentar({ userId: "mona", roleId: "oficina_nada", rol: { nombre: "Archivo" }, permissions: [] });
  const page = await sentar({
    userId: "gil",
    roleId: "oficina_gente",
    permissions: ["usuarios:crear", "usuarios:editar", "usuarios:resetear_password"],
  });
  await irA(page, "Personas y roles");
  // Mona can do less than he, so he gets a button for her. Waiting for it also makes sure that the
  // list is drawn before the missing button is counted.
  await boton(page, "Editar a mona").waitFor();
  expect(await boton(page, "Editar a Sara Pinto").count()).toBe(0);
  await page
    .getByRole("row", { name: /Sara Pinto/ })
    .getByText("Puede hacer más que tú")
    .waitFor();
  // A role without rights gives nothing that he lacks himself, so he may hand it out.
  await crearPersona(page, "Eva Luna", "Archivo", CLAVE);
});

test("a supervisor of the counter reviews a close from her bell", async () => {
  const supervisora = await atender(browser, tienda, tienda.supervisora);
  const cajera = await atender(browser, tienda, tienda.cajera);
  // Two notes of 50.000 make a base of 100.000. Nothing is sold, so the 90.000 counted below are
  // 10.000 short, and the close has to wait for a supervisor.
  await abrirCaja(cajera, { "$ 50.000,00": 2 });
  await abrirOperacion(cajera, "Arqueo y cierre");
  await cajera.getByLabel("Efectivo contado").fill("90.000");
  await cajera.getByLabel("Observación del arqueo").fill("Falta un billete");
  await boton(cajera, "Confirmar cierre").click();
  await leer(cajera, "Conteo registrado. El turno espera la revisión de otro supervisor.");

  // She has something else of the tills open.
  await boton(supervisora, "Configurar cajas").click();
  await supervisora.getByRole("button", { name: "Ofertas", exact: true }).click();
  await supervisora.getByRole("button", { name: /^Ver avisos/ }).click();
  // The notice must lead out of the settings to the close that it speaks of, although another of
  // their sections is open.
  await supervisora.getByRole("button", { name: /^Cierre de caja por revisar/ }).click();
  await boton(supervisora, "Volver a la caja").waitFor();
  await boton(supervisora, "Revisar cierre").click();
  await supervisora.getByLabel("Motivo de la revisión").fill("Se descuenta de la base");
  await boton(supervisora, "Aprobar cierre").click();
  await leer(supervisora, "Cierre aprobado y caja cerrada.");
  await boton(supervisora, "Volver a la caja").click();
});

test("the shift of a cashier who has left is closed from its notice, at the counter and from the office", async () => {
  // Takes a page on which the notice can be seen, at the counter or in the office. The 50.000 are
  // exactly the one note with which the shift began, so there is no difference and the till closes
  // without a review.
  const cerrar = async (page: Page) => {
    await page.getByRole("button", { name: /^Turno sin cajero/ }).click();
    await abrirOperacion(page, "Arqueo y cierre");
    await page.getByLabel("Efectivo contado").fill("50.000");
    await boton(page, "Confirmar cierre").click();
    await leer(page, /cerrada/);
  };
  // Takes away only the access to the till. The person's shift stays open, and that is what the
  // notice reports.
  const seVa = (userId: string) =>
    server.host().store.commit(async (tx) => tx.update("usuarios", userId, { accesoPos: { activo: false } }));

  const supervisora = await atender(browser, tienda, tienda.supervisora);
  await boton(supervisora, "Configurar cajas").click();
  await supervisora.getByRole("button", { name: "Ofertas", exact: true }).click();
  // The shift is opened first and the cashier's access ends afterwards; in the other order there
  // would be no shift left behind.
  await abrirCaja(await atender(browser, tienda, tienda.otroCajero), { "$ 50.000,00": 1 });
  await seVa(tienda.otroCajero.userId);
  await supervisora.getByRole("button", { name: /^Ver avisos: 1/ }).click();
  await cerrar(supervisora);

  // The second round does the same from the office, with another cashier and an administrator who
  // isn't at a till.
  const oficina = await sentar({ userId: "lucia", roleId: "administrador" });
  await abrirCaja(await atender(browser, tienda, tienda.cajera), { "$ 50.000,00": 1 });
  await seVa(tienda.cajera.userId);
  await irA(oficina, "Notificaciones");
  await cerrar(oficina);
});

test("a supervisor's new profile gives discounts up to her own", async () => {
  const page = await atender(browser, tienda, tienda.supervisora);
  await boton(page, "Configurar cajas").click();
  await page.getByRole("button", { name: "Perfiles", exact: true }).click();
  await boton(page, "Nuevo perfil").click();
  await page.getByLabel("Nombre del perfil").fill("Cajera de confianza");
  await page
    .getByRole("group", { name: "Acciones permitidas" })
    .getByText("Aplicar descuentos en el POS")
    .click();
  // Nobody types a percentage: when the action is ticked, the field must already hold 15, and the
  // profile is saved with that.
  expect(await page.getByLabel("Descuento máximo %").inputValue()).toBe("15");
  await boton(page, "Guardar acceso").click();
  await leer(page, "Perfil POS guardado.");
  await boton(page, "Volver a la caja").click();
});

test("a supervisor whose role was changed by mistake is back at her till as soon as it is set right", async () => {
  const page = await atender(browser, tienda, tienda.supervisora);
  const enCaja = page.getByRole("heading", { name: "Punto de venta" });
  await enCaja.waitFor();
  // Kept before the change, so that exactly the same rights can be put back at the end.
  const { permissions } = (await server.host().store.get("roles", tienda.supervisora.roleId)) ?? {};
  await cambiarRol(tienda.supervisora.roleId, ["clientes:ver"]);
  // Her page has left the till and shows the one module that the mistaken role allows.
  await irA(page, "Clientes");
  await enCaja.waitFor({ state: "detached" });
  // The value read from the store has no known type, hence the check. An empty list would not
  // bring her till back, and the wait below would fail.
  await cambiarRol(tienda.supervisora.roleId, Array.isArray(permissions) ? permissions.map(String) : []);
  await enCaja.waitFor();
  // The button for the settings shows that she is back with her supervisor's rights, and not
  // merely at a till.
  await boton(page, "Configurar cajas").waitFor();
});
