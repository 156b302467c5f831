import { normalizeRole, type Rol } from "#domain/permisos/roles";
import { esRegistro } from "#domain/registro";
import { deviceStorages, getRuntimeMode, parseJson } from "../../data";

/**
 * The roles that this device saw confirmed, so that a session opens with its rights before the server answers.
 * After seven days without a confirmation they grant nothing any more.
 */
export const ROLE_CACHE_TTL_MS = 604_800_000;

const currentKey = (roleId: string) => `app_scope:assigned_role_v3:${companyOf()}${roleId}`;
/** The demo company's roles are others under the same names. */
const companyOf = () => (getRuntimeMode() === "demo" ? "demo:" : "");
/** Earlier versions kept the role for the tab only, without a time. */
const olderKey = (roleId: string) => `app_assigned_role_v2:${roleId}`;

export function readCachedRole(roleId: string): Rol | null {
  const id = roleId.trim();
  const storages = deviceStorages();
  if (!storages || id === "") return null;
  const { local, session } = storages;
  try {
    const ofTab = readEntry(session.getItem(currentKey(id)), id, ROLE_CACHE_TTL_MS);
    if (ofTab) return ofTab;

    const text = local.getItem(currentKey(id));
    const ofDevice = readEntry(text, id, ROLE_CACHE_TTL_MS);
    if (ofDevice && text) {
      session.setItem(currentKey(id), text);
      return ofDevice;
    }

    const older = readEntry(session.getItem(olderKey(id)), id);
    if (!older) return null;
    cacheRole(older);
    session.removeItem(olderKey(id));
    return older;
  } catch {
    return null; // Without storage the server's answer is waited for.
  }
}

export function cacheRole(rol: Rol): void {
  const storages = deviceStorages();
  const id = rol.id.trim();
  if (!storages || id === "") return;
  const text = JSON.stringify({ ...rol, guardadoEn: Date.now() });
  try {
    storages.session.setItem(currentKey(id), text);
    storages.local.setItem(currentKey(id), text);
  } catch {
    // Storage is full or refused: the next session waits for the server.
  }
}

export function clearCachedRole(roleId: string): void {
  const storages = deviceStorages();
  const id = roleId.trim();
  if (!storages || id === "") return;
  try {
    for (const storage of [storages.session, storages.local]) {
      storage.removeItem(currentKey(id));
      storage.removeItem(olderKey(id));
    }
  } catch {
    // Refused storage holds nothing to remove.
  }
}

/** The key says whose entry it is: an id inside the text may be wrong. */
function readEntry(text: string | null, id: string, maxAgeMs?: number): Rol | null {
  const entry = parseJson(text);
  if (!esRegistro(entry)) return null;
  if (maxAgeMs !== undefined) {
    const ageMs = Date.now() - Number(entry.guardadoEn);
    if (!Number.isFinite(ageMs) || ageMs > maxAgeMs) return null;
  }
  return normalizeRole({ ...entry, id });
}
