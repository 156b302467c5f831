import { ID_REFUSED, isDocumentId } from "#domain/documentId";
import { Refusal } from "../refusal";

const LONE_SURROGATE = /\p{Cs}/u;
const FORBIDDEN_NAMES = new Set(["", "__proto__", "constructor", "prototype"]);

export function checkId(id: string): void {
  if (!isDocumentId(id)) throw new Refusal("invalid-argument", ID_REFUSED);
}

export function checkFieldName(name: string): void {
  if (FORBIDDEN_NAMES.has(name)) refuseFields();
  checkText(name);
}

/** The database can't hold a text with a zero character or half a surrogate pair. */
export function checkText(text: string): void {
  if (text.includes("\0") || LONE_SURROGATE.test(text)) refuseFields();
}

export function refuseFields(): never {
  throw new Refusal("invalid-argument", "El registro tiene campos no válidos.");
}
