import { cents, sumarPesos } from "#domain/dinero";
import type { PagoEnviado } from "#domain/punto-venta/funciones";
import { MEDIOS_PAGO_POS, type MedioPagoPos } from "#domain/punto-venta/turno";

export type MedioCobro = "EFECTIVO" | "TRANSFERENCIA" | "TARJETA" | "MIXTO";

export const NOMBRES_MEDIO: Readonly<Record<MedioCobro, string>> = {
  EFECTIVO: "Efectivo",
  TRANSFERENCIA: "Transferencia",
  TARJETA: "Datáfono",
  MIXTO: "Mixto",
};

const MEDIO_DE: Readonly<Record<MedioPagoPos, MedioCobro>> = {
  efectivo: "EFECTIVO",
  transferencia: "TRANSFERENCIA",
  tarjeta: "TARJETA",
};

export function nombreDeMedio(medio: MedioPagoPos): string {
  return NOMBRES_MEDIO[MEDIO_DE[medio]];
}

/** What the cashier may choose among, out of the means that register and profile allow. */
export function mediosCobroPos(habilitados: readonly MedioPagoPos[], mixto: boolean): MedioCobro[] {
  const simples = habilitados.map((medio) => MEDIO_DE[medio]);
  return mixto && simples.length > 1 ? [...simples, "MIXTO"] : simples;
}

/** A payment while it is entered. */
export interface PagoDeVenta extends PagoEnviado {
  medio: MedioCobro;
  /** What it is to cover. */
  total: number;
  /** The cashier has seen that the money has arrived. */
  verificado: boolean;
}

/** All of it by one means, which is how most sales are paid; a mixed payment begins with nothing. */
export function elegirMedioCobro(medio: MedioCobro, total: number): PagoDeVenta {
  const porMedio = (uno: MedioCobro) => (medio === uno ? total : 0);
  return {
    medio,
    total,
    referencia: "",
    verificado: false,
    efectivo: porMedio("EFECTIVO"),
    transferencia: porMedio("TRANSFERENCIA"),
    tarjeta: porMedio("TARJETA"),
    entregado: porMedio("EFECTIVO"),
  };
}

/** A reference and its check belong to the amounts that they were made for. */
export function asignarImporteMixto(pago: PagoDeVenta, medio: MedioPagoPos, importe: number): PagoDeVenta {
  const cambiado = { ...pago, [medio]: importe, referencia: "", verificado: false };
  return medio === "efectivo" ? { ...cambiado, entregado: importe } : cambiado;
}

export interface CuentasDePago {
  repartido: number;
  /** Below 0: more than the sale costs. */
  falta: number;
  /** Below 0: the customer has not handed over enough. */
  cambio: number;
  /** Some of it is no cash, and has to be seen to arrive. */
  porBanco: boolean;
}

export function cuentasDePago(pago: PagoDeVenta): CuentasDePago {
  const repartido = sumarPesos(MEDIOS_PAGO_POS.map((medio) => pago[medio]));
  return {
    repartido,
    falta: cents(pago.total - repartido),
    cambio: cents(pago.entregado - pago.efectivo),
    porBanco: pago.transferencia + pago.tarjeta > 0,
  };
}

export function estaCompleto(pago: PagoDeVenta): boolean {
  const { falta, cambio, porBanco } = cuentasDePago(pago);
  return falta === 0 && cambio >= 0 && (!porBanco || pago.verificado);
}

export function pagoParaEnviar(pago: PagoDeVenta): PagoEnviado {
  const { efectivo, transferencia, tarjeta, entregado, referencia } = pago;
  return { efectivo, transferencia, tarjeta, entregado, referencia };
}
