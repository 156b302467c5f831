import { afterAll, beforeAll, expect, test } from "vitest";
import { openTestStore, type TestStore } from "../testing/testDatabase";
import { numerarFactura } from "./numeracion";

let testStore: TestStore;
beforeAll(async () => {
  testStore = await openTestStore();
});
afterAll(() => testStore.stop());

/** Numbers an invoice and stores it. */
const facturar = (numeracionId: string) =>
  testStore.store.commit(async (tx) => {
    const { facturaNum } = await numerarFactura(tx, numeracionId);
    tx.create("pedidos", `${numeracionId} ${facturaNum}`, { facturaNum });
    return facturaNum;
  });

test("no number is given twice, also where one prefix goes on with the digits of another", async () => {
  const numeraciones = [
    { id: "corta", prefijo: "FV", siguienteNum: 10, activa: true },
    { id: "larga", prefijo: "FV1", siguienteNum: 1, activa: true },
  ];
  await testStore.store.commit(async (tx) =>
    tx.set("configuracion", "maestroNumeraciones", { numeraciones }),
  );
  const dadas: string[] = [];
  for (const id of ["larga", "larga", "corta", "corta", "larga", "corta"]) dadas.push(await facturar(id));
  expect(dadas).toEqual(["FV11", "FV12", "FV13", "FV14", "FV15", "FV16"]);
});
