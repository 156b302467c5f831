/*
 * Follows the open routes of a delivery person and their orders, and sends the changes to them to
 * the server. The subscriptions hand each snapshot on with a flag that tells whether the server
 * has confirmed it. Starting a route and adding a tracking record write to the database directly;
 * the other changes go through server functions. Where a change is also mirrored on the device,
 * that comes after the server has accepted it, so a failed call leaves the local copy as it was.
 */
import { type DocumentRecord, serverTime } from "#domain/documents";
import type { CambioDeEntregador, ManifiestoNuevo } from "#domain/entregas/funciones";
import type { ManifiestoEntrega, RegistroEntrega, RegistroRastreo } from "#domain/entregas/registros";
import { aNumero } from "#domain/numero";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { aTexto } from "#domain/texto";
import { aMilisegundos, aTextoIso } from "#domain/tiempo";
import type { QuerySnapshot } from "../backend";
import { backendDb } from "../data";
import { callServer } from "./callServer";
import { mirror, nowAsText } from "./mirror";
import { newClientRequestId } from "./newClientRequestId";

export type Manifiesto = ManifiestoEntrega & { id: string };

/** An order of a route, with the fields that the delivery panel always shows. */
export type PedidoDeRuta = Pedido &
  Required<
    Pick<Pedido, "clienteId" | "clienteNombre" | "fecha" | "comentario" | "total" | "estado" | "items">
  > & {
    id: string;
  };

/**
 * The routes of a delivery person that aren't closed. `confirmed`: the server says so now; the panel only works on
 * what is confirmed, so that nobody delivers by a list that has changed.
 */
export function subscribeDeliveryManifests(
  entregadorId: string,
  onData: (manifiestos: Manifiesto[], confirmed: boolean) => void,
  onError: (error: Error) => void,
): () => void {
  // Metadata changes are asked for because a snapshot can become confirmed while its documents
  // stay the same; onData must hear of that too. A route that is finished no longer matches the
  // states and drops out of the list.
  return backendDb.listen(
    {
      collection: "manifiestos_entrega",
      filters: [
        { field: "entregadorId", operator: "==", value: entregadorId },
        { field: "estado", operator: "in", value: ["ASIGNADO", "EN_CURSO"] },
      ],
    },
    (snapshot) => {
      const manifiestos = snapshot.documents.map(({ id, data }) => comoRegistro<ManifiestoEntrega>(id, data));
      // One bad list holds back the whole snapshot, also the good routes in it. The subscription
      // goes on, so a later snapshot with valid lists still reaches onData.
      if (!manifiestos.every(tieneListaValida)) {
        onError(new Error("El manifiesto contiene una lista de pedidos inválida."));
        return;
      }
      onData(manifiestos.sort(masRecientePrimero), isConfirmed(snapshot));
    },
    onError,
    { includeMetadataChanges: true },
  );
}

/**
 * Ids are compared after trimming, so "1" and " 1" count as the same order twice. An empty list is
 * valid: it has no blank id, and its set has size 0 like the list.
 */
function tieneListaValida({ pedidosIds }: Manifiesto): boolean {
  if (!Array.isArray(pedidosIds)) return false;
  const ids = pedidosIds.map((id) => aTexto(id).trim());
  return !ids.includes("") && new Set(ids).size === ids.length;
}

function masRecientePrimero(a: Manifiesto, b: Manifiesto): number {
  // A route made a day after another differs by 86,400,000 ms and comes first. Equal times give 0,
  // which is falsy, so the id decides and the order doesn't jump between snapshots.
  return aMilisegundos(b.createdAt) - aMilisegundos(a.createdAt) || (a.id < b.id ? -1 : 1);
}

/**
 * Both are needed: documents can come from the device's cache, or hold a change made here that the
 * server hasn't acknowledged yet.
 */
function isConfirmed({ fromCache, hasPendingWrites }: QuerySnapshot): boolean {
  return !fromCache && !hasPendingWrites;
}

/**
 * An order must belong to the route and also be assigned to this person; one that is given to
 * somebody else leaves the list even if it still names the route.
 */
export function subscribeManifestOrders(
  entregadorId: string,
  manifiestoId: string,
  onData: (pedidos: PedidoDeRuta[], confirmed: boolean) => void,
  onError: (error: Error) => void,
): () => void {
  return backendDb.listen(
    {
      collection: "pedidos",
      filters: [
        { field: "manifiestoId", operator: "==", value: manifiestoId },
        { field: "entregadorAsignadoId", operator: "==", value: entregadorId },
      ],
    },
    (snapshot) => onData(snapshot.documents.map(pedidoDeRuta), isConfirmed(snapshot)),
    onError,
    { includeMetadataChanges: true },
  );
}

/**
 * The defaults come after the spread, so they replace what the stored order holds. An empty
 * `comentario` gives way to `notas`, an empty `estado` becomes "Facturado", and `items` that
 * aren't a list become an empty one, so the panel can go through them without a check.
 */
