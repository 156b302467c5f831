import { expect, test } from "vitest";
import type { DefinicionKpi } from "../definiciones/tarjeta";
import {
  anotarLugares,
  conTarjeta,
  devolverLugares,
  type EdicionDeTarjeta,
  moverTarjeta,
  prepararGuardado,
} from "./edicion";

const LISTA: DefinicionKpi[] = [
  { id: "a", label: "A", cardBgColor: "#ffffff", order: 0 },
  { id: "b", order: 1, viewPresentation: { VENTAS: { order: 7, appearance: { cardBgColor: "#eeeeee" } } } },
  { id: "otra", order: 2 },
  { id: "c", order: 3 },
];

const MOVER = { vista: "VENTAS", dispositivo: "desktop" } as const;

function guardar(editada: DefinicionKpi, cambios: Partial<EdicionDeTarjeta> = {}) {
  const comun = { lista: LISTA, vista: "VENTAS", elegida: "VENTAS", dispositivo: "desktop" } as const;
  return prepararGuardado({ ...comun, editada, ...cambios });
}

test("a moved card gives all cards of the view a place, and none of the others", () => {
  const movida = moverTarjeta(LISTA, ["a", "b", "c"], { ...MOVER, desde: 2, hasta: 0 });
  expect(movida?.map(({ viewPresentation }) => viewPresentation?.VENTAS?.order)).toEqual([
    1,
    2,
    undefined,
    0,
  ]);
  expect(moverTarjeta(LISTA, ["a", "b"], { ...MOVER, desde: 1, hasta: 1 })).toBeNull();
  expect(moverTarjeta(LISTA, ["a", "b"], { ...MOVER, desde: 1, hasta: 2 })).toBeNull();
});

test("whoever gives it up finds every card as it stood, and nothing new said about it", () => {
  const lugares = anotarLugares(LISTA, "VENTAS");
  const movida = moverTarjeta(LISTA, ["a", "b", "c"], { ...MOVER, desde: 2, hasta: 0 }) ?? [];
  expect(devolverLugares(movida, "VENTAS", lugares)).toEqual(LISTA);
});

test("colours belong to the view in which they were chosen", () => {
  const { tarjeta, aspecto } = guardar({ id: "a", label: "Nuevo", cardBgColor: "#000000" });
  expect(tarjeta).toMatchObject({ label: "Nuevo", cardBgColor: "#ffffff", showInVentasView: true });
  expect(aspecto).toEqual({ vista: "VENTAS", campo: "appearance", valores: { cardBgColor: "#000000" } });
});

test("a change for phones leaves the card on desktops as it was", () => {
  const { tarjeta } = guardar({ id: "a", label: "Corta", period: "TODAY" }, { dispositivo: "mobile" });
  expect(tarjeta).toMatchObject({ label: "A", mobileConfig: { label: "Corta", period: "TODAY" } });
  // Edited on a desktop afterwards, phones show the new card and not their old one.
  const despues = guardar({ id: "a", label: "Otra" }, { lista: [tarjeta] });
  expect(despues.tarjeta.mobileConfig).not.toHaveProperty("label");
});

test("a new cycle takes the place and the challenge of the one before, and the others give way", () => {
  const lista: DefinicionKpi[] = [
    { id: "viejo", fieldKey: "sys_ciclo_comercial", order: 4, isChallenge: true, challengeTargetValue: 9 },
    { id: "repetido", isCommercialCycle: true, active: false, order: 5 },
  ];
  const guardada = guardar({ fieldKey: "sys_ciclo_comercial", label: "Ciclo", period: "CUSTOM" }, { lista });
  expect(guardada.tarjeta).toMatchObject({
    id: "viejo",
    order: 4,
    label: "Ciclo",
    period: "CUSTOM",
    active: true,
    challengeTargetValue: 9,
  });
  expect(conTarjeta(lista, guardada)).toMatchObject([
    { id: "viejo", isCommercialCycle: true },
    { id: "repetido", active: false, isCommercialCycle: false },
  ]);
});
