import type { UsuarioNuevo } from "#domain/identidad/funciones";
import { type CambiosDeRol, conPermisos } from "#domain/permisos/edicionRol";
import { permissionsOfRole } from "#domain/permisos/permisos";
import { aTexto } from "#domain/texto";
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

/** `enviados`: the names under which it was sent before. One of them may have arrived, and is this role. */
export async function crearRol(
  id: string,
  { permisos, ...resto }: CambiosDeRol,
  enviados: readonly string[],
): Promise<void> {
  const rol = {
    ...resto,
    expenseAccounts: [...resto.expenseAccounts],
    permissions: conPermisos([], permisos),
  };
  await backendDb.transaction(async (transaction) => {
    const guardado = await transaction.get("roles", id);
    if (guardado && enviados.includes(aTexto(guardado.nombre))) transaction.set("roles", id, rol);
    else transaction.create("roles", id, rol);
  });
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
