import { aNumero } from "../numero";
import { type Dia, sumarDias } from "../tiempo";
import type { CuentaFidelizacion, LotePuntos } from "./registros";

export interface SaldoPuntos {
  lotes: LotePuntos[];
  ajustePendiente: number;
  puntosDisponibles: number;
}

/**
 * One step of an account's points. Earned points first pay what is owed and then join the lot of their expiry day;
 * spent ones come from the lots that expire first, and what these lack is owed. Expired lots fall away.
 */
export function calcularLotesPuntos(
  cuenta: Pick<CuentaFidelizacion, "lotes" | "ajustePendiente">,
  puntos: number,
  vence: Dia,
  hoy: Dia,
): SaldoPuntos {
  const lotes = cuenta.lotes
    .filter((lote) => lote.vence >= hoy && lote.puntos > 0)
    .map((lote) => ({ ...lote }))
    .sort((a, b) => (a.vence < b.vence ? -1 : a.vence > b.vence ? 1 : 0));
  let ajustePendiente = aNumero(cuenta.ajustePendiente);

  if (puntos >= 0) {
    const pagados = Math.min(puntos, ajustePendiente);
    ajustePendiente -= pagados;
    const ganados = puntos - pagados;
    if (ganados > 0 && vence >= hoy) agregar(lotes, { vence, puntos: ganados });
  } else {
    let faltan = -puntos;
    for (const lote of lotes) {
      const tomados = Math.min(faltan, lote.puntos);
      lote.puntos -= tomados;
      faltan -= tomados;
    }
    ajustePendiente += faltan;
  }

  const restantes = lotes.filter((lote) => lote.puntos > 0);
  return {
    lotes: restantes,
    ajustePendiente,
    puntosDisponibles: restantes.reduce((suma, lote) => suma + lote.puntos, 0),
  };
}

type SaldoGuardado = Pick<CuentaFidelizacion, "lotes" | "ajustePendiente">;

/** So many days after they expired, points that nobody spent are forgotten. */
const VENCIDOS_GUARDADOS_DIAS = 365;

/** The same step for an account that is stored: it goes on knowing what has expired unspent. */
export function moverPuntos(cuenta: SaldoGuardado, puntos: number, vence: Dia, hoy: Dia): SaldoGuardado {
  const { lotes, ajustePendiente } = calcularLotesPuntos(cuenta, puntos, vence, hoy);
  const desde = sumarDias(hoy, -VENCIDOS_GUARDADOS_DIAS);
  const vencidos = cuenta.lotes.filter((lote) => lote.vence < hoy && lote.vence >= desde && lote.puntos > 0);
  return { lotes: [...vencidos, ...lotes], ajustePendiente };
}

/**
 * Takes back points that were earned until `vence`: out of their own lot, also where that has expired and they are gone
 * already. What was spent of them the client pays with others, or owes.
 */
export function retirarPuntos(cuenta: SaldoGuardado, puntos: number, vence: Dia, hoy: Dia): SaldoGuardado {
  const propio = cuenta.lotes.find((lote) => lote.vence === vence);
  const quedaban = Math.min(puntos, propio?.puntos ?? 0);
  const lotes = cuenta.lotes.map((lote) =>
    lote === propio ? { ...lote, puntos: lote.puntos - quedaban } : lote,
  );
  return moverPuntos({ ...cuenta, lotes }, quedaban - puntos, hoy, hoy);
}

function agregar(lotes: LotePuntos[], nuevo: LotePuntos): void {
  const mismoDia = lotes.find((lote) => lote.vence === nuevo.vence);
  if (mismoDia) mismoDia.puntos += nuevo.puntos;
  else lotes.push(nuevo);
}
