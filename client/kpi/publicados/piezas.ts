import type { DocumentRecord } from "#domain/documents";
import {
  cederAlPlanificador,
  downloadStorageText,
  readCachedValue,
  scopedStorageKey,
  writeCachedValue,
} from "../../data";
import { InFlight } from "../../data/base/inFlight";
import { isRefusal } from "../../data/base/refusal";
import { leerDocumentos } from "./archivos";
import { type KpiAnalyticsSnapshot, LISTAS_LARGAS, type PiezaDeLista } from "./instantanea";

/**
 * What is too much for every device to load: figures of single months, clients and products, and long lists. Each piece
 * stays on the device until the server names another version of it, so nothing is downloaded twice.
 */

const CARPETA = "historical_snapshots/default/kpi_analytics";
const DESCARGA_MS = 60_000;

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
    if (piezas) data[lista] = await leerLista(piezas, instantanea.generation);
  }
  return { ...instantanea, data };
}

async function leerLista(piezas: readonly PiezaDeLista[], generation: string): Promise<DocumentRecord[]> {
  const leidas = await Promise.all(
    piezas.map(({ path, version }) => leerRegistros({ path, version: `${generation}:${version}` })),
  );
  return leidas.flat().sort((a, b) => (a.id < b.id ? -1 : 1));
}

/** The records in use: several copies of the figures share them, and those that didn't change stay the same. */
const enUso = new Map<string, { version: string; registros: Promise<DocumentRecord[]> }>();

function leerRegistros({ path, version }: PiezaDeLista): Promise<DocumentRecord[]> {
  const clave = scopedStorageKey(path);
  const conocidos = enUso.get(clave);
  if (conocidos?.version === version) return conocidos.registros;
  const registros = leerPieza(path, version).then(async (texto) => {
    await cederAlPlanificador();
    return leerDocumentos(JSON.parse(texto).documents);
  });
  enUso.set(clave, { version, registros });
  registros.catch(() => {
    if (enUso.get(clave)?.registros === registros) enUso.delete(clave);
  });
  return registros;
}

/** As it is kept on the device, where its lists lie already. */
export function sinListas<Instantanea extends KpiAnalyticsSnapshot>(instantanea: Instantanea): Instantanea {
  const data = { ...instantanea.data };
  for (const lista of LISTAS_LARGAS) if (instantanea.pieces[lista]) data[lista] = [];
  return { ...instantanea, data };
}
