/*
 * Checks that the records built for a delivery pass the checks applied on receipt, that altered
 * ones are refused with a specific message, and that accepted ones lead to the right order changes
 * and treasury movements. A single sample order worth 15,000 runs through it: a visit is made from
 * its lines, a delivery or novelty record from that visit, and the cases then change one aspect of
 * such a record, of the order or of its route. The shared samples are spread into new objects and
 * never altered in place, so the cases don't depend on their order.
 */
import { describe, expect, test } from "vitest";
import type { Pedido } from "../pedidos/pedido";
import { crearRegistroEntrega, crearRegistroNovedad, lineasDeEntrega } from "./registroEntrega";
import {
  cambiosDePedidoEntregado,
  comprobarPedidoEnRuta,
  comprobarRegistroEntrega,
  huellaDeEntrega,
  movimientosDeEntrega,
  registroParaGuardar,
} from "./registroRecibido";
import type { LineaEntrega, RegistroEntrega } from "./registros";

const cuentas = [
  { codigo: "1105", nombre: "Caja general", tipo: "CAJA" },
  { codigo: "1110", nombre: "Bancos", tipo: "BANCO" },
];

/**
 * The lines come to 10 × 1000 + 1 × 5000 = 15,000, the amount that the money cases rest on.
 * Assignee and order id have to agree with the manifest below, or the route cases would fail for
 * another reason than the one they name.
 */
const pedido: Pedido & { id: string } = {
  id: "p1",
  clienteId: "C1",
  clienteNombre: "Tienda Ñ",
  estado: "EN RUTA",
  entregadorAsignadoId: "u1",
  manifiestoId: "m1",
  facturaNum: "F-1",
  items: [
    { sku: "A", nombre: "Arroz", precio: 1000, unidades: 10, subtotal: 10_000 },
    { sku: "B", precio: 5000, unidades: 1, subtotal: 5000 },
  ],
};

const manifiesto = { estado: "EN_CURSO", entregadorId: "u1", pedidosIds: ["p1"] };

/**
 * Takes the delivered units by position; a position without a number counts as 0. Each line that
 * differs from the order gets a cause, so that a case about quantities isn't refused merely for a
 * shortfall without one.
 */
function visita(unidades: number[] = [10, 1]) {
  const lineas = lineasDeEntrega(pedido).map((linea, i) => {
    const cantidadEntregada = unidades[i] ?? 0;
    const completa = cantidadEntregada === linea.cantidadSolicitada;
    return {
      ...linea,
      cantidadEntregada,
      causaNovedad: completa ? ("OK" as const) : ("AVERIA_RUTA" as const),
    };
  });
  const fecha = "2026-03-06T15:00:00.000Z";
  return { pedido, lineas, entregadorId: "u1", entregadorNombre: "Ana", fecha };
}

/**
 * The method is derived from which amounts aren't zero, because the check derives it again and
 * refuses a mismatch. The score of 5 matters too: above 0 the outcome is compared with the
 * quantities, at 0 the record is judged as a novelty.
 */
function entrega(unidades: number[], efectivo: number, transferencia = 0): RegistroEntrega {
  return crearRegistroEntrega(visita(unidades), {
    npsScore: 5,
    observaciones: "Nota: timbre dañado",
    importes: { efectivo, transferencia },
    metodo:
      efectivo && transferencia
        ? "MIXTO"
        : efectivo
          ? "EFECTIVO"
          : transferencia
            ? "TRANSFERENCIA"
            : "NO_PAGO",
    cuentas,
  });
}

const reenvio = crearRegistroNovedad(visita(), "REENVIO", "Local Cerrado");

describe("the server takes what the panel builds", () => {
  test.each([
    ["in full, by two means", entrega([10, 1], 10_000, 5000), "ENTREGADO"],
    ["in part", entrega([3, 0], 3000), "PARCIAL"],
    ["refused at the door", entrega([0, 0], 0), "RECHAZADO"],
    ["another day", reenvio, "NO ENTREGADO"],
    ["void", crearRegistroNovedad(visita(), "ANULAR", "Local Cerrado"), "RECHAZADO"],
  ])("%s", (_caso, registro, estado) => {
    // The same record has to pass the check and then give the order its state, so both steps are
    // tried on each outcome.
    expect(() => comprobarRegistroEntrega(registro, pedido, cuentas)).not.toThrow();
    expect(cambiosDePedidoEntregado(pedido, { ...registro, id: "r1" }).estado).toBe(estado);
  });
});

