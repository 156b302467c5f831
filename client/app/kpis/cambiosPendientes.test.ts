import { expect, test } from "vitest";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { anotarCambiosKpi, fusionarPreferenciasKpi, SIN_CAMBIOS_KPI } from "./cambiosPendientes";
import { deduplicarKpis } from "./definicionKpi";

const AHORA = 1000;
const a: DefinicionKpi = { id: "a", title: "Ventas", order: 1 };
const b: DefinicionKpi = { id: "b", title: "Pedidos", order: 2 };

function cambiar(nuevos: DefinicionKpi[], anteriores = [a, b]) {
  return anotarCambiosKpi(anteriores, nuevos, SIN_CAMBIOS_KPI, AHORA).cambios;
}

function ids(fusion: ReturnType<typeof fusionarPreferenciasKpi>) {
  return fusion?.kpis.map(({ id }) => id);
}

test("each card once, at its first place, as given last", () => {
  const nueva = { ...a, title: "Otra" };
  const sinId = { title: "x" };
  expect(deduplicarKpis([a, sinId, b, nueva, sinId])).toEqual([nueva, sinId, b, sinId]);
});

test("a new order holds until the published list shows it", () => {
  const cambios = cambiar([
    { ...b, order: 1 },
    { ...a, order: 2 },
  ]);
  const antigua = fusionarPreferenciasKpi([a, b], cambios);
  expect(antigua?.kpis.map(({ id, order }) => [id, order])).toEqual([
    ["a", 2],
    ["b", 1],
  ]);
  expect(antigua?.cambios.orden).toEqual(cambios.orden);
  const nueva = fusionarPreferenciasKpi(
    [
      { ...a, order: 2 },
      { ...b, order: 1 },
    ],
    cambios,
  );
  expect(nueva?.cambios).toEqual(SIN_CAMBIOS_KPI);
});

test("a deleted card stays away until it is gone for all", () => {
  const cambios = cambiar([a]);
  expect(ids(fusionarPreferenciasKpi([a, b], cambios))).toEqual(["a"]);
  expect(fusionarPreferenciasKpi([a], cambios)?.cambios).toEqual(SIN_CAMBIOS_KPI);
});

test("a card deleted and put back is there again", () => {
  const { cambios } = anotarCambiosKpi([a], [a, b], cambiar([a]), AHORA + 1);
  expect(ids(fusionarPreferenciasKpi([a, b], cambios))).toEqual(["a", "b"]);
});

test("a new card stands last until it is published alike", () => {
  const c = { id: "c", title: "Nueva", viewPresentation: { INICIO: { order: 4 } } };
  const cambios = cambiar([a, b, c]);
  expect(fusionarPreferenciasKpi([a, b], cambios)?.kpis.at(-1)).toEqual(c);
  const publicada = fusionarPreferenciasKpi([{ ...c, createdAt: 5 }, a, b], cambios);
  expect(publicada?.cambios).toEqual(SIN_CAMBIOS_KPI);
});

test("an edited card takes its new content to its published place", () => {
  const cambios = cambiar([{ ...a, title: "Ventas netas" }, b]);
  const fusion = fusionarPreferenciasKpi([{ ...a, order: 7 }, b], cambios);
  expect(fusion?.kpis[0]).toEqual({ id: "a", title: "Ventas netas", order: 7 });
});

test("looks are kept view by view and field by field", () => {
  const pintada = { ...a, viewPresentation: { INICIO: { appearance: { color: "rojo", icono: "x" } } } };
  const cambios = cambiar([pintada, b]);
  const publicada = {
    ...a,
    viewPresentation: { INICIO: { order: 3, appearance: { color: "azul", ancho: 2 } } },
  };
  expect(fusionarPreferenciasKpi([publicada, b], cambios)?.kpis[0]?.viewPresentation).toEqual({
    INICIO: { order: 3, appearance: { color: "rojo", icono: "x", ancho: 2 } },
  });
  expect(fusionarPreferenciasKpi([pintada, b], cambios)?.cambios).toEqual(SIN_CAMBIOS_KPI);
});

test("an empty list empties nothing, and nothing changed notes nothing", () => {
  expect(fusionarPreferenciasKpi([], SIN_CAMBIOS_KPI)).toBeNull();
  expect(cambiar([a, b])).toEqual(SIN_CAMBIOS_KPI);
});
