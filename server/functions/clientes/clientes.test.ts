/*
 * Saves clients by three roads, the save function, a loaded list and direct writes, and checks
 * what each may change and what follows in other documents. All tests share one company, so
 * clients such as C2 and C3 keep what an earlier test gave them. `guardar` is the usual way in: it
 * saves as the saleswoman under a fresh request id, unless a test says otherwise.
 */
import { randomUUID } from "node:crypto";
import { afterEach, expect, test } from "vitest";
import { leerTabla } from "#domain/cargue/tabla";
import { type Fields, versionOf } from "#domain/documents";
import { cuentaNueva } from "#domain/fidelizacion/cuenta";
import { aMilisegundos } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { openDistribuidora, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import type { Person } from "../../testing/testCompany";

const empresa = await forThisFile(openDistribuidora);
// Runs after each test, so documents that a test writes straight into the store must fit together
// as well.
afterEach(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

/**
 * `opciones` comes after the random id, so a test that passes its own `requestId` can send the
 * same request twice or name it later as lost.
 */
const guardar = (
  clienteId: string,
  cliente: object,
  opciones: object = {},
  quien: Person = empresa.vendedora,
) =>
  empresa.call(quien, "guardarClienteSeguro", {
    clienteId,
    cliente,
    opciones: { requestId: randomUUID(), ...opciones },
  });

test("a client is saved with a stamp that proves it, and without what only the server knows", async () => {
  const requestId = randomUUID();
  // Apart from the name, nothing here may be stored as sent: the committed credit becomes 0, the
  // invoice count is dropped, and so is a visit that is no date.
  const cliente = {
    nombre: "Señora Ñáñez",
    creditoComprometido: -1,
    numeroFacturas: 9,
    ultimo_visita: "N/A",
  };
  const respuesta = await guardar(" N1 ", cliente, { requestId, createOnly: true });
  expect(respuesta).toMatchObject({ clienteId: "N1", creado: true, repetido: false });
  // The code comes without its spaces this time and is still the same request. All but `repetido`
  // equals the first answer, the time stamp included, so nothing was saved anew.
  expect(await guardar("N1", cliente, { requestId, createOnly: true })).toEqual({
    ...respuesta,
    repetido: true,
  });
  const guardado = await empresa.store.get("clientes", "N1");
  expect(guardado).toMatchObject({
    codigo: "N1",
    nombre: "Señora Ñáñez",
    creditoComprometido: 0,
    saldoFavorDisponible: 0,
    clientSaveRequestId: requestId,
    clientSaveRequestActorId: "vera",
    clientSaveWasCreated: true,
  });
  expect(guardado).not.toHaveProperty("numeroFacturas");
  expect(guardado).not.toHaveProperty("ultimo_visita");
  // The stamp in the answer is the version of the stored record, which is what a later edit sends
  // as `expectedUpdatedAtMs`.
  expect(versionOf(guardado ?? {})).toBe(respuesta.updatedAtMs);
});

test("whoever heard no answer can correct what he has stored, and nobody else's work", async () => {
  const [perdida, otra] = [randomUUID(), randomUUID()];
  // He may create but not edit. His correction can therefore pass only as part of his own
  // creation.
  const solo = await empresa.addPerson({ roleId: "creador", permissions: ["clientes:crear"] });
  await guardar("P1", { nombre: "Tienda Pas" }, { requestId: perdida, createOnly: true }, solo);
  // `anteriores` names the requests that got no answer. With `createOnly` still set, a correction
  // looks like a second attempt to create the same client.
  const corregir = (cliente: object, opciones: object, quien = solo) =>
    guardar("P1", cliente, { createOnly: true, anteriores: [perdida], ...opciones }, quien);
  // Knowing the lost request's id is not enough: it was sent by somebody else, so for her the code
  // is simply taken.
  await expect(corregir({ nombre: "Ajena" }, {}, empresa.vendedora)).rejects.toMatchObject({
    code: "already-exists",
  });
  expect(await corregir({ nombre: "Tienda Paz" }, { requestId: otra })).toMatchObject({ creado: true });
  expect(await empresa.read("clientes", "P1")).toMatchObject({ nombre: "Tienda Paz" });

  // Once the saleswoman has edited him, naming both earlier requests no longer helps, as a late
  // correction would write over her work.
  await guardar("P1", { barrio: "Centro" });
  // He is no other client: whoever was told so would give him a second code.
  await expect(corregir({ nombre: "Tarde" }, { anteriores: [perdida, otra] })).rejects.toMatchObject({
    code: "failed-precondition",
  });
});

test("a new client whose code is corrected after a lost answer is one client, unless others went on with him", async () => {
  // Returns the id of its request, so that the next sending can name it as one whose answer was
  // lost.
  const enviar = async (clienteId: string, anteriores: string[] = []) => {
    const requestId = randomUUID();
    await guardar(clienteId, { nombre: "Tienda Eco" }, { requestId, createOnly: true, anteriores });
    return requestId;
  };
  const existe = async (id: string) => (await empresa.store.get("clientes", id)) !== null;
  const perdida = await enviar("E-10");
  // The code is corrected from E-10 to E-1. The first record has to go, or the shop would be in
  // the list twice.
  const otra = await enviar("E-1", [perdida]);
  expect([await existe("E-10"), await existe("E-1")]).toEqual([false, true]);
  // The administrator's edit makes E-1 more than the leftover of a lost answer. E-2 is then
  // created beside it and nothing is removed.
  await guardar("E-1", { barrio: "Centro" }, {}, empresa.admin);
  await enviar("E-2", [perdida, otra]);
  expect([await existe("E-1"), await existe("E-2")]).toEqual([true, true]);
  // What others plan, buy or write under his code doesn't touch his record.
  const visita = { clienteCodigo: "E-30", clienteNombre: "Tienda Eco", tipo: "Mercaderista" };
  const visitada = await enviar("E-30");
  await empresa.write("clientes_visitas", "eco", visita);
  // The visit is a document of its own and leaves the client's record unchanged, so the record
  // alone can't show that E-30 is in use. Removing him would leave the visit without its client.
  await enviar("E-3", [visitada]);
  expect(await existe("E-30")).toBe(true);
});

test.each(["compras:crear", "compras:editar"])(
  "who buys for the company, or corrects what was bought, enters whom it pays and nobody to sell to: %s",
  async (permiso) => {
    const compradora = await empresa.addPerson({ permissions: [permiso] });
    const entrar = (clienteId: string, tipo_contacto: string) =>
      guardar(
        clienteId,
        { nombre: "Ingenio", es_proveedor: true, tipo_contacto },
        { createOnly: true },
        compradora,
      );
    // The permission is part of the code, because both cases run in the same company and the
    // second would otherwise find its contact already there.
    expect(await entrar(`CONTACTO-${permiso}`, "BENEFICIARIO_PROVEEDOR")).toMatchObject({ creado: true });
    // The same person and the same data but for the type: somebody to sell to needs another right.
    await expect(entrar("PV2", "CLIENTE")).rejects.toMatchObject({ code: "permission-denied" });
  },
);

test("a client's price list stays for who sets no prices, by whatever road he comes", async () => {
  const lista = async (id: string) => (await empresa.read("clientes", id)).lista_precios;
  const mayorista = { lista_precios: "Mayorista", barrio: "Centro" };
  // Sends the same data through the save function and then as a direct merge, so a rule kept on
  // only one of the two roads would show.
  const porAmbosCaminos = async (data: Fields) => {
    await guardar("C3", data);
    await empresa.writeAs(empresa.vendedora, { type: "merge", collection: "clientes", id: "C3", data });
  };
  await porAmbosCaminos(mayorista);
  // The price list is left out without an error and the rest is saved: the district changes, the
  // list stays at `lista-1`.
  expect(await empresa.read("clientes", "C3")).toMatchObject({ lista_precios: "lista-1", barrio: "Centro" });
  // Nor as a contact for a moment, who may be given any.
  await porAmbosCaminos({ tipo_contacto: "BENEFICIARIO_PROVEEDOR" });
  // The step before made him a contact. On his way back to being a client he asks for `Mayorista`
  // again and still gets his old list.
  await guardar("C3", { ...mayorista, tipo_contacto: "CLIENTE" });
  expect(await lista("C3")).toBe("lista-1");

  // Who has none gets the company's first; a contact has none yet, whatever stands there.
  const listasPrecios = [{ id: "primera", nombre: "Primera" }, { id: "Mayorista" }];
  // The list asked for is the second one here, so ending up with `primera` shows that the
  // company's default was applied and not the request.
  await empresa.write("configuracion", "listasPrecios", { items: listasPrecios });
  await empresa.write("clientes", "SIN", { codigo: "SIN", nombre: "Sin lista" });
  const contacto = {
    nombre: "Fletes",
    tipo_contacto: "BENEFICIARIO_PROVEEDOR",
    lista_precios: "Mayorista",
  };
  await empresa.write("clientes", "CONTACTO", { codigo: "CONTACTO", ...contacto });
  for (const id of ["SIN", "CONTACTO"]) {
    await guardar(id, { ...mayorista, tipo_contacto: "CLIENTE" });
    expect(await lista(id)).toBe("primera");
  }
  // The loop has given him a list by now. He is written again without one, to try the direct road
  // from the same start.
  await empresa.write("clientes", "SIN", { codigo: "SIN", nombre: "Sin lista" });
  const directa = { type: "merge", collection: "clientes", id: "SIN", data: mayorista } as const;
  await empresa.writeAs(empresa.vendedora, directa);
  expect(await lista("SIN")).toBe("primera");
  // Nor by a double of a client.
  await guardar("DOBLE", { nombre: "Tienda", ...mayorista }, { createOnly: true });
  expect(await lista("DOBLE")).toBe("primera");
  // An administrator does set prices. C3 keeps `Mayorista` from here on.
  await guardar("C3", mayorista, {}, empresa.admin);
  expect(await lista("C3")).toBe("Mayorista");

  // Who has bought and is a contact by now can be sold to again, at his old prices.
  const comprador = { ...contacto, lista_precios: "lista-1", codigo: "COMPRO", numeroFacturas: 3 };
  await empresa.write("clientes", "COMPRO", comprador);
  await guardar("COMPRO", { ...mayorista, tipo_contacto: "CLIENTE" });
  expect(await empresa.read("clientes", "COMPRO")).toMatchObject({
    lista_precios: "lista-1",
    tipo_contacto: "CLIENTE",
  });
});

test("an edit without an answer is no conflict for the next one", async () => {
  // Read before either edit. Both later attempts send this same version, which the first edit has
  // made out of date.
  const expectedUpdatedAtMs = versionOf((await empresa.store.get("clientes", "C2")) ?? {});
  const requestId = randomUUID();
  await guardar("C2", { celular: "320" }, { requestId, expectedUpdatedAtMs });
  await expect(guardar("C2", { celular: "330" }, { expectedUpdatedAtMs })).rejects.toThrow("Otro usuario");
  // The same edit passes once it names the request that moved the version: the change in between
  // was his own.
  await guardar("C2", { celular: "330" }, { expectedUpdatedAtMs, anteriores: [requestId] });
  expect(await empresa.read("clientes", "C2")).toMatchObject({ celular: "330" });
});

test("two codes that differ only in capitals are one client", async () => {
  await guardar("TiendaSol", { nombre: "Sol" }, { createOnly: true });
  // Without `createOnly` this would otherwise pass for an ordinary save of a new code, so the
  // check can't depend on that option.
  await expect(guardar("TIENDASOL", { nombre: "Otro" })).rejects.toThrow("Ya existe un cliente");
  await expect(guardar("tIENDAsOL", { nombre: "Otro" }, { createOnly: true })).rejects.toThrow(
    "Ya existe un cliente con el código tIENDAsOL.",
  );
});

test("an edit leaves what was not sent, and no visit goes backwards", async () => {
  // The later saves try to move the visit one day back and then far ahead to 2099; neither is
  // taken. The `null` for the telephone is stored, while the name, which was never sent, stays.
  await guardar("C1", { ultimo_visita: "2026-05-10", barrio: "Centro" });
  await guardar("C1", { ultimo_visita: "2026-05-09", telefono: null });
  await guardar("C1", { ultimo_visita: "2099-01-01" });
  expect(await empresa.read("clientes", "C1")).toMatchObject({
    nombre: "Tienda C1",
    ultimo_visita: "2026-05-10",
    barrio: "Centro",
    telefono: null,
  });
});

/**
 * `pedir` is a function so that a request goes out when its own case runs and not while the table
 * is being built.
 */
type Caso = [caso: string, pedir: () => Promise<unknown>, rechazo: { code: string; message: string }];

test.each<Caso>([
  [
    "no code",
    () => guardar("  ", {}),
    { code: "invalid-argument", message: "El cliente no tiene un identificador válido." },
  ],
  [
    "a code that is taken, whatever its case",
    () => guardar("c1", { nombre: "Otro" }, { createOnly: true }),
    { code: "already-exists", message: "Ya existe un cliente con el código c1." },
  ],
  [
    "no right to create",
    () => guardar("N2", { nombre: "N" }, {}, empresa.entregador),
    { code: "permission-denied", message: "No tienes permiso para crear clientes." },
  ],
  [
    "no right to edit",
    () => guardar("C1", { nombre: "N" }, {}, empresa.entregador),
    { code: "permission-denied", message: "No tienes permiso para editar clientes." },
  ],
  [
    "another version",
    () => guardar("C1", {}, { expectedUpdatedAtMs: 1 }),
    {
      code: "failed-precondition",
      message: "Otro usuario modificó este cliente. Actualiza la lista y vuelve a intentarlo.",
    },
  ],
  [
    "the version of one who was deleted meanwhile",
    () => guardar("BORRADO", { nombre: "N" }, { expectedUpdatedAtMs: 1 }),
    {
      code: "failed-precondition",
      message: "Otro usuario modificó este cliente. Actualiza la lista y vuelve a intentarlo.",
    },
  ],
  [
    "no name",
    () => guardar("N2", { nombre: " " }),
    { code: "invalid-argument", message: "El cliente necesita un nombre." },
  ],
  [
    "his name taken away",
    () => guardar("C2", { nombre: " ", nombre_negocio: "" }),
    { code: "invalid-argument", message: "El cliente necesita un nombre." },
  ],
  [
    "his name taken away by a page",
    () =>
      empresa.writeAs(empresa.admin, {
        type: "update",
        collection: "clientes",
        id: "C2",
        data: { nombre: "", nombre_negocio: "" },
      }),
    { code: "invalid-argument", message: "El cliente necesita un nombre." },
  ],
])("no client is saved with %s", async (_caso, pedir, rechazo) => {
  // Code and message are both compared, since several cases share a code and only the message
  // tells which rule refused.
  await expect(pedir()).rejects.toMatchObject(rechazo);
});

test("credit settings are saved once, on the version that was seen", async () => {
  const configurar = (campos: object, quien: Person = empresa.admin) =>
    empresa.call(quien, "configurarCreditoCliente", {
      clienteId: "C2",
      habilitado: true,
      cupo: 500_000,
      dias: 30,
      version: 0,
      ...campos,
    });
  // The settings were seen at version 0 and are stored as version 1.
  const primera = await configurar({});
  expect(primera.configuracion).toMatchObject({ habilitado: true, cupo: 500_000, dias: 30, version: 1 });
  // The same values on version 0 get the first answer again, so a lost answer can be asked for
  // anew. Another limit on that version is a conflict, as the next line shows.
  expect(await configurar({})).toEqual(primera);
  await expect(configurar({ cupo: 1 })).rejects.toThrow("El cupo cambió mientras lo editabas.");
  await expect(configurar({ version: 1, dias: 366 })).rejects.toThrow("El cupo o el plazo no es válido.");
  await expect(configurar({ clienteId: "X" })).rejects.toMatchObject({ code: "not-found" });
  await expect(configurar({}, empresa.vendedora)).rejects.toMatchObject({ code: "permission-denied" });
  // Counts the whole collection: the repeated and the refused requests left no movement. A test
  // placed before this one that writes a receivables movement would upset the number.
  expect(await empresa.store.count("cartera_movimientos")).toBe(1);
});

test("whom a till sells to when nobody is named stays a client, whoever saves him", async () => {
  // She has full access, so the refusals below come from the till and not from a missing right.
  const jefa = await empresa.addPerson({ roleId: "jefa", permissions: ["admin:full_access"] });
  const cambiar = (cambios: object) => guardar("MOSTRADOR", cambios, {}, jefa);
  // Only this setting ties the client to the till; nothing in his own record says so.
  await empresa.write("pos_cajas", "c1", {
    nombre: "Caja del patio",
    activa: true,
    revision: 1,
    configuracion: { ventas: { clientePredeterminadoId: "MOSTRADOR" } },
  });
  // Either change would leave the till with nobody to sell to: he would be inactive, or no longer
  // a client.
  for (const cambios of [{ activo: false }, { tipo_contacto: "BENEFICIARIO_PROVEEDOR" }]) {
    await expect(cambiar(cambios)).rejects.toThrow(
      "Es el cliente de mostrador de Caja del patio. Dale antes otro.",
    );
  }
  expect(await cambiar({ celular: "3105550199" })).toMatchObject({ creado: false });
  const archivo = { lista: "CLIENTES", tabla: leerTabla("Código;Activo\nMOSTRADOR;No") };
  expect(
    await empresa.call(jefa, "cargarListaSeguro", { requestId: randomUUID(), ...archivo }),
  ).toMatchObject({ errores: [{ linea: 2, motivo: expect.stringContaining("Caja del patio") }] });
  // Written again without its configuration, the till no longer names him, and the change that was
  // refused before goes through.
  await empresa.write("pos_cajas", "c1", { nombre: "Caja del patio", activa: true, revision: 2 });
  expect(await cambiar({ activo: false })).toMatchObject({ creado: false });
});

test("a client's new name goes to what he still gets and owes, by whatever road he got it", async () => {
  // Returns the new order's id, by which the order and its invoice in receivables are both looked
  // up below.
  const vender = async (campos: { [campo: string]: unknown } = {}) => {
    const pedido = unPedido([unaLinea("ARROZ", 1)], { clienteId: "C3", ...campos });
    return String((await empresa.call(empresa.admin, "crearPedidoSeguro", pedido)).pedidoId);
  };
  const nombre = async (coleccion: string, id: string) => (await empresa.read(coleccion, id)).clienteNombre;
  const creditoConfiguracion = { habilitado: true, cupo: 100_000, dias: 8, version: 0 };
  // Written straight into the store, as the second sale below asks for credit and C3 needs a limit
  // for it.
  await empresa.store.commit(async (tx) => tx.update("clientes", "C3", { creditoConfiguracion }));
  // One order to be delivered and paid, one delivered on credit, one left open. All three are made
  // while he is still called Tienda C3.
  const [entregado, fiado, pendiente] = [await vender(), await vender({ creditoUsar: true }), await vender()];
  await empresa.mover(entregado, "ENTREGADO", { recaudo: { montoEfectivo: 2_000 } });
  await empresa.mover(fiado, "ENTREGADO", { recaudo: { montoEfectivo: 0 } });
  const visita = { clienteCodigo: "C3", clienteNombre: "Tienda C3" };
  // From here on the documents come in pairs, one still to be done and one finished, so that a
  // rename that reaches too far shows as well.
  await empresa.write("clientes_visitas", "por-hacer", { ...visita, tipo: "Mercaderista" });
  await empresa.write("clientes_visitas", "hecha", { ...visita, tipo: "NO VENTA" });
  const cuenta = cuentaNueva("p", "C3", { nombre: "Tienda C3" }, "2026-05-10");
  await empresa.write("fidelizacion_cuentas", cuenta.id, cuenta);
  const cobro = { cliente_id: "C3", titulo: "Cobrar a Tienda C3" };
  await empresa.write("crm_actividades", "por-llamar", { ...cobro, completada: false });
  await empresa.write("crm_actividades", "llamado", { ...cobro, completada: true });

  const porCargue = (nuevo: string) =>
    empresa.call(empresa.admin, "cargarListaSeguro", {
      requestId: randomUUID(),
      lista: "CLIENTES",
      tabla: leerTabla(`Código;Negocio\nC3;${nuevo}`),
    });
  // Changes the record as a page does, without going through the save function.
  const directo = (nombre_negocio: string) => {
    const cambio = { type: "update", collection: "clientes", id: "C3", data: { nombre_negocio } } as const;
    return empresa.writeAs(empresa.admin, cambio);
  };
  // Each road brings a different name, so no round can pass on what the one before left. The names
  // also contain one another: a title with Tienda El Ocobo must become El Ocobo and then Granero
  // El Ocobo, with no word left over or doubled.
  for (const [llamar, nuevo] of [
    [(nombre_negocio: string) => guardar("C3", { nombre_negocio }), "Tienda El Ocobo"],
    [porCargue, "El Ocobo"],
    [directo, "Granero El Ocobo"],
  ] as const) {
    // Read in every round, because each road has to move the stamp by itself.
    const { creditoUpdatedAt } = await empresa.read("clientes", "C3");
    await llamar(nuevo);
    // Whoever has the receivables open reads them anew.
    expect((await empresa.read("clientes", "C3")).creditoUpdatedAt).not.toBe(creditoUpdatedAt);
    expect(await nombre("pedidos", pendiente)).toBe(nuevo);
    expect(await nombre("cartera_facturas", fiado)).toBe(nuevo);
    expect(await nombre("clientes_visitas", "por-hacer")).toBe(nuevo);
    expect(await nombre("fidelizacion_cuentas", "p_C3")).toBe(nuevo);
    expect((await empresa.read("crm_actividades", "por-llamar")).titulo).toBe(`Cobrar a ${nuevo}`);
    // What is finished keeps the name it was done under, through all three rounds: the call made,
    // the visit paid and the order delivered.
    expect((await empresa.read("crm_actividades", "llamado")).titulo).toBe("Cobrar a Tienda C3");
    expect(await nombre("clientes_visitas", "hecha")).toBe("Tienda C3");
    expect(await nombre("pedidos", entregado)).toBe("Tienda C3");
  }
  // He sells to the company as well.
  const compra = {
    proveedorContactoId: "C3",
    proveedor: "Tienda C3",
    numeroFactura: "F-1",
    mercanciaRecibida: true,
  };
  const lineas = [{ sku: "JABON", cantidad: 1, precioUnitario: 900, ivaPorcentaje: 0 }];
  // The two purchases differ only in what is still owed, 0 and 900, and that alone decides which
  // one takes the new name.
  await empresa.write("facturas_compra", "pagada", { ...compra, lineas, saldoPendiente: 0 });
  await empresa.write("facturas_compra", "debida", { ...compra, lineas, saldoPendiente: 900 });
  // Taken before the rename, because the invoice has to keep this earlier moment for JABON in
  // `costosDesde`. Read afterwards, it could be the time of the rename.
  const { updatedAt } = await empresa.read("facturas_compra", "debida");
  await directo("Fábrica El Ocobo");
  expect(await empresa.read("facturas_compra", "pagada")).toMatchObject({ proveedor: "Tienda C3" });
  expect(await empresa.read("facturas_compra", "debida")).toMatchObject({
    proveedor: "Fábrica El Ocobo",
    costosDesde: { JABON: aMilisegundos(updatedAt) },
  });
  // Gives him back the name of the third round, so the order below is checked against his current
  // name and not the one the purchase took.
  await directo("Granero El Ocobo");
  // It has to be delivered again, to the shop as it is called now.
  await empresa.mover(entregado, "FACTURADO");
  // The order kept Tienda C3 through five renames while it was delivered. Going back to
  // `FACTURADO` makes it open again, and only then does it take the name of the day.
  expect(await nombre("pedidos", entregado)).toBe("Granero El Ocobo");
});
