/**
 * Whether a text may be the id of a document or a segment of a file's path: ids of people's making are both. In between
 * they are also the names of members, where `__proto__` would be none.
 */
export function isDocumentId(id: string): boolean {
  const isReserved = id === "." || id === ".." || /^__.*__$/.test(id);
  return id.length >= 1 && id.length <= 200 && !isReserved && !/[/\\]|\p{Cc}|\p{Cs}/u.test(id);
}

export const ID_REFUSED = "El identificador contiene caracteres no permitidos.";
