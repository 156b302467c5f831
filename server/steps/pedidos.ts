import { cupoDisponible } from "#domain/cartera/configuracionCredito";
import type { Cliente } from "#domain/clientes/cliente";
import { getNetOrderTotal, sumarPesos } from "#domain/dinero";
import { sameValue } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { liberaDinero, vendeAlgo } from "#domain/pedidos/cambios";
import { haLlegado, haVuelto, volvioTodo } from "#domain/pedidos/devoluciones";
import {
  anotarInventario,
  entregaMas,
  inventarioFueraDePedido,
  inventarioYaFuera,
  movimientoDeInventario,
} from "#domain/pedidos/inventarioFuera";
import { conPagoAcordado, notaDePago } from "#domain/pedidos/pagoAcordado";
import { comoPedido, type Pedido } from "#domain/pedidos/pedido";
import { claveSku } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import type { Need } from "../documents/transaction";
import type { Call } from "../functions/function";
import { contarCompras } from "./comprasDeCliente";
import { leerFacturaCredito, liberarCredito, reservarCredito } from "./credito";
import { ponerCupon, retomarCupon, soltarCupon } from "./cupones";
import { devolucionesDe, exigirQueQuepaLoDevuelto } from "./devoluciones";
import { moverInventario } from "./inventario";
import { recalcularPago } from "./manifiestos";
import { seguirPorRevisar } from "./porRevisar";
import { anotarPuntos } from "./puntos";
import { seguirRevision } from "./revisiones";
import { aplicarSaldoFavor, devolverSaldoFavor } from "./saldoFavor";
import { seguirVentaDeCaja } from "./ventasDeCaja";

/**
 * What every change of an order has in common, whichever function makes it. Each part moves only the difference to
 * what the order notes already, so that it comes out the same by any road.
 */

export type PedidoGuardado = Pedido & { id: string };

/** An order that may be changed from an office: what a counter sold goes back to the counter. */
export async function leerPedido(call: Call, pedidoId: string): Promise<PedidoGuardado | null> {
  const guardado = pedidoId ? await call.get("pedidos", pedidoId) : null;
  if (guardado?.puntoVenta) {
    throw new RuleFailure("Las ventas del punto de venta se devuelven desde la caja.");
  }
  const pedido = guardado && comoPedido(pedidoId, guardado);
  if (pedido) await call.readAhead(lecturasDePedido(pedido));
  return pedido;
}

/** Many orders as `leerPedido` reads one, in one go; those that are gone are left out. */
export async function leerPedidos(call: Call, ids: readonly string[]): Promise<PedidoGuardado[]> {
  const guardados = await call.getMany("pedidos", ids);
  await call.readAhead([...guardados].flatMap(([id, data]) => lecturasDePedido(comoPedido(id, data))));
  const pedidos: PedidoGuardado[] = [];
  for (const id of ids) {
    const pedido = await leerPedido(call, id);
    if (pedido) pedidos.push(pedido);
  }
  return pedidos;
}

/** What is read when a stored order changes: for many orders at once it is read in one go. */
function lecturasDePedido({ id, items = [], ...pedido }: PedidoGuardado): Need[] {
  return [
    { collection: "clientes", ids: [pedido.clienteId] },
    { collection: "productos", ids: items.map(({ sku }) => claveSku(sku)) },
    { collection: "manifiestos_entrega", ids: [pedido.manifiestoId] },
    { collection: "cartera_facturas", ids: [pedido.creditoUsar ? id : ""] },
  ];
}

/** Lets an order hold what its client pays with: a reward, then his credit balance, then credit for the rest. */
export async function retenerDinero(
  call: Call,
  antes: PedidoGuardado | null,
  solicitado: PedidoGuardado,
): Promise<PedidoGuardado> {
  const conCupon = { ...solicitado, ...(await ponerCupon(call, antes, solicitado)) };
  const descuento = aNumero(conCupon.descuentoFidelizacion);
  const totalAntesSaldo = Math.max(0, sumarPesos([aNumero(conCupon.total), -descuento]));
  const sinSaldo = { ...conCupon, totalAntesSaldo };
  const neto = { ...sinSaldo, saldoFavorAplicado: await aplicarSaldoFavor(call, antes, sinSaldo) };
  return { ...neto, ...(await reservarCredito(call, neto, { antes })) };
}

/**
 * Takes again what the client had agreed to pay with. Where he has spent it meanwhile, the order is refused: it would
 * cost him more than he was told.
 */
