import { CLIENTE_DE_MOSTRADOR } from "../clientes/cliente";
import type { LineaPedido } from "../pedidos/pedido";
import type { Compra } from "./compras";
import type { ContextoOferta } from "./contexto";
import { idDeEstrategia } from "./lineaOferta";
import { sinAnular } from "./patronesCompra";
import type { EstrategiaComercial } from "./registros";

/** What an offer gives each client only once. */

/** A line by which a client has what such an offer gives. */
function llevaPremio({ blindaje_aplicado, premio_pasaporte, micro_exhibidor }: LineaPedido): boolean {
  return Boolean(blindaje_aplicado || premio_pasaporte || micro_exhibidor);
}

function seDaUnaVez({ beneficio }: EstrategiaComercial): boolean {
  const { blindaje, pasaporte, micro_exhibidor } = beneficio ?? {};
  return [blindaje, pasaporte, micro_exhibidor].some((ajustes) => ajustes?.frecuencia === "UNA_VEZ");
}

/**
 * Whether this client can be given it at all. Who buys without a name gets nothing that each client gets once: nobody could
 * tell whether he has had it.
 */
export function esParaEste(
  oferta: EstrategiaComercial,
  { cliente, esAcordada }: Pick<ContextoOferta, "cliente" | "esAcordada">,
): boolean {
  return esAcordada === true || cliente?.codigo !== CLIENTE_DE_MOSTRADOR || !seDaUnaVez(oferta);
}

/** The offers of which an order carries something that its client gets only once. */
export function ofertasDeUnaVez(
  { items = [] }: Pick<Compra, "items">,
  ofertas: readonly EstrategiaComercial[],
): EstrategiaComercial[] {
  const dadas = new Set(items.filter(llevaPremio).map((linea) => linea.oferta_aplicada_id));
  return ofertas.filter((oferta) => seDaUnaVez(oferta) && dadas.has(idDeEstrategia(oferta)));
}

/** The order with which a client got what this offer gives, or will get it. */
export function pedidoConPremio(
  oferta: EstrategiaComercial,
  historial: readonly Compra[],
): Compra | undefined {
  const id = idDeEstrategia(oferta);
  return sinAnular(historial).find(({ items = [] }) =>
    items.some((linea) => linea.oferta_aplicada_id === id && llevaPremio(linea)),
  );
}
