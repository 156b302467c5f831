/*
 * Checks a seller's monthly figures and the visit counts stored per month, against an IndexedDB
 * that fake-indexeddb puts in memory. The tests take a copy of the orders from newCopy and use its
 * scopeHash as the key for what is counted. The later ones pass successive lists of visits, linked
 * through recordVisitsChange, because that link decides whether a count is adjusted or made anew.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import type { VisitaCliente } from "#domain/visitas/registros";
import { recordVisitsChange } from "../../data";
import { loadOrders, newCopy } from "../../data/pedidos/ejemplos";
import { computeSellerSummary } from "./resumenDeVendedor";
import { persistDashboardVisitTotals } from "./visitasPorMes";

// Vitest hoists this above the imports, so the modules loaded there already get the fake session.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

type Visita = VisitaCliente & { id: string };
const visita = (id: string, fecha: string): Visita => ({ id, fecha });

test("a seller's month adds up his sales, and his visits once they are all there", async () => {
  const access = await newCopy();
  // Only A and B count for March: C is annulled and D belongs to February.
  await loadOrders(access.scopeHash, "g-1", {
    A: { fecha: "2026-03-10", total: 100, estado: "FACTURADO" },
    B: { fecha: "2026-03-02", total: 50, estado: "FACTURADO" },
    C: { fecha: "2026-03-02", total: 9, estado: "ANULADO" },
    D: { fecha: "2026-02-28", total: 7, estado: "FACTURADO" },
  });
  const pedidos = { access, generationId: "g-1", revision: 0 };
  const visitas = [visita("v1", "2026-03-03"), visita("v2", "2026-02-03")];
  const pregunta = { visitas, visitasListas: true, metaMensual: 300, hoy: "2026-03-10" };
  // 100 + 50 makes 150, which is 50 percent of the goal of 300; only A is dated today.
  const cifras = { ventasMes: 150, countPedidos: 2, ventasHoy: 100, cumplimiento: 50 };
  // The 3 contacts are two orders plus v1, as v2 took place in February.
  expect(await computeSellerSummary(pedidos, pregunta)).toEqual({ ...cifras, visitasMes: 3 });
  const sinVisitas = await computeSellerSummary(pedidos, {
    ...pregunta,
    visitasListas: false,
    metaMensual: 0,
  });
  // Without the visits only the two orders remain as contacts, and a goal of 0 gives 0 percent
  // instead of a division by zero.
  expect(sinVisitas).toEqual({ ...cifras, visitasMes: 2, cumplimiento: 0 });
});

test("a changed visit moves one count; without its history all are counted anew", async () => {
  const { scopeHash } = await newCopy();
  let lista: Visita[] = [visita("v1", "2026-03-03"), visita("v2", "2026-03-04"), visita("v3", "2026-02-04")];
  expect(await persistDashboardVisitTotals(scopeHash, lista)).toEqual({ "2026-03": 2, "2026-02": 1 });

  // The change must be recorded while lista is still the earlier list, since that is what the new
  // one is linked to.
  const cambiar = (siguiente: Visita[], id: string, value: Visita | null) => {
    recordVisitsChange(siguiente, lista, [{ id, value }]);
    lista = siguiente;
  };
  const anterior = lista;
  cambiar([lista[0] as Visita, lista[2] as Visita], "v2", null);
  const movida = visita("v3", "2026-03-09");
  cambiar([lista[0] as Visita, movida], "v3", movida);
  // Removing v2 takes March from 2 to 1, and moving v3 brings it back to 2. February falls to 0
  // and loses its key.
  expect(await persistDashboardVisitTotals(scopeHash, lista)).toEqual({ "2026-03": 2 });
  // A question that was asked earlier arrives late: the newer count stays.
  expect(await persistDashboardVisitTotals(scopeHash, anterior)).toEqual({ "2026-03": 2 });
  // No change links this list to the one counted before, so everything is counted from its single
  // visit.
  expect(await persistDashboardVisitTotals(scopeHash, [movida])).toEqual({ "2026-03": 1 });
});

test("a planned visit counts once it was made", async () => {
  const { scopeHash } = await newCopy();
  const planeada: Visita = { ...visita("v1", "2026-03-20"), tipo: "Mercaderista", estado: "Pendiente" };
  const lista = [planeada, visita("v2", "2026-03-03")];
  expect(await persistDashboardVisitTotals(scopeHash, lista)).toEqual({ "2026-03": 1 });
  const hecha = { ...planeada, estado: "Finalizada" };
  const siguiente = [hecha, ...lista.slice(1)];
  // The pending visit was stored with an empty month, so nothing is subtracted when it is finished
  // and March goes from 1 to 2.
  recordVisitsChange(siguiente, lista, [{ id: "v1", value: hecha }]);
  expect(await persistDashboardVisitTotals(scopeHash, siguiente)).toEqual({ "2026-03": 2 });
});
