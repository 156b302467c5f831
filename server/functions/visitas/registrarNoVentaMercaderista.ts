/*
 * Records that a seller visited a client without a sale, as a visit that is finished from the
 * start. The day is checked first, then the client, and then the seller's own no-sale visit of
 * that day is looked for. If there is one, it gets the new reason; otherwise a visit is created
 * and the client's last visit noted. A request that comes again with other content takes the same
 * path.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { nombreALaVista } from "#domain/clientes/cliente";
import { serverTime, withIsoTimes } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import { type Dia, diaEnBogota, diasEntre, esDia, esHora, horaEnBogota } from "#domain/tiempo";
import { DIAS_EN_ESPERA } from "#domain/visitas/funciones";
import type { VisitaCliente } from "#domain/visitas/registros";
import { esNoVenta, esVisitaCancelada } from "#domain/visitas/visita";
import { Refusal } from "../../refusal";
import { exigirCliente } from "../../steps/clientes";
import { anotarUltimaVisita, visitasDelDia } from "../../steps/visitas";
import { type Call, defineFunction, INVALID_REQUEST } from "../function";
import { idOpcional } from "../payload";

const SIN_MOTIVO = "Indica por qué no hubo venta.";

/**
 * Texts are trimmed before they are measured, so a reason of blanks is refused as empty. Day and
 * hour are optional, for visits reported late.
 */
const solicitudSchema = z.object({
  clienteId: idOpcional,
  motivo: z.string(SIN_MOTIVO).trim().min(1, SIN_MOTIVO).max(500, "El motivo admite hasta 500 caracteres."),
  comentario: z.string().trim().max(1000, "El comentario admite hasta 1000 caracteres.").default(""),
  fecha: z.string().refine(esDia, INVALID_REQUEST).optional(),
  hora: z.string().refine(esHora, INVALID_REQUEST).optional(),
});

/** Whoever sells visited a client who bought nothing. Said twice on a day it is one visit, for the reason given last. */
export const registrarNoVentaMercaderista = defineFunction({
  name: "registrarNoVentaMercaderista",
  permission: ["pedidos:crear"],
  payload: solicitudSchema,
  run: registrar,
  // He may have chosen another reason after its answer was lost.
  repeated: async (call, solicitud, { respuesta, sameContent }) =>
    sameContent ? respuesta : registrar(call, solicitud),
});

async function registrar(call: Call, solicitud: z.infer<typeof solicitudSchema>) {
  const hoy = diaEnBogota(call.now);
  // Each default stands alone: a past fecha without an hora gets the hour at which the request is
  // handled.
  const { clienteId, motivo, comentario, fecha = hoy, hora = horaEnBogota(call.now) } = solicitud;
  exigirDiaCercano(fecha, hoy);
  const cliente = await exigirCliente(call, clienteId);
  const existente = await noVentaDe(call, clienteId, fecha);
  if (existente) {
    // Only reason and comment change. The day, the hour and the client's last visit stay as the
    // first report left them.
    call.update("clientes_visitas", existente, { motivoNoVenta: motivo, comentario });
    return { visita: await visitaGuardada(call, existente) };
  }

  const { ruta = "", ciudad = "" } = cliente;
  const { userId, nombre: usuario } = call.actor;
  const id = randomUUID();
  const visita: VisitaCliente = {
    clienteCodigo: clienteId,
    clienteNombre: nombreALaVista(cliente, clienteId),
    ruta,
    ciudad,
    tipo: "NO VENTA",
    estado: "Finalizada",
    motivoNoVenta: motivo,
    comentario,
    fecha,
    hora,
    usuario,
    usuarioId: userId,
    vendedorId: userId,
    completedById: userId,
    completedByNombre: usuario,
  };
  // The completion time is the server's, even when fecha lies days back.
  call.create("clientes_visitas", id, { ...visita, fechaCompletada: serverTime });
  // The day of the visit counts, not the day of arrival: a report from two days ago notes that
  // earlier day.
  await anotarUltimaVisita(call, clienteId, fecha);
  return { visita: await visitaGuardada(call, id) };
}

/** Where there is no signal it waits on the phone, and forbids no order of the day on which it arrives. */
function exigirDiaCercano(fecha: Dia, hoy: Dia): void {
  // Tomorrow gives -1 and is refused as future; the day before yesterday gives 2.
  const dias = diasEntre(fecha, hoy);
  if (dias < 0) throw new Refusal("invalid-argument", "La visita no puede tener una fecha futura.");
  if (dias > DIAS_EN_ESPERA) {
    throw new Refusal(
      "invalid-argument",
      `La visita es de hace más de ${DIAS_EN_ESPERA} días: ya no se puede registrar.`,
    );
  }
}

async function noVentaDe(call: Call, clienteCodigo: string, fecha: Dia): Promise<string | undefined> {
  // The query covers everybody's visits to the client that day. Only the caller's own is reused,
  // so a second seller gets a record of his own.
  const visitas = await call.query(visitasDelDia(clienteCodigo, fecha));
  // What the office cancelled was meant for another shop: it stays so.
  return visitas
    .map(({ id, data }) => comoRegistro<VisitaCliente>(id, data))
    .find(
      (visita) => visita.usuarioId === call.actor.userId && esNoVenta(visita) && !esVisitaCancelada(visita),
    )?.id;
}

async function visitaGuardada(call: Call, id: string): Promise<VisitaCliente & { id: string }> {
  // Read after the write, so that the answer has the stored completion time in place of the
  // serverTime marker.
  return comoRegistro<VisitaCliente>(id, withIsoTimes((await call.get("clientes_visitas", id)) ?? {}));
}
