import { z } from "zod";
import { type Statement, sql } from "../../documents/figures";
import { escribirCursor, FILAS_POR_PAGINA, leerCursor, textoDeCursor } from "../../steps/pagina";
import type { Call } from "../function";

/** What tells the order of rows: their `clave`, then their `id`. Both rise; the largest first is a negative `clave`. */
type Ordenada = { clave: string | number; id: string };

const LUGARES = {
  texto: z.object({ clave: textoDeCursor, id: textoDeCursor }),
  numero: z.object({ clave: z.number(), id: textoDeCursor }),
};

/**
 * The `clave` of invoices that stand as they fall due, those of one day as they were made; what isn't delivered yet comes
 * last.
 */
export const POR_VENCIMIENTO = sql`coalesce(nullif(data ->> 'vencimiento', ''), '9999-12-31')
  || lpad(coalesce(data #>> '{createdAt,seconds}', ''), 12, '0')
  || lpad(coalesce(data #>> '{createdAt,nanoseconds}', ''), 9, '0')`;

/** One page of the rows of a statement that has the columns `clave` and `id`. */
export async function leerFilas<Fila>(
  call: Call,
  filas: Statement,
  cursor: string,
  clase: keyof typeof LUGARES,
): Promise<{ filas: (Fila & Ordenada)[]; siguiente: string }> {
  const ultima = leerCursor<Ordenada>(cursor, LUGARES[clase]);
  const despues = ultima ? sql`WHERE (clave, id) > (${ultima.clave}, ${ultima.id})` : sql``;
  const leidas = await call.figures<Fila & Ordenada>(
    sql`SELECT * FROM (${filas}) AS fila ${despues} ORDER BY clave, id LIMIT ${FILAS_POR_PAGINA + 1}::int`,
  );
  const pagina = leidas.slice(0, FILAS_POR_PAGINA);
  const fin = pagina.at(-1);
  const siguiente =
    leidas.length > FILAS_POR_PAGINA && fin ? escribirCursor({ clave: fin.clave, id: fin.id }) : "";
  return { filas: pagina, siguiente };
}
