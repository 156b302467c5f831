/*
 * Runs invoice numbering against one test store that both tests share, committing each step on its
 * own so that the next reads what was stored.
 */
import { expect, test } from "vitest";
import { forThisFile } from "../testing/forThisFile";
import { openTestStore } from "../testing/testDatabase";
import { numerarFactura, ponerNumero } from "./numeracion";

const testStore = await forThisFile(openTestStore);

/** Numbers an invoice and stores it. */
const facturar = (numeracionId: string) =>
  testStore.store.commit(async (tx) => {
    const { facturaNum } = await numerarFactura(tx, numeracionId);
    // The collision check looks among stored orders, so a number not stored here could be given
    // again.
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
  // "corta" starts at 13 because FV11 and FV12 read as its 11 and 12; "larga" then remembers 3,
  // finds FV13 and FV14 taken, and gets FV15.
  for (const id of ["larga", "larga", "corta", "corta", "larga", "corta"]) dadas.push(await facturar(id));
  expect(dadas).toEqual(["FV11", "FV12", "FV13", "FV14", "FV15", "FV16"]);
});

test("invoices go on after the number that a person chose last, as soon as one bears it", async () => {
  const { store } = testStore;
  const poner = (elegido: number) =>
    store.commit(async (tx) => {
      const siguienteNum = await ponerNumero(tx, "E", elegido);
      const numeraciones = [{ id: "e", prefijo: "E", siguienteNum, activa: true }];
      tx.set("configuracion", "maestroNumeraciones", { numeraciones });
    });
  await poner(19_090);
  // No invoice bears 19090 yet, so a lower choice still counts.
  await poner(1909);
  expect(await facturar("e")).toBe("E1909");
  // After E1909 the remembered next is 1910, so 61 yields 1910.
  await poner(61);
  expect(await facturar("e")).toBe("E1910");
});
