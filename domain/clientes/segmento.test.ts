/*
 * Checks the limits between segments, with the moment fixed so that months come out the same on
 * any day. Time without contact decides first, then the average purchase together with the rhythm
 * of visits.
 */
import { expect, test } from "vitest";
import { classifyClientSegment, visitOverdueDays } from "./segmento";

const AHORA = Date.parse("2026-06-15T12:00:00Z");

test.each([
  [{ ultimo_visita: "2025-05-10", ticket_promedio: 900_000 }, "INACTIVO"],
  [{ ultimo_visita: "2025-11-10", ticket_promedio: 900_000 }, "RECUPERAR"],
  [{ ultimo_visita: "2025-05-10", last_order_date: "2026-06-14T10:00:00-05:00" }, "DISTRIBUCIÓN"],
  [{ ultimo_visita: "2026-04-15", ticket_promedio: 350_000, frecuencia_dias: 45 }, "ESPECIALIZADO"],
  [{ ultimo_visita: "2026-04-15", ticket_promedio: 150_000, frecuencia_dias: 90 }, "POTENCIAL"],
  [{ ticket_promedio: 80_000 }, "INTERMEDIO"],
  [{ ticket_promedio: 50_000 }, "DISTRIBUCIÓN"],
  [{ ultimo_visita: "N/A", last_order_date: "N/A", ticket_promedio: 80_000 }, "INTERMEDIO"],
])("%o is %s", (cliente, esperado) => {
  expect(classifyClientSegment(cliente, AHORA)).toBe(esperado);
});

// Ten days since the visit less a rhythm of 7 leaves 3. Without a visit there is nothing to count
// from, and the result is 0.
test("a visit is late by the days beyond the client's rhythm", () => {
  expect(visitOverdueDays({ ultimo_visita: "2026-06-05", frecuencia_dias: 7 }, "2026-06-15")).toBe(3);
  expect(visitOverdueDays({ frecuencia_dias: 7 }, "2026-06-15")).toBe(0);
});
