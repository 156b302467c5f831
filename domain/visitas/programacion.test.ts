/*
 * Checks the pair that `programarVisita` returns, a visit and its calendar entry, for a new visit
 * and for an edited one. `toMatchObject` compares just the fields named here.
 */
import { expect, test } from "vitest";
import { type ProgramacionVisita, programarVisita } from "./programacion";

const programacion: ProgramacionVisita = {
  cliente: { codigo: "C1", nombre: "Ana" },
  fecha: "2026-03-05",
  hora: "09:30:00",
  motivo: "Exhibición",
  comentario: "Llevar afiches",
  mercaderistaId: "m1",
  mercaderistaNombre: "Eva",
  actorId: "u2",
  actorName: "Marta",
  actorRole: "Supervisora",
};

// The seconds of "09:30:00" are dropped in the stored hour.
test("a new visit names who assigned it, and its calendar entry says so", () => {
  const { visita, actividad } = programarVisita("v1", programacion);
  expect(visita).toMatchObject({ asignadoPorId: "u2", origenAsignacion: "Supervisora", hora: "09:30" });
  expect(actividad).toMatchObject({
    visitaId: "v1",
    descripcion: "Visita programada por Marta para ser realizada por Eva. Comentario: Llevar afiches",
    completada: false,
  });
});

// The third argument is the visit as it stood: its `usuarioId` and `usuario` remain the assigner,
// while Marta's "u2" goes to `updatedById`.
test("whoever edits a visit doesn't take over its first assignment", () => {
  const { visita } = programarVisita("v1", programacion, {
    usuario: "Luis",
    usuarioId: "u1",
    origenAsignacion: "SOLICITUD_VENDEDOR",
  });
  expect(visita).toMatchObject({
    asignadoPorId: "u1",
    asignadoPorNombre: "Luis",
    origenAsignacion: "SOLICITUD_VENDEDOR",
    updatedById: "u2",
  });
});
