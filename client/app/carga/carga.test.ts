/*
 * Checks the rules that decide what loads in the background and which figures and histories a view
 * goes by. The input is passed as plain objects, a person's post together with the names of his
 * views, so the cases share no state and need no particular order. The first group follows a
 * sign-in to its tasks and their keys; the rest follows a post and a view to the kind of figures,
 * the histories and which of the two goes first.
 */
import { describe, expect, test } from "vitest";
import { clavesHistoricasActuales, modoSnapshotKpi, priorizaAnalitica } from "./datosDeVista";
import { planDePrecarga, tareaPorAdelantar } from "./planPrecarga";

/**
 * The fixed user and generation show up in the task keys, as `u1` and `g2`.
 */
const sesion = (categoria: string, movil = false) => ({ categoria, movil, usuarioId: "u1", generacion: 2 });

describe("what is loaded in the background", () => {
  test.each([
    ["a seller at a desk", sesion("vendedor"), ["kpi-vendedor", "ruta-vendedor", "clientes-productos"]],
    ["a seller on the road", sesion("vendedor", true), ["clientes-productos"]],
    ["a delivery person", sesion("entregador", true), ["kpi", "clientes-productos"]],
    ["the office", sesion("admin"), ["kpi", "despacho", "compras", "clientes-productos"]],
  ])("%s", (_caso, quien, tareas) => {
    // The order counts too: it is that of the plan's rows, since `planDePrecarga` filters them and
    // doesn't sort by `prioridad`.
    expect(planDePrecarga(quien).map(({ tarea }) => tarea)).toEqual(tareas);
  });

  test("each sign-in has tasks of its own, and a view can call for one of them", () => {
    // Taking the second task as the dispatch works because the office has no seller tasks, which
    // leaves `kpi` and `despacho` in front.
    const [kpi, despacho] = planDePrecarga(sesion("admin"));
    expect(kpi?.clave).toBe("u1:admin:g2:kpi");
    expect(tareaPorAdelantar(sesion("admin"), "ENTREGAS")).toBe(despacho?.clave);
    expect(tareaPorAdelantar(sesion("admin"), "AJUSTES")).toBeNull();
    // The same view gives a key to the office and null to a seller, as the category is checked
    // before the view is looked up.
    expect(tareaPorAdelantar(sesion("vendedor"), "ENTREGAS")).toBeNull();
  });
});

describe("the figures that a view goes by", () => {
  // The first rule that fits wins: a seller's "KPI" gives "context" before his device is looked
  // at, while "RUTA" at a desk gives "full" just because he isn't on a phone.
  test.each([
    ["vendedor", true, { pantallaVendedor: "KPI" }, "context"],
    ["vendedor", true, { pantallaVendedor: "DASHBOARD" }, null],
    ["vendedor", true, { pantallaVendedor: "PARETO_VIEW" }, "full"],
    ["vendedor", false, { pantallaVendedor: "RUTA" }, "full"],
    ["admin", false, { vistaAdministrativa: "DASHBOARD" }, "dashboard"],
    ["admin", false, { vistaAdministrativa: "KPI_VIEW" }, "full"],
    ["admin", false, { vistaAdministrativa: "AJUSTES" }, null],
    ["entregador", true, { vistaAdministrativa: "KPI_VIEW" }, null],
  ])("%s (on a phone: %s) on %o: %s", (categoria, movil, vistas, modo) => {
    expect(modoSnapshotKpi({ categoria, movil, ...vistas })).toBe(modo);
  });
});

test("a seller's route figures need the visits, comments come where they are shown", () => {
  const ruta = { ...sesion("vendedor"), pantallaVendedor: "RUTA_KPI" };
  // The keys come without duplicates and sorted by name, so "comentarios" stands before "visitas"
  // although it is added last.
  expect(clavesHistoricasActuales(ruta, { conComentarios: true })).toEqual(["comentarios", "visitas"]);
  // On a phone a seller gets true only if his view uses the published figures; at a desk he would
  // get it on any view.
  expect(priorizaAnalitica({ ...ruta, movil: true })).toBe(true);
  expect(priorizaAnalitica({ ...sesion("vendedor", true), pantallaVendedor: "RUTA" })).toBe(false);
});
