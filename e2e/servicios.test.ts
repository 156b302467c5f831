/*
 * Drives the client's services, order editor and sign-in against one running server and checks
 * what ends up in its store. A test opens a page for a person with paginaDe, which sets browser
 * globals and loads the client modules afresh, acts through it, and reads results back with stored
 * or existencia. The server and the product ARROZ outlive each test, so stock is compared with a
 * figure taken within the test, not with the seeded 100. The next paginaDe call replaces the
 * globals, so work on one page ends before another is opened.
 */
import "fake-indexeddb/auto";
import { randomUUID } from "node:crypto";
import { afterEach, expect, test, vi } from "vitest";
import WebSocket from "ws";
import { MENSAJES } from "#domain/configuracion/mensajes";
import type { Pedido } from "#domain/pedidos/pedido";
import { diaEnBogota } from "#domain/tiempo";
import type { SignInAttempt } from "../client/auth/login/signIn";
import { createUser } from "../server/identity/accounts";
import { hashPassword } from "../server/identity/passwords";
import { forThisFile } from "../server/testing/forThisFile";
import type { Person } from "../server/testing/testCompany";
import { startTestServer } from "../server/testing/testServer";

/** What the pages ask for, through their own services and the real server: the roads on which money and goods move. */

class PageSocket extends WebSocket {
  constructor(address: string) {
    super(address);
    // Node's event emitters throw when an "error" event has no listener, so without this empty one
    // a refused connection would surface as an uncaught exception instead of a close.
    this.on("error", () => undefined); // A browser reports a failed connection by closing it.
  }
}

const server = await forThisFile(startTestServer);
const admin = await server.addPerson({
  userId: "ana",
  roleId: "administrador",
  permissions: ["admin:full_access"],
});
const entregador = await server.addPerson({
  userId: "ener",
  roleId: "entregador",
  permissions: ["entregas:registrar"],
});
// Seeded once, before any test runs. The names tie together: clients are given list id l1, whose
// nombre General is the key under precios, so a unit of ARROZ costs 2000, the price that pedidoDe
// writes.
await server.host().store.commit(async (tx) => {
  const numeraciones = [{ id: "fv", prefijo: "FV", siguienteNum: 1, activa: true }];
  tx.set("configuracion", "maestroNumeraciones", { numeraciones });
  tx.set("configuracion", "listasPrecios", { items: [{ id: "l1", nombre: "General", activa: true }] });
  tx.set("productos", "ARROZ", {
    sku: "ARROZ",
    nombre: "Arroz",
    activo: true,
    costo: 1000,
    stock_disponible: 100,
    precios: { General: { precio_base: 2000 } },
  });
});
// Restores the real globals, which also drops a fetch replacement that perderRespuestaDe left
// waiting.
afterEach(() => vi.unstubAllGlobals());

/** The services as the page of this person has them; without one, as the login screen does. */
async function paginaDe(persona?: Person) {
  // Clears the module cache, so the imports below build client modules with no state from an
  // earlier page. The stubs come before them because a module may read globals while it loads.
  vi.resetModules();
  vi.stubGlobal("WebSocket", PageSocket);
  vi.stubGlobal("location", { origin: server.url });
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("document", Object.assign(new EventTarget(), { getElementById: () => null }));
  vi.stubGlobal("navigator", { onLine: true });
  vi.stubGlobal("localStorage", memoryStorage());
  vi.stubGlobal("sessionStorage", memoryStorage());
  if (persona) {
    const { token, uid, userId } = persona;
    // Stored before client/data is imported, so the session is there when the client starts. The
    // second entry says admin for everyone, even the delivery person; real permissions were given
    // to addPerson.
    localStorage.setItem("talvo_backend_session:production", JSON.stringify({ token, uid, email: "x" }));
    sessionStorage.setItem("app_session_secure_v1", JSON.stringify({ user: userId, role: "admin" }));
  }
  const data = await import("../client/data");
  await data.waitForAuthReady();
  return {
    data,
    clientes: await import("../client/services/clientes"),
    pedidos: await import("../client/services/pedidos"),
    compras: await import("../client/services/compras"),
    bodegas: await import("../client/services/inventario/estadoBodegas"),
    entregas: await import("../client/services/entregas"),
    visitas: await import("../client/services/visitas"),
  };
}

/**
 * A missing key or index gives null, as in a browser, and key(index) follows insertion order.
 */
