import type { DocumentRecord } from "#domain/documents";
import type { ReglaRemuneracion } from "#domain/incentivos/remuneracion";
import type { Edicion } from "#domain/kpi/resumenes/registros";
import { esRegistro } from "#domain/registro";

/** The company's published figures as they are held here, with the lists that come along. */
export interface KpiAnalyticsSnapshot extends Edicion {
  version: 4;
  data: KpiSnapshotData;
  /** The months with figures, each with the edition in which it last changed. */
  months: { [mes: string]: number };
  /** Where the long lists lie, and in which version. */
  pieces: { [Lista in ListaLarga]?: readonly PiezaDeLista[] };
}

export type KpiAnalyticsRevision = Edicion;

export const LISTAS_LARGAS = ["clients", "catalog", "dailyRouteKpis"] as const;
export type ListaLarga = (typeof LISTAS_LARGAS)[number];

export interface PiezaDeLista {
  path: string;
  version: string;
}

interface KpiSnapshotData {
  summaries: readonly DocumentRecord[];
  products: readonly DocumentRecord[];
  dimensions: readonly DocumentRecord[];
  clients: readonly DocumentRecord[];
  zones: readonly DocumentRecord[];
  catalog: readonly DocumentRecord[];
  definitions: readonly DocumentRecord[];
  manualRegisters: readonly DocumentRecord[];
  users: readonly DocumentRecord[];
  remunerationRules: readonly ReglaRemuneracion[];
  achievements: readonly object[];
  commercialRules: object;
  strategyExclusions: object;
  dailyRouteKpis: readonly DocumentRecord[];
}

/** Everything but the figures themselves: for screens that work their own out. */
export interface KpiContextProjection extends KpiAnalyticsSnapshot {
  contextProjectionVersion: 1;
}

/** Who works here and what he is paid: small enough to be there before all else. */
export interface KpiPresentationContext extends Edicion {
  projectionVersion: 1;
  users: readonly DocumentRecord[];
  remunerationRules: readonly ReglaRemuneracion[];
}

/** The published object that a copy comes from. */
export function snapshotObjectKey({ generation, revision, objectGeneration }: Edicion): string {
  return [generation, revision, objectGeneration].join(":");
}

/** Differs whenever the figures or the cards do. */
export function snapshotRevisionKey(edicion: Edicion): string {
  return `${snapshotObjectKey(edicion)}:${edicion.definitionsRevision || 0}`;
}

export function isNewerOrSameSnapshot(a: Edicion, b: Edicion): boolean {
  if (a.generatedAtMillis !== b.generatedAtMillis) return a.generatedAtMillis > b.generatedAtMillis;
  if (a.revision !== b.revision) return a.revision > b.revision;
  return (a.definitionsRevision || 0) >= (b.definitionsRevision || 0);
}

const LISTAS_DE_FIGURAS = ["summaries", "products", "dimensions", "clients", "zones"];
const LISTAS_DE_CONTEXTO = [
  "catalog",
  "definitions",
  "manualRegisters",
  "users",
  "remunerationRules",
  "achievements",
  "dailyRouteKpis",
];

/** Copies on the device may be of an earlier version of the application, or spoiled. */
export function isValidStoredSnapshot(guardada: unknown): guardada is KpiAnalyticsSnapshot {
  if (!esRegistro(guardada) || !esRegistro(guardada.data) || guardada.version !== 4) return false;
  const { data, months, pieces } = guardada;
  const completa = LISTAS_DE_FIGURAS.every((lista) => Array.isArray(data[lista]));
  return esEdicion(guardada) && completa && esRegistro(months) && esRegistro(pieces);
}

export function isValidStoredContext(guardada: unknown): guardada is KpiContextProjection {
  if (!isValidStoredSnapshot(guardada)) return false;
  const { data }: { data: { [lista: string]: unknown } } = { data: { ...guardada.data } };
  return (
    Reflect.get(guardada, "contextProjectionVersion") === 1 &&
    LISTAS_DE_CONTEXTO.every((lista) => Array.isArray(data[lista])) &&
    ["commercialRules", "strategyExclusions"].every((campo) => esRegistro(data[campo]))
  );
}

export function isValidPresentationContext(guardado: unknown): guardado is KpiPresentationContext {
  if (!esRegistro(guardado) || guardado.projectionVersion !== 1 || !esEdicion(guardado)) return false;
  const { users, remunerationRules } = guardado;
  return (
    Array.isArray(users) &&
    users.every(
      (usuario) => esRegistro(usuario) && typeof usuario.id === "string" && esRegistro(usuario.data),
    ) &&
    Array.isArray(remunerationRules) &&
    remunerationRules.every(esRegistro)
  );
}

function esEdicion({ generation, revision, generatedAtMillis }: { [campo: string]: unknown }): boolean {
  return (
    typeof generation === "string" &&
    generation.trim() !== "" &&
    Number.isFinite(revision) &&
    typeof generatedAtMillis === "number" &&
    generatedAtMillis > 0
  );
}
