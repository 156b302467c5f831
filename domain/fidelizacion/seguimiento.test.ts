/*
 * Checks the state, prize and goal shown for one participant against one reward, by overriding
 * parts of a shared programme, participant and reward.
 */
import { expect, test } from "vitest";
import type { FilaParticipante } from "./consultas";
import type { ProgramaFidelizacion, RecompensaFidelizacion } from "./registros";
import { filasDeSeguimiento } from "./seguimiento";

const HOY = "2026-03-10";
const recompensa = { id: "r", nombre: "Diez mil", tipo: "DESCUENTO_FIJO", puntos: 100 };
/**
 * It starts and ends on `HOY`, so the cases that expect an active state also prove that both
 * boundary days count.
 */
const programa = {
  id: "p",
  nombre: "Club",
  estado: "ACTIVO",
  fechaInicio: HOY,
  fechaFin: HOY,
  niveles: [{ id: "n1", nombre: "Oro" }],
  recompensas: [recompensa],
} as unknown as ProgramaFidelizacion;
const ana = {
  id: "p_C1",
  clienteId: "C1",
  clienteNombre: "Ana",
  puntosDisponibles: 100,
  ajustePendiente: 0,
  nivel: "—",
} as FilaParticipante;

/**
 * `cambios` is spread last, so `recompensas: []` replaces the reward built from `premio`. The only
 * listed client is C2, which makes the name come from the participant's own record.
 */
const filas = (cambios: object = {}, suyos: object = {}, premio: object = {}) =>
  filasDeSeguimiento(
    { ...programa, recompensas: [{ ...recompensa, ...premio } as RecompensaFidelizacion], ...cambios },
    [{ ...ana, ...suyos }],
    { clientes: [{ codigo: "C2", nombre: "Otra" }], catalogo: [{ sku: "A", nombre: "Arroz" }] },
    HOY,
  );

// Ana's 100 points exactly meet the goal; 99 don't. The review case is also paused, which pins
// down that review comes first.
test.each([
  ["Meta alcanzada", {}, {}, {}],
  ["En progreso", {}, { puntosDisponibles: 99 }, {}],
  ["En revisión", { estado: "PAUSADO" }, { ajustePendiente: 5 }, {}],
  ["Borrador", { estado: "BORRADOR" }, {}, {}],
  ["Pausado", { estado: "PAUSADO" }, {}, {}],
  ["Próximamente", { fechaInicio: "2026-03-11" }, {}, {}],
  ["Vencido", { fechaFin: "2026-03-09" }, {}, {}],
  ["Nivel pendiente", {}, {}, { niveles: ["n1"] }],
  ["Meta alcanzada", {}, { nivel: "Oro" }, { niveles: ["n1"] }],
  ["Sin premio configurado", { recompensas: [] }, {}, {}],
])("%s", (estado, cambios, suyos, premio) => {
  expect(filas(cambios, suyos, premio)).toMatchObject([{ nombre: "Ana", estado }]);
});

test("a gift is named as it is sold, unless it is gone from the catalogue", () => {
  const regalo = { tipo: "PRODUCTO", sku: "A", cantidad: 2 };
  expect(filas({}, {}, regalo)[0]?.premio).toBe("2 × Arroz");
  expect(filas({}, {}, { ...regalo, sku: "B" })[0]?.premio).toBe("Diez mil");
  expect(filas({ recompensas: [] })[0]).toMatchObject({ premio: "—", meta: null });
});
