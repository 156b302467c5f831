/*
 * Adds and deletes comments on clients, and tells the user how it went. A new comment has its
 * image uploaded first, is written by `guardar`, and is then mirrored on the device with the
 * version that `guardar` answers. On failure both handlers show the reason and reject with the
 * same error.
 */
import { serverTime, type WriteFields } from "#domain/documents";
import { aMilisegundos, aTextoIso } from "#domain/tiempo";
import { backendDb } from "../../data";
import { deleteDocument, mirror } from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError, showSuccess } from "../../ui/notifier";
import { actorSesion } from "../estado/nombres";
import type { ManejadoresClientes } from "./contrato";
import { subirImagen } from "./imagenes";

const COMENTARIOS = "clientes_comentarios";

/**
 * Answers the comment's version. An earlier attempt in other words may be stored under the same id: this one takes its
 * place.
 */
async function guardar(id: string, comentario: WriteFields): Promise<number> {
  try {
    // The document is made anew, so sending it again also renews `createdAt`.
    return await backendDb.write((batch) =>
      batch
        .delete(COMENTARIOS, id)
        .create(COMENTARIOS, id, { ...comentario, createdAt: serverTime, updatedAt: serverTime }),
    );
  } catch (fallo) {
    // It may have arrived all the same.
    const guardado = await backendDb.get(COMENTARIOS, id).catch(() => null);
    // After a failed write the stored text and image tell whether this attempt arrived. If the
    // read fails too, `guardado` is null and the first failure is the one that is thrown.
    const esEste =
      guardado !== null &&
      guardado.comentario === comentario.comentario &&
      guardado.imageUrl === comentario.imageUrl;
    if (!esEste) throw fallo;
    return aMilisegundos(guardado.updatedAt);
  }
}

export const manejadoresComentarios: Pick<ManejadoresClientes, "onAddComentario" | "onDeleteComentario"> = {
  async onAddComentario({ id = backendDb.newId(), clienteCodigo, clienteNombre = "", ...dado }, imagen) {
    const { actorId, actorName } = actorSesion();
    try {
      // The image goes up while this object is built: if that fails, the comment hasn't been
      // written.
      const comentario = {
        clienteCodigo,
        clienteNombre,
        usuario: actorName || dado.usuario || "Sistema",
        usuarioId: actorId || null,
        comentario: dado.comentario?.trim() ?? "",
        ...(dado.escritoEn !== undefined && { escritoEn: dado.escritoEn }),
        imageUrl: imagen ? await subirImagen("clientes_comentarios_images", clienteCodigo, imagen) : null,
      };
      const versionMillis = await guardar(id, comentario);
      const momento = aTextoIso(versionMillis);
      // The write sent `serverTime`; the device's copy gets the version's own moment as text
      // instead.
      const mostrado = { ...comentario, id, createdAt: momento, updatedAt: momento };
      await mirror(COMENTARIOS, id, mostrado, { merge: false, versionMillis });
      showSuccess("COMENTARIO_NUEVO_EXITO", [clienteNombre || clienteCodigo]);
    } catch (error) {
      showError("COMENTARIO_NUEVO_ERROR", [mensajeDeError(error)]);
      throw error;
    }
  },

  async onDeleteComentario(id) {
    try {
      if (!(await backendDb.get(COMENTARIOS, id))) throw new Error("No encontrado");
      await deleteDocument(COMENTARIOS, id);
      showSuccess("COMENTARIO_ELIMINADO_EXITO");
    } catch (error) {
      showError("COMENTARIO_ELIMINADO_ERROR", [mensajeDeError(error)]);
      throw error;
    }
  },
};
