/*
 * Follows a card through arranging and saving: moverTarjeta yields a map of new places, conLugares
 * writes it into the list, prepararGuardado decides what is stored of an edited card, and
 * conGuardadas puts that back into the list. Cases about saving share one helper, which saves at a
 * desk in the VENTAS view unless a case overrides that. No case changes the shared list, so their
 * order doesn't matter.
 */
import { expect, test } from "vitest";
import type { DefinicionKpi } from "../definiciones/tarjeta";
import { conGuardadas, conLugares, type EdicionDeTarjeta, moverTarjeta, prepararGuardado } from "./edicion";

/**
 * "b" brings a place and a colour for VENTAS, so that a move has something to overwrite and
 * something to keep; "otra" is left out of the ids that are moved.
 */
const LISTA: DefinicionKpi[] = [
  { id: "a", label: "A", cardBgColor: "#ffffff", order: 0 },
  { id: "b", order: 1, viewPresentation: { VENTAS: { order: 7, appearance: { cardBgColor: "#eeeeee" } } } },
  { id: "otra", order: 2 },
  { id: "c", order: 3 },
];

function guardar(editada: DefinicionKpi, cambios: Partial<EdicionDeTarjeta> = {}) {
  const comun = { lista: LISTA, vista: "VENTAS", elegida: "VENTAS", dispositivo: "desktop" } as const;
  return prepararGuardado({ ...comun, editada, ...cambios });
}

test("a moved card gives all cards of the view a place, and none of the others", () => {
  const mover = (desde: number, hasta: number) =>
    moverTarjeta(new Map(), ["a", "b", "c"], { desde, hasta, dispositivo: "desktop" });
  // Taking c out of a, b, c and putting it at 0 gives c, a, b, with places 0, 1 and 2. The 7 that
  // b had is overwritten.
  const lugares = mover(2, 0) ?? new Map();
  expect(conLugares(LISTA, "VENTAS", lugares).map(({ viewPresentation }) => viewPresentation)).toEqual([
    { VENTAS: { order: 1 } },
    { VENTAS: { order: 2, appearance: { cardBgColor: "#eeeeee" } } },
    undefined,
    { VENTAS: { order: 0 } },
  ]);
  // null means that nothing moved: the same place here, and below a place 3 that a list of three
  // doesn't have.
  expect(mover(1, 1)).toBeNull();
  expect(mover(1, 3)).toBeNull();
});

test("what was arranged on phones stays arranged while desktops are", () => {
  const enCelular = moverTarjeta(new Map(), ["a", "b"], { desde: 0, hasta: 1, dispositivo: "mobile" });
  // The first map goes into the second move, which adds an order to b beside its mobileOrder 0.
  // Starting from an empty map would lose the places on phones.
  const ambos = moverTarjeta(enCelular ?? new Map(), ["b", "c"], {
    desde: 1,
    hasta: 0,
    dispositivo: "desktop",
  });
  expect(Object.fromEntries(ambos ?? [])).toEqual({
    a: { mobileOrder: 1 },
    b: { mobileOrder: 0, order: 1 },
    c: { order: 0 },
  });
});

test("a card that exists can be taken out of the view being arranged, and stays in those that its form lacks", () => {
  const lista = [{ id: "a", label: "A", showInVentasView: true, showInChartsView: true }];
  // The form doesn't mention showInChartsView, so the stored flag holds; its explicit false wins,
  // because only null and undefined fall back.
  const { tarjeta } = guardar({ id: "a", label: "A", showInVentasView: false }, { lista });
  expect(tarjeta).toMatchObject({ showInVentasView: false, showInChartsView: true });
  expect(guardar({ label: "Nueva" }).tarjeta).toMatchObject({ showInVentasView: true });
});

test("colours belong to the view in which they were chosen", () => {
  const { tarjeta, aspecto } = guardar({ id: "a", label: "Nuevo", cardBgColor: "#000000" });
  expect(tarjeta).toMatchObject({ label: "Nuevo", cardBgColor: "#ffffff" });
  expect(aspecto).toEqual({ vista: "VENTAS", campo: "appearance", valores: { cardBgColor: "#000000" } });
});

const enCelular = { dispositivo: "mobile" } as const;

test("a phone keeps its drawing and a short title; the goal is everybody's, wherever it was set", () => {
  const lista = [{ id: "a", label: "Ventas del mes", chartType: "DONUT", targetValue: 37 }];
  const { tarjeta } = guardar(
    { id: "a", label: "Ventas", chartType: "NUMBER", targetValue: 50, showInVentasView: true },
    { lista, ...enCelular },
  );
  expect(tarjeta).toMatchObject({
    label: "Ventas del mes",
    chartType: "DONUT",
    targetValue: 50,
    showInVentasView: true,
    mobileConfig: { label: "Ventas", chartType: "NUMBER" },
  });
  expect(tarjeta.mobileConfig).not.toHaveProperty("targetValue");
  // Phones show what is drawn otherwise at a desk, and keep what wasn't touched there.
  const despues = guardar({ ...tarjeta, chartType: "LIQUID" }, { lista: [tarjeta] });
  // A field changed at a desk is dropped from the phone's form. The label equals the stored one,
  // so phones keep theirs.
  expect(despues.tarjeta.mobileConfig).toEqual({ label: "Ventas" });
});

test("a title that is given on a phone with another period names the card for everybody", () => {
  const lista = [{ id: "a", label: "Ventas del mes", mobileConfig: { label: "Mes" } }];
  const { tarjeta } = guardar({ id: "a", label: "Ventas de hoy", period: "DAY" }, { lista, ...enCelular });
  expect(tarjeta).toMatchObject({ label: "Ventas de hoy", period: "DAY", mobileConfig: {} });
});

test("who may see a card is decided for all devices, also on a phone", () => {
  const acceso = { targetRole: "VENDEDOR", specificUserIds: ["ana"] };
  expect(guardar({ id: "a", label: "A", ...acceso }, { dispositivo: "mobile" }).tarjeta).toMatchObject(
    acceso,
  );
});

test("a new cycle takes the place and the challenge of the one before, and the others give way", () => {
  const lista: DefinicionKpi[] = [
    { id: "viejo", fieldKey: "sys_ciclo_comercial", order: 4, isChallenge: true, challengeTargetValue: 9 },
    { id: "repetido", isCommercialCycle: true, active: false, order: 5 },
  ];
  // The form sets no isChallenge, which is why the challenge with its 9 is inherited.
  const guardada = guardar({ fieldKey: "sys_ciclo_comercial", label: "Ciclo", period: "CUSTOM" }, { lista });
  expect(guardada.tarjeta).toMatchObject({
    id: "viejo",
    order: 4,
    label: "Ciclo",
    period: "CUSTOM",
    active: true,
    challengeTargetValue: 9,
  });
  // "repetido" was inactive already but still flagged as a cycle, and either of the two is enough
  // to be retired.
  expect(conGuardadas(lista, [guardada.tarjeta, ...guardada.retiradas])).toMatchObject([
    { id: "viejo", isCommercialCycle: true },
    { id: "repetido", active: false, isCommercialCycle: false },
  ]);
});
