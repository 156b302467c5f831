/*
 * Takes orders in the browser where a prize comes from a second warehouse, and where the client is
 * changed and changed back. Setup writes the warehouse, the prize, its offer, today's route and
 * the loyalty points in a single commit. The seller's test works on a phone and the office's on a
 * wide page, and both end by reading the store. After each test the store's documents are also
 * checked against each other.
 */
import { randomUUID } from "node:crypto";
import { afterEach, expect, test } from "vitest";
import { recordsIn } from "#domain/documents";
import { diaEnBogota } from "#domain/tiempo";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa, PRODUCTOS } from "./entregas/empresa";
import { DIEZ_MIL_MENOS, inscribirConPuntos } from "./entregas/fidelizacion";
import { contratarVendedora, crearAdministrador, entrar, entrarEnTelefono } from "./ingresar";
import { boton, irA, responder } from "./pantalla";
import { agregarProducto, escribirUnidades } from "./pedidos/tarjeta";

/** What belongs to one warehouse or to one client stays with it, whoever takes an order for whom. */

const CLAVE = "ruta de ventas";
/** Who may buy on credit. */
const FIADO = clienteId(4);

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const administrador = await crearAdministrador(server);
const empresa = await fundarEmpresa(server);
const vendedora = await contratarVendedora(server, CLAVE, [
  "pedidos:ver",
  "pedidos:crear",
  "pedidos:editar",
  "clientes:ver",
  "ofertas:ver",
]);
// The prize exists only in `norte`, where its three units appear in the product's stock and as a
// movement. The offer ties six CAF-250 to one EXH-1 from that warehouse.
await server.host().store.commit(async (tx) => {
  tx.set("inventario_bodegas", "norte", { nombre: "Norte", activa: true, revision: 1 });
  tx.set("productos", "EXH-1", {
    sku: "EXH-1",
    nombre: "Exhibidor de mesa",
    categoria: "Exhibidores",
    activo: true,
    validar_stock: true,
    precios: { General: { precio_base: 40_000 } },
    bodegas_asignadas: ["norte"],
    stock_disponible: 3,
    stock_bodegas: { norte: 3 },
    stock_en_bodegas: 3,
  });
  tx.create("historial_cambios_inventario", randomUUID(), {
    sku: "EXH-1",
    bodegaId: "norte",
    unidades: 3,
    existencia: 3,
    origen: "AJUSTE",
    documentoId: "",
  });
  tx.set("ofertas", "exhibidor", {
    id: "exhibidor",
    nombre: "Tu exhibidor",
    activo: true,
    estrategia_id: "PLAN_SEMILLA",
    fecha_inicio: "2020-01-01",
    beneficio: {
      tipo_display: "De mesa",
      micro_exhibidor: {
        alcance: "PRODUCTOS",
        productos: [{ sku: "CAF-250", cantidad: 6 }],
        periodo: "FACTURA",
        frecuencia: "UNA_VEZ",
        sku: "EXH-1",
        cantidad: 1,
        bodegaId: "norte",
      },
    },
  });
  const fecha = diaEnBogota(Date.now());
  // This route gives the seller her next client, from whom the first test starts its order.
  tx.set("rutas_optimizadas", "hoy", {
    nombre_ruta: "Centro",
    estado: "ACTIVA",
    activa: true,
    fecha,
    fecha_vigencia: fecha,
    vendedor_id: vendedora.userId,
    clientes_ordenados: [{ codigo: clienteId(0), orden: 1 }],
  });
  inscribirConPuntos(tx, FIADO, { puntos: 150 });
});
// Whatever a test saved, no broken relation between documents may remain, so a wrong stock or
// balance can fail a test whose own checks passed.
afterEach(async () => expect(await relacionesRotas(server.host().store)).toEqual([]));

