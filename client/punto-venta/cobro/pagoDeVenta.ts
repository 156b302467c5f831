import { cents, sumarPesos } from "#domain/dinero";
import type { PagoEnviado } from "#domain/punto-venta/funciones";
import { MEDIOS_DE_PAGO, type MedioDePago, type MedioPagoPos, NADA } from "#domain/punto-venta/medios";
import { pagaPorBanco } from "#domain/punto-venta/pago";

/** How a sale is paid: by one means, or by several of them. */
export type MedioCobro = MedioPagoPos | "mixto";

/** What the cashier may choose among, out of the means that register and profile allow. */
export function mediosCobroPos(
  habilitados: readonly MedioDePago[],
  mixto: boolean,
): { medio: MedioCobro; nombre: string }[] {
  return mixto && habilitados.length > 1
    ? [...habilitados, { medio: "mixto", nombre: "Mixto" }]
    : [...habilitados];
}

/** A payment while it is entered. */
export interface PagoDeVenta extends PagoEnviado {
  medio: MedioCobro;
  /** What it is to cover. */
  total: number;
  /** The cashier has seen that the money has arrived. */
  verificado: boolean;
  /** The cash that was handed over was typed, not proposed. */
  contado: boolean;
}

/** All of it by one means, which is how most sales are paid; a mixed payment begins with nothing. */
export function elegirMedioCobro(medio: MedioCobro, total: number): PagoDeVenta {
  const importes = medio === "mixto" ? NADA : { ...NADA, [medio]: total };
  return {
    ...importes,
    medio,
    total,
    referencia: "",
    verificado: false,
    contado: false,
    entregado: importes.efectivo,
  };
}

/**
 * Another product was scanned, or an offer was used up while the customer looked for his money. The notes that he has
 * handed over lie on the counter all the same; other payments begin anew.
 */
export function cambiarTotal(pago: PagoDeVenta, total: number): PagoDeVenta {
  if (pago.medio !== "efectivo") return elegirMedioCobro(pago.medio, total);
  return { ...pago, total, efectivo: total, entregado: pago.contado ? pago.entregado : total };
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
  const repartido = sumarPesos(MEDIOS_DE_PAGO.map(({ medio }) => pago[medio]));
  return {
    repartido,
    falta: cents(pago.total - repartido),
    cambio: cents(pago.entregado - pago.efectivo),
    porBanco: pagaPorBanco(pago),
  };
}

export function estaCompleto(pago: PagoDeVenta): boolean {
  const { falta, cambio, porBanco } = cuentasDePago(pago);
  return falta === 0 && cambio >= 0 && (!porBanco || pago.verificado);
}

export function pagoParaEnviar({
  medio: _medio,
  total: _total,
  verificado: _verificado,
  contado: _contado,
  ...pago
}: PagoDeVenta): PagoEnviado {
  return pago;
}
