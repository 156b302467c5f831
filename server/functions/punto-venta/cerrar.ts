import { randomUUID } from "node:crypto";
import { z } from "zod";
import { enCentavos, formatCop, sumarPesos } from "#domain/dinero";
import {
  type Arqueo,
  arquear,
  type CierreDeTurno,
  CONTEOS_CON_DIFERENCIA,
  CUENTA_UN_SUPERVISOR,
  cuentaSoloSupervisor,
  diferenciasDeArqueo,
  exigirConteo,
  registroDeCierre,
} from "#domain/punto-venta/arqueo";
import type { ControlCaja } from "#domain/punto-venta/caja";
import { MEDIOS_POR_BANCO, porMedio } from "#domain/punto-venta/medios";
import type { EntregaEfectivoCierre } from "#domain/punto-venta/turno";
import { corregirBase, type Turno } from "#domain/punto-venta/turnoAbierto";
import { instanteEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { quienesCierranTurnos } from "../../steps/loQueDeja";
import { notificar, personalCon, retirarAvisos } from "../../steps/notificar";
import { avisarEnCajas } from "../../steps/ventasDeCaja";
import type { Call } from "../function";
import { idSchema } from "../payload";
import { definirAccion, exigirPermiso } from "./accion";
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
import { cuentaFueraDeCajones } from "./cuentas";
import {
  ajustesDeArqueo,
  alContrario,
  anotarTraslados,
  exigirCuentaDeLoVerificado,
  exigirCuentasDeAjuste,
} from "./diferencias";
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
    const abierto = await exigirTurno(call, caja, {
      sinTurno: "Esta caja no tiene un turno abierto.",
      enRevision: "El conteo ya espera la revisión de otro supervisor.",
    });
    if (cuentaSoloSupervisor(abierto) && !call.actor.holds(ADMINISTRAR)) {
      throw new Refusal("failed-precondition", CUENTA_UN_SUPERVISOR);
    }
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
    const arqueo = arquear(turno, contado, control.cuadreMedios ? cuadres : undefined);
    exigirObservacion(call, control, arqueo, observacion);
    if (paraRelevo && !control.relevo) {
      throw new Refusal("failed-precondition", "Esta caja no permite relevos.");
    }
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

/** The shift with the base that a supervisor says there was: a wrong one would make every true count wrong. */
export async function conBase(call: Call, caja: CajaGuardada, turno: Turno, base: number): Promise<Turno> {
  if (base === turno.base) return turno;
  exigirPermiso(call, ADMINISTRAR);
  const corregido = corregirBase(turno, base);
  const [apertura] = await call.query({
    collection: "pos_movimientos",
    filters: [{ field: "sesionId", operator: "==", value: turno.id }],
    orderBy: { field: "fecha", direction: "asc" },
    limit: 1,
  });
  if (apertura) call.update("pos_movimientos", apertura.id, { importeCorregido: base });
  const movimiento = anotarEnCaja(call, caja, {
    tipo: "APERTURA",
    ...(apertura && { corrige: apertura.id }),
    // The close is entered in the same moment, and the history has to show it after this.
    fecha: instanteEnBogota(call.now - 1),
    sesionId: turno.id,
    importe: sumarPesos([base, -turno.base]),
    motivo: `Base de ${formatCop(turno.base)} corregida a ${formatCop(base)}.`,
  });
  const { controlCaja: control, baseConservada } = turno;
  if (baseConservada === undefined) return corregido;
  // What was missing or left over at the opening stands in the books by the wrong base.
  const diferenciaCon = (abierta: number) => ({ diferencia: sumarPesos([abierta, -baseConservada]) });
  await exigirCuentasDeAjuste(call, control, diferenciaCon(base));
  anotarTraslados(call, movimiento, [
    ...alContrario(ajustesDeArqueo(caja, control, diferenciaCon(turno.base))),
    ...ajustesDeArqueo(caja, control, diferenciaCon(base)),
  ]);
  return corregido;
}

function exigirObservacion(call: Call, control: ControlCaja, arqueo: Arqueo, observacion: string): void {
  const aCiegas = control.arqueoCiego && !call.actor.holds(ADMINISTRAR);
  const necesaria = aCiegas || diferenciasDeArqueo(arqueo).length > 0;
  if (!necesaria || observacion.length >= 3) return;
  throw new Refusal("failed-precondition", "Escribe la observación del arqueo.");
}

/** Where the cash goes that doesn't stay in the drawer. */
export async function prepararEntrega(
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

export async function exigirCuentaDeEntrega(call: Call, caja: CajaGuardada, codigo: string) {
  const cuenta = await cuentaFueraDeCajones(call, caja, codigo);
  if (cuenta) return cuenta;
  throw new Refusal("failed-precondition", "La cuenta de entrega de esta caja ya no está disponible.");
}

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
  await avisarEnCajas(call, caja, sesion);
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
  // Whoever was asked to count has done so, and nothing is sold there before it is reviewed.
  await retirarAvisos(call, caja.id);
  notificar(call, revisores, {
    titulo: "Cierre de caja por revisar",
    mensaje: `${caja.nombre}: ${call.actor.nombre} contó con diferencia, y la caja no vende hasta que revises el cierre.`,
    tipo: "CIERRE_POR_REVISAR",
    refId: caja.id,
  });
  return { ...confirmar(call, { caja: enRevision, sesion, movimiento }), requiereAprobacion: true };
}

export function otrosSupervisores(call: Call): Promise<string[]> {
  return personalCon(call, [ADMINISTRAR], call.actor.userId);
}

/** How a count is entered: now and by whoever does it, where `conteo` doesn't say otherwise. */
type ConteoCerrado = Conteo & Partial<Pick<CierreDeTurno, "closedAt" | "closedByNombre" | "revisionCierre">>;

export async function confirmarCierre(call: Call, caja: CajaGuardada, turno: Turno, conteo: ConteoCerrado) {
  const { sesion, movimiento, registro } = asentarCierre(call, caja, turno, conteo);
  await retirarAvisos(call, caja.id);
  const { entrega } = conteo;
  const cerrada = await guardarCaja(call, {
    ...caja,
    sesionActual: null,
    cierrePendiente: null,
    ultimoCierre: registro,
    basePendiente: entrega ? entrega.baseConservada : null,
    relevoPendiente:
      entrega?.paraRelevo === true
        ? {
            sesionId: turno.id,
            entregadoPorId: turno.usuarioId,
            entregadoPorNombre: turno.usuarioNombre ?? "",
          }
        : null,
  });
  return confirmar(call, { caja: cerrada, sesion, movimiento });
}

/** Ends a shift with its count, in the till's history and in the books. The till itself stays as it is. */
export function asentarCierre(
  call: Call,
  caja: CajaGuardada,
  { cierrePendiente: _pendiente, ...turno }: Turno,
  conteo: ConteoCerrado,
) {
  const { controlCaja: control } = turno;
  const { entrega, contado } = conteo;
  const registro = registroDeCierre(turno, {
    closedAt: instanteEnBogota(call.now),
    closedByNombre: call.actor.nombre,
    ...conteo,
  });
  const sesion: Turno = { ...turno, ...registro, estado: "CERRADA", revision: turno.revision + 1 };
  guardarTurno(call, sesion);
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
  return { sesion, movimiento, registro };
}
