import { traeVenta } from "../../kpi/lectura/estados";
import { aNumero } from "../../numero";
import { aMilisegundos, DIA_MS, diaEnBogota, diasEntre } from "../../tiempo";
import type { KardexSummary } from "./historial";
import type { PedidoKardex } from "./indice";

export interface KardexAlert {
  /** Type. */
  t: "danger" | "warning" | "success" | "info";
  /** For wide screens. */
  m: string;
  /** For narrow ones. */
  mobile: string;
}

export interface KardexPrediction {
  /** Pesos of the last 28 days. */
  total4sem: number;
  /** Days from one purchase to the next; 0 when unknown. */
  frecuenciaPromedio: number;
  diasSinCompra: number;
  /** Percent against the 28 days before. */
  tend: number;
  /** Epoch ms. */
  proximaCompra?: number;
  alertas: KardexAlert[];
  /** Pesos a week. */
  comprasSem: number;
}

export const CUATRO_SEMANAS_MS = 28 * DIA_MS;
/** Days since a purchase that never was. */
export const SIN_ULTIMA_COMPRA = 999;

/** Days of the calendar since a day or moment as stored: who buys in the evening bought today. 999 when it is none. */
export function diasDesde(fecha: string | undefined, ahora: number): number {
  const instante = aMilisegundos(fecha);
  if (instante === 0) return SIN_ULTIMA_COMPRA;
  return diasEntre(diaEnBogota(instante), diaEnBogota(ahora));
}

/** How a client buys, when he is due, and what should worry or please his seller. */
export function clientPurchasePrediction(
  historial: readonly PedidoKardex[],
  resumen: KardexSummary,
  ahora: number,
): KardexPrediction | null {
  if (historial.length === 0) return null;
  const compras = historial.map((pedido) => ({
    instante: aMilisegundos(pedido.fecha),
    total: aNumero(pedido.total),
  }));
  const entre = (desde: number, hasta: number) =>
    compras
      .filter(({ instante }) => instante >= desde && instante < hasta)
      .reduce((suma, { total }) => suma + total, 0);

  const total4sem = entre(ahora - CUATRO_SEMANAS_MS, Infinity);
  const anterior = entre(ahora - 2 * CUATRO_SEMANAS_MS, ahora - CUATRO_SEMANAS_MS);
  const tend = anterior > 0 ? Math.round(((total4sem - anterior) / anterior) * 100) : 0;
  const frecuenciaPromedio = diasEntreCompras(
    historial.filter(traeVenta).map(({ fecha }) => aMilisegundos(fecha)),
  );
  const diasSinCompra = diasDesde(resumen.ultimaCompra, ahora);
  const ultima = aMilisegundos(resumen.ultimaCompra);
  return {
    total4sem,
    frecuenciaPromedio,
    diasSinCompra,
    tend,
    ...(frecuenciaPromedio > 0 && ultima > 0 ? { proximaCompra: ultima + frecuenciaPromedio * DIA_MS } : {}),
    alertas: alertas({ diasSinCompra, frecuenciaPromedio, tend, pedidos: resumen.totalPedidos }),
    comprasSem: Math.round(total4sem / 4),
  };
}

/** The mean gap is the whole span shared out. Orders without a day say nothing. */
function diasEntreCompras(instantes: readonly number[]): number {
  const conocidos = instantes.filter((instante) => instante > 0);
  if (conocidos.length < 2) return 0;
  const primero = conocidos.reduce((a, b) => Math.min(a, b));
  const ultimo = conocidos.reduce((a, b) => Math.max(a, b));
  return Math.round((ultimo - primero) / (conocidos.length - 1) / DIA_MS);
}

function alertas(figuras: {
  diasSinCompra: number;
  frecuenciaPromedio: number;
  tend: number;
  pedidos: number;
}): KardexAlert[] {
  const { diasSinCompra: dias, frecuenciaPromedio: frecuencia, tend, pedidos } = figuras;
  const lista: KardexAlert[] = [];
  if (dias > 60) {
    lista.push({
      t: "danger",
      m: `Cliente inactivo - ${dias} dias sin comprar`,
      mobile: `Inactivo · ${dias} días sin comprar`,
    });
  } else if (dias > 30) {
    lista.push({
      t: "warning",
      m: `${dias} dias sin comprar - Hacer seguimiento`,
      mobile: `${dias} días sin comprar · Dar seguimiento`,
    });
  }
  if (frecuencia > 0 && dias > 1.5 * frecuencia) {
    lista.push({
      t: "warning",
      m: `Compra atrasada - Frecuencia habitual: cada ${frecuencia} dias`,
      mobile: `Compra atrasada · Habitual: cada ${frecuencia} días`,
    });
  }
  if (tend >= 20) {
    lista.push({
      t: "success",
      m: `Tendencia positiva: +${tend}% vs mes anterior`,
      mobile: `Compras +${tend}% vs mes anterior`,
    });
  } else if (tend <= -30) {
    lista.push({
      t: "info",
      m: `Compras bajaron ${-tend}% vs mes anterior`,
      mobile: `Compras \u2212${-tend}% vs mes anterior`,
    });
  }
  if (pedidos >= 10) {
    lista.push({
      t: "success",
      m: `Cliente frecuente - ${pedidos} pedidos realizados`,
      mobile: `Cliente frecuente · ${pedidos} pedidos`,
    });
  }
  return lista;
}
