/*
 * Reads the kept session as untyped text and rebuilds it field by field, so that callers get
 * either a trimmed user with a known kind of role or null.
 */
import { roleFromName } from "#domain/permisos/categoriaRol";
import type { SesionAplicacion } from "#domain/permisos/roles";
import { esRegistro } from "#domain/registro";
import { deviceStorages, parseJson, STORED_SESSION_KEY } from "../data";

/** The session that this tab, or else this device, has kept; null when there is none that can be read. */
export function leerSesionGuardada(): SesionAplicacion | null {
  const storages = deviceStorages();
  if (!storages) return null;
  // Empty or refused tab storage falls through to the device.
  const stored = parseJson(readText(storages.session) || readText(storages.local));
  if (!esRegistro(stored)) return null;
  const user = texto(stored.user);
  const roleId = texto(stored.roleId);
  const displayName = texto(stored.displayName);
  const role = texto(stored.role) || roleId;
  if (user === "" || role === "") return null;
  // Optional fields are left out when empty, rather than kept as empty texts.
  return { user, role: roleFromName(role), ...(roleId && { roleId }), ...(displayName && { displayName }) };
}

function readText(storage: Storage): string | null {
  try {
    return storage.getItem(STORED_SESSION_KEY);
  } catch {
    return null;
  }
}

/**
 * Anything that isn't text counts as missing.
 */
function texto(valor: unknown): string {
  return typeof valor === "string" ? valor.trim() : "";
}
