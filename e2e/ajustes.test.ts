import { expect, test } from "vitest";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { crearAdministrador, entrar } from "./ingresar";
import { irA, responder } from "./pantalla";

/** What the company decides once: its lists, its name on paper, what it pays. */

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const administrador = await crearAdministrador(server);
const page = await entrar(browser, server, "Administrativo", administrador);
await irA(page, "Ajustes");

const boton = (name: string) => page.getByRole("button", { name, exact: true });
const abrir = (titulo: string) =>
  page.getByRole("main").getByRole("button", { name: titulo }).first().click();
const leer = (documento: string) => server.host().store.get("configuracion", documento);

async function guardar(): Promise<void> {
  await boton("Guardar").click();
  await responder(page, /guardad[oa]s?\./i, "Entendido");
}

test("lists are kept entry by entry, and never saved by who couldn't read them", async () => {
  let cortada = true;
  await page.route("**/get", (ruta) =>
    cortada && ruta.request().postData()?.includes("maestroRutas")
      ? ruta.fulfill({
          status: 403,
          json: { time: Date.now(), error: { code: "permission-denied", message: "Hoy no." } },
        })
      : ruta.continue(),
  );
  await abrir("Rutas");
  await page.getByText("No se pudo cargar: Hoy no.").waitFor();
  expect(await boton("Nueva ruta").count()).toBe(0);
  cortada = false;
  await boton("Reintentar").click();

  await boton("Nueva ruta").click();
  await page.getByLabel(/^Nombre/).fill("principal");
  await boton("Guardar").click();
  await page.getByText(/Ya existe un ítem con el nombre "Principal"/).waitFor();
  await page.getByLabel(/^Nombre/).fill("Norte");
  // Somebody else is at the same list.
  await server.host().store.commit(async (tx) => {
    tx.merge("configuracion", "maestroRutas", {
      items: [
        { id: "ruta-1", nombre: "Principal" },
        { id: "ruta-2", nombre: "Sur" },
      ],
    });
  });
  await guardar();
  await page.getByRole("row", { name: /Sur/ }).waitFor();
  await boton("Eliminar Sur").click();
  await responder(page, /eliminar "Sur"/, "Confirmar");
  await responder(page, "Sur ya no está.", "Entendido");
  expect((await leer("maestroRutas"))?.items).toMatchObject([{ nombre: "Principal" }, { nombre: "Norte" }]);
  await boton("Ajustes").last().click();
});

