/*
 * Checks how a role category and its current view are turned into the data to load, and which
 * stored seller screens may reopen. The cases run against the real view tables, so changing what a
 * view needs can change the lists expected here.
 */
import { describe, expect, test } from "vitest";
import {
  clavesHistoricasParaVista,
  modulosDiferidosParaVista,
  necesidadesDeVista,
  pantallaVendedorRestaurable,
} from "./vistas";

describe("what a view needs", () => {
  // Order matters to `toEqual`: invoices precede visits. With no view given, the dashboard is
  // assumed, hence visits for an admin.
  test.each([
    ["admin", { vistaAdministrativa: "REPORTES" }, ["facturasCompra", "visitas"]],
    ["admin", {}, ["visitas"]],
    ["vendedor", {}, ["visitas"]],
    ["mercaderista", {}, ["visitas"]],
    ["mercaderista", { vistaAdministrativa: "GESTOR_VISITAS" }, ["visitas"]],
    ["entregador", { vistaAdministrativa: "REPORTES" }, []],
  ])("histories for %s on %o", (categoria, vistas, claves) => {
    expect(clavesHistoricasParaVista(categoria, vistas)).toEqual(claves);
  });

  // No dashboard is assumed here, so an admin without a view gets nothing. "constructor" exists on
  // every object by inheritance; only an own-key lookup rejects it.
  test.each([
    ["vendedor", { pantallaVendedor: "REGISTRAR_VENTA" }, ["ofertas", "comentarios"]],
    ["vendedor", { pantallaVendedor: "RUTA" }, ["remuneracion"]],
    ["supervisor", { pantallaVendedor: "KPI", vistaAdministrativa: "OFERTAS" }, ["ofertas"]],
    ["entregador", {}, []],
    ["admin", {}, []],
    // The client's log opens from his form, too.
    ["admin", { vistaAdministrativa: "CLIENTES_EDIT" }, ["comentarios"]],
    ["admin", { vistaAdministrativa: "constructor" }, []],
  ])("late data for %s on %o", (categoria, vistas, modulos) => {
    expect(modulosDiferidosParaVista(categoria, vistas)).toEqual(modulos);
  });

  test("only the role's own screen counts", () => {
    const vistas = { vistaAdministrativa: "GESTOR_VISITAS", pantallaVendedor: "OFERTAS" };
    expect([...necesidadesDeVista("mercaderista", vistas)]).toContain("clientes");
    expect([...necesidadesDeVista("vendedor", vistas)]).not.toContain("clientes");
  });
});

// ESTRATEGIA is a known screen but is still refused; the number 3 is read as empty text.
test.each([
  [" RUTA ", "RUTA"],
  ["ESTRATEGIA", null],
  ["OTRA", null],
  [3, null],
])("a seller comes back to the stored screen %s: %s", (guardada, pantalla) => {
  expect(pantallaVendedorRestaurable(guardada)).toBe(pantalla);
});
