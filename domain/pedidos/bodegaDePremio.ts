import { BODEGA_PRINCIPAL } from "../inventario/registros";
import { claveSku } from "../productos/producto";
import type { LineaPedido } from "./pedido";

/**
 * A prize leaves the warehouse that its offer names. One that the order had already stays with that which it has left,
 * whatever the offer says by now.
 */
export function conBodega(linea: LineaPedido, anteriores: readonly LineaPedido[]): LineaPedido {
  const { premio_pasaporte, micro_exhibidor, blindaje_aplicado, oferta_aplicada_id: oferta } = linea;
  const premio = premio_pasaporte ?? micro_exhibidor ?? blindaje_aplicado;
  // The mark alone says little: it also stands on what is sold at a discount.
  if (!premio || linea.esBonificacion !== true) return linea;
  const tenia = anteriores.find(
    (una) =>
      una.esBonificacion === true &&
      una.oferta_aplicada_id === oferta &&
      claveSku(una.sku) === claveSku(linea.sku),
  );
  const bodegaId = tenia ? tenia.bodegaSalida : premio.bodegaId;
  return bodegaId && bodegaId !== BODEGA_PRINCIPAL ? { ...linea, bodegaSalida: bodegaId } : linea;
}
