/*
 * Follows orders through their life: what puntosQueGana says they earn now, and what
 * anotarPuntosDePedido then books against the points noted before. The note and the account that
 * come out of one booking go into the next, which is how level changes, voids, returns and
 * instalments are played through. The later tests put lots, expiry days and qualifying points
 * together by hand, to show what is taken back, what stays owed and which year a level counts.
 */
import { describe, expect, test } from "vitest";
import type { RegistroEntrega } from "../entregas/registros";
import type { Pedido } from "../pedidos/pedido";
import { cuentaNueva } from "./cuenta";
import { anotarPuntosDePedido, descontarDevolucion, puntosAnotados, puntosQueGana } from "./puntosPedido";
import type { MomentoAcumulacion, ProgramaFidelizacion } from "./registros";

/**
 * Passed in as today, so expiry days and the year of the level don't depend on the clock.
 */
const HOY = "2026-03-10";

/**
 * One point per 1000, good for 30 days. The level oro starts at 50 points of the year and doubles
 * what is earned, so one order of 40 doesn't reach it.
 */
function unPrograma(momento: MomentoAcumulacion = "CONFIRMACION"): ProgramaFidelizacion {
  return {
    id: "prog",
    nombre: "Club",
    estado: "ACTIVO",
    fechaInicio: "2026-01-01",
    fechaFin: "2026-12-31",
    acumulacion: { momento, base: "IMPORTE", cada: 1000, puntos: 1, caducidadDias: 30 },
    compraMinima: 0,
    skus: [],
    periodoNivel: "ANUAL",
    niveles: [
      { id: "base", nombre: "Base", umbral: 0, multiplicador: 1 },
      { id: "oro", nombre: "Oro", umbral: 50, multiplicador: 2 },
    ],
    recompensas: [],
    maxCanjesCliente: 0,
    maxCanjesPrograma: 0,
    presupuestoMaximo: 0,
    presupuestoReservado: 0,
    version: 3,
  };
}

const cliente = { codigo: "C1", nombre: "Ana" };
const cuenta = cuentaNueva("prog", "C1", cliente, HOY);
/**
 * 40 units at 1000 make 40,000, hence the 40 points that most cases start from.
 */
const items = [{ sku: "A", precio: 1000, unidades: 40, subtotal: 40_000 }];
const pedido: Pedido = { clienteId: "C1", fecha: HOY, estado: "FACTURADO", items, total: 40_000 };
/**
 * Delivered quantities are matched to the order's lines by position. Here 10 of the 40 units
 * stayed, worth 10,000 or 10 points.
 */
const registro = {
  estadoFinal: "ENTREGADO_PARCIAL",
  items: [{ cantidadEntregada: 10 }],
} as RegistroEntrega;

