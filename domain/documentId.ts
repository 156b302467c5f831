/** Whether a text may be the id of a document or a segment of a file's path: ids of people's making are both. */
export function isDocumentId(id: string): boolean {
  return id.length >= 1 && id.length <= 200 && id !== "." && id !== ".." && !/[/\\]|\p{Cc}|\p{Cs}/u.test(id);
}

export const ID_REFUSED = "El identificador contiene caracteres no permitidos.";
