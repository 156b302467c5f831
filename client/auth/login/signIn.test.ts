/*
 * Runs signIn against a company held in memory: documents by path, a sign-in that succeeds or
 * fails on demand, and a list of what was written. A test starts from one correctly linked person,
 * replaces the documents that matter to its case and makes an attempt. It then looks at three
 * things: the result, whether a session was left open, and what was written. Tables cover the
 * refusals, the backend's error codes and the ways in.
 */
import { describe, expect, test, vi } from "vitest";
import type { Fields, WriteFields } from "#domain/documents";
import { asBackend, type PlainBatch } from "../../testing/plainDocuments";
import { type SignInAttempt, SignInRefusal, type SignInServices, signIn } from "./signIn";

/**
 * An Error makes reading that path fail, and null makes the document absent.
 */
type Documents = { [path: string]: Fields | Error | null };

const EMAIL = "ana.maria@empresa.test";
/**
 * Entry, profile and role agree with one another, so a sign-in with these documents has nothing to
 * bring into step.
 */
const LINKED: Documents = {
  "auth_users/uid-1": {
    userId: "ana",
    roleId: "vendedor_2",
    username: "Ana María",
    authEmail: EMAIL,
    active: true,
  },
  "usuarios/ana": { username: "Ana María", displayName: "Ana", roleId: "vendedor_2" },
  "roles/vendedor_2": { nombre: "Vendedor", permissions: ["pedidos:crear"] },
};

/** A company with one person, as the documents say; `failure` is how its sign-in answers. */
function company(documents: Documents = {}, { signInFailure }: { signInFailure?: { code: string } } = {}) {
  // Documents are replaced whole and not merged field by field: an override of "usuarios/ana" has
  // to repeat the username if the person is still to be found by it.
  const stored: Documents = { ...LINKED, ...documents };
  const writes: { path: string; data: WriteFields }[] = [];
  // Follows signIn and signOut, so that a test can tell whether a refusal left the session open.
  let signedIn = false;
  const get = async (collection: string, id: string) => {
    // A path that isn't listed reads as null, the same as one set to null.
    const data = stored[`${collection}/${id}`] ?? null;
    if (data instanceof Error) throw data;
    return data;
  };
  const profile = async (id: string) => {
    const data = await get("usuarios", id);
    // Without a document there is no profile, so null is passed on instead of an object without
    // data.
    return data && { id, data, collectionPath: "usuarios" as const };
  };
  const services: SignInServices = {
    loginDomain: "empresa.test",
    auth: {
      signIn: async (email) => {
        if (signInFailure) throw Object.assign(new Error("refused"), signInFailure);
        signedIn = true;
        // The uid is fixed, which makes "auth_users/uid-1" the entry of whoever signs in here.
        return { uid: "uid-1", email, getToken: async () => "token" };
      },
      signOut: async () => {
        signedIn = false;
      },
    },
    documents: asBackend({
      get,
      write: async (fill) => {
        // It names batch before that constant is declared, which works because record isn't called
        // until fill runs.
        const record = (collection: string, id: string, data: WriteFields = {}) => {
          writes.push({ path: `${collection}/${id}`, data });
          return batch;
        };
        // The five operations are recorded alike, so the tests see the path and data of a write
        // but not its kind.
        const batch: PlainBatch = {
          create: record,
          set: record,
          merge: record,
          update: record,
          delete: record,
        };
        fill(batch);
        return 1;
      },
    }),
    configureAuthPersistence: vi.fn(async () => undefined),
    getUserProfile: profile,
    // Looks at the first criterion alone and needs an exact match, so the attempt's " Ana María "
    // is found only because signIn trims it.
    findUserProfile: async ([criterion]) => {
      const found = Object.entries(stored).find(
        ([path, data]) =>
          path.startsWith("usuarios/") &&
          !(data instanceof Error) &&
          data?.username === criterion?.value &&
          criterion?.field === "username",
      );
      // Cuts the collection off the path: "usuarios/ana" gives the id "ana".
      return found ? profile(found[0].slice("usuarios/".length)) : null;
    },
    saveUserProfile: async (id, data) => {
      // The prefix keeps saved profiles apart from batch writes, which are recorded as
      // "collection/id".
      writes.push({ path: `profile ${id}`, data });
    },
    cacheRole: vi.fn(),
    onLogin: vi.fn(async () => undefined),
    reportProgress: vi.fn(),
  };
  // The blanks around name and password are deliberate: each attempt that keeps these defaults
  // also tests the trimming.
  const enter = (attempt: Partial<SignInAttempt> = {}) =>
    signIn(
      { username: " Ana María ", password: " clave ", tile: "vendedor", remember: false, ...attempt },
      services,
    );
  // signedIn is handed out as a function because its value changes after this object has been
  // built.
  return { services, writes, enter, isSignedIn: () => signedIn };
}

