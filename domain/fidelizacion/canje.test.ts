/*
 * Checks redemption end to end on fixed records: canjearRecompensa turns points into a coupon,
 * anularCanje undoes it, and ponerCuponEnPedido and liberarCupon move the coupon on and off an
 * order. Most tests start from the same valid request and change a field or two, so a refusal can
 * be laid to that change. What a redemption returns is only part of a record, so the tests spread
 * it over the old account or programme before the next call. The last test plays random histories
 * and checks that points and budget still add up.
 */
import { describe, expect, test } from "vitest";
import { azarCon } from "../azar";
import { sumarDias } from "../tiempo";
import { anularCanje, canjearRecompensa } from "./canje";
import { canjesEnPeriodo, contarCanjes, restarCanje, sumarCanje } from "./canjesContados";
import { liberarCupon, ponerCuponEnPedido } from "./cupones";
import { anotarCupon, cuponesPorUsar } from "./cuponesDisponibles";
import { calcularLotesPuntos } from "./lotes";
import type { CuentaFidelizacion, CuponFidelizacion, ProgramaFidelizacion } from "./registros";

const HOY = "2026-03-10";

/**
 * A limit or budget of 0 means that there is none. The cases that need one set it themselves.
 */
const programa: ProgramaFidelizacion = {
  id: "prog",
  nombre: "Club",
  estado: "ACTIVO",
  fechaInicio: "2026-01-01",
  fechaFin: "2026-12-31",
  acumulacion: { momento: "CONFIRMACION", base: "IMPORTE", cada: 1000, puntos: 1, caducidadDias: 90 },
  compraMinima: 0,
  skus: [],
  periodoNivel: "ANUAL",
  niveles: [
    { id: "base", nombre: "Base", umbral: 0, multiplicador: 1 },
    { id: "oro", nombre: "Oro", umbral: 100, multiplicador: 2 },
  ],
  recompensas: [
    {
      id: "r",
      nombre: "Descuento",
      tipo: "DESCUENTO_FIJO",
      puntos: 30,
      valor: 5000,
      tope: 5000,
      vigenciaDias: 30,
    },
  ],
  maxCanjesCliente: 0,
  maxCanjesPrograma: 0,
  presupuestoMaximo: 0,
  presupuestoReservado: 0,
  version: 1,
};

/**
 * 60 points in two lots, so that a reward of 30 empties the first and splits the second. The 60
 * qualifying points stay under the 100 of "oro", which keeps the client at "base".
 */
const cuenta: CuentaFidelizacion = {
  id: "prog_C1",
  clienteId: "C1",
  programaId: "prog",
  lotes: [
    { vence: "2026-03-20", puntos: 20 },
    { vence: "2026-05-01", puntos: 40 },
  ],
  ajustePendiente: 0,
  puntosCalificacion: 60,
  periodo: "2026",
  puntosCanjeados: 0,
  requiereRevision: false,
};

/**
 * Two redemptions in all, one of them this month on an earlier day: enough to reach a total limit
 * of 2 and a monthly limit of 1 on HOY.
 */
const canjes = { total: 2, dia: "2026-03-01", delDia: 1, delMes: 1 };
/**
 * Valid as it stands. Each refusal below overrides part of it.
 */
const solicitud = { programa, cuenta, recompensaId: "r", productos: new Map(), codigo: "ABC", hoy: HOY };

test("a redemption takes the points that expire first and reserves the budget", () => {
  const canje = canjearRecompensa(solicitud);
  // 30 points take all 20 of the lot of 20 March and 10 of the 40 of 1 May, which leaves 30 there.
  expect(canje.cuenta).toMatchObject({
    lotes: [{ vence: "2026-05-01", puntos: 30 }],
    ajustePendiente: 0,
    puntosCanjeados: 30,
    canjes: { total: 1, dia: HOY, delDia: 1, delMes: 1 },
  });
  // The whole ceiling of the reward is reserved, since the discount isn't known until an order
  // uses the coupon.
  expect(canje.programa.presupuestoReservado).toBe(5000);
  expect(canje.cupon).toMatchObject({ vence: "2026-04-09", estado: "DISPONIBLE" });
  // The coupon remembers what it took from which lot, because cancelling must give points back
  // with their own days.
  expect(canje.cupon.lotesUsados).toEqual([
    { vence: "2026-03-20", puntos: 20 },
    { vence: "2026-05-01", puntos: 10 },
  ]);
});

