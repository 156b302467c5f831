import { enCentavos } from "../dinero";
import { CUENTAS_DE_RECAUDO, medioDe } from "../tesoreria/medios";
import { CUENTA_CLIENTES, type MovimientoTesoreria } from "../tesoreria/registros";
import type { AbonoCartera } from "./registros";

type Recibido = Pick<AbonoCartera, "metodo" | "importe">;

/**
 * What a payment, its correction or its void moves in the treasury: for each account the difference between what it
 * held of the payment and what it holds now. Null: there was none, or there is none any more.
 */
export function dineroQueCambia(
  antes: Recibido | null,
  despues: Recibido | null,
  datos: Pick<MovimientoTesoreria, "origen" | "fecha" | "pedidoId" | "documentoId">,
): MovimientoTesoreria[] {
  return CUENTAS_DE_RECAUDO.flatMap((cuenta) => {
    const diferencia = centavosEn(cuenta, despues) - centavosEn(cuenta, antes);
    if (diferencia === 0) return [];
    const entra = diferencia > 0;
    return {
      ...datos,
      cuentaDebe: entra ? cuenta : CUENTA_CLIENTES,
      cuentaHaber: entra ? CUENTA_CLIENTES : cuenta,
      importe: Math.abs(diferencia) / 100,
      manifiestoId: "",
      cajaId: "",
      sesionId: "",
    };
  });
}

function centavosEn(cuenta: string, recibido: Recibido | null): number {
  return recibido && medioDe(recibido.metodo).cuenta === cuenta ? enCentavos(recibido.importe) : 0;
}
