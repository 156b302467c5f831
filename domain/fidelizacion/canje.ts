import { aNumero } from "../numero";
import { RuleFailure } from "../ruleFailure";
import { aMilisegundos, type Dia, diaEnBogota, sumarDias } from "../tiempo";
import { nivelDeCuenta } from "./cuenta";
import { calcularLotesPuntos } from "./lotes";
import type {
  CuentaFidelizacion,
  CuponFidelizacion,
  LotePuntos,
  PeriodoLimite,
  ProgramaFidelizacion,
  RecompensaFidelizacion,
} from "./registros";

/** How many rewards were redeemed so far, cancelled ones left out. */
export interface CanjesHechos {
  cliente: number;
  programa: number;
  clienteEnPeriodo: number;
  programaEnPeriodo: number;
}

export function contarCanjes(
  cupones: readonly CuponFidelizacion[],
  { clienteId, periodo, hoy }: { clienteId: string; periodo: PeriodoLimite; hoy: Dia },
): CanjesHechos {
  const vigentes = cupones.filter((cupon) => cupon.estado !== "ANULADO");
  const enPeriodo = vigentes.filter((cupon) => {
    const largo = { TOTAL: 0, MES: 7, DIA: 10 }[periodo];
    return diaEnBogota(aMilisegundos(cupon.createdAt)).slice(0, largo) === hoy.slice(0, largo);
  });
  const suyos = (lista: readonly CuponFidelizacion[]) =>
    lista.filter((cupon) => cupon.clienteId === clienteId).length;
  return {
    cliente: suyos(vigentes),
    programa: vigentes.length,
    clienteEnPeriodo: suyos(enPeriodo),
    programaEnPeriodo: enPeriodo.length,
  };
}

interface SolicitudDeCanje {
  programa: ProgramaFidelizacion | null;
  cuenta: CuentaFidelizacion | null;
  recompensaId: string;
  canjes: CanjesHechos;
  /** Of the coupon to be made. */
  codigo: string;
  hoy: Dia;
}

export interface Canje {
  cuenta: Pick<CuentaFidelizacion, "lotes" | "ajustePendiente" | "puntosCanjeados">;
  programa: Pick<ProgramaFidelizacion, "presupuestoReservado">;
  cupon: CuponFidelizacion;
}

/** Turns points into a coupon, or says which rule forbids it. */
export function canjearRecompensa(solicitud: SolicitudDeCanje): Canje {
  const { programa, cuenta, codigo, hoy } = solicitud;
  if (programa?.estado !== "ACTIVO" || hoy < programa.fechaInicio || hoy > programa.fechaFin) {
    throw new RuleFailure("El programa no está vigente.");
  }
  if (!cuenta) throw new RuleFailure("El cliente no está inscrito en el programa.");
  if (cuenta.requiereRevision || aNumero(cuenta.ajustePendiente) !== 0) {
    throw new RuleFailure("El cliente tiene una devolución o un ajuste de puntos pendiente de revisar.");
  }
  const recompensa = programa.recompensas.find(({ id }) => id === solicitud.recompensaId);
  if (!recompensa) throw new RuleFailure("La recompensa ya no está disponible.");
  comprobarNivelYPuntos(programa, cuenta, recompensa, hoy);
  comprobarLimites(programa, solicitud.canjes);
  const reservado = aNumero(programa.presupuestoReservado) + recompensa.tope;
  if (programa.presupuestoMaximo > 0 && reservado > programa.presupuestoMaximo) {
    throw new RuleFailure("El presupuesto del programa está agotado.");
  }

  const { lotes, ajustePendiente } = calcularLotesPuntos(cuenta, -recompensa.puntos, hoy, hoy);
  return {
    cuenta: { lotes, ajustePendiente, puntosCanjeados: aNumero(cuenta.puntosCanjeados) + recompensa.puntos },
    programa: { presupuestoReservado: reservado },
    cupon: {
      id: codigo,
      codigo,
      clienteId: cuenta.clienteId,
      programaId: cuenta.programaId,
      recompensa,
      puntos: recompensa.puntos,
      estado: "DISPONIBLE",
      vence: sumarDias(hoy, recompensa.vigenciaDias),
      pedidoId: "",
      descuentoAplicado: 0,
      lotesUsados: lotesGastados(calcularLotesPuntos(cuenta, 0, hoy, hoy).lotes, lotes),
    },
  };
}