function memoryStorage(): Pick<Storage, "getItem" | "setItem" | "removeItem" | "key" | "length"> {
  const entries = new Map<string, string>();
  return {
    getItem: (key) => entries.get(key) ?? null,
    setItem: (key, value) => void entries.set(key, value),
    removeItem: (key) => void entries.delete(key),
    key: (index) => [...entries.keys()][index] ?? null,
    // A getter, so the count follows later writes; a plain property would stay at 0.
    get length() {
      return entries.size;
    },
  };
}

/**
 * Throws for an absent document, so a wrong id fails by name. A test that expects absence asks the
 * store directly.
 */
const stored = async (collection: string, id: string) => {
  const data = await server.host().store.get(collection, id);
  if (!data) throw new Error(`There is no ${collection}/${id}.`);
  return data;
};
const existencia = async () => (await stored("productos", "ARROZ")).stock_disponible;

async function unCliente({ clientes }: Awaited<ReturnType<typeof paginaDe>>): Promise<string> {
  const codigo = `C-${randomUUID().slice(0, 8)}`;
  await clientes.guardarClienteSeguro(
    codigo,
    { nombre: "Tienda", lista_precios: "l1" },
    { createOnly: true },
  );
  return codigo;
}

const pedidoDe = (clienteId: string, unidades: number): Pedido => ({
  clienteId,
  items: [{ sku: "ARROZ", precio: 2000, unidades, subtotal: 2000 * unidades }],
  total: 2000 * unidades,
});

test("a client is created once, and saved by the version that was seen", async () => {
  const pagina = await paginaDe(admin);
  const codigo = await unCliente(pagina);
  const { guardarClienteSeguro, configurarCreditoCliente } = pagina.clientes;
  await expect(guardarClienteSeguro(codigo, { nombre: "Otra" }, { createOnly: true })).rejects.toThrow(
    `Ya existe un cliente con el código ${codigo}.`,
  );
  // Saved without an expected version, this returns the stamp of the new one. The next save sends
  // that stamp and passes, which moves the version on, so the third, sending the same stamp, is
  // refused.
  const { updatedAtMs } = await guardarClienteSeguro(codigo, { barrio: "Centro" });
  await guardarClienteSeguro(codigo, { barrio: "Norte" }, { expectedUpdatedAtMs: updatedAtMs });
  await expect(
    guardarClienteSeguro(codigo, { barrio: "Sur" }, { expectedUpdatedAtMs: updatedAtMs }),
  ).rejects.toThrow("Otro usuario modificó este cliente.");
  // Credit carries a version of its own that counts up: 0 is sent as the version seen and 1 comes
  // back.
  const credito = { habilitado: true, cupo: 500_000, dias: 8, version: 0 };
  expect(await configurarCreditoCliente(codigo, credito)).toMatchObject({ version: 1 });
  // Norte shows that the refused Sur wrote nothing, and Tienda that a save with only barrio leaves
  // the name alone.
  expect(await stored("clientes", codigo)).toMatchObject({ barrio: "Norte", nombre: "Tienda" });
});

test("an order that is sent twice is one, and gives its goods back when it is voided and deleted", async () => {
  const pagina = await paginaDe(admin);
  const clienteId = await unCliente(pagina);
  const { actualizarEstadoPedido, actualizarPedido, eliminarPedido, enviarPedido } = pagina.pedidos;
  const antes = Number(await existencia());
  // The request id is what makes two sends the same order: the second returns the first answer,
  // and stock falls by 3, not 6.
  const borrador = { requestId: randomUUID() };
  const primero = await enviarPedido(pedidoDe(clienteId, 3), borrador);
  expect(await enviarPedido(pedidoDe(clienteId, 3), borrador)).toEqual(primero);
  expect(await existencia()).toBe(antes - 3);

  const { pedidoId, updatedAtMs: expectedUpdatedAtMs } = primero;
  // Going from 3 to 5 units takes only the 2 extra, so stock stands at antes - 5, not antes - 8.
  // The first answer's stamp is now old, and the next change is refused.
  await actualizarPedido(pedidoId, pedidoDe(clienteId, 5), { expectedUpdatedAtMs });
  expect(await existencia()).toBe(antes - 5);
  await expect(actualizarPedido(pedidoId, { notas: "x" }, { expectedUpdatedAtMs })).rejects.toThrow(
    "Otro usuario modificó este pedido.",
  );

  // Read again because the edit changed the order; the id is added for the calls that take it
  // whole.
  const actual = { ...(await pagina.data.backendDb.get("pedidos", pedidoId)), id: pedidoId };
  await actualizarEstadoPedido(pedidoId, "ANULADO", { motivo: "Error de digitación" }, actual);
  expect(await existencia()).toBe(antes);
  await eliminarPedido(actual);
  expect(await server.host().store.get("pedidos", pedidoId)).toBeNull();
});

