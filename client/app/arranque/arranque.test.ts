// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { Fields } from "#domain/documents";
import { contarEnEspera } from "../../services/enEspera";
import { alertDialogRef } from "../../ui/notifier";
import { planDeBase } from "../carga/basesDeVista";
import { cambiar, raiz, reiniciarRaiz } from "../estado/raiz";
import { appUsable, recibePedidos } from "../estado/sesion";
import { entrarPorModulo, volverALaOficina } from "../navegacion/acceso";
import { cerrarSesion, permitirRevocacion, revocarSesion, salirDeSesion } from "./cierre";
import { alinearSesion, vigilarIdentidad } from "./identidad";
import { ingresar } from "./ingreso";
import { restaurarSesion } from "./restaurar";
import { fijarVistaDeEntrada } from "./vistaDeEntrada";

const servidor = vi.hoisted(() => ({
  cuenta: null as { uid: string } | null,
  documentos: new Map<string, Fields>(),
  leer: async (coleccion: string, id: string): Promise<Fields | null> =>
    servidor.documentos.get(`${coleccion}/${id}`) ?? null,
  signOut: vi.fn(async () => undefined),
  /** Tells whoever watches a document what stands there now. */
  avisar: new Map<string, (data: Fields) => void>(),
}));

// What the list of people reads by itself comes from the same documents.
vi.mock("../../data/backendSession", async (original) => ({
  ...(await original<typeof import("../../data/backendSession")>()),
  backendDb: { get: (coleccion: string, id: string) => servidor.leer(coleccion, id) },
}));
vi.mock("../../data", async (original) => ({
  ...(await original<typeof import("../../data")>()),
  waitForAuthReady: async () => undefined,
  signOutBackend: servidor.signOut,
  backendAuth: {
    get currentUser() {
      return servidor.cuenta;
    },
    onChange(alCambiar: (cuenta: typeof servidor.cuenta) => void) {
      alCambiar(servidor.cuenta);
      return () => undefined;
    },
  },
  backendDb: {
    get: (coleccion: string, id: string) => servidor.leer(coleccion, id),
    listenDocument(coleccion: string, id: string, avisar: (documento: object) => void) {
      servidor.avisar.set(`${coleccion}/${id}`, (data) => avisar({ data, fromCache: false }));
      return () => undefined;
    },
  },
}));
vi.mock("./modulosDeRol", () => ({ precargarModulo: async () => undefined }));
vi.mock("../datos/feedPedidos", () => ({ cerrarFeedPedidos: async () => undefined }));

const SESION = { user: "u1", role: "admin", roleId: "jefe", displayName: "Ana" } as const;
const CLAVE = "app_session_secure_v1";
const leerDocumento = servidor.leer;

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  vi.spyOn(console, "warn").mockImplementation(() => {});
  servidor.cuenta = { uid: "c1" };
  servidor.leer = leerDocumento;
  servidor.documentos = new Map<string, Fields>([
    ["auth_users/c1", { userId: "u1", active: true }],
    ["roles/jefe", { nombre: "Jefe", permissions: ["pos:ver"] }],
  ]);
  permitirRevocacion();
});

const restaurar = () =>
  restaurarSesion({ signal: new AbortController().signal, establecerRolAsignado: () => undefined });

describe("a stored session", () => {
  beforeEach(() => {
    localStorage.setItem(CLAVE, JSON.stringify(SESION));
    reiniciarRaiz();
  });

  test("opens when its account is his", async () => {
    expect(raiz().sesion.restaurando).toBe(true);
    await restaurar();
    expect(raiz().sesion).toMatchObject({ sesion: SESION, restaurando: false });
  });

  test("opens although the server doesn't say in time whose the account is", async () => {
    vi.useFakeTimers();
    servidor.leer = () => new Promise(() => {});
    const abierta = restaurar();
    await vi.advanceTimersByTimeAsync(5000);
    expect(raiz().sesion.sesion).toMatchObject(SESION);
    await vi.advanceTimersByTimeAsync(8000);
    await abierta;
  });

  test("opens at once without a network", async () => {
    vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
    servidor.leer = () => new Promise(() => {});
    void restaurar();
    await expect.poll(() => raiz().sesion.sesion).toMatchObject(SESION);
  });

  test.each([
    ["is ended when its account belongs to somebody else", { userId: "u2" }, { uid: "c1" }, null],
    ["is ended when its account is switched off", { userId: "u1", active: false }, { uid: "c1" }, null],
    ["waits for the next start when the server knows nobody", { userId: "u1" }, null, JSON.stringify(SESION)],
  ])("%s", async (_caso, indice, cuenta, guardada) => {
    servidor.documentos.set("auth_users/c1", indice);
    servidor.cuenta = cuenta;
    await restaurar();
    expect(raiz().sesion).toMatchObject({ sesion: null, restaurando: false });
    expect(localStorage.getItem(CLAVE)).toBe(guardada);
  });
});

