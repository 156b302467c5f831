/*
 * Carries out a batch of writes inside one transaction, and the first refusal thrown ends it. For
 * each write in turn the stored record is read, the record it would become is worked out, and the
 * guard of the collection answers with what is to be kept: null deletes, fields are stored, and
 * undefined leaves nothing to do here. Writes run in the order of the batch, so a guard can look
 * at what an earlier write has left.
 */
import { decodeFields, encodeFields, type Fields, sameValue } from "#domain/documents";
import { applyMerge, applySet, applyUpdate } from "../documents/applyWrite";
import { NO_PERMISSION } from "../identity/actorOf";
import { keepingAnAdministrator } from "../identity/administrators";
import { notSignedIn, Refusal } from "../refusal";
import { type Change, type DirectWrite, gone, keepingFields, type WriteContext } from "./change";
import { GUARD_OF } from "./guards";
import { withTexts } from "./texts";

/** Makes the writes of a page, all or none, each as the guard of its collection lets it. */
export async function applyDirectWrites(context: WriteContext): Promise<void> {
  const { batch, caller, tx } = context;
  if (!caller.account) throw notSignedIn();
  const changesRights = batch.some(({ collection }) => collection === "roles" || collection === "usuarios");
  if (changesRights) await keepingAnAdministrator(tx, () => applyAll(context));
  else await applyAll(context);
}

async function applyAll(context: WriteContext): Promise<void> {
  const { batch, tx } = context;
  for (const write of batch) {
    const guard = GUARD_OF.get(write.collection);
    if (!guard) throw new Refusal("permission-denied", NO_PERMISSION);
    const before = await tx.get(write.collection, write.id);
    // Whoever may create hears that it is there already: his first attempt may have arrived without his knowing.
    const known = write.type === "create" ? null : before;
    // The guard goes before the checks of existence, so whoever lacks the right is told that and
    // not whether the record is there.
    const stored = await guard(changeOf(write, known, tx.moment), context);
    if (write.type === "create" && before) {
      throw new Refusal("already-exists", "El registro ya existe.");
    }
    if (write.type === "update" && !before) throw gone();
    if (stored === null) tx.delete(write.collection, write.id);
    else if (stored) tx.set(write.collection, write.id, stored);
  }
}

const SERVER_TIMES = ["createdAt", "updatedAt"];

function changeOf(write: DirectWrite, before: Fields | null, moment: number): Change {
  const { collection, id } = write;
  if (write.type === "delete") {
    return { collection, id, before, after: null, changed: new Set(), sent: new Set(), mustExist: false };
  }
  const written = keepingFields(decodeFields(apply(write, before, moment)), before, SERVER_TIMES);
  const after = withTexts(collection, before, written);
  // A dotted path counts by its first part: "viewPresentation.VENTAS.order" gives
  // viewPresentation.
  const sent = new Set(Object.keys(write.data).map((path) => path.split(".")[0] ?? path));
  const changed = changedFields(before, after);
  return { collection, id, before, after, changed, sent, mustExist: write.type === "update" };
}

function apply(write: Exclude<DirectWrite, { type: "delete" }>, before: Fields | null, moment: number) {
  const stored = before ? encodeFields(before) : {};
  switch (write.type) {
    case "merge":
      return applyMerge(stored, write.data, moment);
    case "update":
      return applyUpdate(stored, write.data, moment);
    default:
      return applySet(write.data, moment);
  }
}

function changedFields(before: Fields | null, after: Fields): Set<string> {
  const old = before ?? {};
  const fields = new Set([...Object.keys(old), ...Object.keys(after)]);
  for (const field of SERVER_TIMES) fields.delete(field);
  // Fields of both sides are compared, so what a set leaves out has changed too: {a: 1, b: 2}
  // replaced by {a: 1} gives b. A write that only sends updatedAt changes nothing.
  return new Set([...fields].filter((field) => !sameValue(old[field], after[field])));
}
