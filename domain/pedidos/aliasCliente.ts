import { CAMPOS_CODIGO_CLIENTE } from "../clientes/kardex/indice";
import { esRegistro } from "../registro";
import { sinAcentos } from "../texto";

/**
 * The names under which orders of several generations know their client. Also records that aren't orders, such as
 * visits, are asked: what they don't have is passed over.
 */
export interface ClientReferences {
  data: { readonly [campo: string]: unknown };
  clientId: unknown;
}

const CLIENT_FIELDS = [...CAMPOS_CODIGO_CLIENTE, "clienteNit", "nit"];
const ALIAS_FIELDS = [...CAMPOS_CODIGO_CLIENTE, "nit", "clienteNit", "nitCliente", "nit_cliente"];
const EMBEDDED_ALIAS_FIELDS = ["codigo", "id", "nit"];

/** Codes are texts or numbers. A truth value is no code: `false` must not become a client. */
export function keyText(value: unknown): string {
  return typeof value === "string" || typeof value === "number" ? String(value).trim() : "";
}

export function upperKey(value: unknown): string {
  return keyText(value).toUpperCase();
}

export function orderClientKey({ data, clientId }: ClientReferences): string {
  for (const field of CLIENT_FIELDS) {
    const text = keyText(data[field]);
    if (text !== "") return text;
  }
  return keyText(clientId);
}

/** Every code by which a record may mean its client, the likeliest first. */
export function* clientCodesOf(references: ClientReferences): Generator<unknown, void> {
  const { data } = references;
  yield orderClientKey(references);
  for (const field of ALIAS_FIELDS) yield data[field];
  const embedded = esRegistro(data.cliente) ? data.cliente : {};
  for (const field of EMBEDDED_ALIAS_FIELDS) yield embedded[field];
}

/** Every name under which the order's client may be asked for: as written, and without accents and signs. */
export function orderClientAliases(references: ClientReferences): string[] {
  return aliasForms(clientCodesOf(references));
}

/** Each code in upper case and folded, without empty ones and repeats. */
export function aliasForms(codes: Iterable<unknown>): string[] {
  const aliases = new Set<string>();
  for (const code of codes) {
    const text = upperKey(code);
    if (text === "") continue;
    aliases.add(text);
    const folded = foldedCode(text);
    if (folded !== "") aliases.add(folded);
  }
  return [...aliases];
}

/** A code in upper case without accents and signs: "900.123-4" and "9001234" are one. */
export function foldedCode(upper: string): string {
  return sinAcentos(upper).replace(/[^A-Z0-9]+/g, "");
}
