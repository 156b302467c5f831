/*
 * Checks how answers of the server are merged into the record that a device keeps. The merges are
 * called directly, each taking a record or null and returning the next one, so a test chains them
 * in the order in which answers might arrive. Much of it is about answers that come late or twice:
 * revisions or times decide which copy stays. The rest pins down how much is kept of movements,
 * receipts and goals, and what is dropped first.
 */
import { describe, expect, test, vi } from "vitest";
import { unaCaja, unaSesion, unEstado, unMovimiento, unResultado } from "../ejemplos";
import type { FuenteConfirmadaPos } from "./fuente";
import {
  conMetas,
  fusionarAccesos,
  fusionarCambiosComerciales,
  fusionarComercial,
  fusionarEstado,
  fusionarResultado,
} from "./fusion";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * Begins from no record at all, as on a device that asks for the first time.
 */
const conEstado = (campos = {}) => fusionarEstado(null, unEstado(campos));
const local = (fuente: FuenteConfirmadaPos, cajaId = "c1") => fuente.cajasLocales[cajaId];

describe("the state of a register", () => {
  test("that is older than what this device knows changes neither the register nor its shift", () => {
    const conocida = conEstado({
      cajas: [unaCaja({ revision: 5, nombre: "Nueva" })],
      sesion: unaSesion({ revision: 4, efectivo: 90 }),
      movimientos: [unMovimiento("m2")],
    });
    // The late answer still adds the movement m1, which the device lacked, but its cursor "x"
    // isn't taken over.
    const atrasada = unEstado({ movimientos: [unMovimiento("m1")], siguiente: "x" });
    const fuente = fusionarEstado(conocida, atrasada);
    expect(fuente.cajas[0]?.nombre).toBe("Nueva");
    expect(local(fuente)).toMatchObject({ sesion: { efectivo: 90 }, siguiente: null });
    expect(local(fuente)?.movimientos.map(({ id }) => id)).toEqual(["m2", "m1"]);
  });

  test("that is newer replaces all, also a register that is gone", () => {
    // The answer names only c1, so c2 has to go. A null shift is news as well and replaces the
    // known one.
    const conocida = conEstado({ cajas: [unaCaja(), unaCaja({ id: "c2" })] });
    const fuente = fusionarEstado(conocida, unEstado({ sesion: null, ocupada: true }));
    expect(fuente.cajas.map(({ id }) => id)).toEqual(["c1"]);
    expect(local(fuente)).toMatchObject({ sesion: null, ocupada: true });
  });

  test("a page of older movements follows the newer ones, each once", () => {
    const conocida = conEstado({ movimientos: [unMovimiento("m3"), unMovimiento("m2")] });
    const pagina = unEstado({
      movimientos: [unMovimiento("m2", { motivo: "corregido" }), unMovimiento("m1")],
    });
    // m2 is in both pages: the later copy wins but keeps its place behind m3.
    const movimientos = local(fusionarEstado(conocida, pagina, { esContinuacion: true }))?.movimientos;
    expect(movimientos?.map(({ id, motivo }) => [id, motivo])).toEqual([
      ["m3", undefined],
      ["m2", "corregido"],
      ["m1", undefined],
    ]);
  });
});

// Offers 360 movements in six pages of 60, of which 240 fit, m1000 down to m761. The cursor has to
// stay at the page that brought the last one kept; with the "360" of the last answer, the 120
// dropped ones could never be reached again.
test("older movements for which the device has no room are asked for again", () => {
  const pagina = (desde: number) =>
    Array.from({ length: 60 }, (_, i) => unMovimiento(`m${1000 - desde - i}`));
  let fuente = conEstado({ movimientos: pagina(0), siguiente: "60" });
  for (let desde = 60; desde < 360; desde += 60) {
    const respuesta = unEstado({ movimientos: pagina(desde), siguiente: String(desde + 60) });
    fuente = fusionarEstado(fuente, respuesta, { esContinuacion: true });
  }
  expect(local(fuente)?.movimientos).toHaveLength(240);
  expect(local(fuente)?.siguiente).toBe("240");
});