describe("what an order earns now", () => {
  // A balance of 15,000 leaves 25,000 to earn on, so 25 points. After a delivery in part, ENTREGA
  // waits for novedadGestionada and not for the order's state.
  test.each<[string, MomentoAcumulacion, Partial<Pedido>, number]>([
    ["when it is invoiced", "CONFIRMACION", {}, 40],
    ["nothing before that", "CONFIRMACION", { estado: "EN ESPERA" }, 0],
    ["nothing before the delivery", "ENTREGA", {}, 0],
    ["when it is delivered", "ENTREGA", { estado: "ENTREGADO" }, 40],
    ["less the balance used", "CONFIRMACION", { saldoFavorAplicado: 15_000 }, 25],
    [
      "only what stayed with the client",
      "CONFIRMACION",
      { estado: "PARCIAL", registroEntrega: registro },
      10,
    ],
    [
      "in part, once the office has seen to it",
      "ENTREGA",
      { estado: "PARCIAL", registroEntrega: registro },
      0,
    ],
    [
      "in part, seen to",
      "ENTREGA",
      { estado: "ENTREGADO", registroEntrega: registro, novedadGestionada: true },
      10,
    ],
    ["nothing once void", "CONFIRMACION", { estado: "anulado" }, 0],
    ["still something while it goes out again", "CONFIRMACION", { estado: "NO ENTREGADO" }, 40],
    ["nothing outside the programme's days", "CONFIRMACION", { fecha: "2027-01-01" }, 0],
  ])("%s", (_caso, momento, cambios, puntos) => {
    const programa = unPrograma(momento);
    const gana = puntosQueGana({
      programa,
      cuenta,
      cliente,
      pedido: { ...pedido, ...cambios },
      recaudado: 0,
      hoy: HOY,
    });
    expect(gana.puntos).toBe(puntos);
  });

  // The returning goods are a line with a negative price inside the same order. They are worth
  // 30,000 against the 40,000 sold, which leaves 10,000 to pay.
  const vuelven = { sku: "B", clase: "devolucion" as const, precio: -1000, unidades: 30, subtotal: -30_000 };
  const conVuelta = { items: [...items, vuelven], total: 10_000, totalAntesSaldo: 10_000 };
  // Quantities go by line: first the units sold that stayed, then the units that came back.
  const entregadas = (...cantidades: number[]) =>
    ({
      estadoFinal: "ENTREGADO_PARCIAL",
      items: cantidades.map((cantidadEntregada) => ({ cantidadEntregada })),
    }) as RegistroEntrega;
  // Under PAGO the 30,000 in goods counts as paid: with 10,000 in money that makes 40 points,
  // without it 30. In the last case 20 units stayed and 30 came back, and the points stop at the
  // 20,000 sold.
  test.each<[string, MomentoAcumulacion, Partial<Pedido>, recaudado: number, puntos: number]>([
    ["all that they buy", "CONFIRMACION", {}, 0, 40],
    ["also where they are worth more", "CONFIRMACION", { total: -5_000, totalAntesSaldo: 0 }, 0, 25],
    ["what they paid for is paid", "PAGO", { estado: "ENTREGADO" }, 10_000, 40],
    ["and the rest isn't yet", "PAGO", { estado: "ENTREGADO" }, 0, 30],
    [
      "as far as both have changed hands",
      "CONFIRMACION",
      { estado: "PARCIAL", registroEntrega: entregadas(20, 15) },
      5_000,
      20,
    ],
    [
      "and no further where more came back than stayed",
      "PAGO",
      { estado: "ENTREGADO", novedadGestionada: true, registroEntrega: entregadas(20, 30) },
      0,
      20,
    ],
  ])("goods that come back pay for new ones: %s", (_caso, momento, cambios, recaudado, puntos) => {
    const suyo = { ...pedido, ...conVuelta, ...cambios };
    const gana = puntosQueGana({
      programa: unPrograma(momento),
      cuenta,
      cliente,
      pedido: suyo,
      recaudado,
      hoy: HOY,
    });
    expect(gana.puntos).toBe(puntos);
  });

  test("nothing where a programme promises more than it can give: the sale goes on", () => {
    // 40,000 / 0.01 x 1,000,000 is 4,000,000,000,000 points, over the programme's limit.
    // calcularPuntosCompra throws, and puntosQueGana answers with its own result of 0 instead of
    // passing the failure on.
    const acumulacion = { ...unPrograma().acumulacion, cada: 0.01, puntos: 1_000_000 };
    const programa = { ...unPrograma(), acumulacion };
    const gana = puntosQueGana({ programa, cuenta, cliente, pedido, recaudado: 0, hoy: HOY });
    expect(gana).toMatchObject({ puntos: 0, motivo: expect.stringContaining("más puntos") });
  });

  test("nothing for what was bought before joining, but for the order that made him join", () => {
    // The account begins the day after the order, so the order came too early.
    const tarde = { ...cuenta, createdAt: "2026-03-11T12:00:00Z" };
    const gana = puntosQueGana({
      programa: unPrograma(),
      cuenta: tarde,
      cliente,
      pedido,
      recaudado: 0,
      hoy: HOY,
    });
    expect(gana.puntos).toBe(0);
    // A note on the order is proof that it counted before, and it outweighs the account's later
    // date.
    const anotado = { prog: { version: 3, multiplicador: 1, puntos: 40, vence: HOY } };
    const deIngreso: Pedido = { ...pedido, fidelizacionPuntos: anotado };
    const circunstancias = { programa: unPrograma(), cuenta: tarde, cliente, recaudado: 0, hoy: HOY };
    expect(puntosQueGana({ ...circunstancias, pedido: deIngreso }).puntos).toBe(40);
    // With automatic enrolment the date of the account isn't looked at.
    const deTodos = { ...unPrograma(), inscripcion: "AUTOMATICA" } as const;
    expect(puntosQueGana({ ...circunstancias, programa: deTodos, pedido }).puntos).toBe(40);
  });
});