test("an order whose answer was lost is one invoice, with what was changed since", async () => {
  const pagina = await paginaDe(admin);
  const codigo = await unCliente(pagina);
  const antes = Number(await existencia());
  const { avisos, componer, cambiarUnidades, guardar, esElHallado, vista } = await abrirEditor(codigo);
  const facturas = async () => {
    const filters = [{ field: "clienteId", operator: "==", value: codigo } as const];
    return (await server.host().store.query({ collection: "pedidos", filters })).length;
  };

  // The server stores the order but its answer is dropped, so the editor warns and stays open.
  // Saving again repeats the request id, which gives success and still one invoice with 3 units
  // taken.
  componer(3);
  perderRespuestaDe("crearPedidoSeguro");
  await guardar();
  expect(avisos.at(-1)).toMatch(/^warning: No llegó la respuesta del servidor/);
  expect(vista()).toBe("ADMIN_PEDIDO_CREATE");
  await guardar();
  expect(avisos.at(-1)).toMatch(/^success: Pedido FV\d+ creado con éxito\.$/);
  expect(vista()).toBe("PEDIDOS_LIST");
  expect([await facturas(), await existencia()]).toEqual([1, antes - 3]);

  // Here the units change between the lost save and the next one. The lost save took one unit, 3 +
  // 1 = 4, and the retry adds no invoice and leaves the change out. Confirming the found order
  // applies it: 3 + 2 = 5, still with two invoices.
  componer(1);
  perderRespuestaDe("crearPedidoSeguro");
  await guardar();
  cambiarUnidades(2);
  await guardar();
  expect([await facturas(), await existencia()]).toEqual([2, antes - 4]);
  await esElHallado();
  expect(vista()).toBe("PEDIDOS_LIST");
  expect([await facturas(), await existencia()]).toEqual([2, antes - 5]);
});

/** The office's order editor on this page, and what it tells the person. */
async function abrirEditor(cliente: string) {
  // Imported after paginaDe, so the editor uses the same module instances as the open page; a
  // reset in between would give it a separate state.
  const { cambiar, raiz } = await import("../client/app/estado/raiz");
  const { EDITOR_VACIO } = await import("../client/app/estado/oficina");
  const { manejadoresEditor } = await import("../client/app/manejadores/editorPedido");
  const { alertDialogRef, setMessageOverrides } = await import("../client/ui/notifier");
  const avisos: string[] = [];
  alertDialogRef.current = {
    show: (texto, tipo) => avisos.push(`${tipo}: ${texto}`),
    confirm: () => undefined,
  };
  setMessageOverrides(MENSAJES);
  const { leerSesionGuardada } = await import("../client/auth/storedSession");
  // Reads the session that paginaDe wrote to storage, so the page must have been opened for a
  // person.
  cambiar("sesion", { sesion: leerSesionGuardada() });
  cambiar("bases", { clientes: [{ id: cliente, codigo: cliente, nombre: "Tienda" }] });
  // Passes the lines and nothing else, so the request id that componer chose is still the one sent
  // on the next save.
  const cambiarUnidades = (unidades: number) =>
    cambiar("editorPedido", { ordenActual: pedidoDe(cliente, unidades).items ?? [] });
  const componer = (unidades: number) => {
    cambiar("vistas", { vistaAdministrativa: "ADMIN_PEDIDO_CREATE" });
    cambiar("editorPedido", {
      ...EDITOR_VACIO,
      requestIdPedido: randomUUID(),
      editingPedidoClienteId: cliente,
      editingPedidoCreadoPor: "administrativo",
    });
    cambiarUnidades(unidades);
  };
  const guardar = () => manejadoresEditor.handleAdminSaveNewPedido();
  const esElHallado = () => manejadoresEditor.handleAdminPedidoHallado(true);
  return {
    avisos,
    componer,
    cambiarUnidades,
    guardar,
    esElHallado,
    vista: () => raiz().vistas.vistaAdministrativa,
  };
}

