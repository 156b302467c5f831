import type { UsuarioNuevo } from "#domain/identidad/funciones";
import { type CambiosDeRol, conPermisos, idDeRolNuevo } from "#domain/permisos/edicionRol";
import { permissionsOfRole } from "#domain/permisos/permisos";
import type { Rol } from "#domain/permisos/roles";
import { backendDb } from "../data";
import { callServer } from "./callServer";

/** The people of the company and their roles. The lists on every screen follow by themselves. */

export async function crearUsuario(
  persona: UsuarioNuevo,
  requestId: string,
  anteriores: readonly string[],
): Promise<void> {
  await callServer("crearUsuario", { ...persona, requestId, anteriores });
}

export async function cambiarClaveUsuario(
  usuarioId: string,
  password: string,
  requestId: string,
): Promise<void> {
  await callServer("cambiarClaveUsuario", { usuarioId, password, requestId });
}

export async function crearRol(
  { lugar, nombre, permisos, ...resto }: CambiosDeRol & { lugar: string },
  roles: readonly Rol[],
): Promise<void> {
  const id = idDeRolNuevo(
    lugar,
    roles.map((rol) => rol.id),
  );
  const rol = { ...resto, nombre, expenseAccounts: [...resto.expenseAccounts] };
  await backendDb.write((batch) =>
    batch.create("roles", id, { ...rol, permissions: conPermisos([], permisos) }),
  );
}

/** Two people may be at one role: what one of them gives doesn't take back what the other has taken. */
export async function cambiarRol(id: string, { permisos, ...resto }: Partial<CambiosDeRol>): Promise<void> {
  await backendDb.transaction(async (transaction) => {
    const guardado = await transaction.get("roles", id);
    if (!guardado) throw new Error("El rol ya no existe.");
    const { expenseAccounts, ...campos } = resto;
    transaction.update("roles", id, {
      ...campos,
      ...(expenseAccounts && { expenseAccounts: [...expenseAccounts] }),
      ...(permisos && { permissions: conPermisos(permissionsOfRole(guardado), permisos) }),
    });
  });
}

export async function eliminarRol(id: string): Promise<void> {
  await backendDb.write((batch) => batch.delete("roles", id));
}
