import { guardarConLimite } from "../memoria";

/** Published figures are asked for again after this time, also when nobody told of new ones. */
export const VALIDEZ_MS = 21_600_000;

interface Entrada<Valor> {
  value: Valor;
  expiresAt: number;
}

/**
 * Answers that are good for six hours, each asked for once however many want it. A load that was running when the cache
 * was cleared still answers those who wait for it, and leaves nothing behind.
 */
export class TtlPromiseCache<Valor> {
  readonly #ahora: () => number;
  readonly #maxEntries: number;
  readonly #values = new Map<string, Entrada<Valor>>();
  readonly #pending = new Map<string, Promise<Valor>>();
  #generation = 0;

  constructor(ahora: () => number, maxEntries = Number.POSITIVE_INFINITY) {
    this.#ahora = ahora;
    this.#maxEntries = maxEntries;
  }

  get(key: string, loader: () => Promise<Valor>): Promise<Valor> {
    const guardada = this.#vigente(key);
    if (guardada) return Promise.resolve(guardada.value);
    const enCurso = this.#pending.get(key);
    if (enCurso) return enCurso;
    const generation = this.#generation;
    const carga = loader()
      .then((value) => {
        if (generation === this.#generation) {
          const entrada = { value, expiresAt: this.#ahora() + VALIDEZ_MS };
          guardarConLimite(this.#values, key, entrada, this.#maxEntries);
        }
        return value;
      })
      .finally(() => {
        if (this.#pending.get(key) === carga) this.#pending.delete(key);
      });
    this.#pending.set(key, carga);
    return carga;
  }

  peek(key: string): Valor | null {
    return this.#vigente(key)?.value ?? null;
  }

  clear(): void {
    this.#generation += 1;
    this.#values.clear();
    this.#pending.clear();
  }

  #vigente(key: string): Entrada<Valor> | undefined {
    const entrada = this.#values.get(key);
    return entrada && entrada.expiresAt > this.#ahora() ? entrada : undefined;
  }
}
