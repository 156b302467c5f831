import { sameValue } from "#domain/documents";
import { encargosDe } from "#domain/identidad/encargos";
import type { DocumentStore } from "../documents/transaction";
import { anotarEncargos } from "../steps/loQueDeja";

/**
 * Profiles say what their people can be given to do. Those of an installation from before don't say it yet, or by the rules
 * of an older version.
 */
export async function ensureEncargos(store: DocumentStore): Promise<void> {
  const people = await store.query({ collection: "usuarios" });
  const roles = new Map((await store.query({ collection: "roles" })).map(({ id, data }) => [id, data]));
  const outdated = people.filter(
    ({ data }) => !sameValue(data.encargos, encargosDe(data, roles.get(data.roleId ?? "") ?? {})),
  );
  if (outdated.length === 0) return;
  const ids = outdated.map(({ id }) => id);
  await store.commit((tx) => anotarEncargos(tx, ids));
}