export async function retomarPago(call: Call, pedido: PedidoGuardado): Promise<PedidoGuardado> {
  if (!pedido.pagoAcordado) return pedido;
  const acordado = conPagoAcordado(pedido);
  const saldoFavorMaximo = aNumero(acordado.saldoFavorAplicado);
  const conSaldo = { ...acordado, saldoFavorUsar: saldoFavorMaximo > 0, saldoFavorMaximo };
  try {
    await retomarCupon(call, conSaldo);
    await aplicarSaldoFavor(call, pedido, conSaldo);
    return conSaldo;
  } catch (fallo) {
    if (!(fallo instanceof RuleFailure)) throw fallo;
    throw new RuleFailure(
      "El cliente ya no tiene la recompensa o el saldo a favor con que pagaba este pedido. " +
        "Si está de acuerdo, marca que lo paga todo en dinero y cambia el estado otra vez.",
    );
  }
}

/** Gives back all that an order held which is void now. */
export async function liberarDinero(call: Call, pedido: PedidoGuardado): Promise<PedidoGuardado> {
  const cupon = await soltarCupon(call, pedido);
  const libre = {
    ...pedido,
    ...cupon,
    ...(cupon.fidelizacionCupon === "" ? { totalAntesSaldo: aNumero(pedido.total) } : {}),
    ...(await soltarSaldoFavor(call, pedido)),
    ...(await liberarCredito(call, pedido.id)),
  };
  return { ...libre, ...notaDePago(pedido, libre) };
}

/** Gives the credit balance back that an order had used. */
export async function soltarSaldoFavor(call: Call, pedido: PedidoGuardado): Promise<Partial<Pedido>> {
  if (aNumero(pedido.saldoFavorAplicado) <= 0) return {};
  await devolverSaldoFavor(call, pedido, pedido.id);
  return { saldoFavorAplicado: 0, saldoFavorUsar: false, saldoFavorMaximo: 0 };
}

export interface Guardado {
  /** "ENTREGA": what happened at the client's door. "POS": at a till. */
  origen?: "PEDIDO" | "ENTREGA" | "POS";
  /** False where the goods have moved already, whatever the stock says: nobody can refuse that. */
  exigirExistencias?: boolean;
  /** The client has had the goods since an earlier visit: nobody asks whether they are in stock. */
  yaLoTiene?: boolean;
}

/**
 * Stores an order as it is now, and moves what follows from it: stock, loyalty points, the client's sales figures and
 * the pay of the route that it is or was on. `antes` is the order as it was stored; null for a new one.
 */
export async function guardarPedido(
  call: Call,
  antes: PedidoGuardado | null,
  pedido: PedidoGuardado,
  { origen = "PEDIDO", exigirExistencias = true, yaLoTiene = false }: Guardado = {},
): Promise<PedidoGuardado> {
  if (antes && exigirExistencias) await exigirQueQuepaLoDevuelto(call, antes, pedido);
  const fuera = inventarioFueraDePedido(pedido);
  const movimientos = movimientoDeInventario(antes ? inventarioYaFuera(antes) : {}, fuera);
  await moverInventario(call, movimientos, {
    origen,
    documentoId: pedido.id,
    ...(exigirExistencias && { exigirExistencias: entregaMas(antes, pedido, { yaLoTiene }) }),
  });
  const { actor } = call;
  const guardado: PedidoGuardado = {
    ...pedido,
    ...anotarInventario(pedido, fuera),
    conVenta: vendeAlgo(pedido),
    fidelizacionPuntos: await puntosDePedido(call, antes, pedido),
    updatedBy: actor.nombre,
    updatedById: actor.userId,
    updatedByRole: actor.roleId,
  };
  const { id, ...campos } = guardado;
  if (antes) call.set("pedidos", id, campos);
  else call.create("pedidos", id, campos);
  await contarCompras(call, antes, pedido);
  await seguirRevision(call, antes, pedido);
  await seguirPorRevisar(call, antes, pedido);
  const devueltos = new Set([antes?.pedidoOrigenId, pedido.pedidoOrigenId]);
  // Only what had come back can stay with the client after all, and need a reward that he has spent since.
  const puedeNegarse = exigirExistencias && antes !== null && haVuelto(antes);
  for (const devuelto of devueltos) await anotarDevolucion(call, devuelto, { puedeNegarse });
  // A delivery changes nothing of its route until that is closed.
  if (origen === "PEDIDO" || antes?.manifiestoId !== pedido.manifiestoId) {
    const rutas = new Set([antes?.manifiestoId, pedido.manifiestoId]);
    for (const ruta of rutas) await recalcularPago(call, ruta);
  }
  return guardado;
}

