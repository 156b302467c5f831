import { randomUUID } from "node:crypto";
import { z } from "zod";
import { enCentavos, sumarPesos } from "#domain/dinero";
import {
  type Arqueo,
  arquear,
  type CierreDeTurno,
  diferenciasDeArqueo,
  exigirConteo,
  registroDeCierre,
} from "#domain/punto-venta/arqueo";
import type { ControlCaja } from "#domain/punto-venta/caja";
import { MEDIOS_POR_BANCO, porMedio } from "#domain/punto-venta/medios";
import type { EntregaEfectivoCierre } from "#domain/punto-venta/turno";
import type { Turno } from "#domain/punto-venta/turnoAbierto";
import { instanteEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { notificar, personalCon, retirarAvisos } from "../../steps/notificar";
import type { Call } from "../function";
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
  leerTurno,
} from "./caja";
import { cuentaDeEntrega } from "./cuentas";
import { ajustesDeArqueo, anotarTraslados, exigirCuentasDeAjuste } from "./diferencias";
import { conteoSchema, idSchema, importeConSigno, importePos, motivoSchema } from "./esquemas";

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
  }),
  async ejecutar(call, { cajaId, contado, observacion, paraRelevo, baseConservar, cuadres, conteo }) {
    const caja = await leerCaja(call, cajaId);
    const turno = await exigirTurno(call, caja, {
      sinTurno: "Esta caja no tiene un turno abierto.",
      enRevision: "El conteo ya espera la revisión de otro supervisor.",
    });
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
    const arqueo = arquear(turno, contado, control.cuadreMedios ? cuadres : undefined);
    exigirObservacion(call, control, arqueo, observacion);
    if (paraRelevo && !control.relevo) {
      throw new Refusal("failed-precondition", "Esta caja no permite relevos.");
    }
    const entrega = await prepararEntrega(call, caja, control, { contado, baseConservar, paraRelevo });
    await exigirCuentasDeAjuste(call, control, arqueo);
    const cierre = { ...arqueo, observacion, entrega, conteoCierre };
    if (superaLimite(control, arqueo)) return pedirRevision(call, caja, turno, cierre);
    return confirmarCierre(call, caja, turno, cierre);
  },
});

function exigirObservacion(call: Call, control: ControlCaja, arqueo: Arqueo, observacion: string): void {
  const aCiegas = control.arqueoCiego && !call.actor.holds(ADMINISTRAR);
  const necesaria = aCiegas || diferenciasDeArqueo(arqueo).length > 0;
  if (!necesaria || observacion.length >= 3) return;
  throw new Refusal("failed-precondition", "Escribe la observación del arqueo.");
}

/** Where the cash goes that doesn't stay in the drawer. */
async function prepararEntrega(
  call: Call,
  caja: CajaGuardada,
  control: ControlCaja,
  { contado, baseConservar, paraRelevo }: { contado: number; baseConservar: number; paraRelevo: boolean },
): Promise<EntregaEfectivoCierre | undefined> {
  if (!control.entregaCierre) {
    const enCaja = { baseConservada: contado, importe: 0, cuentaDestino: "", cuentaDestinoNombre: "" };
    return paraRelevo ? { ...enCaja, paraRelevo } : undefined;
  }
  if (enCentavos(baseConservar) > enCentavos(contado)) {
    throw new Refusal("failed-precondition", "La base no puede superar el efectivo contado.");
  }
  const importe = sumarPesos([contado, -baseConservar]);
  const cuenta = importe > 0 ? await exigirCuentaDeEntrega(call, caja, control.cuentaEntrega) : null;
  return {
    baseConservada: baseConservar,
    importe,
    paraRelevo,
    cuentaDestino: cuenta?.codigo ?? "",
    cuentaDestinoNombre: cuenta?.nombre ?? "",
  };
}

async function exigirCuentaDeEntrega(call: Call, caja: CajaGuardada, codigo: string) {
  const cuenta = await cuentaDeEntrega(call, caja, codigo);
  if (cuenta) return cuenta;
  throw new Refusal("failed-precondition", "La cuenta de entrega de esta caja ya no está disponible.");
}

/** The refusal names no amount: whoever counts blind could work out from it what should be there. */
function superaLimite({ diferenciaMaxima, aprobarDiferencias }: ControlCaja, arqueo: Arqueo): boolean {
  if (diferenciaMaxima === null) return false;
  const supera = diferenciasDeArqueo(arqueo).some(
    ({ diferencia }) => Math.abs(diferencia) > diferenciaMaxima,
  );
  if (!supera || aprobarDiferencias) return supera;
  throw new Refusal(
    "failed-precondition",
    "La diferencia supera el máximo permitido. Cuenta de nuevo el efectivo.",
  );
}

