/*
 * Checks the guards that stop a change to an order before anything is stored. Each guard gets an
 * order and either throws a message in Spanish or lets the change pass. The version and new-state
 * tests read one shared order, while the table of refusals builds a bare order from its state
 * alone.
 */
import { expect, test } from "vitest";
import { Timestamp } from "../documents";
import { exigirEditable, exigirEliminable, exigirEstadoNuevo, exigirVersiones } from "./cambios";

/**
 * The three times differ, so a version compared with the wrong field fails. An expected 1000
 * equals createdAt but is refused, because updatedAt is present and goes first.
 */
const pedido = {
  estado: "EN RUTA",
  createdAt: Timestamp.fromMillis(1000),
  updatedAt: Timestamp.fromMillis(2000),
  syncV2Version: Timestamp.fromMillis(3000),
  num_ediciones: 2,
};

test.each([
  [{ expectedUpdatedAtMs: 2000 }, true],
  [{ expectedUpdatedAtMs: 2000, expectedNumEdiciones: 2, expectedSyncV2VersionMs: 3000 }, true],
  [{ expectedUpdatedAtMs: 1000 }, false],
  [{ expectedUpdatedAtMs: 2000, expectedNumEdiciones: 1 }, false],
  [{ expectedUpdatedAtMs: 2000, expectedSyncV2VersionMs: 2000 }, false],
])("a change that expects %o passes: %o", (esperadas, pasa) => {
  const exigir = () => exigirVersiones(pedido, esperadas);
  if (pasa) expect(exigir).not.toThrow();
  else expect(exigir).toThrow("Otro usuario modificó este pedido.");
});

test.each([
  ["ENTREGADO", exigirEditable, "Un pedido entregado no se puede editar."],
  ["Rechazado", exigirEditable, "Un pedido anulado no se puede editar."],
  ["PARCIAL", exigirEditable, "Un pedido con entrega parcial no se puede editar."],
  ["en_ruta", exigirEliminable, "Anula el pedido antes de eliminarlo."],
])("in %s, %o refuses", (estado, exigir, mensaje) => {
  expect(() => exigir({ estado })).toThrow(mensaje);
  expect(() => exigir({ estado: "FACTURADO" })).not.toThrow();
});

test("a state is stored in capitals, and changing to the same one is no change", () => {
  expect(exigirEstadoNuevo(pedido, "No_entregado")).toBe("NO ENTREGADO");
  expect(() => exigirEstadoNuevo(pedido, "Perdido")).toThrow("Debes seleccionar un estado válido.");
  // "en_ruta" folds to EN RUTA, which the order already has, so other spelling doesn't make it a
  // change.
  expect(() => exigirEstadoNuevo(pedido, "en_ruta")).toThrow("El pedido ya está en estado EN RUTA.");
});
