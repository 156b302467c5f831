/*
 * Opens a shift on a register from the cash counted at its start. The handler reads the register,
 * turns away one that can't be taken, and compares the count with the cash that was kept. Only
 * then does it write the shift, the register that points to it and the opening movement, so the
 * refusals it throws itself come before its first write. The movement is given the register as
 * first read, while the answer carries the saved one.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { formatCop, sumarPesos } from "#domain/dinero";
import { exigirConteo } from "#domain/punto-venta/arqueo";
import { normalizarConfiguracionCaja } from "#domain/punto-venta/caja";
import { abrirTurno } from "#domain/punto-venta/turnoAbierto";
import { instanteEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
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
  leerCajaPropia,
} from "./caja";
import { ajustesDeArqueo, anotarTraslados, exigirCuentasDeAjuste } from "./diferencias";
import { conteoSchema, importePos } from "./esquemas";

/** Opens a shift with the cash that was counted, or receives the one that a colleague has handed over. */
export const abrir = definirAccion("ABRIR", {
  permisos: ["pos:abrir"],
  solicitud: z.object({
    cajaId: idSchema,
    base: importePos,
    aceptarRelevo: z.boolean().default(false),
    conteo: conteoSchema.optional(),
  }),
  async ejecutar(call, { cajaId, base, aceptarRelevo, conteo }) {
    const caja = await leerCajaPropia(call, cajaId);
    exigirLibre(call, caja, aceptarRelevo);
    const { controlCaja } = normalizarConfiguracionCaja(caja);
    // A count is demanded only where the register's settings ask for one; otherwise a count that
    // was sent is dropped and the shift gets none.
    const contado = controlCaja.conteoApertura
      ? exigirConteo(conteo, controlCaja.denominaciones, base, "El conteo no coincide con la base.")
      : undefined;
    // With nothing kept, the base stands in for itself, so the difference is 0 and any amount may
    // open. With 100000 kept and 95000 counted it is -5000, which only a holder of ADMINISTRAR
    // gets past. A kept base of 0 still counts as kept.
    const conservada = caja.basePendiente ?? base;
    const diferencia = sumarPesos([base, -conservada]);
    if (diferencia !== 0 && !call.actor.holds(ADMINISTRAR)) {
      throw new Refusal(
        "failed-precondition",
        "La base contada debe ser la que conservó el último cierre. Cuenta de nuevo; si de verdad falta o sobra dinero, un supervisor abre la caja con lo contado y la cierra. Después la abres tú.",
      );
    }
    await exigirCuentasDeAjuste(call, controlCaja, { diferencia });

    const { userId, nombre } = call.actor;
    const entregadoPorNombre = caja.relevoPendiente?.entregadoPorNombre;
    const turno = abrirTurno({
      id: randomUUID(),
      caja,
      controlCaja,
      base,
      conservada: caja.basePendiente ?? null,
      conteo: contado,
      cajero: { id: userId, nombre },
      recepcion:
        entregadoPorNombre === undefined ? undefined : { entregadoPorNombre, recibidoPorNombre: nombre },
      openedAt: instanteEnBogota(call.now),
    });
    guardarTurno(call, turno);
    // Clearing the kept base and the handover together with naming the shift means that each is
    // used for one opening only.
    const abierta = await guardarCaja(call, {
      ...caja,
      sesionActual: turno.id,
      relevoPendiente: null,
      basePendiente: null,
    });
    const movimiento = anotarEnCaja(call, caja, {
      tipo: "APERTURA",
      sesionId: turno.id,
      importe: base,
      ...(diferencia !== 0 && {
        observacion: `Base conservada ${formatCop(conservada)}, contada ${formatCop(base)}.`,
      }),
    });
    anotarTraslados(call, movimiento, ajustesDeArqueo(caja, controlCaja, { diferencia }));
    return confirmar(call, { caja: abierta, sesion: turno, movimiento });
  },
});

/**
 * Without a pending handover the check ends early and `aceptarRelevo` has no effect.
 */
function exigirLibre(call: Call, caja: CajaGuardada, aceptarRelevo: boolean): void {
  const rechazar = (mensaje: string) => {
    throw new Refusal("failed-precondition", mensaje);
  };
  if (!caja.activa) rechazar("Esta caja está inactiva.");
  if (caja.sesionActual) rechazar("Esta caja ya tiene un turno abierto.");
  if (!caja.relevoPendiente) return;
  if (!aceptarRelevo) rechazar("Confirma que recibiste y contaste el efectivo del turno.");
  if (caja.relevoPendiente.entregadoPorId === call.actor.userId) {
    rechazar("Quien entregó el turno no puede recibirlo.");
  }
}
