/*
 * Drives callFunction with two small functions and checks what it promises about request ids: one
 * effect per id, the first answer for repeats, nothing kept after a refusal, and no answer for
 * another user. The tests share one company and one box whose counter keeps growing, so they
 * compare with a count read beforehand instead of a fixed number. Ids are remembered across tests
 * as well, so a new test needs ids of its own.
 */
import { expect, test } from "vitest";
import { z } from "zod";
import type { Json } from "#domain/documents";
import { readCaller } from "../identity/readCaller";
import { forThisFile } from "../testing/forThisFile";
import { openTestCompany, type Person } from "../testing/testCompany";
import { callFunction } from "./dispatcher";
import { defineUnlistedFunction } from "./function";

/** These boxes hold no more than how often they were used. */
const CAJAS: string = "pos_cajas";

/** Puts something into a box; the box knows how often that happened. */
const guardar = defineUnlistedFunction({
  name: "guardar",
  permission: ["caja:usar"],
  permissionMessage: "La caja no es tuya.",
  payload: z.object({ importe: z.number("Indica el importe.") }),
  async run(call, { importe }) {
    // A box that isn't there yet counts as 0, so its first use stores and answers 1.
    const caja = await call.get(CAJAS, "caja");
    const veces = Number(caja?.veces ?? 0) + 1;
    call.set(CAJAS, "caja", { veces });
    // Thrown after the write on purpose: a negative amount shows that the counter set just above
    // is dropped together with the failed transaction.
    if (importe < 0) throw new Error("connect to secret-host failed");
    // The moment belongs to the run, so equal answers to a repeat show that the stored answer came
    // back and not a fresh one.
    return { veces, importe, moment: call.moment };
  },
});

/** Tells whether an id came back with what it stood for. */
const comparar = defineUnlistedFunction({
  name: "comparar",
  payload: z.object({ importe: z.number(), fecha: z.string() }),
  // Only the amount goes into the digest kept with the id; a different fecha still counts as the
  // same content.
  content: ({ importe }) => importe,
  run: async (): Promise<{ nuevo?: boolean; sameContent?: boolean }> => ({ nuevo: true }),
  repeated: async (_call, _payload, { sameContent }) => ({ sameContent }),
});

const company = await forThisFile(openTestCompany);
const ana = await company.addPerson({ roleId: "cajera", permissions: ["caja:usar"] });
const luis = await company.addPerson({ roleId: "cajera" });

/**
 * The caller is read from the store anew for each call, so a role emptied or an account switched
 * off by a test takes effect at the next one.
 */
async function call(person: Person | null, name: string, payload: Json): Promise<Json> {
  const { store, settings } = company;
  const caller = await readCaller(store, { uid: person?.uid ?? "" }, settings.page.loginDomain);
  const functions = new Map([guardar, comparar].map((one) => [one.name, one]));
  return callFunction({ store, settings, functions }, caller, name, payload);
}

const veces = async () => (await company.store.get(CAJAS, "caja"))?.veces ?? 0;

test("a request sent a hundred times at once has one effect and a hundred equal answers", async () => {
  const before = Number(await veces());
  const payload = { requestId: "r-100", importe: 5 };
  const answers = await Promise.all(Array.from({ length: 100 }, () => call(ana, "guardar", payload)));
  // Takes the one answer that isn't marked as a repeat and strips the mark. Were there none,
  // `Object(undefined)` would give an empty object and the next check would fail.
  const { repetido: _first, ...answer } = Object(answers.find((one) => !Object(one).repetido));
  expect(answer).toMatchObject({ veces: before + 1, importe: 5 });
  expect(answers.filter((one) => !Object(one).repetido)).toHaveLength(1);
  // A partial match, because 99 of the answers also carry repetido.
  for (const one of answers) expect(one).toMatchObject(answer);
  expect(await veces()).toBe(before + 1);
});

