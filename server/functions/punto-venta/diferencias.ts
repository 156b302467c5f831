import { diferenciasDeArqueo } from "#domain/punto-venta/arqueo";
import type { ControlCaja } from "#domain/punto-venta/caja";
import { cuentaDeMedio } from "#domain/punto-venta/pago";
import type { CuadresCierre, MovimientoCaja } from "#domain/punto-venta/turno";
import type { MovimientoTesoreria } from "#domain/tesoreria/registros";
import { diaEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { anotarDinero } from "../../steps/tesoreria";
import type { Call } from "../function";
import type { CajaGuardada } from "./caja";
import { tieneCuentasDeAjuste } from "./cuentas";

type Traslado = Pick<MovimientoTesoreria, "cuentaDebe" | "cuentaHaber" | "importe">;

/** The entries of a register's movement in the treasury's journal, each from one account to another. */
export function anotarTraslados(
  call: Call,
  movimiento: MovimientoCaja,
  traslados: readonly Traslado[],
): void {
  anotarDinero(
    call,
    traslados
      .filter(({ importe }) => importe > 0)
      .map((traslado) => ({
        ...traslado,
        fecha: diaEnBogota(call.now),
        origen: "POS",
        manifiestoId: "",
        pedidoId: movimiento.pedidoId ?? "",
        documentoId: movimiento.id,
        cajaId: movimiento.cajaId,
        sesionId: movimiento.sesionId,
      })),
  );
}

/** What takes entries back: once written, they stay in the journal. */
export function alContrario(traslados: readonly Traslado[]): Traslado[] {
  return traslados.map(({ cuentaDebe, cuentaHaber, importe }) => ({
    cuentaDebe: cuentaHaber,
    cuentaHaber: cuentaDebe,
    importe,
  }));
}

type Diferencias = { diferencia?: number; cuadres?: CuadresCierre };

/** What is missing is an expense, what is left over an income, where the register enters them in the books. */
export async function exigirCuentasDeAjuste(
  call: Call,
  control: ControlCaja,
  arqueo: Diferencias,
): Promise<void> {
  if (!control.contabilizarDiferencias || diferenciasDeArqueo(arqueo).length === 0) return;
  if (await tieneCuentasDeAjuste(call, control)) return;
  throw new Refusal(
    "failed-precondition",
    "Las cuentas de faltantes y sobrantes de esta caja ya no están activas.",
  );
}

/** What is missing or left over of a means is booked against its account: without one the money would be nowhere. */
export function exigirCuentaDeLoVerificado(
  caja: CajaGuardada,
  control: ControlCaja,
  arqueo: Diferencias,
): void {
  if (!control.contabilizarDiferencias) return;
  const ajena = diferenciasDeArqueo(arqueo).find(({ medio }) => cuentaDeMedio(caja, medio) === "");
  if (!ajena) return;
  throw new Refusal(
    "failed-precondition",
    `Esta caja no tiene cuenta de ${ajena.medio.enTotal.toLowerCase()}. Revisa lo que verificaste.`,
  );
}

export function ajustesDeArqueo(caja: CajaGuardada, control: ControlCaja, arqueo: Diferencias) {
  if (!control.contabilizarDiferencias) return [];
  return diferenciasDeArqueo(arqueo).map(({ medio, diferencia }) => {
    const cuenta = cuentaDeMedio(caja, medio);
    return diferencia < 0
      ? { cuentaDebe: control.cuentaFaltante, cuentaHaber: cuenta, importe: -diferencia }
      : { cuentaDebe: cuenta, cuentaHaber: control.cuentaSobrante, importe: diferencia };
  });
}
