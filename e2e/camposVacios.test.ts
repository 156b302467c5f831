/*
 * Opens the office forms one after another in a real browser, empties their amounts one at a time
 * and checks that submitting is refused and that the stored documents stay as they were. A table
 * pairs a form's name with the collection and document it edits and with a function that navigates
 * to it, and a single test runs over its rows. Server, seeded documents, browser and page are made
 * once while the module loads, and the rows share them. A row must therefore close its form before
 * the next one opens its own.
 */
import { randomUUID } from "node:crypto";
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import type { WriteFields } from "#domain/documents";
import type { ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId } from "./entregas/empresa";
import { crearAdministrador, entrar } from "./ingresar";
import { boton, irA } from "./pantalla";
import { fundarTienda } from "./punto-venta/tienda";

/** Every form in which the office says how much: what is left empty there would take money from somebody. */

const TARIFA = {
  porcentajeRecaudo: 2,
  pagoBase: 20_000,
  valorPunto: 1_500,
  valorKm: 900,
  bonoDispersion: 5_000,
};
/**
 * Keys are document ids in the configuracion collection and recur in the table of forms. Names
 * such as CAJA and Reto are what the openers look for on the edit buttons, so a rename here has to
 * be repeated there. Amounts need a value, because the test skips fields that start out empty.
 */
const CONFIGURACION: { readonly [id: string]: WriteFields } = {
  maestroEmpaques: { items: [{ id: "caja", nombre: "CAJA", incrementoPrecioPorcentaje: 5 }] },
  remuneracionRules: {
    rules: [
      {
        id: "r1",
        roleId: "administrador",
        userId: "",
        baseSalary: 2_500_000,
        salesCommissionRate: 0.05,
        salesQuota: 14_000_000,
        ordersQuota: 40,
        manualBonus: 10_000,
        challengesBonus: 20_000,
        commissionTiers: [{ minPercentage: 110, rate: 0.06 }],
      },
    ],
  },
  incentivosLista: {
    items: [
      {
        id: "i1",
        title: "Reto",
        category: "RETO",
        metricType: "SALES_VOLUME",
        assignedUserId: "ALL",
        targetValue: 1_000_000,
        winningThreshold: 90,
        rewardType: "MONEY",
        bonusAmount: 50_000,
        startDate: "2999-01-01",
        endDate: "2999-01-31",
      },
    ],
  },
  esquemaTarifasEntrega: TARIFA,
  esquemaTarifasViajero: TARIFA,
};
/**
 * Its three activation rules store their amount differently, twice as a plain number and once as
 * cantidad inside an object, so the form has to refuse an emptied field for both shapes.
 */
const OFERTA: EstrategiaComercial & { id: string } = {
  id: "of-1",
  nombre: "Remate",
  estrategia_id: "REMATAZO",
  beneficio: { skus_remate: ["PAN-MOL"], descuento_agresivo: 20, motivo_remate: "Vence pronto" },
  regla_activacion: [
    { criterio: "PEDIDO_MIN_VAL", valor: 50_000 },
    { criterio: "CLIENTE_NUM_FACTURAS", operador: "<=", valor: 3 },
    {
      criterio: "CLIENTE_MONTO_ACUMULADO",
      operador: ">=",
      valor: { cantidad: 9_000, periodo: "MES", estado: "FACTURADAS" },
    },
  ],
  prioridad: 100,
  fecha_inicio: "2026-01-01",
  activo: true,
  estado: "ACTIVA",
};
const PROGRAMA: ProgramaFidelizacion = {
  id: "club",
  nombre: "Club",
  estado: "ACTIVO",
  fechaInicio: "2026-01-01",
  fechaFin: "2999-12-31",
  acumulacion: { momento: "ENTREGA", base: "IMPORTE", cada: 1_000, puntos: 1, caducidadDias: 90 },
  compraMinima: 5_000,
  skus: [],
  periodoNivel: "HISTORICO",
  niveles: [{ id: "oro", nombre: "Oro", umbral: 50, multiplicador: 2 }],
  recompensas: [
    {
      id: "r",
      nombre: "Descuento",
      tipo: "DESCUENTO_FIJO",
      puntos: 5,
      valor: 3_000,
      tope: 3_000,
      vigenciaDias: 30,
    },
  ],
  maxCanjesCliente: 3,
  maxCanjesPrograma: 30,
  presupuestoMaximo: 900_000,
  presupuestoReservado: 0,
  version: 1,
};