function comprobarNivelYPuntos(
  programa: ProgramaFidelizacion,
  cuenta: CuentaFidelizacion,
  recompensa: RecompensaFidelizacion,
  hoy: Dia,
): void {
  const niveles = recompensa.niveles ?? [];
  const nivel = nivelDeCuenta(programa, cuenta, hoy);
  if (niveles.length > 0 && !(nivel && niveles.includes(nivel.id))) {
    throw new RuleFailure("El nivel del cliente no permite esta recompensa.");
  }
  if (calcularLotesPuntos(cuenta, 0, hoy, hoy).puntosDisponibles < recompensa.puntos) {
    throw new RuleFailure("El cliente no tiene puntos suficientes.");
  }
}

function comprobarLimites(programa: ProgramaFidelizacion, canjes: CanjesHechos): void {
  const { limitesPeriodo } = programa;
  const limites: [maximo: number | undefined, hechos: number, mensaje: string][] = [
    [programa.maxCanjesCliente, canjes.cliente, "El cliente alcanzó el máximo de canjes."],
    [programa.maxCanjesPrograma, canjes.programa, "El programa alcanzó el máximo de canjes."],
    [
      limitesPeriodo?.porCliente,
      canjes.clienteEnPeriodo,
      "El cliente alcanzó el máximo de canjes del periodo.",
    ],
    [
      limitesPeriodo?.programa,
      canjes.programaEnPeriodo,
      "El programa alcanzó el máximo de canjes del periodo.",
    ],
  ];
  for (const [maximo, hechos, mensaje] of limites) {
    if (aNumero(maximo) > 0 && hechos >= aNumero(maximo)) throw new RuleFailure(mensaje);
  }
}

function lotesGastados(antes: readonly LotePuntos[], despues: readonly LotePuntos[]): LotePuntos[] {
  const quedan = new Map(despues.map(({ vence, puntos }) => [vence, puntos]));
  return antes
    .map(({ vence, puntos }) => ({ vence, puntos: puntos - (quedan.get(vence) ?? 0) }))
    .filter(({ puntos }) => puntos > 0);
}

export interface AnulacionDeCanje {
  cuenta: Pick<CuentaFidelizacion, "lotes" | "ajustePendiente" | "puntosCanjeados">;
  programa: Pick<ProgramaFidelizacion, "presupuestoReservado">;
  /** What really came back: points that have expired since are gone. */
  puntosDevueltos: number;
}

/**
 * Gives the points of an unused coupon back, each with the day on which it would have expired. Null for a coupon
 * that was cancelled before: its points came back then.
 */
export function anularCanje(
  cupon: CuponFidelizacion,
  cuenta: CuentaFidelizacion,
  programa: Pick<ProgramaFidelizacion, "presupuestoReservado">,
  hoy: Dia,
): AnulacionDeCanje | null {
  if (cupon.estado === "ANULADO") return null;
  if (cupon.estado === "APLICADO") throw new RuleFailure("Quita el cupón de su factura antes de anularlo.");
  const devueltos = (cupon.lotesUsados ?? []).filter(({ vence }) => vence >= hoy);
  let saldo: Pick<CuentaFidelizacion, "lotes" | "ajustePendiente"> = cuenta;
  for (const { vence, puntos } of devueltos) saldo = calcularLotesPuntos(saldo, puntos, vence, hoy);
  return {
    cuenta: {
      lotes: saldo.lotes,
      ajustePendiente: aNumero(saldo.ajustePendiente),
      puntosCanjeados: Math.max(0, aNumero(cuenta.puntosCanjeados) - cupon.puntos),
    },
    programa: {
      presupuestoReservado: Math.max(0, aNumero(programa.presupuestoReservado) - cupon.recompensa.tope),
    },
    puntosDevueltos: devueltos.reduce((suma, { puntos }) => suma + puntos, 0),
  };
}