/** The server does what it is asked, and the page never hears of it. */
function perderRespuestaDe(funcion: string): void {
  // Works once. The real call is awaited first, so the server has already answered; then a request
  // that names funcion in its URL or body has the real fetch put back, so that a retry goes
  // through, and fails.
  const real = globalThis.fetch;
  vi.stubGlobal("fetch", async (...solicitud: Parameters<typeof fetch>) => {
    const respuesta = await real(...solicitud);
    if (!String(solicitud[0]).includes(funcion) && !String(solicitud[1]?.body).includes(funcion))
      return respuesta;
    vi.stubGlobal("fetch", real);
    throw new TypeError("network error");
  });
}

test("a purchase brings its goods and leaves nothing to be confirmed", async () => {
  const { compras, bodegas } = await paginaDe(admin);
  const antes = Number(await existencia());
  const { facturaId, deltaBySku } = await compras.guardarFacturaCompra(
    {
      proveedor: "Molino",
      fecha: diaEnBogota(Date.now()),
      mercanciaRecibida: true,
      total: 23_800,
      lineas: [{ sku: "ARROZ", cantidad: 20, precioUnitario: 1000 }],
    },
    { expectedFacturaExists: false },
  );
  expect(deltaBySku).toEqual({ ARROZ: 20 });
  expect(await existencia()).toBe(antes + 20);
  // Stock is already up by 20, so nothing may be left in pendiente waiting for a second step.
  expect(await bodegas.readWarehouseInventoryState()).toMatchObject({ pendiente: null });
  await compras.eliminarFacturaCompra(facturaId);
  expect(await existencia()).toBe(antes);
});

test("a delivery person starts his route, delivers once and closes it", async () => {
  const oficina = await paginaDe(admin);
  const clienteId = await unCliente(oficina);
  const { pedidoId } = await oficina.pedidos.enviarPedido(pedidoDe(clienteId, 2));
  const { manifiestoId } = (await oficina.data.backendFunctions.call("crearManifiestoSeguro", {
    requestId: randomUUID(),
    entregadorId: entregador.userId,
    pedidosIds: [pedidoId],
    tipoDespacho: "URBANO",
    fecha: diaEnBogota(Date.now()),
  })) as { manifiestoId: string };

  const { entregas } = await paginaDe(entregador);
  const seen = vi.fn();
  // seen is passed for both callbacks, so a call of either kind counts as the latest. The poll
  // passes only once the latest call carries this one order and true.
  const stop = entregas.subscribeManifestOrders(entregador.userId, manifiestoId, seen, seen);
  await expect.poll(() => seen).toHaveBeenLastCalledWith([expect.objectContaining({ id: pedidoId })], true);
  stop();
  await entregas.startDeliveryManifest(manifiestoId);
  // The money agrees with the goods: 2 units at 2000 make 4000, all of it in cash, so
  // montoEfectivo plus montoTransferencia equals monto.
  const entrega = {
    pedidoId,
    clienteId,
    clienteNombre: "Tienda",
    entregadorId: entregador.userId,
    entregadorNombre: "ener",
    fecha: new Date().toISOString(),
    npsScore: 5,
    observaciones: "",
    estadoFinal: "ENTREGADO_TOTAL" as const,
    items: [
      {
        sku: "ARROZ",
        nombre: "Arroz",
        presentacion: "",
        cantidadSolicitada: 2,
        cantidadEntregada: 2,
        precio: 2000,
        causaNovedad: "OK" as const,
      },
    ],
    recaudo: {
      monto: 4000,
      metodo: "EFECTIVO" as const,
      cuentaEfectivo: "1105",
      cuentaTransferencia: "",
      montoEfectivo: 4000,
      montoTransferencia: 0,
    },
    createdAt: null,
  };
  const requestId = randomUUID();
  await entregas.enviarRegistroEntrega(entrega, requestId);
  await entregas.enviarRegistroEntrega(entrega, requestId);
  await entregas.finalizeDeliveryManifest(manifiestoId);
  expect(await stored("pedidos", pedidoId)).toMatchObject({ estado: "ENTREGADO" });
  expect(await stored("manifiestos_entrega", manifiestoId)).toMatchObject({ estado: "FINALIZADO" });
  const registros = await server.host().store.query({
    collection: "registros_entregas",
    filters: [{ field: "pedidoId", operator: "==", value: pedidoId }],
  });
  expect(registros).toHaveLength(1);
});

