/*
 * Checks that an indicator reads the same wherever and by whomever it is looked at. Before the
 * tests, a server gets an administrator, three employees and a made-up month of work, and its
 * summaries are published. TARJETAS holds one card for each indicator or chart in each period, and
 * a card's place in it is also its order, its id and its title. By that title leer brings the
 * cards of any screen back into the same order, so comparar can set two readings side by side. The
 * second test moves the browser's clock while it is offline.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import type { WriteFields } from "#domain/documents";
import { sumarMeses } from "#domain/kpi/calendario/periodos";
import { CHART_METRIC_CATALOG } from "#domain/kpi/constructores/graficosOfrecidos";
import { KPI_METRIC_CATALOG } from "#domain/kpi/constructores/indicadoresOfrecidos";
import { DIA_MS, diaEnBogota, diasEntre, sumarDias } from "#domain/tiempo";
import {
  clienteAlAzar,
  HOY,
  incentivoAlAzar,
  pedidoAlAzar,
  productoAlAzar,
  vendedorAlAzar,
  visitaAlAzar,
  zonaAlAzar,
} from "../server/testing/empresaAlAzar";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { type Credenciales, crearAdministrador, ingresar, ponerClave } from "./ingresar";
import { irA } from "./pantalla";

/** A question has one answer: every indicator that can be set shows the same on every screen, or that it isn't known. */

const CLAVE = "las mismas cifras";
/**
 * leer answers in small letters, so this is lowered too wherever it is compared.
 */
const SIN_ACCESO = "Tu usuario no tiene acceso a los datos de este indicador.";

/**
 * Taken once, in Bogotá's calendar, so that the orders, the cycle and the browsers agree on which
 * day it is.
 */
const hoy = diaEnBogota(Date.now());
/** A cycle from the 26th to the 25th has begun in this month, or in the one before. */
const mesDelCiclo = sumarMeses(hoy.slice(0, 7), hoy.slice(8) < "26" ? -1 : 0);
/**
 * The last period is a cycle that contains today. On 10 May the month before is taken, giving 26
 * April to 25 May; on 26 May it is 26 May to 25 June.
 */
const PERIODOS = [
  { period: "MONTH" },
  { period: "LAST_MONTH" },
  {
    period: "CUSTOM",
    customStartDate: `${mesDelCiclo}-26`,
    customEndDate: `${sumarMeses(mesDelCiclo, 1)}-25`,
  },
];
/**
 * The three periods of an indicator stand next to each other, so cards 0, 1 and 2 are the first
 * indicator for this month, last month and the cycle. The charts follow after all the indicators.
 */
const TARJETAS = [
  ...KPI_METRIC_CATALOG.map(({ clave, tipo }) => ({ fieldKey: clave, type: tipo })),
  ...CHART_METRIC_CATALOG.map(({ clave }) => ({ fieldKey: clave, isChart: true, chartType: "BAR" })),
].flatMap((tarjeta) => PERIODOS.map((periodo) => ({ ...tarjeta, ...periodo })));

const PAGO = {
  baseSalary: 1_500_000,
  salesQuota: 4_000_000,
  ordersQuota: 40,
  commissionTiers: [{ minPercentage: 50, rate: 0.02 }],
};

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
/**
 * Has to come before the others are hired: crearAdministrador throws if the company has people
 * already.
 */
const administrador = await crearAdministrador(server);
await contratar("vera", "vendedor", ["pedidos:ver", "clientes:ver", "ventas:ver", "ventas:ver_detalle"]);
await contratar("iris", "analista", ["dashboard:ver", "kpi:ver_global", "reportes:ver"]);
// She sees all orders through her profile and not through a permission.
await contratar("rosa", "recepcion", ["dashboard:ver"], { puede_ver_todos_pedidos: true });
await vender();
// Published only now, so that the summaries are made from the work just stored.
await server.host().summaries.publisher.publish();

async function contratar(
  userId: string,
  roleId: string,
  permissions: readonly string[],
  profile: WriteFields = {},
): Promise<void> {
  // The person is added first, since the argument is evaluated before ponerClave is called.
  await ponerClave(server, CLAVE, await server.addPerson({ userId, roleId, permissions, profile }));
}

