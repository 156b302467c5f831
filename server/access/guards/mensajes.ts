import type { Value } from "#domain/documents";
import { Refusal } from "../../refusal";

const MOST_TEXTS = 500;
const LONGEST_KEY = 120;
const LONGEST_TEXT = 2000;

/** The texts of messages, by keys with accents and blanks: one key must not exist in two spellings. */
export function checkMensajes(items: Value): Value {
  const entries = Object.entries(items ?? {});
  const valid =
    entries.length <= MOST_TEXTS &&
    entries.every(
      ([key, text]) => key.length <= LONGEST_KEY && typeof text === "string" && text.length <= LONGEST_TEXT,
    );
  if (!valid) throw new Refusal("invalid-argument", "Los mensajes deben ser textos.");
  return Object.fromEntries(entries.map(([key, text]) => [key.normalize("NFC"), text]));
}
