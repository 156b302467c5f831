/*
 * Plays an accountant, a seller and an office assistant in separate browser pages against one test
 * server, and checks that what one of them does shows up for another. The server, the browser, the
 * company, its people and a delivered credit invoice are made once, before the tests, and shared
 * by all three. The first test rejects the money reported for that invoice, the second records a
 * payment on it, the third makes an invoice due today. The third also deactivates the seller, who
 * signs in during the first two, so the order has to stay.
 */
import { randomUUID } from "node:crypto";
import { test } from "vitest";
import { diaEnBogota, diaEscrito } from "#domain/tiempo";
import { recordarCobros } from "../server/jobs/recordarCobros";
import { forThisFile } from "../server/testing/forThisFile";
import type { Person } from "../server/testing/testCompany";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import { entrar as entrarCon, ponerClave } from "./ingresar";
import { boton, responder } from "./pantalla";

/** What an accountant writes to a seller reaches him, and what he answers reaches her. */

const CLAVE = "libros al dia";
/** Has credit, 30 days of it. */
const CLIENTE = clienteId(4);

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const empresa = await fundarEmpresa(server);
const cobranza = ["ver_cartera", "registrar_cobros", "gestionar_cobranza"];
const nubia = await server.addPerson({
  userId: "nubia",
  roleId: "contabilidad",
  profile: { displayName: "Nubia Peñaloza" },
  permissions: cobranza.map((permiso) => `contabilidad:${permiso}`),
});
const vera = await server.addPerson({
  userId: "vera",
  roleId: "vendedor",
  profile: { displayName: "Vera Cruz" },
  permissions: ["pedidos:ver", "pedidos:crear", "clientes:ver"],
});
const ines = await server.addPerson({
  userId: "ines",
  roleId: "asistente",
  profile: { displayName: "Inés Mora" },
  permissions: ["crm:ver", "crm:actividades_finalizar", "clientes:ver"],
});
// Before she gets a password: that ends her session.
await reportarDinero(vera);
await ponerClave(server, CLAVE, nubia, vera, ines);

/**
 * CLAVE is filled in for whoever signs in here, so that person must have been passed to ponerClave
 * above. Without a width the choice is left to entrarCon.
 */
const entrar = (tarjeta: string, usuario: string, width?: number) =>
  entrarCon(browser, server, tarjeta, { usuario, clave: CLAVE }, { width, height: 800 });

/** A delivered invoice on credit, for which the seller says that he has received money. */
async function reportarDinero(vera: Person): Promise<void> {
  const pedidoId = await empresa.facturar(CLIENTE, [["ARZ-500", 2]], { creditoUsar: true });
  // The invoice is made and delivered before the seller reports money for it; each step is awaited
  // because the next one needs its pedidoId.
  await empresa.entregar(pedidoId);
  await empresa.llamar(vera, "reportarCobroCliente", {
    pedidoId,
    clienteId: CLIENTE,
    importe: 40_000,
    metodo: "EFECTIVO",
    banco: "",
    observacion: "",
    requestId: randomUUID(),
  });
}

test("money that was rejected and a call to make reach the seller's phone, and his answer the accountant", async () => {
  const nubia = await entrar("Cartera", "nubia");
  // The search is confined to the navigation, so a button of the same name elsewhere on the page
  // is not pressed instead.
  const seccion = (name: string) =>
    nubia.getByRole("navigation", { name: "Secciones de cartera" }).getByRole("button", { name }).click();
  // The report waiting here is the one that reportarDinero left during the setup. The reason typed
  // next is the text that the seller's phone has to show further down.
  await boton(nubia, "Rechazar").click();
  await nubia.getByLabel("Motivo *").fill("No llegó a la caja");
  await boton(nubia, "Confirmar rechazo").click();
  await responder(nubia, /Reporte rechazado/, "Entendido");

  await seccion("Clientes");
  await nubia.getByRole("row", { name: "Seleccionar Autoservicio La 37" }).click();
  await seccion("Cobranza");
  await boton(nubia, "Nueva gestión").click();
  // She came in for the receivables alone, and finds everybody all the same.
  await nubia.getByLabel(/^Responsable/).selectOption("Vera Cruz");
  await nubia.getByLabel(/^Detalle/).fill("Pregúntale cuándo paga");
  await boton(nubia, "Guardar gestión").click();
  await responder(nubia, /Gestión guardada/, "Entendido");

  const telefono = await entrar("Vendedor", "vera", 375);
  // Two unread: the rejected money and the call that was just assigned to her.
  await boton(telefono, "Ver avisos: 2 sin leer").click();
  await telefono.getByText(/Autoservicio La 37, factura FV-\d+: No llegó a la caja/).waitFor();
  await telefono.getByRole("button", { name: /^Nueva actividad/ }).click();
  await telefono.getByText("Pregúntale cuándo paga").waitFor();
  // The activity's own button carries more text after the colon; the plain "Terminar" pressed
  // after the result is filled in is the one that finishes it.
  await boton(telefono, /^Terminar: /).click();
  await telefono.getByLabel(/^Resultado/).fill("Paga el lunes");
  await boton(telefono, "Terminar").click();
  await telefono.getByText("No tienes actividades pendientes.").waitFor();
  // One is left. The text of the rejection was on the screen before, so being listed does not
  // count as being read; it has to be opened, as happens below.
  await boton(telefono, "Ver avisos: 1 sin leer").waitFor();

  // Cobranza is still the open section from before, so she goes to another one and comes back
  // before the answer is looked for.
  await seccion("Resumen");
  await seccion("Cobranza");
  await nubia.getByText("Resultado en CRM: Paga el lunes").waitFor();

  // One touch leads to the invoice, and to what its client owes.
  await boton(telefono, /^Notificaciones/).click();
  await telefono.getByRole("button", { name: /^Dinero reportado sin confirmar/ }).click();
  await boton(telefono, /^Ver saldo pendiente de/).waitFor();
  await boton(telefono, "Ver avisos").waitFor();
});