function pedidoDeRuta({ id, data }: DocumentRecord): PedidoDeRuta {
  const pedido = comoRegistro<Pedido>(id, data);
  return {
    ...pedido,
    clienteId: aTexto(pedido.clienteId),
    clienteNombre: aTexto(pedido.clienteNombre),
    fecha: aTexto(pedido.fecha),
    comentario: pedido.comentario || pedido.notas || "",
    total: aNumero(pedido.total),
    estado: aTexto(pedido.estado) || "Facturado",
    items: Array.isArray(pedido.items) ? pedido.items : [],
  };
}

/** `requestId`: one a composed route, so that pressing twice makes one. Answers the number of the manifest. */
export async function crearManifiesto(manifiesto: ManifiestoNuevo, requestId: string): Promise<string> {
  const { numeroManifiesto } = await callServer("crearManifiestoSeguro", { ...manifiesto, requestId });
  return numeroManifiesto;
}

/** Takes orders off a route: they wait for another one. */
export async function quitarPedidosDeRuta(
  manifiestoId: string,
  pedidosQuitados: readonly string[],
  requestId: string,
): Promise<void> {
  await callServer("editarManifiestoSeguro", { manifiestoId, pedidosQuitados, requestId });
}

/**
 * Uses the same server function as taking orders off; the field that is sent tells which
 * correction is meant.
 */
export async function corregirKilometros(
  manifiestoId: string,
  kmRuta: number,
  requestId: string,
): Promise<void> {
  await callServer("editarManifiestoSeguro", { manifiestoId, kmRuta, requestId });
}

/**
 * Only a flag goes out, no amounts: the rates themselves aren't sent from here.
 */
export async function pagarConTarifasDeHoy(manifiestoId: string, requestId: string): Promise<void> {
  await callServer("editarManifiestoSeguro", { manifiestoId, tarifasDeHoy: true, requestId });
}

/** Answers the number of the route that the other delivery person has now. */
export async function cambiarEntregador(cambio: CambioDeEntregador, requestId: string): Promise<string> {
  return (await callServer("actualizarEntregadorManifiestoSeguro", { ...cambio, requestId }))
    .numeroManifiesto;
}

/**
 * Unlike the edits, this carries no request id.
 */
export async function eliminarManifiesto(manifiestoId: string): Promise<void> {
  await callServer("eliminarManifiestoSeguro", { manifiestoId });
}

export async function startDeliveryManifest(manifiestoId: string): Promise<void> {
  const estado = "EN_CURSO";
  // Only these two fields are changed. `serverTime` is a marker that the server fills in, so the
  // mirror below needs a time of its own as text, and the version from the write to place the copy
  // in order.
  const versionMillis = await backendDb.write((batch) =>
    batch.update("manifiestos_entrega", manifiestoId, { estado, updatedAt: serverTime }),
  );
  await mirror("manifiestos_entrega", manifiestoId, { estado, updatedAt: nowAsText() }, { versionMillis });
}

export async function addTrackingRecord(hito: Omit<RegistroRastreo, "timestamp">): Promise<void> {
  // The id is made before the write, so that the stored record and its copy on the device bear the
  // same one.
  const id = backendDb.newId();
  const versionMillis = await backendDb.write((batch) =>
    batch.create("registros_rastreo", id, { ...hito, timestamp: serverTime }),
  );
  const registro = { ...hito, id, timestamp: nowAsText() };
  // The record is new and complete, so it is stored whole instead of being merged.
  await mirror("registros_rastreo", id, registro, { merge: false, versionMillis });
}

/** `requestId`: one an order until something comes through, so that no delivery is booked twice. */
export async function enviarRegistroEntrega(entrega: RegistroEntrega, requestId = ""): Promise<void> {
  if (!entrega.pedidoId) {
    throw new RuleFailure("ID de pedido requerido para registrar entrega.", "invalid-argument");
  }
  // A blank `requestId` counts as none and gets a fresh one; two such calls then have nothing in
  // common by which to tell a repetition. The id of the record comes from the answer.
  const {
    registroEntregaId: id,
    repetido,
    updatedAtMs: versionMillis,
  } = await callServer("registrarEntregaSeguro", {
    versionTesoreria: 1,
    entrega,
    requestId: requestId.trim() || newClientRequestId(),
  });
  // The copy of a repeated delivery may hold what happened to it since.
  const registro = { ...entrega, id, updatedAt: aTextoIso(versionMillis) };
  // At first `repetido` is false and the copy is replaced; on a repetition the fields are laid
  // over it.
  await mirror("registros_entregas", id, registro, { merge: repetido, versionMillis });
}

export async function finalizeDeliveryManifest(manifiestoId: string): Promise<void> {
  if (!manifiestoId) throw new RuleFailure("ID de manifiesto requerido.", "invalid-argument");
  await callServer("finalizarManifiestoSeguro", { manifiestoId });
  // No version goes along, as the answer of the call isn't used.
  await mirror("manifiestos_entrega", manifiestoId, { estado: "FINALIZADO", updatedAt: nowAsText() });
}
