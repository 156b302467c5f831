/*
 * Checks how a request becomes a visit and a calendar entry, when it is refused, and when a
 * repeated id is accepted. The cases start from one valid request and change only what is in
 * question, so a refusal can be put down to that. The later ones take the visit just created as
 * the stored one, without a database.
 */
import { expect, test } from "vitest";
import { crearSolicitudVisita, exigirMismaSolicitud, type SolicitudVisita } from "./solicitud";

const solicitud: SolicitudVisita = {
  requestId: "r-1",
  cliente: { codigo: "C1", nombre: "Ana", nombre_negocio: "Tienda Ana", ruta: "Norte" },
  fecha: "2026-03-05",
  hora: "09:30",
  motivo: " Exhibición ",
  comentario: "",
  actor: { id: "u1", nombre: "Luis", rol: "Vendedor" },
};

// The second role counts as seller and merchandiser alike; the code asks about merchandisers
// first, so it is filed as theirs.
test.each([
  ["Vendedor", "SOLICITUD_VENDEDOR"],
  ["Impulsadora de ventas", "SOLICITUD_MERCADERISTA"],
])("a request by a %s is filed as %s", (rol, origen) => {
  const { visita, actividad } = crearSolicitudVisita({ ...solicitud, actor: { ...solicitud.actor, rol } });
  expect(visita).toMatchObject({
    origenAsignacion: origen,
    estado: "Pendiente de asignación",
    clienteNombre: "Tienda Ana",
    motivo: "Exhibición",
    crmActividadId: "r-1__mercadeo",
  });
  expect(actividad).toMatchObject({ visitaId: "r-1", titulo: "Solicitud de visita: Exhibición" });
});

// The checks run in this order: identity, then role, client and motive, then the date.
// "2026-02-30" has the right shape, so only the calendar refuses it.
test.each<[Partial<SolicitudVisita>, string]>([
  [{ requestId: "a/b" }, "No se pudo identificar la operación o el responsable."],
  [{ actor: { ...solicitud.actor, nombre: " " } }, "No se pudo identificar la operación o el responsable."],
  [
    { actor: { ...solicitud.actor, rol: "Conductor" } },
    "La solicitud requiere vendedor o mercaderista, cliente y motivo.",
  ],
  [{ motivo: " " }, "La solicitud requiere vendedor o mercaderista, cliente y motivo."],
  [{ fecha: "2026-02-30" }, "La fecha de la visita no existe."],
])("a request with %o is refused", (campos, mensaje) => {
  expect(() => crearSolicitudVisita({ ...solicitud, ...campos })).toThrow(mensaje);
});

test("a request id belongs to one person and one client", () => {
  const { visita } = crearSolicitudVisita(solicitud);
  expect(() => exigirMismaSolicitud(visita, solicitud)).not.toThrow();
  const ajena = { ...solicitud, cliente: { codigo: "C2" } };
  expect(() => exigirMismaSolicitud(visita, ajena)).toThrow("La solicitud ya pertenece a otro registro.");
});

test("a request whose answer was lost is corrected until somebody is sent", () => {
  const { visita } = crearSolicitudVisita(solicitud);
  const corregida = { ...solicitud, cliente: { codigo: "C2" }, corrige: true };
  expect(() => exigirMismaSolicitud(visita, corregida)).not.toThrow();
  // A correction may change the client, but not the person who asked.
  expect(() => exigirMismaSolicitud({ ...visita, usuarioId: "u2" }, corregida)).toThrow("otro registro");
  // A merchandiser's id is enough to move the visit from POR_ASIGNAR to PROGRAMADA, which closes
  // it to corrections.
  expect(() => exigirMismaSolicitud({ ...visita, mercaderistaId: "mera" }, corregida)).toThrow(
    "Tu solicitud ya había llegado",
  );
});
