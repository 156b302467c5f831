/*
 * Handles what the screens do with client visits: saving, asking for, completing, assigning,
 * changing and deleting them. The longer handlers check their input, find the client in the root
 * state and upload a picture before they hand the write to the services. Those that save answer
 * true or false after showing a message, while onPedirVisita lets errors through to its caller and
 * returns the text of a failed upload. Saving goes through unaVez, which remembers in enDuda the
 * id of a request without an answer, so that a repeat goes out under the same id.
 */
import { serverTime } from "#domain/documents";
import { isAdminRoleName, isMerchandiserRoleName, isSellerRoleName } from "#domain/permisos/categoriaRol";
import { backendDb, type Visita } from "../../data";
import {
  completarVisitaMercaderista,
  deleteDocument,
  failureCode,
  leavesOutcomeOpen,
  mirror,
  type ProgramacionDeVisita,
  requestMerchandiserVisit,
  scheduleMerchandiserVisit,
  sessionScope,
} from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showConfirm, showError, showSuccess, showWarning } from "../../ui/notifier";
import { actorSesion, nombreUsuario } from "../estado/nombres";
import { raiz } from "../estado/raiz";
import type { ManejadoresVisitas } from "./contrato";
import { subirImagen } from "./imagenes";

const VISITAS = "clientes_visitas";
const SIN_CLIENTE = "Cliente no encontrado en los datos locales";