test("an order keeps the level under which it first earned", () => {
  const programa = unPrograma();
  const circunstancias = { programa, cliente, recaudado: 0, hoy: HOY };
  const primera = puntosQueGana({ ...circunstancias, cuenta, pedido });
  // 30 days after 2026-03-10 is 2026-04-09. No earlier note is passed, so the full 40 is booked.
  const cambio = anotarPuntosDePedido(programa, cuenta, primera, undefined, HOY);
  expect(cambio).toMatchObject({
    puntos: 40,
    cuenta: { lotes: [{ vence: "2026-04-09", puntos: 40 }], puntosCalificacion: 40, periodo: "2026" },
    anotado: { version: 3, multiplicador: 1, puntos: 40 },
    nivelAlcanzado: null,
  });

  // 90 points lift the client to oro, where the same order would give 80. The multiplier of 1 in
  // the note keeps it at 40, so there is no difference to book and the result is null.
  const conOro = { ...cuenta, ...cambio?.cuenta, puntosCalificacion: 90 };
  const anotado: Pedido = { ...pedido };
  if (cambio) anotado.fidelizacionPuntos = { prog: cambio.anotado };
  const otraVez = puntosQueGana({ ...circunstancias, cuenta: conOro, pedido: anotado });
  expect(anotarPuntosDePedido(programa, conOro, otraVez, cambio?.anotado, HOY)).toBeNull();

  const anulado = puntosQueGana({
    ...circunstancias,
    cuenta: conOro,
    pedido: { ...anotado, estado: "ANULADO" },
  });
  // So it stands in the history of his points.
  expect(anulado.motivo).toBe("La compra fue anulada o devuelta.");
  // These come back by a later document while the order itself stays invoiced, so the reason
  // differs from that of a void.
  const devueltas = [{ sku: "A", unidades: 40, precio: 1000 }];
  expect(puntosQueGana({ ...circunstancias, cuenta: conOro, pedido: anotado, devueltas })).toMatchObject({
    puntos: 0,
    motivo: "El cliente devolvió toda la compra.",
  });
  // The 40 leave the lot they came in, which empties it without a debt, and the 90 qualifying
  // points drop to 50.
  expect(anotarPuntosDePedido(programa, conOro, anulado, cambio?.anotado, HOY)).toMatchObject({
    puntos: -40,
    cuenta: { lotes: [], ajustePendiente: 0, puntosCalificacion: 50 },
  });
});

test("points that reach a level say so; last year's don't help", () => {
  const programa = unPrograma();
  // 45 + 5 lands exactly on the 50 of oro: reaching the threshold is enough.
  const casi = { ...cuenta, puntosCalificacion: 45 };
  const gana = { puntos: 5, multiplicador: 1 };
  expect(anotarPuntosDePedido(programa, casi, gana, undefined, HOY)?.nivelAlcanzado?.id).toBe("oro");
  // Under ANUAL the 45 points of 2025 count as 0 in 2026, so the 5 new ones stand alone.
  const delAnioPasado = { ...casi, periodo: "2025" };
  expect(anotarPuntosDePedido(programa, delAnioPasado, gana, undefined, HOY)).toMatchObject({
    nivelAlcanzado: null,
    cuenta: { puntosCalificacion: 5, periodo: "2026" },
  });
  // Without yearly levels the 45 stay and make 50; the period still moves on to the current year.
  const sinAnios = { ...programa, periodoNivel: "HISTORICO" } as const;
  expect(anotarPuntosDePedido(sinAnios, delAnioPasado, gana, undefined, HOY)?.cuenta).toMatchObject({
    puntosCalificacion: 50,
    periodo: "2026",
  });
});

