import { enCentavos } from "../dinero";
import { CUENTAS_DE_RECAUDO, medioDe } from "../tesoreria/medios";
import { CUENTA_CLIENTES, type MovimientoTesoreria } from "../tesoreria/registros";
import type { AbonoCartera } from "./registros";

type Recibido = Pick<AbonoCartera, "metodo" | "importe">;

type Asiento = Pick<MovimientoTesoreria, "origen" | "fecha" | "pedidoId" | "documentoId">;

/**
 * What a payment, its correction or its void moves in the treasury: for each account the difference between what it
 * held of the payment and what it holds now. Null: there was none, or there is none any more.
 */
export function dineroQueCambia(
  antes: Recibido | null,
  despues: Recibido | null,
  datos: Asiento,
): MovimientoTesoreria[] {
  return asentarDiferencias(diferenciasPorCuenta(antes ? [antes] : [], despues ? [despues] : []), datos);
}

export interface DiferenciaEnCuenta {
  cuenta: string;
  /** Above 0 the account receives. */
  importe: number;
}

/** How much more or less each account holds of what was received, once that is known better. */
export function diferenciasPorCuenta(
  antes: readonly Recibido[],
  despues: readonly Recibido[],
): DiferenciaEnCuenta[] {
  return CUENTAS_DE_RECAUDO.map((cuenta) => ({
    cuenta,
    importe: (centavosEn(cuenta, despues) - centavosEn(cuenta, antes)) / 100,
  })).filter(({ importe }) => importe !== 0);
}

export function asentarDiferencias(
  diferencias: readonly DiferenciaEnCuenta[],
  datos: Asiento,
): MovimientoTesoreria[] {
  return diferencias.map(({ cuenta, importe }) => ({
    ...datos,
    cuentaDebe: importe > 0 ? cuenta : CUENTA_CLIENTES,
    cuentaHaber: importe > 0 ? CUENTA_CLIENTES : cuenta,
    importe: Math.abs(importe),
    manifiestoId: "",
    cajaId: "",
    sesionId: "",
  }));
}

function centavosEn(cuenta: string, recibidos: readonly Recibido[]): number {
  const suyos = recibidos.filter(({ metodo }) => medioDe(metodo).cuenta === cuenta);
  return suyos.reduce((suma, { importe }) => suma + enCentavos(importe), 0);
}
