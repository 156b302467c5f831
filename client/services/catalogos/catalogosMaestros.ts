import { conNombresCambiados, entradasDe } from "#domain/configuracion/entradas";
import type { ListaDeAjustes } from "#domain/configuracion/listas";
import type { DocumentoDeConfiguracion } from "#domain/configuracion/permisos";
import { type Fields, serverTime, type Value } from "#domain/documents";
import type { Numeracion } from "#domain/pedidos/numeracion";
import { InFlight } from "../../base/inFlight";
import { backendDb, waitForAuthReady } from "../../data";

/** The lists that products are described with, as the office writes them. */
export interface CatalogosMaestros {
  categorias: readonly Value[];
  presentaciones: readonly Value[];
}

export const CATALOGOS_VACIOS: CatalogosMaestros = { categorias: [], presentaciones: [] };

const DOCUMENTOS: Readonly<Record<keyof CatalogosMaestros, string>> = {
  categorias: "maestroCategorias",
  presentaciones: "maestroPresentaciones",
};

/** By session: user and role. What is known shows at once; whoever opens a screen with them has them read anew. */
const catalogosCargados = new Map<string, CatalogosMaestros>();
const catalogosEnCurso = new InFlight<CatalogosMaestros>();

export function catalogosDeSesion(claveSesion: string): CatalogosMaestros | undefined {
  return catalogosCargados.get(claveSesion);
}

export async function cargarCatalogosMaestros(claveSesion: string): Promise<CatalogosMaestros> {
  const cargados = catalogosCargados.get(claveSesion);
  if (cargados) return cargados;
  return releerCatalogosMaestros(claveSesion);
}

/** As they are by now: a product may have brought a new category along. */
export async function releerCatalogosMaestros(claveSesion: string): Promise<CatalogosMaestros> {
  return catalogosEnCurso.share(claveSesion, async () => {
    await waitForAuthReady();
    const [categorias, presentaciones] = await Promise.all([
      leerItems(DOCUMENTOS.categorias),
      leerItems(DOCUMENTOS.presentaciones),
    ]);
    const catalogos = { categorias, presentaciones };
    catalogosCargados.set(claveSesion, catalogos);
    return catalogos;
  });
}

async function leerItems(documento: string): Promise<readonly Value[]> {
  return itemsDe(await backendDb.get("configuracion", documento));
}

function itemsDe(guardado: Fields | null): readonly Value[] {
  return Array.isArray(guardado?.items) ? guardado.items : [];
}

/**
 * Changes one of the lists as it is stored now by what was added to and taken out of the one that this session shows,
 * and answers both as they stand then: others may have changed it since, or it was never loaded here.
 */
export async function guardarCatalogoMaestro(
  claveSesion: string,
  catalogo: keyof CatalogosMaestros,
  items: readonly Value[],
): Promise<CatalogosMaestros> {
  const vistos = catalogosCargados.get(claveSesion) ?? CATALOGOS_VACIOS;
  await waitForAuthReady();
  const documento = DOCUMENTOS[catalogo];
  const guardados = await backendDb.transaction(async (transaccion) => {
    const actuales = itemsDe(await transaccion.get("configuracion", documento));
    const siguientes = conNombresCambiados(actuales, vistos[catalogo], items);
    transaccion.merge("configuracion", documento, { items: siguientes });
    return siguientes;
  });
  // Read before they were saved, the lists would come back as they were.
  await catalogosEnCurso.get(claveSesion)?.catch(() => null);
  const catalogos = { ...(await cargarCatalogosMaestros(claveSesion)), [catalogo]: guardados };
  catalogosCargados.set(claveSesion, catalogos);
  return catalogos;
}

/** The server keeps the numbers that invoices have reached meanwhile, whatever the list says. */
export async function guardarMaestroNumeraciones(numeraciones: readonly Numeracion[]): Promise<void> {
  try {
    await backendDb.write((batch) =>
      batch.set("configuracion", "maestroNumeraciones", {
        numeraciones: [...numeraciones],
        updatedAt: serverTime,
      }),
    );
  } catch (cause) {
    throw new Error("Fallo al guardar la configuración de numeraciones en la base de datos.", { cause });
  }
}

/** A document of settings as it is on the server now; null when there is none yet. */
export async function leerConfiguracion(documento: DocumentoDeConfiguracion): Promise<Fields | null> {
  await waitForAuthReady();
  return backendDb.get("configuracion", documento);
}

/** Changes a list of settings as it is stored now: others may be at it, too. */
export async function cambiarListaDeAjustes(
  definicion: ListaDeAjustes,
  cambio: (lista: readonly Fields[]) => readonly Fields[],
): Promise<void> {
  const { documento, lista } = definicion;
  if (lista === undefined) throw new Error(`${documento} holds one record, and no list.`);
  await waitForAuthReady();
  await backendDb.transaction(async (transaccion) => {
    const guardada = entradasDe(definicion, await transaccion.get("configuracion", documento));
    transaccion.merge("configuracion", documento, { [lista]: [...cambio(guardada)] });
  });
}

/** Changes only these fields of a document of settings. */
export async function cambiarConfiguracion(
  documento: DocumentoDeConfiguracion,
  campos: Fields,
): Promise<void> {
  await backendDb.write((batch) => batch.merge("configuracion", documento, campos));
}