test("a promise is done once its invoice is paid, for her and in the seller's calendar", async () => {
  const nubia = await entrar("Cartera", "nubia");
  const seccion = (name: string) =>
    nubia.getByRole("navigation", { name: "Secciones de cartera" }).getByRole("button", { name }).click();
  await seccion("Clientes");
  await nubia.getByRole("row", { name: "Seleccionar Autoservicio La 37" }).click();
  await seccion("Cobranza");
  await boton(nubia, "Nueva gestión").click();
  await nubia.getByLabel("Tipo").selectOption("PROMESA");
  await nubia.getByLabel(/^Responsable/).selectOption("Vera Cruz");
  // The payment recorded below is the same 50000, so a single payment covers the whole promise.
  await nubia.getByLabel(/^Importe prometido/).fill("50000");
  const factura = nubia.getByLabel("Factura", { exact: true });
  // The invoice number is not known beforehand, so the option is found by its prefix and chosen by
  // its own text. Playwright refuses innerText when two elements match, so the list must offer a
  // single FV- invoice here.
  await factura.selectOption((await factura.getByRole("option", { name: /^FV-/ }).innerText()).trim());
  await nubia.getByLabel(/^Detalle/).fill("Paga la mitad el viernes");
  await boton(nubia, "Guardar gestión").click();
  await responder(nubia, /Gestión guardada/, "Entendido");

  // The phone is opened before the payment and is never reloaded. That the activity disappears
  // from it later shows that the change arrives by itself.
  const telefono = await entrar("Vendedor", "vera", 375);
  await boton(telefono, /^Ver avisos/).click();
  await boton(telefono, "Mi actividad").click();
  await telefono.getByText("Paga la mitad el viernes").waitFor();

  await seccion("Facturas");
  await boton(nubia, "Registrar abono").click();
  // The button that opens the form and the one that sends it have the same name; looking inside
  // the form picks the second.
  const abono = nubia.getByRole("form", { name: "Registrar abono" });
  await abono.getByLabel("Importe").fill("50000");
  await abono.getByRole("button", { name: "Registrar abono" }).click();
  await responder(nubia, /Abono registrado/, "Entendido");
  await telefono.getByText("No tienes actividades pendientes.").waitFor();
  await seccion("Cobranza");
  await nubia.getByRole("row", { name: /PROMESA.*RESUELTO/ }).waitFor();
});

test("a reminder for somebody who left leads the office to his calendar", async () => {
  const { store } = server.host();
  // The day is taken once and used for both the due date and the expected text, so the two agree
  // even if midnight passes during the test.
  const hoy = diaEnBogota(Date.now());
  const [factura] = await store.query({ collection: "cartera_facturas" });
  await store.commit(async (tx) => {
    tx.update("usuarios", "vera", { activo: false });
    tx.update("cartera_facturas", factura?.id ?? "", { vencimiento: hoy });
    // Zero days from a due date of today, at an hour that has come whenever the test runs: the
    // reminder is due at once. The person named as responsible is the one deactivated two lines
    // above.
    const recordatorios = { activa: true, dias: [0], responsable: "vera", hora: "00:00", version: 1 };
    tx.set("cartera_config", "automatizacion", recordatorios);
  });
  const ines = await entrar("Administrativo", "ines");
  // Called directly instead of waiting for a schedule, and after Inés has signed in, so the
  // reminder has to reach a page that is already open.
  await recordarCobros(store, Date.now());
  await ines
    .getByRole("button", { name: /^Notificaciones/ })
    .first()
    .click();
  await ines.getByText("Cobrar a Autoservicio La 37. Es de Vera Cruz, que ya no está.").click();
  await ines.getByText(`vence el ${diaEscrito(hoy)}.`).waitFor();
  // Her own is one touch away.
  await boton(ines, "Mi actividad").click();
  await ines.getByText("No tienes actividades pendientes.").waitFor();
});