/** A month of work until today, with returns, part deliveries and incentives, and a card for every indicator. */
async function vender(): Promise<void> {
  const { store } = server.host();
  // A fixed seed makes each run draw the same company. The makers share this one source, so
  // another count or order below changes everything drawn after it.
  const azar = azarCon(7);
  // The days from the generator's today to the real one. With a difference of 10, an order of the
  // 1st moves to the 11th, and the distances between the records stay as they were.
  const salto = diasEntre(HOY, hoy);
  const hastaHoy = (data: WriteFields) =>
    typeof data.fecha === "string" ? { ...data, fecha: sumarDias(data.fecha, salto) } : data;
  const muchos = (crear: typeof pedidoAlAzar, cuantos: number) =>
    Array.from({ length: cuantos }, (_, numero) => crear(azar, numero));
  const registros = [
    ...muchos(clienteAlAzar, 7),
    ...muchos(vendedorAlAzar, 3),
    ...muchos(productoAlAzar, 4),
    ...muchos(zonaAlAzar, 2),
    ...muchos(pedidoAlAzar, 300),
    ...muchos(visitaAlAzar, 60),
  ];
  // The incentive goes in without its start and end. They would stay in the generator's calendar,
  // since hastaHoy moves nothing but fecha.
  const { startDate: _desde, endDate: _hasta, ...incentivo } = incentivoAlAzar(azar, 0);
  const viejas = await store.query({ collection: "sys_kpi_definitions" });
  await store.commit(async (tx) => {
    // A maker may give a record without data; such a record isn't stored.
    for (const [collection, id, data] of registros) if (data) tx.set(collection, id, hastaHoy(data));
    tx.set("configuracion", "incentivosLista", { items: [{ ...incentivo }] });
    tx.set("configuracion", "remuneracionRules", { rules: [{ roleId: "vendedor", ...PAGO }] });
    const comentario = { clienteCodigo: "C1", usuario: "jefe", comentario: "Paga los lunes" };
    tx.set("clientes_comentarios", "c", { ...comentario, fecha: `${hoy}T15:00:00.000Z` });
    // The definitions that the server came with make way, so that those of TARJETAS are the only
    // ones.
    for (const { id } of viejas) tx.delete("sys_kpi_definitions", id);
    // The place goes into title, order and id alike: card 12 is k12 and is called "Tarjeta 12".
    // leer relies on the title.
    TARJETAS.forEach((tarjeta, order) => {
      const visible = { active: true, showInInicio: true, showInVentasView: true };
      const data: WriteFields = { ...tarjeta, ...visible, label: `Tarjeta ${order}`, order };
      tx.set("sys_kpi_definitions", `k${order}`, data);
    });
  });
}

/**
 * The width makes it an office or a phone. The time zone is fixed, so that the browser's day is
 * Bogotá's wherever the test runs.
 */
async function entrar(
  oficio: string,
  credenciales: Credenciales,
  width: number,
  conReloj = false,
): Promise<Page> {
  const context = await browser.newContext({
    viewport: { width, height: 900 },
    locale: "es-CO",
    timezoneId: "America/Bogota",
    reducedMotion: "reduce",
  });
  // Installed before the page exists, so that its scripts meet the simulated clock from the start.
  // Without it the test could not move the time forward.
  if (conReloj) await context.clock.install();
  const page = await context.newPage();
  await page.goto(server.url);
  await ingresar(page, oficio, credenciales);
  return page;
}

/** What each card says, by its place in `TARJETAS`. Of a chart its bars: some know more details than others. */
async function leer(page: Page): Promise<string[]> {
  const propias = page
    .getByRole("article")
    .filter({ has: page.getByRole("heading", { name: /^Tarjeta \d/ }) });
  // First all cards must be there, and only then may the next line count those still loading: on a
  // screen that hasn't drawn any card, that count is 0 as well.
  await expect.poll(() => propias.count(), { timeout: 60_000 }).toBe(TARJETAS.length);
  await expect.poll(() => page.locator(".kpi-card-loading").count(), { timeout: 60_000 }).toBe(0);
  // All cards are read in a single call inside the page, so that no update comes in between.
  const dichas = await propias.evaluateAll((tarjetas) =>
    tarjetas.map((tarjeta) => {
      const titulo = tarjeta.querySelector("h3")?.textContent ?? "";
      const barras = [...tarjeta.querySelectorAll("title")].map(({ textContent }) => textContent ?? "");
      // Only titles with a value after a colon count as bars, sorted so that the order of drawing
      // doesn't matter. A card without any is compared by its whole text.
      const conValor = barras.filter((barra) => barra.includes(": ")).sort();
      return [titulo, conValor.length > 0 ? conValor.join(" | ") : (tarjeta.textContent ?? "")] as const;
    }),
  );
  const porTitulo = new Map(dichas);
  // Screens may arrange their cards differently, so the order comes from TARJETAS. The mark " ·
  // Estándar", runs of white space and capitals are evened out, as they may differ without the
  // figure being another. A card that isn't found becomes an empty text.
  return TARJETAS.map((_, lugar) =>
    (porTitulo.get(`Tarjeta ${lugar}`) ?? "")
      .replaceAll(" · Estándar", "")
      .replace(/\s+/g, " ")
      .toLowerCase(),
  );
}

