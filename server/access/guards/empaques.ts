import { recordsIn, type Value } from "#domain/documents";
import { packagingIncrementPercent } from "#domain/pedidos/precios";
import { aTexto } from "#domain/texto";

/** Refuses a packaging whose price nobody could work out: orders would be refused for it, one after another. */
export function checkEmpaques(items: Value): Value {
  for (const empaque of recordsIn(items)) {
    const { nombre, incrementoPrecioPorcentaje: incremento } = empaque;
    packagingIncrementPercent(nombre, [
      { nombre: aTexto(nombre), incrementoPrecioPorcentaje: aTexto(incremento) },
    ]);
  }
  return items;
}
