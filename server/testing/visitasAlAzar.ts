/*
 * Draws random operations on customer visits and carries several of them out against a test
 * company. operacionDeVisitaAlAzar only describes an operation: who does it, its name and its
 * request. The functions below it take such a request, build the records with the domain's own
 * code and write them in the name of the person chosen. The two that create or assign a visit keep
 * an activity record in step with it.
 */
import { randomUUID } from "node:crypto";
import type { azarCon } from "#domain/azar";
import type { WriteFields } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { programarVisita } from "#domain/visitas/programacion";
import type { VisitaCliente } from "#domain/visitas/registros";
import { crearSolicitudVisita, idActividadDeSolicitud } from "#domain/visitas/solicitud";
import { esDeMercaderista, esNoVenta, estaPorHacer, situacionDeVisita } from "#domain/visitas/visita";
import { CLIENTE_DE_PASO } from "./clientesAlAzar";
import { comoResulto } from "./comoResulto";
import type { Distribuidora } from "./distribuidora";
import type { Operacion } from "./operacionesAlAzar";
import { oneOf } from "./randomRecords";
import type { Person } from "./testCompany";

const VISITAS = "clientes_visitas";
const ACTIVIDADES = "crm_actividades";
const CLIENTES = ["C1", "C2", "C3", CLIENTE_DE_PASO];

/** What happens to visits: asked for, assigned, moved, handed over, made by one or two at once, and called off. */
export function operacionDeVisitaAlAzar(
  visitas: readonly (VisitaCliente & { id: string })[],
  azar: ReturnType<typeof azarCon>,
): Operacion {
  // Few at a time, so that several people have the same one open.
  const pedidas = visitas.filter(esDeMercaderista);
  const abiertas = pedidas.filter(estaPorHacer);
  // Usually one of the first two open visits. Otherwise one of the last four asked for, open or
  // not, so that operations also meet visits that are already finished.
  const conocidas = azar(5) > 0 ? abiertas.slice(0, 2) : pedidas.slice(-4);
  // Undefined when the list is empty; the case for a new visit below catches that.
  const visita = conocidas[azar(conocidas.length)];
  // One roll decides the case by rising limits: below 14 a missed sale, below 30 a new visit,
  // below 50 an assignment, below 85 a report, below 92 a cancellation, and from there a deletion.
  const suerte = azar(100);
  if (suerte < 14) {
    const solicitud = {
      requestId: randomUUID(),
      clienteId: "C3",
      motivo: oneOf(azar, ["Cerrado", "Sin dinero"]),
    };
    return { quien: "vendedora", nombre: "registrarNoVentaMercaderista", solicitud };
  }
  const cuando = {
    fecha: `2026-05-1${azar(9)}`,
    hora: `0${azar(9)}:30`,
    comentario: `Pedida ${azar(1_000)}`,
  };
  // Without a visit to work on, all rolls from 14 up end here, so the cases below can rely on
  // having one.
  if (!visita || suerte < 30) {
    const solicitud = { visitaId: randomUUID(), clienteCodigo: oneOf(azar, CLIENTES), ...cuando };
    return {
      quien: oneOf<Operacion["quien"]>(azar, ["vendedora", "mercaderista"]),
      nombre: "pedirVisita",
      solicitud,
    };
  }
  const { id: visitaId, clienteCodigo = "", mercaderistaId } = visita;
  // A visit that nobody has been given cannot be reported by its merchandiser, so its share of
  // reports becomes assignments. A roll of 60 assigns such a visit, but reports one that has a
  // mercaderistaId.
  if (suerte < 50 || (!mercaderistaId && suerte < 85)) {
    const solicitud = { visitaId, ...cuando, mercaderistaId: oneOf(azar, ["mera", "mia"]) };
    return { quien: "admin", nombre: "asignarVisita", solicitud };
  }
  if (suerte < 85) {
    const suya = mercaderistaId === "mia" ? "otraMercaderista" : "mercaderista";
    const otra = oneOf<Operacion["quien"]>(azar, ["admin", "mercaderista", "otraMercaderista"]);
    // Mostly the person the visit belongs to, and now and then somebody drawn from three, who may
    // have no part in it.
    const quien = azar(3) > 0 ? suya : otra;
    const solicitud = { visitaId, clienteCodigo, comentario: `Informe ${azar(1_000_000)}` };
    if (azar(3) === 0) return { quien: suya, nombre: "completarEntreDos", solicitud };
    return { quien, nombre: "completarVisitaMercaderista", solicitud };
  }
  const sinVenta = visitas.findLast((una) => esNoVenta(una) && situacionDeVisita(una) === "HECHA");
  // Half of the time the latest finished visit without a sale is the target, if there is one;
  // otherwise the visit drawn above.
  const id = (azar(2) === 0 && sinVenta?.id) || visitaId;
  return {
    quien: "admin",
    nombre: suerte < 92 ? "cancelarVisita" : "eliminarVisita",
    solicitud: { visitaId: id },
  };
}

