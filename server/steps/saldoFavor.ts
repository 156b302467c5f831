import { randomUUID } from "node:crypto";
import { nombreDeMotivo } from "#domain/cartera/motivosSaldoFavor";
import type { MovimientoSaldoFavor } from "#domain/cartera/registros";
import { saldoFavorAAplicar } from "#domain/cartera/saldoFavor";
import { enCentavos, sumarPesos } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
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
  for (const { id, tipo, clienteId, delta, version } of await movimientosDePedido(call, pedidoId)) {
    if (tipo !== "APLICACION") continue;
    call.update("saldos_favor_movimientos", id, { anulado: true, version: version + 1 });
    await cambiarSaldoFavor(call, clienteId, -delta);
  }
}

/** Gives a client to his credit what a return has left over. It changes through that return only. */
export async function sumarSaldoFavor(
  call: Call,
  { id: pedidoId, clienteId = "", facturaNum = "" }: Pedido & { id: string },
  importe: number,
): Promise<void> {
  call.create("saldos_favor_movimientos", randomUUID(), {
    clienteId,
    tipo: "ANTICIPO",
    anticipo: importe,
    delta: importe,
    motivo: nombreDeMotivo("COMPENSACION"),
    motivoTipo: "COMPENSACION",
    explicacion: `Devolución en la factura ${facturaNum}`,
    documentoOrigen: facturaNum,
    pedidoId,
    anulado: false,
    version: 0,
    createdBy: call.actor.userId,
    createdByName: call.actor.nombre,
  } satisfies MovimientoSaldoFavor);
  await cambiarSaldoFavor(call, clienteId, importe);
}

/** Takes back what a return had left to its client's credit, as long as he still has it. */
export async function quitarSaldoDeDevolucion(call: Call, pedidoId: string): Promise<void> {
  for (const { id, tipo, clienteId, delta, version } of await movimientosDePedido(call, pedidoId)) {
    if (tipo !== "ANTICIPO") continue;
    if (enCentavos(await saldoDisponible(call, clienteId)) < enCentavos(delta)) {
      throw new RuleFailure("El cliente ya usó el saldo a favor que le dejó esta devolución.");
    }
    call.update("saldos_favor_movimientos", id, { anulado: true, version: version + 1 });
    await cambiarSaldoFavor(call, clienteId, -delta);
  }
}

/** Those in force that an order has made. */
async function movimientosDePedido(
  call: Call,
  pedidoId: string,
): Promise<(MovimientoSaldoFavor & { id: string })[]> {
  const movimientos = await call.query({
    collection: "saldos_favor_movimientos",
    filters: [{ field: "pedidoId", operator: "==", value: pedidoId }],
  });
  return movimientos
    .map(({ id, data }) => comoRegistro<MovimientoSaldoFavor>(id, data))
    .filter(({ anulado }) => !anulado);
}

/** Changes a client's balance, and tells the screens that show it. */
export async function cambiarSaldoFavor(call: Call, clienteId: string, cambio: number): Promise<void> {
  const saldoFavorDisponible = sumarPesos([await saldoDisponible(call, clienteId), cambio]);
  call.update("clientes", clienteId, { saldoFavorDisponible, saldoFavorUpdatedAt: aTextoIso(call.moment) });
}

async function saldoDisponible(call: Call, clienteId: string): Promise<number> {
  return aNumero((await call.get("clientes", clienteId))?.saldoFavorDisponible);
}
