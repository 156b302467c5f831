/*
 * Turns a client's points into a coupon and takes an unused coupon back. Redeeming first checks
 * the rules, from the programme's days to its budget, and only then works out the new balance, the
 * coupon and the counts. The coupon carries the reward and the lots that paid for it, and
 * cancelling relies on both to return points and budget. Nothing is stored here: both ways hand
 * back the changed fields of account and programme, which the caller must save together with the
 * coupon, or points, coupons and budget stop matching.
 */
import { aNumero } from "../numero";
import type { Producto } from "../productos/producto";
import { RuleFailure } from "../ruleFailure";
import { aMilisegundos, type Dia, diaEnBogota, sumarDias } from "../tiempo";
import { canjesEnPeriodo, restarCanje, sumarCanje } from "./canjesContados";
import { estaVigente, nivelDeCuenta } from "./cuenta";
import { anotarCupon } from "./cuponesDisponibles";
import { calcularLotesPuntos, moverPuntos } from "./lotes";
import { porQueNoSirve } from "./recompensaRetirada";
import type {
  CuentaFidelizacion,
  CuponFidelizacion,
  LotePuntos,
  ProgramaFidelizacion,
  RecompensaFidelizacion,
} from "./registros";

interface SolicitudDeCanje {
  programa: ProgramaFidelizacion | null;
  /**
   * Null for a client who hasn't joined, which is refused.
   */
  cuenta: CuentaFidelizacion | null;
  recompensaId: string;
  /** By SKU: those that exist of the products that the reward is for. */
  productos: ReadonlyMap<string, Producto>;
  /** Of the coupon to be made. */
  codigo: string;
  /**
   * Decides everything that depends on a date: validity, level, expiry, periods and the coupon's
   * last day.
   */
  hoy: Dia;
}

/**
 * Only the fields that a redemption changes, to be laid over the stored records.
 */
export interface Canje {
  cuenta: Pick<
    CuentaFidelizacion,
    "lotes" | "ajustePendiente" | "puntosCanjeados" | "canjes" | "cuponesDisponibles"
  >;
  programa: Pick<ProgramaFidelizacion, "presupuestoReservado" | "canjes">;
  cupon: CuponFidelizacion;
}

/** Turns points into a coupon, or says which rule forbids it. */
export function canjearRecompensa(solicitud: SolicitudDeCanje): Canje {
  const { programa, cuenta, codigo, hoy } = solicitud;
  if (!programa || !estaVigente(programa, hoy)) {
    throw new RuleFailure("El programa no está vigente.");
  }
  if (!cuenta) throw new RuleFailure("El cliente no está inscrito en el programa.");
  // An adjustment of either sign blocks redeeming, because the balance isn't settled until
  // somebody has looked at it.
  if (cuenta.requiereRevision || aNumero(cuenta.ajustePendiente) !== 0) {
    throw new RuleFailure("El cliente tiene una devolución o un ajuste de puntos pendiente de revisar.");
  }
  const recompensa = programa.recompensas.find(({ id }) => id === solicitud.recompensaId);
  if (!recompensa) throw new RuleFailure("La recompensa ya no está disponible.");
  const motivo = porQueNoSirve(recompensa, solicitud.productos);
  if (motivo) throw new RuleFailure(`${motivo} El cliente no podría usar esta recompensa.`);
  comprobarNivelYPuntos(programa, cuenta, recompensa, hoy);
  comprobarLimites(programa, cuenta, hoy);
  // Reserves the most that the reward can cost, not what it will cost. Reaching the maximum
  // exactly is allowed: with 20000, a fourth reward of 5000 still passes and a fifth doesn't. A
  // maximum of 0 sets no limit.
  const reservado = aNumero(programa.presupuestoReservado) + recompensa.tope;
  if (programa.presupuestoMaximo > 0 && reservado > programa.presupuestoMaximo) {
    throw new RuleFailure("El presupuesto del programa está agotado.");
  }

  const saldo = moverPuntos(cuenta, -recompensa.puntos, hoy, hoy);
  // Keeps the reward itself, not just its id: anularCanje must release the ceiling reserved here
  // even if the programme's reward has changed by then.
  const cupon: CuponFidelizacion = {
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
    lotesUsados: lotesGastados(cuenta.lotes, saldo.lotes, hoy),
  };
  return {
    cuenta: {
      ...saldo,
      ...anotarCupon(cuenta, cupon, hoy),
      puntosCanjeados: aNumero(cuenta.puntosCanjeados) + recompensa.puntos,
      canjes: sumarCanje(cuenta.canjes, hoy),
    },
    programa: { presupuestoReservado: reservado, canjes: sumarCanje(programa.canjes, hoy) },
    cupon,
  };
}

