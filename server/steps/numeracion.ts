import type { FilterOf } from "#domain/colecciones";
import { type Fields, recordsIn } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { type Numeracion, numeracionActiva, numeroConPrefijo, tomarNumero } from "#domain/pedidos/numeracion";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import type { Transaction } from "../documents/transaction";

const MAESTRO = { collection: "configuracion", id: "maestroNumeraciones" } as const;

/**
 * Gives an invoice its number, and answers the numberings as they stand then. `numeracionId` is taken as
 * long as it is in use, else the first one that is.
 */
export async function numerarFactura(
  tx: Transaction,
  numeracionId?: string,
): Promise<{ facturaNum: string; numeraciones: Numeracion[] }> {
  const maestro = await tx.get(MAESTRO.collection, MAESTRO.id);
  const numeraciones = recordsIn(maestro?.numeraciones).map((una) =>
    comoRegistro<Numeracion>(aTexto(una.id), una),
  );
  const propia =
    numeracionId && numeraciones.find(({ id, activa }) => id === numeracionId && activa === true);
  const numeracion = propia || numeracionActiva(numeraciones);
  const prefijo = numeracion.prefijo ?? "";
  // The list can be edited, and a numbering removed and entered anew: this is what the server itself remembers.
  const memoria = memoriaDe(prefijo);
  let tomado = tomarNumero(numeraciones, numeracion, (await siguienteRecordado(tx, memoria, prefijo)) - 1);
  // Number 11 after "FV" and number 1 after "FV1" are written alike.
  const ajenas = await continuaOtroPrefijo(tx, prefijo);
  while (ajenas && (await existeFactura(tx, tomado.facturaNum))) {
    tomado = tomarNumero(numeraciones, numeracion, numeroConPrefijo(tomado.facturaNum, prefijo));
  }
  tx.merge("secuencias", memoria, { siguiente: numeroConPrefijo(tomado.facturaNum, prefijo) + 1 });
  tx.merge(MAESTRO.collection, MAESTRO.id, { numeraciones: tomado.numeraciones });
  return tomado;
}

/**
 * The next number under a prefix as a person has set it: any that is above those given out. What he skips is no gap, so
 * the number that he chose is remembered.
 */
export async function ponerNumero(tx: Transaction, prefijo: string, elegido: number): Promise<number> {
  const memoria = memoriaDe(prefijo);
  const siguiente = await siguienteRecordado(tx, memoria, prefijo);
  if (elegido <= siguiente) return Math.max(1, siguiente);
  const elegidos = numerosElegidos(await tx.get("secuencias", memoria));
  if (!elegidos.includes(elegido)) tx.merge("secuencias", memoria, { elegidos: [...elegidos, elegido] });
  return elegido;
}

/** The numbers with which people had a numbering go on, skipping others. */
export function numerosElegidos(memoria: Fields | null | undefined): number[] {
  return Array.isArray(memoria?.elegidos) ? memoria.elegidos.map((numero) => aNumero(numero)) : [];
}

/** What the server remembers of a prefix, in `secuencias`. */
export function memoriaDe(prefijo: string): string {
  return `factura_${encodeURIComponent(prefijo)}`;
}

async function siguienteRecordado(tx: Transaction, memoria: string, prefijo: string): Promise<number> {
  const recordado = await tx.get("secuencias", memoria);
  if (recordado?.siguiente !== undefined) return aNumero(recordado.siguiente);
  // The first number that this server gives under the prefix: invoices may have come from elsewhere.
  const facturas = await tx.query({ collection: "pedidos", filters: numeradasCon(prefijo) });
  return facturas.reduce(
    (mayor, { data }) => Math.max(mayor, numeroConPrefijo(aTexto(data.facturaNum), prefijo) + 1),
    0,
  );
}

/** Whether numbers of another prefix can be written like those of this one. */
async function continuaOtroPrefijo(tx: Transaction, prefijo: string): Promise<boolean> {
  const propia = memoriaDe(prefijo);
  const memorias = await tx.query({ collection: "secuencias" });
  return memorias.some(
    ({ id }) => id !== propia && (soloDigitosMas(id, propia) || soloDigitosMas(propia, id)),
  );
}

function soloDigitosMas(larga: string, corta: string): boolean {
  return larga.startsWith(corta) && /^\d+$/.test(larga.slice(corta.length));
}

async function existeFactura(tx: Transaction, facturaNum: string): Promise<boolean> {
  const filters = [{ field: "facturaNum", operator: "==", value: facturaNum } as const];
  return (await tx.query({ collection: "pedidos", filters, limit: 1 })).length > 0;
}

/** The invoices that have a number with this prefix: after it comes a digit, and ":" follows "9". */
function numeradasCon(prefijo: string): FilterOf<"pedidos">[] {
  return [
    { field: "facturaNum", operator: ">=", value: `${prefijo}0` },
    { field: "facturaNum", operator: "<", value: `${prefijo}:` },
  ];
}

/** The next number of manifests or receipts. */
export async function tomarSecuencia(tx: Transaction, secuencia: "manifiesto" | "recibo"): Promise<number> {
  const guardada = await tx.get("secuencias", secuencia);
  const numero = Math.max(1, aNumero(guardada?.siguiente));
  tx.set("secuencias", secuencia, { siguiente: numero + 1 });
  return numero;
}
