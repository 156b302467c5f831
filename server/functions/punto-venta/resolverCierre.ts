/*
 * Settles a shift's count. Approval closes the shift with the figures stored when it was counted;
 * rejection opens it again. Rejection also works on a till with no current shift, where the last
 * closing is annulled first. Both kinds of rejection end in reabrir, which saves the shift and the
 * till, tells the cashier and notes the movement.
 */
import { z } from "zod";
import { turnoSinCierre } from "#domain/punto-venta/arqueo";
import type { MovimientoCaja, RevisionCierre } from "#domain/punto-venta/turno";
import type { Turno } from "#domain/punto-venta/turnoAbierto";
import type { MovimientoTesoreria } from "#domain/tesoreria/registros";
import { instanteEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { notificar, retirarAvisos } from "../../steps/notificar";
import type { Call } from "../function";
import { idSchema } from "../payload";
import { definirAccion } from "./accion";
import {
  ADMINISTRAR,
  anotarEnCaja,
  type CajaGuardada,
  confirmar,
  guardarCaja,
  guardarTurno,
  leerCaja,
  leerTurno,
} from "./caja";
import {
  anularCierre,
  confirmarCierre,
  exigirCuentaDeEntrega,
  leerUltimoConteo,
  otrosSupervisores,
} from "./cierre";
import { alContrario, anotarTraslados, exigirCuentasDeAjuste } from "./diferencias";
import { motivoSchema } from "./esquemas";

/** Another supervisor, where there is one, accepts a count, or asks the cashier for a new one. */
export const resolverCierre = definirAccion("RESOLVER_CIERRE", {
  permisos: [ADMINISTRAR],
  solicitud: z.object({
    cajaId: idSchema,
    aprobar: z.boolean(),
    motivo: motivoSchema,
    solicitudId: z.string(),
  }),
  async ejecutar(call, { cajaId, aprobar, motivo, solicitudId }) {
    const caja = await leerCaja(call, cajaId);
    const revisionCierre = {
      revisadoPorNombre: call.actor.nombre,
      revisadoAt: instanteEnBogota(call.now),
      motivo,
      aprobado: aprobar,
    };
    const turno = await leerTurno(call, caja);
    // With no current shift, solicitudId is read as the id of the shift that was closed, not of a
    // pending count.
    if (!turno && !aprobar) return reabrirUltimo(call, caja, solicitudId, revisionCierre);
    const pendiente = turno?.cierrePendiente;
    // Reached when approving with no shift, when no count is pending, or when the pending one is
    // not the one that was reviewed.
    if (!turno || pendiente?.solicitudId !== solicitudId) {
      // A rejection may name the shift before this one. If the last count belongs to it, the
      // answer says that the next shift has begun; otherwise the count was already dealt with.
      const esDeOtro = !aprobar && turno?.id !== solicitudId;
      const yaSigueOtro = esDeOtro && (await leerUltimoConteo(call, caja))?.sesionId === solicitudId;
      throw yaSigueOtro ? new Refusal("failed-precondition", SIGUE_OTRO_TURNO) : yaRevisado();
    }
    // A till whose only supervisor has counted would wait for ever.
    if (pendiente.solicitadoPorId === call.actor.userId && (await otrosSupervisores(call)).length > 0) {
      throw new Refusal(
        "failed-precondition",
        "Otro usuario con permiso de administrar POS debe revisar este cierre.",
      );
    }
    if (!aprobar) {
      // The pending count is taken off the shift, or the same solicitudId could be resolved again.
      const { cierrePendiente: _pendiente, ...contado } = turno;
      const abierto: Turno = { ...contado, estado: "ABIERTA", revisionCierre };
      return reabrir(call, caja, abierto, {
        conto: pendiente.solicitadoPorId,
        datos: { importe: pendiente.contado },
      });
    }

    // The shift was locked: what was counted then is what is closed now.
    const { conteo, entrega, contado, observacion, cuadres, esperado = 0, diferencia = 0 } = pendiente;
    // A handover of 0 moves no money, so its account isn't checked.
    if (entrega && entrega.importe > 0) await exigirCuentaDeEntrega(call, caja, entrega.cuentaDestino);
    // The accounts are checked again here, before confirmarCierre, since they may have changed
    // after the count.
    await exigirCuentasDeAjuste(call, turno.controlCaja, pendiente);
    const cierre = { esperado, contado, diferencia, observacion, entrega, conteoCierre: conteo };
    const confirmado = await confirmarCierre(call, caja, turno, {
      ...cierre,
      ...(cuadres && { cuadres }),
      revisionCierre,
    });
    return { ...confirmado, cierreAprobado: true };
  },
});

const SIGUE_OTRO_TURNO =
  "El turno siguiente ya se abrió. Corrige en el historial de la caja lo que se contó en este.";

function yaRevisado(): Refusal {
  return new Refusal("failed-precondition", "Este cierre ya fue revisado. Actualiza la caja.");
}

/** The count of the last shift was wrong, and nobody has gone on from it: all that it had brought about goes. */
async function reabrirUltimo(
  call: Call,
  caja: CajaGuardada,
  turnoId: string,
  revisionCierre: RevisionCierre,
) {
  // The last count must belong to the shift asked for; a newer one means that somebody has gone on
  // from it.
  const cierre = await leerUltimoConteo(call, caja);
  // The till has no current shift by now, so leerTurno gets a copy of it that points to the closed
  // one.
  const turno = cierre?.sesionId === turnoId && (await leerTurno(call, { ...caja, sesionActual: turnoId }));
  if (!turno) throw yaRevisado();
  const asientos = await anularCierre(call, cierre);
  // The shift becomes current again, so the cash it had left for the next one and the handover
  // must go: otherwise the till would hold both an open shift and a pending handover.
  const sinCierre = { ...caja, sesionActual: turnoId, basePendiente: null, relevoPendiente: null };
  const abierto = { ...turnoSinCierre(turno), revisionCierre };
  return reabrir(call, sinCierre, abierto, {
    conto: turno.usuarioId,
    datos: { importe: cierre.importe ?? 0, cierreAnulado: cierre.id },
    asentado: asientos,
  });
}

async function reabrir(
  call: Call,
  caja: CajaGuardada,
  turno: Turno,
  {
    conto,
    datos,
    asentado = [],
  }: {
    conto: string;
    datos: Pick<MovimientoCaja, "importe" | "cierreAnulado">;
    asentado?: readonly MovimientoTesoreria[];
  },
) {
  // Each reopening raises the revision by one, from 3 to 4 for example.
  const sesion: Turno = { ...turno, revision: turno.revision + 1 };
  guardarTurno(call, sesion);
  // Notices may hang on the till or on the shift, so both ids are cleared, and before the new one
  // is sent, which uses the till's id.
  for (const id of [caja.id, turno.id]) await retirarAvisos(call, id);
  // Whoever counted thinks that he is done, and may have gone.
  if (conto !== call.actor.userId) {
    notificar(call, [conto], {
      titulo: "Cuenta la caja de nuevo",
      mensaje: `${caja.nombre}: ${call.actor.nombre} pidió otro conteo. ${turno.revisionCierre?.motivo ?? ""}`,
      tipo: "TURNO_POR_CERRAR",
      refId: caja.id,
    });
  }
  const abierta = await guardarCaja(call, { ...caja, cierrePendiente: null });
  const movimiento = anotarEnCaja(call, caja, {
    ...datos,
    tipo: "REVISION_CIERRE",
    sesionId: turno.id,
    ...(turno.revisionCierre && { motivo: turno.revisionCierre.motivo }),
  });
  // Treasury entries come just from an annulled closing. A rejected count had none yet, so its
  // list is empty.
  anotarTraslados(call, movimiento, alContrario(asentado));
  return { ...confirmar(call, { caja: abierta, sesion, movimiento }), cierreAprobado: false };
}