/**
 * The awaits run in order while the module loads: people, shop and documents must exist before the
 * page signs in and the first row looks for them.
 */
const server = await forThisFile(startTestServer);
const administrador = await crearAdministrador(server);
const tienda = await fundarTienda(server);
// The total agrees with the line: 50 units at 2,000 make 100,000, less 10 % is 90,000, plus 19 %
// is 107,100. The chosen facturaId, FC-1, is the id by which the table later finds the stored
// purchase.
await tienda.llamar(tienda.admin, "operarComprasInventario", {
  accion: "GUARDAR_COMPRA",
  requestId: randomUUID(),
  facturaId: "FC-1",
  factura: {
    numeroFactura: "A-1",
    proveedor: "Molino",
    total: 107_100,
    mercanciaRecibida: false,
    lineas: [
      { sku: "CHO-CO", cantidad: 50, precioUnitario: 2_000, descuentoPorcentaje: 10, ivaPorcentaje: 19 },
    ],
  },
});
// One commit writes all seeded settings, the offer and the programme, so a form never opens on
// half of them.
await server.host().store.commit(async (tx) => {
  for (const [id, datos] of Object.entries(CONFIGURACION)) tx.set("configuracion", id, datos);
  tx.set("ofertas", OFERTA.id, OFERTA);
  tx.set("fidelizacion_programas", PROGRAMA.id, PROGRAMA);
});
const browser = await forThisFile(launchBrowser);
const page = await entrar(browser, server, "Administrativo", administrador, { width: 1280 });

/**
 * Returns a function instead of navigating at once, because the table is built while the module
 * loads and its rows must open their form only when their turn comes. Without an entrada the
 * section itself shows the form, as with both rates; otherwise the entry's edit button is pressed
 * too.
 */
const deAjustes =
  (lista: string, entrada = "") =>
  async () => {
    await irA(page, "Ajustes");
    await page.getByRole("main").getByRole("button", { name: lista }).first().click();
    if (entrada) await boton(page, entrada).click();
  };
const deModulo = (modulo: string, editar: string | RegExp) => async () => {
  await irA(page, modulo);
  await boton(page, editar).first().click();
};

const deLaCaja = (oferta: string) => async () => {
  await irA(page, "Punto de venta");
  await boton(page.getByRole("navigation", { name: "Administración del POS" }), "Ofertas").click();
  await boton(page, `Editar oferta ${oferta}`).click();
};

/**
 * The id says which document must stay unchanged. An empty id compares the entire collection,
 * which the two till rows use because they know their offer only by its name.
 */
const FORMULARIOS: readonly [nombre: string, coleccion: string, id: string, abrir: () => Promise<void>][] = [
  ["packages", "configuracion", "maestroEmpaques", deAjustes("Empaques", "Editar CAJA")],
  [
    "pay",
    "configuracion",
    "remuneracionRules",
    deAjustes("Pagos y cuotas", "Editar Administrador · Todas las del rol"),
  ],
  ["incentives", "configuracion", "incentivosLista", deAjustes("Incentivos", "Editar Reto")],
  ["city rates", "configuracion", "esquemaTarifasEntrega", deAjustes("Tarifa urbana")],
  ["travel rates", "configuracion", "esquemaTarifasViajero", deAjustes("Tarifa viajera")],
  ["offers", "ofertas", OFERTA.id, deModulo("Ofertas", "Editar Remate")],
  ["products", "productos", "PAN-MOL", deModulo("Productos", /^Editar Pan/)],
  ["loyalty programmes", "fidelizacion_programas", PROGRAMA.id, deModulo("Fidelización", /^Editar/)],
  [
    "purchases",
    "facturas_compra",
    "FC-1",
    async () => {
      // deModulo only builds the opener, hence the second pair of parentheses that runs it. The
      // invoice opens for reading first, and Corregir turns it into a form.
      await deModulo("Compras", "Ver factura A-1 de Molino")();
      await boton(page, "Corregir").click();
    },
  ],
  [
    "credit",
    "clientes",
    clienteId(0),
    async () => {
      await irA(page, "Cartera");
      const secciones = page.getByRole("navigation", { name: "Secciones de cartera" });
      await boton(secciones, "Clientes").click();
      // Picks whoever is listed first, while the row compares the document of clienteId(0): the
      // two have to be the same customer for the comparison to mean anything.
      await boton(page, /^Seleccionar/)
        .first()
        .click();
      await boton(page, "Editar cupo y plazo").click();
    },
  ],
  ["steps at the till", "ofertas", "", deLaCaja("Más pan, menos precio")],
  ["combos at the till", "ofertas", "", deLaCaja("Desayuno")],
];

