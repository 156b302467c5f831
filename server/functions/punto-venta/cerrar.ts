/*
 * Settles the count of a register's open shift in one of three ways. The count first passes the
 * checks on who may close, the base, the observation and the handover of cash, under the
 * controlCaja kept on the shift. Within the limit, confirmarCierre then ends the shift and frees
 * the register. Beyond it, the shift is locked for a review where differences need approval;
 * otherwise a cashier has to count again, while a supervisor closes all the same.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import {
  type Arqueo,
  arquear,
  CONTEOS_CON_DIFERENCIA,
  CUENTA_UN_SUPERVISOR,
  cuentaSoloSupervisor,
  diferenciasDeArqueo,
  exigirConteo,
} from "#domain/punto-venta/arqueo";
import type { ControlCaja } from "#domain/punto-venta/caja";
import { MEDIOS_POR_BANCO, porMedio } from "#domain/punto-venta/medios";
import type { Turno } from "#domain/punto-venta/turnoAbierto";
import { Refusal } from "../../refusal";
import { quienesCierranTurnos } from "../../steps/loQueDeja";
import { notificar, retirarAvisos } from "../../steps/notificar";
import { avisarEnCajas } from "../../steps/ventasDeCaja";
import type { Call } from "../function";
import { idSchema } from "../payload";
import { definirAccion } from "./accion";
import {
  ADMINISTRAR,
  anotarEnCaja,
  type CajaGuardada,
  confirmar,
  exigirTurno,
  guardarCaja,
  guardarTurno,
  leerCaja,
} from "./caja";
import { type Conteo, conBase, confirmarCierre, otrosSupervisores, prepararEntrega } from "./cierre";
import { exigirCuentaDeLoVerificado, exigirCuentasDeAjuste } from "./diferencias";
import { conteoSchema, importeConSigno, importePos } from "./esquemas";

/** Closes a shift with its count, or lets another supervisor decide where too much is missing or left over. */
export const cerrar = definirAccion("CERRAR", {
  permisos: ["pos:cerrar"],
  solicitud: z.object({
    cajaId: idSchema,
    contado: importePos,
    observacion: z
      .string()
      .trim()
      .max(500, "La observación no puede tener más de 500 caracteres.")
      .default(""),
    paraRelevo: z.boolean().default(false),
    baseConservar: importePos.default(0),
    cuadres: z
      // A page that is older than a means of payment has verified none of it.
      .object(porMedio(MEDIOS_POR_BANCO, "medio", () => importeConSigno.default(0)))
      .optional(),
    conteo: conteoSchema.optional(),
    base: importePos.optional(),
  }),
  async ejecutar(call, { cajaId, contado, observacion, paraRelevo, baseConservar, cuadres, conteo, base }) {
    const caja = await leerCaja(call, cajaId);
    // A supervisor gets through here for somebody else's shift too. A shift already in
    // CIERRE_PENDIENTE is refused, so a second count can't replace the one under review.
    const abierto = await exigirTurno(call, caja, {
      sinTurno: "Esta caja no tiene un turno abierto.",
      enRevision: "El conteo ya espera la revisión de otro supervisor.",
    });
    if (cuentaSoloSupervisor(abierto) && !call.actor.holds(ADMINISTRAR)) {
      throw new Refusal("failed-precondition", CUENTA_UN_SUPERVISOR);
    }
    // The base has to be settled before arquear, which compares the count with this shift. Without
    // `base` the shift's own is passed, and conBase hands the shift back untouched; a different
    // one takes ADMINISTRAR.
    const turno = await conBase(call, caja, abierto, base ?? abierto.base);
    const { controlCaja: control } = turno;
    const conteoCierre = control.conteoCierre
      ? exigirConteo(
          conteo,
          control.denominaciones,
          contado,
          "El conteo no coincide con el efectivo contado.",
        )
      : undefined;
    if (control.cuadreMedios && !cuadres) {
      throw new Refusal("invalid-argument", "Revisa los importes de la operación.");
    }
    // Figures sent for a shift that doesn't check its other means of payment are dropped, not
    // compared.
    const arqueo = arquear(turno, contado, control.cuadreMedios ? cuadres : undefined);
    exigirObservacion(call, control, arqueo, observacion);
    if (paraRelevo && !control.relevo) {
      throw new Refusal("failed-precondition", "Esta caja no permite relevos.");
    }
    // Where the shift hands over cash at its close, 500,000 counted with 200,000 to keep leaves
    // 300,000 to hand over. Otherwise all of it stays in the drawer, and an `entrega` exists only
    // for a relief.
    const entrega = await prepararEntrega(call, caja, control, { contado, baseConservar, paraRelevo });
    exigirCuentaDeLoVerificado(caja, control, arqueo);
    await exigirCuentasDeAjuste(call, control, arqueo);
    const cierre = { ...arqueo, observacion, entrega, conteoCierre };
    if (superaLimite(control, arqueo)) {
      if (control.aprobarDiferencias) return pedirRevision(call, caja, turno, cierre);
      // Money that has really gone is missing in every count: somebody who answers for it closes all the same.
      if (!call.actor.holds(ADMINISTRAR)) return rechazarConteo(call, caja, turno, cierre);
    }
    return confirmarCierre(call, caja, turno, cierre);
  },
});

