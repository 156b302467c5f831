import { startStreamAnew } from "../documents/ordersStream";
import type { Reader } from "../documents/transaction";
import { pictureAddress } from "../files/uploads";
import { changePassword } from "../identity/accounts";
import { hashPassword, randomPassword } from "../identity/passwords";
import type { ProjectHost } from "../project";
import { Refusal } from "../refusal";
import { serverTime } from "../serverClock";
import { construirEmpresa } from "./construir";
import type { DatosEmpresa } from "./datos/datos";
import { puedeEntrar } from "./datos/personas";
import { ROLES } from "./datos/roles";

/** How somebody of the new company signs in. The password is known nowhere else. */
export interface Acceso {
  usuario: string;
  clave: string;
  rol: string;
  activo: boolean;
}

/** Somebody works there already. */
export class ProyectoOcupado extends Refusal {
  constructor() {
    super("failed-precondition", "El proyecto ya tiene usuarios.");
  }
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
  const exigirVacio = async (reader: Reader) => {
    if (reemplazar || (await reader.count("usuarios")) === 0) return;
    throw new ProyectoOcupado();
  };
  await exigirVacio(store);
  const accesos = Object.entries(datos.personas)
    .filter(([, persona]) => puedeEntrar(persona))
    .map(([usuario, { rol, perfil }]) => ({
      usuario,
      clave: randomPassword(),
      rol: ROLES[rol]?.nombre ?? rol,
      activo: perfil?.activo !== false,
    }));
  const claves = cifrarClaves(accesos.map(({ clave }) => clave));
  const empresa = await construirEmpresa(datos, {
    project,
    settings,
    ahora: serverTime(),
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
  await host.adopt(empresa.historia, exigirVacio);
  if (reemplazar) await startStreamAnew(store);
  await orders.publish();
  return accesos;
}

/** Whoever signs in meanwhile stands behind these and not behind all of them. */
const HASHES_A_LA_VEZ = 2;

/** Runs beside the main thread, while the company is being made. */
async function cifrarClaves(claves: readonly string[]): Promise<string[]> {
  const hashes: string[] = [];
  for (let i = 0; i < claves.length; i += HASHES_A_LA_VEZ) {
    hashes.push(
      ...(await Promise.all(claves.slice(i, i + HASHES_A_LA_VEZ).map((clave) => hashPassword(clave)))),
    );
  }
  return hashes;
}