describe("signing in", () => {
  beforeEach(reiniciarRaiz);

  test("to the office, a cashier still gets to his till, stays there after a reload, and gets back", async () => {
    await ingresar(SESION, () => undefined, true, undefined);
    entrarPorModulo("POS");
    expect(raiz().vistas.vistaAdministrativa).toBe("POS");
    reiniciarRaiz();
    expect(raiz().sesion.accesoOperativo).toEqual({ usuario: "u1", destino: "POS", desdeOficina: true });
    cambiar("sesion", { sesion: SESION });
    volverALaOficina();
    reiniciarRaiz();
    expect(raiz().sesion.accesoOperativo).toBeNull();
  });

  test("tells how far it is, and keeps the session for as long as it was asked to", async () => {
    const avance: number[] = [];
    await ingresar(SESION, (parte) => avance.push(parte), false, undefined);
    expect(avance).toEqual(avance.toSorted((a, b) => a - b));
    expect([avance[0], ...avance.slice(-2)]).toEqual([42, 90, 100]);
    expect(localStorage.getItem(CLAVE)).toBeNull();
    expect(sessionStorage.getItem(CLAVE)).toBe(JSON.stringify(SESION));
    await ingresar(SESION, () => undefined, true, undefined);
    expect(localStorage.getItem(CLAVE)).toBe(JSON.stringify(SESION));
  });

  test("by a tile opens that module alone, also after the page was loaded again", async () => {
    await ingresar(SESION, () => undefined, true, "POS");
    expect(raiz().vistas.vistaAdministrativa).toBe("POS");
    sessionStorage.clear();
    reiniciarRaiz();
    expect(raiz().sesion.accesoOperativo).toEqual({ usuario: "u1", destino: "POS" });
    const dejar = fijarVistaDeEntrada();
    await restaurar();
    // The till goes on following what it sells and to whom.
    const seguidas = () => [planDeBase(raiz(), "clientes").seguir, planDeBase(raiz(), "productos").seguir];
    expect(seguidas()).toEqual([true, true]);
    cambiar("vistas", { vistaAdministrativa: "DASHBOARD" });
    expect(seguidas()).toEqual([true, true]);
    dejar();
  });

  test.each([
    ["his role isn't there", { ...SESION, roleId: "otro" }, undefined, /permisos del rol/],
    ["he may not use the module he chose", SESION, "CARTERA" as const, /no tiene permiso/],
  ])("is refused when %s, and nothing is kept", async (_caso, sesion, destino, mensaje) => {
    await expect(ingresar(sesion, () => undefined, true, destino)).rejects.toThrow(mensaje);
    expect(localStorage.getItem(CLAVE)).toBeNull();
    expect(raiz().sesion.sesion).toBeNull();
  });
});

test("a session that ended while the page was still opening doesn't stay open without an account", async () => {
  reiniciarRaiz();
  await ingresar(SESION, () => undefined, true, undefined);
  servidor.cuenta = null;
  const avisos: string[] = [];
  alertDialogRef.current = { show: (texto) => void avisos.push(texto), confirm: vi.fn() };
  const dejar = contarEnEspera(() => "1 pedido por enviar");
  vigilarIdentidad("u1")();
  dejar();
  expect(raiz().sesion.sesion).toBeNull();
  // He may have been switched off, and nobody else knows of it.
  expect(avisos).toEqual([expect.stringContaining("Aún tienes 1 pedido por enviar en este teléfono")]);
});

test("an open session follows the person's new role, on the device too", async () => {
  reiniciarRaiz();
  await ingresar(SESION, () => undefined, true, undefined);
  const persona = { id: "u1", username: "ana", displayName: "Ana Ruiz", roleId: "vendedor" };
  cambiar("personas", { usuarios: [persona] });
  alinearSesion();
  const alineada = { user: "u1", role: "vendedor", roleId: "vendedor", displayName: "Ana Ruiz" };
  expect(raiz().sesion.sesion).toEqual(alineada);
  expect(JSON.parse(localStorage.getItem(CLAVE) ?? "")).toEqual(alineada);
});

test("a cashier's new role comes by his profile, since nobody at the till follows the list of people", async () => {
  reiniciarRaiz();
  await ingresar(SESION, () => undefined, true, "POS");
  const dejar = vigilarIdentidad("u1");
  servidor.avisar.get("usuarios/u1")?.({ username: "ana", roleId: "vendedor_2" });
  alinearSesion();
  expect(raiz().sesion.sesion).toMatchObject({ roleId: "vendedor_2", role: "vendedor" });
  dejar();
});

test("a profile that is told again, as whenever the network returns, leaves the list of people alone", async () => {
  reiniciarRaiz();
  await ingresar(SESION, () => undefined, true, undefined);
  const dejar = vigilarIdentidad("u1");
  const avisar = () => servidor.avisar.get("usuarios/u1")?.({ username: "ana", roleId: "admin" });
  avisar();
  const { usuarios } = raiz().personas;
  expect(usuarios).toHaveLength(1);
  avisar();
  expect(raiz().personas.usuarios).toBe(usuarios);
  dejar();
});

