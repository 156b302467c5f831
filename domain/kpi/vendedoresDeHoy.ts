import { formatCop } from "../dinero";
import { deMayor } from "./sumas";
import { textoConPorcentaje, textoDePuesto, textoDePunto, unirLineas } from "./textoDeResultado";

/** What a seller has sold today, and how much of its share of his goal that is. */
export interface VendedorDeHoy {
  id: string;
  nombre: string;
  total: number;
  cumplimiento: number;
}

const porTotal = deMayor<VendedorDeHoy>("total", "id");

/** The points of the chart. */
export function ventasDeHoyEscritas(vendedores: readonly VendedorDeHoy[]): string {
  const lineas = vendedores
    .toSorted(porTotal)
    .map(({ nombre, total, cumplimiento }) =>
      textoConPorcentaje(textoDePunto(nombre, Math.round(total)), cumplimiento),
    );
  return unirLineas(lineas, "Sin ventas");
}

export function rankingDeHoyEscrito(vendedores: readonly VendedorDeHoy[]): string {
  const lineas = vendedores
    .toSorted((a, b) => b.cumplimiento - a.cumplimiento || porTotal(a, b))
    .map(({ nombre, total, cumplimiento }, posicion) =>
      textoDePuesto(posicion + 1, nombre, formatCop(total), cumplimiento),
    );
  return unirLineas(lineas, "Sin vendedores configurados");
}
