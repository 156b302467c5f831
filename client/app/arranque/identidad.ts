import type { Fields } from "#domain/documents";
import { findUserInList, resolveUserDisplayName } from "#domain/identidad/usuario";
import { roleFromName } from "#domain/permisos/categoriaRol";
import type { SesionAplicacion } from "#domain/permisos/roles";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import {
  backendAuth,
  backendDb,
  deviceStorages,
  parseJson,
  STORED_SESSION_KEY,
  waitForAuthReady,
} from "../../data";
import { cambiar, raiz } from "../estado/raiz";
import { conPropio, normalizarUsuario } from "../estado/registros";
import { revocarSesion, seguirCierreAjeno } from "./cierre";

let adelantada: { usuarioId: string; respuesta: Promise<boolean | null> } | null = null;

/** The way to the server and back takes as long as the module's code takes to start: both begin together. */
export function adelantarIdentidad(usuarioId: string): void {
  const respuesta = preguntarIdentidad(usuarioId);
  // Whoever asks for it hears of the failure.
  respuesta.catch(() => undefined);
  adelantada = { usuarioId, respuesta };
}

/** Whether the account that the server knows still belongs to the session; null while it can't be said. */
export function validarIdentidadSesion(usuarioId: string): Promise<boolean | null> {
  const previa = adelantada;
  adelantada = null;
  return previa?.usuarioId === usuarioId ? previa.respuesta : preguntarIdentidad(usuarioId);
}

async function preguntarIdentidad(usuarioId: string): Promise<boolean | null> {
  if (usuarioId.trim() === "") return false;
  await waitForAuthReady();
  const cuenta = backendAuth.currentUser;
  // Whoever has to ask again is kept waiting before an empty page: the session is watched anyway.
  return cuenta && perteneceA(await backendDb.get("auth_users", cuenta.uid, { once: true }), usuarioId);
}

function perteneceA(indice: Fields | null, usuarioId: string): boolean {
  return indice !== null && indice.active !== false && aTexto(indice.userId).trim() === usuarioId.trim();
}

/**
 * Ends the session at once when its account is switched off, given to somebody else or signed out elsewhere. It follows
 * the person's own profile too: not every view follows the list of people, and his role and what he may see stand there.
 */
export function vigilarIdentidad(usuarioId: string): () => void {
  let seguidos: (() => void)[] = [];
  const soltar = () => {
    for (const dejar of seguidos) dejar();
    seguidos = [];
  };
  const sigueAbierta = () => raiz().sesion.sesion?.user === usuarioId;
  const dejarCuenta = backendAuth.onChange((cuenta) => {
    soltar();
    if (!cuenta) {
      // Also when the server had ended it before this began: the page opens with what the device has.
      if (sigueAbierta()) seguirCierreAjeno();
      return;
    }
    const seguir = (coleccion: string, id: string, alCambiar: (data: Fields | null) => void) =>
      backendDb.listenDocument(
        coleccion,
        id,
        ({ data, fromCache }) => !fromCache && sigueAbierta() && alCambiar(data),
        (error) => console.warn("[Auth] No fue posible observar la identidad activa:", error),
      );
    seguidos = [
      seguir("auth_users", cuenta.uid, (data) => {
        if (!perteneceA(data, usuarioId)) revocarSesion({ avisar: true });
      }),
      seguir("usuarios", usuarioId, (data) => {
        if (!data) return;
        const propio = normalizarUsuario({ ...data, id: usuarioId });
        cambiar("personas", { usuarios: conPropio(raiz().personas.usuarios, propio) });
      }),
    ];
  });
  return () => {
    dejarCuenta();
    soltar();
  };
}

/** The session goes along when the person gets another role or name. */
export function alinearSesion(): void {
  const { sesion } = raiz().sesion;
  const usuario = sesion && findUserInList(raiz().personas.usuarios, sesion.user);
  const roleId = aTexto(usuario?.roleId).trim();
  if (!sesion || roleId === "") return;
  const alineada: SesionAplicacion = {
    ...sesion,
    roleId,
    role: roleFromName(roleId),
    displayName: resolveUserDisplayName(usuario, sesion.displayName || sesion.user),
  };
  const igual =
    alineada.roleId === sesion.roleId &&
    alineada.role === sesion.role &&
    alineada.displayName === sesion.displayName;
  if (igual) return;
  cambiar("sesion", { sesion: alineada });
  guardarSesion(alineada, { recordar: null });
}

/** `recordar` null: as it was chosen when the session was opened. */
export function guardarSesion(sesion: SesionAplicacion, { recordar }: { recordar: boolean | null }): void {
  const almacenes = deviceStorages();
  if (!almacenes) return;
  const texto = JSON.stringify(sesion);
  try {
    const recordada = recordar ?? esDe(sesion.user, almacenes.local.getItem(STORED_SESSION_KEY));
    if (recordada) almacenes.local.setItem(STORED_SESSION_KEY, texto);
    else if (recordar === false) almacenes.local.removeItem(STORED_SESSION_KEY);
  } catch (error) {
    console.warn("[Auth] No fue posible actualizar la sesión persistente:", error);
  }
  try {
    almacenes.session.setItem(STORED_SESSION_KEY, texto);
  } catch (error) {
    console.warn("[Auth] No fue posible actualizar la sesión temporal:", error);
  }
}

/** The device may keep the session of somebody who signed in in another tab. */
function esDe(usuarioId: string, guardada: string | null): boolean {
  const sesion = parseJson(guardada);
  return esRegistro(sesion) && sesion.user === usuarioId;
}
