/*
 * Checks which clients are suggested for a day, in what order and for what reason. The cases build
 * small client records, run them through the route and mostly compare lines of id and reason, so
 * one expectation covers selection, sorting and label. The day is fixed, which keeps the waits the
 * same whenever the tests run.
 */
import { expect, test } from "vitest";
import { rutaSugerida } from "./rutaSugerida";

const HOY = "2026-03-31";
const cliente = (id: string, ultimo_visita: string, mas = {}) => ({
  id,
  codigo: id,
  nombre: id,
  vendedor: "Vera",
  frecuencia_dias: 0,
  ultimo_visita,
  ...mas,
});
const ruta = (...clientes: Parameters<typeof rutaSugerida>[0]) =>
  rutaSugerida(clientes, HOY).map((visita) => `${visita.cliente_id} ${visita.motivo}`);

// A day of delay counts ten points, so "tarde" with ten days has 100, far ahead of the 3 and 2 of
// the channels. "hoy" and "pronto" both have 0 and keep the order they came in.
test("whoever has waited longest comes first, and nobody who has left or only supplies the company", () => {
  expect(
    ruta(
      cliente("hoy", HOY),
      cliente("pronto", "2026-03-31", { frecuencia_dias: 7 }),
      cliente("nunca", "", { canal: "Viajero" }),
      cliente("tarde", "2026-03-21"),
      cliente("cerrado", "2025-01-01", { activo: false }),
      cliente("proveedor", "", { tipo_contacto: "BENEFICIARIO_PROVEEDOR" }),
      cliente("especial", HOY, { canal: "Especializado" }),
    ),
  ).toEqual([
    "tarde Urgente",
    "especial Programada",
    "nunca Preventiva",
    "hoy Programada",
    "pronto Preventiva",
  ]);
});

// The order of February 20 is 39 days old, 24 beyond the 15 allowed. By the January visits alone
// both would be urgent.
test("whoever bought was seen, whether or not a merchandiser came", () => {
  const alMes = { frecuencia_dias: 15 };
  expect(
    ruta(
      cliente("compró ayer", "2026-01-10", { ...alMes, last_order_date: "2026-03-30T23:30:00-05:00" }),
      cliente("compró en febrero", "2026-01-10", { ...alMes, last_order_date: "2026-02-20T10:00:00-05:00" }),
    ),
  ).toEqual(["compró en febrero Urgente", "compró ayer Preventiva"]);
});

test("a seller gets 24 visits, the most urgent ones; another one has his own", () => {
  const tarde = Array.from({ length: 30 }, (_, i) =>
    cliente(`C${i + 1}`, `2026-03-${String(i + 1).padStart(2, "0")}`),
  );
  const sugeridas = ruta(...tarde.toReversed(), cliente("otro", HOY, { vendedor: "Luis" }));
  expect(sugeridas).toHaveLength(25);
  expect(sugeridas.slice(0, 2)).toEqual(["C1 Urgente", "C2 Urgente"]);
  expect(sugeridas.slice(-2)).toEqual(["C24 Urgente", "otro Programada"]);

  // Same name but two ids: each seller has his own count of 24, hence 48.
  const deDos = tarde.flatMap((uno) => [
    { ...uno, vendedor_id: "vera" },
    { ...uno, id: `otra-${uno.id}`, vendedor_id: "vera.2" },
  ]);
  expect(ruta(...deDos)).toHaveLength(48);
  // Half of his clients were saved before records held more than his name.
  expect(ruta(...tarde.map((uno, i) => (i % 2 ? { ...uno, vendedor_id: "vera" } : uno)))).toHaveLength(24);
});
