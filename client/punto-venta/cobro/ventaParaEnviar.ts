import type { VentaEnviada } from "#domain/punto-venta/funciones";
import type { Comprador } from "../catalogo/surtido";
import type { VentaValorada } from "../catalogo/VentaContext";

/** What is sold and to whom, as the server is told. */
export function ventaParaEnviar(
  { lineas }: Pick<VentaValorada, "lineas">,
  { registrado }: Pick<Comprador, "registrado">,
  listaPrecioId: string,
): Omit<VentaEnviada, "cajaId" | "pago"> {
  return {
    ...(registrado ? { clienteId: registrado.codigo ?? registrado.id } : { listaPrecioId }),
    items: lineas.map((linea) => ({ ...linea, qty: linea.unidades })),
  };
}
