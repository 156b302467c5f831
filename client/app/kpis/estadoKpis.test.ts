// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { cambiar, raiz, reiniciarRaiz } from "../estado/raiz";
import {
  abrirKpisDe,
  ajustarKpisAlRol,
  mostrarSnapshotKpi,
  recuperarCambiosKpi,
  setKpis,
} from "./estadoKpis";

const publicar = (revision: number, ids: string[]) => {
  // `definitions` is a new array on each call, so `mostrarSnapshotKpi` looks at the cards even
  // when the revision is unchanged.
  const definitions = ids.map((id, order) => ({ id, data: { titulo: id, order } }));
  const vacias = { users: [], clients: [], catalog: [], remunerationRules: [] };
  mostrarSnapshotKpi({
    revision: `g:${revision}`,
    definitionsRevision: revision,
    definitions,
    ...vacias,
    usuario: "u1",
    modo: "dashboard",
  });
};
const ids = () => raiz().kpis.kpis.map(({ id }) => id);

// Storage is prepared before the root is reset, because a reset root already shows the device's
// cards, as the second test checks.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  sessionStorage.setItem("app_session_secure_v1", JSON.stringify({ user: "u1", role: "admin" }));
  reiniciarRaiz();
  cambiar("sesion", { sesion: { user: "u1", role: "admin" } });
});

test("a deleted card stays away until the published list has lost it too, also after the page was closed", () => {
  publicar(3, ["a", "b"]);
  setKpis(raiz().kpis.kpis.filter(({ id }) => id !== "a"));
  // The deletion was made on revision 3, so a list of that revision is ignored whole.
  publicar(3, ["a", "b"]);
  expect(ids()).toEqual(["b"]);

  reiniciarRaiz();
  recuperarCambiosKpi();
  // The local revision is gone after the reset; now the deletion read from the device hides `a`.
  publicar(4, ["a", "b"]);
  expect(ids()).toEqual(["b"]);
  // Without `a`, this list settles the deletion, so revision 6 may show the card again.
  publicar(5, ["b"]);
  publicar(6, ["a", "b"]);
  expect(ids()).toEqual(["a", "b"]);
});

test("the next start shows the cards that this device last had, and only to whoever may see figures", () => {
  publicar(1, ["a"]);
  reiniciarRaiz();
  expect(ids()).toEqual(["a"]);
  abrirKpisDe("u2");
  expect(ids()).toEqual([]);
  abrirKpisDe("u1");
  // Losing the right empties the root but not the device's copy, from which the next role gets the
  // cards back.
  ajustarKpisAlRol("u1", { id: "r", nombre: "Auxiliar", permissions: ["pos:ver"], expenseAccounts: [] });
  expect(ids()).toEqual([]);
  ajustarKpisAlRol("u1", { id: "r", nombre: "Jefe", permissions: ["kpi:ver_global"], expenseAccounts: [] });
  expect(ids()).toEqual(["a"]);
});
