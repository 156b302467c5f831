/*
 * Finishes a visit stored in clientes_visitas and brings its activities, notices, comment log and
 * the client's last visit in line with it. The handler first checks that the visit exists, whether
 * the caller may report on it, and the picture. An open visit is then closed, while a closed one
 * only has its report corrected. Both paths end by reading the records again through the same
 * call, so the answer already holds what was just written.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { sameValue, serverTime, withIsoTimes } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import { aTextoIso, diaEnBogota, horaEnBogota } from "#domain/tiempo";
import { cerrarVisita, corregirCierre, esVisitaCerrada, momentoDeInforme } from "#domain/visitas/cierre";
import type { ComentarioCliente, VisitaCliente } from "#domain/visitas/registros";
import { leTocaba } from "#domain/visitas/visita";
import { requireShort } from "../../access/texts";
import { Refusal } from "../../refusal";
import { exigirFotosPropias } from "../../steps/fotos";
import { notificar, retirarAvisos } from "../../steps/notificar";
import { actividadesDeVisita, anotarUltimaVisita, dejarVisita, informesDeVisita } from "../../steps/visitas";
import { type Call, defineFunction } from "../function";
import { idOpcional } from "../payload";

const SIN_COMENTARIO = "El comentario es obligatorio.";

/** Closes a merchandiser's visit with what he found. Sent again by him, the newest report counts. */
export const completarVisitaMercaderista = defineFunction({
  name: "completarVisitaMercaderista",
  payload: z.object({
    visitaId: idOpcional,
    clienteCodigo: z.string(),
    comentario: z.string(SIN_COMENTARIO).trim().min(1, SIN_COMENTARIO),
    imageUrl: z.string().nullish(),
    interaccion: z.json().optional(),
    escritoEn: z.number().optional(),
  }),
  // What stays in cierre is the report itself: clienteCodigo, comentario and interaccion.
  async run(call, { visitaId, imageUrl, escritoEn, ...cierre }) {
    const guardada = visitaId ? await call.get("clientes_visitas", visitaId) : null;
    if (!guardada) throw new Refusal("not-found", "La visita no existe.");
    const visita = comoRegistro<VisitaCliente>(visitaId, guardada);
    const { userId, nombre } = call.actor;
    // Permissions are asked for only when leTocaba says no, so somebody listed in fueDe can still
    // report after the visit went to another.
    if (!leTocaba(visita, userId)) call.actor.require(["visitas:finalizar", "visitas:editar"]);
    exigirFotosPropias(guardada, { imageUrl: imageUrl ?? null });
    const quien = { id: userId, nombre };
    const informe = { ...cierre, imageUrl: imageUrl ?? undefined };
    // A closed visit leaves here, so a repeated report doesn't touch activities, notices or the
    // client's last visit again.
    if (esVisitaCerrada(visita)) {
      const cambios = corregirCierre(visita, informe, quien);
      // The length is judged on the whole merged record, and before the first write.
      requireShort(guardada, { ...guardada, ...cambios });
      // A report sent again unchanged writes nothing and gets the same answer as before.
      if (!sameValue({ ...visita, ...cambios }, visita)) await corregir(call, visita, cambios);
      return respuesta(call, visita);
    }

    // Day, hour and log entry all come from this one moment, so they agree even around midnight.
    const momento = momentoDeInforme(escritoEn, call.now);
    const fecha = diaEnBogota(momento);
    const cerrada = cerrarVisita(visita, informe, quien, { fecha, hora: horaEnBogota(momento) });
    requireShort(guardada, { ...guardada, ...cerrada });
    call.update("clientes_visitas", visitaId, { ...cerrada, fechaCompletada: serverTime });
    for (const id of await actividadesDeVisita(call, visitaId)) {
      call.update("crm_actividades", id, { completada: true, estado_visita: "Finalizada" });
    }
    await retirarAvisos(call, visitaId);
    await dejarVisita(call, visita.mercaderistaId ?? "", visitaId);
    // visita still has its values from before the closing, so mercaderistaId is whoever held it
    // last.
    if (visita.fueDe?.includes(userId)) avisarDeHecha(call, visita);
    anotarEnBitacora(call, { ...visita, ...cerrada }, momento);
    await anotarUltimaVisita(call, visita.clienteCodigo ?? "", fecha);
    return respuesta(call, visita);
  },
});

/** Whoever has got it since may be on his way there. */
function avisarDeHecha(
  call: Call,
  { id, clienteNombre, mercaderistaId = "" }: VisitaCliente & { id: string },
) {
  const { userId, nombre } = call.actor;
  // The visit may have come back to the caller, who needs no notice of his own work.
  if (mercaderistaId === userId) return;
  notificar(call, [mercaderistaId], {
    titulo: "Visita retirada",
    mensaje: `Ya no tienes la visita a ${clienteNombre}. La hizo ${nombre}.`,
    tipo: "VISITA_RETIRADA",
    refId: id,
  });
}

async function corregir(call: Call, visita: VisitaCliente & { id: string }, cambios: VisitaCliente) {
  call.update("clientes_visitas", visita.id, cambios);
  const { comentario = "", imageUrl } = cambios;
  const escritos = await informesDeVisita(call, visita.id);
  for (const { id } of escritos) {
    // The comment is replaced each time, but a correction without a picture leaves the logged one
    // alone.
    call.update("clientes_comentarios", id, { comentario, ...(imageUrl && { imageUrl }) });
  }
  // He may have deleted it there before he corrected the visit.
  if (escritos.length === 0) anotarEnBitacora(call, { ...visita, ...cambios });
}

/**
 * Without escritoEn, as after a correction, the entry is dated at the time of the call.
 */
function anotarEnBitacora(
  call: Call,
  visita: VisitaCliente & { id: string },
  escritoEn: number = call.now,
): void {
  const comentario: ComentarioCliente = {
    clienteCodigo: visita.clienteCodigo,
    clienteNombre: visita.clienteNombre,
    usuario: call.actor.nombre,
    usuarioId: call.actor.userId,
    comentario: visita.comentario,
    imageUrl: visita.imageUrl ?? null,
    fecha: aTextoIso(escritoEn),
    escritoEn,
    origen: "VISITA",
    visitaId: visita.id,
  };
  // The id is random, so nothing here prevents a second entry: callers log only at the closing or
  // when no report is left.
  call.create("clientes_comentarios", randomUUID(), comentario);
}

/** The visit, its comment and its client as they are stored now. */
async function respuesta(call: Call, { id, clienteCodigo = "" }: VisitaCliente & { id: string }) {
  const visita = (await call.get("clientes_visitas", id)) ?? {};
  const [comentario] = await informesDeVisita(call, id);
  const cliente = (await call.get("clientes", clienteCodigo)) ?? {};
  // If the client is gone, the code from the visit stands in and the other fields are null.
  const { codigo = clienteCodigo, ultimo_visita = null, updatedAt = null } = cliente;
  return {
    visita: { ...withIsoTimes(visita), id },
    comentario: { ...withIsoTimes(comentario?.data ?? {}), id: comentario?.id ?? "" },
    clienteActualizado: { ...withIsoTimes({ codigo, ultimo_visita, updatedAt }), id: clienteCodigo },
  };
}