type Conteo = Omit<CierreDeTurno, "closedAt" | "closedByNombre" | "revisionCierre">;

async function pedirRevision(call: Call, caja: CajaGuardada, turno: Turno, conteo: Conteo) {
  const { conteoCierre, entrega, ...figuras } = conteo;
  const solicitudId = randomUUID();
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
  // Nothing is sold there before it is reviewed.
  notificar(call, revisores, {
    titulo: "Cierre de caja por revisar",
    mensaje: `${caja.nombre}: ${call.actor.nombre} contó con diferencia, y la caja no vende hasta que revises el cierre.`,
    tipo: "CIERRE_POR_REVISAR",
    refId: caja.id,
  });
  return { ...confirmar(call, { caja: enRevision, sesion, movimiento }), requiereAprobacion: true };
}

function otrosSupervisores(call: Call): Promise<string[]> {
  return personalCon(call, [ADMINISTRAR], call.actor.userId);
}

async function confirmarCierre(
  call: Call,
  caja: CajaGuardada,
  { cierrePendiente: _pendiente, ...turno }: Turno,
  conteo: Conteo & Pick<CierreDeTurno, "revisionCierre">,
) {
  const { controlCaja: control } = turno;
  const { entrega, contado } = conteo;
  const paraRelevo = entrega?.paraRelevo === true;
  const registro = registroDeCierre(turno, {
    ...conteo,
    closedAt: instanteEnBogota(call.now),
    closedByNombre: call.actor.nombre,
  });
  const sesion: Turno = { ...turno, ...registro, estado: "CERRADA", revision: turno.revision + 1 };
  guardarTurno(call, sesion);
  await retirarAvisos(call, caja.id);
  const cerrada = await guardarCaja(call, {
    ...caja,
    sesionActual: null,
    cierrePendiente: null,
    ultimoCierre: registro,
    basePendiente: entrega ? entrega.baseConservada : null,
    relevoPendiente: paraRelevo
      ? {
          sesionId: turno.id,
          entregadoPorId: turno.usuarioId,
          entregadoPorNombre: turno.usuarioNombre ?? "",
        }
      : null,
  });
  const movimiento = anotarEnCaja(call, caja, {
    ...registro,
    tipo: "CIERRE",
    sesionId: turno.id,
    usuarioId: turno.usuarioId,
    importe: contado,
  });
  anotarTraslados(call, movimiento, [
    {
      cuentaDebe: entrega?.cuentaDestino ?? "",
      cuentaHaber: caja.cuentaEfectivo,
      importe: entrega?.importe ?? 0,
    },
    ...ajustesDeArqueo(caja, control, conteo),
  ]);
  return confirmar(call, { caja: cerrada, sesion, movimiento });
}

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
    const turno = await leerTurno(call, caja);
    const pendiente = turno?.cierrePendiente;
    if (!turno || pendiente?.solicitudId !== solicitudId) {
      throw new Refusal("failed-precondition", "Este cierre ya fue revisado. Actualiza la caja.");
    }
    // A till whose only supervisor has counted would wait for ever.
    if (pendiente.solicitadoPorId === call.actor.userId && (await otrosSupervisores(call)).length > 0) {
      throw new Refusal(
        "failed-precondition",
        "Otro usuario con permiso de administrar POS debe revisar este cierre.",
      );
    }
    const revisionCierre = {
      revisadoPorNombre: call.actor.nombre,
      revisadoAt: instanteEnBogota(call.now),
      motivo,
      aprobado: aprobar,
    };
    if (!aprobar) return reabrir(call, caja, { ...turno, revisionCierre }, pendiente.contado);

    // The shift was locked: what was counted then is what is closed now.
    const { conteo, entrega, contado, observacion, cuadres, esperado = 0, diferencia = 0 } = pendiente;
    if (entrega && entrega.importe > 0) await exigirCuentaDeEntrega(call, caja, entrega.cuentaDestino);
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

async function reabrir(
  call: Call,
  caja: CajaGuardada,
  { cierrePendiente: _pendiente, ...turno }: Turno,
  importe: number,
) {
  const sesion: Turno = { ...turno, estado: "ABIERTA", revision: turno.revision + 1 };
  guardarTurno(call, sesion);
  await retirarAvisos(call, caja.id);
  const abierta = await guardarCaja(call, { ...caja, cierrePendiente: null });
  const movimiento = anotarEnCaja(call, caja, {
    tipo: "REVISION_CIERRE",
    sesionId: turno.id,
    importe,
    ...(turno.revisionCierre && { motivo: turno.revisionCierre.motivo }),
  });
  return { ...confirmar(call, { caja: abierta, sesion, movimiento }), cierreAprobado: false };
}
