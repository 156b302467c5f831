import { createHash } from "node:crypto";

const MAXIMO = 200;

/** An id made of others; what would be too long for one is shortened to its digest. */
export function idCompuesto(...partes: readonly string[]): string {
  const id = partes.join("_");
  return id.length <= MAXIMO ? id : createHash("sha256").update(id).digest("hex");
}
