import { enCentavos, esImporte, IMPORTE_NO_VALIDO } from "../dinero";
import { RuleFailure } from "../ruleFailure";
import { medioDe } from "../tesoreria/medios";
import { type Dia, diaEscrito } from "../tiempo";
import type { MedioCobro } from "./consultas";
import type { EstadoFacturaCredito } from "./facturaCredito";
import type { FacturaCredito } from "./registros";

type Saldos = Pick<FacturaCredito, "estado" | "saldoPendiente" | "reportadoPendiente">;

export const BANCO_MAXIMO = 160;
export const OBSERVACION_MAXIMA = 500;
export const SIN_SALDO = "La factura no tiene saldo pendiente de cobro.";

/** Delivered, and something is left to pay. */
export function estaPorCobrar(estado: EstadoFacturaCredito): boolean {
  return estado === "ABIERTA" || estado === "PARCIAL";
}

/** Something is owed, or will be from the delivery on. */
export function tieneDeuda(estado: EstadoFacturaCredito): boolean {
  return estado === "RESERVADO" || estaPorCobrar(estado);
}

/** The most that an invoice can take. Money that a seller has reported is set aside until somebody has counted it. */
export function importeCobrable({ estado, saldoPendiente, reportadoPendiente }: Saldos): number {
  if (!estaPorCobrar(estado)) return 0;
  return Math.max(0, enCentavos(saldoPendiente) - enCentavos(reportadoPendiente)) / 100;
}

/** Refuses a payment that an invoice can't take. */
export function exigirCobrable(factura: Saldos, importe: number): void {
  if (!estaPorCobrar(factura.estado)) {
    throw new RuleFailure(SIN_SALDO);
  }
  if (importe > importeCobrable(factura)) {
    throw new RuleFailure("El abono supera el saldo disponible de la factura.");
  }
}

export function exigirImporteDeCobro(importe: unknown): asserts importe is number {
  if (!esImporte(importe) || importe < 0.01) throw new RuleFailure(IMPORTE_NO_VALIDO, "invalid-argument");
}

/** How money was received, as it is sent and stored: cash has no bank, also when one was typed before. */
export function medioEnviado({ metodo, banco, observacion }: MedioCobro): MedioCobro {
  return {
    metodo,
    banco: medioDe(metodo).pideBanco ? banco.trim() : "",
    observacion: observacion.trim(),
  };
}

export function revisarMedioCobro(enviado: MedioCobro): MedioCobro {
  const medio = medioEnviado(enviado);
  if (medioDe(medio.metodo).pideBanco && (medio.banco === "" || medio.banco.length > BANCO_MAXIMO)) {
    throw new RuleFailure("Indica el banco de la transferencia.", "invalid-argument");
  }
  if (medio.observacion.length > OBSERVACION_MAXIMA) {
    throw new RuleFailure("La observación admite hasta 500 caracteres.", "invalid-argument");
  }
  return medio;
}

/** Why a payment was changed, voided or rejected. */
export function revisarMotivo(motivo: string): string {
  const explicado = motivo.trim();
  if (explicado.length >= 5 && explicado.length <= 500) return explicado;
  const falta = explicado.length < 5;
  throw new RuleFailure(
    falta ? "Explica el motivo con al menos 5 caracteres." : "Explica el motivo con menos de 500 caracteres.",
    "invalid-argument",
  );
}

/** When an invoice falls due, as people read it: the days begin with the delivery, and one that was cancelled has none. */
export function vencimientoEscrito({
  estado,
  vencimiento,
}: Pick<FacturaCredito, "estado" | "vencimiento">): string {
  return diaEscrito(vencimiento) || (estado === "CANCELADO" ? "—" : "Desde la entrega");
}

/** How an invoice stands, for whoever collects. */
export function situacionDeFactura(
  { estado, vencimiento }: Pick<FacturaCredito, "estado" | "vencimiento">,
  hoy: Dia,
): string {
  switch (estado) {
    case "RESERVADO":
      return "Por entregar / plazo sin iniciar";
    case "PAGADA":
      return "Pagada";
    case "CANCELADO":
      return "Cancelada";
    default:
      return vencimiento !== "" && vencimiento < hoy ? "Vencida" : "Pendiente";
  }
}
