import { Timestamp } from "#domain/documents";
import type { ServerFunctions } from "#domain/funciones";
import type { Correccion } from "#domain/pedidos/correccion";
import type { DineroDePedido, ExtrasDeEstado, OpcionesCreacion } from "#domain/pedidos/funciones";
import { skusOfOrderLines } from "#domain/pedidos/lineas";
import type { Numeracion } from "#domain/pedidos/numeracion";
import { comoPedido, diaDePedido, type LineaPedido, type Pedido, seTomoEl } from "#domain/pedidos/pedido";
import { RuleFailure } from "#domain/ruleFailure";
import { aMilisegundos, type Dia, diaDeTexto, momentoEnBogota } from "#domain/tiempo";
import { backendDb } from "../data";
import { callServer } from "./callServer";
import { failureCode, leavesOutcomeOpen } from "./failures";
import { inBackground } from "./mirror";
import { newClientRequestId } from "./newClientRequestId";
import { refrescarProductosLocales } from "./productos";

/**
 * Orders are changed by the server alone; the copies on the device follow its stream of orders. What a write moves
 * besides, the stock of its products, is fetched right away.
 */

export interface PedidoCreado extends DineroDePedido {
  pedidoId: string;
  numeroFactura: string | null;
  updatedAtMs: number;
  fecha?: Dia;
  /** It was stored by an earlier sending, before the person changed it to what was sent now. */
  conOtrosDatos: boolean;
  /** It was stored by an earlier sending, and has been voided or deleted since. */
  anulado: boolean;
}

/** `onNumeraciones` hears the invoice numbers as they stand after this one. */
export async function enviarPedido(
  pedido: Pedido,
  opciones: OpcionesCreacion = {},
  onNumeraciones?: (numeraciones: Numeracion[]) => void | Promise<void>,
): Promise<PedidoCreado> {
  const { items = [] } = pedido;
  await verificarSoporteCambioRelacionado(items, { editing: false });
  const respuesta = await callServer("crearPedidoSeguro", {
    pedido,
    opciones: { ...opciones, requestId: opciones.requestId || newClientRequestId() },
  });
  const { pedidoId, numeroFactura = null, saldoFavor, credito, fidelizacion, numeraciones } = respuesta;
  const updatedAtMs = ensurePositiveOrderVersion(pedidoId, respuesta.updatedAtMs);
  mostrarExistencias(items);
  if (onNumeraciones && Array.isArray(numeraciones)) {
    try {
      await onNumeraciones(numeraciones);
    } catch (error) {
      console.warn(
        "[enviarPedido] El pedido se creó, pero no se actualizó el estado local de numeraciones.",
        error,
      );
    }
  }
  const conOtrosDatos = respuesta.conOtrosDatos === true;
  const anulado = respuesta.anulado === true;
  const dinero = { saldoFavor, credito, fidelizacion };
  const { fecha } = respuesta;
  return {
    pedidoId,
    numeroFactura,
    ...dinero,
    updatedAtMs,
    ...(fecha && { fecha }),
    conOtrosDatos,
    anulado,
  };
}

type Edicion = ServerFunctions["editarPedidoSeguro"]["request"]["patch"];
type PedidoEditado = ServerFunctions["editarPedidoSeguro"]["answer"];

export interface OpcionesDeEdicion {
  /** Names the edit when it may be sent again: it is made once, and the answer says so when it was another one. */
  requestId?: string;
  /** The order as it was read last: its versions are sent where no others are given. */
  currentPedido?: Pedido;
  expectedUpdatedAtMs?: number;
  expectedNumEdiciones?: number;
  modo?: string;
  reintegroKey?: string;
}

const editing = new Set<string>();

export async function actualizarPedido(
  pedidoId: string,
  patch: Edicion,
  opciones: OpcionesDeEdicion = {},
): Promise<PedidoEditado> {
  if (!pedidoId) throw new RuleFailure("pedidoId es requerido", "invalid-argument");
  if (editing.has(pedidoId)) {
    throw new RuleFailure(
      "Ya hay un guardado en curso para esta factura. Espera su confirmación antes de volver a guardar.",
    );
  }
  editing.add(pedidoId);
  try {
    return await enviarEdicion(pedidoId, patch, opciones);
  } finally {
    editing.delete(pedidoId);
  }
}

