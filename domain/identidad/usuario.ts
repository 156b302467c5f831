import { aTexto, enMinusculas, plegar, primerTexto } from "../texto";
import type { ValorTiempo } from "../tiempo";
import type { Encargo } from "./encargos";
import type { EtapaDeVenta } from "./etapasDeVenta";

/** The public profile of a person. Collection `usuarios`. */
export type Usuario = {
  id?: string;
  username?: string;
  displayName?: string;
  /** Older names of `displayName`. */
  name?: string;
  nombre?: string;
  email?: string;
  roleId?: string;
  /** False: may not sign in. */
  activo?: boolean;
  /** When he was last switched off. Says nothing of who works here now. */
  inactivoDesde?: ValorTiempo;
  /** When he sold, once he has stopped or begun since he was entered. */
  etapasDeVenta?: EtapaDeVenta[];
  /** What he can be given to do. Noted by the server whenever he, or his role, is changed. */
  encargos?: Encargo[];
  /** A cashier whose sign-in was begun and not completed. */
  altaPosPendiente?: boolean;
  /** On older profiles of people who have left. */
  deletedAt?: ValorTiempo | null;
  accesoPos?: { activo?: boolean; todasCajas?: boolean; cajas?: string[] };
  puede_ver_todos_pedidos?: boolean;
  salesQuota?: number;
  metaMensual?: number;
  /** Older profiles hold ids of the account here. */
  uid?: string;
  userId?: string;
  authUid?: string;
  authEmail?: string;
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

/** Profiles of all ages hold the id of their person, under one of these names. */
export const CAMPOS_ID_USUARIO = ["id", "uid", "userId"];

export function idDeUsuario(usuario: object | null | undefined): string {
  return primerTexto(usuario, CAMPOS_ID_USUARIO);
}

/** What never stands in a profile that everybody reads. A password is kept by the sign-in service and by no document. */
export const USER_SECRET_FIELDS: readonly string[] = ["password", "authUid", "authEmail"];

/** The name to show for a person: a real name if there is one, and an id only when there is nothing better. */
export function resolveUserDisplayName(usuario: Usuario | null | undefined, alternativa = ""): string {
  const nombre = primerTexto(usuario, ["displayName", "name", "nombre"]);
  if (nombre !== "") return nombre;
  const username = aTexto(usuario?.username).trim();
  const id = idDeUsuario(usuario);
  const buzon = localPart(usuario?.email).trim();
  const otro = alternativa.trim();
  const esId = (texto: string) => texto.toLowerCase() === id.toLowerCase();
  if (username !== "" && (!esId(username) || !looksLikeId(username))) return username;
  if (buzon !== "" && !esId(buzon)) return buzon;
  if (otro !== "" && !esId(otro) && !looksLikeId(otro)) return otro;
  return username || id || otro || "Usuario";
}

/** People to choose from. Two who are called alike also bear the name by which they sign in. */
export function opcionesDePersonas(personas: readonly Usuario[]): { valor: string; etiqueta: string }[] {
  const nombres = personas.map((persona) => resolveUserDisplayName(persona, persona.id));
  const unicos = new Set<string>();
  const repetidos = new Set<string>();
  for (const nombre of nombres.map(plegar)) (unicos.has(nombre) ? repetidos : unicos).add(nombre);
  return personas.map(({ id = "", username }, lugar) => {
    const nombre = nombres[lugar] ?? "";
    return { valor: id, etiqueta: repetidos.has(plegar(nombre)) ? `${nombre} (${username || id})` : nombre };
  });
}

const ID_PATTERNS = [/^[a-z]+-\d{6,}$/i, /^[0-9a-f]{20,}$/i, /^[\w-]{18,}$/, /^\d{7,}$/];

function looksLikeId(texto: string): boolean {
  return texto === "" || (!texto.includes("@") && ID_PATTERNS.some((pattern) => pattern.test(texto)));
}

function localPart(email: unknown): string {
  const texto = aTexto(email);
  const at = texto.indexOf("@");
  return at < 0 ? "" : texto.slice(0, at);
}

/** Finds a person by whatever a record names him with: an id, a login name, an e-mail or a name. */
export function findUserInList(usuarios: readonly Usuario[], identificador: unknown): Usuario | undefined {
  const buscado = enMinusculas(identificador);
  if (buscado === "") return undefined;
  return usuarios.find((usuario) =>
    [
      usuario.id,
      usuario.uid,
      usuario.userId,
      usuario.authUid,
      usuario.username,
      usuario.email,
      usuario.authEmail,
      localPart(usuario.email),
      localPart(usuario.authEmail),
      usuario.displayName,
      usuario.name,
      usuario.nombre,
    ].some((nombre) => enMinusculas(nombre) === buscado),
  );
}

export function resolveUserDisplayNameFromList(
  usuarios: readonly Usuario[],
  identificador: unknown,
  alternativa = "",
): string {
  return resolveUserDisplayName(
    findUserInList(usuarios, identificador),
    alternativa.trim() || aTexto(identificador).trim(),
  );
}
