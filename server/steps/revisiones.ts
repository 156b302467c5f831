import { tieneDevolucion, unidadesDevueltas } from "#domain/fidelizacion/devoluciones";
import { devolverDescontados } from "#domain/fidelizacion/puntosPedido";
import type { CuentaFidelizacion, MovimientoFidelizacion } from "#domain/fidelizacion/registros";
import { revisionesAbiertas } from "#domain/fidelizacion/revisiones";
import { haVuelto } from "#domain/pedidos/devoluciones";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";
import { anotarMovimiento, leerPrograma } from "./cuentasFidelizacion";

type PedidoGuardado = Pedido & { id: string };

/**
 * Where goods come back and nobody knows which purchase they were, a person has to look at the points of the client, who
 * can't spend any until then. Once nothing of it is here any more, there is nothing to look at. `antes`: the order as it was
 * stored.
 */
export async function seguirRevision(
  call: Call,
  antes: PedidoGuardado | null,
  pedido: PedidoGuardado,
): Promise<void> {
  const pedia = antes && pideRevision(antes) ? antes.clienteId : undefined;
  const pide = pideRevision(pedido) ? pedido.clienteId : undefined;
  if (pide && pedia === pide) return;
  // Older returns were asked about before their goods had come.
  if (antes && tieneDevolucion(antes)) await cerrarRevisiones(call, antes);
  if (pide) await abrirRevisiones(call, pedido);
}

function pideRevision(pedido: Pedido): boolean {
  return !pedido.pedidoOrigenId && haVuelto(pedido) && unidadesDevueltas([pedido]).length > 0;
}

async function abrirRevisiones(
  call: Call,
  { id, clienteId, facturaNum = "" }: PedidoGuardado,
): Promise<void> {
  for (const cuenta of await cuentasDe(call, clienteId)) {
    // Levels may begin anew every year: the points of the last one can still be spent.
    if (cuenta.puntosCalificacion === 0 && cuenta.lotes.length === 0) continue;
    call.update("fidelizacion_cuentas", cuenta.id, { requiereRevision: true });
    const detalle = `Devolución en la factura ${facturaNum}`;
    anotarMovimiento(call, cuenta, {
      tipo: "REVISION_DEVOLUCION",
      puntos: 0,
      detalle,
      pedidoId: id,
      facturaNum,
    });
  }
}

/** Also gives back what somebody has taken from the client for that return. */
async function cerrarRevisiones(
  call: Call,
  { id, clienteId, facturaNum = "" }: PedidoGuardado,
): Promise<void> {
  for (const cuenta of await cuentasDe(call, clienteId)) {
    const movimientos = await revisionesDeCuenta(call, cuenta);
    const abiertas = revisionesAbiertas(movimientos);
    const otras = abiertas.filter(({ pedidoId }) => pedidoId !== id);
    const puntos = movimientos.reduce((suma, uno) => (uno.pedidoId === id ? suma - uno.puntos : suma), 0);
    if (otras.length === abiertas.length && puntos === 0) continue;
    const programa = await leerPrograma(call, cuenta.programaId);
    call.update("fidelizacion_cuentas", cuenta.id, {
      ...(programa && puntos > 0 && devolverDescontados(programa, cuenta, puntos, diaEnBogota(call.now))),
      requiereRevision: otras.length > 0,
    });
    const detalle = "La devolución ya no cuenta";
    anotarMovimiento(call, cuenta, { tipo: "REVISION_RESUELTA", puntos, detalle, pedidoId: id, facturaNum });
  }
}

async function cuentasDe(call: Call, clienteId = ""): Promise<CuentaFidelizacion[]> {
  const filters = [{ field: "clienteId", operator: "==", value: clienteId } as const];
  const cuentas = await call.query({ collection: "fidelizacion_cuentas", filters });
  return cuentas.map(({ id, data }) => comoRegistro<CuentaFidelizacion>(id, data));
}

/** What was asked and answered about the returns of an account, newest first. */
export async function revisionesDeCuenta(
  call: Call,
  { clienteId, programaId }: Pick<CuentaFidelizacion, "clienteId" | "programaId">,
): Promise<MovimientoFidelizacion[]> {
  const guardados = await call.query({
    collection: "fidelizacion_movimientos",
    filters: [
      { field: "clienteId", operator: "==", value: clienteId },
      { field: "programaId", operator: "==", value: programaId },
      { field: "tipo", operator: "in", value: ["REVISION_DEVOLUCION", "REVISION_RESUELTA"] },
    ],
    orderBy: { field: "createdAt", direction: "desc" },
  });
  return guardados.map(({ id, data }) => comoRegistro<MovimientoFidelizacion>(id, data));
}