test("a seller gives a prize of which the main warehouse has none", async () => {
  const page = await entrarEnTelefono(browser, server, "Vendedor", { usuario: "vera", clave: CLAVE });
  const siguiente = page.getByRole("region", { name: "Siguiente cliente" });
  await boton(siguiente, "Tomar pedido").click();
  await agregarProducto(page, "café");
  // Six is the quantity that the offer asks for, and only then is its button expected. The name is
  // matched with its capital here, unlike in the search above.
  await escribirUnidades(page, "Café", 6);
  await boton(page, "Agregar Tu exhibidor").click();
  await page.getByText("Exhibidor de mesa").first().waitFor();
  await boton(page, "FACTURAR").click();
  await responder(page, /enviad|éxito/, "Entendido");
  // One of the three units went out, and it left `norte`: both figures fall to 2.
  expect(await empresa.leer("productos", "EXH-1")).toMatchObject({
    stock_disponible: 2,
    stock_bodegas: { norte: 2 },
  });
  await page.context().close();
});

test("a client who was chosen by mistake leaves the order as it was with its own", async () => {
  const cuenta = { programaId: "tendero", clienteId: FIADO, recompensaId: DIEZ_MIL_MENOS.id };
  const canje = { ...cuenta, requestId: randomUUID() };
  // The coupon and the advance must exist before the order is made, because the order uses both:
  // the code from this answer and up to 5.000 of the balance.
  const { codigo } = await empresa.llamar(empresa.admin, "canjearRecompensaFidelizacion", canje);
  await empresa.llamar(empresa.admin, "registrarSaldoFavorCliente", {
    clienteId: FIADO,
    anticipo: 5_000,
    motivoTipo: "ANTICIPO",
    motivo: "Anticipo recibido",
    explicacion: "",
    documentoOrigen: "",
    requestId: randomUUID(),
  });
  const pedidoId = await empresa.facturar(FIADO, [["ARZ-500", 2]], {
    creditoUsar: true,
    fidelizacionCupon: codigo,
    saldoFavorUsar: true,
    saldoFavorMaximo: 5_000,
  });
  // Kept as the measure for the end: the edited order must match it.
  const comoEra = await empresa.leer("pedidos", pedidoId);
  expect(comoEra).toMatchObject({ creditoUsar: true, saldoFavorAplicado: 5_000 });

  const page = await entrar(browser, server, "Administrativo", administrador);
  await irA(page, "Pedidos");
  await boton(page, new RegExp(`^${String(comoEra.facturaNum)}.*`)).click();
  await boton(page, "Editar").click();
  // Nothing was changed yet: nobody asks.
  await boton(page, "CANCELAR").click();
  await boton(page, new RegExp(`^${String(comoEra.facturaNum)}.*`)).click();
  await boton(page, "Editar").click();

  const condiciones = page.getByRole("region", { name: "Condiciones del pedido" });
  const elegir = async (cliente: string) => {
    await condiciones.getByRole("combobox").first().fill(cliente);
    await page.getByRole("option", { name: new RegExp(cliente) }).click();
  };
  // Goes from the label to its parent element, so the amount is sought beside `Total Final` and
  // not elsewhere on the page.
  const pagar = (importe: string) => page.getByText("Total Final").locator("..").getByText(importe);
  await pagar("$ 89.000").waitFor();
  // Another client can use neither the balance nor the coupon of the first. The amount rises by
  // 15.000, of which 5.000 is the balance and the rest goes with the coupon.
  await elegir("Doña Rosa");
  await pagar("$ 104.000").waitFor();
  // Back to the order's own client, and the amount must return to 89.000 without the coupon or the
  // balance being entered again.
  await elegir("La 37");
  await pagar("$ 89.000").waitFor();
  await boton(page, "ACTUALIZAR").click();
  await responder(page, "actualizado", "Entendido");

  const { clienteId: cliente, total, creditoUsar, fidelizacionCupon, saldoFavorAplicado } = comoEra;
  // The stored total is the price of the goods alone, two units, before the balance is taken off.
  expect(total).toBe(2 * PRODUCTOS["ARZ-500"].precio);
  const guardado = await empresa.leer("pedidos", pedidoId);
  // Credit, coupon and applied balance must be the same as before the detour over the other
  // client.
  expect(guardado).toMatchObject({
    clienteId: cliente,
    total,
    creditoUsar,
    fidelizacionCupon,
    saldoFavorAplicado,
    num_ediciones: 1,
  });
  // Changing the client twice must not have added or doubled a line.
  expect(recordsIn(guardado.items)).toHaveLength(1);
  await page.context().close();
});
