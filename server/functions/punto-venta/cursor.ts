import { z } from "zod";
import { readPayload } from "../function";

/** Where a list of movements goes on: after the last one shown, whatever has come before it since. */
export interface Cursor {
  id: string;
  value: string;
}

const NO_VALIDO = "La página solicitada no es válida.";
const cursorSchema = z.tuple([z.string(NO_VALIDO), z.string(NO_VALIDO)], NO_VALIDO);

export function escribirCursor({ id, value }: Cursor): string {
  return Buffer.from(JSON.stringify([value, id])).toString("base64url");
}

export function leerCursor(cursor: string | undefined): Cursor | undefined {
  if (!cursor) return undefined;
  const [value, id] = readPayload(cursorSchema, descifrar(cursor));
  return { id, value };
}

function descifrar(cursor: string): unknown {
  try {
    return JSON.parse(Buffer.from(cursor, "base64url").toString());
  } catch {
    return null;
  }
}
