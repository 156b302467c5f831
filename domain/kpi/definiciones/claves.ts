import { esRegistro } from "../../registro";
import { enMinusculas } from "../../texto";
import type { DefinicionKpi } from "./tarjeta";

/** All indicators of which a card shows something: they decide which records it needs. */
export function cardFieldKeys(definicion: DefinicionKpi): string[] {
  const { fieldKey, isChallenge, challengeFieldKey, subMetrics, subMetricas } = definicion;
  const claves = [
    fieldKey,
    isChallenge === true ? challengeFieldKey : "",
    ...[subMetrics, subMetricas].flatMap((lista) =>
      Array.isArray(lista) ? lista.filter(esRegistro).map((elemento) => elemento.fieldKey || elemento.k) : [],
    ),
  ];
  return claves.map(enMinusculas).filter((clave) => clave !== "");
}
