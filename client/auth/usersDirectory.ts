/*
 * Lists, finds and saves people whose data is split between a public profile and a link to their
 * account, both under the same document id. Lists come from one shared listener on the profiles,
 * and each subscriber maps, sorts and cuts its own copy. A search by account goes through the link
 * first and then loads the profile with that id. Saving makes the opposite split, so the form in
 * which the link is stored must stay the one that the search asks for.
 */
import { type DocumentRecord, type Fields, removeField, type WriteFields } from "#domain/documents";
import { USER_SECRET_FIELDS } from "#domain/identidad/usuario";
import { aTexto, compararTextos } from "#domain/texto";
import { aMilisegundosExactos } from "#domain/tiempo";
import { backendAuth, backendDb, backendProjectId, subscribeSharedSource } from "../data";

/**
 * The people of the company: a public profile, which every screen may list, and beside it the link to the person's
 * account, which only sign-in needs.
 */
const PROFILES = "usuarios";
const SECRETS = "usuarios_secretos";
const DIRECTORY_KEEP_ALIVE_MS = 300_000;

export interface DirectoryOptions {
  orderByField?: string;
  orderDirection?: "asc" | "desc";
  limitNum?: number;
}

export function subscribeMergedUsers<Entry extends object>(
  mapper: (user: Fields & { id: string }) => Entry,
  onData: (users: Entry[]) => void,
  onError?: (error: unknown) => void,
  { orderByField, orderDirection = "asc", limitNum }: DirectoryOptions = {},
): () => void {
  // The key carries the project and the account, so a list is not shared across a change of
  // either. Order and limit stay out of it: they are applied per subscriber, and screens that
  // differ in them can share the source.
  return subscribeSharedSource<DocumentRecord[]>(
    {
      key: `${backendProjectId}:${backendAuth.currentUser?.uid ?? "sin-sesion"}:users-directory:public`,
      start: (onValue, onFailure) =>
        backendDb.listen({ collection: PROFILES }, ({ documents }) => onValue(documents), onFailure),
      initialData: [],
      emitInitialData: false,
      keepAliveMs: DIRECTORY_KEEP_ALIVE_MS,
    },
    (documents) => {
      // The id comes last so that a stored field of that name can't replace the document's own.
      // Mapping also makes a new array, which keeps the sort away from the shared one.
      const users = documents.map(({ id, data }) => mapper({ ...data, id }));
      // The field is looked up on the mapped entry, so the mapper has to keep it.
      if (orderByField) users.sort(comparingBy(orderByField, orderDirection === "desc" ? -1 : 1));
      // The cut comes after the sort; a limit of 0 means no limit.
      onData(limitNum ? users.slice(0, limitNum) : users);
    },
    onError,
  );
}

function comparingBy(field: string, sign: 1 | -1) {
  return (a: object, b: object) => sign * compareStored(Reflect.get(a, field), Reflect.get(b, field));
}

/** Numbers by size, texts as Spanish lists them, times by their moment in whatever form they are stored. */
function compareStored(a: unknown, b: unknown): number {
  if (typeof a === "number" && typeof b === "number") return a - b;
  if (typeof a === "string" && typeof b === "string") return compararTextos(a, b);
  // Reached by mixed or other types: a Timestamp of January against the text
  // "2026-02-01T00:00:00Z" gives a negative difference and comes first. When both moments are 0
  // the values are compared as texts.
  const [momentA, momentB] = [aMilisegundosExactos(a), aMilisegundosExactos(b)];
  return momentA || momentB ? momentA - momentB : compararTextos(aTexto(a), aTexto(b));
}

export interface UserProfile {
  id: string;
  data: Fields;
  collectionPath: typeof PROFILES;
}

export interface ProfileOptions {
  /** Also reads the link to the account. */
  includeSecrets?: boolean;
}

export async function getUserProfile(
  userId: string,
  options: ProfileOptions = {},
): Promise<UserProfile | null> {
  const data = await backendDb.get(PROFILES, userId);
  return data && completeProfile({ id: userId, data }, options);
}

/** The first profile that one of the criteria finds, in their order. */
export async function findUserProfile(
  criteria: readonly { field: string; value: unknown }[],
  options: ProfileOptions = {},
): Promise<UserProfile | null> {
  for (const { field, value } of criteria) {
    // A blank value is skipped, since it could match an unrelated person whose field is empty.
    const wanted = aTexto(value).trim();
    if (field === "" || wanted === "") continue;
    if (field === "authUid" || field === "authEmail") {
      // Addresses are saved in lower case, so they are asked for in lower case; a uid is compared
      // as it is.
      const secret = await findOne(SECRETS, field, field === "authEmail" ? wanted.toLowerCase() : wanted);
      const profile = secret && (await getUserProfile(secret.id, options));
      // A link without a profile doesn't end the search: the same field is then tried on the
      // profiles, and after that the next criterion.
      if (profile) return profile;
    }
    const found = await findOne(PROFILES, field, wanted);
    if (found) return completeProfile(found, options);
  }
  return null;
}

async function findOne(collection: string, field: string, value: string): Promise<DocumentRecord | null> {
  const [found] = await backendDb.query({
    collection,
    filters: [{ field, operator: "==", value }],
    limit: 1,
  });
  return found ?? null;
}

async function completeProfile(
  { id, data }: DocumentRecord,
  { includeSecrets = false }: ProfileOptions,
): Promise<UserProfile> {
  const secrets = includeSecrets ? await backendDb.get(SECRETS, id) : null;
  // The link's fields come last and win over profile fields of the same name; without a link
  // nothing is added.
  return { id, data: { ...data, ...secrets }, collectionPath: PROFILES };
}

/** Saves a person's fields, each where it belongs: what links him to his account leaves the public profile. */
export async function saveUserProfile(
  userId: string,
  fields: WriteFields,
  { merge = true }: { merge?: boolean } = {},
): Promise<void> {
  // The password is taken out here and put into neither part, so it is not stored.
  const { password, authUid, authEmail, ...publicFields } = fields;
  const secrets: WriteFields = {
    ...(authUid !== undefined && { authUid }),
    ...(authEmail !== undefined && {
      authEmail: typeof authEmail === "string" ? authEmail.trim().toLowerCase() : authEmail,
    }),
  };
  // A merge leaves unnamed fields as they were, so a secret field that was passed has to be
  // removed explicitly from the profile. A full set needs no removal, because the field is simply
  // not in the new data.
  const leaving = merge ? USER_SECRET_FIELDS.filter((field) => Object.hasOwn(fields, field)) : [];
  const profile: WriteFields = {
    ...publicFields,
    ...Object.fromEntries(leaving.map((field) => [field, removeField])),
  };
  const write = (collection: string, data: WriteFields) =>
    backendDb.write((batch) =>
      merge ? batch.merge(collection, userId, data) : batch.set(collection, userId, data),
    );
  // A merge with nothing to change is skipped, but a full set is written even when empty. Saving
  // only { activo: true } makes one write, to the profile.
  await Promise.all([
    ...(Object.keys(profile).length > 0 || !merge ? [write(PROFILES, profile)] : []),
    ...(Object.keys(secrets).length > 0 ? [write(SECRETS, secrets)] : []),
  ]);
}
