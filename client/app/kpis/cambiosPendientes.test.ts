/*
 * Checks how a user's own card changes are noted by `anotarCambiosKpi` and then laid over
 * published lists by `fusionarPreferenciasKpi`. Several tests go the same way: `cambiar` makes
 * notes from an edit, the merge first gets a list that doesn't show it, then one that does, after
 * which the notes must equal `SIN_CAMBIOS_KPI`. Where cards carry an `updatedAt`, times can settle
 * a change whose content differs.
 */
import { expect, test } from "vitest";
import { Timestamp } from "#domain/documents";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { anotarCambiosKpi, fusionarPreferenciasKpi, SIN_CAMBIOS_KPI } from "./cambiosPendientes";
import { deduplicarKpis } from "./definicionKpi";

/**
 * `a` and `b` carry no `updatedAt`, so order, look and deletion notes about them are stamped with
 * `AHORA`.
 */
const AHORA = 1000;
const a: DefinicionKpi = { id: "a", title: "Ventas", order: 1 };
const b: DefinicionKpi = { id: "b", title: "Pedidos", order: 2 };

function cambiar(nuevos: DefinicionKpi[], anteriores = [a, b]) {
  return anotarCambiosKpi(anteriores, nuevos, SIN_CAMBIOS_KPI, AHORA).cambios;
}

function ids(fusion: ReturnType<typeof fusionarPreferenciasKpi>) {
  return fusion?.kpis.map(({ id }) => id);
}

// A blank id can't tell two cards apart, so both `sinId` entries stay, while `nueva` takes the
// place of `a` at index 0.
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
  // Both orders now match, so each note is left with its timestamp alone and is dropped.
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

// Putting `b` back removes its deletion and notes it as new, so the old list no longer hides it.
test("a card deleted and put back is there again", () => {
  const { cambios } = anotarCambiosKpi([a], [a, b], cambiar([a]), AHORA + 1);
  expect(ids(fusionarPreferenciasKpi([a, b], cambios))).toEqual(["a", "b"]);
});

test("a new card stands last until it is published alike", () => {
  const c = { id: "c", title: "Nueva", viewPresentation: { INICIO: { order: 4 } } };
  const cambios = cambiar([a, b, c]);
  expect(fusionarPreferenciasKpi([a, b], cambios)?.kpis.at(-1)).toEqual(c);
  // `createdAt` isn't compared as content, so its presence in the published card doesn't keep `c`
  // pending.
  const publicada = fusionarPreferenciasKpi([{ ...c, createdAt: 5 }, a, b], cambios);
  expect(publicada?.cambios).toEqual(SIN_CAMBIOS_KPI);
});

test("an edited card takes its new content to its published place", () => {
  const cambios = cambiar([{ ...a, title: "Ventas netas" }, b]);
  // The title comes from the note and order 7 from the list: the edit left the order alone, so a
  // move published meanwhile survives.
  const fusion = fusionarPreferenciasKpi([{ ...a, order: 7 }, b], cambios);
  expect(fusion?.kpis[0]).toEqual({ id: "a", title: "Ventas netas", order: 7 });
});

test("looks are kept view by view and field by field", () => {
  const pintada = { ...a, viewPresentation: { INICIO: { appearance: { color: "rojo", icono: "x" } } } };
  const cambios = cambiar([pintada, b]);
  // Only `color` and `icono` were noted: `azul` yields to `rojo`, whereas `order` and `ancho` pass
  // through from the list.
  const publicada = {
    ...a,
    viewPresentation: { INICIO: { order: 3, appearance: { color: "azul", ancho: 2 } } },
  };
  expect(fusionarPreferenciasKpi([publicada, b], cambios)?.kpis[0]?.viewPresentation).toEqual({
    INICIO: { order: 3, appearance: { color: "rojo", icono: "x", ancho: 2 } },
  });
  expect(fusionarPreferenciasKpi([pintada, b], cambios)?.cambios).toEqual(SIN_CAMBIOS_KPI);
});

/** As the server publishes it: with the moment of its last write. */
const escrita = (definicion: DefinicionKpi, milisegundos: number) => ({
  ...definicion,
  updatedAt: Timestamp.fromMillis(milisegundos),
});

test("a card that somebody else saves, or deletes, later changes for whoever saved it before", () => {
  const movida = { viewPresentation: { VENTAS: { order: 5 } } };
  const cambios = cambiar([escrita({ ...a, title: "Mía", ...movida }, 500), b], [escrita(a, 100), b]);
  const vieja = fusionarPreferenciasKpi([escrita(a, 100), b], cambios);
  expect(vieja?.kpis[0]).toMatchObject({ title: "Mía", ...movida });
  // 501 is past the user's save at 500, so his title and his view order both give way.
  const deOtro = [escrita({ ...a, title: "De otro" }, 501), b];
  expect(fusionarPreferenciasKpi(deOtro, cambios)).toEqual({ kpis: deOtro, cambios: SIN_CAMBIOS_KPI });
  // A missing card has no version of its own; the newest in the list, 502, is compared with the
  // save at 500 instead.
  const sinElla = [escrita(b, 502)];
  expect(fusionarPreferenciasKpi(sinElla, cambios)?.kpis).toEqual(sinElla);
});

test("a new card that somebody else has deleted is gone with the next list, whatever else was saved", () => {
  const cambios = cambiar([a, b, escrita({ id: "c" }, 500)]);
  expect(ids(fusionarPreferenciasKpi([a, b], cambios))).toEqual(["a", "b", "c"]);
  // Nothing in this list is dated, so only `alDia` can tell that it came after the save at 500.
  expect(ids(fusionarPreferenciasKpi([a, b], cambios, { alDia: true }))).toEqual(["a", "b"]);
});

test("a deleted card that somebody else saves again is there again", () => {
  const cambios = cambiar([a]);
  expect(ids(fusionarPreferenciasKpi([a, escrita(b, AHORA - 1)], cambios))).toEqual(["a"]);
  // The deletion was noted at 1000: a save at 999 leaves the card hidden, one at 1001 brings it
  // back.
  expect(ids(fusionarPreferenciasKpi([a, escrita(b, AHORA + 1)], cambios))).toEqual(["a", "b"]);
});

test("a card is known again whose members the database returns in another order", () => {
  const conReglas = (regla: object) => ({ ...a, customBarColors: [regla] });
  const cambios = cambiar([conReglas({ threshold: 0, color: "#ff0000" }), b]);
  const publicada = conReglas({ color: "#ff0000", threshold: 0 });
  expect(fusionarPreferenciasKpi([publicada, b], cambios)?.cambios).toEqual(SIN_CAMBIOS_KPI);
});

test("an empty list empties nothing, and nothing changed notes nothing", () => {
  expect(fusionarPreferenciasKpi([], SIN_CAMBIOS_KPI)).toBeNull();
  expect(cambiar([a, b])).toEqual(SIN_CAMBIOS_KPI);
});
