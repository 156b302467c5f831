/*
 * Turns a priced sale into what the server is sent, and turns such a request back into the pieces
 * that a sale is put together from. The way back is not a plain copy: bonus lines and kits are
 * left out of the lines and return as chosen offers and units per combo.
 */
import { ofertaDeGrupo, ofertasDeLinea } from "#domain/ofertas/lineaOferta";
import { esKit } from "#domain/pedidos/lineas";
import type { VentaEnviada } from "#domain/punto-venta/funciones";
import type { Comprador } from "../catalogo/surtido";
import type { VentaValorada } from "../catalogo/VentaContext";
import type { VentaRecuperada } from "../catalogo/venta";

/** What is sold and to whom, as the server is told. */
export function ventaParaEnviar(
  { lineas }: Pick<VentaValorada, "lineas">,
  { registrado }: Pick<Comprador, "registrado">,
  listaPrecioId: string,
): Omit<VentaEnviada, "cajaId" | "pago"> {
  // Either a customer or a price list is sent, not both; a customer without a code goes by his id.
  return {
    ...(registrado ? { clienteId: registrado.codigo ?? registrado.id } : { listaPrecioId }),
    items: lineas.map((linea) => ({ ...linea, qty: linea.unidades })),
  };
}

/** The sale again as it was put together, from what was sent of it. */
export function ventaEnviada({ items, clienteId = "", listaPrecioId = "" }: VentaEnviada): VentaRecuperada {
  const combos = items.filter(esKit);
  // A line without the bonus flag counts as an ordinary one.
  const tocadas = items.filter((linea) => linea.esBonificacion !== true && !esKit(linea));
  return {
    clienteId,
    listaId: listaPrecioId,
    lineas: tocadas.map(({ sku, nombre = sku, unidades, precio, descuento_manual: descuento = 0 }) => ({
      sku,
      nombre,
      qty: unidades,
      precio,
      descuento,
    })),
    ofertas: [...new Set(items.flatMap(ofertasDeLinea))],
    unidadesDeCombo: Object.fromEntries(combos.map((linea) => [ofertaDeGrupo(linea), linea.unidades])),
  };
}
