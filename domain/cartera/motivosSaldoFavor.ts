import { RuleFailure } from "../ruleFailure";

/** Why a client gets a credit balance. */
export const MOTIVOS_SALDO_FAVOR = [
  { id: "ANTICIPO", nombre: "Anticipo recibido" },
  { id: "PAGO_EXCESO", nombre: "Pago en exceso" },
  { id: "DESCUENTO_NO_APLICADO", nombre: "Descuento no aplicado" },
  { id: "FALTANTE_PAGADO", nombre: "Producto faltante pagado" },
  { id: "PRODUCTO_DANADO", nombre: "Reconocimiento por producto dañado" },
  { id: "COMPENSACION", nombre: "Compensación comercial" },
  { id: "FIDELIZACION", nombre: "Beneficio de fidelización" },
  { id: "OTRO", nombre: "Otro acuerdo" },
] as const;

export function nombreDeMotivo(tipo: (typeof MOTIVOS_SALDO_FAVOR)[number]["id"]): string {
  return MOTIVOS_SALDO_FAVOR.find(({ id }) => id === tipo)?.nombre ?? tipo;
}

export function esMotivoSaldoFavor(motivo: { motivo: string; motivoTipo: string }): boolean {
  return MOTIVOS_SALDO_FAVOR.some(({ id, nombre }) => id === motivo.motivoTipo && nombre === motivo.motivo);
}

/** Old movements may have motives that are not given any more; new and corrected ones may not. */
export function exigirMotivoSaldoFavor(motivo: { motivo: string; motivoTipo: string }): void {
  if (!esMotivoSaldoFavor(motivo)) throw new RuleFailure("Selecciona un motivo válido.", "invalid-argument");
}