export const manejadoresVisitas: ManejadoresVisitas = {
  async onSaveVisit(mercaderistaId, clienteCodigo, fecha, hora, motivo, comentario, imagen, visitaId) {
    const rol = raiz().sesion.sesion?.role;
    // Asking is the only path that may go without a mercaderistaId. A merchandiser who names
    // nobody asks too, but schedules as soon as an id is given. Another role with "" has pide
    // false and is turned away by the next check.
    const pide = isSellerRoleName(rol) || (mercaderistaId === "" && isMerchandiserRoleName(rol));
    if (!clienteCodigo || !fecha || !motivo || (!pide && !mercaderistaId)) {
      const falta = pide ? "Cliente" : "Mercaderista";
      showError("GENERIC_ERROR_GUARDAR", [`${falta}, fecha y motivo requeridos`]);
      return false;
    }
    const cliente = clienteConCodigo(clienteCodigo);
    if (!cliente) {
      showError("CLIENTE_GUARDAR_ERROR_CRITICO", [SIN_CLIENTE]);
      return false;
    }
    // A failed upload doesn't end the save: fallo is kept and shown as a warning once the visit is
    // stored. The upload stands outside unaVez, so a repeated save uploads the picture again.
    const { imageUrl, fallo } = await guardarImagen(clienteCodigo, imagen);
    const visita = { cliente, fecha, hora, motivo, comentario, imageUrl };
    try {
      const { codigo } = cliente;
      // JSON.stringify would write a File as {}, so its name, size and date stand for it in the
      // fingerprint. The last entry tells an attempt with the picture uploaded from one without
      // it.
      const archivo = imagen && [imagen.name, imagen.size, imagen.lastModified, fallo === undefined];
      const pedida = [mercaderistaId, codigo, fecha, hora, motivo, comentario, archivo];
      await unaVez(pedida, visitaId, (solicitud) =>
        pide ? pedirVisita(visita, solicitud) : programarVisita(visita, solicitud, mercaderistaId),
      );
      // One message shows at a time: this one says that the visit is saved, too.
      if (fallo) showWarning("VISITA_IMAGEN_SUBIDA_ERROR", [fallo]);
      return true;
    } catch (error) {
      return noGuardada(error);
    }
  },

  async onPedirVisita({ requestId, clienteCodigo, clienteNombre, ...visita }, foto) {
    // Taken before the first await and compared again after the upload, since the login can change
    // while either is pending.
    const sesion = sessionScope();
    // Writes wait for the network by themselves, and he stands before the shop.
    await backendDb.get(VISITAS, requestId, { once: true });
    // onSaveVisit refuses a code that isn't in the local list; here the code and name that came
    // with the request are enough.
    const cliente = clienteConCodigo(clienteCodigo) ?? { codigo: clienteCodigo, nombre: clienteNombre };
    const { imageUrl, fallo = "", error } = await guardarImagen(clienteCodigo, foto);
    // Without signal the photo waits as well.
    if (failureCode(error) !== "" && leavesOutcomeOpen(error)) throw error;
    // It waits on for its seller: the photo may take so long that somebody else works on this phone by now.
    if (sessionScope() !== sesion) throw new Error("En este teléfono entró otra persona.");
    // Read right after the session check with no await between them, so this is still the person
    // who began the request.
    const { actorId: id, actorName: nombre } = actorSesion();
    // He has asked as a seller, whatever he works at when there is signal again.
    const rol = [raiz().sesion.sesion?.role, "vendedor"].find(isSellerRoleName) ?? "";
    // Without a photo, or with one whose upload failed for good, the field is left out instead of
    // being sent as undefined.
    const conFoto = imageUrl === undefined ? {} : { imageUrl };
    await requestMerchandiserVisit({ ...visita, ...conFoto, requestId, cliente, actor: { id, nombre, rol } });
    // Empty when there was no photo or it arrived; otherwise the reason why the request went
    // without it.
    return fallo;
  },

  async onCompleteVisit(visitaId, comentario, clienteCodigo, { imagen, alFaltarFoto, ...extras } = {}) {
    const texto = comentario.trim();
    // The comment is measured after trimming, so one of blanks alone is refused like an empty one.
    if (!visitaId || texto === "" || !clienteCodigo || !raiz().sesion.sesion) {
      return noGuardada(new Error("Faltan datos"));
    }
    const cliente = clienteConCodigo(clienteCodigo);
    if (!cliente) return noGuardada(new Error(SIN_CLIENTE));
    const { fallo, ...conImagen } = await guardarImagen(clienteCodigo, imagen);
    // Here a missing photo does stop the work, unlike in onSaveVisit: nothing is written and
    // alFaltarFoto tells the caller.
    if (fallo) {
      showError(`La foto no llegó: ${fallo} La visita sigue abierta, con lo que escribiste.`);
      alFaltarFoto?.();
      return false;
    }
    try {
      // The extras are spread first, so that the fields named after them win if both carry the
      // same one. A client without an id goes by its code.
      await completarVisitaMercaderista({
        ...extras,
        ...conImagen,
        visitaId,
        clienteId: cliente.id || clienteCodigo,
        clienteCodigo,
        comentario: texto,
      });
      showSuccess("GENERIC_SUCCESS_GUARDAR", ["Visita completada."]);
      return true;
    } catch (error) {
      return noGuardada(error);
    }
  },

  async onAssignVisit(vista, asignacion) {
    const { id } = vista;
    try {
      // Somebody else may have changed it since it was opened: what wasn't chosen here stays as it is now.
      const visita: Visita = { ...vista, ...(await backendDb.get(VISITAS, id)) };
      // A field equal to what the screen opened with counts as untouched. Opened with hora "09:00"
      // while the stored one is now "10:00", leaving it gives "10:00" and choosing "11:00" gives
      // "11:00". A missing value becomes "".
      const elegir = (campo: keyof typeof asignacion) =>
        (asignacion[campo] === vista[campo] ? visita[campo] : asignacion[campo]) ?? "";
      const mercaderistaId = elegir("mercaderistaId");
      const { clienteCodigo = "", clienteNombre = "", motivo = "", comentario = "" } = visita;
      const cliente = clienteConCodigo(clienteCodigo) ?? { codigo: clienteCodigo, nombre: clienteNombre };
      await scheduleMerchandiserVisit({
        cliente,
        fecha: elegir("fecha"),
        hora: elegir("hora"),
        motivo,
        comentario,
        ...asignadaA(mercaderistaId),
        existingVisitId: id,
        ...(visita.crmActividadId && { existingActivityId: visita.crmActividadId }),
      });
      // visita was read before the write, so a mercaderistaId in it means that somebody had been
      // assigned already.
      const hecho = visita.mercaderistaId ? "Visita reprogramada." : "Visita asignada.";
      showSuccess("GENERIC_SUCCESS_GUARDAR", [hecho]);
      return true;
    } catch (error) {
      return noGuardada(error);
    }
  },

  onUpsertVisitaLocal(visita) {
    void mirror(VISITAS, visita.id, visita, { merge: false });
  },

  async onUpdateVisitaStatus(visitaId, estado) {
    const { actorId, actorName } = actorSesion();
    const cambio = { estado, updatedById: actorId, updatedByNombre: actorName };
    try {
      // The write goes first because the mirror needs the version it returns. If it fails, the
      // local copy isn't touched.
      const versionMillis = await backendDb.write((batch) =>
        batch.update(VISITAS, visitaId, { ...cambio, updatedAt: serverTime }),
      );
      await mirror(VISITAS, visitaId, cambio, { versionMillis });
      showSuccess("GENERIC_SUCCESS_GUARDAR", [`Estado: ${estado}`]);
      return true;
    } catch (error) {
      return noGuardada(error);
    }
  },

  onDeleteVisita(visitaId) {
    // An empty id does nothing, and the deletion starts only from the confirmation's callback.
    if (visitaId) showConfirm("VISITA_ELIMINAR_CONFIRMAR", () => void eliminarVisita(visitaId));
  },
};

type DatosDeVisita = Pick<ProgramacionDeVisita, "cliente" | "fecha" | "hora" | "motivo" | "comentario"> & {
  imageUrl?: string | undefined;
};

