/*
 * Runs one delivery correction end to end, with the office in one browser page and the driver's
 * phone in another. The driver finishes one stop and leaves the next half entered; the office then
 * corrects the first, and the driver resumes the second and closes his day. The final figures must
 * combine the corrected stop with the untouched one.
 */
import { afterAll, expect, test } from "vitest";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import {
  entregar,
  iniciarRuta,
  prepararEntrega,
  retomarEntrega,
  type Telefono,
  tomarTelefono,
} from "./entregas/telefono";
import { crearAdministrador, entrar } from "./ingresar";
import { boton, irA, responder } from "./pantalla";

/** The office puts a delivered order right while its driver stands at the next door. */

let telefono: Telefono;

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const administrador = await crearAdministrador(server);
const empresa = await fundarEmpresa(server);
const oficina = await entrar(browser, server, "Administrativo", administrador);
// Optional because the phone is only taken inside the test, which may fail before that.
afterAll(() => telefono?.cerrar());

test("the driver goes on, and closes with the cash that he has", async () => {
  const pedidos = [
    await empresa.facturar(clienteId(0), [["ARZ-500", 3]]),
    await empresa.facturar(clienteId(1), [["ARZ-500", 1]]),
  ];
  const manifiestoId = await empresa.despachar(pedidos);
  telefono = await tomarTelefono(browser, empresa);
  const { page } = telefono;
  await iniciarRuta(page);
  // He typed the whole, but the client paid a part by transfer and kept one pack less.
  await entregar(page, "El Vergel", { efectivo: 156_000 }, "COBRAR 156.000");
  // Entered but not charged: this stop has to stay open while the office makes its correction.
  await prepararEntrega(page, "Doña Rosa", { efectivo: 52_000 });

  const [entregado = ""] = pedidos;
  const { facturaNum } = await empresa.leer("pedidos", entregado);
  await irA(oficina, "Pedidos");
  await boton(oficina, new RegExp(`^${String(facturaNum)}`)).click();
  expect(await boton(oficina, "Editar").isDisabled()).toBe(true);
  await boton(oficina, "Corregir").click();
  const dialogo = oficina.getByRole("dialog", { name: "Corregir entrega" });
  // Three packs came to 156,000, so one is 52,000 and two leave 104,000 to collect. The 80,000 and
  // 24,000 typed below add up to exactly that.
  await dialogo.getByLabel("Recibió").fill("2");
  await dialogo.getByText("Por cobrar: $ 104.000").waitFor();
  await dialogo.getByLabel("Efectivo").fill("80000");
  await dialogo.getByLabel("Transferencia").fill("24000");
  await dialogo.getByLabel(/^Motivo/).fill("Pagó una parte por transferencia");
  const asientos = dialogo.getByRole("region", { name: "Se va a registrar" }).getByRole("listitem");
  // The entries are differences from what was recorded: cash 80,000 − 156,000 = −76,000, bank 0 +
  // 24,000, stock 3 − 2 = 1 pack back. Non-breaking spaces become plain ones so that the texts
  // compare.
  expect((await asientos.allInnerTexts()).map((texto) => texto.replace(/\u00a0/g, " "))).toEqual([
    "Caja: − $ 76.000",
    "Bancos: + $ 24.000",
    "Vuelven al inventario 1 de Arroz Diana Vitamor 500 g",
  ]);
  await boton(dialogo, "Corregir").click();
  await responder(oficina, `Pedido ${String(facturaNum)} corregido.`, "Entendido");

  // What he has entered at the next door is as he left it.
  await page.getByRole("heading", { name: "Califique el servicio" }).waitFor();
  await page.goBack();
  await page.goBack();
  await retomarEntrega(page, "Doña Rosa", "COBRAR 52.000");
  await boton(page, "Cerrar jornada").click();
  await responder(page, "¿Finalizar la jornada?", "Confirmar");
  await responder(page, "Jornada finalizada.", "Entendido");
  // Cash is 80,000 from the corrected stop plus 52,000 from the second, so 132,000; the 24,000 is
  // the transfer alone.
  expect(await empresa.leer("manifiestos_entrega", manifiestoId)).toMatchObject({
    estado: "FINALIZADO",
    recaudoEfectivoTotal: 132_000,
    recaudoTransferenciaTotal: 24_000,
    entregadosTotal: 2,
  });
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});
