// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { isVisitCompleted } from "#domain/visitas/visita";
import { enriquecerNombresVisitas } from "./nombres";

test("a visit gets the names of who asked for it and who makes it, and isn't done by that", () => {
  // Without any ids, the names come from the record's own fields, less the role behind them.
  const visita = { id: "v", estado: "Pendiente", usuario: "Ana Ruiz (vendedor)", mercaderistaNombre: "Eva" };
  const [pendiente] = enriquecerNombresVisitas([visita]);
  expect(pendiente).toMatchObject({ asignadoPorNombre: "Ana Ruiz", mercaderistaNombre: "Eva" });
  expect(isVisitCompleted(pendiente ?? {})).toBe(false);
  // Nothing names who finished it, so the merchandiser stands in: Eva comes before Ana Ruiz among
  // the alternatives.
  const [hecha] = enriquecerNombresVisitas([{ ...visita, estado: "Finalizada" }]);
  expect(hecha).toMatchObject({ completedByNombre: "Eva" });
});
