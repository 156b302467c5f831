/*
 * Checks how lists of programmes, participants, coupons and versions are filtered, summed up and
 * cut into pages, on records held in memory. Small builders make valid records in which a test
 * overrides only what it is about. Pages are tied together by a cursor, the id of the last record
 * shown, which the next query passes back.
 */
import { describe, expect, test } from "vitest";
import { type DatosFidelizacion, paginaDeControl, paginaDeProgramas, paginarLocal } from "./consultas";
import type {
  CuentaFidelizacion,
  CuponFidelizacion,
  MovimientoFidelizacion,
  ProgramaFidelizacion,
  RecompensaFidelizacion,
} from "./registros";

const HOY = "2026-03-10";

/**
 * The threshold of 10 is exactly what the accounts below have, so reaching it is enough for the
 * level.
 */
const programa = (id: string, campos: Partial<ProgramaFidelizacion> = {}): ProgramaFidelizacion => ({
  id,
  nombre: id,
  estado: "ACTIVO",
  fechaInicio: "2026-01-01",
  fechaFin: "2026-12-31",
  version: 1,
  acumulacion: { momento: "PAGO", base: "IMPORTE", cada: 1, puntos: 1, caducidadDias: 0 },
  compraMinima: 0,
  skus: [],
  periodoNivel: "ANUAL",
  recompensas: [],
  maxCanjesCliente: 0,
  niveles: [{ id: "n", nombre: "Oro", umbral: 10, multiplicador: 1 }],
  maxCanjesPrograma: 0,
  presupuestoMaximo: 0,
  presupuestoReservado: 0,
  ...campos,
});

const cuenta = (clienteId: string, campos: Partial<CuentaFidelizacion> = {}): CuentaFidelizacion => ({
  id: `p_${clienteId}`,
  clienteId,
  programaId: "p",
  lotes: [],
  ajustePendiente: 0,
  puntosCanjeados: 0,
  puntosCalificacion: 10,
  periodo: "2026",
  requiereRevision: false,
  ...campos,
});

const recompensa: RecompensaFidelizacion = {
  id: "r",
  nombre: "Diez",
  tipo: "DESCUENTO_FIJO",
  puntos: 1,
  valor: 1,
  tope: 1,
  vigenciaDias: 1,
};
const cupon = (codigo: string, campos: Partial<CuponFidelizacion>): CuponFidelizacion => ({
  id: codigo,
  codigo,
  clienteId: "C1",
  programaId: "p",
  recompensa,
  puntos: 1,
  estado: "DISPONIBLE",
  vence: HOY,
  pedidoId: "",
  descuentoAplicado: 0,
  ...campos,
});

const usado = { estado: "APLICADO", pedidoId: "pedido-8" } as const;
const movimiento = (id: string, campos: Partial<MovimientoFidelizacion>): MovimientoFidelizacion => ({
  id,
  clienteId: "",
  programaId: "p",
  tipo: "PROGRAMA",
  puntos: 0,
  detalle: "",
  pedidoId: "",
  codigo: "",
  createdByName: "Ana",
  ...campos,
});

// 51 records are one more than a page holds. An empty cursor says that nothing follows, and an
// unknown one is an error rather than a silent return to the first page.
test("a list goes on after the record where the last page ended, unless that is gone", () => {
  const lista = Array.from({ length: 51 }, (_, n) => ({ id: `f${n}` }));
  const primera = paginarLocal(lista);
  expect([primera.filas.length, primera.siguiente]).toEqual([50, "f49"]);
  expect(paginarLocal(lista, "f49")).toEqual({ filas: [{ id: "f50" }], siguiente: "" });
  expect(() => paginarLocal(lista, "x")).toThrow("La página ya no está disponible en el historial local.");
});

