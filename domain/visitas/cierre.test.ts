/*
 * Covers closing a visit, the refusals that prevent it, and the date of the client's last visit.
 * The closing cases share one pending visit and one report, which each refusal alters in a single
 * point.
 */
import { expect, test } from "vitest";
import { cerrarVisita, ultimaVisitaTras } from "./cierre";

const visita = {
  clienteCodigo: "C1",
  estado: "Pendiente",
  comentario: "Revisar nevera",
  fecha: "2026-03-05",
  hora: "08:00",
};
const hecha = { fecha: "2026-03-06", hora: "16:20" };
const cierre = { clienteCodigo: "C1", comentario: " Listo " };
const eva = { id: "m1", nombre: "Eva" };

// `fecha` and `hora` now tell when it was done, the planned ones move to `fechaProgramada` and
// `horaProgramada`. The report's comment is trimmed.
test("what was done, and when, stands beside what was asked for", () => {
  expect(cerrarVisita(visita, cierre, eva, hecha)).toEqual({
    estado: "Finalizada",
    ...hecha,
    fechaProgramada: "2026-03-05",
    horaProgramada: "08:00",
    completedById: "m1",
    completedByNombre: "Eva",
    comentario: "Listo",
    comentarioSolicitud: "Revisar nevera",
  });
});

test.each([
  [visita, { ...cierre, comentario: " " }, "El comentario es obligatorio."],
  [visita, { ...cierre, clienteCodigo: "C2" }, "La visita pertenece a otro cliente."],
  [{ ...visita, estado: "Cancelada" }, cierre, "La visita fue cancelada."],
])("%o with %o is refused", (guardada, enviado, mensaje) => {
  expect(() => cerrarVisita(guardada, enviado, eva, hecha)).toThrow(mensaje);
});

// Days compare as texts, and "N/A" sorts after "2026-03-05": without the check by `esDia` it would
// win and stay.
test.each([
  ["2026-03-01", "2026-03-05"],
  ["2026-03-09", "2026-03-09"],
  ["N/A", "2026-03-05"],
  [undefined, "2026-03-05"],
])("after a visit on 5 March, the last one of %s is %s", (ultimo_visita, esperado) => {
  expect(ultimaVisitaTras({ ultimo_visita }, "2026-03-05")).toBe(esperado);
});