test("a return whose points are spent leaves them owed", () => {
  // Taking 5 from a lot of 3 leaves 2 owed. The qualifying points stop at 0 instead of going to
  // -1.
  const conPuntos = { ...cuenta, lotes: [{ vence: "2026-04-01", puntos: 3 }], puntosCalificacion: 4 };
  expect(descontarDevolucion(unPrograma(), conPuntos, 5, HOY)).toEqual({
    lotes: [],
    ajustePendiente: 2,
    puntosCalificacion: 0,
  });
});

test("points that expired unspent aren't taken back from others when their order is voided", () => {
  const programa = unPrograma();
  // Ignoring the expiry would take the whole 40 from the April lot and leave 60 instead of 85.
  const lotes = [
    { vence: "2026-03-01", puntos: 25 },
    { vence: "2026-04-01", puntos: 100 },
  ];
  const conVencidos = { ...cuenta, lotes, puntosCalificacion: 140 };
  // This note has no list of days earned, so puntosAnotados makes one entry of it, with the
  // order's day, this expiry and the full 40.
  const prog = { version: 3, multiplicador: 1, puntos: 40, vence: "2026-03-01" };
  const antes = puntosAnotados({ ...pedido, fidelizacionPuntos: { prog } }, "prog");
  // 15 of its 40 points were spent in time: those the client owes.
  const cambio = anotarPuntosDePedido(programa, conVencidos, { puntos: 0, multiplicador: 1 }, antes, HOY);
  expect(cambio).toMatchObject({ puntos: -40, cuenta: { lotes: [{ vence: "2026-04-01", puntos: 85 }] } });
});

test("an invoice paid in instalments notes what it earned on which day, and loses it by those days", () => {
  const programa = unPrograma("PAGO");
  // Plays the bookings in order, handing account and note on to the next. The number beside a day
  // is the total earned by then, not the increase. It has to differ from the one before, since a
  // null result would clear the note.
  const conPagos = (veces: [hoy: string, puntos: number][]) => {
    let cliente = { ...cuenta, periodo: "2025" };
    let anotado: Parameters<typeof anotarPuntosDePedido>[3];
    for (const [hoy, puntos] of veces) {
      const cambio = anotarPuntosDePedido(programa, cliente, { puntos, multiplicador: 1 }, anotado, hoy);
      cliente = { ...cliente, ...cambio?.cuenta };
      anotado = cambio?.anotado;
    }
    return { cliente, anotado };
  };
  // Totals of 10, 25 and 40 are booked as 10, 15 and 15. The first two fall in 2025, so 15
  // qualifying points remain for 2026.
  const pagada: [string, number][] = [
    ["2025-12-01", 10],
    ["2025-12-30", 25],
    ["2026-01-20", 40],
  ];
  expect(conPagos(pagada)).toMatchObject({
    cliente: { puntosCalificacion: 15 },
    anotado: {
      ganados: [
        { dia: "2025-12-01", vence: "2025-12-31", puntos: 10 },
        { dia: "2025-12-30", vence: "2026-01-29", puntos: 15 },
        { dia: "2026-01-20", vence: "2026-02-19", puntos: 15 },
      ],
    },
  });
  // The first ten have expired untouched, and last year's purchases had no part in this year's level.
  const comprado: [string, number][] = [...pagada, ["2026-01-21", 25], ["2026-01-22", 0]];
  // Going down to 25 takes back the 15 earned last, the only ones that count for 2026. The rest
  // belongs to 2025 and leaves the level alone.
  expect(conPagos(comprado).cliente).toMatchObject({ ajustePendiente: 0, puntosCalificacion: 0 });
  // 15 of these 65 come from this invoice and 50 from other purchases. Voiding it takes off the
  // 15, not the full 40, so the other purchases keep their 50.
  const otraCompra = { ...conPagos(pagada).cliente, puntosCalificacion: 65 };
  const anulada = anotarPuntosDePedido(
    programa,
    otraCompra,
    { puntos: 0, multiplicador: 1 },
    conPagos(pagada).anotado,
    "2026-01-22",
  );
  expect(anulada?.cuenta).toMatchObject({ ajustePendiente: 0, puntosCalificacion: 50 });
});
