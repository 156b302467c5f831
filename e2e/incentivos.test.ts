/*
 * Follows two goals, one on deliveries for everybody and one on units of coffee for a single
 * seller, as orders are invoiced, delivered and returned. One long test keeps the seller's phone
 * open, works a route on the delivery person's phone and ends in the office, comparing the three
 * views. The figures build on each other, so a step added in between changes the later ones.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { diaEnBogota, sumarDias } from "#domain/tiempo";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa, PRODUCTOS } from "./entregas/empresa";
import { entregar, iniciarRuta, tomarTelefono } from "./entregas/telefono";
import { entrar, ponerClave } from "./ingresar";
import { boton, irA, responder } from "./pantalla";

/** What somebody can win, and how far he is: on his phone, and in the office that pays him. */

const CLAVE = "lo que se gana";
const CAFE = PRODUCTOS["CAF-250"];
/**
 * The day in Bogotá and not that of the machine, because the goals end on a date counted from it.
 */
const hoy = diaEnBogota(Date.now());

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const empresa = await fundarEmpresa(server);
const vendedora = await server.addPerson({
  userId: "vera",
  roleId: "vendedor",
  permissions: ["pedidos:ver", "clientes:ver", "incentivos:ver_progreso"],
  profile: { displayName: "Vera Cruz" },
});
const jefa = await server.addPerson({
  userId: "jefa",
  roleId: "administrador",
  permissions: ["admin:full_access"],
});
// Passwords can be set only once both people exist, and the sign-ins below use them.
await ponerClave(server, CLAVE, vendedora, jefa);
await ofrecer();

/**
 * Writes both goals straight into the settings, replacing the whole list. They start in 2020 and
 * end three days from today, so they are running whenever the test is.
 */
async function ofrecer(): Promise<void> {
  const dias = { startDate: "2020-01-01", endDate: sumarDias(hoy, 3) };
  const bono = { ...dias, rewardType: "MONEY", bonusAmount: 120_000 };
  const targets = [{ sku: "CAF-250", name: "Café", units: 10 }];
  const items = [
    {
      ...bono,
      id: "e",
      title: "Entregas",
      metricType: "DELIVERIES_COMPLETED",
      assignedUserId: "ALL",
      targetValue: 8,
    },
    {
      ...bono,
      id: "c",
      title: "Reto café",
      metricType: "STRATEGY",
      assignedUserId: "vera",
      strategy: { ...dias, userId: "vera", targets },
    },
  ];
  await server.host().store.commit(async (tx) => tx.set("configuracion", "incentivosLista", { items }));
}

const deVera = { vendedorId: "vera" };

const dice = (page: Page, texto: string | RegExp) => page.getByText(texto).first().waitFor();

test("seller, delivery person and office read the same progress, and what is older than a goal takes nothing off it", async () => {
  const vieja = await empresa.facturar(clienteId(0), [["CAF-250", 5]], deVera);
  await empresa.entregar(vieja);
  // Dated back after its delivery to before the goals start. If it still counted, the seller would
  // read 11 units and 2 deliveries instead of 6 and 1.
  await server.host().store.commit(async (tx) => tx.merge("pedidos", vieja, { fecha: "2019-12-20" }));
  await empresa.entregar(await empresa.facturar(clienteId(0), [["CAF-250", 6]], deVera));

  // Inside this test `vendedora` is her open page, and hides the person of the same name above.
  const vendedora = await entrar(
    browser,
    server,
    "Vendedor",
    { usuario: "vera", clave: CLAVE },
    { width: 375 },
  );
  await vendedora.getByRole("button", { name: "Incentivos" }).first().click();
  await dice(vendedora, "6 uds de 10 uds · 60 %");
  // 1 of 8 is 12,5 %, shown without its fraction.
  await dice(vendedora, "Llevas 1 de 8 · 12 %");

  // Returns two of the units from the order that is older than the goal.
  const items = [
    { sku: "CAF-250", clase: "devolucion", precio: CAFE.precio, unidades: 2, subtotal: -2 * CAFE.precio },
  ];
  const { pedidoId } = await empresa.llamar(empresa.admin, "crearPedidoSeguro", {
    pedido: { ...deVera, clienteId: clienteId(0), items, total: -2 * CAFE.precio, pedidoOrigenId: vieja },
    opciones: { requestId: crypto.randomUUID() },
  });
  await empresa.entregar(String(pedidoId));
  // The return counts as a delivery of its own. Waiting for it first shows that the page has
  // caught up, so the unchanged units on the next line are not just an old reading.
  await dice(vendedora, "Llevas 2 de 8 · 25 %");
  // Still 6, and not 4: the returned units never counted towards this goal, so they can't be taken
  // off it.
  await dice(vendedora, "6 uds de 10 uds · 60 %");

  const pedidos = [
    await empresa.facturar(clienteId(1), [["ARZ-500", 1]], deVera),
    await empresa.facturar(clienteId(2), [["ARZ-500", 1]], deVera),
  ];
  await empresa.despachar(pedidos);
  const { page, cerrar } = await tomarTelefono(browser, empresa);
  await boton(page, "Incentivos").click();
  // The deliveries made so far count for the seller and not for this delivery person.
  await dice(page, "Llevas 0 de 8 · 0 %");
  await boton(page, "Inicio").click();
  await iniciarRuta(page);
  for (const tienda of ["Doña Rosa", "La Esquina"])
    await entregar(page, tienda, { efectivo: PRODUCTOS["ARZ-500"].precio }, "COBRAR");
  await boton(page, "Cerrar jornada").click();
  await responder(page, "¿Finalizar la jornada?", "Confirmar");
  await responder(page, "Jornada finalizada.", "Entendido");
  await boton(page, "Incentivos").click();
  // Both deliveries of his route.
  await dice(page, "Llevas 2 de 8 · 25 %");
  await cerrar();
  // The same two deliveries count for the seller as well: 2 + 2 = 4. Her page shows it without a
  // reload.
  await dice(vendedora, "Llevas 4 de 8 · 50 %");

  const oficina = await entrar(browser, server, "Administrativo", { usuario: "jefa", clave: CLAVE });
  await irA(oficina, "Ajustes");
  await oficina
    .getByRole("button", { name: /^Incentivos/ })
    .last()
    .click();
  await boton(oficina, "Avance de Entregas").click();
  const avances = oficina.getByRole("dialog").getByRole("listitem");
  // `allInnerTexts` does not wait, so without this it could read an empty list.
  await avances.first().waitFor();
  // Only the first line of each entry is compared. The list must hold these two people and nobody
  // else, the one further ahead first.
  expect((await avances.allInnerTexts()).map((texto) => texto.split("\n")[0])).toEqual([
    "Vera Cruz lleva 4 de 8 · 50 %",
    "Carlos Ramírez lleva 2 de 8 · 25 %",
  ]);
  await boton(oficina, "Cerrar").click();
  await boton(oficina, "Avance de Reto café").click();
  // The office reads the same 60 % of coffee that the seller saw on her phone.
  await dice(oficina, "Vera Cruz va en el 60 %");
});
