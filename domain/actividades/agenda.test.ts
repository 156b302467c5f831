/*
 * Checks agendaDe with seven entries, given out of order, around a fixed today.
 */
import { expect, test } from "vitest";
import { momentoEnBogota } from "../tiempo";
import type { CrmActividad } from "../visitas/registros";
import { agendaDe } from "./agenda";

test("what is late comes first, then each day by its hours", () => {
  const una = (
    id: string,
    dia: string,
    hora: string,
    campos: CrmActividad = {},
  ): CrmActividad & { id: string } => ({
    id,
    fecha: momentoEnBogota(dia, hora),
    completada: false,
    ...campos,
  });
  // The finished and the cancelled entry drop out. The one without a date counts for today and
  // comes before 07:00. At 21:30 in Bogotá it is already 02:30 of the next day in UTC, so "tarde"
  // shows that days are cut by Bogotá time.
  const agenda = agendaDe(
    [
      una("mañana", "2026-03-11", "08:00"),
      una("tarde", "2026-03-10", "21:30"),
      una("hecha", "2026-03-10", "07:00", { completada: true }),
      una("cancelada", "2026-03-10", "07:00", { estado_visita: "Cancelada" }),
      { id: "sin día" },
      una("temprano", "2026-03-10", "07:00"),
      una("vieja", "2026-02-27", "09:00"),
    ],
    "2026-03-10",
  );
  expect(
    agenda.map(({ dia, atrasado, actividades }) => [dia, atrasado, actividades.map(({ id }) => id)]),
  ).toEqual([
    ["2026-02-27", true, ["vieja"]],
    ["2026-03-10", false, ["sin día", "temprano", "tarde"]],
    ["2026-03-11", false, ["mañana"]],
  ]);
});
