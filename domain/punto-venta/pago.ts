import { enCentavos, sumarPesos } from "../dinero";
import { aNumero } from "../numero";
import { RuleFailure } from "../ruleFailure";
import { type Caja, type CuentasDeCaja, normalizarConfiguracionCaja } from "./caja";
import type { PagoEnviado } from "./funciones";
import {
  MEDIOS_DE_PAGO,
  MEDIOS_POR_BANCO,
  type MedioDePago,
  type MedioPagoPos,
  type MedioPorBanco,
  porMedio,
} from "./medios";
import type { PagoPos } from "./turno";

/** The account of a register that a means of payment goes to; empty where it has none. */
export function cuentaDeMedio(caja: Partial<CuentasDeCaja>, { cuenta }: MedioDePago): string {
  return caja[cuenta] || "";
}

/** The means by which a register takes money from a cashier. `puede` tells his permissions. */
export function mediosHabilitados(caja: Caja, puede: (permiso: string) => boolean): MedioDePago[] {
  const { pagos } = normalizarConfiguracionCaja(caja);
  return MEDIOS_DE_PAGO.filter(
    (fila) => pagos[fila.medio] && cuentaDeMedio(caja, fila) !== "" && puede(fila.permiso),
  );
}

/** Refuses a payment that doesn't cover the sale exactly or that the register may not take. */
export function revisarPago(
  pago: PagoEnviado,
  total: number,
  { caja, puede }: { caja: Caja; puede: (permiso: string) => boolean },
): PagoPos {
  const { efectivo, entregado } = pago;
  const cambio = sumarPesos([entregado, -efectivo]);
  const repartido = sumarPesos(MEDIOS_DE_PAGO.map(({ medio }) => pago[medio]));
  const cuadra = enCentavos(repartido) === enCentavos(total);
  if (!cuadra || cambio < 0 || (efectivo === 0 && entregado !== 0)) {
    throw new RuleFailure("Revisa el pago y el cambio.");
  }
  const usados = MEDIOS_DE_PAGO.filter(({ medio }) => pago[medio] > 0);
  const habilitados = mediosHabilitados(caja, puede);
  if (!usados.every((fila) => habilitados.includes(fila))) {
    throw new RuleFailure("Selecciona un medio de cobro habilitado.");
  }
  if (usados.length > 1 && !normalizarConfiguracionCaja(caja).pagos.mixto) {
    throw new RuleFailure("Esta caja no permite combinar medios de pago.");
  }
  const referencia = pago.referencia.trim();
  const llegaAlBanco = pagaPorBanco(pago);
  if (llegaAlBanco && (referencia.length < 3 || referencia.length > 120)) {
    throw new RuleFailure("Verifica el pago y escribe su referencia antes de confirmar.");
  }
  return {
    ...porMedio(MEDIOS_DE_PAGO, "monto", ({ medio }) => pago[medio]),
    efectivoEntregado: entregado,
    cambio,
    referencia: llegaAlBanco ? referencia : "",
  };
}

/** Some of it is no cash, and has to be seen to arrive. */
export function pagaPorBanco(pago: Record<MedioPorBanco, number>): boolean {
  return MEDIOS_POR_BANCO.some(({ medio }) => pago[medio] > 0);
}

/** How much of a sale was paid by each means. A sale is older than some means may be. */
export function importesDePago(pago: PagoPos): Record<MedioPagoPos, number> {
  return porMedio(MEDIOS_DE_PAGO, "medio", ({ monto }) => aNumero(pago[monto]));
}

export function nombreDePago(pago: PagoPos): string {
  const importes = importesDePago(pago);
  const [unico, otro] = MEDIOS_DE_PAGO.filter(({ medio }) => importes[medio] > 0);
  return unico && !otro ? unico.nombre : "Mixto";
}