function comprobarNivelYPuntos(
  programa: ProgramaFidelizacion,
  cuenta: CuentaFidelizacion,
  recompensa: RecompensaFidelizacion,
  hoy: Dia,
): void {
  // A reward without levels is open to everybody. With levels, a client who has none is refused
  // too.
  const niveles = recompensa.niveles ?? [];
  const nivel = nivelDeCuenta(programa, cuenta, hoy);
  if (niveles.length > 0 && !(nivel && niveles.includes(nivel.id))) {
    throw new RuleFailure("El nivel del cliente no permite esta recompensa.");
  }
  // Expired points don't count, even while their lots are still on the account.
  if (calcularLotesPuntos(cuenta, 0, hoy, hoy).puntosDisponibles < recompensa.puntos) {
    throw new RuleFailure("El cliente no tiene puntos suficientes.");
  }
}

function comprobarLimites(programa: ProgramaFidelizacion, cuenta: CuentaFidelizacion, hoy: Dia): void {
  const { limitesPeriodo } = programa;
  // Without period limits both maximums below are undefined, so the period chosen here has no
  // effect.
  const periodo = limitesPeriodo?.periodo ?? "TOTAL";
  const limites: [maximo: number | undefined, hechos: number, mensaje: string][] = [
    [
      programa.maxCanjesCliente,
      canjesEnPeriodo(cuenta.canjes, "TOTAL", hoy),
      "El cliente alcanzó el máximo de canjes.",
    ],
    [
      programa.maxCanjesPrograma,
      canjesEnPeriodo(programa.canjes, "TOTAL", hoy),
      "El programa alcanzó el máximo de canjes.",
    ],
    [
      limitesPeriodo?.porCliente,
      canjesEnPeriodo(cuenta.canjes, periodo, hoy),
      "El cliente alcanzó el máximo de canjes del periodo.",
    ],
    [
      limitesPeriodo?.programa,
      canjesEnPeriodo(programa.canjes, periodo, hoy),
      "El programa alcanzó el máximo de canjes del periodo.",
    ],
  ];
  for (const [maximo, hechos, mensaje] of limites) {
    // The redemption being asked for isn't counted yet, so a client with 2 of 2 is refused. A
    // maximum that is missing or 0 sets no limit.
    if (aNumero(maximo) > 0 && hechos >= aNumero(maximo)) throw new RuleFailure(mensaje);
  }
}

/**
 * Finds what was spent by comparing the lots before and after, matched by expiry day, which counts
 * on one lot a day. Lots of 20 and 40 that end as nothing and 30 give 20 and 10.
 */
function lotesGastados(antes: readonly LotePuntos[], despues: readonly LotePuntos[], hoy: Dia): LotePuntos[] {
  const quedan = new Map(despues.map(({ vence, puntos }) => [vence, puntos]));
  // Lots that had already expired weren't spent, and would look so once they are missing from the
  // new balance.
  return antes
    .filter(({ vence }) => vence >= hoy)
    .map(({ vence, puntos }) => ({ vence, puntos: puntos - (quedan.get(vence) ?? 0) }))
    .filter(({ puntos }) => puntos > 0)
    .sort((a, b) => (a.vence < b.vence ? -1 : 1));
}

export interface AnulacionDeCanje {
  cuenta: Pick<
    CuentaFidelizacion,
    "lotes" | "ajustePendiente" | "puntosCanjeados" | "canjes" | "cuponesDisponibles"
  >;
  programa: Pick<ProgramaFidelizacion, "presupuestoReservado" | "canjes">;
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
  programa: Pick<ProgramaFidelizacion, "presupuestoReservado" | "canjes">,
  hoy: Dia,
): AnulacionDeCanje | null {
  if (cupon.estado === "ANULADO") return null;
  // The order still holds the discount, so the points can't come back until the coupon is off it.
  if (cupon.estado === "APLICADO") throw new RuleFailure("Quita el cupón de su factura antes de anularlo.");
  // A lot is good through its last day. Coupons without noted lots return no points.
  const devueltos = (cupon.lotesUsados ?? []).filter(({ vence }) => vence >= hoy);
  let saldo: Pick<CuentaFidelizacion, "lotes" | "ajustePendiente"> = cuenta;
  // One lot at a time, each on top of the balance before, since every lot has its own expiry day.
  for (const { vence, puntos } of devueltos) saldo = moverPuntos(saldo, puntos, vence, hoy);
  // Records from before redemptions were counted stay uncounted: the next redemption counts their coupons.
  const emitido = diaEnBogota(aMilisegundos(cupon.createdAt));
  // Lowers the redeemed points by the coupon's full price, even if some had expired and fewer came
  // back. The limits at 0 keep incomplete records from going negative.
  return {
    cuenta: {
      lotes: saldo.lotes,
      ajustePendiente: aNumero(saldo.ajustePendiente),
      puntosCanjeados: Math.max(0, aNumero(cuenta.puntosCanjeados) - cupon.puntos),
      ...(cuenta.canjes && { canjes: restarCanje(cuenta.canjes, emitido) }),
      ...anotarCupon(cuenta, { ...cupon, estado: "ANULADO" }, hoy),
    },
    programa: {
      presupuestoReservado: Math.max(0, aNumero(programa.presupuestoReservado) - cupon.recompensa.tope),
      ...(programa.canjes && { canjes: restarCanje(programa.canjes, emitido) }),
    },
    puntosDevueltos: devueltos.reduce((suma, { puntos }) => suma + puntos, 0),
  };
}
