/*
 * Follows goods that a client gives back from the seller's phone to the driver's and on to the
 * office, checking stock and points on the way. The setup runs once and in order, for the seller
 * and the points account need the company to be there. The test delivers a first order, lets the
 * seller take a second one that returns part of it, and delivers that too. Stock and points are
 * read from the company's documents, the last details from the office's dialog.
 */
import { expect, test } from "vitest";
import { recordsIn } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, EXISTENCIAS, fundarEmpresa } from "./entregas/empresa";
import { inscribirConPuntos } from "./entregas/fidelizacion";
import { entregar, iniciarRuta, tomarTelefono } from "./entregas/telefono";
import { contratarVendedora, crearAdministrador, entrar, entrarEnTelefono } from "./ingresar";
import { boton, irA, responder } from "./pantalla";
import { agregarProducto, devolver, escribirUnidades } from "./pedidos/tarjeta";

/** Goods on their way back, as the seller, the driver and the office see them. */

const CLAVE = "ruta de ventas";
const ESQUINA = clienteId(2);

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const administrador = await crearAdministrador(server);
const empresa = await fundarEmpresa(server);
await contratarVendedora(server, CLAVE);
await server.host().store.commit(async (tx) => inscribirConPuntos(tx, ESQUINA, {}));

test("what a client gives back counts once the driver has it, and the office reads that it has come", async () => {
  const primero = await empresa.facturar(ESQUINA, [["CAF-250", 4]]);
  await empresa.entregar(primero);
  const { facturaNum } = await empresa.leer("pedidos", primero);
  // Gives the change in coffee stock against the opening quantity, and the points summed over the
  // lots of the account.
  const cafeYPuntos = async () => {
    const { lotes } = await empresa.leer("fidelizacion_cuentas", `tendero_${ESQUINA}`);
    const puntos = recordsIn(lotes).reduce((suma, lote) => suma + aNumero(lote.puntos), 0);
    return [aNumero((await empresa.leer("productos", "CAF-250")).stock_disponible) - EXISTENCIAS, puntos];
  };
  // Four packs at 13.450 are 53.800, and a point for each full thousand makes 53.
  expect(await cafeYPuntos()).toEqual([-4, 53]);

  const page = await entrarEnTelefono(browser, server, "Vendedor", { usuario: "vera", clave: CLAVE });
  await boton(page, "Tomar pedido").last().click();
  await page.getByRole("button", { name: /^Granero La Esquina/ }).click();
  await agregarProducto(page, "aceite");
  await escribirUnidades(page, "Aceite", 2);
  await devolver(page, "Devolución", "Café", "No rota", { cuantas: 3 });
  await boton(page, "FACTURAR").click();
  await responder(page, "guardada y numerada con éxito", "Entendido");
  // The invoice with the return is stored by now, yet neither number may move before the driver
  // has the goods.
  expect(await cafeYPuntos()).toEqual([-4, 53]);

  // The seller's screen gives the test no id, so what she sent is found by its link to the first
  // order.
  const documentos = await server.host().store.query({
    collection: "pedidos",
    filters: [{ field: "pedidoOrigenId", operator: "==", value: primero }],
  });
  await empresa.despachar(documentos.map(({ id }) => id));
  const entregador = await tomarTelefono(browser, empresa);
  await iniciarRuta(entregador.page);
  // Two cans at 118.500 make 237.000, and three packs of coffee at 13.450 take 40.350 off.
  await entregar(entregador.page, "La Esquina", { efectivo: 196_650 }, "COBRAR 196.650");
  // One of four stays, and two cans of oil are worth what they cost.
  expect(await cafeYPuntos()).toEqual([-1, 13 + 237]);
  await entregador.cerrar();

  const oficina = await entrar(browser, server, "Administrativo", administrador);
  await irA(oficina, "Pedidos");
  await boton(oficina, new RegExp(`^${String(facturaNum)}`)).click();
  await boton(oficina, "Corregir").click();
  const dialogo = oficina.getByRole("dialog", { name: "Corregir entrega" });
  // The return doesn't rewrite what was received with the first order.
  expect(await dialogo.getByLabel("Recibió").inputValue()).toBe("4");
  await dialogo.getByText(`${String(documentos[0]?.data.facturaNum)} devuelve 3`).waitFor();
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});
