import { expect, test } from "vitest";
import { cerrarVisita, ultimaVisitaTras } from "./cierre";

const visita = { clienteCodigo: "C1", estado: "Pendiente", comentario: "Revisar nevera" };
const cierre = { clienteCodigo: "C1", comentario: " Listo " };
const eva = { id: "m1", nombre: "Eva" };

test("the answer of the visit stands beside what was asked for", () => {
  expect(cerrarVisita(visita, cierre, eva)).toEqual({
    estado: "Finalizada",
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
  expect(() => cerrarVisita(guardada, enviado, eva)).toThrow(mensaje);
});

test.each([
  ["2026-03-01", "2026-03-05"],
  ["2026-03-09", "2026-03-09"],
  ["N/A", "2026-03-05"],
  [undefined, "2026-03-05"],
])("after a visit on 5 March, the last one of %s is %s", (ultimo_visita, esperado) => {
  expect(ultimaVisitaTras({ ultimo_visita }, "2026-03-05")).toBe(esperado);
});
