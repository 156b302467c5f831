/*
 * Runs `crearUsuario` and `cambiarClaveUsuario` against one test company and checks the outcome by
 * signing in, by reading the store or by the code of the refusal. The company and its people are
 * made once and shared by the tests, so a username taken in one test stays taken in the next. That
 * is why each test that makes somebody uses names of its own.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { signIn } from "../../identity/signIn";
import { forThisFile } from "../../testing/forThisFile";
import { openTestCompany, type Person } from "../../testing/testCompany";

const company = await forThisFile(openTestCompany);
const jefa = await company.addPerson({ userId: "jefa", roleId: "administrador" });
/** Manages people, and may do little else. */
const auxiliar = await company.addPerson({
  rol: { nombre: "Supervisor de personal" },
  permissions: ["usuarios:crear", "usuarios:resetear_password", "clientes:ver"],
});
await company.store.commit(async (tx) => {
  tx.set("roles", "supervisor_2", { nombre: "Supervisor", permissions: ["clientes:ver"] });
});

/**
 * `persona` is spread last, so a test can replace any default, even `requestId`. Without one of
 * its own, each call counts as a new request.
 */
const crear = (quien: Person | null, persona: object) =>
  company.call(quien, "crearUsuario", {
    requestId: randomUUID(),
    displayName: "Rosa Díaz",
    roleId: "supervisor_2",
    password: "la de rosa",
    ...persona,
  });
const cambiarClave = (quien: Person, usuarioId: unknown, password = "la nueva") =>
  company.call(quien, "cambiarClaveUsuario", { requestId: randomUUID(), usuarioId, password });

/**
 * Takes the username as it is kept, not as it was typed: nothing is normalized here before the
 * address is put together.
 */
function entrar(username: string, password: string) {
  const { loginDomain } = company.settings.page;
  const request = { email: `${username}@${loginDomain}`, password, address: randomUUID(), loginDomain };
  return signIn(company.store, request);
}

test("a new person signs in with the password that he was given, until it is changed", async () => {
  const solicitud = { requestId: randomUUID(), username: "Rosa Díaz" };
  const { usuarioId } = await crear(auxiliar, solicitud);
  // The answer was lost and the page asks again.
  expect(await crear(auxiliar, solicitud)).toEqual({ usuarioId, repetido: true });
  // "Rosa Díaz" was typed and "rosa.diaz" signs in: lower case, no accent, a dot for the space.
  const { uid } = await entrar("rosa.diaz", "la de rosa");
  expect(await company.store.get("auth_users", uid)).toMatchObject({ userId: usuarioId, active: true });

  await cambiarClave(auxiliar, usuarioId);
  await expect(entrar("rosa.diaz", "la de rosa")).rejects.toMatchObject({ code: "unauthenticated" });
  // The same `uid` as before shows that the account was kept and only its password replaced.
  expect((await entrar("rosa.diaz", "la nueva")).uid).toBe(uid);
});

test("a form that is corrected after a lost answer changes the person that it has made", async () => {
  const [requestId, corregida] = [randomUUID(), randomUUID()];
  const { usuarioId } = await crear(auxiliar, { requestId, username: "Lina" });
  const otraVez = (persona: object, quien = auxiliar) =>
    crear(quien, { username: "lina", password: "la de lina", ...persona });
  const tomado = { code: "already-exists" };
  // A form that names no earlier request is a stranger's, so "lina" collides with the "Lina" made
  // just before.
  await expect(otraVez({})).rejects.toMatchObject(tomado);
  // Somebody else's request says nothing about one's own.
  await expect(otraVez({ anteriores: [requestId] }, jefa)).rejects.toMatchObject(tomado);
  expect(await otraVez({ requestId: corregida, anteriores: [requestId] })).toEqual({ usuarioId });
  // Both requests are named because a profile is recognized only while its version equals that of
  // the request. After the correction it is `corregida` that matches, no longer the first.
  const conOtroNombre = { username: "lina.paz", anteriores: [requestId, corregida] };
  expect(await otraVez(conOtroNombre)).toEqual({ usuarioId });
  expect(await entrar("lina.paz", "la de lina")).toMatchObject({ uid: expect.any(String) });
  // Once somebody has worked on the person, the form is a new one.
  await company.store.commit(async (tx) => tx.merge("usuarios", String(usuarioId), { displayName: "Lina" }));
  await expect(otraVez(conOtroNombre)).rejects.toMatchObject(tomado);
});

