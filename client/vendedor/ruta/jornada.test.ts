/*
 * Checks how a day's list is put together, without rendering: sugeridasDeHoy and jornadaDe for a
 * seller who has no route, conRepaso for a route joined with its review.
 */
import { expect, test } from "vitest";
import { conRepaso, jornadaDe, sugeridasDeHoy } from "./jornada";

const HOY = "2026-03-31";
/** The first has waited longest. */
const CLIENTES = Array.from({ length: 30 }, (_, i) => ({
  id: `C-${i + 1}`,
  vendedor: "Vera",
  frecuencia_dias: 0,
  ultimo_visita: `2026-02-${String(i + 1).padStart(2, "0")}`,
}));

test("whom a seller without a route has seen today counts in his day, and the next one comes up", () => {
  const vendidos = ["C-1", "C-2"];
  const clientes = CLIENTES.map((cliente) =>
    vendidos.includes(cliente.id) ? { ...cliente, last_order_date: `${HOY}T09:00:00-05:00` } : cliente,
  );
  const resultados = new Map(vendidos.map((id) => [id.toLowerCase(), "$ 5.000"]));
  const sugeridas = sugeridasDeHoy(clientes, resultados, HOY).map((visita) => ({
    ...visita,
    direccion: "",
    barrio: "",
  }));
  const { siguiente, visitas, hechas } = jornadaDe(sugeridas, resultados);
  // Two of the 30 clients are seen; the other 28 are cut to 22, so that the list holds 24. C-3 has
  // the oldest visit among the unseen and comes first.
  expect([siguiente?.visita.cliente_id, hechas, visitas.length]).toEqual(["C-3", 2, 24]);
  expect(visitas.slice(-2).map(({ visita }) => visita.cliente_id)).toEqual(vendidos);
});

test("whoever stands on the day's route and on the review is seen once", () => {
  // "c-2" meets "C-2" below: case doesn't tell clients apart, and the route's own entry is the one
  // kept.
  const [a, b, c] = ["C-1", "c-2", "C-3"].map((cliente_id) => ({ cliente_id }));
  expect(conRepaso([a, b] as never[], [{ cliente_id: "C-2" }, c] as never[])).toEqual([a, b, c]);
});
