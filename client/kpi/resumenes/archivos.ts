/*
 * Downloads the published JSON files from one storage folder and turns them into revision markers,
 * snapshots and document records. A caller first gets the marker, then hands it to the snapshot
 * download, which uses it to name the edition. Definitions follow the same pattern with a revision
 * number of their own. Each read goes through one helper with a time limit and a size limit. A bad
 * marker or main structure throws, while a missing optional list becomes empty. The last marker
 * request is kept in module state, so that callers close in time share it.
 */
import { type DocumentRecord, decodeFields, type Json } from "#domain/documents";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import type { ReglaRemuneracion } from "#domain/incentivos/remuneracion";
import { aNumero } from "#domain/numero";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { downloadStorageText, pageClock, recordStartupMetric } from "../../data";
import type { KpiAnalyticsRevision, KpiAnalyticsSnapshot } from "./instantanea";

/** The files in which the server publishes the figures, read and checked. */

export const CARPETA = "historical_snapshots/default/kpi_analytics";
export const DESCARGA_MS = 60_000;
/**
 * 128 MiB for figures, 8 MiB for definitions and 16 KiB for the two small revision files.
 */
const INSTANTANEA_BYTES = 134_217_728;
const DEFINICIONES_BYTES = 8_388_608;
const MARCADOR_BYTES = 16_384;

/**
 * Both fields stay unchecked until leerDocumentos has looked at them.
 */
interface RegistroPublicado {
  id: Json;
  data: Json;
}

type ListaPublicada = readonly RegistroPublicado[];

/** What the files may hold. Nothing of it is taken for granted. */
interface Archivo {
  /**
   * One type covers all four kinds of file, so each field is optional. The marker and the
   * definitions files carry `revision`, while a snapshot carries `dataRevision`.
   */
  version?: Json;
  scope?: Json;
  collection?: Json;
  generation?: Json;
  revision?: Json;
  dataRevision?: Json;
  generatedAtMillis?: Json;
  objectGeneration?: Json;
  definitionsRevision?: Json;
  definitions?: ListaPublicada;
  months?: { [mes: string]: number };
  pieces?: KpiAnalyticsSnapshot["pieces"];
  collections?: {
    remunerationRules?: ReglaRemuneracion[];
    achievements?: IncentiveRule[];
    commercialRules?: object;
    strategyExclusions?: object;
  } & { [Lista in ListaDeDocumentos]?: ListaPublicada };
}

/**
 * These lists go through leerDocumentos; the other collections get only a check of their outer
 * shape. A new list needs its name here and a line in downloadKpiSnapshot.
 */
type ListaDeDocumentos =
  | "summaries"
  | "products"
  | "dimensions"
  | "clients"
  | "zones"
  | "catalog"
  | "definitions"
  | "manualRegisters"
  | "users"
  | "dailyRouteKpis";

async function descargar(nombre: string, maxBytes: number): Promise<Archivo> {
  const texto = await downloadStorageText(`${CARPETA}/${nombre}`, undefined, DESCARGA_MS, maxBytes);
  // Broken JSON rejects here. Valid JSON that isn't a record becomes an empty object, so the
  // callers' own checks turn it down instead of failing on a property of null.
  const leido: unknown = JSON.parse(texto);
  return esRegistro(leido) ? leido : {};
}

/**
 * Counted from the start of the request, not from its answer: a marker asked for at 10,000 serves
 * until just before 12,000.
 */
const RECIENTE_MS = 2000;
let ultimo: { en: number; marcador: Promise<KpiAnalyticsRevision> } | null = null;

/** Which figures the server has now. */
export function fetchKpiRevision(): Promise<KpiAnalyticsRevision> {
  const marcador = leerMarcador();
  // The promise is stored before it settles, so whoever asks meanwhile waits for the same
  // download.
  ultimo = { en: pageClock(), marcador };
  return marcador;
}

/** As somebody has just found out: a notice of new figures makes several ask at once. */
export function recentKpiRevision(): Promise<KpiAnalyticsRevision> {
  const vale = ultimo && pageClock() - ultimo.en < RECIENTE_MS;
  // A shared request that failed isn't passed on: the caller starts another one.
  return vale && ultimo ? ultimo.marcador.catch(fetchKpiRevision) : fetchKpiRevision();
}

async function leerMarcador(): Promise<KpiAnalyticsRevision> {
  const leido = await descargar("revision.json", MARCADOR_BYTES);
  const generation = aTexto(leido.generation).trim();
  const revision = Number(leido.revision ?? 0);
  const generatedAtMillis = Number(leido.generatedAtMillis ?? 0);
  // A missing revision counts as 0 and is accepted, but a missing time also becomes 0 and is
  // refused. Writing the test as !(x > 0) refuses NaN too, which x <= 0 would let through.
  if (generation === "" || !Number.isFinite(revision) || !(generatedAtMillis > 0)) {
    throw new Error("El indicador de revisión KPI no contiene una versión válida.");
  }
  // Without an objectGeneration, one is joined from the other fields: "g7", 12 and 5000 give
  // "g7:12:5000". downloadKpiSnapshot joins them in the same order, and both must stay alike for
  // equal editions to be recognised.
  return {
    generation,
    revision,
    generatedAtMillis,
    objectGeneration: aTexto(leido.objectGeneration) || [generation, revision, generatedAtMillis].join(":"),
    definitionsRevision: aNumero(leido.definitionsRevision),
  };
}