/** What an empty field means there stands beside it. */
const PUEDEN_QUEDAR_VACIOS = /^general$|^código de barras/i;

/** Why the form wasn't sent: the browser points at the field, or a sentence tells. */
const negativa = (campo: Locator) =>
  campo.evaluate((entrada: HTMLInputElement) => {
    // valueMissing holds as soon as a required field is empty, but the browser blocks the submit
    // only if the form lacks noValidate. In the other case the form's own alert is read, and an
    // empty text means that nothing has been refused.
    if (entrada.validity.valueMissing && !entrada.form?.noValidate) return "Completa este campo";
    return entrada.form?.querySelector("[role=alert]")?.textContent ?? "";
  });

test.each(FORMULARIOS)(
  "%s: no emptied amount is saved as 0",
  { timeout: 60_000 },
  async (_nombre, coleccion, id, abrir) => {
    const { store } = server.host();
    const leer = async () =>
      (await store.query({ collection: coleccion })).filter((uno) => id === "" || uno.id === id);
    await abrir();
    // The page may hold other forms with a submit button, and the one just opened is taken to be
    // the last.
    const formulario = page.locator("form:has(button[type=submit])").last();
    await formulario.waitFor();
    for (const cerrada of await formulario.locator("details:not([open])").all()) {
      await cerrada.evaluate((seccion) => seccion.setAttribute("open", ""));
    }
    const guardado = await leer();
    const cifras = formulario.locator("input:is([inputmode=numeric], [inputmode=decimal]):enabled");
    let probados = 0;
    // all() hands out locators by position, so the number of matching fields must not change while
    // the loop empties and refills them.
    for (const campo of await cifras.all()) {
      const valor = await campo.inputValue();
      const etiqueta = await campo.evaluate(
        (entrada: HTMLInputElement) =>
          entrada.labels?.[0]?.textContent ?? entrada.getAttribute("aria-label") ?? "",
      );
      if (valor === "" || PUEDEN_QUEDAR_VACIOS.test(etiqueta)) continue;
      // An alert raised by an earlier field may still be showing. Only a text that differs from
      // this one counts as a refusal of the present field, so a leftover sentence can't pass for a
      // new one.
      const antes = await negativa(campo);
      await campo.fill("");
      await formulario.locator("button[type=submit]").last().click();
      await expect.poll(() => negativa(campo), { message: etiqueta }).not.toBe(antes);
      // Puts the amount back so that the next field is the only empty one; otherwise its refusal
      // could be owed to this field.
      await campo.fill(valor);
      probados += 1;
    }
    // Without this a form whose amounts were not found, or were all skipped, would pass untested.
    expect(probados).toBeGreaterThan(0);
    // Compared once, after all the attempts: a single submit that got through with a changed
    // amount would show here.
    expect(await leer()).toEqual(guardado);
    // Leaves the shared page free for the next row. The question about leaving may not come, and
    // isVisible answers at once without waiting, so it is confirmed only when it is there.
    await boton(page, "Cancelar").last().click();
    const dejar = boton(page, "Confirmar");
    if (await dejar.isVisible()) await dejar.click();
  },
);