/**
 * Puts indicator and period before each text, so that a failed comparison names the card.
 */
const nombrar = (textos: readonly string[]) =>
  textos.map((texto, lugar) => [TARJETAS[lugar]?.fieldKey, TARJETAS[lugar]?.period, texto].join(" "));

/** All that somebody may know is the same; answers how much isn't for him. */
function comparar(suyas: readonly string[], deOficina: readonly string[]): number {
  const vedada = (texto: string) => texto.includes(SIN_ACCESO.toLowerCase());
  // A refused card takes over the office's text and so can't fail; every other card must match
  // exactly. The refused ones are counted in the answer instead: 3 of 60 would give 0.05.
  const sinVedadas = suyas.map((texto, lugar) => (vedada(texto) ? (deOficina[lugar] ?? "") : texto));
  expect(nombrar(sinVedadas)).toEqual(nombrar(deOficina));
  return suyas.filter(vedada).length / suyas.length;
}

test("every indicator says the same at home, among the indicators, and on a seller's phone", {
  timeout: 300_000,
}, async () => {
  const oficina = await entrar("Administrativo", administrador, 1280);
  const enInicio = await leer(oficina);
  // The administrator's home is the measure for all the others, so a failure to load there must
  // not pass as a figure.
  expect(enInicio.filter((texto) => texto.includes("no fue posible"))).toEqual([]);
  await irA(oficina, "Indicadores");
  // Waits for the other screen, so that leer doesn't read the home cards a second time.
  await oficina.getByRole("button", { name: "Editar vista seleccionada" }).waitFor();
  expect(comparar(await leer(oficina), enInicio)).toBe(0);

  const telefono = await entrar("Vendedor", { usuario: "vera", clave: CLAVE }, 375);
  await telefono.getByRole("button", { name: "Indicadores" }).first().click();
  await telefono.getByRole("button", { name: "Ventas", exact: true }).click();
  // She reads no audits.
  expect(comparar(await leer(telefono), enInicio)).toBeLessThan(0.05);

  // He may see figures, but no orders.
  const analista = await entrar("Administrativo", { usuario: "iris", clave: CLAVE }, 1280);
  // The limit keeps the comparison from passing merely because nearly everything is refused.
  expect(comparar(await leer(analista), enInicio)).toBeLessThan(0.5);

  // The company's goals are for her, too, but neither what its people earn nor what they write about clients.
  const recepcion = await entrar("Administrativo", { usuario: "rosa", clave: CLAVE }, 1280);
  const leidas = await leer(recepcion);
  expect(comparar(leidas, enInicio)).toBeLessThan(0.1);
  // The first of the three cards for this indicator. If it were missing, the place would be -1 and
  // the expectation below would fail.
  const sueldo = TARJETAS.findIndex(({ fieldKey }) => fieldKey === "ven_sueldo_actual");
  expect(leidas[sueldo]).toContain(SIN_ACCESO.toLowerCase());
});

test("without a network a new day isn't 0, and last month's sales aren't this month's", async () => {
  const page = await entrar("Administrativo", administrador, 1280, true);
  // Waits until every card has loaded, so that there are figures to keep when the network goes.
  await leer(page);
  const dice = (titulo: string) =>
    page.getByRole("article").filter({ has: page.getByRole("heading", { name: titulo, exact: true }) });
  await dice("Ventas Hoy").getByText("En Tiempo Real").waitFor();
  // The text while connected, to which the card must return at the end.
  const deVerdad = await dice("Tarjeta 0").innerText();
  await page.context().setOffline(true);
  await page.clock.fastForward("24:00:00");
  await dice("Ventas Hoy").getByText("Sin conexión").waitFor();
  // A day later the card for this month still shows its figure, but says from which day it is.
  await dice("Tarjeta 0")
    .getByText(/ · del \d+/)
    .waitFor();
  // Longer than any month, so the browser is certainly in another one. The kept figure no longer
  // answers for "this month" and must not be shown as if it did.
  await page.clock.fastForward(32 * DIA_MS);
  await dice("Ventas Mes").getByText("Sin conexión").waitFor();
  await dice("Tarjeta 0").getByText("No fue posible cargar").waitFor();
  await page.context().setOffline(false);
  // The server knows that no month has gone by.
  await expect.poll(() => dice("Tarjeta 0").innerText()).toBe(deVerdad);
});
