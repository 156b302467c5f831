import { type DocumentRecord, decodeFields, type Json } from "#domain/documents";
import type { ReglaRemuneracion } from "#domain/incentivos/remuneracion";
import { esRegistro } from "#domain/registro";
import { BackendError } from "../../backend";
import { backendDb, downloadStorageText, waitForAuthReady } from "../../data";
import type { ModoSnapshotKpi } from "../carga/datosDeVista";

/**
 * The company's published figures, as far as the root goes by them: the lists that come with them, and which edition
 * they are. A company that hasn't published any has none, and nobody waits for them.
 */
export interface SnapshotKpi {
  /** Differs whenever the figures or the cards do. */
  revision: string;
  definitionsRevision: number;
  definitions: DocumentRecord[];
  users: DocumentRecord[];
  clients: DocumentRecord[];
  catalog: DocumentRecord[];
  remunerationRules: readonly ReglaRemuneracion[];
}

const CARPETA = "historical_snapshots/default/kpi_analytics";
const DESCARGA_MS = 60_000;
/** The document that names the present edition. */
const EDICION = ["kpi_analytics", "revision"] as const;

interface Archivo {
  generation: string;
  dataRevision: number;
  definitionsRevision: number;
  collections: { remunerationRules?: ReglaRemuneracion[] } & {
    [Lista in "definitions" | "users" | "clients" | "catalog"]?: {
      id: string;
      data: { [campo: string]: Json };
    }[];
  };
}

/** Null: there are none. The dashboard has a file of its own, with the company's totals only. */
export async function cargarSnapshotKpi(modo: ModoSnapshotKpi): Promise<SnapshotKpi | null> {
  // Known before any file is asked for: a company without figures has no edition of them.
  if (!(await backendDb.get(...EDICION))) return null;
  const nombre = modo === "full" ? "latest" : "dashboard";
  try {
    const archivo: Archivo = JSON.parse(
      await downloadStorageText(`${CARPETA}/${nombre}.json`, undefined, DESCARGA_MS),
    );
    const { generation, dataRevision, definitionsRevision = 0, collections } = archivo;
    const lista = (campo: "definitions" | "users" | "clients" | "catalog") =>
      (collections[campo] ?? []).map(({ id, data }) => ({ id, data: decodeFields(data) }));
    return {
      revision: claveDeEdicion({ generation, revision: dataRevision, definitionsRevision }),
      definitionsRevision,
      definitions: lista("definitions"),
      users: lista("users"),
      clients: lista("clients"),
      catalog: lista("catalog"),
      remunerationRules: collections.remunerationRules ?? [],
    };
  } catch (error) {
    if (error instanceof BackendError && error.code === "storage/object-not-found") return null;
    throw error;
  }
}

/** Tells of every new edition, and of the present one at the start. */
export function seguirRevisionKpi(
  alPublicar: (revision: string) => void,
  alFallar: (error: unknown) => void,
): () => void {
  let abierto = true;
  let detener: () => void = () => undefined;
  waitForAuthReady().then(() => {
    if (!abierto) return;
    detener = backendDb.listenDocument(
      ...EDICION,
      ({ data }) => {
        if (esRegistro(data)) alPublicar(claveDeEdicion(data));
      },
      alFallar,
    );
  }, alFallar);
  return () => {
    abierto = false;
    detener();
  };
}

function claveDeEdicion(edicion: {
  generation?: unknown;
  revision?: unknown;
  definitionsRevision?: unknown;
}) {
  const { generation, revision, definitionsRevision } = edicion;
  return [generation, revision, definitionsRevision].map((parte) => parte || 0).join(":");
}
