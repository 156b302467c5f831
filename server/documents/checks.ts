import { Refusal } from "../refusal";

const CONTROL_CHARACTER = /\p{Cc}/u;
const LONE_SURROGATE = /\p{Cs}/u;
const FORBIDDEN_NAMES = new Set(["", "__proto__", "constructor", "prototype"]);

export function checkId(id: string): void {
  const allowed =
    id.length >= 1 &&
    id.length <= 200 &&
    id !== "." &&
    id !== ".." &&
    !/[/\\]/.test(id) &&
    !CONTROL_CHARACTER.test(id) &&
    !LONE_SURROGATE.test(id);
  if (!allowed) throw new Refusal("invalid-argument", "El identificador contiene caracteres no permitidos.");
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