describe("the answer to an operation", () => {
  // A change to a register needs a record that already knows the registers, so nothing is made up
  // from null.
  test("without a known register is kept for later", () => {
    expect(() => fusionarResultado(null, unResultado({ cambios: { caja: unaCaja() } }))).toThrow(
      "Recupera primero la configuración de la caja para aplicar la operación confirmada.",
    );
  });

  test("of a closed shift frees the register, and what the server emptied goes", () => {
    // The null in the newer register must overwrite the 5 and not pass for "unchanged". The closed
    // shift itself stays readable in the local state.
    const abierta = conEstado({ cajas: [unaCaja({ revision: 2, sesionActual: "s1", basePendiente: 5 })] });
    const caja = unaCaja({ revision: 3, basePendiente: null });
    const sesion = unaSesion({ revision: 2, estado: "CERRADA" });
    const fuente = fusionarResultado(abierta, unResultado({ cambios: { caja, sesion } }));
    expect(fuente.cajas[0]).toMatchObject({ sesionActual: null, basePendiente: null });
    expect(local(fuente)?.sesion?.estado).toBe("CERRADA");
  });

  // The last column is the revision that must remain, starting from 3. Revisions only compare
  // within one shift; between two shifts the opening time decides, so s0 loses in spite of its 9
  // and s2 wins with its 1.
  test.each([
    ["an older state of the same shift", { revision: 2 }, 3],
    ["a shift that began earlier", { id: "s0", revision: 9, openedAt: "2026-10-04T08:00:00.000-05:00" }, 3],
    ["the same state once more", { revision: 3 }, 3],
    ["a newer one", { revision: 4 }, 4],
    ["the next shift", { id: "s2", revision: 1, openedAt: "2026-10-06T08:00:00.000-05:00" }, 1],
  ])("with %s", (_caso, campos, revision) => {
    // The register has revision 7 on both sides, so the cases differ in the shift alone.
    const conocida = conEstado({ sesion: unaSesion({ revision: 3 }), cajas: [unaCaja({ revision: 7 })] });
    const cambios = { sesion: unaSesion(campos), caja: unaCaja({ revision: 7 }) };
    const fuente = fusionarResultado(conocida, unResultado({ cambios }));
    expect(local(fuente)?.sesion?.revision).toBe(revision);
  });

  test("adds its movement once and forgets the oldest", () => {
    // Turns minutes into a time of that day: 239 gives 03:59 and 300 gives 05:00.
    const dia = (n: number) =>
      `2026-10-05T${String(Math.floor(n / 60)).padStart(2, "0")}:${String(n % 60).padStart(2, "0")}`;
    // Newest first: m0 is from 03:59 and m239, the oldest, from 00:00.
    const movimientos = Array.from({ length: 240 }, (_, i) => unMovimiento(`m${i}`, { fecha: dia(239 - i) }));
    const movimiento = unMovimiento("nuevo", { fecha: dia(300) });
    const resultado = unResultado({ cambios: { movimiento } });
    // The same result is applied twice, as after a repeated request. Only m239 makes room; were
    // the movement added again, m238 would be gone too.
    const fuente = fusionarResultado(fusionarResultado(conEstado({ movimientos }), resultado), resultado);
    const ids = local(fuente)?.movimientos.map(({ id }) => id) ?? [];
    expect([ids.length, ids[0], ids.at(-1)]).toEqual([240, "nuevo", "m238"]);
  });

  test("keeps the newest copy of the latest fifty receipts", () => {
    let fuente = conEstado();
    const vender = (id: string, updatedAtMs: number, total: number) => {
      // The time is part of the movement's id, so selling p0 a second time isn't taken for the
      // same movement.
      const cambios = { movimiento: unMovimiento(`m-${id}-${updatedAtMs}`) };
      fuente = fusionarResultado(fuente, unResultado({ updatedAtMs, cambios, pedido: { id, total } }));
    };
    for (let i = 0; i < 50; i += 1) vender(`p${i}`, 10, i);
    // Older than the copy from 10, so the total stays 0. It doesn't make p0 recent either: p50,
    // the fifty-first, still pushes it out.
    vender("p0", 9, 999);
    expect(fuente.comprobantes.p0?.total).toBe(0);
    vender("p50", 10, 50);
    expect(Object.keys(fuente.comprobantes)).toHaveLength(50);
    expect(fuente.comprobantes).not.toHaveProperty("p0");
  });
});

