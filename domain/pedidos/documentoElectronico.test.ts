/*
 * Checks what an electronic invoice asks for before and after its credit note is issued, how the
 * state of that note is told, and when an invoice counts as issued or can be looked up.
 */
import { expect, test } from "vitest";
import {
  documentoEmitido,
  enlaceDeConsulta,
  importeElectronico,
  netoElectronico,
  notaCreditoDe,
} from "./documentoElectronico";

const documento = { numero: "SETP1", total: 120_000, notaCreditoTotal: 20_000, notaCreditoEstado: "emitida" };

test("a credit note lowers the invoice once it has been issued", () => {
  // 120,000 less the issued 20,000. The 1 is the order's own total, used only where the document
  // has none or zero, as in the last case.
  expect(importeElectronico(documento, 1)).toBe(100_000);
  // A stored saldoNeto wins over the 100,000 that would be computed.
  expect(importeElectronico({ ...documento, saldoNeto: 99_000 }, 1)).toBe(99_000);
  const enProceso = { ...documento, notaCreditoEstado: "PENDIENTE" };
  // While the note is pending the invoice still asks for all of it, but the net already has the
  // 20,000 off.
  expect([importeElectronico(enProceso, 1), netoElectronico(enProceso, 1)]).toEqual([120_000, 100_000]);
  expect(importeElectronico({ numero: "SETP1", total: 0 }, 5000)).toBe(5000);
});

test("a credit note with an error has to be looked at, and still counts when it was issued", () => {
  expect(notaCreditoDe(documento).estado).toBe("emitida");
  expect(notaCreditoDe({ ...documento, notaCreditoError: "Sin respuesta" })).toMatchObject({
    estado: "por-revisar",
    emitida: true,
    error: "Sin respuesta",
  });
  // A rejection needs no error text to call for a look, and its spelling in capitals or not makes
  // no difference.
  expect(notaCreditoDe({ notaCreditoEstado: "Rechazada" })).toMatchObject({
    estado: "por-revisar",
    total: 0,
  });
  expect(notaCreditoDe({}).estado).toBe("en-proceso");
});

test("only a document with a number is an electronic invoice, and only one with a code can be looked up", () => {
  expect(documentoEmitido({ numero: " ", total: 3 })).toBeNull();
  expect(documentoEmitido(documento)?.numero).toBe("SETP1");
  expect(enlaceDeConsulta({ cufe: "a/b c" }, "https://x.co")).toBe(
    "https://x.co/document/searchqr?documentkey=a%2Fb%20c",
  );
  expect(enlaceDeConsulta({}, "https://x.co")).toBe("");
});
