/*
 * Checks how a visit's state is read from records written in different ways, and how its date and
 * time become a moment. The tables pair a partial visit with the expected answer, and some rows
 * hold contradictory fields to pin down which one wins. Cancellation outranks the signs that a
 * visit was made.
 */
import { expect, test } from "vitest";
import { isVisitCompleted, laHizo, situacionDeVisita, validateVisitDateTime } from "./visita";

test.each([
  [{ estado: "Anulada", completedById: "u1" }, false],
  [{ estado: "pendiente", tipo: "no_venta" }, true],
  [{ estado: "Pendiente", noSale: true }, true],
  [{ status: "Atendido" }, true],
  [{ completedByNombre: "Ana" }, true],
  [{ estado: "Pendiente de asignación" }, false],
  [{}, false],
])("%o took place: %o", (visita, esperado) => {
  expect(isVisitCompleted(visita)).toBe(esperado);
});

// Whoever completed it counts first; without that, `mercaderistaId` for a merchandiser's visit and
// `usuarioId` for others. So "vera", who asked, isn't credited with the visit of "mera".
test.each([
  [{ tipo: "Mercaderista", estado: "Finalizada", usuarioId: "vera", completedById: "mera" }, ["mera"]],
  [{ tipo: "Mercaderista", estado: "Finalizada", usuarioId: "vera", mercaderistaId: "mera" }, ["mera"]],
  [{ tipo: "NO VENTA", usuarioId: "vera" }, ["vera"]],
  [{ tipo: "Mercaderista", estado: "Pendiente", usuarioId: "vera", mercaderistaId: "mera" }, []],
])("%o was made by %o", (visita, quienes) => {
  expect(["vera", "mera"].filter((persona) => laHizo(visita, persona))).toEqual(quienes);
});

// 2025 is no leap year, so the first row passes the pattern and fails on the calendar; "2025-2-28"
// already fails the pattern by its one-digit month.
test.each([
  ["2025-02-29", "10:00", "La fecha de la visita no existe."],
  ["2025-02-28", "24:00", "La fecha y la hora de la visita no son válidas."],
  ["2025-2-28", "10:00", "La fecha y la hora de la visita no son válidas."],
])("a visit on %s at %s is refused", (dia, hora, mensaje) => {
  expect(() => validateVisitDateTime(dia, hora)).toThrow(mensaje);
});

test("a visit is planned by the clocks of Bogotá, whatever that of the computer says", () => {
  expect(validateVisitDateTime("2025-02-28", "09:30")).toBe(Date.parse("2025-02-28T09:30:00-05:00"));
});

test.each([
  [{ estado: "Pendiente de asignación", mercaderistaId: "" }, "POR_ASIGNAR"],
  [{ estado: "Pendiente", mercaderistaId: "eva" }, "PROGRAMADA"],
  [{ estado: "Finalizada", mercaderistaId: "eva" }, "HECHA"],
  [{ estado: "Cancelada", mercaderistaId: "eva", completedById: "eva" }, "CANCELADA"],
])("a visit like %o is %s", (visita, situacion) => {
  expect(situacionDeVisita(visita)).toBe(situacion);
});
