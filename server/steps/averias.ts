import { type MercanciaAveriada, mercanciaAveriada } from "#domain/entregas/averias";
import type { RegistroGuardado } from "#domain/entregas/registroRecibido";
import { contar } from "#domain/numero";
import type { Call } from "../functions/function";
import { notificar, personalCon, retirarAvisos } from "./notificar";
import type { PedidoGuardado } from "./pedidos";

/** Damaged goods are counted like all that comes back: who keeps the stock has to know which can't be sold. */
export async function avisarAverias(
  call: Call,
  registro: RegistroGuardado,
  { id, items = [] }: PedidoGuardado,
): Promise<void> {
  const averiadas = mercanciaAveriada(registro, items);
  if (averiadas.length === 0) return;
  const quienes = await personalCon(call, ["inventario:ajustar_stock"]);
  for (const averiada of averiadas) {
    notificar(call, quienes, {
      titulo: "Mercancía averiada",
      mensaje: mensajeDe(averiada, registro),
      tipo: "AVERIA",
      refId: averiada.sku,
      pedidoId: id,
    });
  }
}

function mensajeDe({ nombre, unidades }: MercanciaAveriada, registro: RegistroGuardado): string {
  const cuantas = contar(unidades, "unidad averiada", "unidades averiadas");
  return `${cuantas} de ${nombre}, de ${registro.clienteNombre}, factura ${registro.facturaNum}. Cuenta en las existencias: ajústalas si no se puede vender.`;
}

/** The delivery didn't happen, and the order is out whole again: nothing of it is in the stock that could be adjusted. */
export async function retirarAverias(
  call: Call,
  { id, items = [], registroEntrega: registro }: PedidoGuardado,
): Promise<void> {
  if (!registro) return;
  for (const { sku } of mercanciaAveriada(registro, items)) {
    await retirarAvisos(call, sku, ({ pedidoId }) => pedidoId === id);
  }
}