// Strict equality also fails on a key that is present but undefined, so `banco` must be absent
// altogether.
test("the record of a visit that brought nothing tells neither a bank nor amounts by means", () => {
  expect(reenvio.recaudo).toStrictEqual({
    monto: 0,
    metodo: "NO_PAGO",
    montoEfectivo: 0,
    montoTransferencia: 0,
    cuentaEfectivo: "",
    cuentaTransferencia: "",
  });
});

// The 2.5 ordered is itself a fraction, which is why 2.25 is accepted here while 9.5 of 10 is
// refused further down. 2.2505 is too fine a part: it doesn't come back unchanged from the
// rounding.
test("of what was sold by weight, any part may stay with the client", () => {
  const items = [{ sku: "Q", nombre: "Queso", precio: 20_000, unidades: 2.5, subtotal: 50_000 }];
  const porKilo = { ...pedido, items };
  const entregado = (cantidadEntregada: number) => {
    const [linea] = lineasDeEntrega(porKilo);
    const lineas = linea ? [{ ...linea, cantidadEntregada, causaNovedad: "AVERIA_RUTA" as const }] : [];
    return crearRegistroEntrega(
      { ...visita(), pedido: porKilo, lineas },
      {
        npsScore: 5,
        observaciones: "",
        importes: { efectivo: cantidadEntregada * 20_000, transferencia: 0 },
        metodo: "EFECTIVO",
        cuentas,
      },
    );
  };
  expect(() => comprobarRegistroEntrega(entregado(2.25), porKilo, cuentas)).not.toThrow();
  // The final "n" tells the message about quantities from the one about the outcome, which says
  // "no coincide".
  expect(() => comprobarRegistroEntrega(entregado(2.2505), porKilo, cuentas)).toThrow("no coinciden");
});

describe("and refuses what doesn't fit", () => {
  const completa = entrega([10, 1], 15_000);
  const [arroz, otra] = completa.items;
  // Changes fields of the second line only; the first stays valid, so the refusal can come from
  // nowhere else.
  const conSegunda = (campos: Partial<LineaEntrega>): RegistroEntrega => ({
    ...completa,
    items: completa.items.map((linea, i) => (i === 1 ? { ...linea, ...campos } : linea)),
  });
  const rechazo = crearRegistroNovedad(visita(), "ANULAR", "Local Cerrado");
  const CANTIDADES = "Las cantidades entregadas no coinciden con el pedido.";
  const RESULTADO = "El resultado de la entrega no coincide con las cantidades.";

  // Checks run in the order quantities, outcome, money, and the first failure is the one reported.
  // A case for a later check must therefore pass the earlier ones: the lowered prices come with 1
  // in cash and a matching method, and fail only because the 15,000 is reckoned from the order's
  // prices.
  test.each<[string, RegistroEntrega, string]>([
    ["a line too few", { ...completa, items: completa.items.slice(1) }, CANTIDADES],
    ["the last one left out", { ...completa, items: completa.items.slice(0, 1) }, CANTIDADES],
    ["another product in its place", conSegunda({ sku: "C" }), CANTIDADES],
    ["another quantity asked for", conSegunda({ cantidadSolicitada: 2, cantidadEntregada: 2 }), CANTIDADES],
    ["lines in another order", { ...completa, items: completa.items.toReversed() }, CANTIDADES],
    ["more than ordered", entrega([11, 1], 16_000), CANTIDADES],
    ["half a unit", entrega([9.5, 1], 14_500), CANTIDADES],
    ["less than nothing", entrega([-1, 1], 4000), CANTIDADES],
    [
      "short without a cause",
      { ...completa, items: arroz && otra ? [{ ...arroz, cantidadEntregada: 9 }, otra] : [] },
      CANTIDADES,
    ],
    [
      "a partial delivery called total",
      { ...entrega([3, 1], 8000), estadoFinal: "ENTREGADO_TOTAL" },
      RESULTADO,
    ],
    ["a novelty that delivers", { ...completa, npsScore: 0 }, RESULTADO],
    ["a refused order of which something stays", { ...rechazo, items: entrega([0, 1], 0).items }, RESULTADO],
    ["or for which money comes in", { ...rechazo, recaudo: entrega([0, 1], 5000).recaudo }, RESULTADO],
    [
      "a visit that brought nothing, called a delivery",
      { ...rechazo, estadoFinal: "ENTREGADO_TOTAL" },
      RESULTADO,
    ],
    [
      "a sum that is none",
      { ...completa, recaudo: { ...completa.recaudo, monto: 1 } },
      "El recaudo no es válido.",
    ],
    [
      "another method",
      { ...completa, recaudo: { ...completa.recaudo, metodo: "MIXTO" } },
      "El recaudo no es válido.",
    ],
    ["too little money", entrega([10, 1], 14_999), "El recaudo debe sumar 15.000."],
    [
      "prices lowered on the device",
      { ...entrega([10, 1], 1), items: completa.items.map((l) => ({ ...l, precio: 0 })) },
      "El recaudo debe sumar 15.000.",
    ],
  ])("%s", (_caso, registro, mensaje) => {
    expect(() => comprobarRegistroEntrega(registro, pedido, cuentas)).toThrow(mensaje);
  });

  // Quantities, outcome and amount are all in order here, so the check of the accounts, which
  // comes last, is reached.
  test("money without an account to receive it", () => {
    expect(() => comprobarRegistroEntrega(completa, pedido, [])).toThrow(
      "Las cuentas generales Caja y Bancos",
    );
  });

  // The ceiling is the value delivered, not the value ordered: 3 × 1000 = 3000, so 3001 is one too
  // many although the order is worth 15,000.
  test("on credit a part may be paid, never more than was delivered", () => {
    const aCredito = { ...pedido, creditoUsar: true };
    expect(() => comprobarRegistroEntrega(entrega([10, 1], 0), aCredito, cuentas)).not.toThrow();
    expect(() => comprobarRegistroEntrega(entrega([3, 0], 3001), aCredito, cuentas)).toThrow(
      "El abono no puede superar el valor entregado.",
    );
  });

  // Assignment is looked at before the route, and the route before the order's state. The first
  // message names the 15,000 because the record already holds that money.
  test.each([
    [
      "somebody else's order",
      { ...pedido, entregadorAsignadoId: "u2" },
      manifiesto,
      "El pedido de Tienda Ñ ya no está en tu ruta. Si recibiste $ 15.000, avísale a la oficina",
    ],
    [
      "a route not started",
      pedido,
      { ...manifiesto, estado: "ASIGNADO" },
      "La ruta de este pedido no está en curso.",
    ],
    [
      "an order off the route",
      pedido,
      { ...manifiesto, pedidosIds: [] },
      "La ruta de este pedido no está en curso.",
    ],
    [
      "an order already seen to",
      { ...pedido, estado: "no_entregado" },
      manifiesto,
      "Este pedido ya fue gestionado.",
    ],
  ])("%s", (_caso, suyo, ruta, mensaje) => {
    expect(() => comprobarPedidoEnRuta(suyo, ruta, "u1", completa)).toThrow(mensaje);
  });
});