const INACTIVE = "Este usuario esta inactivo.";
const NO_PROFILE =
  "Usuario autenticado sin perfil enlazado. Un admin debe re-enlazar este usuario en Usuarios.";
const otherRole = (advice: string) => `El rol seleccionado no coincide con el usuario. ${advice}`;
const NO_ENTRY =
  "Tu usuario no tiene permiso para el módulo seleccionado. Solicita el acceso al administrador.";
const NOT_LINKED =
  "Sin permiso de perfil. Un admin debe enlazar este usuario (authUid/authEmail) en Usuarios.";

/** Its name says nothing, or the wrong thing: where somebody works stands in the id of his role. */
const rol = (id: string, ...permissions: string[]): Documents => ({
  "auth_users/uid-1": { userId: "ana", roleId: id, username: "Ana María", authEmail: EMAIL },
  "usuarios/ana": { username: "Ana María", displayName: "Ana", roleId: id },
  [`roles/${id}`]: { nombre: "Auxiliar de ventas", permissions },
});
/**
 * Replaces the profile but keeps the username and role unless campos overrides them, as the case
 * without a role does with an empty roleId.
 */
const perfil = (campos: Fields): Documents => ({
  "usuarios/ana": { username: "Ana María", roleId: "vendedor_2", ...campos },
});
/**
 * Carries a code that has its own sentence, unlike the plain "offline" errors, which end in the
 * general one.
 */
const denied = Object.assign(new Error("no"), { code: "permission-denied" });

describe("who may not enter is told why, and leaves no session behind", () => {
  // Some rows differ in one detail that decides. Full access doesn't open receivables to a seller,
  // because his role id isn't one of the office, nor a counter that his profile closes. A role
  // that can't be read counts as one without permissions, so the counter stays shut. An empty
  // roleId leaves no role to name, hence the general advice instead of a tile.
  test.each<[reason: string, tile: string, documents: Documents, message: string]>([
    ["a revoked account", "vendedor", { "auth_users/uid-1": { userId: "ana", active: false } }, INACTIVE],
    ["an inactive profile", "vendedor", perfil({ activo: false }), INACTIVE],
    ["no profile", "vendedor", { "usuarios/ana": null }, NO_PROFILE],
    ["another role", "supervisor", {}, otherRole("Elige Vendedor.")],
    ["an assistant as supervisor", "supervisor", rol("asistente"), otherRole("Elige Administrativo.")],
    [
      "a cashier as seller",
      "vendedor",
      { ...rol("cajero"), "roles/cajero": { nombre: "Cajero", tipo: "POS", permissions: [] } },
      otherRole("Elige Punto de venta."),
    ],
    [
      "no role",
      "administrativo",
      { ...perfil({ roleId: "" }) },
      otherRole("Para asistente elige Administrativo."),
    ],
    ["receivables without permission", "cartera", rol("contabilidad", "pedidos:ver"), NO_ENTRY],
    ["receivables for a seller", "cartera", rol("vendedor_2", "admin:full_access"), NO_ENTRY],
    [
      "a counter that is closed to him",
      "pos",
      {
        ...rol("oficina", "admin:full_access"),
        ...perfil({ roleId: "oficina", accesoPos: { activo: false } }),
      },
      NO_ENTRY,
    ],
    ["a counter without its role", "pos", { "roles/vendedor_2": new Error("offline") }, NO_ENTRY],
    ["a profile that may not be read", "vendedor", { "usuarios/ana": denied }, NOT_LINKED],
    ["a failure", "vendedor", { "auth_users/uid-1": new Error("offline") }, "No fue posible iniciar sesion."],
  ])("%s", async (_reason, tile, documents, message) => {
    const { enter, services, isSignedIn } = company(documents);
    expect(await enter({ tile })).toEqual({ opened: false, message });
    expect(services.onLogin).not.toHaveBeenCalled();
    // These people had the right password, so the session was open for a moment and has to be
    // closed again.
    expect(isSignedIn()).toBe(false);
  });

  test("what the application refuses is said in its words", async () => {
    const { enter, services, isSignedIn } = company();
    // The refusal comes from the last step, when the checks in signIn have already passed; it must
    // still sign the user out.
    services.onLogin = async () => {
      throw new SignInRefusal("El usuario no corresponde a esta aplicación.");
    };
    expect(await enter()).toEqual({ opened: false, message: "El usuario no corresponde a esta aplicación." });
    expect(isSignedIn()).toBe(false);
  });
});

