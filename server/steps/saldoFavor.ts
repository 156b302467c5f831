import { randomUUID } from "node:crypto";
import type { MovimientoSaldoFavor } from "#domain/cartera/registros";
import { saldoFavorAAplicar } from "#domain/cartera/saldoFavor";
import { sumarPesos } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { aTextoIso } from "#domain/tiempo";
import type { Call } from "../functions/function";

/**
 * The credit balance that an order uses: what was promised to the client, taken from his balance. An order that is
 * saved again gives back what it had first.
 */
export async function aplicarSaldoFavor(
  call: Call,
  antes: Pedido | null,
  pedido: Pedido & { id: string },
): Promise<number> {
  const clienteId = pedido.clienteId ?? "";
  const mismoCliente = antes?.clienteId === clienteId;
  const yaAplicado = mismoCliente ? aNumero(antes.saldoFavorAplicado) : 0;
  const disponible = await saldoDisponible(call, clienteId);
  const aplicado = saldoFavorAAplicar(pedido, { disponible, yaAplicado });
  if (mismoCliente && aplicado === yaAplicado) return aplicado;
  if (antes) await devolverSaldoFavor(call, antes, pedido.id);
  if (aplicado === 0) return 0;
  call.create("saldos_favor_movimientos", randomUUID(), {
    clienteId,
    tipo: "APLICACION",
    anticipo: aplicado,
    delta: -aplicado,
    motivo: `Aplicado a la factura ${pedido.facturaNum ?? ""}`,
    motivoTipo: "",
    explicacion: "",
    documentoOrigen: pedido.facturaNum ?? "",
    pedidoId: pedido.id,
    anulado: false,
    version: 0,
    createdBy: call.actor.userId,
    createdByName: call.actor.nombre,
  } satisfies MovimientoSaldoFavor);
  await cambiarSaldoFavor(call, clienteId, -aplicado);
  return aplicado;
}

/** Gives the client back all that an order took from his balance. */
export async function devolverSaldoFavor(call: Call, pedido: Pedido, pedidoId: string): Promise<void> {
  if (aNumero(pedido.saldoFavorAplicado) <= 0) return;
  const movimientos = await call.query({
    collection: "saldos_favor_movimientos",
    filters: [{ field: "pedidoId", operator: "==", value: pedidoId }],
  });
  for (const { id, data } of movimientos) {
    const { tipo, anulado, clienteId, delta, version } = comoRegistro<MovimientoSaldoFavor>(id, data);
    if (tipo !== "APLICACION" || anulado) continue;
    call.update("saldos_favor_movimientos", id, { anulado: true, version: version + 1 });
    await cambiarSaldoFavor(call, clienteId, -delta);
  }
}

/** Changes a client's balance, and tells the screens that show it. */
export async function cambiarSaldoFavor(call: Call, clienteId: string, cambio: number): Promise<void> {
  const saldoFavorDisponible = sumarPesos([await saldoDisponible(call, clienteId), cambio]);
  call.update("clientes", clienteId, { saldoFavorDisponible, saldoFavorUpdatedAt: aTextoIso(call.moment) });
}

async function saldoDisponible(call: Call, clienteId: string): Promise<number> {
  return aNumero((await call.get("clientes", clienteId))?.saldoFavorDisponible);
}
