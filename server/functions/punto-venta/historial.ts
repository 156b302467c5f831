/*
 * Turns a filtered query into one page and the cursor for the next. The cursor carries the date
 * and id of the last movement shown, and the query goes on after it when it comes back.
 */
import type { FilterOf } from "#domain/colecciones";
import type { MovimientoCaja } from "#domain/punto-venta/turno";
import { movimientoPara } from "#domain/punto-venta/vista";
import type { Call } from "../function";
import { ADMINISTRAR, leerRegistro } from "./caja";
import { cursorTras, ultimoMostrado } from "./cursor";

/** One page of movements, newest first, as far as the caller may see them. */
export async function leerMovimientos(
  call: Call,
  {
    filters,
    limit,
    cursor,
  }: { filters: FilterOf<"pos_movimientos">[]; limit: number; cursor: string | undefined },
): Promise<{ movimientos: MovimientoCaja[]; siguiente: string | null }> {
  const guardados = await call.query({
    collection: "pos_movimientos",
    filters,
    orderBy: { field: "fecha", direction: "desc" },
    limit: limit + 1,
    startAfter: ultimoMostrado(cursor),
  });
  const veTodo = call.actor.holds(ADMINISTRAR);
  const movimientos = guardados
    .slice(0, limit)
    .map(({ id, data }) => movimientoPara(veTodo, leerRegistro<MovimientoCaja>(id, data)));
  // One record more than the page was asked for, only to learn whether others follow. With a limit
  // of 60, 61 records give a cursor from the 60th, and exactly 60 give null.
  const ultimo = guardados.length > limit ? movimientos.at(-1) : undefined;
  return {
    movimientos,
    siguiente: ultimo ? cursorTras({ id: ultimo.id, value: ultimo.fecha }) : null,
  };
}
