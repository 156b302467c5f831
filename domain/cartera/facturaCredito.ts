import type { CreditoConfiguracion, CuotaPlan } from "../clientes/cliente";
import { cents, enCentavos } from "../dinero";
import type { Pedido } from "../pedidos/pedido";
import { RuleFailure } from "../ruleFailure";
import { plegarCodigo } from "../texto";
import { type Dia, sumarDias } from "../tiempo";

/** RESERVADO: sold, not delivered. CANCELADO: voided, rejected, or nothing was delivered. */
export const ESTADOS_FACTURA_CREDITO = ["RESERVADO", "ABIERTA", "PARCIAL", "PAGADA", "CANCELADO"] as const;
export type EstadoFacturaCredito = (typeof ESTADOS_FACTURA_CREDITO)[number];

/** When the client pays, copied from his settings when the order is made. */
export type TerminosCredito = {
  /** "PLAZO_CLIENTE", or "PLAZO_FACTURA" for a term of this invoice alone. */
  modalidad: "PLAZO_CLIENTE" | "PLAZO_FACTURA";
  dias: number;
  planPagos?: CuotaPlan[];
};

export type CuotaFactura = {
  numero: number;
  dias: number;
  /** Empty before the delivery: the term begins with it. */
  vencimiento: Dia | "";
  porcentaje: number;
  importe: number;
  abonado: number;
  saldo: number;
};

/** What operations change on a credit invoice. Everything else follows from it. */
export type BaseFacturaCredito = TerminosCredito & {
  /** What the client must pay; before the delivery, what was reserved. */
  importe: number;
  /** Payments in force. */
  abonado: number;
  fechaEntrega: Dia | "";
};

export type SaldosFacturaCredito = {
  estado: EstadoFacturaCredito;
  cuotas: CuotaFactura[];
  /** 0 before the delivery: nothing is owed yet. */
  saldoPendiente: number;
  /** The first due day with a balance, the last one when all is paid. */
  vencimiento: Dia | "";
  /** Credit that the invoice holds. */
  comprometido: number;
};

/** The balances of a credit invoice. Payments fill its instalments in the order in which they fall due. */
export function calcularFacturaCredito(base: BaseFacturaCredito): SaldosFacturaCredito {
  const { importe, abonado, fechaEntrega } = base;
  const cuotas = calcularCuotas(base);
  const saldo = (enCentavos(importe) - enCentavos(abonado)) / 100;
  if (fechaEntrega === "") {
    return { estado: "RESERVADO", cuotas, saldoPendiente: 0, vencimiento: "", comprometido: importe };
  }
  const vencimiento = (cuotas.find((cuota) => cuota.saldo > 0) ?? cuotas.at(-1))?.vencimiento ?? "";
  return {
    estado: estadoEntregada(saldo, abonado),
    cuotas,
    saldoPendiente: saldo,
    vencimiento,
    comprometido: saldo,
  };
}

function estadoEntregada(saldo: number, abonado: number): EstadoFacturaCredito {
  if (saldo <= 0) return "PAGADA";
  return abonado > 0 ? "PARCIAL" : "ABIERTA";
}

/** An invoice that asks for nothing any more and holds no credit. Its movements keep what it was. */
export function cancelarFacturaCredito(terminos: TerminosCredito): BaseFacturaCredito & SaldosFacturaCredito {
  const base = { ...terminos, importe: 0, abonado: 0, fechaEntrega: "" } as const;
  return { ...base, ...calcularFacturaCredito(base), estado: "CANCELADO" };
}

function calcularCuotas({
  importe,
  abonado,
  fechaEntrega,
  dias,
  planPagos,
}: BaseFacturaCredito): CuotaFactura[] {
  const plan = planPagos?.length ? planPagos : [{ dias, porcentaje: 100 }];
  let porRepartir = enCentavos(importe);
  let porAbonar = enCentavos(abonado);
  return plan.map((cuota, i) => {
    const ultima = i === plan.length - 1;
    // Rounded shares may add up to more than there is: a later instalment never falls below 0 for it.
    const propio = ultima
      ? porRepartir
      : Math.min(porRepartir, enCentavos(cents((importe * cuota.porcentaje) / 100)));
    const pagado = Math.min(propio, porAbonar);
    porRepartir -= propio;
    porAbonar -= pagado;
    return {
      numero: i + 1,
      dias: cuota.dias,
      vencimiento: fechaEntrega === "" ? "" : sumarDias(fechaEntrega, cuota.dias),
      porcentaje: cuota.porcentaje,
      importe: propio / 100,
      abonado: pagado / 100,
      saldo: (propio - pagado) / 100,
    };
  });
}

/** What a change of an invoice does to the client's debt and to the credit in use: the signed amounts of its movement. */
export function cambioDeCredito(
  antes: Pick<SaldosFacturaCredito, "saldoPendiente" | "comprometido"> | null,
  despues: Pick<SaldosFacturaCredito, "saldoPendiente" | "comprometido">,
): { deltaSaldo: number; deltaCupo: number } {
  return {
    deltaSaldo: (enCentavos(despues.saldoPendiente) - enCentavos(antes?.saldoPendiente ?? 0)) / 100,
    deltaCupo: (enCentavos(despues.comprometido) - enCentavos(antes?.comprometido ?? 0)) / 100,
  };
}

/** The days that were agreed for an order alone; undefined where those of its client hold. */
export function plazoPropio({
  creditoModalidad,
  creditoPlazoDias = 0,
}: Pick<Pedido, "creditoModalidad" | "creditoPlazoDias">): number | undefined {
  return plegarCodigo(creditoModalidad) === "PLAZO_FACTURA" ? creditoPlazoDias : undefined;
}

/** The terms of a new order on credit: the client's, or a single due date agreed for this invoice. */
export function terminosDePedido(
  pedido: Pick<Pedido, "creditoModalidad" | "creditoPlazoDias">,
  { dias, planPagos }: CreditoConfiguracion,
): TerminosCredito {
  const plazo = plazoPropio(pedido);
  if (plazo === undefined) {
    return { modalidad: "PLAZO_CLIENTE", dias, ...(planPagos ? { planPagos } : {}) };
  }
  if (!Number.isInteger(plazo) || plazo < 1 || plazo > 365) {
    throw new RuleFailure("El plazo de la factura debe estar entre 1 y 365 días.", "invalid-argument");
  }
  return { modalidad: "PLAZO_FACTURA", dias: plazo };
}

/**
 * Refuses an order that the client's credit doesn't cover. What the order holds already counts as free, and an order
 * that asks for no more than that always passes: a credit closed meanwhile must not keep an invoice from shrinking.
 */
export function exigirCupo(
  {
    creditoConfiguracion,
    creditoComprometido,
  }: { creditoConfiguracion: CreditoConfiguracion; creditoComprometido: number },
  importe: number,
  yaReservado = 0,
): void {
  if (importe <= yaReservado) return;
  if (!creditoConfiguracion.habilitado) throw new RuleFailure("El cliente no tiene crédito habilitado.");
  const libre =
    enCentavos(creditoConfiguracion.cupo) - enCentavos(creditoComprometido) + enCentavos(yaReservado);
  if (enCentavos(importe) > libre) throw new RuleFailure("El cupo disponible no cubre esta factura.");
}
