import { plegarCodigo } from "../texto";
import type { ValorTiempo } from "../tiempo";

/** An expense. Collection `gastos_generales`. */
export type GastoGeneral = {
  /** Begins with the day. */
  fecha?: string;
  concepto?: string;
  monto?: number;
  cuentaContable?: string;
  codigoCuentaContable?: string;
  nombreCuentaContable?: string;
  categoriaGastoOriginal?: string;
  wallet?: string;
  beneficiario?: string;
  beneficiarioContactoId?: string;
  observacion?: string;
  manifiestoId?: string;
  creadoPorNombre?: string;
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

/** Whether an expense of a manifest is the pay of its delivery person. */
export function esPagoEntregador(gasto: GastoGeneral): boolean {
  return (
    plegarCodigo(gasto.cuentaContable) === "PAGO ENTREGADOR" ||
    plegarCodigo(gasto.concepto).includes("PAGO ENTREGA")
  );
}