const soloOro = programa.recompensas.map((recompensa) => ({ ...recompensa, niveles: ["oro"] }));
const unRegalo = programa.recompensas.map((recompensa) => ({
  ...recompensa,
  tipo: "PRODUCTO" as const,
  sku: "JABON",
}));
/**
 * The 0 leaves the programme as a whole unlimited, so only the client's monthly limit can refuse.
 */
const porMes = { periodo: "MES", porCliente: 1, programa: 0 } as const;

// The cases follow the order of the checks in canjearRecompensa. An input that breaks two rules
// gets the message of the first, so each case has to pass all the checks before its own. With the
// budget, 5000 reserved and 5000 more make 10000, just over 9999.
test.each([
  [
    "a paused programme",
    { programa: { ...programa, estado: "PAUSADO" as const } },
    "El programa no está vigente.",
  ],
  ["after the last day", { hoy: "2027-01-01" }, "El programa no está vigente."],
  ["nobody joined", { cuenta: null }, "El cliente no está inscrito en el programa."],
  ["points owed", { cuenta: { ...cuenta, ajustePendiente: 1 } }, "un ajuste de puntos pendiente de revisar."],
  ["a reward gone", { recompensaId: "x" }, "La recompensa ya no está disponible."],
  [
    "a gift that was withdrawn",
    {
      programa: { ...programa, recompensas: unRegalo },
      productos: new Map([["JABON", { nombre: "Jabón azul", activo: false }]]),
    },
    '"Jabón azul" ya no se vende.',
  ],
  [
    "too low a level",
    { programa: { ...programa, recompensas: soloOro } },
    "El nivel del cliente no permite esta recompensa.",
  ],
  [
    "a level of last year",
    {
      programa: { ...programa, recompensas: soloOro },
      cuenta: { ...cuenta, puntosCalificacion: 500, periodo: "2025" },
    },
    "El nivel del cliente no permite esta recompensa.",
  ],
  ["points that have expired", { hoy: "2026-05-02" }, "El cliente no tiene puntos suficientes."],
  [
    "the client's limit",
    { programa: { ...programa, maxCanjesCliente: 2 }, cuenta: { ...cuenta, canjes } },
    "El cliente alcanzó el máximo de canjes.",
  ],
  [
    "the client's limit of the month",
    { programa: { ...programa, limitesPeriodo: porMes }, cuenta: { ...cuenta, canjes } },
    "El cliente alcanzó el máximo de canjes del periodo.",
  ],
  [
    "no budget left",
    { programa: { ...programa, presupuestoMaximo: 9999, presupuestoReservado: 5000 } },
    "El presupuesto del programa está agotado.",
  ],
])("refused: %s", (_caso, cambios, mensaje) => {
  // A text given to toThrow only has to be contained in the message, so a case may quote part of
  // it.
  expect(() => canjearRecompensa({ ...solicitud, ...cambios })).toThrow(mensaje);
});

// Bogotá is five hours behind UTC: 04:59Z on 1 March is still 28 February there, and 05:00Z is
// midnight of 1 March. That leaves two redemptions in March and one in February.
test("redemptions are counted by day and by month in Bogotá, the cancelled ones left out", () => {
  const { cupon } = canjearRecompensa(solicitud);
  const cupones: CuponFidelizacion[] = [
    { ...cupon, createdAt: "2026-03-05T12:00:00Z" },
    { ...cupon, createdAt: "2026-03-01T04:59:00Z" },
    { ...cupon, createdAt: "2026-03-01T05:00:00Z" },
    { ...cupon, createdAt: "2026-03-05T12:00:00Z", estado: "ANULADO" },
  ];
  const contados = contarCanjes(cupones);
  const enPeriodos = (dia: string) =>
    (["TOTAL", "MES", "DIA"] as const).map((periodo) => canjesEnPeriodo(contados, periodo, dia));
  // The total never lapses, while the count of the day is gone on 6 March and that of the month in
  // April.
  expect([enPeriodos("2026-03-05"), enPeriodos("2026-03-06"), enPeriodos("2026-04-05")]).toEqual([
    [3, 2, 1],
    [3, 2, 0],
    [3, 0, 0],
  ]);
  // The redemption of April starts new counts of day and month. Cancelling one of March then
  // lowers the total from 4 to 3 and leaves April's counts alone.
  expect(restarCanje(sumarCanje(contados, "2026-04-01"), "2026-03-05")).toEqual({
    total: 3,
    dia: "2026-04-01",
    delDia: 1,
    delMes: 1,
  });
});