async function puntosDePedido(
  call: Call,
  antes: PedidoGuardado | null,
  enviado: PedidoGuardado,
): Promise<Pedido["fidelizacionPuntos"]> {
  // A return stored a moment ago in this transaction may have noted points on the order that it came from.
  const guardado = antes && comoPedido(antes.id, (await call.get("pedidos", antes.id)) ?? {});
  const anotados = { fidelizacionPuntos: guardado?.fidelizacionPuntos };
  const pedido = { ...enviado, ...anotados };
  const recaudado = await recaudadoDePedido(call, pedido);
  if (!antes || antes.clienteId === pedido.clienteId) return anotarPuntos(call, pedido, recaudado);
  // The points belong to whoever buys: for the client before, the order is void.
  await anotarPuntos(call, { ...antes, ...anotados, estado: "ANULADO" }, 0);
  const deOtro = anotados.fidelizacionPuntos;
  return anotarPuntos(call, { ...pedido, fidelizacionPuntos: undefined }, recaudado, deOtro);
}

/** Goods that come back take along what they had earned: points, and what a till had reached with them. */
export async function anotarDevolucion(
  call: Call,
  pedidoOrigenId: string | undefined,
  { puedeNegarse }: { puedeNegarse: boolean },
): Promise<void> {
  const guardado = pedidoOrigenId && (await call.get("pedidos", pedidoOrigenId));
  if (!guardado) return;
  const origen = comoPedido(pedidoOrigenId, guardado);
  const devoluciones = await devolucionesDe(call, pedidoOrigenId);
  const fidelizacionPuntos = await anotarPuntos(call, origen, await recaudadoDePedido(call, origen));
  const puntoVenta = await seguirVentaDeCaja(call, origen, devoluciones);
  const cambios = {
    ...(fidelizacionPuntos &&
      !sameValue(fidelizacionPuntos, origen.fidelizacionPuntos) && { fidelizacionPuntos }),
    ...(puntoVenta && { puntoVenta }),
    ...(await seguirCupon(call, origen, { volvioTodo: volvioTodo(origen, devoluciones), puedeNegarse })),
  };
  if (Object.keys(cambios).length > 0) call.update("pedidos", pedidoOrigenId, cambios);
}

/**
 * Who has given all of an order back may use its reward again, as who refuses it at the door; should he keep something
 * after all, the order takes it again. Its terms stay on the order: what the goods are worth rests on them.
 */
async function seguirCupon(
  call: Call,
  origen: PedidoGuardado,
  { volvioTodo, puedeNegarse }: { volvioTodo: boolean; puedeNegarse: boolean },
): Promise<Partial<Pedido>> {
  if (!origen.fidelizacionCupon || !haLlegado(origen)) return {};
  if (volvioTodo) {
    await soltarCupon(call, origen);
    return {};
  }
  try {
    await retomarCupon(call, origen);
    return {};
  } catch (fallo) {
    if (!(fallo instanceof RuleFailure)) throw fallo;
    // At his door nobody can refuse what he keeps: the reward stays where it is by now.
    if (!puedeNegarse) return { fidelizacionCupon: "" };
    throw new RuleFailure(
      "El cliente ya usó la recompensa que recuperó con esta devolución. Quítala primero del pedido que la lleva, " +
        "o véndele de nuevo la mercancía en otro pedido.",
    );
  }
}

/** The money that came in for an order so far: at the till, by its credit invoice, or at the door. */
async function recaudadoDePedido(call: Call, pedido: PedidoGuardado): Promise<number> {
  if (pedido.puntoVenta) return liberaDinero(pedido.estado) ? 0 : getNetOrderTotal(pedido);
  if (pedido.creditoUsar === true) return (await leerFacturaCredito(call, pedido.id))?.abonado ?? 0;
  return aNumero(pedido.registroEntrega?.recaudo.monto);
}

/** What the order's client pays with, as the functions answer it; null where the order uses none of it. */
export async function dineroDePedido(call: Call, pedido: PedidoGuardado) {
  const clienteId = pedido.clienteId ?? "";
  const cliente = comoRegistro<Cliente>(clienteId, (await call.get("clientes", clienteId)) ?? {});
  const aplicado = aNumero(pedido.saldoFavorAplicado);
  const factura = pedido.creditoUsar ? await leerFacturaCredito(call, pedido.id) : null;
  return {
    saldoFavor: aplicado > 0 ? { aplicado, disponible: aNumero(cliente.saldoFavorDisponible) } : null,
    credito: factura && { reservado: factura.comprometido, disponible: cupoDisponible(cliente) },
    fidelizacion: pedido.fidelizacionCupon
      ? { codigo: pedido.fidelizacionCupon, descuento: aNumero(pedido.descuentoFidelizacion) }
      : null,
  };
}
