/*
 * Checks how a register's loaded history grows from both ends, and how much of a closed shift's
 * missing cash is still unexplained. A small simulated register plays the server: it adds
 * movements at the front and answers in pages with a cursor. The tests feed those pages to the
 * merging functions and compare the result with the register's full list.
 */
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { unMovimiento } from "../ejemplos";
import { conLosAnteriores, conLosNuevos, faltanteDelTurno, type HistorialCargado } from "./historial";

const PAGINA = 5;

/** The register's whole history, newest first, and how the server pages it. */
function unaCajaConHistoria() {
  const todos: ReturnType<typeof unMovimiento>[] = [];
  // The cursor is the last id of the page while older movements remain, otherwise null. With 12
  // movements the first page holds m00011 to m00007, so the cursor is m00007.
  const desde = (primero: number) => {
    const movimientos = todos.slice(primero, primero + PAGINA);
    return {
      cajaId: "c1",
      movimientos,
      siguiente: primero + PAGINA < todos.length ? (movimientos.at(-1)?.id ?? null) : null,
    };
  };
  return {
    todos,
    // The number is padded because merging compares dates as text: unpadded, 10 would sort before
    // 9.
    suceder() {
      const numero = String(todos.length).padStart(5, "0");
      todos.unshift(unMovimiento(`m${numero}`, { fecha: `2026-10-05T${numero}` }));
    },
    ahora: () => desde(0),
    antesDe: (cursor: string) => ({ ...desde(todos.findIndex(({ id }) => id === cursor) + 1), cursor }),
  };
}

const ids = (movimientos: readonly { id: string }[] = []) => movimientos.map(({ id }) => id);

test("whatever happens at the register meanwhile, its history has no gap and reaches the first movement", () => {
  const azar = azarCon(Number(process.env.SEED));
  for (let historia = 0; historia < 200; historia += 1) {
    const caja = unaCajaConHistoria();
    let cargado: HistorialCargado | null = null;
    for (let paso = 0; paso < 60; paso += 1) {
      const suerte = azar(10);
      if (suerte < 5) caja.suceder();
      else if (suerte < 8) cargado = conLosNuevos(cargado, caja.ahora(), true);
      else if (cargado?.siguiente) cargado = conLosAnteriores(cargado, caja.antesDe(cargado.siguiente));
      const vistos = ids(cargado?.movimientos);
      // Before anything is loaded indexOf gives -1; raised to 0, it compares an empty list with an
      // empty slice.
      const desde = Math.max(0, ids(caja.todos).indexOf(vistos[0] ?? ""));
      expect(vistos).toEqual(ids(caja.todos.slice(desde, desde + vistos.length)));
    }
    // One last refresh brings in the newest movements, then paging runs until the cursor is null,
    // so nothing may be missing at either end.
    cargado = conLosNuevos(cargado, caja.ahora(), true);
    while (cargado?.siguiente) cargado = conLosAnteriores(cargado, caja.antesDe(cargado.siguiente));
    expect(ids(cargado?.movimientos)).toEqual(ids(caja.todos));
  }
});

test("what the device has kept makes way for what the server answers", () => {
  const caja = unaCajaConHistoria();
  for (let vez = 0; vez < 12; vez += 1) caja.suceder();
  const guardado = { cajaId: "c1", movimientos: caja.todos.slice(0, 9), siguiente: "otro" };
  const mostrado = conLosNuevos(null, guardado, false);
  expect(mostrado.movimientos).toHaveLength(9);
  // Five ids overlap, yet the unconfirmed list is replaced whole. Merged, it would have kept the
  // cursor "otro".
  expect(conLosNuevos(mostrado, caja.ahora(), true)).toMatchObject({ siguiente: "m00007" });
});

test("a page that comes after another till was chosen is dropped", () => {
  const cargado = conLosNuevos(null, { cajaId: "c2", movimientos: [], siguiente: "x" }, true);
  // The cursor matches on purpose, so that only the register's id tells the two apart.
  const pagina = { cajaId: "c1", cursor: "x", movimientos: [unMovimiento("m1")], siguiente: null };
  expect(conLosAnteriores(cargado, pagina)).toBe(cargado);
});

test("cash that was missing explains one sale, and no second one of the same shift", () => {
  const deAyer = { sesionId: "ayer" };
  const movimientos = [
    unMovimiento("m4", { ...deAyer, tipo: "CIERRE", diferencia: -10_000 }),
    unMovimiento("m2", { ...deAyer, tipo: "VENTA", pedidoId: "v2" }),
    unMovimiento("m1", { ...deAyer, tipo: "VENTA", pedidoId: "v1" }),
  ];
  // The return belongs to today's shift but names yesterday's sale v1, and it is found by that
  // order id: 10,000 missing less 7,000 leaves 3,000. Today's shift has no closing movement, hence
  // 0.
  const devuelta = unMovimiento("m5", {
    sesionId: "hoy",
    tipo: "DEVOLUCION",
    pedidoId: "v1",
    efectivoAusente: 7_000,
  });
  expect(faltanteDelTurno(movimientos, "ayer")).toBe(10_000);
  expect(faltanteDelTurno([devuelta, ...movimientos], "ayer")).toBe(3_000);
  expect(faltanteDelTurno([devuelta, ...movimientos], "hoy")).toBe(0);
});
