import { seOfreceEnFactura } from "#domain/comercial/motor";
import type { EstrategiaComercial } from "#domain/comercial/registros";
import type { Fields } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import type { Dia } from "#domain/tiempo";
import type { OfertaDePedido } from "./tarjeta/propiedades";

/** The company's offers as an order reads them. */
export function ofertasDePedido(registros: readonly (Fields & { id: string })[]): OfertaDePedido[] {
  return registros.map((registro) => comoRegistro<EstrategiaComercial>(registro.id, registro));
}

/** Those that somebody can choose today. */
export function ofertasDelDia(ofertas: readonly OfertaDePedido[], dia: Dia): OfertaDePedido[] {
  return ofertas.filter((oferta) => seOfreceEnFactura(oferta, dia));
}
