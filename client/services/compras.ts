import { type FacturaCompra, type LineaCompra, mercanciaRecibida } from "#domain/compras/facturaCompra";
import type { OperacionCompra, ResultadoOperacionInventario } from "#domain/compras/funciones";
import { callServer } from "./callServer";
import { failureCode, leavesOutcomeOpen } from "./failures";
import {
  announceInventory,
  inventorySessionKey,
  isCurrentInventorySession,
  mergeWarehouses,
  OFFLINE,
  readWarehouseInventoryState,
  updateWarehouseInventoryState,
} from "./inventario/estadoBodegas";
import { mirror, mirrorRemoval } from "./mirror";
import { newClientRequestId } from "./newClientRequestId";
import { type RequestKeeper, sendKept } from "./pendingRequest";

/** What the screen saw of the invoice. */
export interface CompraEsperada {
  expectedFacturaExists?: boolean;
  expectedPreviousLineas?: LineaCompra[];
  expectedTotal?: number;
  expectedBodegaId?: string;
}

export type CompraGuardada = Required<
  Pick<ResultadoOperacionInventario, "inventoryChanged" | "lineasChanged" | "deltaBySku" | "advertencias">
> & { facturaId: string };

export async function guardarFacturaCompra(
  { createdAt: _creada, updatedAt: _cambiada, ...compra }: FacturaCompra & { id?: string },
  esperada: CompraEsperada = {},
): Promise<CompraGuardada> {
  const facturaId = (compra.id || `FC-${Date.now()}`).trim();
  const resultado = await runInventoryOperation({
    accion: "GUARDAR_COMPRA",
    requestId: newClientRequestId(),
    facturaId,
    factura: { ...compra, id: facturaId },
    ...esperada,
  });
  return {
    facturaId,
    inventoryChanged: resultado.inventoryChanged === true,
    lineasChanged: resultado.lineasChanged === true,
    deltaBySku: resultado.deltaBySku ?? {},
    advertencias: resultado.advertencias ?? [],
  };
}

export async function eliminarFacturaCompra(facturaId: string, esperada: CompraEsperada = {}): Promise<void> {
  await runInventoryOperation({
    accion: "ELIMINAR_COMPRA",
    requestId: newClientRequestId(),
    facturaId,
    ...esperada,
  });
}

const running = new Set<string>();

/**
 * Moves stock by a purchase, one operation at a time. One whose answer was lost stays in `pendiente` of the kept state,
 * also when the application is closed: run that very record again and the server tells what became of it.
 */
export async function runInventoryOperation(
  operacion: OperacionCompra,
): Promise<ResultadoOperacionInventario> {
  const sessionKey = inventorySessionKey();
  if (!navigator.onLine) throw new Error(OFFLINE);
  if (running.has(sessionKey)) throw new Error("Ya hay una operación de inventario en curso.");
  running.add(sessionKey);
  try {
    const advertencias = new Set<string>();
    const resultado = await sendKept({
      request: operacion,
      keeper: journalOf(sessionKey),
      busyText: "Confirma la operación pendiente de inventario antes de iniciar otra.",
      send: (solicitud) => callServer("operarComprasInventario", solicitud),
      // A right that was lost since says nothing about an operation that may have been done before.
      isFinal: (failure, wasKept) =>
        !leavesOutcomeOpen(failure) && !(wasKept && failureCode(failure) === "functions/permission-denied"),
      apply: async (respuesta) => {
        for (const texto of respuesta.advertencias ?? []) advertencias.add(texto);
        for (const texto of await applyResult(sessionKey, operacion, respuesta)) advertencias.add(texto);
      },
    });
    return { ...resultado, advertencias: [...advertencias] };
  } finally {
    running.delete(sessionKey);
    announceInventory(sessionKey);
  }
}

/**
 * Learns what became of the operation whose answer was lost, before another one starts. Null when there is none, or
 * when the server has refused it for good.
 */
export async function settlePendingOperation(): Promise<ResultadoOperacionInventario | null> {
  const pendiente = (await readWarehouseInventoryState())?.pendiente;
  if (!pendiente) return null;
  try {
    return await runInventoryOperation(pendiente);
  } catch (failure) {
    if ((await readWarehouseInventoryState())?.pendiente) throw failure;
    return null;
  }
}

function journalOf(sessionKey: string): RequestKeeper<OperacionCompra> {
  return {
    read: async () => (await readWarehouseInventoryState(sessionKey))?.pendiente ?? null,
    keep: (pendiente) => updateWarehouseInventoryState(sessionKey, (state) => ({ ...state, pendiente })),
    forget: ({ requestId }) =>
      updateWarehouseInventoryState(sessionKey, (state) =>
        state.pendiente?.requestId === requestId ? { ...state, pendiente: null } : state,
      ),
  };
}

/** Shows on this device what the operation has changed. Answers the warnings of what follows from it. */
async function applyResult(
  sessionKey: string,
  operacion: OperacionCompra,
  resultado: ResultadoOperacionInventario,
): Promise<string[]> {
  const { repetido, updatedAtMs: versionMillis, productos = [], factura, facturaEliminada } = resultado;
  exigirSesion(sessionKey, "el resultado");
  // A repeated answer is as old as the operation: the change feed has brought newer records since.
  if (!repetido) {
    for (const { id, data } of productos)
      await mirror("productos", id, data, { merge: false, versionMillis });
    if (factura) await mirror("facturas_compra", factura.id, factura, { merge: false, versionMillis });
    if (facturaEliminada) await mirrorRemoval("facturas_compra", facturaEliminada, versionMillis);
  }
  exigirSesion(sessionKey);
  const advertencias = await reconciliarCostos(operacion, resultado);
  exigirSesion(sessionKey);
  await updateWarehouseInventoryState(sessionKey, (state) => ({
    ...state,
    bodegas: mergeWarehouses(state.bodegas, resultado.bodegas ?? []),
  }));
  return advertencias;
}

function exigirSesion(sessionKey: string, falta = "la operación"): void {
  if (isCurrentInventorySession(sessionKey)) return;
  throw new Error(`La sesión cambió. Recupera ${falta} desde la sesión original.`);
}

const COSTO_PENDIENTE = ["ajuste de costo de la compra quedó pendiente", "comprobantes contabilizados"];
const YA_GUARDADA = "La factura de compra ya fue guardada";

/** Tells orders what their goods cost, where they were sold before this purchase said so. */
async function reconciliarCostos(
  { accion, facturaId }: OperacionCompra,
  { factura, inventoryChanged }: ResultadoOperacionInventario,
): Promise<string[]> {
  const deleted = accion === "ELIMINAR_COMPRA";
  const received = factura !== undefined && mercanciaRecibida(factura);
  // Its day counts as well as its lines. Goods that haven't come after all leave the stock, and tell no cost any more.
  if (!deleted && !received && !inventoryChanged) return [];
  try {
    await callServer("reconciliarAjustesCostoPedidoSeguro", {
      facturaCompraId: facturaId,
      ...(deleted && { soloRevertir: true }),
    });
    return [];
  } catch (failure) {
    const texto = failure instanceof Error ? failure.message : "";
    if (!COSTO_PENDIENTE.some((conocido) => texto.includes(conocido))) throw failure;
    if (texto.includes(YA_GUARDADA)) return [texto];
    return [`${YA_GUARDADA}. El ajuste de costo quedó pendiente porque ${texto.toLowerCase()}`];
  }
}
