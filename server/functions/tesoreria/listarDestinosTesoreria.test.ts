/*
 * Asks for the accounts of a use as a cashier, with faulty payloads, and as people who may not
 * ask. The accounts expected come with the test company; the first test adds two that must stay
 * out of the answer.
 */
import { describe, expect, test } from "vitest";
import { forThisFile } from "../../testing/forThisFile";
import { openTestCompany } from "../../testing/testCompany";

const company = await forThisFile(openTestCompany);
const cashier = await company.addPerson({ permissions: ["pos:ver"] });

describe("the accounts that may receive money", () => {
  test("are the active ones with that use, by their code", async () => {
    // One account has the use but is inactive, the other is active but has no use.
    await company.store.commit(async (tx) => {
      tx.create("tesoreria_cuentas", "1001", {
        codigo: "1001",
        nombre: "Caja vieja",
        tipo: "CAJA",
        activa: false,
        usos: ["RECAUDO"],
      });
      tx.create("tesoreria_cuentas", "1120", {
        codigo: "1120",
        nombre: "Datáfono",
        tipo: "TARJETA",
        activa: true,
        usos: [],
      });
    });
    // The blanks around the use are trimmed before it is compared.
    expect(await company.call(cashier, "listarDestinosTesoreria", { uso: " RECAUDO " })).toEqual({
      cuentas: [
        { codigo: "1105", nombre: "Caja general", tipo: "CAJA" },
        { codigo: "1110", nombre: "Bancos", tipo: "BANCO" },
      ],
    });
  });

  test.each([{}, { uso: " " }, null, { uso: 7 }])("need a use: %o", async (payload) => {
    await expect(company.call(cashier, "listarDestinosTesoreria", payload)).rejects.toMatchObject({
      code: "invalid-argument",
      message: "Indica el uso de las cuentas.",
    });
  });

  test("are not for everybody", async () => {
    const seller = await company.addPerson({ permissions: ["ventas:ver"] });
    // The empty payload would be refused as well, so this answer shows that permission is checked
    // before the payload.
    await expect(company.call(seller, "listarDestinosTesoreria", {})).rejects.toMatchObject({
      code: "permission-denied",
      message: "No tienes permiso para consultar las cuentas de recaudo.",
    });
    await expect(company.call(null, "listarDestinosTesoreria", {})).rejects.toMatchObject({
      code: "unauthenticated",
      message: "Inicia sesión para continuar.",
    });
  });
});
