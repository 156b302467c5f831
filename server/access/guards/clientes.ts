/*
 * Decides who may change or delete a client, and what is stored of a change. There are three ways
 * in: the right to edit, a planner of visits who only empties the request, or a delivery person
 * with the client on an unfinished route of his. What was written then has the server's fields put
 * back before prices are corrected and the checks of till and name run on the result. A deletion
 * looks for everything that speaks against it before it touches visits, routes and history.
 */
import { CAMPOS_ACTIVIDAD_CLIENTE, CAMPOS_PROTEGIDOS_CLIENTE } from "#domain/clientes/cliente";
import type { FieldIn } from "#domain/colecciones";
import { aNumero } from "#domain/numero";
import { aTexto } from "#domain/texto";
import type { Actor } from "../../identity/actor";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import {
  apartarHistoria,
  cajasPorCliente,
  corregirPrecios,
  exigirMostrador,
  exigirNombre,
  llevarNombres,
  otroNombre,
  seLeeDeNuevo,
} from "../../steps/clientes";
import { cerrarLoDeCliente } from "../../steps/gestiones";
import { leerListasDePrecios } from "../../steps/listas";
import {
  type Change,
  gone,
  keepingFields,
  requireActor,
  type WriteContext,
  type WriteGuard,
} from "../change";
import { leavePlannedRoutes } from "./rutas";
import { callOffVisits } from "./visitas";

const SERVER_FIELDS = [...CAMPOS_PROTEGIDOS_CLIENTE, ...CAMPOS_ACTIVIDAD_CLIENTE] as const;

/** What was asked for on the record, until a visit is scheduled for it. */
const REQUESTED_VISIT = [
  "mercaderista_visita_fecha",
  "mercaderista_visita_horario",
  "mercaderista_visita_motivo",
];

export const clientes: WriteGuard = async (change, context) => {
  const actor = requireActor(context);
  const { id, before, after, changed } = change;
  if (!after) return remove(change, context);
  const edits = actor.holds("clientes:editar");
  // The route costs two lookups, so it is asked about last, when neither of the other ways is
  // open.
  const mayEdit =
    edits ||
    (actor.holds("visitas:crear") && emptiesRequest(change)) ||
    (actor.holds("entregas:registrar") && (await isOnOwnRoute(actor, id, context)));
  // Only an editor hears that the client is gone. The others get the plain refusal below, which
  // doesn't tell them whether the record exists.
  if (edits && !before && change.mustExist) throw gone();
  // New clients come through their function, which looks for a double and numbers the save.
  if (!before || !mayEdit) throw new Refusal("permission-denied", NO_PERMISSION);
  // Whether somebody stays a client isn't decided at his door.
  const others = edits ? [] : ["activo"];
  if (changed.has("codigo")) {
    throw new Refusal("invalid-argument", "El código de un cliente no se puede cambiar.");
  }
  // These fields are put back without a refusal: a delivery person who sends a new celular
  // together with activo: false gets the phone saved, and the client stays active.
  const written = keepingFields(after, before, [...SERVER_FIELDS, ...others]);
  const listas = await leerListasDePrecios(context.tx);
  const kept = { ...written, ...corregirPrecios(actor, listas, { antes: before, despues: written }) };
  exigirMostrador(await cajasPorCliente(context.tx), id, { antes: before, despues: kept });
  exigirNombre(before, kept);
  const renamed = otroNombre(id, before, kept);
  if (renamed) await llevarNombres(context.tx, new Map([[id, renamed]]));
  return {
    ...kept,
    ...(renamed && seLeeDeNuevo(context.tx)),
    updatedById: actor.userId,
    updatedByRole: actor.roleId,
    updatedByName: actor.nombre,
  };
};

function emptiesRequest({ after, changed }: Change): boolean {
  // With no changed field at all this holds as well, so a save that alters nothing passes for a
  // planner.
  return [...changed].every((field) => REQUESTED_VISIT.includes(field) && !after?.[field]);
}

/** A delivery person corrects the clients that he is on his way to. */
async function isOnOwnRoute(actor: Actor, clienteId: string, { tx }: WriteContext): Promise<boolean> {
  const orders = await tx.query({
    collection: "pedidos",
    filters: [
      { field: "entregadorAsignadoId", operator: "==", value: actor.userId },
      { field: "clienteId", operator: "==", value: clienteId },
    ],
  });
  // An order that is on no manifest yields an empty id, which names no document.
  const ids = orders.map(({ data }) => aTexto(data.manifiestoId)).filter((id) => id !== "");
  const manifests = await tx.getMany("manifiestos_entrega", ids);
  // The manifest has the last word, not the order: a finished route, or one that is somebody
  // else's, opens nothing.
  return [...manifests.values()].some(
    ({ estado, entregadorId }) => estado !== "FINALIZADO" && entregadorId === actor.userId,
  );
}

async function remove({ id, before }: Change, context: WriteContext): Promise<null> {
  requireActor(context).require(["clientes:eliminar"]);
  const isNamedIn = async (...[collection, field]: FieldIn) => {
    const filters = [{ field, operator: "==", value: id } as const];
    return (await context.tx.query({ collection, filters, limit: 1 })).length > 0;
  };
  const filters = [{ field: "clienteId", operator: "==", value: id } as const];
  const accounts = await context.tx.query({ collection: "fidelizacion_cuentas", filters });
  // One of the three is enough: with both amounts at 0, 20 redeemed points still refuse the
  // deletion.
  const owes =
    aNumero(before?.creditoComprometido) > 0 ||
    aNumero(before?.saldoFavorDisponible) > 0 ||
    // He has paid for coupons with his points.
    accounts.some(({ data }) => aNumero(data.puntosCanjeados) > 0);
  if (owes || (await isNamedIn("pedidos", "clienteId"))) {
    throw new Refusal(
      "failed-precondition",
      "No se puede eliminar un cliente con pedidos o saldos. Para no venderle más, apaga «Cliente Activo» en su ficha.",
    );
  }
  // Suppliers are kept in this collection too, and purchases and expenses name them under fields
  // of their own.
  if (
    (await isNamedIn("facturas_compra", "proveedorContactoId")) ||
    (await isNamedIn("gastos_generales", "beneficiarioContactoId"))
  ) {
    throw new Refusal("failed-precondition", "No se puede eliminar un proveedor con compras o gastos.");
  }
  exigirMostrador(await cajasPorCliente(context.tx), id, { antes: before, despues: null });
  await callOffVisits(id, context);
  await cerrarLoDeCliente(context.tx, id);
  await leavePlannedRoutes(id, context.tx);
  // Whoever is entered again under this code would be taken for a participant, and never earn anything.
  for (const account of accounts) context.tx.delete("fidelizacion_cuentas", account.id);
  await apartarHistoria(context.tx, id);
  return null;
}