type Solicitud = Operacion["solicitud"];

/** A seller or merchandiser asks for a visit. */
export async function pedirVisita(
  empresa: Distribuidora,
  quien: Operacion["quien"],
  { visitaId, clienteCodigo, fecha, hora, comentario }: Solicitud,
): Promise<void> {
  const { userId, roleId } = empresa[quien];
  const id = aTexto(visitaId);
  // The visit's id serves as the request's id too, and the activity's id is derived from it. The
  // same request repeated therefore names the same two records.
  const { visita, actividad } = crearSolicitudVisita({
    requestId: id,
    cliente: { codigo: aTexto(clienteCodigo) },
    fecha: aTexto(fecha),
    hora: aTexto(hora),
    motivo: "Exhibición",
    comentario: aTexto(comentario),
    actor: { id: userId, nombre: userId, rol: roleId },
  });
  await empresa.writeAs(
    empresa[quien],
    { type: "create", collection: VISITAS, id, data: visita },
    { type: "create", collection: ACTIVIDADES, id: idActividadDeSolicitud(id), data: actividad },
  );
}

/** The office says who makes a visit and when, also after somebody else was to make it. */
export async function asignarVisita(
  empresa: Distribuidora,
  quien: Operacion["quien"],
  { visitaId, fecha, hora, comentario, mercaderistaId }: Solicitud,
): Promise<void> {
  const id = aTexto(visitaId);
  // A visit that is gone is read as an empty record, so its customer code becomes an empty string
  // and the update below is still attempted.
  const guardada = comoRegistro<VisitaCliente>(id, (await empresa.store.get(VISITAS, id)) ?? {});
  // The activity is looked up by the visit it points to, not by a derived id, since an assignment
  // may have created it under a random one.
  const [entrada] = await empresa.store.query({
    collection: ACTIVIDADES,
    filters: [{ field: "visitaId", operator: "==", value: id }],
  });
  const { visita, actividad } = programarVisita(
    id,
    {
      cliente: { codigo: guardada.clienteCodigo ?? "" },
      fecha: aTexto(fecha),
      hora: aTexto(hora),
      motivo: "Exhibición",
      comentario: aTexto(comentario),
      mercaderistaId: mercaderistaId === "mia" ? "mia" : "mera",
      mercaderistaNombre: "",
      actorId: empresa[quien].userId,
    },
    guardada,
  );
  // An activity that exists is updated, so that moving a visit does not add a second one; only
  // when none is found is a new one created.
  await empresa.writeAs(
    empresa[quien],
    { type: "update", collection: VISITAS, id, data: visita },
    entrada
      ? { type: "update", collection: ACTIVIDADES, id: entrada.id, data: actividad }
      : { type: "create", collection: ACTIVIDADES, id: randomUUID(), data: actividad },
  );
}

/** Somebody in the office has the visit open as well: only one of the two may hear that his report was kept. */
export async function completarEntreDos(
  empresa: Distribuidora,
  quien: Operacion["quien"],
  { comentario, ...visita }: Solicitud,
): Promise<void> {
  const informar = (persona: Person, informe: unknown) =>
    empresa.call(persona, "completarVisitaMercaderista", { ...visita, comentario: informe });
  // Both calls are started before either is awaited, which is what lets them overlap.
  const enviados = [
    informar(empresa[quien], comentario),
    informar(empresa.admin, `Oficina: ${aTexto(comentario)}`),
  ];
  // The check fails only when both reports came out as done. One success or none is accepted here.
  const resultados = await Promise.all(enviados.map(comoResulto));
  if (resultados.every((resultado) => resultado === "hecho")) {
    throw new Error(`One of two reports of the visit ${visita.visitaId} was lost.`);
  }
  // Awaited once more so that the operation ends as the first person's report did, with its
  // refusal thrown if it was refused.
  await enviados[0];
}

/**
 * The visit stays in its collection and only changes its state, whereas eliminarVisita removes the
 * record.
 */
export function cancelarVisita(
  empresa: Distribuidora,
  quien: Operacion["quien"],
  { visitaId }: Solicitud,
): Promise<void> {
  const data: WriteFields = { estado: "Cancelada", updatedById: empresa[quien].userId };
  return empresa.writeAs(empresa[quien], { type: "update", collection: VISITAS, id: aTexto(visitaId), data });
}

export function eliminarVisita(
  empresa: Distribuidora,
  quien: Operacion["quien"],
  { visitaId }: Solicitud,
): Promise<void> {
  return empresa.writeAs(empresa[quien], { type: "delete", collection: VISITAS, id: aTexto(visitaId) });
}