describe("cancelling", () => {
  const { cupon, cuenta: gastada, programa: usado } = canjearRecompensa(solicitud);
  // The account as it would be stored after redeeming: the fields that changed, laid over the old
  // ones.
  const despues = { ...cuenta, ...gastada };

  test("brings back what hasn't expired since, and the budget", () => {
    // On 21 March the lot of the 20th has expired, so only the 10 points of 1 May return and make
    // 40 again. The count of redeemed points still drops by all 30.
    expect(anularCanje(cupon, despues, usado, "2026-03-21")).toMatchObject({
      cuenta: { lotes: [{ vence: "2026-05-01", puntos: 40 }], ajustePendiente: 0, puntosCanjeados: 0 },
      programa: { presupuestoReservado: 0 },
      puntosDevueltos: 10,
    });
  });

  test("leaves uncounted what nobody has counted yet", () => {
    // Drops the counts to get a record from before redemptions were counted.
    const { canjes: _contados, ...sinContar } = despues;
    const anulacion = anularCanje(cupon, sinContar, { presupuestoReservado: 5000 }, HOY);
    // A count started here would begin at nothing and miss the earlier redemptions.
    expect(anulacion?.cuenta).not.toHaveProperty("canjes");
    expect(anulacion?.programa).not.toHaveProperty("canjes");
  });

  test("happens once, and not while an order uses the coupon", () => {
    // A second cancelling gives null instead of an error, so that a repeated request returns no
    // points twice.
    expect(anularCanje({ ...cupon, estado: "ANULADO" }, despues, usado, HOY)).toBeNull();
    expect(() => anularCanje({ ...cupon, estado: "APLICADO" }, despues, usado, HOY)).toThrow(
      "Quita el cupón",
    );
  });
});

test("an account knows its unused coupons, and offers of each reward the one that expires first", () => {
  const { cuenta: despues, cupon } = canjearRecompensa(solicitud);
  expect(cuponesPorUsar(despues, HOY)).toMatchObject([{ codigo: "ABC", vence: sumarDias(HOY, 30) }]);
  const antes = { ...cupon, codigo: "XYZ", vence: sumarDias(HOY, 5) };
  // Both coupons are for the same reward, so only the one with fewer days left is offered, though
  // the account keeps both.
  const dos = anotarCupon(despues, antes, HOY);
  expect(cuponesPorUsar(dos, HOY)).toMatchObject([{ codigo: "XYZ" }]);
  // A day after the last one of XYZ, the older coupon takes its place.
  expect(cuponesPorUsar(dos, sumarDias(HOY, 6))).toMatchObject([{ codigo: "ABC" }]);
  // A coupon that is no longer available leaves the list, which is then exactly what it was before
  // XYZ.
  expect(anotarCupon(dos, { ...antes, estado: "APLICADO" }, HOY)).toEqual({
    cuponesDisponibles: despues.cuponesDisponibles,
  });
});

