import { sinAcentos } from "../texto";

/** People sign in with a name, accounts have an e-mail: this makes one of the other, the same on both sides. */
export function buildLoginEmail(nombre: string, loginDomain: string): string {
  const name = nombre.trim().toLowerCase();
  if (name.includes("@")) return name;
  return `${normalizeLoginName(name) || "usuario"}@${loginDomain}`;
}

export function normalizeLoginName(nombre: string): string {
  return sinAcentos(nombre.toLowerCase())
    .replace(/[^a-z0-9._%+-]+/g, ".")
    .replace(/\.+/g, ".")
    .replace(/^\.|\.$/g, "");
}
