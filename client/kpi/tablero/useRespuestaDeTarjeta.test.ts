// @vitest-environment happy-dom
import { renderHook, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { resolveCommercialCycle } from "#domain/kpi/calendario/cicloComercial";
import { leerTarjeta } from "#domain/kpi/definiciones/lectura";
import { coberturaDeResumenes } from "#domain/kpi/tablero/coberturaDeResumenes";
import { contextoDeTarjeta, planDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import { preguntasDeTarjeta } from "#domain/kpi/tablero/preguntas";
import { useRespuestaDeTarjeta } from "./useRespuestaDeTarjeta";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
// The stub's value differs from the remembered one, so the value at the end tells which path the
// hook took.
vi.mock("./calcularCifra", () => ({
  calcularCifra: async () => ({ value: "nueva", subMetrics: [], updatedAt: Date.now() }),
}));

const HOY = "2026-03-10";
const EDICION = { generation: "g", revision: 1 };

// The last column is the expected value: "recordada" means the shortcut was taken, "nueva" that
// the calculation ran. Both cards have the same main figure and differ in the one beside it.
test.each([
  ["is remembered while its sums are the same", "fin_ticket_promedio", "recordada"],
  ["is worked out anew when a comment stands beside it", "cli_ultimo_comentario", "nueva"],
])("a card's answer %s", async (_caso, fieldKey, value) => {
  const tarjeta = leerTarjeta({ fieldKey: "ventas_totales", subMetrics: [{ fieldKey }] });
  const ciclo = resolveCommercialCycle([], HOY);
  const plan = planDeTarjeta(tarjeta, ["ventas_totales", fieldKey], {
    hoy: HOY,
    ciclo,
    usuario: null,
    remuneracionRules: [],
  });
  const cobertura = coberturaDeResumenes(plan, { ambito: "GLOBAL", disponibles: true, incentivos: [] });
  const preguntas = preguntasDeTarjeta(plan, ciclo, contextoDeTarjeta(plan, ciclo, { hoy: HOY }));
  const alcance = { ambito: "GLOBAL", ambitoId: "" } as const;
  // The scope matches the one given to the coverage above.
  const consulta = {
    plan,
    preguntas,
    cobertura,
    alcance,
    edicion: EDICION,
    contadores: null,
    firmaDeMeta: undefined,
  };
  // Same generation and revision as EDICION, so a stale edition can't be the reason for a new
  // calculation.
  const deLaEdicion = { materializedGeneration: "g", materializedRevision: 1 };
  // Dated now and without a goal signature, which equals the query's undefined firmaDeMeta. That
  // leaves coverage to decide between the two cases.
  const recordado = { value: "recordada", subMetrics: [], updatedAt: Date.now(), ...deLaEdicion };
  const memoria = { recordado, exacto: () => recordado, guardar: () => undefined };
  // The query and the memory are built outside this callback, so their identities hold across
  // renders and the effect doesn't restart.
  const { result } = renderHook(() =>
    useRespuestaDeTarjeta(consulta, { firma: "f", indice: 0, pregunta: true, memoria }),
  );
  await waitFor(() => expect(result.current.respuesta?.value).toBe(value));
});
