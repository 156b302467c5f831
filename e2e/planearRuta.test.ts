/*
 * Plans a seller's visits from the office and then looks at them as the seller. Routes are put
 * together on the shared office page and checked in the store, under a key made of day, `NORMAL`
 * and seller. The tests depend on their order: the route for today that the first one saves is
 * what the second finds on the seller's screen. Yesterday's route is written directly into the
 * store during setup.
 */
import { expect, test } from "vitest";
import { recordsIn } from "#domain/documents";
import { diaEnBogota, diaEscrito, sumarDias } from "#domain/tiempo";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import { contratarVendedora, crearAdministrador, entrar } from "./ingresar";
import { irA, responder } from "./pantalla";

/** The office says whom a seller visits, on which days. */

const VERA = { usuario: "vera", clave: "ruta de ventas" };
/**
 * Taken once, so that the stored keys and the expected dates speak of the same day throughout the
 * run.
 */
const hoy = diaEnBogota(Date.now());

const server = await forThisFile(() => startTestServer({ environment: { TILE_ADDRESS: "none" } }));
const administrador = await crearAdministrador(server);
await fundarEmpresa(server);
await contratarVendedora(server, VERA.clave, ["clientes:ver", "pedidos:crear"]);
// Yesterday's route has one client, the one whom the seller's test looks for by name.
await server.host().store.commit(async (tx) => {
  tx.set("rutas_optimizadas", "ayer", {
    activa: true,
    fecha: sumarDias(hoy, -1),
    fecha_vigencia: sumarDias(hoy, -1),
    vendedor_id: "vera",
    clientes_ordenados: [{ codigo: clienteId(5), orden: 1 }],
  });
});
const browser = await forThisFile(launchBrowser);
const page = await entrar(browser, server, "Administrativo", administrador, { width: 1280, height: 800 });
await irA(page, "Por visitar");

/**
 * `exact` only counts for a text; a pattern such as /^Día/ matches by its own rules.
 */
const boton = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
/**
 * Takes the first word after the number: a row with `1. Granero El Sol` gives `Granero`. Rows
 * without a number, such as a heading, give nothing and drop out.
 */
const enRuta = async () => {
  const nombres = await page
    .getByRole("table", { name: "Clientes de la ruta" })
    .getByRole("row")
    .allInnerTexts();
  return nombres.flatMap((texto) => /\d\. (\S+)/.exec(texto)?.[1] ?? []);
};

/**
 * Chooses the seller before the day. For a day that already has a route, the tests go on from what
 * was saved.
 */
async function abrir(dia: "Hoy" | "Mañana"): Promise<void> {
  await boton("Planear ruta").click();
  await page.getByLabel(/^Vendedor/).selectOption("Vera Luna");
  await boton(/^Día/).click();
  await boton(dia).click();
}

async function agregar(texto: string): Promise<void> {
  const buscador = page.getByRole("combobox", { name: /cliente/i });
  await buscador.fill(texto);
  await page.getByRole("option", { name: new RegExp(texto, "i") }).click();
}

/**
 * The client ids in their stored order, so comparing two days compares the sequence too.
 */
const guardada = async (dia: string) =>
  recordsIn((await server.host().store.get("rutas", `${dia}_NORMAL_vera`))?.clientes_ordenados).map(
    ({ id }) => id,
  );

test("a day is planned from a phone, ordered by nearness, copied, changed and taken back", async () => {
  await abrir("Hoy");
  for (const negocio of ["Vergel", "Ángeles", "Esquina"]) await agregar(negocio);
  // The clients were added in another order, so the list below shows that the button has sorted
  // them.
  await boton("Ordenar por cercanía").click();
  // From the company's depot in the centre.
  await expect.poll(enRuta).toEqual(["Granero", "Supermercado", "Minimercado"]);
  await boton(/^Copiar también al/).click();
  await boton("Mañana").click();
  await boton("Guardar ruta").click();
  await responder(page, "Ruta de Vera Luna guardada. Ya está en su teléfono.", "Entendido");
  const planeados = await guardada(hoy);
  expect(planeados).toHaveLength(3);
  expect(await guardada(sumarDias(hoy, 1))).toEqual(planeados);

  // Tomorrow began as a copy. Taking one client out must leave two there and still three today,
  // which shows that each day is stored on its own.
  await abrir("Mañana");
  await boton(/^Quitar a Granero/).click();
  await boton("Guardar ruta").click();
  await responder(page, /guardada. La verá en su teléfono el /, "Entendido");
  expect(await guardada(sumarDias(hoy, 1))).toHaveLength(2);
  expect(await guardada(hoy)).toHaveLength(3);

  await abrir("Mañana");
  await boton("Eliminar ruta").click();
  // Two dialogs follow each other: the question, which must name the right day, and then the
  // notice that it is done.
  await responder(page, `del ${diaEscrito(sumarDias(hoy, 1))}`, "Confirmar");
  await responder(page, "Ruta de Vera Luna eliminada.", "Entendido");
  expect(await server.host().store.get("rutas", `${sumarDias(hoy, 1)}_NORMAL_vera`)).toBeNull();
});

test("the seller has today's route before her, and yesterday's under it", async () => {
  const suya = await entrar(browser, server, "Vendedor", VERA, { width: 375, height: 800 });
  const ruta = (nombre: string) => suya.getByRole("region", { name: nombre }).getByRole("listitem");
  // nth counts from 0, so this waits for the third client of the route saved by the test before.
  await ruta("Ruta del día").nth(2).waitFor();
  await suya.getByRole("button", { name: "Ver la ruta de ayer" }).click();
  await ruta("Ruta de ayer").getByText("Cigarrería Punto Frío").waitFor();
  // The 1 is the single client of yesterday's route from the setup, and none has been attended.
  await suya.getByText("0 de 1 clientes atendidos").waitFor();
});