export async function fetchDefinitionsRevision(): Promise<number> {
  const leido = await descargar("definitions-revision.json", MARCADOR_BYTES);
  const revision = Number(leido.revision ?? 0);
  if (!Number.isFinite(revision) || revision < 0) {
    throw new Error("El indicador de definiciones KPI no contiene una versión válida.");
  }
  return revision;
}

export async function downloadKpiDefinitions(revision: number): Promise<readonly DocumentRecord[]> {
  const leido = await descargar("definitions.json", DEFINICIONES_BYTES);
  // The number was read from another file, so a publication in between can make them differ.
  // Throwing keeps the records of one revision from being stored under the number of another.
  if (leido.version !== 1 || Number(leido.revision) !== revision) {
    throw new Error("La instantánea de definiciones KPI cambió durante la descarga.");
  }
  return leerDocumentos(leido.definitions);
}

/**
 * Accepted formats of the file; the snapshot that comes out is marked as version 4 whichever was
 * read.
 */
const VERSIONES = new Set([2, 3, 4]);

/** The figures without their long lists, which lie in files of their own. */
export async function downloadKpiSnapshot(
  marcador: KpiAnalyticsRevision,
  archivo = "latest.json",
  coleccion = "kpi_analytics",
): Promise<KpiAnalyticsSnapshot> {
  const pedido = pageClock();
  const leido = await descargar(archivo, INSTANTANEA_BYTES);
  // This measure includes JSON.parse, which runs inside descargar; the later "parse" measure
  // covers checking and decoding.
  recordStartupMetric(`${coleccion}:storage`, pedido);
  const comienzo = pageClock();
  const { scope, collection, collections, months, pieces } = leido;
  const generation = aTexto(leido.generation).trim();
  const generatedAtMillis = Number(leido.generatedAtMillis);
  // The collection must match the one asked for, so a dashboard file can't pass for the full
  // figures.
  const esSuya = VERSIONES.has(Number(leido.version)) && scope === "default" && collection === coleccion;
  if (!esSuya || !esRegistro(collections) || generation === "" || !(generatedAtMillis > 0)) {
    throw new Error("La instantánea analítica KPI tiene un formato inválido.");
  }
  const summaries = leerDocumentos(collections.summaries);
  // An edition without summaries is refused, so that a caller holding an older copy can keep it.
  if (summaries.length === 0) throw new Error("La instantánea analítica KPI está vacía.");
  const revision = aNumero(leido.dataRevision);
  // A sale may have been published since the marker was read: the file says itself what it is.
  const esDelMarcador = marcador.generatedAtMillis === generatedAtMillis && marcador.revision === revision;
  const { remunerationRules, achievements, commercialRules, strategyExclusions } = collections;
  // The marker's objectGeneration is used only when time and revision both match. With a marker at
  // revision 12 and a file at 13, the key is built from the file, or the newer figures would bear
  // the older edition's name.
  const instantanea: KpiAnalyticsSnapshot = {
    version: 4,
    generation,
    revision,
    generatedAtMillis,
    objectGeneration: esDelMarcador
      ? marcador.objectGeneration
      : [generation, revision, generatedAtMillis].join(":"),
    definitionsRevision: aNumero(leido.definitionsRevision, marcador.definitionsRevision),
    months: esRegistro(months) ? months : {},
    pieces: esRegistro(pieces) ? pieces : {},
    data: {
      summaries,
      products: leerDocumentos(collections.products),
      dimensions: leerDocumentos(collections.dimensions),
      clients: leerDocumentos(collections.clients),
      zones: leerDocumentos(collections.zones),
      catalog: leerDocumentos(collections.catalog),
      definitions: leerDocumentos(collections.definitions),
      manualRegisters: leerDocumentos(collections.manualRegisters),
      users: leerDocumentos(collections.users),
      remunerationRules: Array.isArray(remunerationRules) ? remunerationRules : [],
      achievements: Array.isArray(achievements) ? achievements : [],
      commercialRules: esRegistro(commercialRules) ? commercialRules : {},
      strategyExclusions: esRegistro(strategyExclusions) ? strategyExclusions : {},
      dailyRouteKpis: leerDocumentos(collections.dailyRouteKpis),
    },
  };
  recordStartupMetric(`${coleccion}:parse`, comienzo);
  return instantanea;
}

/** Records without an id, or that hold no fields, are left out. */
export function leerDocumentos(lista: ListaPublicada | undefined): DocumentRecord[] {
  if (!Array.isArray(lista)) return [];
  return lista.flatMap((registro) => {
    // Object(null) gives an empty object, so a null entry is dropped for want of an id instead of
    // throwing.
    const { id, data = null }: Partial<RegistroPublicado> = Object(registro);
    const esDocumento = typeof data === "object" && data !== null && !Array.isArray(data);
    // Trimming only tests for an empty id: " a " is kept with its spaces, while " " is dropped.
    return esDocumento && aTexto(id).trim() !== "" ? [{ id: aTexto(id), data: decodeFields(data) }] : [];
  });
}