async function enviarEdicion(
  pedidoId: string,
  patch: Edicion,
  { currentPedido = {}, ...opciones }: OpcionesDeEdicion,
): Promise<PedidoEditado> {
  const { requestId, modo, reintegroKey, expectedNumEdiciones = currentPedido.num_ediciones } = opciones;
  const { expectedUpdatedAtMs: given = Number.NaN } = opciones;
  const expectedUpdatedAtMs = given >= 0 ? given : versionDePedido(currentPedido);
  if (!(expectedUpdatedAtMs > 0)) {
    throw new RuleFailure(`Falta la versión V2 del pedido ${pedidoId}.`, "invalid-argument");
  }
  const expectedSyncV2VersionMs =
    modo === "APROBACION_PARCIAL" ? versionDeSincronizacion(pedidoId, currentPedido) : undefined;
  await verificarSoporteCambioRelacionado(patch.items ?? [], { editing: true });

  const respuesta = await callServer("editarPedidoSeguro", {
    pedidoId,
    patch,
    opciones: {
      requestId,
      expectedUpdatedAtMs,
      expectedSyncV2VersionMs,
      expectedNumEdiciones,
      modo,
      reintegroKey,
      cambioRelacionadoVersion: 2,
    },
  });
  const updatedAtMs = ensurePositiveOrderVersion(pedidoId, respuesta.updatedAtMs);
  if (patch.items) mostrarExistencias(patch.items);
  return { ...respuesta, updatedAtMs };
}

/** Puts a delivered order right, as it was when somebody began to. */
export async function corregirPedido(
  currentPedido: Pedido & { id: string },
  correccion: Correccion,
  requestId: string,
): Promise<void> {
  await actualizarPedido(currentPedido.id, { correccion }, { modo: "CORRECCION", currentPedido, requestId });
  mostrarExistencias(currentPedido.items);
}

/** What a change of state may write besides the state. Two of them are names with a dot, not paths. */
const CAMPOS_PERMITIDOS_ESTADO = [
  "comentarioCambioEstadoManual",
  "novedadObservacion",
  "novedadGestionada",
  "manifiestoId",
  "entregadorAsignadoId",
  "entregaInfo.status",
  "entregaInfo.reprogramado",
  "novedadGestionadaAt",
] as const;

/** The ids of changes that have not been answered, by what they ask: pressed again they are still one change. */
const cambiosSinRespuesta = new Map<string, string>();

export async function actualizarEstadoPedido(
  pedidoId: string,
  nuevoEstado: string,
  extras: ExtrasDeEstado,
  pedidoActual: (Pedido & { id: string }) | undefined,
): Promise<void> {
  const id = exigirId(pedidoId);
  if (pedidoActual?.id.trim() !== id) {
    throw new RuleFailure(`Falta el pedido V2 ${id} para actualizar su estado.`, "invalid-argument");
  }
  const expectedUpdatedAtMs = versionDePedido(pedidoActual);
  if (!(expectedUpdatedAtMs > 0)) {
    throw new RuleFailure(`El pedido V2 ${id} no tiene una versión válida.`, "invalid-argument");
  }
  const { recaudo, motivo, reintegroRegistroId, registroEntregaId, camposAdicionales, auditoria } = extras;
  const { sinPagoAcordado } = extras;
  const cambio = {
    pedidoId: id,
    nuevoEstado,
    extras: {
      recaudo,
      motivo,
      sinPagoAcordado,
      reintegroRegistroId,
      registroEntregaId,
      auditoria,
      camposAdicionales: camposDeEstado(camposAdicionales),
    },
    opciones: {
      versionTesoreria: 1 as const,
      expectedUpdatedAtMs,
      expectedSyncV2VersionMs: versionDeSincronizacion(id, pedidoActual),
    },
  };
  const huella = JSON.stringify(cambio);
  const requestId = cambiosSinRespuesta.get(huella) ?? newClientRequestId();
  cambiosSinRespuesta.set(huella, requestId);
  try {
    await callServer("actualizarEstadoPedidoSeguro", {
      ...cambio,
      opciones: { ...cambio.opciones, requestId },
    });
    cambiosSinRespuesta.delete(huella);
  } catch (failure) {
    if (!leavesOutcomeOpen(failure)) cambiosSinRespuesta.delete(huella);
    throw failure;
  }
  // The server has worked out the pay of the routes concerned in the same transaction.
  mostrarExistencias(pedidoActual.items);
}