describe("a coupon on an order", () => {
  const { cupon } = canjearRecompensa(solicitud);
  const factura = {
    pedidoId: "p1",
    facturaNum: "FV7",
    clienteId: "C1",
    lineas: [{ sku: "A", qty: 1, precio: 9000, subtotal: 9000 }],
    total: 9000,
  };
  // Made by hand, without the other changes that ponerCuponEnPedido notes on a coupon.
  const aplicado: CuponFidelizacion = { ...cupon, estado: "APLICADO", pedidoId: "p1" };

  test("is taken over with its reward, and the former one goes back to the client", () => {
    const otro = { ...cupon, id: "XYZ", codigo: "XYZ" };
    // Both coupons come back as changes to be saved: the former is freed from the order, and the
    // new one notes the invoice and its discount.
    expect(ponerCuponEnPedido(aplicado, otro, factura, HOY)).toMatchObject({
      pedido: { fidelizacionCupon: "XYZ", descuentoFidelizacion: 5000 },
      cupones: [
        { codigo: "ABC", cambios: { estado: "DISPONIBLE", pedidoId: "", facturaNum: "" } },
        { codigo: "XYZ", cambios: { estado: "APLICADO", facturaNum: "FV7", descuentoAplicado: 5000 } },
      ],
    });
  });

  test("leaves with nothing behind", () => {
    const { pedido, cupones } = ponerCuponEnPedido(aplicado, null, factura, HOY);
    // The fields are emptied rather than left out, so that saving them overwrites what the order
    // had.
    expect(pedido).toEqual({ fidelizacionCupon: "", fidelizacionRecompensa: null, descuentoFidelizacion: 0 });
    expect(cupones).toHaveLength(1);
  });

  test("comes back with the days that it had left, whole ones, however long an order held it", () => {
    const vence = sumarDias(HOY, 2);
    // Puts the coupon on an order on HOY, saves that order again a day later and takes the coupon
    // off after the given number of days. The second save must not start the count of remaining
    // days anew.
    const vuelveEl = (dias: number) => {
      const { cupones } = ponerCuponEnPedido(null, { ...cupon, vence }, factura, HOY);
      const usado = { ...cupon, vence, ...cupones[0]?.cambios };
      const guardadoOtraVez = ponerCuponEnPedido(usado, usado, factura, sumarDias(HOY, 1)).cupones[0];
      return liberarCupon({ ...usado, ...guardadoOtraVez?.cambios }, sumarDias(HOY, dias)).cambios.vence;
    };
    expect(vuelveEl(0)).toBe(vence);
    // Today, tomorrow and the day after: three days, from tomorrow on.
    expect(vuelveEl(20)).toBe(sumarDias(HOY, 23));
    // A coupon without a note of when it was applied keeps its day.
    expect(liberarCupon({ ...aplicado, vence }, HOY).cambios.vence).toBe(vence);
  });

  test("stays good on its own order after its last day, and nowhere else", () => {
    const tarde = "2026-06-01";
    // The same coupon before and after is an order being saved again, so neither its state nor its
    // expiry may refuse it.
    expect(ponerCuponEnPedido(aplicado, aplicado, factura, tarde).pedido.descuentoFidelizacion).toBe(5000);
    expect(() => ponerCuponEnPedido(null, cupon, factura, tarde)).toThrow("El cupón venció.");
    expect(() => ponerCuponEnPedido(null, aplicado, { ...factura, pedidoId: "p2" }, HOY)).toThrow(
      "El cupón no está disponible.",
    );
    expect(() => ponerCuponEnPedido(null, cupon, { ...factura, clienteId: "C2" }, HOY)).toThrow(
      "El cupón no corresponde a este cliente.",
    );
  });
});

// The seed comes from the environment, so a history that failed can be played again with the same
// one.
test("whatever is redeemed and cancelled, points and budget add up", () => {
  const azar = azarCon(Number(process.env.SEED));
  for (let historia = 0; historia < 200; historia++) {
    let cuentaViva: CuentaFidelizacion = { ...cuenta, lotes: [] };
    // Room for four coupons of 5000 at a time.
    let programaVivo = { ...programa, presupuestoMaximo: 20_000 };
    const vivos: CuponFidelizacion[] = [];
    let ganados = 0;
    for (let paso = 0; paso < 30; paso++) {
      const accion = azar(3);
      if (accion === 0) {
        const puntos = azar(50);
        ganados += puntos;
        // New lots expire after HOY and the day never moves on, so no points can expire and the
        // sums below must hold exactly.
        const saldo = calcularLotesPuntos(cuentaViva, puntos, sumarDias(HOY, 1 + azar(5)), HOY);
        cuentaViva = { ...cuentaViva, lotes: saldo.lotes, ajustePendiente: saldo.ajustePendiente };
      } else if (accion === 1) {
        try {
          const canje = canjearRecompensa({ ...solicitud, programa: programaVivo, cuenta: cuentaViva });
          cuentaViva = { ...cuentaViva, ...canje.cuenta };
          programaVivo = { ...programaVivo, ...canje.programa };
          vivos.push(canje.cupon);
        } catch {
          const disponibles = calcularLotesPuntos(cuentaViva, 0, HOY, HOY).puntosDisponibles;
          // Only too few points or a fifth coupon over the budget explain a refusal here.
          expect(disponibles < 30 || vivos.length === 4).toBe(true);
        }
      } else {
        // With no live coupon, splice yields nothing, the cancelling is skipped and the spreads
        // below add nothing. The 1 keeps the range from being empty.
        const [cupon] = vivos.splice(azar(vivos.length || 1), 1);
        const anulacion = cupon && anularCanje(cupon, cuentaViva, programaVivo, HOY);
        cuentaViva = { ...cuentaViva, ...anulacion?.cuenta };
        programaVivo = { ...programaVivo, ...anulacion?.programa };
      }
      const disponibles = calcularLotesPuntos(cuentaViva, 0, HOY, HOY).puntosDisponibles;
      // Points earned are either still available or held by a live coupon, 30 in each.
      expect(disponibles + vivos.length * 30).toBe(ganados);
      expect(programaVivo.presupuestoReservado).toBe(vivos.length * 5000);
      expect(cuentaViva.puntosCanjeados).toBe(vivos.length * 30);
    }
  }
});
