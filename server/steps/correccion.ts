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
import { vueltasDe } from "#domain/pedidos/devoluciones";
import { claseDeLinea } from "#domain/pedidos/lineas";
import { claveSku } from "#domain/productos/producto";
import { RuleFailure } from "#domain/ruleFailure";
import { porMedio } from "#domain/tesoreria/medios";
import { aMilisegundos, diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";
import { anotarEnBitacora } from "./cambioDeEstado";
import {
  abrirFacturaCredito,
  type CopiaDeCredito,
  cambiarImporte,
  copiaDeCredito,
  leerFacturaCredito,
  reservarCredito,
} from "./credito";
import { documentosDeOrigen } from "./devoluciones";
import { anotarDescuento } from "./entregaParcial";
import { soltarLoQueSobra } from "./entregas";
import { avisarEfectivoCorregido } from "./manifiestos";
import { guardarPedido, type PedidoGuardado } from "./pedidos";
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
  await exigirSinDevolver(call, antes, corregida);
  await moverDinero(call, antes, corregida);

  const pagado = await soltarLoQueSobra(call, corregida.pedido, corregida.despues);
  await anotarDescuento(call, pagado);
  const debido = { ...pagado, ...(await corregirDeuda(call, antes, pagado, corregida)) };
  const conSobrante = { ...debido, ...(await corregirSobrante(call, debido, corregida)) };
  const num_ediciones = (antes.num_ediciones ?? 0) + 1;
  const guardado = await guardarPedido(call, antes, { ...conSobrante, num_ediciones });

  await avisarEfectivoCorregido(call, antes, guardado);
  const detalle = [correccion.motivo, ...loQueSeAsienta(antes, corregida)].join(" | ");
  anotarEnBitacora(call, antes, { comentario: `Entrega corregida: ${detalle}` });
  return guardado;
}

/** What came back was paid at the price that it had: a lower one would give the client that money again. */
async function exigirSinDevolver(call: Call, { id }: PedidoGuardado, corregida: Corregida): Promise<void> {
  if (corregida.conOtroPrecio.size === 0) return;
  const vueltas = (await documentosDeOrigen(call, id)).flatMap(vueltasDe);
  const devuelto = vueltas.find(
    ({ linea }) => claseDeLinea(linea) === "devolucion" && corregida.conOtroPrecio.has(claveSku(linea.sku)),
  );
  if (!devuelto) return;
  const { nombre, sku } = devuelto.linea;
  throw new RuleFailure(
    `El cliente ya devolvió ${nombre || sku} al precio anterior. Anula esa devolución, corrige el precio y regístrala otra vez.`,
  );
}

/** Under the record of the visit: what an open route has collected follows, and a closed one keeps its figures. */
async function moverDinero(
  call: Call,
  { id: pedidoId, registroEntrega: registro }: PedidoGuardado,
  { dinero, pedido }: Corregida,
): Promise<void> {
  const entra = porMedio("clave", ({ monto }) =>
    Math.max(0, pedido.registroEntrega.recaudo[monto] - (registro?.recaudo[monto] ?? 0)),
  );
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
  { pedido, antes: { total: debido }, despues: { total: importe }, debe }: Corregida,
): Promise<CopiaDeCredito> {
  if (debe === undefined) return {};
  if (antes.creditoUsar !== true) {
    // The goods are with him: what he owes he owes, whatever his limit is, and since they came.
    await reservarCredito(call, pagado, { antes, sinLimite: true });
    const fechaEntrega = diaEnBogota(aMilisegundos(pedido.registroEntrega.fecha));
    return abrirFacturaCredito(call, pagado, pedido.registroEntrega, { importe, fechaEntrega });
  }
  const factura = await leerFacturaCredito(call, antes.id);
  if (!factura) return {};
  const nueva = await cambiarImporte(call, factura, sumarPesos([importe, -debido]));
  if (nueva.saldoPendiente < factura.reportadoPendiente) throw new RuleFailure(YA_PAGO);
  return copiaDeCredito(nueva);
}

/** What the client brought back makes up for more or less of the order than it did. */
async function corregirSobrante(call: Call, pedido: PedidoGuardado, { antes, despues }: Corregida) {
  if (antes.aFavor === despues.aFavor) return {};
  const retirado = await retirarSobrante(call, pedido);
  return { ...retirado, ...(await abonarSobrante(call, pedido, despues.aFavor)) };
}
