import type { DocumentoDeConfiguracion } from "#domain/configuracion/permisos";
import { type Fields, serverTime, type Value } from "#domain/documents";
import type { Numeracion } from "#domain/pedidos/numeracion";
import { RuleFailure } from "#domain/ruleFailure";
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

/** By session: user and role. They change rarely, so they are read once and then kept in step with what is saved. */
const catalogosCargados = new Map<string, CatalogosMaestros>();
const catalogosEnCurso = new InFlight<CatalogosMaestros>();

export function catalogosDeSesion(claveSesion: string): CatalogosMaestros | undefined {
  return catalogosCargados.get(claveSesion);
}

export async function cargarCatalogosMaestros(claveSesion: string): Promise<CatalogosMaestros> {
  const cargados = catalogosCargados.get(claveSesion);
  if (cargados) return cargados;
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
  const items = (await backendDb.get("configuracion", documento))?.items;
  return Array.isArray(items) ? items : [];
}

/**
 * Saves one of the lists and answers both as they stand for the session. Whoever hasn't seen the stored list, because
 * it was slow or failed to load, would save his few entries over all the others.
 */
export async function guardarCatalogoMaestro(
  claveSesion: string,
  catalogo: keyof CatalogosMaestros,
  items: readonly Value[],
): Promise<CatalogosMaestros> {
  const vistos = catalogosCargados.get(claveSesion);
  const cargados = vistos ?? (await cargarCatalogosMaestros(claveSesion));
  if (!vistos && cargados[catalogo].length > 0) {
    throw new RuleFailure("La lista se acaba de cargar. Revísala y repite el cambio.");
  }
  await backendDb.write((batch) => batch.merge("configuracion", DOCUMENTOS[catalogo], { items: [...items] }));
  const catalogos = { ...(catalogosCargados.get(claveSesion) ?? cargados), [catalogo]: items };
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

/** Changes only these fields of a document of settings. */
export async function cambiarConfiguracion(
  documento: DocumentoDeConfiguracion,
  campos: Fields,
): Promise<void> {
  await backendDb.write((batch) => batch.merge("configuracion", documento, campos));
}
