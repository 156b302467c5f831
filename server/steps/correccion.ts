import { asentarDiferencias } from "#domain/cartera/dineroRecibido";
import { sumarPesos } from "#domain/dinero";
import { CUENTAS_RECAUDO_INACTIVAS, cuentasRecibenRecaudo } from "#domain/entregas/recaudo";
import {
  type Correccion,
  corregirEntrega,
  type EntregaCorregida,
  loQueSeAsienta,
  YA_PAGO,
} from "#domain/pedidos/correccion";
import { devueltoAOtroValor, volvioTodo } from "#domain/pedidos/devoluciones";
import { RuleFailure } from "#domain/ruleFailure";
import { porMedio } from "#domain/tesoreria/medios";
import { aMilisegundos, diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";
import { anotarEnBitacora } from "./cambioDeEstado";
import {
  type CopiaDeCredito,
  cambiarImporte,
  copiaDeCredito,
  leerFacturaCredito,
  reservarCredito,
} from "./credito";
import { devolucionesDe, documentosDeOrigen } from "./devoluciones";
import { anotarDescuento } from "./entregaParcial";
import { soltarLoQueSobra } from "./entregas";
import { avisarEfectivoCorregido } from "./manifiestos";
import { abrirFacturaCredito, corregirPagoAlRecibir } from "./pagoAlRecibir";
import { anotarDevolucion, guardarPedido, type PedidoGuardado } from "./pedidos";
import { abonarSobrante, retirarSobrante } from "./sobrantes";
import { anotarDinero, cuentasDeRecaudo } from "./tesoreria";

type Corregida = EntregaCorregida<PedidoGuardado>;

/** Books what a delivered order costs, left and brought in, by its differences to what is booked already. */
export async function asentarCorreccion(
  call: Call,
  antes: PedidoGuardado,
  correccion: Correccion,
): Promise<PedidoGuardado> {
  const corregida = corregirEntrega(antes, correccion);
  if (corregida.conOtroPrecio.size > 0) call.actor.require(["pedidos:editar_precios"]);
  await exigirMismoValorDevuelto(call, antes, corregida);
  await moverDinero(call, antes, corregida);

  const pagado = await soltarLoQueSobra(call, corregida.pedido, corregida.despues);
  await anotarDescuento(call, pagado);
  const debido = { ...pagado, ...(await corregirDeuda(call, antes, pagado, corregida, correccion.motivo)) };
  const conSobrante = { ...debido, ...(await corregirSobrante(call, debido, corregida)) };
  const num_ediciones = (antes.num_ediciones ?? 0) + 1;
  const guardado = await guardarPedido(call, antes, { ...conSobrante, num_ediciones });
  // What came back before may by now be all that the client had kept.
  const habiaVuelto = volvioTodo(antes, await devolucionesDe(call, antes.id));
  await anotarDevolucion(call, antes.id, { puedeNegarse: habiaVuelto });

  await avisarEfectivoCorregido(call, antes, guardado);
  const detalle = [correccion.motivo, ...loQueSeAsienta(antes, corregida)].join(" | ");
  anotarEnBitacora(call, antes, { comentario: `Entrega corregida: ${detalle}` });
  return guardado;
}

/** What came back was paid for as the order was: if it was for less, the client would get that money again. */
async function exigirMismoValorDevuelto(
  call: Call,
  antes: PedidoGuardado,
  { pedido }: Corregida,
): Promise<void> {
  const documentos = await documentosDeOrigen(call, antes.id);
  if (antes.creditoUsar !== true && documentos.some(({ sobranteAbonado }) => sobranteAbonado?.deuda)) {
    throw new RuleFailure(
      "Una devolución ya cubrió lo que faltaba por pagar de este pedido. " +
        "Anúlala, corrige el pedido y regístrala otra vez.",
    );
  }
  const devuelto = devueltoAOtroValor(antes, pedido, documentos);
  if (!devuelto) return;
  throw new RuleFailure(
    `El cliente ya devolvió ${devuelto.nombre || devuelto.sku} al precio anterior. ` +
      "Anula esa devolución, corrige el pedido y regístrala otra vez.",
  );
}

/** Under the record of the visit: what an open route has collected follows, and a closed one keeps its figures. */
async function moverDinero(
  call: Call,
  { id: pedidoId, registroEntrega: registro }: PedidoGuardado,
  { dinero }: Corregida,
): Promise<void> {
  const entra = porMedio("clave", ({ cuenta }) => dinero.find((una) => una.cuenta === cuenta)?.importe ?? 0);
  if (!cuentasRecibenRecaudo(await cuentasDeRecaudo(call), entra)) {
    throw new RuleFailure(CUENTAS_RECAUDO_INACTIVAS);
  }
  const fecha = diaEnBogota(call.now);
  const asiento = { origen: "ENTREGA", fecha, pedidoId, documentoId: registro?.id ?? "" } as const;
  anotarDinero(call, asentarDiferencias(dinero, asiento));
}

async function corregirDeuda(
  call: Call,
  antes: PedidoGuardado,
  pagado: PedidoGuardado,
  { pedido, antes: { total: debido }, despues: { total: importe }, debe, dinero, banco }: Corregida,
  motivo: string,
): Promise<CopiaDeCredito> {
  const otroPago = dinero.length > 0 || banco !== undefined;
  if (debe === undefined && !(antes.creditoUsar && otroPago)) return {};
  if (antes.creditoUsar !== true) {
    // The goods are with him: what he owes he owes, whatever his limit is, and since they came.
    await reservarCredito(call, pagado, { antes, sinLimite: true });
    const fechaEntrega = diaEnBogota(aMilisegundos(pedido.registroEntrega.fecha));
    return abrirFacturaCredito(call, pagado, pedido.registroEntrega, { importe, fechaEntrega });
  }
  const factura = await leerFacturaCredito(call, antes.id);
  if (!factura) return {};
  const cambio = sumarPesos([importe, -debido]);
  // Never paid for a moment, while something is owed: that would end what people were given to do about it.
  const mayor = cambio > 0 ? await cambiarImporte(call, factura, cambio) : factura;
  const pagada = otroPago ? await corregirPagoAlRecibir(call, mayor, pedido.registroEntrega, motivo) : mayor;
  const nueva = cambio < 0 ? await cambiarImporte(call, pagada, cambio) : pagada;
  if (nueva.saldoPendiente < factura.reportadoPendiente) throw new RuleFailure(YA_PAGO);
  return copiaDeCredito(nueva);
}

/** What the client brought back makes up for more or less of the order than it did. */
async function corregirSobrante(call: Call, pedido: PedidoGuardado, { antes, despues }: Corregida) {
  if (antes.aFavor === despues.aFavor) return {};
  const retirado = await retirarSobrante(call, pedido);
  return { ...retirado, ...(await abonarSobrante(call, pedido, despues.aFavor)) };
}
