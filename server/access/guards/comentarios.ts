import { puedeComentar, puedeEliminarEntrada } from "#domain/clientes/bitacora/derechos";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { momentoDeInforme } from "#domain/visitas/cierre";
import type { ComentarioCliente } from "#domain/visitas/registros";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { exigirFotosPropias } from "../../steps/fotos";
import { requireActor, type WriteGuard } from "../change";

export const comentarios: WriteGuard = async ({ id, before, after }, context) => {
  const actor = requireActor(context);
  const lector = { ...actor, permite: actor.holds };
  if (before && !after) {
    if (!puedeEliminarEntrada(comoRegistro<ComentarioCliente>(id, before), lector)) {
      throw new Refusal("permission-denied", "Este registro no se puede eliminar.");
    }
    return null;
  }
  if (!after) return null;
  if (before) throw new Refusal("permission-denied", NO_PERMISSION);
  exigirFotosPropias(null, after);
  if (!puedeComentar(lector)) throw new Refusal("permission-denied", NO_PERMISSION);
  // What files an entry in the log, and what it is about, only the server says: everybody's screens read it.
  const { clienteCodigo = "", clienteNombre = "", comentario = "", imageUrl, escritoEn } = after;
  // It may have waited for signal until its client was deleted: whoever gets his code next would inherit it.
  const cliente = await context.tx.get("clientes", aTexto(clienteCodigo));
  if (!cliente) throw new Refusal("not-found", "El cliente ya no existe.");
  const written = {
    clienteCodigo,
    clienteNombre,
    comentario,
    imageUrl: aTexto(imageUrl) || null,
    ...(escritoEn !== undefined && { escritoEn: momentoDeInforme(escritoEn, context.tx.moment) }),
  };
  return { ...written, usuario: actor.nombre, usuarioId: actor.userId };
};