interface Solicitud {
  requestId: string;
  /** It was sent before in other words, which may have arrived. */
  corrige: boolean;
}

/** Ids of visits whose answer was lost, by what was asked for: asked again, they make no second visit. */
const enDuda = new Map<string, string>();

/**
 * Runs guardar under an id that outlives a failure. When guardar throws, the entry stays in enDuda
 * and the same request finds its id again; success clears it. The map lives in memory, so a reload
 * of the page forgets it.
 */
async function unaVez(
  pedida: readonly unknown[],
  visitaId: string | undefined,
  guardar: (solicitud: Solicitud) => Promise<void>,
): Promise<void> {
  // The actor is part of the fingerprint, so two people who fill in the same form on one device
  // don't share an id.
  const huella = JSON.stringify([actorSesion().actorId, ...pedida]);
  // A remembered id comes before the one given, and a new one is made only when there is neither.
  const requestId = enDuda.get(huella) ?? visitaId ?? backendDb.newId();
  // Must be noted before guardar runs, or a failure would leave nothing to find.
  enDuda.set(huella, requestId);
  // Every fingerprint sent under this id. Visit "v1" sent with hora "09:00" and left unanswered,
  // then sent with "10:00", has two of them, so corrige is true; a plain repeat has one and it is
  // false.
  const enviadas = [...enDuda].filter(([, id]) => id === requestId).map(([enviada]) => enviada);
  await guardar({ requestId, corrige: enviadas.length > 1 });
  for (const enviada of enviadas) enDuda.delete(enviada);
}

/** A seller asks for the visit; somebody in the office will say who makes it. */
async function pedirVisita(visita: DatosDeVisita, solicitud: Solicitud): Promise<void> {
  const { actorId: id, actorName: nombre } = actorSesion();
  const rol = raiz().sesion.sesion?.role ?? "";
  await requestMerchandiserVisit({ ...visita, ...solicitud, actor: { id, nombre, rol } });
  showSuccess("GENERIC_SUCCESS_GUARDAR", ["Solicitud enviada a Mercadeo, pendiente de asignación."]);
}

/** Who goes, and who sends him. */
function asignadaA(mercaderistaId: string) {
  // An administrator is recorded as "ADMIN", another role under its own name, and an empty or
  // missing role as "VENDEDOR".
  const actorRole = raiz().sesion.sesion?.role;
  return {
    ...actorSesion(),
    actorRole,
    mercaderistaId,
    mercaderistaNombre: nombreUsuario(mercaderistaId, mercaderistaId),
    assignmentSource: isAdminRoleName(actorRole) ? "ADMIN" : actorRole || "VENDEDOR",
    visitStatus: "Pendiente",
  };
}

async function programarVisita(
  { imageUrl, ...visita }: DatosDeVisita,
  { requestId: newVisitId, corrige }: Solicitud,
  mercaderistaId: string,
): Promise<void> {
  // The id from unaVez becomes newVisitId, so a repeat names the same visit. The picture is taken
  // out of visita because it goes under another field here.
  await scheduleMerchandiserVisit({
    ...visita,
    newVisitId,
    corrige,
    ...asignadaA(mercaderistaId),
    imageUrlAsignacion: imageUrl,
    clearClientScheduleFields: true,
  });
  showSuccess("GENERIC_SUCCESS_GUARDAR", ["Visita registrada y actividad de CRM creada."]);
}

function clienteConCodigo(codigo: string) {
  return raiz().bases.clientes.find((cliente) => cliente.codigo === codigo);
}

/**
 * Returns false so that a handler can report the error and end in one statement.
 */
function noGuardada(error: unknown): false {
  showError("GENERIC_ERROR_GUARDAR", [mensajeDeError(error)]);
  return false;
}

/** The visit matters more than its picture. */
async function guardarImagen(
  clienteCodigo: string,
  imagen: File | undefined,
): Promise<{ imageUrl?: string; fallo?: string; error?: unknown }> {
  if (!imagen) return {};
  try {
    return { imageUrl: await subirImagen("visitas_images", clienteCodigo, imagen) };
  } catch (error) {
    // The failure comes back as a value, so each caller decides what it means. The error goes
    // along because onPedirVisita must tell a lost connection from a refusal.
    return { fallo: mensajeDeError(error), error };
  }
}

async function eliminarVisita(visitaId: string): Promise<void> {
  // The confirmation doesn't wait for this promise, so errors have to be caught and shown here.
  try {
    await deleteDocument(VISITAS, visitaId);
    showSuccess("GENERIC_SUCCESS_ELIMINAR", ["Visita eliminada."]);
  } catch (error) {
    showError("GENERIC_ERROR_ELIMINAR", [mensajeDeError(error)]);
  }
}