test("an order sent out again keeps the mark, and its reason without the first word", () => {
  const cambios = cambiosDePedidoEntregado(pedido, { ...reenvio, id: "r1" });
  expect(cambios).toMatchObject({ novedadObservacion: "Local Cerrado", novedadGestionada: false });
  // The second visit starts from the order as the first one left it; that is how the mark survives
  // a full delivery. "Nota: " stays in the reason, since only the word of a novelty is cut off,
  // not whatever precedes a colon.
  const despues = cambiosDePedidoEntregado(
    { ...pedido, ...cambios },
    { ...entrega([10, 1], 15_000), id: "r2" },
  );
  expect(despues.entregaInfo).toMatchObject({ reprogramado: true, motivo: "Nota: timbre dañado" });
});

test("a delivery sent again is the same until goods or money change", () => {
  const registro = entrega([10, 1], 15_000);
  // Time, score and remarks are the fields left out of the fingerprint, so changing all three must
  // leave it equal.
  const repetido = { ...registro, fecha: "2026-03-06T16:00:00.000Z", npsScore: 1, observaciones: "" };
  expect(huellaDeEntrega(repetido)).toBe(huellaDeEntrega(registro));
  expect(huellaDeEntrega(entrega([10, 0], 10_000))).not.toBe(huellaDeEntrega(registro));
  expect(huellaDeEntrega(reenvio)).not.toBe(huellaDeEntrega(registro));
});

test("money goes to the company's accounts, whatever the device names", () => {
  const registro = entrega([10, 1], 10_000, 5000);
  // Only the account is falsified, the amounts stay. On saving, the account is set anew for each
  // means with an amount above 0, so "9999" gives way to "1105".
  const enviado = { ...registro, recaudo: { ...registro.recaudo, cuentaEfectivo: "9999" } };
  const guardado = { ...registroParaGuardar(enviado, pedido, "Ana"), id: "r1" };
  expect(guardado.recaudo.cuentaEfectivo).toBe("1105");
  // Matching an array also fixes its length: two means with money give exactly two movements,
  // 10,000 and 5000.
  expect(movimientosDeEntrega(guardado, "2026-03-06")).toMatchObject([
    { cuentaDebe: "1105", cuentaHaber: "1305", importe: 10_000, documentoId: "r1", manifiestoId: "m1" },
    { cuentaDebe: "1110", cuentaHaber: "1305", importe: 5000 },
  ]);
});
