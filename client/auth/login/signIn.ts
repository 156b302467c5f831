/*
 * Takes a name, a password and a tile through one sign-in and answers with success or with a
 * sentence for the user. The backend checks the password first; then the account's index entry
 * leads to the profile, the profile to the role, and the role must suit the tile or hold the
 * permission for its module. Only then does onLogin open the application. Refusals are thrown from
 * wherever they arise and caught in signIn, which closes the session again and picks the sentence.
 * An index entry that disagrees with the profile is rewritten afterwards, without holding up the
 * user.
 */
import { type Fields, serverTime } from "#domain/documents";
import { isAdminRoleName, roleFromName } from "#domain/permisos/categoriaRol";
import { buildLoginEmail } from "#domain/permisos/correoIngreso";
import { FULL_ACCESS } from "#domain/permisos/permisos";
import { normalizeRole, type Rol, type SesionAplicacion } from "#domain/permisos/roles";
import { esRegistro } from "#domain/registro";
import { aTexto, enMinusculas, primerTexto } from "#domain/texto";
import type { BackendAuth, BackendDocuments } from "../../backend";
import { getDistributionTargetRole } from "../rol/distributionTarget";
import type { findUserProfile, getUserProfile, saveUserProfile } from "../usersDirectory";
import {
  ENTRY_PERMISSIONS,
  type OperationalEntry,
  operationalEntryOf,
  roleMatchesTile,
  tileOfRole,
} from "./loginRoles";

/** Opens the application for a session. Completes when it is open, refuses with a `SignInRefusal`. */
export type OnLogin = (
  sesion: SesionAplicacion,
  reportProgress: (percent: number) => void,
  remember: boolean,
  destino: OperationalEntry | undefined,
) => Promise<void>;

/** The sign-in stops here, and its message is the sentence that the user reads. */
export class SignInRefusal extends Error {}

export interface SignInAttempt {
  username: string;
  password: string;
  tile: string;
  remember: boolean;
}

/**
 * What the sign-in needs from outside is handed in, so it can run against documents in memory.
 */
export interface SignInServices {
  loginDomain: string;
  auth: Pick<BackendAuth, "signIn" | "signOut">;
  documents: Pick<BackendDocuments, "get" | "write">;
  configureAuthPersistence: (remember: boolean) => Promise<void>;
  getUserProfile: typeof getUserProfile;
  findUserProfile: typeof findUserProfile;
  saveUserProfile: typeof saveUserProfile;
  cacheRole: (rol: Rol) => void;
  onLogin: OnLogin;
  /**
   * Percentages from 0 to 100. This code reports 4, 16, 28 and 40, and onLogin is given the same
   * function for the rest.
   */
  reportProgress: (percent: number) => void;
}

/**
 * Failures from the backend and from onLogin come back as a message too, so the caller needs no
 * catch for them.
 */
export type SignInResult = { opened: true } | { opened: false; message: string };

/** One attempt to sign in. Whoever is refused after his password was right is signed out again. */
export async function signIn(attempt: SignInAttempt, services: SignInServices): Promise<SignInResult> {
  const username = attempt.username.trim();
  // Blanks around the password are dropped as well: " clave " is sent as "clave", and a password
  // of blanks counts as empty.
  const password = attempt.password.trim();
  if (username === "") return { opened: false, message: "Ingresa tu nombre de usuario" };
  if (password === "") return { opened: false, message: "Ingresa tu contraseña" };

  const { auth, configureAuthPersistence, loginDomain, reportProgress } = services;
  const email = buildLoginEmail(username, loginDomain);
  reportProgress(4);
  // Tells the catch below whether there is a session to close.
  let signedIn = false;
  try {
    // Has to be settled before the sign-in, so that the session is opened under the user's choice
    // to be remembered or not.
    await configureAuthPersistence(attempt.remember);
    const { uid } = await auth.signIn(email, password);
    signedIn = true;
    reportProgress(16);
    await openSession({ ...attempt, username }, { uid, email }, services);
    return { opened: true };
  } catch (error) {
    // A sign-out that fails is ignored, or its error would replace the reason that the user should
    // read.
    if (signedIn) await auth.signOut().catch(() => undefined);
    return { opened: false, message: sentenceFor(error) };
  }
}

