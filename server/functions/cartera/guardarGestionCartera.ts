/*
 * Creates or changes one collection action and brings its calendar entry, its line in the credit
 * history and its notices along. `run` checks the amount, the person in charge, the client, the
 * invoice and the version before it writes. It then hands the action to `programarActividad`,
 * which keeps a single entry per action under a derived id, so saving again changes that entry
 * instead of adding another.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { SIN_SALDO, tieneDeuda } from "#domain/cartera/cobros";
import type { GestionGuardada } from "#domain/cartera/consultas";
import {
  actividadDeGestion,
  ESTADOS_GESTION,
  estadoDeGestion,
  pideDinero,
  TIPOS_GESTION,
} from "#domain/cartera/gestiones";
import type { GestionCobranza } from "#domain/cartera/registros";
import { nombreALaVista } from "#domain/clientes/cliente";
import { Timestamp } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { aTexto } from "#domain/texto";
import { esDia, esHora, momentoEnBogota } from "#domain/tiempo";
import type { CrmActividad } from "#domain/visitas/registros";
import { Refusal } from "../../refusal";
import { avisarActividad } from "../../steps/actividades";
import { exigirCliente } from "../../steps/clientes";
import { leerFacturaCredito } from "../../steps/credito";
import { esperarReportado } from "../../steps/gestiones";
import { anotarEnHistorial } from "../../steps/historialCredito";
import { retirarAvisos } from "../../steps/notificar";
import { type Call, defineFunction } from "../function";
import { importeSchema } from "../payload";
import { exigirResponsable } from "./responsable";
import { requestIdSchema, textoSchema } from "./solicitud";

/**
 * The text is trimmed before it is measured: "  abc  " counts as 3 characters and is refused.
 */
const DETALLE = "Escribe el detalle en 5 a 1000 caracteres.";
const FECHA = "Selecciona una fecha y hora válidas para el seguimiento.";

/** What was said or agreed with a client about his debt. Whoever follows up finds it in his calendar. */
export const guardarGestionCartera = defineFunction({
  name: "guardarGestionCartera",
  permission: ["contabilidad:gestionar_cobranza"],
  payload: z.object({
    id: textoSchema,
    version: z.number().default(0),
    clienteId: z.string().min(1),
    pedidoId: textoSchema,
    tipo: z.enum(TIPOS_GESTION),
    estado: z.enum(ESTADOS_GESTION),
    detalle: z.string(DETALLE).trim().min(5, DETALLE).max(1000, DETALLE),
    responsable: z.string(),
    proximaFecha: z.string().refine(esDia, FECHA),
    proximaHora: z.string().refine(esHora, FECHA),
    importe: importeSchema,
    requestId: requestIdSchema,
  }),
  // `enviada` is spread into the stored document further down, so `requestId` is taken out here to
  // stay out of it.
  async run(call, { id: existente, importe: enviado, requestId: _id, ...enviada }) {
    const { clienteId, pedidoId, tipo, detalle, version } = enviada;
    // Only a promise carries money: 50000 sent with a LLAMADA is stored as 0, while a promise
    // needs at least 0.01.
    const importe = tipo === "PROMESA" ? enviado : 0;
    if (tipo === "PROMESA" && importe < 0.01) {
      throw new RuleFailure("Indica el importe prometido.", "invalid-argument");
    }
    // Gives back the name that goes into the calendar entry; the id stays in
    // `enviada.responsable`.
    const responsable = await exigirResponsable(call, enviada.responsable);
    const clienteNombre = nombreALaVista(await exigirCliente(call, clienteId), clienteId);
    const factura = pedidoId ? await leerFacturaCredito(call, pedidoId) : null;
    const anterior = existente ? await leerGestion(call, existente) : null;
    if (anterior && anterior.clienteId !== clienteId) {
      throw new RuleFailure("La gestión corresponde a otro cliente.");
    }
    // Two people may have the same action open. With version 3 stored, the first to send 3 leaves
    // a 4, and the second, still sending 3, is refused. A new action has nothing to compare and
    // starts at 1.
    if (anterior && anterior.version !== version) {
      throw new RuleFailure("La gestión cambió. Actualiza la lista.");
    }

    const id = existente || randomUUID();
    // The state that was sent is only a proposal: the one worked out here from it and the earlier
    // action is what gets stored, and the checks below go by it.
    const estado = estadoDeGestion({ ...enviada, importe }, anterior);
    const pide = estado === "PENDIENTE" && pideDinero({ tipo });
    // The order may have gone to another client since: what its first one had to say about it can still be settled.
    const eraSuya = anterior?.pedidoId === pedidoId && !pide;
    // An invoice that wasn't found fails here too, because its client is undefined, unless the
    // action already named this order and no longer asks for money.
    if (pedidoId && factura?.clienteId !== clienteId && !eraSuya) {
      throw new RuleFailure("La factura no corresponde al cliente.", "invalid-argument");
    }
    // Only a pending action that asks for money needs an invoice with debt; others may be saved on
    // a settled one.
    if (pide && factura && !tieneDeuda(factura.estado)) throw new RuleFailure(SIN_SALDO);
    const gestion = { ...enviada, estado, clienteNombre, importe, version: (anterior?.version ?? 0) + 1 };
    // `gestion` holds neither `importeCumplido` nor the author: both are set on creation alone, so
    // a change doesn't send a new value for what has been kept of a promise.
    if (anterior) call.update("cartera_gestiones", id, gestion);
    else {
      call.create("cartera_gestiones", id, {
        ...gestion,
        importeCumplido: 0,
        createdBy: call.actor.userId,
        createdByName: call.actor.nombre,
      } satisfies GestionCobranza);
    }
    const facturaNum = factura?.facturaNum ?? "";
    anotarEnHistorial(call, { clienteId, pedidoId, facturaNum, tipo: "GESTION", importe, motivo: detalle });
    await programarActividad(call, id, gestion, responsable);
    if (factura && factura.reportadoPendiente > 0) await esperarReportado(call, factura);
    return { id };
  },
});

