import { recordarRespuestas } from "../kpi/memoria";
import { type Pedido, vendedorDePedido } from "../pedidos/pedido";
import { plegarCodigo, primerTexto } from "../texto";
import { aMilisegundos, type Dia, diaDeTexto, diaUtc } from "../tiempo";

/** The day of a stored value. Timestamps count by UTC: incentives have always been settled so. */
function toIsoDayKey(valor: unknown): Dia {
  if (typeof valor === "string") return diaDeTexto(valor);
  if (typeof valor !== "object") return "";
  const milisegundos = aMilisegundos(valor);
  return milisegundos === 0 ? "" : diaUtc(milisegundos);
}

/** The day on which an order sells. */
export function saleDay({ fecha, fechaPedido, createdAt }: Pedido): Dia {
  return toIsoDayKey(fecha || fechaPedido || createdAt);
}

/** The order that this one brings something back of. */
export function originOf(pedido: Pedido, pedidosPorId: ReadonlyMap<string, Pedido>): Pedido | undefined {
  return pedidosPorId.get(primerTexto(pedido, ["pedidoOrigenId", "pedidoOriginalId", "facturaOriginalId"]));
}

/** The day on which what an order brings back counts: that of the order that it was sold with. */
export function incentiveOrderDay(pedido: Pedido, pedidosPorId: ReadonlyMap<string, Pedido>): Dia {
  const origen = originOf(pedido, pedidosPorId);
  const diaDeOrigen = toIsoDayKey(origen?.fecha || origen?.fechaPedido);
  return diaDeOrigen || saleDay(pedido);
}

const plegarVendedor = recordarRespuestas(plegarCodigo);

export function isOrderOfSellerIds(pedido: Pedido, vendedorIds: Iterable<string>): boolean {
  const vendedor = plegarVendedor(vendedorDePedido(pedido));
  if (vendedor === "") return false;
  for (const id of vendedorIds) if (plegarVendedor(id) === vendedor) return true;
  return false;
}