test("who may see all orders from now on gets them in the view that he has open", async () => {
  reiniciarRaiz();
  await ingresar(SESION, () => undefined, true, undefined);
  const ana = { id: "u1", username: "ana", displayName: "Ana", roleId: "analista" };
  cambiar("personas", { usuarios: [ana], cargandoUsuarios: false });
  const rol = { id: "analista", nombre: "Analista", permissions: ["kpi:ver_global"], expenseAccounts: [] };
  cambiar("sesion", { rolAsignado: rol, rolListo: true });
  const dejar = vigilarIdentidad("u1");
  expect(recibePedidos(raiz())).toBe(false);
  servidor.avisar.get("usuarios/u1")?.({ ...ana, puede_ver_todos_pedidos: true });
  expect(recibePedidos(raiz())).toBe(true);
  dejar();
});

test("the office can be worked with once its view stands; only the first one waits for the figures", async () => {
  reiniciarRaiz();
  await ingresar(SESION, () => undefined, true, undefined);
  cambiar("carga", { inicioAdminListo: true });
  cambiar("kpis", { resuelto: false });
  expect(appUsable(raiz())).toBe(false);
  // Nobody loads them for a view that doesn't show them.
  cambiar("vistas", { vistaAdministrativa: "CLIENTES_LIST" });
  expect(appUsable(raiz())).toBe(true);
});

test("what the device keeps of somebody else stays when a session changes", async () => {
  reiniciarRaiz();
  await ingresar(SESION, () => undefined, false, undefined);
  const otra = JSON.stringify({ ...SESION, user: "u2" });
  localStorage.setItem(CLAVE, otra);
  cambiar("personas", {
    usuarios: [{ id: "u1", username: "ana", displayName: "Ana Ruiz", roleId: "vendedor" }],
  });
  alinearSesion();
  expect(JSON.parse(sessionStorage.getItem(CLAVE) ?? "")).toMatchObject({ user: "u1", role: "vendedor" });
  expect(localStorage.getItem(CLAVE)).toBe(otra);
});

test("leaving forgets the session and is done once, however often the button is pressed", async () => {
  reiniciarRaiz();
  await ingresar(SESION, () => undefined, true, "POS");
  servidor.signOut.mockClear();
  await Promise.all([cerrarSesion(), cerrarSesion()]);
  expect(servidor.signOut).toHaveBeenCalledTimes(1);
  expect(localStorage.getItem(CLAVE)).toBeNull();
  expect(raiz()).toMatchObject({
    sesion: { sesion: null, accesoOperativo: null },
    vistas: { vistaAdministrativa: "DASHBOARD" },
  });
});

test("a cashier is asked before he leaves a sale behind that nobody else sees", () => {
  reiniciarRaiz();
  const accesoOperativo = { destino: "POS", usuario: SESION.user } as const;
  cambiar("sesion", { sesion: SESION, accesoOperativo });
  const confirm = vi.fn();
  alertDialogRef.current = { show: () => undefined, confirm };
  const dejar = contarEnEspera(() => "1 venta sin confirmar");
  salirDeSesion();
  dejar();
  expect(confirm.mock.calls.map(([texto]) => texto)).toEqual([
    "¿Cerrar sesión? Aún tienes 1 venta sin confirmar en este equipo.",
  ]);
});

test.each([
  ["who signs out", () => cerrarSesion()],
  ["whose account doesn't count any more", () => revocarSesion({ avisar: false })],
])("whoever signs in after somebody %s finds nothing open over his screen", async (_quien, terminar) => {
  reiniciarRaiz();
  permitirRevocacion();
  const { menu, mapa } = raiz();
  cambiar("sesion", { sesion: SESION });
  cambiar("menu", { abierto: true, avisos: true });
  cambiar("mapa", { cliente: { codigo: "C1", nombre: "Tienda" } });
  await terminar();
  expect(raiz()).toMatchObject({ menu, mapa });
});

test.each([
  ["vendedor", true],
  ["entregador", true],
  ["mercaderista", true],
  ["admin", false],
] as const)(
  "a %s is asked before he leaves, and told what stays on his phone: %s",
  async (role, sePregunta) => {
    reiniciarRaiz();
    cambiar("sesion", { sesion: { ...SESION, role, roleId: role } });
    servidor.signOut.mockClear();
    const preguntas: string[] = [];
    let confirmar = () => {};
    alertDialogRef.current = {
      show: () => undefined,
      confirm(texto, alConfirmar) {
        preguntas.push(texto);
        confirmar = alConfirmar ?? confirmar;
      },
    };
    const dejar = contarEnEspera(() => "3 pedidos por enviar");
    salirDeSesion();
    dejar();
    const pregunta =
      "¿Cerrar sesión? Sin señal no podrás volver a entrar. Aún tienes 3 pedidos por enviar en este teléfono.";
    expect(preguntas).toEqual(sePregunta ? [pregunta] : []);
    expect(servidor.signOut).toHaveBeenCalledTimes(sePregunta ? 0 : 1);
    confirmar();
    await expect.poll(() => raiz().sesion.sesion).toBeNull();
  },
);
