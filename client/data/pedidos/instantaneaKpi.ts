import { BoundedMap } from "../../base/boundedMap";
import { readCurrentCheckpoint } from "./almacen";
import {
  type DateRange,
  exportLocalOrdersByDate,
  getLocalOrderChanges,
  getLocalOrdersByIds,
} from "./consultas";
import type { LocalFirstOrders } from "./consultasCliente";
import type { LocalOrder } from "./registroPedido";
import { SupersededKpiQueryError, withLocalDbRetry } from "./reintento";
import { queryCancelled } from "./transaccion";

/**
 * The orders of some days as cards, charts and dashboards need them: read once for all who look at the same days at
 * the same revision, and brought to the next revision by what changed.
 */

export interface SnapshotOptions extends DateRange {
  /** For views that need no items: the orders are then the headers. */
  headersOnly?: boolean | undefined;
}

export interface LocalOrdersSnapshotResult {
  key: string;
  revision: number;
  /** Without items, newest first. */
  headers: LocalOrder[];
  /** The same orders with their items, in the same order. */
  orders: LocalOrder[];
}

export interface LocalOrdersAcquisition {
  promise: Promise<LocalOrdersSnapshotResult>;
  /** Calls back as soon as the headers are there, before the whole orders. */
  onHeaders: (listener: HeadersListener) => void;
  /** To be called once the reader no longer needs the result: a load that nobody waits for ends. */
  release: () => void;
}

type HeadersListener = (headers: LocalOrder[]) => void;

const MAX_GAP = 200;
const completed = new BoundedMap<string, LocalOrdersSnapshotResult>(12);
const loads = new Map<string, SnapshotLoad>();

export function localOrdersSnapshotKey(
  { access, generationId }: LocalFirstOrders,
  { dateFrom = "", dateTo = "", headersOnly = false }: SnapshotOptions = {},
): string {
  return JSON.stringify([access.scopeHash, generationId, dateFrom, dateTo, headersOnly]);
}

/** The last result of a key, perhaps of an older revision. */
export function peekLocalOrdersSnapshot(key: string): LocalOrdersSnapshotResult | null {
  return completed.get(key) ?? null;
}

export function acquireLocalOrdersSnapshot(
  handle: LocalFirstOrders,
  options: SnapshotOptions = {},
): LocalOrdersAcquisition {
  const key = localOrdersSnapshotKey(handle, options);
  const ready = completed.get(key);
  if (ready?.revision === handle.revision) {
    return {
      promise: Promise.resolve(ready),
      onHeaders: (listener) => listener(ready.headers),
      release: () => {},
    };
  }
  const loadKey = `${key}:${handle.revision}`;
  const load = loads.get(loadKey) ?? new SnapshotLoad(key, handle, options);
  if (!loads.has(loadKey)) {
    loads.set(loadKey, load);
    const forget = () => {
      if (loads.get(loadKey) === load) loads.delete(loadKey);
    };
    load.onEnd = forget;
    load.promise.then(forget, forget);
  }
  return load.join();
}

class SnapshotLoad {
  readonly promise: Promise<LocalOrdersSnapshotResult>;
  onEnd: () => void = () => {};
  private readonly controller = new AbortController();
  private readonly listeners = new Set<HeadersListener>();
  private readers = 0;
  private headers: LocalOrder[] | null = null;
  private hasSettled = false;

  constructor(
    private readonly key: string,
    private readonly handle: LocalFirstOrders,
    private readonly options: SnapshotOptions,
  ) {
    this.promise = withLocalDbRetry(() => this.attempt(), this.controller.signal).finally(() => {
      this.hasSettled = true;
      this.listeners.clear();
    });
    // A reader may have gone before the outcome is known.
    this.promise.catch(() => undefined);
  }

  join(): LocalOrdersAcquisition {
    this.readers += 1;
    const own = new Set<HeadersListener>();
    let isReleased = false;
    return {
      promise: this.promise,
      onHeaders: (listener) => {
        if (isReleased) return;
        own.add(listener);
        this.listeners.add(listener);
        if (this.headers) listener(this.headers);
      },
      release: () => {
        if (isReleased) return;
        isReleased = true;
        for (const listener of own) this.listeners.delete(listener);
        this.readers -= 1;
        if (this.readers > 0 || this.hasSettled) return;
        this.controller.abort();
        this.onEnd();
      },
    };
  }

