import { nombreALaVista } from "#domain/clientes/cliente";
import { enCentavos } from "#domain/dinero";
import { vigilaExistencias } from "#domain/inventario/existencias";
import { enCifras } from "#domain/numero";
import type { LineaOferta, ResultadoOfertas } from "#domain/ofertas/motor";
import { esKit } from "#domain/pedidos/lineas";
import { precioEnLista } from "#domain/punto-venta/precioVenta";
import { unidadesPorSku } from "#domain/punto-venta/ventaConOfertas";
import { type Comprador, existenciasDe, minimoDe, type Surtido } from "../catalogo/surtido";

export const SIN_CLIENTE =
  "Configura el cliente de mostrador de esta caja o selecciona un cliente registrado.";

/** To whom the sale was priced can't be sold any more: the cashier has to say who buys in his place. */
export function clienteRetirado({ registrado }: Pick<Comprador, "registrado">): string {
  const quien = registrado ? nombreALaVista(registrado) : "El cliente elegido";
  return `${quien} ya no está activo como cliente. Elige quién compra: los productos de la venta se conservan.`;
}

/**
 * Why a sale can't be paid as it stands; null when it can. `pagando`: the customer has been told what it costs, and that
 * holds while he looks for his money.
 */
export function impedimentoParaCobrar(
  { lineas, ofertasRetiradas }: Pick<ResultadoOfertas, "lineas" | "ofertasRetiradas">,
  surtido: Surtido,
  comprador: Pick<Comprador, "registrado" | "mostrador" | "seRetiro" | "precios">,
  medios: readonly unknown[],
  { pagando = false } = {},
): string | null {
  if (comprador.seRetiro) return clienteRetirado(comprador);
  if (!comprador.registrado && !comprador.mostrador) {
    return SIN_CLIENTE;
  }
  if (ofertasRetiradas.length > 0) {
    return "Una oferta seleccionada no cumple sus condiciones o no es compatible. Ajusta la venta o desmárcala antes de cobrar.";
  }
  const sinPrecio = lineas.find(({ precio, esBonificacion }) => !esBonificacion && precio <= 0);
  if (sinPrecio) return `El producto ${sinPrecio.nombre} no tiene un precio válido en la lista seleccionada.`;
  for (const { sku, todas, vendidas } of unidadesPorSku(lineas)) {
    const producto = surtido.porSku.get(sku);
    const nombre = producto?.nombre ?? sku;
    if (!surtido.skusEnVenta.has(sku)) return `El producto ${nombre} ya no está disponible en esta caja.`;
    const minimo = minimoDe(sku, surtido);
    if (vendidas > 0 && vendidas < minimo) return `El mínimo del POS para ${nombre} es ${enCifras(minimo)}.`;
    if (vigilaExistencias(producto) && todas > existenciasDe(sku, surtido)) {
      return `No hay existencias suficientes para ${nombre}, incluyendo las ofertas.`;
    }
  }
  const cambiada = !pagando && lineas.find((linea) => cambioDePrecio(linea, surtido, comprador));
  // The server would refuse it, but only when the card has been charged.
  if (cambiada) {
    return `El precio de ${cambiada.nombre} cambió. Quítalo de la venta y agrégalo de nuevo.`;
  }
  return medios.length === 0 ? "Esta caja no tiene un medio de cobro habilitado para tu perfil." : null;
}

/** Whether the office has given a product another price since it was put into the sale. */
function cambioDePrecio(
  linea: LineaOferta,
  surtido: Surtido,
  { precios }: Pick<Comprador, "precios">,
): boolean {
  if (linea.esBonificacion || esKit(linea)) return false;
  const producto = surtido.porSku.get(linea.sku);
  return producto !== undefined && enCentavos(precioEnLista(producto, precios)) !== enCentavos(linea.precio);
}
