import { cents } from "../dinero";
import { type ImportesRecaudo, MEDIOS_DE_RECAUDO } from "../tesoreria/medios";
import type { CuentaTesoreria } from "../tesoreria/registros";
import {
  CUENTAS_RECAUDO_INACTIVAS,
  cuentasRecibenRecaudo,
  metodoDeRecaudo,
  motivoRecaudoInvalido,
  sumarRecaudo,
} from "./recaudo";
import { tieneFaltanteSinCausa } from "./registroEntrega";
import type { LineaEntrega, MetodoRecaudo } from "./registros";

/** The accounts that may receive money, as far as the device knows them. */
export interface CuentasRecaudo {
  cuentas: readonly CuentaTesoreria[];
  cargando: boolean;
  /** Empty when there is none. */
  error: string;
}

export interface Cobro {
  importes: ImportesRecaudo;
  totalACobrar: number;
  aCredito: boolean;
  cuentasRecaudo: CuentasRecaudo;
}

/** What a payment button fills in when it is switched on: what the others leave. */
export function importePropuesto(totalACobrar: number, otroImporte: number): number {
  return Math.max(0, cents(totalACobrar - otroImporte));
}

/** Whether the amounts typed can't be right yet, so that the way on stays shut. */
export function recaudoInvalido({ importes, totalACobrar, aCredito, cuentasRecaudo }: Cobro): boolean {
  const recaudado = sumarRecaudo(importes);
  const { cuentas, cargando, error } = cuentasRecaudo;
  const falta = (codigo: string) => !cuentas.some((cuenta) => cuenta.codigo === codigo);
  return (
    (aCredito ? recaudado > totalACobrar : recaudado !== totalACobrar) ||
    MEDIOS_DE_RECAUDO.some(({ clave, cuenta }) => importes[clave] > 0 && falta(cuenta)) ||
    (recaudado > 0 && (cargando || error !== ""))
  );
}

/** The first thing that keeps a delivery from being sent, as a warning; else how it is paid. */
export function revisarEntrega(
  entrega: Cobro & { npsScore: number; lineas: readonly LineaEntrega[] },
  formato: Intl.NumberFormat,
): { aviso: string } | { aviso: null; metodo: MetodoRecaudo } {
  const { npsScore, lineas, importes, cuentasRecaudo } = entrega;
  if (npsScore === 0) return { aviso: "Debe calificar el servicio (NPS)." };
  if (tieneFaltanteSinCausa(lineas)) return { aviso: "Hay productos incompletos sin motivo." };
  const metodo = metodoDeRecaudo(importes, entrega);
  if (!metodo) return { aviso: "Seleccione método de pago." };

  const recaudado = sumarRecaudo(importes);
  const { cuentas, cargando, error } = cuentasRecaudo;
  const sinCuentas = cargando || error !== "" || !cuentasRecibenRecaudo(cuentas, importes);
  if (recaudado > 0 && sinCuentas) return { aviso: error || CUENTAS_RECAUDO_INACTIVAS };
  const motivo = motivoRecaudoInvalido(recaudado, entrega, formato);
  return motivo ? { aviso: motivo } : { aviso: null, metodo };
}
