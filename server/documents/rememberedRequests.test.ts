/*
 * Checks against a real store that `forgetDirectWrites` deletes by both name and age, and leaves
 * requests to functions alone.
 */
import { expect, test } from "vitest";
import { DIA_MS } from "#domain/tiempo";
import { forThisFile } from "../testing/forThisFile";
import { openTestStore } from "../testing/testDatabase";
import { DIRECT_WRITE, findRequest, forgetDirectWrites, rememberRequest } from "./rememberedRequests";

const testStore = await forThisFile(openTestStore);

const request = (funcion: string, requestId: string) => ({ funcion, requestId, actorId: "ana" });

test("writes of pages are forgotten after a while, calls of functions never", async () => {
  const { store } = testStore;
  await store.commit(async (tx) => {
    // More than the 500 deleted in one round, so the loop must go on to a second page of 200.
    for (let i = 0; i < 700; i++) rememberRequest(tx, request(DIRECT_WRITE, `w${i}`));
    rememberRequest(tx, request("crearPedidoSeguro", "p1"));
  });
  const now = Date.now();
  await forgetDirectWrites(store, now - DIA_MS);
  // Nothing is older than a day yet: 700 writes and one call remain.
  expect(await store.count("solicitudes_servidor")).toBe(701);
  await forgetDirectWrites(store, now + DIA_MS);
  expect(await store.count("solicitudes_servidor")).toBe(1);
  expect(await store.commit((tx) => findRequest(tx, request("crearPedidoSeguro", "p1")))).not.toBeNull();
});
