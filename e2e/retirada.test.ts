/*
 * Signs a seller in on a phone, waits until the company's data is stored there, switches her
 * account off on the server and checks that the data is gone. The check reads local storage,
 * session storage and every IndexedDB database as one text and looks for three known words in it.
 * It has to find all three before the switch, or their absence afterwards would prove nothing.
 */
import { expect, test } from "vitest";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa, PRODUCTOS } from "./entregas/empresa";
import { contratarVendedora, entrar } from "./ingresar";

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const empresa = await fundarEmpresa(server);
await empresa.facturar(clienteId(0), [["ARZ-500", 2]]);

/** All that the page keeps on the device, in whatever place. */
async function todoLoGuardado(): Promise<string> {
  // page.evaluate sends the enclosing function to the browser as source, so this helper has to
  // live inside it.
  const esperar = <Valor>(pedido: IDBRequest<Valor>) =>
    new Promise<Valor>((resolve, reject) => {
      pedido.onsuccess = () => resolve(pedido.result);
      pedido.onerror = () => reject(pedido.error);
    });
  const textos = [...Object.values(localStorage), ...Object.values(sessionStorage)].map(String);
  for (const { name = "" } of await indexedDB.databases()) {
    const base = await esperar(indexedDB.open(name));
    for (const almacen of base.objectStoreNames) {
      const valores = await esperar(base.transaction(almacen).objectStore(almacen).getAll());
      textos.push(JSON.stringify(valores));
    }
    // A connection left open could block the app when it wants to delete or upgrade this database.
    base.close();
  }
  return textos.join("\n");
}

test("whom the office switches off loses clients, catalogue and orders from his phone", async () => {
  const vera = await contratarVendedora(server, "la de vera", [
    "pedidos:ver",
    "pedidos:crear",
    "clientes:ver",
    "visitas:ver",
  ]);
  const ingreso = { usuario: "vera", clave: "la de vera", recordar: true };
  const page = await entrar(browser, server, "Vendedor", ingreso, { width: 375 });
  const { nombre } = await empresa.leer("clientes", clienteId(0));
  // One word for each kind of data: the client's name, the product's name, and the code that the
  // order and the catalogue use.
  const suyos = [String(nombre), PRODUCTOS["ARZ-500"].nombre, "ARZ-500"];
  const quedan = async () => {
    const guardado = await page.evaluate(todoLoGuardado);
    return suyos.filter((texto) => guardado.includes(texto));
  };
  await expect.poll(quedan, { timeout: 30_000 }).toEqual(suyos);

  await server.host().store.commit(async (tx) => tx.update("usuarios", vera.userId, { activo: false }));
  await page.getByText("Ingresa nuevamente").waitFor();
  // Polled, because the app may still be clearing its stores when the sign-in text appears.
  await expect.poll(quedan, { timeout: 10_000 }).toEqual([]);
  // Nor does anything come back that was still to be written.
  await page.reload();
  // Waits for the start screen, so that the reloaded app has had its chance to write before the
  // stores are read again.
  await page.getByRole("button", { name: "Vendedor", exact: true }).waitFor();
  expect(await quedan()).toEqual([]);
});