test("a visit that is asked for twice is one, and can be planned and completed", async () => {
  // Her name is taken from her profile, whatever her page calls her.
  const profile = { displayName: "Vera" };
  const vendedor = await server.addPerson({ userId: "vera", roleId: "vendedor", permissions: [], profile });
  const mercaderista = await server.addPerson({
    userId: "mera",
    roleId: "mercaderista",
    permissions: ["visitas:ver"],
  });
  const codigo = await unCliente(await paginaDe(admin));
  const cliente = { codigo, nombre: "Tienda" };
  const cuando = { fecha: "2030-05-06", hora: "10:00", motivo: "Exhibición", comentario: "" };

  const ventas = await paginaDe(vendedor);
  const solicitud = {
    requestId: randomUUID(),
    cliente,
    ...cuando,
    actor: { id: vendedor.userId, nombre: "Vera", rol: "Vendedor" },
  };
  const { id } = await ventas.visitas.requestMerchandiserVisit(solicitud);
  expect((await ventas.visitas.requestMerchandiserVisit(solicitud)).id).toBe(id);

  const oficina = await paginaDe(admin);
  // Passing the existing ids makes this plan the visit the seller asked for and not a new one. The
  // activity id is the visit id plus __mercadeo.
  await oficina.visitas.scheduleMerchandiserVisit({
    cliente,
    ...cuando,
    existingVisitId: id,
    existingActivityId: `${id}__mercadeo`,
    mercaderistaId: mercaderista.userId,
    mercaderistaNombre: "Mera",
    actorId: "ana",
    actorName: "Ana",
    clearClientScheduleFields: true,
  });
  const campo = await paginaDe(mercaderista);
  await campo.visitas.completarVisitaMercaderista({
    visitaId: id,
    clienteId: codigo,
    clienteCodigo: codigo,
    comentario: "Todo en orden",
  });
  // One document gathers the work of three people: it still names Vera, who asked, as the one who
  // assigned it, although Ana did the planning.
  expect(await stored("clientes_visitas", id)).toMatchObject({
    estado: "Finalizada",
    asignadoPorNombre: "Vera",
    mercaderistaNombre: "Mera",
  });
});

test("people sign in with their names, and whoever is refused has no session", async () => {
  const passwordHash = await hashPassword("clave segura");
  const { loginDomain } = server.host().settings.page;
  await server.host().store.commit(async (tx) => {
    tx.set("roles", "supervisor", { nombre: "Supervisor", permissions: [] });
    // Both accounts share one password hash, so the second is refused for activo: false and not
    // for its password.
    const cuenta = { username: "José Pérez", roleId: "supervisor", passwordHash };
    await createUser(tx, loginDomain, { ...cuenta, profile: { displayName: "José" } });
    const inactiva = { ...cuenta, username: "antigua", profile: { activo: false } };
    await createUser(tx, loginDomain, inactiva);
  });

  const { data } = await paginaDe();
  const { signIn } = await import("../client/auth/login/signIn");
  const directorio = await import("../client/auth/usersDirectory");
  const onLogin = vi.fn(async () => undefined);
  // Starts from an attempt that succeeds, so each refusal below has a single cause. The name is
  // typed in lower case although the account was created as José Pérez.
  const enter = (attempt: Partial<SignInAttempt>) =>
    signIn(
      { username: "josé pérez", password: "clave segura", tile: "supervisor", remember: false, ...attempt },
      {
        loginDomain,
        auth: data.backendAuth,
        documents: data.backendDb,
        ...directorio,
        onLogin,
        configureAuthPersistence: async () => undefined,
        cacheRole: () => undefined,
        reportProgress: () => undefined,
      },
    );
  const refusals: [Partial<SignInAttempt>, string][] = [
    [{ password: "otra" }, "Usuario o contraseña incorrectos."],
    [{ username: "antigua" }, "Este usuario esta inactivo."],
    [{ tile: "vendedor" }, "El rol seleccionado no coincide con el usuario. Elige Supervisor."],
  ];
  for (const [attempt, message] of refusals) {
    expect(await enter(attempt)).toEqual({ opened: false, message });
    expect(data.backendAuth.currentUser).toBeNull();
  }
  expect(await enter({})).toEqual({ opened: true });
  expect(onLogin).toHaveBeenCalledWith(
    expect.objectContaining({ role: "supervisor", displayName: "José" }),
    expect.anything(),
    false,
    undefined,
  );
});
