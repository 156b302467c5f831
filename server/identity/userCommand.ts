/*
 * Creates a user or gives an existing one a new password, from words typed on the command line.
 * The words choose a project and an action, the password is hashed, and one commit in that
 * project's store does the rest. What a `Refusal` says is printed and ends in exit code 1, as does
 * the help text, while other errors go on to the caller. Roles and users are looked up inside the
 * commit that uses them.
 */
import { parseArgs } from "node:util";
import { necesitaVerTodos } from "#domain/permisos/copiaPedidos";
import { buildLoginEmail } from "#domain/permisos/correoIngreso";
import { FULL_ACCESS, permissionsOfRole } from "#domain/permisos/permisos";
import { normalizeRole } from "#domain/permisos/roles";
import { aTexto, plegar } from "#domain/texto";
import { readWords } from "../commandWords";
import type { Transaction } from "../documents/transaction";
import type { ProjectHost } from "../project";
import { Refusal } from "../refusal";
import { FIRST_ROLES } from "../start/firstRoles";
import { createUser, givePassword, signsInAs } from "./accounts";
import { hasAdministrator } from "./administrators";
import { hashPassword, randomPassword } from "./passwords";

const ADMINISTRATOR = "administrador";

const HELP = `Usuarios de Talvo One

  usuario crear <nombre> --rol <rol> [--mostrar <nombre y apellido>]
  usuario clave <nombre>

  --rol <rol>   su trabajo: ${Object.keys(FIRST_ROLES).join(", ")} u otro de la empresa
  --demo        en la empresa de demostración
  --clave <c>   la contraseña; sin ella se crea una al azar`;

/** Accounts from the command line, for when nobody is left who could give them in the office. */
export async function runUserCommand(
  hosts: ReadonlyMap<string, ProjectHost>,
  words: string[],
): Promise<number> {
  const { values, positionals } = readWords(words, (args) =>
    parseArgs({
      args,
      allowPositionals: true,
      options: {
        rol: { type: "string" },
        mostrar: { type: "string" },
        clave: { type: "string" },
        demo: { type: "boolean" },
      },
    }),
  );
  const [action, username] = positionals;
  const host = hosts.get(values.demo ? "demo" : "production");
  // `crear` needs a role and `clave` does not. A project that isn't among the hosts ends here too,
  // before anything is hashed or written.
  if (!host || !username || !(action === "clave" || (action === "crear" && values.rol))) {
    console.log(HELP);
    return 1;
  }
  const password = values.clave ?? randomPassword();
  try {
    // Hashed before the commit begins, and inside the `try`, so that a `Refusal` thrown here is
    // printed like one from the store.
    const passwordHash = await hashPassword(password, username);
    if (action === "clave") await setPassword(host, username, passwordHash);
    else
      await addUser(host, { username, passwordHash, roleId: values.rol ?? "", displayName: values.mostrar });
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    console.error(error.message);
    return 1;
  }
  // The password is shown only if it was made up here: it is stored as a hash, so this is the one
  // chance to read it.
  console.log(`Usuario:    ${username}${values.clave ? "" : `\nContraseña: ${password}`}`);
  return 0;
}

async function addUser(
  { store, settings }: ProjectHost,
  user: { username: string; passwordHash: string; roleId: string; displayName?: string },
): Promise<void> {
  // Without `--mostrar` the username is also the name shown. The `roleId` left in `account` is
  // still the word as typed; the id that was found replaces it below.
  const { displayName = user.username, ...account } = user;
  await store.commit(async (tx) => {
    const roleId = await findRole(tx, user.roleId);
    // Only a new administrator, and only when there is none, brings the full access back. It
    // belongs to the same commit as the account, so a refused account leaves the role as it was.
    if (roleId === ADMINISTRATOR && !(await hasAdministrator(tx))) await restoreFullAccess(tx);
    const rol = normalizeRole({ ...(await tx.get("roles", roleId)), id: roleId });
    // As the form for a new person proposes it: without them his screens stay empty.
    const profile = { displayName, ...(necesitaVerTodos(rol) && { puede_ver_todos_pedidos: true }) };
    await createUser(tx, settings.page.loginDomain, { ...account, roleId, profile });
  });
}

/** Nobody is left who could do it on a page. */
async function restoreFullAccess(tx: Transaction): Promise<void> {
  // What the role already permits is kept, and the set avoids a second `FULL_ACCESS`.
  const permissions = permissionsOfRole(await tx.get("roles", ADMINISTRATOR));
  tx.merge("roles", ADMINISTRATOR, { permissions: [...new Set([...permissions, FULL_ACCESS])] });
}

/** By its id, or by the name that people know. */
async function findRole(tx: Transaction, asked: string): Promise<string> {
  const roles = await tx.query({ collection: "roles" });
  // An exact id wins over a name, even if the role with that name comes earlier in the list.
  const found =
    roles.find(({ id }) => id === asked) ?? roles.find(({ data }) => plegar(data.nombre) === plegar(asked));
  if (found) return found.id;
  const known = roles.map(({ id }) => id).sort();
  throw new Refusal("not-found", `No existe el rol "${asked}". Hay estos: ${known.join(", ")}.`);
}

async function setPassword(
  { store, settings }: ProjectHost,
  username: string,
  passwordHash: string,
): Promise<void> {
  const { loginDomain } = settings.page;
  // As he may write it when he signs in.
  const email = buildLoginEmail(username, loginDomain);
  await store.commit(async (tx) => {
    const profiles = await tx.query({ collection: "usuarios" });
    // The profile is matched by the address it signs in with, not by comparing usernames, so "JOSÉ
    // PÉREZ" finds `jose.perez`.
    const profile = profiles.find(({ data }) => signsInAs(email, data, null, loginDomain));
    if (!profile) throw new Refusal("not-found", `No existe el usuario "${username}".`);
    // The username comes from the stored profile, not from the spelling that was typed.
    const person = { userId: profile.id, username: aTexto(profile.data.username), passwordHash };
    await givePassword(tx, loginDomain, person);
  });
}