test.each([
  ["auth/invalid-credential", "Usuario o contraseña incorrectos."],
  ["auth/too-many-requests", "Demasiados intentos. Intenta de nuevo mas tarde."],
  ["auth/unavailable", "No fue posible iniciar sesion."],
  [
    "auth/network-request-failed",
    "No fue posible iniciar sesion. No hay conexión con el servidor: revisa la red e intenta de nuevo.",
  ],
])("a sign-in that fails with %s", async (code, message) => {
  // The password step itself fails here. A code without a sentence of its own, such as
  // "auth/unavailable", gets the general one.
  expect(await company({}, { signInFailure: { code } }).enter()).toEqual({ opened: false, message });
});

test.each([
  [{ username: "  " }, "Ingresa tu nombre de usuario"],
  [{ password: " " }, "Ingresa tu contraseña"],
])("%j sends nothing", async (attempt, message) => {
  const { enter, services } = company();
  expect(await enter(attempt)).toEqual({ opened: false, message });
  // Progress is first reported after both fields have been checked, so no report means that the
  // attempt ended before the backend was asked.
  expect(services.reportProgress).not.toHaveBeenCalled();
});

describe("who may enter", () => {
  // The role's stored name speaks of sales in three of the rows, yet "oficina" gives the role
  // "admin": the id decides. The last column is the module to open, which is set for the
  // receivables and counter tiles and undefined for the others.
  test.each<[tile: string, documents: Documents, role: string, destino: string | undefined]>([
    ["vendedor", {}, "vendedor", undefined],
    ["administrativo", rol("oficina"), "admin", undefined],
    ["cartera", rol("oficina", "contabilidad:ver_cartera"), "admin", "CARTERA"],
    ["pos", rol("vendedor_2", "pos:ver"), "vendedor", "POS"],
  ])("by %s", async (tile, documents, role, destino) => {
    const { enter, services, writes } = company(documents);
    expect(await enter({ tile, remember: true })).toEqual({ opened: true });
    expect(services.configureAuthPersistence).toHaveBeenCalledWith(true);
    expect(services.onLogin).toHaveBeenCalledWith(
      expect.objectContaining({ user: "ana", role, displayName: "Ana" }),
      services.reportProgress,
      true,
      destino,
    );
    // The entry agrees with the profile already. Those made by rol have no active field, and a
    // missing one doesn't count as out of step.
    expect(writes).toEqual([]);
  });

  test("an account without an entry is linked to the profile of its name once the session is open", async () => {
    const { enter, writes } = company({ "auth_users/uid-1": null });
    expect(await enter()).toEqual({ opened: true });
    // The profile is saved first and the entry after it; the order of the list shows both.
    expect(writes.map(({ path }) => path)).toEqual(["profile ana", "auth_users/uid-1"]);
    expect(writes[1]?.data).toMatchObject({
      userId: "ana",
      roleId: "vendedor_2",
      authEmail: EMAIL,
      active: true,
    });
  });

  // The entry points to "antes", who has no profile, so the search by username finds "ana". Her
  // role differs from the entry's "r9" and is read separately.
  test("an entry of a profile that is gone gives way to the name", async () => {
    const { enter, writes } = company({
      "auth_users/uid-1": { userId: "antes", roleId: "r9", username: "Ana María", authEmail: EMAIL },
    });
    expect(await enter()).toEqual({ opened: true });
    // The last write is the index entry, now pointing to the profile that was found.
    expect(writes.at(-1)?.data).toMatchObject({ userId: "ana", roleId: "vendedor_2" });
  });
});
