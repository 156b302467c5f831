import type { DocumentStore } from "../documents/transaction";
import { anotarEncargos } from "../steps/loQueDeja";

/** Profiles say what their people can be given to do. Those of an installation from before don't say it yet. */
export async function ensureEncargos(store: DocumentStore): Promise<void> {
  const people = await store.query({ collection: "usuarios" });
  const unnoted = people.filter(({ data }) => data.encargos === undefined).map(({ id }) => id);
  if (unnoted.length > 0) await store.commit((tx) => anotarEncargos(tx, unnoted));
}
