import { normalizeRole, type Rol } from "#domain/permisos/roles";
import { backendDb, waitForAuthReady } from "../../data";
import { cacheRole, clearCachedRole, readCachedRole } from "./roleCache";

/** The role with this id, from the device if it was confirmed lately; null when there is none. */
export async function cargarRolPorId(roleId: string): Promise<Rol | null> {
  const id = roleId.trim();
  if (id === "") return null;
  const cached = readCachedRole(id);
  if (cached) return cached;
  await waitForAuthReady();
  const data = await backendDb.get("roles", id);
  if (!data) {
    clearCachedRole(id);
    return null;
  }
  const rol = normalizeRole({ ...data, id });
  cacheRole(rol);
  return rol;
}
