import type { DirectorioAccesosPos } from "#domain/punto-venta/funciones";
import { claveFuentePos, escribirFuenteConfirmada, leerFuenteConfirmada } from "./fuente";
import { fusionarAccesos } from "./fusion";
import { llamarPos } from "./llamar";

/** One question a page: the directory is long, and what changes in it here is known. */
const directorios = new Map<string, Promise<DirectorioAccesosPos>>();

/** The cashiers and their profiles; without a network those that the device knows. */
export async function consultarAccesosPos(): Promise<DirectorioAccesosPos> {
  const clave = claveFuentePos();
  const conocido = directorios.get(clave);
  if (conocido) return conocido;
  const pedido = pedirDirectorio(clave);
  directorios.set(clave, pedido);
  try {
    return await pedido;
  } catch (error) {
    if (directorios.get(clave) === pedido) directorios.delete(clave);
    throw error;
  }
}

async function pedirDirectorio(clave: string): Promise<DirectorioAccesosPos> {
  const locales = (await leerFuenteConfirmada(clave))?.accesos;
  if (locales && !navigator.onLine) return locales;
  const respuesta = await llamarPos("CONSULTAR_ACCESOS", {});
  await escribirFuenteConfirmada(clave, (fuente) => fusionarAccesos(fuente, respuesta));
  return leerDirectorio(clave);
}

async function leerDirectorio(clave: string): Promise<DirectorioAccesosPos> {
  const accesos = (await leerFuenteConfirmada(clave))?.accesos;
  if (!accesos) throw new Error("No se pudo leer el directorio local de cajeros.");
  return accesos;
}

/** After a confirmed change of a cashier or profile. */
export async function recordarDirectorioLocal(clave: string): Promise<void> {
  directorios.set(clave, Promise.resolve(await leerDirectorio(clave)));
}
