import { esEnteroEntre, esTextoLleno, hayRepetidos, leerLista } from "./lectura";
import type { ProductoCantidad } from "./registros";

/** What must hold of a value, and the sentence for the person when it doesn't. */
export type Control<Valor> = readonly [cumple: (valor: Valor) => boolean, mensaje: string];

/** The sentences of all checks that fail. */
export function mensajesDe<Valor>(valor: Valor, controles: readonly Control<Valor>[]): string[] {
  return controles.filter(([cumple]) => !cumple(valor)).map(([, mensaje]) => mensaje);
}

/** The sentence of the first check that fails: later ones make no sense without the earlier. */
export function primerMensaje<Valor>(valor: Valor, controles: readonly Control<Valor>[]): string[] {
  return mensajesDe(valor, controles).slice(0, 1);
}

interface LimitesLista {
  productos: number;
  unidades: number;
  /** When two ways of writing a SKU name the same product. */
  clave: (sku: string) => string;
}

/** Whether a value lists products with whole quantities, each of them once. */
export function esListaDeProductos(valor: unknown, { productos, unidades, clave }: LimitesLista): boolean {
  const entradas = leerLista<ProductoCantidad>(valor);
  const skus = entradas.map(({ sku }) => sku).filter(esTextoLleno);
  return (
    entradas.length >= 1 &&
    entradas.length <= productos &&
    skus.length === entradas.length &&
    entradas.every(({ cantidad }) => esEnteroEntre(cantidad, 1, unidades)) &&
    !hayRepetidos(skus.map(clave))
  );
}
