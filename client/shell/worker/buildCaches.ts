/** Marks the caches that belong to the application. */
const CACHE_PREFIX = "pelsun-";
/** The newest ones stay: pages of the versions before still load their late scripts from them. */
const MAX_APP_CACHE_VERSIONS = 2;

/** What the device keeps of the builds: one cache a version, and one of them is this worker's own. */
export class BuildCaches {
  private readonly ownName: string;
  private opened: Promise<Cache> | null = null;

  constructor(readonly version: string) {
    this.ownName = CACHE_PREFIX + version;
  }

  async own(): Promise<Cache> {
    this.opened ??= caches.open(this.ownName);
    try {
      return await this.opened;
    } catch (error) {
      this.opened = null;
      throw error;
    }
  }

  async deleteOwn(): Promise<void> {
    this.opened = null;
    await caches.delete(this.ownName);
  }

  /** The caches of the other versions, newest first. */
  async others(): Promise<Cache[]> {
    const names = (await this.names()).filter((name) => name !== this.ownName);
    return Promise.all(names.map((name) => caches.open(name)));
  }

  /** A copy of whichever version, the own one first: an unhashed name stands for something else in each. */
  async find(request: Request | string): Promise<Response | undefined> {
    try {
      const key = keyOf(request);
      const own = await (await this.own()).match(key, { ignoreVary: true });
      if (own) return own;
      for (const cache of await this.others()) {
        const copy = await cache.match(key, { ignoreVary: true });
        if (copy) return copy;
      }
    } catch (error) {
      // A storage that fails is as good as an empty one.
      console.warn("[Service Worker] No fue posible leer las copias:", error);
    }
    return undefined;
  }

  /** Keeps a copy of an answer if the device has room for it. */
  async keep(request: Request | string, response: Response): Promise<void> {
    try {
      await (await this.own()).put(keyOf(request), response);
    } catch (error) {
      console.warn("[Service Worker] No fue posible guardar una copia:", error);
    }
  }

  /** Takes a copy that has turned out wrong out of every version. */
  async forget(request: Request): Promise<void> {
    try {
      const all = await Promise.all((await this.names()).map((name) => caches.open(name)));
      await Promise.all(all.map((cache) => cache.delete(keyOf(request), { ignoreVary: true })));
    } catch (error) {
      console.warn("[Service Worker] No fue posible quitar una copia:", error);
    }
  }

  async cleanupOldAppCaches(): Promise<void> {
    const kept = new Set([this.ownName, ...(await this.names()).slice(0, MAX_APP_CACHE_VERSIONS)]);
    const old = (await this.names()).filter((name) => !kept.has(name));
    await Promise.all(old.map((name) => caches.delete(name)));
  }

  /** Newest first. */
  private async names(): Promise<string[]> {
    const names = (await caches.keys()).filter((name) => name.startsWith(CACHE_PREFIX));
    return names.sort((a, b) => compare(getCacheBuildStamp(b), getCacheBuildStamp(a)));
  }
}

export function getCacheBuildStamp(name: string): string {
  return /\d{14}$/.exec(name)?.[0] ?? "";
}

function compare(a: string, b: string): number {
  return a < b ? -1 : Number(a > b);
}

/** Pages ask for the coordinator with their version behind it; the copy made while installing has none. */
function keyOf(request: Request | string): Request | string {
  if (typeof request === "string") return request;
  return new URL(request.url).pathname === "/app-updater.js" ? "/app-updater.js" : request;
}
