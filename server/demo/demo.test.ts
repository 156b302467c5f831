/*
 * Builds demo companies on one shared test server and lets relacionesRotas look for records that
 * don't agree. The tests depend on their order: the first makes adopt fail, the second builds the
 * small company, the third sends out a route from it, and the last replaces it with the large one.
 * A later test run alone would miss the company it starts from.
 */
import { afterAll, expect, test, vi } from "vitest";
import { DIA_MS } from "#domain/tiempo";
import { Refusal } from "../refusal";
import { forThisFile } from "../testing/forThisFile";
import { moveServerClock } from "../testing/moveServerClock";
import { startTestServer } from "../testing/testServer";
import { COMPLETA } from "./datos/completa";
import { PEQUENA } from "./datos/pequena";
import { llenarProyecto } from "./llenar";
import { asignarRuta } from "./nuevaRuta";
import { prepareDemoCompany } from "./primerArranque";
import { relacionesRotas } from "./relaciones/relaciones";

const server = await forThisFile(startTestServer);
// The last test moves the clock, so it is set back once all have run.
afterAll(() => moveServerClock(0));

test("whoever waits for the company reads why it didn't come, and how to make it", async () => {
  const demo = server.host("demo");
  const leido: unknown[] = [];
  // Both spies push into one array, so the expectation below also checks the order between log and
  // error.
  const oidos = (["log", "error"] as const).map((nivel) =>
    vi.spyOn(console, nivel).mockImplementation((linea) => leido.push(linea)),
  );
  const motivo = new Refusal("resource-exhausted", "No queda espacio.");
  await prepareDemoCompany({ ...demo, adopt: () => Promise.reject(motivo) }, () => false);
  // Restored before the expectation, so that the console works again even if that one throws.
  for (const oido of oidos) oido.mockRestore();
  expect(leido).toEqual([
    expect.stringContaining("Preparando"),
    motivo,
    expect.stringMatching(/^No se pudo preparar .* demo crear --reemplazar$/),
  ]);
});

/** Without what a counter has sold. */
async function contarPedidos(): Promise<number> {
  const pedidos = await server.host("demo").store.query({ collection: "pedidos" });
  return pedidos.filter(({ data }) => !data.puntoVenta).length;
}

test("the small company is built, its books agree, and its people sign in", async () => {
  const demo = server.host("demo");
  // The answer holds the passwords in plain text, which the sign-in below needs.
  const accesos = await llenarProyecto(demo, PEQUENA, { reemplazar: false });
  expect(await relacionesRotas(demo.store)).toEqual([]);
  expect(await contarPedidos()).toBe(20);

  const vendedor = accesos.find(({ rol }) => rol === "Vendedor");
  const response = await fetch(`${server.base("demo")}/signIn`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({
      email: `${vendedor?.usuario}@${demo.settings.page.loginDomain}`,
      password: vendedor?.clave,
    }),
  });
  expect(response.ok).toBe(true);
});

test("its delivery person gets a new route of what is invoiced, until nothing is left", async () => {
  const { store } = server.host("demo");
  const abiertas = () =>
    store.count("manifiestos_entrega", [{ field: "estado", operator: "==", value: "ASIGNADO" }]);
  // Compared with a count taken before, because the company may already have routes in this state.
  const antes = await abiertas();
  expect(await asignarRuta(server.host("demo"))).toMatch(
    /^Ruta MAN-\d{6} con \d+ pedidos para Hugo Jiménez\.$/,
  );
  expect(await abiertas()).toBe(antes + 1);
  // The first call took all that was invoiced, so a second one finds nothing and must refuse.
  await expect(asignarRuta(server.host("demo"))).rejects.toThrow("No hay pedidos facturados por despachar.");
  expect(await relacionesRotas(store)).toEqual([]);
});

test("a company that is in use is only replaced when somebody says so", async () => {
  const demo = server.host("demo");
  // Refused at the first check in llenarProyecto, before anything is built; the count of 20 shows
  // that the small company is still there.
  await expect(llenarProyecto(demo, COMPLETA, { reemplazar: false })).rejects.toThrow("ya tiene usuarios");
  expect(await contarPedidos()).toBe(20);
  // Each run takes another day: weekends, ends of months and leap years make another company of the same people.
  const dias = Number(process.env.SEED) % 1_000;
  // A SEED of 12345 leaves 345 days. The clock has to move before the company is built, as
  // llenarProyecto reads serverTime for the end of its history.
  moveServerClock(dias * DIA_MS);
  await llenarProyecto(demo, COMPLETA, { reemplazar: true });
  expect(await relacionesRotas(demo.store)).toEqual([]);
  expect(await contarPedidos()).toBe(900);
  // Nobody promises more than he owes.
  const facturas = await demo.store.query({ collection: "cartera_facturas" });
  for (const { data: promesa } of await demo.store.query({ collection: "cartera_gestiones" })) {
    const suyas = facturas.filter(({ data }) => data.clienteId === promesa.clienteId);
    const deuda = suyas.reduce((suma, { data }) => suma + Number(data.saldoPendiente), 0);
    // A promise of 100 with 40 fulfilled leaves 60, which the open balances of that client's
    // invoices together must cover. Each promise is checked by itself.
    expect(Number(promesa.importe) - Number(promesa.importeCumplido)).toBeLessThanOrEqual(deuda);
  }
});