interface Account {
  uid: string;
  email: string;
}

/**
 * Goes from the account to an open application. The order counts: both checks for inactive people
 * and the check of the tile come before onLogin, and the index is written after it, so a refused
 * attempt changes no document here.
 */
async function openSession(attempt: SignInAttempt, account: Account, services: SignInServices) {
  const { documents, reportProgress, onLogin } = services;
  const index = await documents.get("auth_users", account.uid);
  // The entry names the role too: it is read while the profile is looked up.
  const indexRoleId = aTexto(index?.roleId);
  // Left running without await. That is harmless if a refusal comes first, because readRole turns
  // its own failure into null and can't leave an unhandled rejection.
  const indexRole = indexRoleId === "" ? null : readRole(indexRoleId, services);

  // Only an explicit false shuts somebody out; an entry without the field passes. The same goes
  // for activo in the profile.
  if (index?.active === false) throw new SignInRefusal("Este usuario esta inactivo.");
  const profile = await findProfile(index, attempt.username, services);
  if (!profile) {
    throw new SignInRefusal(
      "Usuario autenticado sin perfil enlazado. Un admin debe re-enlazar este usuario en Usuarios.",
    );
  }
  if (profile.data.activo === false) throw new SignInRefusal("Este usuario esta inactivo.");
  reportProgress(28);

  const roleId = aTexto(profile.data.roleId);
  // The profile decides the role, and the early read is used only if the entry named the same one.
  // With "r9" in the entry and "vendedor_2" in the profile, the role is read a second time.
  const stored = roleId === indexRoleId ? await indexRole : await readRole(roleId, services);
  // The id comes after the spread, so the document's own id wins over an id field stored inside
  // it.
  const rol = stored && normalizeRole({ ...stored, id: roleId });
  if (rol) services.cacheRole(rol);
  const roleName = primerTexto(stored, ["nombre", "name", "id"]) || roleId;
  const destino = operationalEntryOf(attempt.tile);
  // The two module tiles ask for a permission instead of a matching role, so a seller with
  // "pos:ver" may enter by the counter. For the other tiles it is enough that either the role's id
  // or its name matches.
  if (destino) requireEntry(destino, roleId, rol?.permissions ?? [], profile.data);
  else if (!roleMatchesTile(roleId, attempt.tile) && !roleMatchesTile(roleName, attempt.tile)) {
    throw new SignInRefusal(`El rol seleccionado no coincide con el usuario. ${tileAdvice(rol)}`);
  }

  const sesion: SesionAplicacion = {
    user: profile.id,
    role: roleFromName(roleId || attempt.tile),
    roleId,
    displayName: primerTexto(profile.data, ["displayName", "name", "nombre", "username"]) || profile.id,
  };
  reportProgress(40);
  // Awaited, because a refusal by the application must reach signIn while it can still close the
  // session.
  await onLogin(sesion, reportProgress, attempt.remember, destino);

  const entry = {
    userId: profile.id,
    roleId,
    username: aTexto(profile.data.username) || attempt.username,
    authEmail: account.email,
  };
  // Reached once the application is open. If nothing differs, nothing is written, which is the
  // usual case for a linked user.
  if (!isInStep(index, entry)) bringIntoStep(entry, account, services);
}

/** Whoever touched the wrong tile is told his own, where there are any to choose from. */
function tileAdvice(rol: Rol | null): string {
  // A seller who chose "supervisor" reads "Elige Vendedor.". Without a readable role, or in an
  // application built for one role, no tile can be recommended and the general sentence is used.
  return rol && !getDistributionTargetRole()
    ? `Elige ${tileOfRole(rol)}.`
    : "Para asistente elige Administrativo.";
}

/**
 * The entry's link comes first. The name is searched if there is no link or if it leads to a
 * profile that is gone; a read that fails is thrown on and doesn't fall back to the name.
 */
