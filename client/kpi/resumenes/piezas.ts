import type { DocumentRecord } from "#domain/documents";
import { InFlight } from "../../base/inFlight";
import { isRefusal } from "../../base/refusal";
import {
  cederAlPlanificador,
  downloadStorageText,
  readCachedValue,
  scopedStorageKey,
  writeCachedValue,
} from "../../data";
import { CARPETA, DESCARGA_MS, leerDocumentos } from "./archivos";
import { type KpiAnalyticsSnapshot, LISTAS_LARGAS, type ListaLarga, type PiezaDeLista } from "./instantanea";

/**
 * What is too much for every device to load: figures of single months, clients and products, and long lists. Each piece
 * stays on the device until the server names another version of it, so nothing is downloaded twice.
 */

interface PiezaGuardada {
  version: string;
  texto: string;
}

const enCurso = new InFlight<string>();

/** The text of a piece in this version, or the one of the device while the server can't be reached. */
export function leerPieza(ruta: string, version: string): Promise<string> {
  const clave = scopedStorageKey(`kpi_piece_v1:${ruta}`);
  return enCurso.share(`${clave}:${version}`, async () => {
    const guardada = leerGuardada(await readCachedValue(clave));
    if (guardada?.version === version) return guardada.texto;
    try {
      const texto = await downloadStorageText(`${CARPETA}/${ruta}.json`, undefined, DESCARGA_MS);
      await writeCachedValue(clave, { version, texto } satisfies PiezaGuardada);
      return texto;
    } catch (error) {
      if (!guardada || isRefusal(error)) throw error;
      console.warn(`[KPI Snapshot] Se conserva la copia local de ${ruta}.`, error);
      return guardada.texto;
    }
  });
}

function leerGuardada(valor: unknown): PiezaGuardada | null {
  const { version, texto }: Partial<PiezaGuardada> = Object(valor);
  return typeof version === "string" && typeof texto === "string" ? { version, texto } : null;
}

/** Codes of clients and products may hold any sign. */
export function enRuta(codigo: string): string {
  return encodeURIComponent(codigo);
}

/** The figures with their long lists. Each piece is parsed by itself: thousands of records would hold the page. */
export async function conListas<Instantanea extends KpiAnalyticsSnapshot>(
  instantanea: Instantanea,
): Promise<Instantanea> {
  const data = { ...instantanea.data };
  for (const lista of LISTAS_LARGAS) {
    const piezas = instantanea.pieces[lista];
    if (piezas) data[lista] = await leerLista(lista, piezas, instantanea.generation);
  }
  return { ...instantanea, data };
}

/** What is in use, by the versions that it is made of. */
interface EnUso<Contenido> {
  version: string;
  contenido: Promise<Contenido>;
}

/**
 * An unchanged list stays the very same one, and so do the records of a changed one: all that was worked out from them
 * is good for the next edition, too.
 */
function reutilizar<Contenido>(
  enUso: Map<string, EnUso<Contenido>>,
  clave: string,
  version: string,
  leer: () => Promise<Contenido>,
): Promise<Contenido> {
  const conocido = enUso.get(clave);
  if (conocido?.version === version) return conocido.contenido;
  const contenido = leer();
  enUso.set(clave, { version, contenido });
  contenido.catch(() => {
    if (enUso.get(clave)?.contenido === contenido) enUso.delete(clave);
  });
  return contenido;
}

const listas = new Map<string, EnUso<DocumentRecord[]>>();
const partes = new Map<string, EnUso<DocumentRecord[]>>();

function leerLista(
  lista: ListaLarga,
  piezas: readonly PiezaDeLista[],
  generation: string,
): Promise<DocumentRecord[]> {
  const versiones = JSON.stringify([generation, piezas]);
  return reutilizar(listas, scopedStorageKey(lista), versiones, async () => {
    const leidas = await Promise.all(piezas.map((pieza) => leerParte(pieza, generation)));
    return leidas.flat().sort((a, b) => (a.id < b.id ? -1 : 1));
  });
}

function leerParte({ path, version }: PiezaDeLista, generation: string): Promise<DocumentRecord[]> {
  const propia = `${generation}:${version}`;
  return reutilizar(partes, scopedStorageKey(path), propia, async () => {
    const texto = await leerPieza(path, propia);
    await cederAlPlanificador();
    return leerDocumentos(JSON.parse(texto).documents);
  });
}

/** As it is kept on the device, where its lists lie already. */
export function sinListas<Instantanea extends KpiAnalyticsSnapshot>(instantanea: Instantanea): Instantanea {
  const data = { ...instantanea.data };
  for (const lista of LISTAS_LARGAS) if (instantanea.pieces[lista]) data[lista] = [];
  return { ...instantanea, data };
}
