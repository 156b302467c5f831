import { aNumero } from "../numero";
import { RuleFailure } from "../ruleFailure";
import { aTexto, compararTextos } from "../texto";

/** A range of invoice numbers: the next invoice is `prefijo` followed by `siguienteNum`. */
export type Numeracion = {
  id?: string;
  prefijo?: string;
  siguienteNum?: number;
  activa?: boolean;
};

/** The numbering of new orders: the first one in use. */
export function numeracionActiva(numeraciones: readonly Numeracion[]): Numeracion {
  const activa = numeraciones.find((numeracion) => numeracion.activa === true);
  if (!activa) throw new RuleFailure("No hay una numeración de facturación activa.");
  return activa;
}

/** The number behind a prefix; 0 when the invoice has another prefix. */
export function numeroConPrefijo(facturaNum: string, prefijo: string): number {
  const resto = facturaNum.slice(prefijo.length);
  return facturaNum.startsWith(prefijo) && /^\d{1,15}$/.test(resto) ? Number(resto) : 0;
}

/** Orders by their numbers: a prefix after the other, 9 before 10. Tills may number theirs under "POS1" and "POS2". */
export function enOrdenDeFactura<Uno extends { facturaNum?: unknown }>(
  pedidos: readonly Uno[],
  numeraciones: readonly Numeracion[],
): Uno[] {
  const prefijos = numeraciones
    .map(({ prefijo }) => aTexto(prefijo))
    .sort((uno, otro) => otro.length - uno.length);
  return pedidos
    .map((pedido) => {
      const facturaNum = aTexto(pedido.facturaNum);
      const prefijo =
        prefijos.find((uno) => numeroConPrefijo(facturaNum, uno) > 0) ?? facturaNum.replace(/\d+$/, "");
      return { pedido, prefijo, numero: numeroConPrefijo(facturaNum, prefijo) };
    })
    .sort((uno, otro) => compararTextos(uno.prefijo, otro.prefijo) || uno.numero - otro.numero)
    .map(({ pedido }) => pedido);
}

/**
 * The next invoice number, and the list with the number after it. `mayorUsado` is the highest number that any invoice
 * has under this prefix: a list saved from an old screen must not give a number twice.
 */
export function tomarNumero(
  numeraciones: readonly Numeracion[],
  numeracion: Numeracion,
  mayorUsado: number,
): { facturaNum: string; numeraciones: Numeracion[] } {
  const numero = siguienteNumero(numeracion, mayorUsado);
  return {
    facturaNum: `${numeracion.prefijo ?? ""}${numero}`,
    numeraciones: numeraciones.map((candidata) =>
      candidata === numeracion ? { ...candidata, siguienteNum: numero + 1 } : candidata,
    ),
  };
}

/** The number that a numbering gives next, whatever was saved: never one that is used already. */
export function siguienteNumero(numeracion: Numeracion, mayorUsado: number): number {
  return Math.max(1, Math.floor(aNumero(numeracion.siguienteNum)), mayorUsado + 1);
}

/**
 * What whoever changes a numbering is asked first; empty when nothing is. A number that an invoice bears can't be taken
 * back, so one zero too many would stay.
 */
export function preguntaDeNumeracion(nueva: Numeracion, antes: Numeracion | null): string {
  const { prefijo = "" } = nueva;
  if (antes?.activa === true && nueva.activa !== true) {
    return `Las facturas que iban a llevar el prefijo ${prefijo} toman otra numeración en uso.`;
  }
  const siguiente = aNumero(nueva.siguienteNum);
  if (siguiente <= Math.max(1, aNumero(antes?.siguienteNum))) return "";
  return `La próxima factura será ${prefijo}${siguiente}. Después de usar ese número no se puede volver a uno menor.`;
}

/** What whoever has saved a numbering is told where another number stands than he typed; empty when his does. */
export function avisoDeNumeracion(enviada: Numeracion, guardada: Numeracion): string {
  const siguiente = aNumero(guardada.siguienteNum);
  if (siguiente <= aNumero(enviada.siguienteNum)) return "";
  const factura = `${guardada.prefijo ?? ""}${siguiente}`;
  return `La próxima factura será ${factura}: los números anteriores ya se usaron.`;
}