test("what is done is not refused because a right or the payload has changed since", async () => {
  // Eva has a role of her own, so emptying it below takes no right from Ana.
  const eva = await company.addPerson({ roleId: "eventual", permissions: ["caja:usar"] });
  const first = await call(eva, "guardar", { opciones: { requestId: "r-eva" }, importe: 1 });
  await company.store.commit(async (tx) => tx.set("roles", "eventual", { permissions: [] }));
  // The amount would now fail the schema, but that error is raised only when the request is
  // opened, and a remembered id is answered before that.
  const again = await call(eva, "guardar", { opciones: { requestId: "r-eva" }, importe: "mucho" });
  expect(again).toEqual({ ...Object(first), repetido: true });
});

test("a refused request leaves nothing, so its id serves for the corrected one", async () => {
  const before = await veces();
  await expect(call(ana, "guardar", { requestId: "r-2", importe: "x" })).rejects.toMatchObject({
    code: "invalid-argument",
    message: "Indica el importe.",
  });
  // This attempt passes the payload check and fails inside run, so the two refusals cover the time
  // before and after the write.
  await expect(call(ana, "guardar", { requestId: "r-2", importe: -1 })).rejects.toThrow("secret-host");
  expect(await veces()).toBe(before);
  expect(await call(ana, "guardar", { requestId: "r-2", importe: 2 })).not.toHaveProperty("repetido");
});

test("an id may be as long as the longest that is accepted", async () => {
  // 200 characters is the dispatcher's upper limit; the second call shows that such an id is also
  // found again.
  const payload = { requestId: "x".repeat(200), importe: 4 };
  const first = await call(ana, "guardar", payload);
  expect(await call(ana, "guardar", payload)).toEqual({ ...Object(first), repetido: true });
});

test("nobody gets the answer to somebody else's request", async () => {
  await call(ana, "guardar", { requestId: "r-ana", importe: 3 });
  // Ownership is settled before the right, hence this message, and Luis's call isn't run as a new
  // request either.
  await expect(call(luis, "guardar", { requestId: "r-ana", importe: 3 })).rejects.toMatchObject({
    code: "permission-denied",
    message: "La solicitud pertenece a otro usuario.",
  });
});

test("a function may look at what an id stood for, by what counts in it", async () => {
  await call(ana, "comparar", { requestId: "c", importe: 1, fecha: "lunes" });
  // The stored content is 1: asking with 1 on another day is the same, asking with 2 is not.
  // Asking again doesn't replace what was stored.
  const again = (importe: number) => call(ana, "comparar", { requestId: "c", importe, fecha: "martes" });
  expect(await again(1)).toEqual({ sameContent: true });
  expect(await again(2)).toEqual({ sameContent: false });
});

test("checks come in order: who, which request, what right, what payload", async () => {
  const nobody = await company.addPerson({ permissions: [] });
  // Success becomes "done", so a call let through by mistake shows up as a wrong text.
  const message = (person: Person | null, payload: Json) =>
    call(person, "guardar", payload).then(
      () => "done",
      (error: Error) => error.message,
    );
  // Each request here also fails a later check, which is what proves the order: this one has a bad
  // id besides lacking a session, and the next has a bad id and no right.
  expect(await message(null, { requestId: "?" })).toBe("Inicia sesión para continuar.");
  expect(await message(nobody, { requestId: "¿?" })).toBe("La solicitud no es válida.");
  expect(await message(nobody, { requestId: "ok" })).toBe("La caja no es tuya.");
  expect(await message(ana, { requestId: "ok" })).toBe("Indica el importe.");
  // Has to come last, since the checks above need this person to have a valid session.
  await company.store.commit(async (tx) => tx.update("usuarios", nobody.userId, { activo: false }));
  // Not `permission-denied`: a device would throw a kept money request away.
  await expect(call(nobody, "guardar", {})).rejects.toMatchObject({ code: "unauthenticated" });
});
