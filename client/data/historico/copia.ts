import type { DocumentRecord } from "#domain/documents";
import { readCachedValues, updateCachedValues, writeCachedValues } from "../dispositivo/arrayCache";
import { readScopedJson, scopedStorageKey, writeScopedJson } from "../dispositivo/scopedStorage";
import type { ChangeRecord } from "../feeds/changes";
import type { ClaveHistorica } from "./colecciones";

/**
 * A historical collection on the device: a base as it was certified, and the changes since then. So one more visit
 * doesn't write tens of thousands again. The manifest beside it says what the copy is worth.
 */
interface HistoricalManifestEntry {
  complete: boolean;
  count: number;
  /** The copy holds every change up to then. */
  cursorMillis: number;
  verifiedAt: number;
}

interface CopiaGuardada {
  documentos: DocumentRecord[];
  /** Null when nothing certifies the copy. */
  cursorMillis: number | null;
}

/** What is stored in one transaction with every change of the copy. */
interface Sello {
  /** Names the base. Whoever has read another one can't say up to when this copy is complete. */
  base: string;
  cursorMillis: number;
}

const MANIFIESTO = "app_historical_sync_manifest_v2";
/** Every change writes all changes since the base again: so many are enough. */
const CAMBIOS_POR_BASE = 500;

export class CopiaHistorica {
  private readonly claves: readonly [base: string, delta: string, sello: string];
  private sello: Sello | null = null;
  /** What the device would not take: it is written with the next change, and nothing later is certified before. */
  private pendientes: ChangeRecord[] = [];

  constructor(
    private readonly clave: ClaveHistorica,
    private readonly ahora: () => number,
  ) {
    const base = scopedStorageKey(`app_historical_raw_cache_v1:${clave}:default`);
    const delta = scopedStorageKey(`app_historical_delta_cache_v1:${clave}:default`);
    this.claves = [base, delta, `${base}:confirmed`];
  }

  async leer(): Promise<CopiaGuardada | null> {
    const [base, delta, sello] = await readCachedValues(this.claves);
    if (!Array.isArray(base)) return null;
    const documentos = conCambios(base, leerCambios(delta));
    this.sello = leerSello(sello);
    const entrada = leerManifiesto()[this.clave];
    const certificada = entrada?.complete && entrada.count === documentos.length && entrada.cursorMillis > 0;
    const cursor = certificada ? Math.min(entrada.cursorMillis, this.sello?.cursorMillis ?? Infinity) : null;
    return { documentos, cursorMillis: cursor };
  }

  /** First the copy, then what certifies it: a page may close in between. */
  async reemplazar(documentos: readonly DocumentRecord[], cursorMillis: number): Promise<void> {
    const [base, delta, sello] = this.claves;
    const siguiente = { base: crypto.randomUUID(), cursorMillis };
    const entradas = [[base, documentos] as const, [delta, []] as const, [sello, siguiente] as const];
    try {
      await writeCachedValues(entradas, { strict: true });
    } catch (error) {
      console.warn(`[Sync] No fue posible persistir la base local de ${this.clave}.`, error);
      return;
    }
    this.sello = siguiente;
    this.pendientes = [];
    this.certificar(documentos.length, cursorMillis);
  }

  /** The copy with these changes has so many records and is complete up to that moment. */
  async avanzar(cambios: readonly ChangeRecord[], cuantos: number, cursorMillis: number): Promise<void> {
    const [base, delta, sello] = this.claves;
    this.pendientes.push(...cambios);
    let acumulados = 0;
    try {
      await updateCachedValues(
        [delta, sello],
        ([anteriores, guardado]) => {
          const porId = new Map(leerCambios(anteriores).map((cambio) => [cambio.id, cambio]));
          for (const cambio of this.pendientes) porId.set(cambio.id, cambio);
          acumulados = porId.size;
          return [[...porId.values()], this.sellar(leerSello(guardado), cursorMillis)];
        },
        { strict: true },
      );
    } catch (error) {
      console.warn(
        `[Sync] No se pudo persistir el delta local de ${this.clave}; se conserva el cursor anterior.`,
        error,
      );
      return;
    }
    this.pendientes = [];
    this.certificar(cuantos, cursorMillis);
    if (acumulados < CAMBIOS_POR_BASE) return;
    // The copy stays the same, and its name with it.
    await updateCachedValues([base, delta], ([documentos, nuevos]) =>
      Array.isArray(documentos) ? [conCambios(documentos, leerCambios(nuevos)), []] : [documentos, nuevos],
    );
  }

  /** Another tab may have put a base of its own there: it knows best up to when that one is complete. */
  private sellar(guardado: Sello | null, cursorMillis: number): Sello | null {
    if (guardado?.base !== this.sello?.base) return guardado;
    this.sello = { base: this.sello?.base ?? crypto.randomUUID(), cursorMillis };
    return this.sello;
  }

  private certificar(count: number, cursorMillis: number): void {
    const entrada: HistoricalManifestEntry = {
      complete: true,
      count,
      cursorMillis,
      verifiedAt: this.ahora(),
    };
    writeScopedJson(MANIFIESTO, { version: 2, collections: { ...leerManifiesto(), [this.clave]: entrada } });
  }
}

type Manifiesto = { [clave: string]: HistoricalManifestEntry | undefined };

function leerManifiesto(): Manifiesto {
  const guardado: { version?: unknown; collections?: Manifiesto } = readScopedJson(MANIFIESTO) ?? {};
  return guardado.version === 2 && guardado.collections ? guardado.collections : {};
}

function conCambios(base: readonly DocumentRecord[], cambios: readonly ChangeRecord[]): DocumentRecord[] {
  const porId = new Map(base.map((documento) => [documento.id, documento]));
  for (const { id, type, data } of cambios) {
    if (type === "removed") porId.delete(id);
    else porId.set(id, { id, data });
  }
  return [...porId.values()];
}

function leerCambios(guardado: unknown): ChangeRecord[] {
  return Array.isArray(guardado) ? guardado : [];
}

function leerSello(guardado: unknown): Sello | null {
  if (typeof guardado !== "object" || guardado === null) return null;
  const { base, cursorMillis }: { base?: unknown; cursorMillis?: unknown } = guardado;
  return typeof base === "string" && typeof cursorMillis === "number" ? { base, cursorMillis } : null;
}