  private async attempt(): Promise<LocalOrdersSnapshotResult> {
    this.headers = null;
    try {
      await this.verify();
      const result = (await this.advance()) ?? (await this.readAll());
      const known = completed.get(this.key);
      if (!known || known.revision <= result.revision) completed.set(this.key, result);
      return result;
    } catch (error) {
      const { aborted } = this.controller.signal;
      // Whatever failed, newer orders are the reason that counts: then nobody tries again.
      if (!aborted && !(error instanceof SupersededKpiQueryError)) await this.verify();
      throw error;
    }
  }

  /** That the device still has exactly the revision that was asked for. */
  private async verify(): Promise<void> {
    const { access, generationId, revision } = this.handle;
    const current = await readCurrentCheckpoint(access.scopeHash);
    this.throwIfAborted();
    if (current && (current.generationId !== generationId || current.position.sequence > revision)) {
      throw new SupersededKpiQueryError();
    }
    if (current?.position.sequence !== revision) {
      throw new Error("La generación o revisión local de KPI cambió durante la consulta.");
    }
  }

  private throwIfAborted(): void {
    if (this.controller.signal.aborted) throw queryCancelled();
  }

  private publish(headers: LocalOrder[]): void {
    this.headers = headers;
    for (const listener of this.listeners) listener(headers);
  }

  /** From an older result of the same days, when little has changed since. */
  private async advance(): Promise<LocalOrdersSnapshotResult | null> {
    const { access, revision } = this.handle;
    const before = completed.get(this.key);
    if (!before || revision <= before.revision || revision - before.revision > MAX_GAP) return null;
    const changes = await getLocalOrderChanges(access.scope, before.revision, revision);
    this.throwIfAborted();
    if (!changes) return null;
    await this.verify();
    const upserts = changes.upserts.filter((order) => isWithin(order.fecha, this.options));
    const gone = new Set([...changes.deletedIds, ...changes.upserts.map(({ id }) => id)]);
    const headers = replaceOrders(before.headers, gone, upserts.map(withoutItems));
    const orders = this.options.headersOnly ? headers : replaceOrders(before.orders, gone, upserts);
    this.publish(headers);
    return { key: this.key, revision, headers, orders };
  }

  private async readAll(): Promise<LocalOrdersSnapshotResult> {
    const { access, revision } = this.handle;
    const { signal } = this.controller;
    const headers = await exportLocalOrdersByDate(access.scope, revision, this.options, signal);
    if (!headers) throw new Error("Los encabezados locales de Pedidos aún no están disponibles para KPI.");
    await this.verify();
    this.publish(headers);
    if (this.options.headersOnly) return { key: this.key, revision, headers, orders: headers };
    const ids = headers.map(({ id }) => id);
    const orders = await getLocalOrdersByIds(access.scope, ids, revision, signal);
    if (!orders) throw new Error("La generación local de Pedidos aún no está disponible para KPI.");
    await this.verify();
    return { key: this.key, revision, headers, orders };
  }
}

function isWithin(day: string, { dateFrom, dateTo }: DateRange): boolean {
  return (!dateFrom || day >= dateFrom) && (!dateTo || day <= dateTo);
}

function withoutItems(order: LocalOrder): LocalOrder {
  return { ...order, items: [] };
}

/** The same list when nothing in it changes: views compare lists by identity. */
function replaceOrders(
  orders: LocalOrder[],
  gone: ReadonlySet<string>,
  added: readonly LocalOrder[],
): LocalOrder[] {
  const staying = orders.filter(({ id }) => !gone.has(id));
  if (added.length === 0 && staying.length === orders.length) return orders;
  return [...staying, ...added].sort((a, b) => compare(b.fecha, a.fecha) || compare(b.id, a.id));
}

/** As the device's indexes order texts. */
function compare(a: string, b: string): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

export interface LocalOrdersDelta {
  /** True: `upserts` are all orders there are. */
  reset: boolean;
  upserts: LocalOrder[];
  deletedIds: string[];
}

/** What a consumer that holds an older state must take over. */
export async function getLocalOrdersSnapshotDelta(
  handle: LocalFirstOrders,
  previousGenerationId: string,
  previousRevision: number,
  headersOnly = false,
): Promise<LocalOrdersDelta> {
  const { access, generationId, revision } = handle;
  if (generationId === previousGenerationId && previousRevision <= revision) {
    if (previousRevision === revision) return { reset: false, upserts: [], deletedIds: [] };
    const changes = await getLocalOrderChanges(access.scope, previousRevision, revision);
    if (changes) return { reset: false, ...changes };
  }
  const { promise, release } = acquireLocalOrdersSnapshot(handle, { headersOnly });
  try {
    return { reset: true, upserts: (await promise).orders, deletedIds: [] };
  } finally {
    release();
  }
}