test("a cashier who was changed here later than the directory was put together stays as changed", () => {
  const cajero = (id: string, displayName: string) => ({
    id,
    displayName,
    username: id,
    roleId: "cajero",
    activo: true,
    altaPosPendiente: false,
  });
  // Unlike a register, a cashier can be merged into no record at all.
  const cambiada = fusionarResultado(
    null,
    unResultado({ updatedAtMs: 50, cambios: { usuario: cajero("a", "Ana María") } }),
  );
  const usuarios = [cajero("a", "Ana"), cajero("b", "Beto")];
  const nombres = (updatedAtMs: number) =>
    fusionarAccesos(cambiada, { usuarios, perfiles: [], updatedAtMs }).accesos?.usuarios.map(
      ({ displayName }) => displayName,
    );
  // Put together at 49, the directory is older than the change at 50, so Ana María stays, placed
  // after those it brought. At the same time the directory wins.
  expect(nombres(49)).toEqual(["Beto", "Ana María"]);
  expect(nombres(50)).toEqual(["Ana", "Beto"]);
});

describe("counter products", () => {
  // `minimo` is the mark by which the tests see whose copy has won.
  const ajuste = (id: string, revision: number, minimo = 1) => ({
    id,
    sku: id,
    minimo,
    activo: true,
    imagenUrl: "",
    revision,
  });
  const comercial = (...productos: ReturnType<typeof ajuste>[]) => ({
    productos,
    ofertas: [],
    updatedAtMs: 1,
  });

  test("the higher revision counts, whoever brings it", () => {
    // A is known at 3 and offered at 2, so its 6 stays. B comes with an equal revision, which is
    // enough to replace it.
    const conocido = fusionarComercial(null, comercial(ajuste("A", 3, 6), ajuste("B", 1)));
    const { productos } =
      fusionarComercial(conocido, comercial(ajuste("A", 2), ajuste("B", 1, 2))).comercial ?? {};
    expect(productos?.map(({ id, minimo }) => [id, minimo])).toEqual([
      ["A", 6],
      ["B", 2],
    ]);
  });

  test("the feed replaces what is as old, passes over what is older and always removes", () => {
    const cambio = (id: string, data: object, type: "modified" | "removed" = "modified") => ({
      id,
      data: { ...data },
      type,
      versionMillis: 1,
    });
    // B comes at 1 against a known 2 and is passed over. The removal of C carries no data, so
    // there is no revision to compare and it applies regardless.
    const { productos } = fusionarCambiosComerciales(
      comercial(ajuste("A", 2), ajuste("B", 2), ajuste("C", 2)),
      "productos",
      [
        cambio("A", { ...ajuste("A", 2, 4) }),
        cambio("B", { ...ajuste("B", 1, 4) }),
        cambio("C", {}, "removed"),
      ],
    );
    expect(productos.map(({ id, minimo }) => [id, minimo])).toEqual([
      ["A", 4],
      ["B", 1],
    ]);
  });
});

test("the goals of the last twenty-four registers and clients are kept", () => {
  const metas = { objetivos: [], fecha: "2026-10-05", updatedAtMs: 1 };
  // "c1:" and the 23 after it fill the 24 places. Writing "c1:" again makes it the latest, so the
  // twenty-fifth entry pushes out "c1:0" instead.
  let fuente = conMetas(null, "c1:", metas);
  for (let i = 0; i < 23; i += 1) fuente = conMetas(fuente, `c1:${i}`, metas);
  fuente = conMetas(conMetas(fuente, "c1:", metas), "c1:otro", metas);
  expect(Object.keys(fuente.metas ?? {})).toHaveLength(24);
  expect(fuente.metas).toHaveProperty("c1:");
  expect(fuente.metas).not.toHaveProperty("c1:0");
});
