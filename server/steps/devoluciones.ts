import { tieneDevolucion } from "#domain/fidelizacion/devoluciones";
import type { CuentaFidelizacion } from "#domain/fidelizacion/registros";
import { liberaDinero } from "#domain/pedidos/cambios";
import { STOCK_BACK_STATES } from "#domain/pedidos/estados";
import { comoPedido, type Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { plegarEstado } from "#domain/texto";
import type { Call } from "../functions/function";
import { anotarMovimiento } from "./cuentasFidelizacion";

/** The documents that brought goods of an order back, those that count. */
export async function devolucionesDe(call: Call, pedidoId: string): Promise<Pedido[]> {
  const documentos = await call.query({
    collection: "pedidos",
    filters: [{ field: "pedidoOrigenId", operator: "==", value: pedidoId }],
  });
  return documentos.map(({ id, data }) => comoPedido(id, data)).filter(haVuelto);
}

/** Goods are back once the document that returns them is invoiced, as long as it isn't void. */
function haVuelto({ estado }: Pedido): boolean {
  return !liberaDinero(estado) && !STOCK_BACK_STATES.includes(plegarEstado(estado));
}

/**
 * What a returned purchase had earned. Where nobody knows which purchase it was, a person has to look at the points of
 * the client, who can't spend any until then.
 */
export async function pedirRevision(call: Call, pedido: Pedido & { id: string }): Promise<void> {
  if (!tieneDevolucion(pedido) || pedido.pedidoOrigenId || !haVuelto(pedido)) return;
  const filters = [{ field: "clienteId", operator: "==", value: pedido.clienteId ?? "" } as const];
  const cuentas = await call.query({ collection: "fidelizacion_cuentas", filters });
  for (const { id, data } of cuentas) {
    const cuenta = comoRegistro<CuentaFidelizacion>(id, data);
    if (cuenta.puntosCalificacion <= 0 || (await tieneRevision(call, cuenta, pedido.id))) continue;
    call.update("fidelizacion_cuentas", id, { requiereRevision: true });
    const detalle = `Devolución en la factura ${pedido.facturaNum ?? ""}`;
    anotarMovimiento(call, cuenta, { tipo: "REVISION_DEVOLUCION", puntos: 0, detalle, pedidoId: pedido.id });
  }
}

async function tieneRevision(call: Call, cuenta: CuentaFidelizacion, pedidoId: string): Promise<boolean> {
  const filters = [{ field: "pedidoId", operator: "==", value: pedidoId } as const];
  const movimientos = await call.query({ collection: "fidelizacion_movimientos", filters });
  return movimientos.some(
    ({ data }) => data.tipo === "REVISION_DEVOLUCION" && data.programaId === cuenta.programaId,
  );
}
