/*
 * Pins down with small literal cases the rules that the card helpers keep: which cycle card counts
 * and what it falls back to, which orders are a seller's, when a stored result may serve again,
 * and how daily totals become the text of a monthly chart. The tests share only a fixed day and
 * two small builders, whose arguments override just the fields that a case is about.
 */
import { expect, test } from "vitest";
import { pickCommercialCycleKpi, resolveCommercialCycle } from "./calendario/cicloComercial";
import { GLOBAL_START } from "./calendario/periodos";
import type { DefinicionKpi } from "./definiciones/tarjeta";
import { filterOrdersBySeller } from "./local/consultaDePedidos";
import { buildMonthlySalesSeries } from "./local/ventasMensuales";
import {
  esClaveDe,
  freshCachedValue,
  KPI_CARD_KEY_FIELDS,
  normalizeKpiCardKey,
  parseKpiCardKey,
  trimToJsonBudget,
} from "./resultadoDeTarjeta";

const HOY = "2026-03-10";
const ciclo = (datos: DefinicionKpi = {}): DefinicionKpi => ({ fieldKey: "sys_ciclo_comercial", ...datos });

test("of several cycles the one that was edited last holds, and one that is off only alone", () => {
  const elegido = (...definiciones: DefinicionKpi[]) => pickCommercialCycleKpi(definiciones)?.id;
  // "b" was edited later (9 against 5) but is switched off, so the older active "a" wins.
  expect(elegido(ciclo({ id: "a", updatedAt: 5 }), ciclo({ id: "b", updatedAt: 9, active: false }))).toBe(
    "a",
  );
  // "a" and "b" tie on order 1 and "b" comes first in the list, so position in the list must not
  // settle a tie.
  expect(
    elegido(ciclo({ id: "b", order: 1 }), ciclo({ id: "a", order: 1 }), ciclo({ id: "c", order: 2 })),
  ).toBe("a");
  // The sales card is no cycle, so the inactive "b" has no active rival and is still chosen.
  expect(elegido(ciclo({ id: "b", active: false }), { id: "c", fieldKey: "ventas_totales" })).toBe("b");
});

test("the cycle has the days of its card, and without one those of the month", () => {
  const marzo = { startDate: "2026-03-01", endDate: "2026-03-31", includeSaturdays: false, challenge: null };
  expect(resolveCommercialCycle([], HOY)).toMatchObject({ ...marzo, kpi: null, label: "Ciclo Comercial" });
  // The height of 30 is expected back as 16, and the challenge without a label of its own takes
  // its field key as one.
  const propio = ciclo({
    label: "Marzo",
    customStartDate: "2026-02-26",
    customEndDate: "2026-03-25",
    includeSaturdays: true,
    isChallenge: true,
    challengeFieldKey: "ventas_totales",
    challengeTargetValue: 50,
    challengeBarHeight: 30,
    challengeStartDate: "2026-03-01",
    challengeDeadline: "2026-03-15",
  });
  expect(resolveCommercialCycle([propio], HOY)).toMatchObject({
    startDate: "2026-02-26",
    endDate: "2026-03-25",
    includeSaturdays: true,
    label: "Marzo",
    challenge: {
      fieldLabel: "ventas_totales",
      targetValue: 50,
      barHeight: 16,
      color: "#3b82f6",
      showGap: true,
    },
  });
  // A challenge needs its own positive target: the general targetValue of 50 must not stand in for
  // a missing one.
  const { challengeTargetValue: _suya, ...sinMeta } = propio;
  for (const incompleto of [
    { ...propio, challengeTargetValue: 0 },
    { ...sinMeta, targetValue: 50 },
  ]) {
    expect(resolveCommercialCycle([incompleto], HOY).challenge).toBeNull();
  }
});

test("a seller's orders are found by his id or his name, in one list for all who ask", () => {
  const pedidos = [
    { vendedorId: "u1" },
    { creadoPor: "ANA" },
    { vendedorNombre: " ana " },
    { vendedorId: "u2" },
    {},
  ];
  // The first three match by id, by name in other letter case, and by name with spaces around it.
  const suyos = filterOrdersBySeller(pedidos, "u1", "Ana");
  expect(suyos).toEqual(pedidos.slice(0, 3));
  // toBe asks for the very same array, even with the name in other letters. Callers share it, so
  // none may change it in place.
  expect(filterOrdersBySeller(pedidos, "u1", "ana")).toBe(suyos);
  // Empty id and name must not match the last order, which names no seller at all.
  expect(filterOrdersBySeller(pedidos, "", "")).toEqual([]);
});

