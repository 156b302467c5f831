import { DOCUMENT_ID, type LiveChange, type Query } from "#domain/protocol";
import type { ChangedDocument } from "../documents/changeEvents";
import { isEventCollection } from "../documents/collectionIndexes";
import { readField } from "../documents/matchQuery";

/** A live query as the routes see it. */
export interface Routed {
  readonly query: Query;
}

/**
 * Finds the live queries that a changed document may concern without asking each of them: most are bound to one value
 * of one field (the feed of a collection, the orders of one delivery person).
 */
export class QueryRoutes<Target extends Routed> {
  readonly #collections = new Map<string, CollectionRoutes<Target>>();

  add(target: Target): void {
    this.#routesOf(target).add(target);
  }

  /** `ids` are the documents that the query still holds. */
  remove(target: Target, ids: Iterable<string>): void {
    const routes = this.#routesOf(target);
    routes.remove(target);
    for (const id of ids) routes.release(target, id);
  }

  /** Keeps in mind which documents a query holds: once they have other values, only this leads to it. */
  noteMembers(target: Target, changes: readonly LiveChange[]): void {
    const routes = this.#routesOf(target);
    for (const change of changes) {
      if (change.type === "removed") routes.release(target, change.id);
      else routes.hold(target, change.document.id);
    }
  }

  /** As long as the members of a result are not known, its query has to look at every change. */
  openAll(target: Target): void {
    this.#routesOf(target).open.add(target);
  }

  closeAll(target: Target): void {
    this.#routesOf(target).open.delete(target);
  }

  /** The changes of a transaction that each query has to look at. */
  dispatch(changes: readonly ChangedDocument[]): Map<Target, ChangedDocument[]> {
    const dispatched = new Map<Target, ChangedDocument[]>();
    for (const change of changes) {
      for (const target of this.#collections.get(change.collection)?.targetsOf(change) ?? []) {
        const concerned = dispatched.get(target);
        if (concerned) concerned.push(change);
        else dispatched.set(target, [change]);
      }
    }
    return dispatched;
  }

  #routesOf({ query }: Target): CollectionRoutes<Target> {
    let routes = this.#collections.get(query.collection);
    if (!routes) {
      routes = new CollectionRoutes();
      this.#collections.set(query.collection, routes);
    }
    return routes;
  }
}

class CollectionRoutes<Target extends Routed> {
  /** They look at every change for now. */
  readonly open = new Set<Target>();
  readonly #unbound = new Set<Target>();
  /** By field, then by the value that the queries ask for. */
  readonly #bound = new Map<string, Map<string, Set<Target>>>();
  /** By document id: the bound queries whose result it is in. */
  readonly #holders = new Map<string, Set<Target>>();

  add(target: Target): void {
    const binding = bindingOf(target.query);
    if (!binding) {
      this.#unbound.add(target);
      return;
    }
    const values = this.#bound.get(binding.field) ?? new Map<string, Set<Target>>();
    this.#bound.set(binding.field, values);
    addTo(values, binding.value, target);
  }

  remove(target: Target): void {
    this.open.delete(target);
    const binding = bindingOf(target.query);
    const values = binding && this.#bound.get(binding.field);
    if (!values) {
      this.#unbound.delete(target);
      return;
    }
    removeFrom(values, binding.value, target);
    if (values.size === 0) this.#bound.delete(binding.field);
  }

  hold(target: Target, id: string): void {
    if (mayLoseItsBinding(target.query)) addTo(this.#holders, id, target);
  }

  release(target: Target, id: string): void {
    removeFrom(this.#holders, id, target);
  }

  targetsOf({ id, data }: ChangedDocument): Set<Target> {
    const targets = new Set([...this.open, ...this.#unbound, ...(this.#holders.get(id) ?? [])]);
    for (const [field, values] of this.#bound) {
      const value = readField({ id, data: data ?? {} }, field);
      if (value === undefined) continue;
      for (const target of values.get(JSON.stringify(value)) ?? []) targets.add(target);
    }
    return targets;
  }
}

/** The one value of a field that every document of the result has. */
function bindingOf({ filters = [] }: Query): { field: string; value: string } | null {
  const filter = filters.find(
    ({ operator, value }) => operator === "==" && (value === null || typeof value !== "object"),
  );
  return filter ? { field: filter.field, value: JSON.stringify(filter.value) } : null;
}

/** Ids and events never change. */
function mayLoseItsBinding(query: Query): boolean {
  const field = bindingOf(query)?.field;
  return field !== undefined && field !== DOCUMENT_ID && !isEventCollection(query.collection);
}

function addTo<Target>(sets: Map<string, Set<Target>>, key: string, target: Target): void {
  const set = sets.get(key);
  if (set) set.add(target);
  else sets.set(key, new Set([target]));
}

function removeFrom<Target>(sets: Map<string, Set<Target>>, key: string, target: Target): void {
  const set = sets.get(key);
  set?.delete(target);
  if (set?.size === 0) sets.delete(key);
}