test("pay, delivery rates and the company's own data are set", async () => {
  await abrir("Pagos y cuotas");
  await boton("Nueva regla").click();
  await page.getByLabel(/^Rol/).selectOption("Entregador");
  await page.getByLabel("Sueldo base").fill("1.750.000");
  await page.getByLabel(/^Comisión/).fill("1,5");
  await guardar();
  expect((await leer("remuneracionRules"))?.rules).toContainEqual(
    expect.objectContaining({ roleId: "entregador", baseSalary: 1_750_000, salesCommissionRate: 0.015 }),
  );
  // Somebody gets a quota of his own, and is paid as before.
  await boton("Nueva regla").click();
  await page.getByLabel(/^Rol/).selectOption("Administrador");
  await page.getByLabel("Persona", { exact: true }).selectOption({ index: 1 });
  await page.getByLabel("Cuota de ventas al mes").fill("14.000.000");
  await boton("Agregar tramo").click();
  await boton("Guardar").click();
  await page.getByText("Falta la comisión del tramo desde el 100 %.").waitFor();
  await boton("Quitar").click();
  await guardar();
  expect((await leer("remuneracionRules"))?.rules).toContainEqual(
    expect.objectContaining({ userId: expect.any(String), baseSalary: 3_000_000, salesQuota: 14_000_000 }),
  );
  await boton("Ajustes").last().click();

  await abrir("Incentivos");
  await boton("Nuevo incentivo").click();
  await page.getByLabel(/^Título/).fill("Cien entregas");
  await page.getByLabel(/^Qué se mide/).selectOption("Entregas efectivas");
  await page.getByLabel("Meta", { exact: true }).fill("100");
  for (const dia of [/Empieza/, /Termina/]) {
    await page.getByRole("button", { name: dia }).click();
    await boton("Hoy").click();
  }
  await page.getByLabel("Valor del bono").fill("80.000");
  await boton("Camión").click();
  await guardar();
  expect((await leer("incentivosLista"))?.items).toMatchObject([
    { metricType: "DELIVERIES_COMPLETED", targetValue: 100, bonusAmount: 80_000, iconName: "Truck" },
  ]);
  await boton("Editar Cien entregas").click();
  await page.getByLabel("Meta", { exact: true }).fill("200");
  await boton("Guardar").click();
  await responder(page, /también para quien ya lo ganó.* Un incentivo nuevo deja este/, "Cancelar");
  await page.getByLabel("Meta", { exact: true }).fill("100");
  await page.getByLabel(/^Título/).fill("Cien entregas a tiempo");
  await guardar();
  await boton("Eliminar Cien entregas a tiempo").click();
  await responder(page, "Quien ya lo ganó pierde su bono", "Cancelar");
  await boton("Ajustes").last().click();

  await abrir("Tarifa urbana");
  await page.getByLabel("Pago base").fill("45.000");
  await guardar();
  expect(await leer("esquemaTarifasEntrega")).toMatchObject({ pagoBase: 45_000 });

  await abrir("Datos de la empresa");
  await page.getByLabel(/^Nombre/).fill("Distribuidora La Ceiba");
  await guardar();
  expect(await leer("ajustesApp")).toMatchObject({ settings: { companyName: "Distribuidora La Ceiba" } });

  await abrir("Impresión");
  await page.getByRole("region", { name: "Tirilla" }).getByRole("switch", { name: "Logo" }).click();
  await guardar();
  expect(await leer("ajustesApp")).toMatchObject({
    settings: { companyName: "Distribuidora La Ceiba", printSettings: { receipt: { showLogo: true } } },
  });

  await abrir("Mensajes");
  await page.getByLabel("Buscar mensaje").fill("cliente creado");
  await boton("Cambiar Cliente creado").click();
  await page.getByLabel("Texto", { exact: true }).fill("Cliente nuevo, ¡bien!");
  await page.getByRole("dialog").getByRole("button", { name: "Guardar", exact: true }).click();
  await responder(page, "Mensaje guardado.", "Entendido");
  expect(await leer("maestroMensajes")).toMatchObject({
    items: { CLIENTE_CREADO_EXITO: "Cliente nuevo, ¡bien!" },
  });
});

test("a next number with a zero too many is asked about, and put right while no invoice bears it", async () => {
  const poner = async (numero: string) => {
    await boton("Editar FV").click();
    await page.getByLabel(/^Siguiente número/).fill(numero);
    await boton("Guardar").click();
  };
  await server.host().store.commit(async (tx) => {
    const numeraciones = [{ id: "fv", prefijo: "FV", siguienteNum: 60, activa: true }];
    tx.set("configuracion", "maestroNumeraciones", { numeraciones });
    tx.set("pedidos", "uno", { facturaNum: "FV59" });
  });
  await irA(page, "Ajustes");
  await abrir("Numeración");
  await poner("610");
  await responder(page, /La próxima factura será FV610\./, "Confirmar");
  await responder(page, "Guardado.", "Entendido");
  await page.getByRole("row", { name: /FV 610/ }).waitFor();
  await poner("61");
  await responder(page, "Guardado.", "Entendido");
  await page.getByRole("row", { name: /FV 61 / }).waitFor();
  await poner("6");
  await responder(page, /La próxima factura será FV60: los números anteriores ya se usaron\./, "Entendido");
  await page.getByRole("row", { name: /FV 60 / }).waitFor();

  // Nobody could sell without one.
  await boton("Editar FV").click();
  await page.getByLabel("En uso").selectOption("Desactivado");
  await boton("Guardar").click();
  await responder(page, /toman otra numeración en uso/, "Confirmar");
  await responder(page, "Activa antes otra numeración.", "Entendido");
});
