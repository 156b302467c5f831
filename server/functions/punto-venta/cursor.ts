import { z } from "zod";
import { escribirCursor, leerCursor, textoDeCursor } from "../../steps/pagina";

/** Where a list of movements goes on: after the last one shown, whatever has come before it since. */
export interface UltimoMostrado {
  id: string;
  value: string;
}

const ultimoSchema = z.tuple([textoDeCursor, textoDeCursor]);

export function cursorTras({ id, value }: UltimoMostrado): string {
  return escribirCursor([value, id]);
}

export function ultimoMostrado(cursor = ""): UltimoMostrado | undefined {
  const ultimo = leerCursor(cursor, ultimoSchema);
  return ultimo ? { value: ultimo[0], id: ultimo[1] } : undefined;
}