test("a client's programmes are on the first page, wherever they stand in the alphabet", () => {
  const otros = Array.from({ length: 50 }, (_, n) => programa(`club ${n}`, { estado: "PAUSADO" }));
  const programas = [programa("z"), ...otros, programa("p", { nombre: "Último" }), programa("Árbol")];
  const consulta = { clienteId: "C1", cursor: "", hoy: HOY };
  const primera = paginaDeProgramas(programas, [cuenta("C1"), cuenta("C2")], consulta);
  // The first 50 by name are "Árbol" and 49 clubs. The client's own "p", named "Último", is added
  // as a 51st.
  expect(primera.programas.map(({ id }) => id)).toEqual([
    "Árbol",
    ...otros
      .map(({ id }) => id)
      .sort((a, b) => a.localeCompare(b))
      .slice(0, 49),
    "p",
  ]);
  // Only the client's own account comes along, with the id of its level. The paused clubs aren't
  // counted as active.
  expect(primera).toMatchObject({ activos: 3, cuentas: [{ clienteId: "C1", nivel: "n" }] });
  const segunda = paginaDeProgramas(programas, [cuenta("C1")], { ...consulta, cursor: primera.siguiente });
  // The cursor follows the alphabet, not the added programme: the last club comes next, and "p"
  // shows again in its own place. The accounts aren't sent twice.
  expect(segunda).toMatchObject({ programas: [{}, { id: "p" }, { id: "z" }], cuentas: [] });
});

describe("the control of a programme", () => {
  // Each list holds a record of another programme, which must show up neither in rows nor in sums.
  const datos: DatosFidelizacion = {
    programas: [programa("p")],
    cuentas: [
      cuenta("C1", {
        lotes: [
          { vence: "9999-12-31", puntos: 5 },
          { vence: "2026-03-09", puntos: 7 },
          { vence: "2026-04-01", puntos: 2 },
        ],
      }),
      cuenta("C2", { periodo: "2025" }),
      cuenta("C3", { programaId: "otro" }),
    ],
    movimientos: [
      movimiento("v2", { version: 2 }),
      movimiento("ganados", { tipo: "ACUMULACION" }),
      movimiento("ajena", { programaId: "otro", version: 7 }),
    ],
    cupones: [
      cupon("A", {}),
      cupon("B", { vence: "2026-03-09" }),
      cupon("C", { ...usado, facturaNum: "F-8", descuentoAplicado: 10.1, vence: "2026-01-01" }),
      cupon("D", { ...usado, descuentoAplicado: 0.2 }),
      cupon("E", { programaId: "otro" }),
    ],
  };
  const consulta = { programaId: "p", cursor: "", hoy: HOY };

  test("shows what is good today", () => {
    const { filas, resumen } = paginaDeControl(datos, "PARTICIPANTES", consulta);
    // Of the lots of C1, 5 and 2 are good and the 7 expired yesterday. The points of C2 are from
    // 2025, so they count as 0 this year and give no level.
    expect(filas).toMatchObject([
      { clienteId: "C1", nivel: "Oro", puntosDisponibles: 7, proximoVencimiento: "2026-04-01" },
      { clienteId: "C2", nivel: "—", puntosCalificacion: 0, proximoVencimiento: "" },
    ]);
    expect(filas[0]).not.toHaveProperty("lotes");
    // A coupon is still available on its last day, as A is, and an applied one never counts as
    // expired, though the day of C has passed. Plain addition of 10.1 and 0.2 gives
    // 10.299999999999999, so the exact 10.3 needs rounding.
    expect(resumen).toEqual({
      participantes: 2,
      cuponesDisponibles: 1,
      cuponesAplicados: 2,
      cuponesVencidos: 1,
      descuentoAplicado: 10.3,
      presupuestoReservado: 0,
      presupuestoMaximo: 0,
    });
  });

  test("tells its own versions, and nothing else of what has happened", () => {
    const { filas } = paginaDeControl(datos, "AUDITORIA", consulta);
    // Of this programme's movements only the one with a version is listed. Points earned are no
    // change to the programme.
    expect(filas).toMatchObject([{ id: "v2", version: 2, createdByName: "Ana" }]);
  });

  test("tells expired coupons from others, and sums up once", () => {
    const { filas } = paginaDeControl(datos, "CUPONES", consulta);
    expect(filas.map(({ estado }) => estado)).toEqual(["DISPONIBLE", "VENCIDO", "APLICADO", "APLICADO"]);
    // Where nobody noted the invoice's number, the order itself is named.
    expect(filas.map(({ factura }) => factura)).toEqual(["", "", "F-8", "pedido-8"]);
    // The summary covers all coupons, not a page, so only the first page brings it.
    expect(paginaDeControl(datos, "CUPONES", { ...consulta, cursor: "A" })).not.toHaveProperty("resumen");
    expect(() => paginaDeControl(datos, "CUPONES", { ...consulta, programaId: "x" })).toThrow(
      "El programa ya no está disponible.",
    );
  });
});
