/** A stored value as a number. Old records hold numbers as texts; what is no finite number counts as `siFalta`. */
export function aNumero(valor: unknown, siFalta = 0): number {
  if (typeof valor === "string" && valor.trim() === "") return siFalta;
  if (typeof valor !== "number" && typeof valor !== "string") return siFalta;
  const numero = Number(valor);
  return Number.isFinite(numero) ? numero : siFalta;
}

export function clampNumber(valor: number, minimo: number, maximo: number): number {
  return Math.min(maximo, Math.max(minimo, valor));
}

export function sumaDe(valores: readonly number[]): number {
  return valores.reduce((suma, valor) => suma + valor, 0);
}

/** Zero where there is nothing. */
export function promedioDe(valores: readonly number[]): number {
  return valores.length === 0 ? 0 : sumaDe(valores) / valores.length;
}

/** Stock and units carry six decimals: goods are also sold by weight. */
export function redondearUnidades(valor: number): number {
  return Math.round((valor + Number.EPSILON) * 1e6) / 1e6;
}

/** More units than any warehouse holds: beyond this a quantity is a mistake. */
const UNIDADES_MAXIMAS = 1_000_000_000;

export function esCantidad(valor: unknown): valor is number {
  return typeof valor === "number" && Math.abs(valor) <= UNIDADES_MAXIMAS;
}

/** How finely goods are counted when some of them come back: what was sold by weight in grams, all else whole. */
export function decimalesDe(unidades: number): number {
  return Number.isInteger(unidades) ? 0 : 3;
}

/** A part of what was sold, as far as that can be counted: half a can is none. */
export function parteContada(parte: number, vendidas: number): number {
  const enUna = 10 ** decimalesDe(vendidas);
  return Math.trunc(redondearUnidades(parte * enUna)) / enUna;
}

/** "1 pedido", "12 pedidos". */
export function contar(cuantos: number, uno: string, varios = `${uno}s`): string {
  return `${enCifras(cuantos)} ${cuantos === 1 ? uno : varios}`;
}

const formatos = new Map<number, Intl.NumberFormat>();

/** A number for the reader, with no more decimals than it has: "12.500,5". */
export function enCifras(valor: number, decimales = 3): string {
  let formato = formatos.get(decimales);
  if (!formato) {
    formato = new Intl.NumberFormat("es-CO", { maximumFractionDigits: decimales });
    formatos.set(decimales, formato);
  }
  return formato.format(valor);
}