/** What the server has done stands, also when this can't be read any more. */
function mostrarExistencias(items: readonly LineaPedido[] = []): void {
  inBackground(
    refrescarProductosLocales(skusOfOrderLines(items)),
    "[pedidos] No se pudo refrescar el inventario local.",
  );
}

function camposDeEstado(campos: ExtrasDeEstado["camposAdicionales"]): ExtrasDeEstado["camposAdicionales"] {
  if (!campos) return undefined;
  const permitidos = CAMPOS_PERMITIDOS_ESTADO.filter((campo) => Object.hasOwn(campos, campo));
  return Object.fromEntries(
    permitidos.map((campo) => {
      // Its moment is the server's to say; null takes it back.
      if (campo === "novedadGestionadaAt") return [campo, campos[campo] === null ? null : true];
      return [campo, campos[campo]];
    }),
  );
}

export async function eliminarPedido(pedido: { id: string; items?: LineaPedido[] }): Promise<void> {
  const pedidoId = exigirId(pedido.id);
  await callServer("eliminarPedidoSeguro", { pedidoId });
  mostrarExistencias(pedido.items);
}

const SIN_SOPORTE =
  "No se guardó la factura. El servidor debe habilitar el cambio relacionado antes de registrar esta operación.";

/**
 * An exchange names the product that comes back. A server of an earlier version would drop that and lose the product,
 * so it is asked first, with a request that changes nothing.
 */
async function verificarSoporteCambioRelacionado(
  lineas: readonly LineaPedido[],
  { editing: edits }: { editing: boolean },
): Promise<void> {
  if (!lineas.some(({ cambioRecibido }) => cambioRecibido)) return;
  const validarCambioRelacionado = true;
  let version: number | undefined;
  try {
    const { cambioRelacionadoVersion } = edits
      ? await callServer("editarPedidoSeguro", {
          pedidoId: "",
          patch: {},
          opciones: { expectedUpdatedAtMs: 0, validarCambioRelacionado },
        })
      : await callServer("crearPedidoSeguro", {
          pedido: { clienteId: "", items: [] },
          opciones: { validarCambioRelacionado },
        });
    version = cambioRelacionadoVersion;
  } catch (failure) {
    if (failureCode(failure).endsWith("invalid-argument")) throw new RuleFailure(SIN_SOPORTE);
    const motivo = failure instanceof Error ? failure.message : String(failure);
    if (motivo.startsWith("No se guardó")) throw failure;
    throw new Error(`No se guardó la factura. No se pudo verificar el soporte del cambio: ${motivo}`, {
      cause: failure,
    });
  }
  if (version !== 2) throw new RuleFailure(SIN_SOPORTE);
}

function exigirId(id: string): string {
  const pedidoId = id.trim();
  if (pedidoId === "") throw new RuleFailure("pedidoId es requerido", "invalid-argument");
  return pedidoId;
}

function versionDePedido({ updatedAt, createdAt }: Pedido): number {
  return aMilisegundos(updatedAt ?? createdAt);
}

function versionDeSincronizacion(pedidoId: string, { syncV2Version }: Pedido): number | undefined {
  if (syncV2Version === undefined || syncV2Version === null) return undefined;
  const version = aMilisegundos(syncV2Version);
  if (version > 0) return version;
  throw new RuleFailure(
    `El pedido V2 ${pedidoId} no tiene una versión de sincronización válida.`,
    "invalid-argument",
  );
}

/** The next edit rests on the version that a write answers: without one it could only be refused. */
export function ensurePositiveOrderVersion(pedidoId: string, version: unknown): number {
  if (typeof version === "number" && Number.isFinite(version) && version > 0) return version;
  throw new Error(`La operación no devolvió la versión V2 del pedido ${pedidoId}.`);
}

/** What a seller has sold on a day, for a device that doesn't have its orders yet or has no room for them. */
export async function leerVentasDelDia(vendedorId: string, dia: Dia): Promise<(Pedido & { id: string })[]> {
  const documentos = await backendDb.query({
    collection: "pedidos",
    filters: [
      { field: "vendedorId", operator: "==", value: vendedorId },
      { field: "createdAt", operator: ">=", value: Timestamp.fromMillis(momentoEnBogota(dia)) },
    ],
  });
  // Whoever looks back at yesterday sells today, too. What had waited for the network is dated today, and was sold then.
  return documentos
    .map(({ id, data }) => comoPedido(id, data))
    .filter((pedido) => diaDeTexto(diaDePedido(pedido)) === dia || seTomoEl(dia, pedido));
}
