/** A stored value as a number. Old records hold numbers as texts; what is no finite number counts as `siFalta`. */
export function aNumero(valor: unknown, siFalta = 0): number {
  if (typeof valor === "string" && valor.trim() === "") return siFalta;
  if (typeof valor !== "number" && typeof valor !== "string") return siFalta;
  const numero = Number(valor);
  return Number.isFinite(numero) ? numero : siFalta;
}

/** Stock and units carry six decimals: goods are also sold by weight. */
export function redondearUnidades(valor: number): number {
  return Math.round((valor + Number.EPSILON) * 1e6) / 1e6;
}