const campos = (cambios: Record<number, string> = {}) =>
  JSON.stringify(Array.from({ length: 28 }, (_, i) => cambios[i] ?? `campo ${i}`));

test("one record serves a card whatever its goal and its orders' revision", () => {
  const { goal, revision, day, user, scope, id, field, definition } = KPI_CARD_KEY_FIELDS;
  const guardada = normalizeKpiCardKey(campos({ [goal]: "goal:1", [revision]: "r1" }));
  expect(guardada).toBe(normalizeKpiCardKey(campos({ [goal]: "goal:2", [revision]: "r2" })));
  // Replacing goal and revision must leave the other fields at their positions, since they are
  // read by index.
  expect(parseKpiCardKey(guardada)?.[3]).toBe("campo 3");
  expect(parseKpiCardKey('{"version":2,"fields":[1]}')).toBeUndefined();
  // User and scope carry a prefix inside the key, while the search below gives them bare.
  const deHoy = {
    [day]: HOY,
    [user]: "user:u1",
    [scope]: "scope:INICIO",
    [id]: "k",
    [field]: "f",
    [definition]: "d",
  };
  const buscada = {
    dia: HOY,
    cardId: "k",
    fieldKey: "f",
    definition: "d",
    userId: "u1",
    viewScope: "INICIO",
  };
  expect(esClaveDe(normalizeKpiCardKey(campos(deHoy)), buscada)).toBe(true);
  expect(esClaveDe(normalizeKpiCardKey(campos({ ...deHoy, [day]: "2026-03-09" })), buscada)).toBe(false);
});

test("stored results have an age and a size", () => {
  const guardado = { value: "texto", updatedAt: 1000 };
  // At 1500 the record is 500 old: a limit of 500 still accepts it, 499 doesn't.
  expect([freshCachedValue(guardado, 500, 1500), freshCachedValue(guardado, 499, 1500)]).toEqual([
    guardado,
    undefined,
  ]);
  expect(freshCachedValue({ value: null, updatedAt: 1500 }, 500, 1500)).toBeUndefined();
  // As JSON, "abc" and 12 take 10 characters with brackets and comma. Adding "abcdefg" would
  // exceed 12, so it is skipped, and the smaller item after it still gets in.
  expect(trimToJsonBudget(["abc", "abcdefg", 12], 12)).toEqual(["abc", 12]);
});

test("months come at once from the day's totals, and keep what was known of them", () => {
  const dias = {
    "2025-02-01": { amount: 5, count: 1 },
    "2025-01-20": { amount: 0.5, count: 1 },
    "2025-01-03": { amount: 10, count: 2 },
  };
  // January's old detail can be read, February's is broken JSON and must not stop the month from
  // being built.
  const anterior = 'Ene 25::3::{"topCliente":"Uno","totalPedidos":1}\nFeb 25::x::{';
  const [enero, febrero] = String(buildMonthlySalesSeries(dias, GLOBAL_START, "", anterior)).split("\n");
  // The amount is 10 + 0.5 and the orders 2 + 1, replacing the old 3 and 1, while topCliente
  // survives. The days come out sorted though they went in reversed.
  expect(enero).toBe(
    'Ene 25::10.5::{"topCliente":"Uno","totalPedidos":3,"seriesByDate":[{"date":"2025-01-03","amount":10},{"date":"2025-01-20","amount":0.5}],"lazyDetailRef":"chart_historico_ventas::2025-01"}',
  );
  expect(febrero).toMatch(/^Feb 25::5::/);
  expect(buildMonthlySalesSeries(dias, "2025-03-01", "2025-03-31")).toBe("Sin datos::0");
  // Missing totals give null, unlike a range without sales, which gives a text that can be drawn.
  expect(buildMonthlySalesSeries(null, GLOBAL_START, "")).toBeNull();
});
