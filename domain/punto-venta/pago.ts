import { enCentavos, sumarPesos } from "../dinero";
import { RuleFailure } from "../ruleFailure";
import { type Caja, normalizarConfiguracionCaja } from "./caja";
import type { PagoEnviado } from "./funciones";
import { MEDIOS_PAGO_POS, type MedioPagoPos, type PagoPos } from "./turno";

/** The account of a register that each means of payment goes to; empty where it has none. */
export function cuentaDeMedio(
  caja: Pick<Caja, "cuentaEfectivo" | "cuentaTransferencia" | "cuentaTarjeta">,
  medio: MedioPagoPos,
): string {
  switch (medio) {
    case "efectivo":
      return caja.cuentaEfectivo;
    case "transferencia":
      return caja.cuentaTransferencia;
    case "tarjeta":
      return caja.cuentaTarjeta;
  }
}

/** The means by which a register takes money from a cashier. `puede` tells his permissions. */
export function mediosHabilitados(caja: Caja, puede: (permiso: string) => boolean): MedioPagoPos[] {
  const { pagos } = normalizarConfiguracionCaja(caja);
  return MEDIOS_PAGO_POS.filter(
    (medio) => pagos[medio] && cuentaDeMedio(caja, medio) !== "" && puede(`pos:${medio}`),
  );
}

/** Refuses a payment that doesn't cover the sale exactly or that the register may not take. */
export function revisarPago(
  pago: PagoEnviado,
  total: number,
  { caja, puede }: { caja: Caja; puede: (permiso: string) => boolean },
): PagoPos {
  const { efectivo, transferencia, tarjeta, entregado } = pago;
  const cambio = sumarPesos([entregado, -efectivo]);
  const repartido = sumarPesos([efectivo, transferencia, tarjeta]);
  const cuadra = enCentavos(repartido) === enCentavos(total);
  if (!cuadra || cambio < 0 || (efectivo === 0 && entregado !== 0)) {
    throw new RuleFailure("Revisa el pago y el cambio.");
  }
  const usados = MEDIOS_PAGO_POS.filter((medio) => pago[medio] > 0);
  const habilitados = mediosHabilitados(caja, puede);
  if (!usados.every((medio) => habilitados.includes(medio))) {
    throw new RuleFailure("Selecciona un medio de cobro habilitado.");
  }
  if (usados.length > 1 && !normalizarConfiguracionCaja(caja).pagos.mixto) {
    throw new RuleFailure("Esta caja no permite combinar medios de pago.");
  }
  const referencia = pago.referencia.trim();
  if (transferencia + tarjeta > 0 && (referencia.length < 3 || referencia.length > 120)) {
    throw new RuleFailure("Verifica el pago y escribe su referencia antes de confirmar.");
  }
  return {
    montoEfectivo: efectivo,
    montoTransferencia: transferencia,
    montoTarjeta: tarjeta,
    efectivoEntregado: entregado,
    cambio,
    referencia: transferencia + tarjeta > 0 ? referencia : "",
  };
}

/** How much of a sale was paid by each means. */
export function importesDePago(pago: PagoPos): Record<MedioPagoPos, number> {
  return {
    efectivo: pago.montoEfectivo,
    transferencia: pago.montoTransferencia,
    tarjeta: pago.montoTarjeta,
  };
}

const NOMBRES_MEDIO: Record<MedioPagoPos, string> = {
  efectivo: "Efectivo",
  transferencia: "Transferencia",
  tarjeta: "Datáfono",
};

export function nombreDePago(pago: PagoPos): string {
  const importes = importesDePago(pago);
  const [unico, otro] = MEDIOS_PAGO_POS.filter((medio) => importes[medio] > 0);
  return unico && !otro ? NOMBRES_MEDIO[unico] : "Mixto";
}
