import { aNumero } from "../numero";
import type { ContextoOferta } from "./contexto";
import type { PorLeer } from "./lectura";
import {
  aplicarDescuentoOferta,
  crearLineaBonificacion,
  type IndiceCatalogo,
  type LineaOferta,
  type Regalo,
} from "./lineaOferta";
import type { BeneficioComercial, EstrategiaComercial } from "./registros";

/** One strategy on the lines as they stand when it is its turn. */
export interface Turno {
  lineas: readonly LineaOferta[];
  estrategia: EstrategiaComercial;
  beneficio: PorLeer<BeneficioComercial>;
  contexto: ContextoOferta;
  indice: IndiceCatalogo;
  /** How many of its combo or kit are sold. */
  unidadesAgrupadas: number;
  /** What one of them costs, where that was agreed. */
  precioAgrupada?: number | undefined;
}

/** The lines with what the strategy grants; null when it grants nothing. */
export type Mecanica = (turno: Turno) => LineaOferta[] | null;

/** A discount for every line that counts; null when none does. */
export function descontarLineas(
  { lineas, estrategia }: Turno,
  cuenta: (linea: LineaOferta) => boolean,
  porcentaje: unknown,
  motivo: string,
): LineaOferta[] | null {
  if (!lineas.some(cuenta)) return null;
  const detalle = `${aNumero(porcentaje)}% ${motivo}`;
  return lineas.map((linea) =>
    cuenta(linea) ? aplicarDescuentoOferta(linea, estrategia, porcentaje, detalle) : linea,
  );
}

/** A bonus line for each product; null when the catalogue lacks one: no part of a benefit is given alone. */
export function regalar({ estrategia, indice }: Turno, regalos: readonly Regalo[]): LineaOferta[] | null {
  const lineas = regalos.flatMap((regalo) => {
    const producto = indice.get(regalo.sku);
    return producto ? [crearLineaBonificacion(estrategia, producto, regalo)] : [];
  });
  return lineas.length === regalos.length ? lineas : null;
}