/**
 * An unknown id is refused rather than answered with null, so in `run` a null `anterior` means a
 * new action and nothing else.
 */
async function leerGestion(call: Call, id: string): Promise<GestionCobranza> {
  const guardada = await call.get("cartera_gestiones", id);
  if (!guardada) throw new Refusal("not-found", "La gestión no existe.");
  return comoRegistro<GestionCobranza>(id, guardada);
}

/** The entry keeps what its owner has written into it. */
async function programarActividad(
  call: Call,
  id: string,
  gestion: GestionGuardada & { clienteNombre: string },
  responsable: string,
): Promise<void> {
  const { clienteId, clienteNombre, tipo, detalle, proximaFecha, proximaHora, estado } = gestion;
  const actividad: CrmActividad = {
    cliente_id: clienteId,
    tipo: "COBRANZA",
    titulo: `${TITULOS[tipo]}: ${clienteNombre}`,
    descripcion: detalle,
    fecha: Timestamp.fromMillis(momentoEnBogota(proximaFecha, proximaHora)),
    horario: proximaHora,
    completada: estado === "RESUELTO",
    owner_id: gestion.responsable,
    owner_nombre: responsable,
  };
  const actividadId = actividadDeGestion(id);
  const autor = { createdById: call.actor.userId, createdByNombre: call.actor.nombre };
  // Read before the merge: whether an entry was there decides if the author is written, and its
  // `owner_id` tells whether the task changes hands.
  const anterior = await call.get("crm_actividades", actividadId);
  call.merge("crm_actividades", actividadId, { ...actividad, ...(!anterior && autor) });
  const eraDeOtro = anterior !== null && anterior.owner_id !== gestion.responsable;
  // Notices of a finished entry, or of one taken from somebody else, are withdrawn before
  // `avisarActividad` is called with the new state.
  if (actividad.completada || eraDeOtro) await retirarAvisos(call, actividadId);
  avisarActividad(
    call,
    { ...actividad, id: actividadId },
    { autor: call.actor.userId, antesDe: anterior && aTexto(anterior.owner_id) },
  );
}

/**
 * Keyed by the kinds of action, so a kind added to the type without a title here doesn't compile.
 */
const TITULOS: Readonly<Record<GestionGuardada["tipo"], string>> = {
  LLAMADA: "Llamada de cobranza",
  MENSAJE: "Mensaje de cobranza",
  VISITA: "Visita de cobranza",
  PROMESA: "Promesa de pago",
  DISPUTA: "Disputa de cobranza",
};
