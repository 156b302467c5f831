import { startStreamAnew } from "../documents/ordersStream";
import { pictureAddress } from "../files/uploads";
import { changePassword } from "../identity/accounts";
import { hashPassword, randomPassword } from "../identity/passwords";
import type { ProjectHost } from "../project";
import { Refusal } from "../refusal";
import { serverTime } from "../serverClock";
import { construirEmpresa } from "./construir";
import type { DatosEmpresa } from "./datos/datos";
import { ROLES } from "./datos/roles";

/** How somebody of the new company signs in. The password is known nowhere else. */
export interface Acceso {
  usuario: string;
  clave: string;
  rol: string;
  activo: boolean;
}

/**
 * Puts a demo company into a project. Refused where somebody works already, unless what is there is to go: then devices
 * load all orders anew.
 */
export async function llenarProyecto(
  host: ProjectHost,
  datos: DatosEmpresa,
  { reemplazar }: { reemplazar: boolean },
): Promise<Acceso[]> {
  const { project, settings, store, orders, uploads } = host;
  const accesos = Object.entries(datos.personas).map(([usuario, { rol, perfil }]) => ({
    usuario,
    clave: randomPassword(),
    rol: ROLES[rol]?.nombre ?? rol,
    activo: perfil?.activo !== false,
  }));
  const claves = cifrarClaves(accesos.map(({ clave }) => clave));
  const empresa = await construirEmpresa(datos, {
    ...{ project, settings, ahora: serverTime() },
    async subir(actor, path, imagen) {
      const key = await uploads.store(actor, path, imagen, "private, max-age=31536000, immutable");
      return pictureAddress(project, path, key);
    },
  });
  const hashes = await claves;
  await empresa.store.commit(async (tx) => {
    for (const [i, { usuario }] of accesos.entries()) {
      const secreto = await tx.get("usuarios_secretos", usuario);
      await changePassword(tx, String(secreto?.authUid), hashes[i] ?? "");
    }
  });
  await host.adopt(empresa.historia, async (tx) => {
    if (reemplazar || (await tx.count("usuarios")) === 0) return;
    throw new Refusal("failed-precondition", "El proyecto ya tiene usuarios.");
  });
  if (reemplazar) await startStreamAnew(store);
  await orders.publish();
  return accesos;
}

/**
 * Runs beside the main thread, while the company is being made. One after the other: all at once they would take the
 * threads that read files, and no page would be served meanwhile.
 */
async function cifrarClaves(claves: readonly string[]): Promise<string[]> {
  const hashes: string[] = [];
  for (const clave of claves) hashes.push(await hashPassword(clave));
  return hashes;
}
