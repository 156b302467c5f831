import type { DocumentStore } from "../documents/transaction";
import { createUser } from "../identity/accounts";
import { hashPassword, randomPassword } from "../identity/passwords";

const NAME = "administrador";

/** A company without users gets one who may do everything. Answers his name and password, known nowhere else. */
export async function ensureAdministrator(
  store: DocumentStore,
  loginDomain: string,
): Promise<{ username: string; password: string } | null> {
  if ((await store.query({ collection: "usuarios", limit: 1 })).length > 0) return null;
  const password = randomPassword();
  const passwordHash = await hashPassword(password);
  const created = await store.commit(async (tx) => {
    // Another copy of the server may have started at the same moment.
    if ((await tx.query({ collection: "usuarios", limit: 1 })).length > 0) return false;
    tx.merge("roles", NAME, { nombre: "Administrador", permissions: ["admin:full_access"] });
    await createUser(tx, loginDomain, {
      userId: NAME,
      username: NAME,
      roleId: NAME,
      passwordHash,
      profile: { displayName: "Administrador" },
    });
    return true;
  });
  return created ? { username: NAME, password } : null;
}
