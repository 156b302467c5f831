const pesos = new Intl.NumberFormat("es-CO", {
  style: "currency",
  currency: "COP",
  minimumFractionDigits: 0,
  maximumFractionDigits: 2,
});
const numeros = new Intl.NumberFormat("es-CO");
const conDosDecimales = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 2 });

/** An amount in the sentences about goals: decimals only where there are some. */
export function textoPesos(valor: number): string {
  return pesos.format(valor);
}

export function textoNumero(valor: number): string {
  return numeros.format(valor);
}

export function textoPorcentaje(valor: number): string {
  return conDosDecimales.format(valor);
}