async function findProfile(index: Fields | null, username: string, services: SignInServices) {
  const userId = aTexto(index?.userId);
  const linked = userId === "" ? null : await services.getUserProfile(userId);
  return linked ?? (await services.findUserProfile([{ field: "username", value: username }]));
}

/** Without its role a user holds nothing: what that means is decided where the application opens. */
async function readRole(roleId: string, { documents }: SignInServices): Promise<Fields | null> {
  // An empty id names no document, so nothing is asked of the backend.
  if (roleId === "") return null;
  return documents.get("roles", roleId).catch(() => null);
}

function requireEntry(
  destino: OperationalEntry,
  roleId: string,
  permissions: readonly string[],
  { accesoPos }: Fields,
): void {
  // The counter is open unless the profile says accesoPos.activo is false. Receivables are closed
  // unless the role id is one of the office.
  const closed =
    destino === "POS" ? esRegistro(accesoPos) && accesoPos.activo === false : !isAdminRoleName(roleId);
  const granted = permissions.includes(FULL_ACCESS) || permissions.includes(ENTRY_PERMISSIONS[destino]);
  // Closed outweighs any permission: full access doesn't open a counter that the profile has shut.
  if (closed || !granted) {
    throw new SignInRefusal(
      "Tu usuario no tiene permiso para el módulo seleccionado. Solicita el acceso al administrador.",
    );
  }
}

interface IndexEntry {
  userId: string;
  roleId: string;
  username: string;
  authEmail: string;
}

/**
 * A missing entry is out of step, and so is one marked inactive; one without the active field is
 * not. Capitals in the stored address make no difference.
 */
function isInStep(index: Fields | null, { userId, roleId, username, authEmail }: IndexEntry): boolean {
  return (
    index !== null &&
    index.active !== false &&
    index.userId === userId &&
    index.roleId === roleId &&
    index.username === username &&
    enMinusculas(index.authEmail) === authEmail
  );
}

/** Links account and profile for the next sign-in. The session is open already and doesn't wait for it. */
function bringIntoStep(entry: IndexEntry, { uid, email }: Account, services: SignInServices): void {
  // Setting activo to true revives nobody, since a profile with false was refused before this
  // point.
  const link = { authUid: uid, authEmail: email, activo: true, updatedAt: serverTime };
  services.saveUserProfile(entry.userId, link).catch(() => undefined);
  // Merged, so other fields of the entry survive. If the write fails, the entry stays out of step
  // and the next sign-in tries again.
  services.documents
    .write((batch) => batch.merge("auth_users", uid, { ...entry, active: true, updatedAt: serverTime }))
    .catch((error: unknown) => {
      console.error("[Auth] No fue posible sincronizar el indice de acceso:", error);
    });
}

const FAILED = "No fue posible iniciar sesion.";
/** Else he who has no signal takes his password for wrong. */
const UNREACHABLE = `${FAILED} No hay conexión con el servidor: revisa la red e intenta de nuevo.`;

/**
 * Keyed by the code on the backend's error. An unknown user and a wrong password share one
 * sentence, so the answer doesn't tell which of the two was wrong.
 */
const SENTENCES = new Map([
  ["auth/network-request-failed", UNREACHABLE],
  ["unavailable", UNREACHABLE],
  ["auth/user-not-found", "Usuario o contraseña incorrectos."],
  ["auth/invalid-credential", "Usuario o contraseña incorrectos."],
  ["auth/wrong-password", "Usuario o contraseña incorrectos."],
  ["auth/too-many-requests", "Demasiados intentos. Intenta de nuevo mas tarde."],
  [
    "permission-denied",
    "Sin permiso de perfil. Un admin debe enlazar este usuario (authUid/authEmail) en Usuarios.",
  ],
]);

/**
 * Refusals bring their own sentence. Anything else may have been thrown, so the code is read with
 * care, and an error without a known one gets the general sentence.
 */
function sentenceFor(error: unknown): string {
  if (error instanceof SignInRefusal) return error.message;
  const code = esRegistro(error) ? aTexto(error.code) : "";
  return SENTENCES.get(code) ?? FAILED;
}
