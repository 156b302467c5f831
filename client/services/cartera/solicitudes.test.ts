// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { FilaFactura } from "#domain/cartera/consultas";
import { fake, resetFake } from "../../testing/fakeSession";
import {
  abonoPendiente,
  cobroGrupoPendiente,
  leerAbonoPendiente,
  leerCobroGrupoPendiente,
  leerReporteDineroPendiente,
  leerSaldoFavorPendiente,
  reporteDineroPendiente,
  saldoFavorPendiente,
} from "./solicitudes";

// Vitest hoists this mock above the imports, so the session key that solicitudes.ts builds follows
// the fake's uid, which the test changes midway.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

// Requests live in localStorage, so without the clearing one test's request would be read by the
// next.
beforeEach(() => {
  resetFake();
  localStorage.clear();
});

const medio = { metodo: "EFECTIVO", banco: "", observacion: "" } as const;
const requestId = "b7a1c2d3-0000-4000-8000-000000000001";
const cobro = { ...medio, requestId, clienteId: "C1", aplicaciones: [{ pedidoId: "P1", importe: 5 }] };
const factura = { id: "P1", pedidoId: "P1", clienteId: "C1" } as FilaFactura;
/**
 * requestId stands here twice on purpose: leerAbonoPendiente sets the outer one from
 * solicitud.requestId, so the comparison holds only while both are the same.
 */
const abono = {
  requestId,
  clienteId: "C1",
  factura,
  solicitud: { ...medio, requestId, pedidoId: "P1", importe: 5 },
};
const reporte = { ...medio, requestId, clienteId: "C1", pedidoId: "P1", importe: 5 };
const saldo = {
  requestId,
  clienteId: "C1",
  anticipo: 5,
  motivo: "Otro acuerdo",
  motivoTipo: "OTRO",
  explicacion: "",
  documentoOrigen: "",
};

test("each request is there after a reload, for its client and its user", async () => {
  await cobroGrupoPendiente.keep(cobro);
  await abonoPendiente.keep(abono);
  await reporteDineroPendiente.keep(reporte);
  await saldoFavorPendiente("C1").keep(saldo);
  expect([leerCobroGrupoPendiente(), leerAbonoPendiente("C1")]).toEqual([cobro, abono]);
  expect([leerReporteDineroPendiente(), leerSaldoFavorPendiente("C1")]).toEqual([reporte, saldo]);
  // The stored requests belong to C1; asking with another client gives null, while asking with
  // none skips that filter.
  expect([leerCobroGrupoPendiente("C2"), leerAbonoPendiente("C2")]).toEqual([null, null]);

  // An answer that comes now is the other user's: his colleague's request stays for him.
  fake.uid = "otra";
  expect(leerCobroGrupoPendiente()).toBeNull();
  // The key is built from the session at the moment of the call, so this forget looks under the
  // user "otra" and leaves the entry of uid-1 alone. Back as uid-1, the collection is still there,
  // and only the payment that is then forgotten disappears.
  await cobroGrupoPendiente.forget(cobro);
  fake.uid = "uid-1";
  await abonoPendiente.forget(abono);
  expect([leerCobroGrupoPendiente(), leerAbonoPendiente()]).toEqual([cobro, null]);
});
