import { randomUUID } from "node:crypto";
import { sinUltimaVisita } from "#domain/entregas/pedidoRuta";
import { type DesgloseCobro, desglosarCobro } from "#domain/entregas/recaudo";
import {
  cambiosDePedidoEntregado,
  movimientosDeEntrega,
  type RegistroGuardado,
} from "#domain/entregas/registroRecibido";
import { notaDePago } from "#domain/pedidos/pagoAcordado";
import type { Pedido } from "#domain/pedidos/pedido";
import { aMilisegundos, aTextoIso, diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";
import { soltarCupon } from "./cupones";
import { abrirFacturaCredito, cerrarFacturaEntregada } from "./pagoAlRecibir";
import {
  type Guardado,
  guardarPedido,
  liberarDinero,
  type PedidoGuardado,
  soltarSaldoFavor,
} from "./pedidos";
import { abonarSobrante, retirarSobrante } from "./sobrantes";
import { anotarDinero, devolverDinero } from "./tesoreria";

/**
 * Books what happened at the client's door, whoever says so: the record, the money, the client's debt, and the order
 * with its stock and points. `antes` is the order as it is stored. `momento` is when it happened, where that is known to be
 * another than the present; its money is booked now.
 */
export async function asentarEntrega(
  call: Call,
  antes: PedidoGuardado,
  pedido: PedidoGuardado,
  recibido: RegistroGuardado,
  { momento = call.now, ...comoSeGuarda }: Omit<Guardado, "origen"> & { momento?: number } = {},
): Promise<{ registroId: string; pedido: PedidoGuardado }> {
  const registroId = randomUUID();
  const { createdAt: _delServidor, ...enviado } = recibido;
  // The clock of a phone may be a day off, and of two visits the later one tells how the order stands.
  const registro = { ...enviado, fecha: aTextoIso(momento) };
  call.create("registros_entregas", registroId, registro);
  const conId = { ...registro, createdAt: null, id: registroId };
  anotarDinero(call, movimientosDeEntrega(conId, diaEnBogota(call.now)));
  const visitado = { ...pedido, ...cambiosDePedidoEntregado(pedido, conId) };
  const saldado = await saldarEntrega(call, visitado, conId);
  return {
    registroId,
    pedido: await guardarPedido(call, antes, saldado, { ...comoSeGuarda, origen: "ENTREGA" }),
  };
}

async function saldarEntrega(
  call: Call,
  pedido: PedidoGuardado,
  registro: RegistroGuardado,
): Promise<PedidoGuardado> {
  switch (registro.estadoFinal) {
    case "NO_ENTREGADO":
      return pedido;
    case "RECHAZADO":
      return liberarDinero(call, pedido);
    default: {
      const cobro = desglosarCobro(pedido, registro.items);
      const { total: importe, aFavor } = cobro;
      const fechaEntrega = diaEnBogota(aMilisegundos(registro.fecha));
      const pagado = await soltarLoQueSobra(call, pedido, cobro);
      return {
        ...pagado,
        ...notaDePago(pedido, pagado),
        ...(pedido.creditoUsar
          ? await abrirFacturaCredito(call, pedido, registro, { importe, fechaEntrega })
          : {}),
        ...(await abonarSobrante(call, pedido, aFavor)),
      };
    }
  }
}

/** What took nothing off what the client paid is his again. */
export async function soltarLoQueSobra(
  call: Call,
  pedido: PedidoGuardado,
  { recompensa, saldoFavor }: Pick<DesgloseCobro, "recompensa" | "saldoFavor">,
): Promise<PedidoGuardado> {
  return {
    ...pedido,
    ...(recompensa > 0 ? {} : await devolverCupon(call, pedido)),
    ...(saldoFavor > 0 ? {} : await soltarSaldoFavor(call, pedido)),
  };
}

/**
 * A reward that took nothing off is the client's to use again. The order keeps its terms: by them each line was rounded,
 * and what was collected must come out the same whenever it is worked out.
 */
async function devolverCupon(call: Call, pedido: PedidoGuardado): Promise<Partial<Pedido>> {
  if (!pedido.fidelizacionCupon) return {};
  const { fidelizacionRecompensa } = pedido;
  return { ...(await soltarCupon(call, pedido)), fidelizacionRecompensa, totalAntesSaldo: pedido.total };
}

/** Whoever has used his coupon on another order pays this one whole when it goes out again. */
function sinRecompensa({ descuentoFidelizacion, total }: PedidoGuardado): Partial<Pedido> {
  const nada = { fidelizacionRecompensa: null };
  return descuentoFidelizacion ? { ...nada, descuentoFidelizacion: 0, totalAntesSaldo: total } : nada;
}

/** Takes the result of a visit back: the money, the payments and the debt. The record of the visit stays as history. */
export async function deshacerEntrega(call: Call, pedido: PedidoGuardado): Promise<PedidoGuardado> {
  const { registroEntrega: registro, manifiestoId = "", facturaNum = "" } = pedido;
  const deCredito = await cerrarFacturaEntregada(call, pedido.id, registro?.id ?? "");
  if (registro && !deCredito) {
    const guardado = { ...registro, id: registro.id ?? "", manifiestoId, facturaNum };
    devolverDinero(call, movimientosDeEntrega(guardado, diaEnBogota(call.now)));
  }
  return {
    ...pedido,
    ...deCredito,
    ...(await retirarSobrante(call, pedido)),
    ...(pedido.fidelizacionCupon ? {} : sinRecompensa(pedido)),
    // What was sold for cash is paid when it comes again: only the visit had left a debt.
    ...(registro?.quedoDebiendo && { creditoUsar: false }),
    registroEntrega: undefined,
    entregaInfo: sinUltimaVisita(pedido),
  };
}
