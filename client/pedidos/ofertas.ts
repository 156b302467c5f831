import type { Fields } from "#domain/documents";
import { seOfreceEnFactura } from "#domain/ofertas/motor";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { ofertasEn } from "#domain/pedidos/composicion";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import type { Dia } from "#domain/tiempo";
import type { OfertaDePedido } from "./tarjeta/propiedades";

/** The company's offers as an order reads them. */
export function ofertasDePedido(registros: readonly (Fields & { id: string })[]): OfertaDePedido[] {
  return registros.map((registro) => comoRegistro<EstrategiaComercial>(registro.id, registro));
}

/** Those that somebody can choose on a day. */
export function ofertasDelDia(ofertas: readonly OfertaDePedido[], dia: Dia): OfertaDePedido[] {
  return ofertas.filter((oferta) => seOfreceEnFactura(oferta, dia));
}

/** With those that the order has, whatever day it is: they can be taken off. */
export function conLasPuestas(
  delDia: readonly OfertaDePedido[],
  ofertas: readonly OfertaDePedido[],
  lineas: readonly LineaPedido[],
): readonly OfertaDePedido[] {
  const faltan = ofertasEn(lineas).filter((id) => !delDia.some((oferta) => oferta.id === id));
  if (faltan.length === 0) return delDia;
  return [
    ...faltan.map((id) => ofertas.find((oferta) => oferta.id === id) ?? borrada(id, lineas)),
    ...delDia,
  ];
}

function borrada(id: string, lineas: readonly LineaPedido[]): OfertaDePedido {
  const { oferta_nombre: nombre = "" } = lineas.find((linea) => linea.oferta_aplicada_id === id) ?? {};
  return { id, nombre };
}