/**
 * Whoever counts blind owes an observation even when nothing differs: if only a wrong count asked
 * for one, the refusal itself would give the difference away. The text arrives trimmed, so blanks
 * don't add up to the three characters.
 */
function exigirObservacion(call: Call, control: ControlCaja, arqueo: Arqueo, observacion: string): void {
  const aCiegas = control.arqueoCiego && !call.actor.holds(ADMINISTRAR);
  const necesaria = aCiegas || diferenciasDeArqueo(arqueo).length > 0;
  if (!necesaria || observacion.length >= 3) return;
  throw new Refusal("failed-precondition", "Escribe la observación del arqueo.");
}

/**
 * Each difference is measured on its own, whichever its sign, and they are not added up. With a
 * maximum of 5,000, -5,000 still passes and -5,001 doesn't. Null means no limit, whereas 0 lets no
 * difference through.
 */
function superaLimite({ diferenciaMaxima }: ControlCaja, arqueo: Arqueo): boolean {
  if (diferenciaMaxima === null) return false;
  return diferenciasDeArqueo(arqueo).some(({ diferencia }) => Math.abs(diferencia) > diferenciaMaxima);
}

/** The answer names no amount: whoever counts blind could work out from it what should be there. */
async function rechazarConteo(
  call: Call,
  caja: CajaGuardada,
  turno: Turno,
  { contado: importe, observacion }: Conteo,
) {
  // `estado` stays as it is, so the shift can be counted again. Shifts without a rejected count
  // may lack the counter, hence the 0.
  const sesion: Turno = {
    ...turno,
    revision: turno.revision + 1,
    conteosRechazados: (turno.conteosRechazados ?? 0) + 1,
  };
  guardarTurno(call, sesion);
  const movimiento = anotarEnCaja(call, caja, {
    tipo: "SOLICITUD_CIERRE",
    sesionId: turno.id,
    importe,
    observacion,
  });
  // The register itself hasn't changed and isn't stored, so the notice that guardarCaja would give
  // has to be given here.
  await avisarEnCajas(call, caja, sesion);
  // Asked of the new `sesion`, not of `turno`, so that the count just rejected is included.
  const esperaSupervisor = cuentaSoloSupervisor(sesion);
  if (esperaSupervisor) {
    notificar(call, await quienesCierranTurnos(call, call.actor.userId), {
      titulo: "Caja por contar",
      mensaje: `${caja.nombre}: ${call.actor.nombre} contó ${CONTEOS_CON_DIFERENCIA} veces con diferencia. Cuenta el efectivo y cierra el turno.`,
      tipo: "TURNO_POR_CERRAR",
      refId: caja.id,
    });
  }
  return {
    ...confirmar(call, { caja, sesion, movimiento }),
    conteoRechazado: esperaSupervisor
      ? CUENTA_UN_SUPERVISOR
      : "La diferencia supera el máximo permitido. Cuenta de nuevo el efectivo.",
  };
}

/**
 * Parks the count on the shift instead of closing it. The shift and the register carry the same
 * `solicitudId`, and exigirTurno refuses further work in the shift while it is pending.
 */
async function pedirRevision(call: Call, caja: CajaGuardada, turno: Turno, conteo: Conteo) {
  const { conteoCierre, entrega, ...figuras } = conteo;
  const solicitudId = randomUUID();
  // Read before the shift is built: an empty list is recorded there as `sinOtroRevisor`.
  const revisores = await otrosSupervisores(call);
  const sesion: Turno = {
    ...turno,
    estado: "CIERRE_PENDIENTE",
    revision: turno.revision + 1,
    cierrePendiente: {
      solicitudId,
      solicitadoPorId: call.actor.userId,
      solicitadoPorNombre: call.actor.nombre,
      ...(revisores.length === 0 && { sinOtroRevisor: true }),
      ...figuras,
      ...(entrega && { entrega }),
      ...(conteoCierre && { conteo: conteoCierre }),
    },
  };
  guardarTurno(call, sesion);
  const enRevision = await guardarCaja(call, { ...caja, cierrePendiente: { solicitudId } });
  const { contado: importe, observacion } = conteo;
  const movimiento = anotarEnCaja(call, caja, {
    tipo: "SOLICITUD_CIERRE",
    sesionId: turno.id,
    importe,
    observacion,
  });
  // Whoever was asked to count has done so, and nothing is sold there before it is reviewed.
  await retirarAvisos(call, caja.id);
  notificar(call, revisores, {
    titulo: "Cierre de caja por revisar",
    mensaje: `${caja.nombre}: ${call.actor.nombre} contó con diferencia, y la caja no vende hasta que revises el cierre.`,
    tipo: "CIERRE_POR_REVISAR",
    refId: caja.id,
  });
  // The answer needs `enRevision`, with its raised revision, or tills would not take over the
  // pending close.
  return { ...confirmar(call, { caja: enRevision, sesion, movimiento }), requiereAprobacion: true };
}