test("nobody gets into a profile that may do more than he", async () => {
  const denegado = { code: "permission-denied" };
  await expect(crear(auxiliar, { username: "otra", roleId: "administrador" })).rejects.toMatchObject(
    denegado,
  );
  // The right to reset passwords isn't enough here: `jefa` is an administrator, and her new
  // password would open more than `auxiliar` may do.
  await expect(cambiarClave(auxiliar, "jefa")).rejects.toMatchObject(denegado);
  await expect(crear(auxiliar, { username: "otra", puede_ver_todos_pedidos: true })).rejects.toMatchObject(
    denegado,
  );
  // His role grants just `clientes:ver`, which `auxiliar` holds too, so the refusal that follows
  // comes from `puede_ver_todos_pedidos` alone.
  const conPedidos = await company.addPerson({
    roleId: "supervisor_2",
    profile: { puede_ver_todos_pedidos: true },
  });
  await expect(cambiarClave(auxiliar, conPedidos.userId)).rejects.toMatchObject(denegado);
  await expect(crear(conPedidos, { username: "otra" })).rejects.toMatchObject(denegado);
  // Even for his own profile the right to reset passwords is needed, and `supervisor_2` doesn't
  // grant it.
  await expect(cambiarClave(conPedidos, conPedidos.userId)).rejects.toMatchObject(denegado);
  expect(await cambiarClave(jefa, conPedidos.userId)).toEqual({ usuarioId: conPedidos.userId });
  const { usuarioId } = await crear(jefa, { username: "otra", puede_ver_todos_pedidos: true });
  expect(await company.store.get("usuarios", String(usuarioId))).toMatchObject({
    puede_ver_todos_pedidos: true,
  });
});

// Each row spoils one part of a form that would otherwise pass, and the code tells which kind of
// check refused it. The rows about the name show that the comparison is a loose one: "jose.libre"
// is refused for "José.Libre" despite case and accent, and "Libre2026" for "libre7" despite other
// digits.
test.each([
  ["a name that somebody has", { username: "JEFA" }, "already-exists"],
  ["no name", { username: "  " }, "invalid-argument"],
  ["a role that is gone", { username: "libre", roleId: "ninguno" }, "failed-precondition"],
  ["no password", { username: "libre", password: null }, "invalid-argument"],
  ["a short password", { username: "libre", password: "12345" }, "invalid-argument"],
  ["one that is guessed at once", { username: "libre", password: "123456" }, "invalid-argument"],
  ["another one", { username: "libre", password: " Contraseña " }, "invalid-argument"],
  ["one with a year behind it", { username: "libre", password: "Talvo2026" }, "invalid-argument"],
  ["one sign repeated", { username: "libre", password: "aaaaaa" }, "invalid-argument"],
  ["his name as password", { username: "José.Libre", password: "jose.libre" }, "invalid-argument"],
  ["his name and digits", { username: "libre7", password: "Libre2026" }, "invalid-argument"],
])("nobody is made with %s", async (_caso, persona, code) => {
  await expect(crear(jefa, persona)).rejects.toMatchObject({ code });
});

test("a number, or a word that few think of with a year behind it, may be a password", async () => {
  // Here the username is the password with a "u" before it, and both pass: a password may be
  // contained in the name, as long as the two don't amount to the same.
  for (const password of ["80793514", "guayacan2026"])
    await crear(jefa, { username: `u${password}`, password });
});

test("nobody gets his own name as a password later on", async () => {
  const { usuarioId } = await crear(jefa, { username: "marlene" });
  // The request carries no username, so the name to compare with has to come from the stored
  // profile, which `cifrarClave` looks up by `usuarioId`.
  await expect(cambiarClave(jefa, usuarioId, "Marlene")).rejects.toThrow(
    "no puede ser el usuario de ingreso",
  );
});

test("no password is kept with the request", async () => {
  await crear(jefa, { username: "secreta", password: "no me guardes" });
  const todo = await company.store.query({ collection: "solicitudes_servidor" });
  // Without this the next check would also pass on an empty collection, and prove nothing.
  expect(todo).not.toHaveLength(0);
  expect(JSON.stringify(todo)).not.toContain("no me guardes");
});
