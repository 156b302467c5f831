// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { readCachedValue, writeCachedValue } from "./dispositivo/arrayCache";
import { readClientActivityRecords, replaceClientActivitySource } from "./dispositivo/clientActivityStore";
import { scopedStorageKey } from "./dispositivo/scopedStorage";
import { forgetOwner } from "./forgetOwner";

const SESSION = "app_session_secure_v1";
const LISTS = ["app_cached_clientes_v1", "app_historical_raw_cache_v1:visitas:default", "kpi_piece_v1:a"];
/**
 * Both share a record with confirmed data, so they must outlast the deletion of cached values.
 */
const UNFINISHED = ["pos_fuente_confirmada_v1", "inventario_bodegas_v1"];

test("whoever is switched off leaves nothing on the device but what he has not finished", async () => {
  const keys = (name: string, user: string) => scopedStorageKey(name, "runtime-user", user);
  const activity = (user: string) => `talvo:uid:${keys("app_client_visits_cache_v1", user)}`;
  // One name begins with the other: matching keys by a bare prefix would wipe "anabel" along with
  // "ana".
  for (const user of ["ana", "anabel"]) {
    for (const name of [...LISTS, ...UNFINISHED]) await writeCachedValue(keys(name, user), [name]);
    await replaceClientActivitySource(activity(user), [{ id: "v1" }], { confirmedAt: 10 });
    for (const name of ["app_cached_kpis_v1", "entregas_sin_finalizar_v1"]) {
      localStorage.setItem(keys(name, user), "x");
    }
    // What is kept for one account names it among other things.
    localStorage.setItem(`app_scope:global:${keys("uid", user)}:cartera_abono_pendiente_v1`, "x");
  }
  // These keys name no user. The first two belong to a shared list and go with any owner; the one
  // ending in "demo" doesn't count as such and stays.
  const shared = ["app_cached_catalogo_v1", "app_cached_catalogo_v1:block:0", "app_cached_catalogo_v1:demo"];
  for (const key of shared) await writeCachedValue(key, [key]);
  // The capital letter is deliberate input: the keys above were made with "ana", and the owner
  // must still be matched to them.
  localStorage.setItem(SESSION, JSON.stringify({ user: "Ana", role: "vendedor" }));

  // Not awaited yet: the session has to be gone when the call returns, before the database work
  // ends. From then on new keys fall under "anonymous".
  const forgotten = forgetOwner();
  expect([localStorage.getItem(SESSION), scopedStorageKey("k")]).toEqual([
    null,
    "app_scope:runtime-user:production:anonymous:k",
  ]);
  await forgotten;

  // The colons on both sides keep the entries of "anabel" out of the count for "ana".
  const left = async (user: string) => ({
    lists: (await Promise.all(LISTS.map((name) => readCachedValue(keys(name, user))))).filter(Boolean).length,
    unfinished: await Promise.all(UNFINISHED.map((name) => readCachedValue(keys(name, user)))),
    activity: (await readClientActivityRecords(activity(user))).length,
    local: Object.keys(localStorage)
      .filter((key) => key.includes(`:${user}:`))
      .sort(),
  });
  const unfinished = UNFINISHED.map((name) => [name]);
  // Of three local entries per user two remain; the cached figures are gone.
  const local = [
    `app_scope:global:${keys("uid", "ana")}:cartera_abono_pendiente_v1`,
    keys("entregas_sin_finalizar_v1", "ana"),
  ];
  expect(await left("ana")).toEqual({ lists: 0, unfinished, activity: 0, local });
  expect(await Promise.all(shared.map((key) => readCachedValue(key)))).toEqual([
    undefined,
    undefined,
    ["app_cached_catalogo_v1:demo"],
  ]);
  // The other user keeps all lists and the activity record.
  expect(await left("anabel")).toMatchObject({ lists: LISTS.length, unfinished, activity: 1 });
});
