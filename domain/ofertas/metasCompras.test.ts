/*
 * Checks how a client's past purchases are measured against the goal of a rule, and which goals
 * are refused before measuring. Small builders make purchases and returns at round prices, and one
 * wrapper evaluates them all as of 10 March 2026. A table of cases covers returns, states,
 * periods, units and comparisons. Two further tests look at the purchase still being made and at
 * the sentences that answer a malformed goal.
 */
import { expect, test } from "vitest";
import type { Compra } from "./compras";
import { evaluarMetaCompras, validarMetaCompras } from "./metasCompras";

/**
 * One line at 1000 a unit makes units follow from the total: 5000 gives 5. `campos` is spread
 * last, so a case can replace any field, the lines included.
 */
const compra = (id: string, total: number, campos: Compra = {}): Compra => ({
  id,
  total,
  fecha: "2026-03-05",
  estado: "ENTREGADO",
  items: [{ sku: "A", precio: 1000, unidades: total / 1000, subtotal: total }],
  ...campos,
});
/**
 * Total, price and subtotal are negative while the units stay positive. It names no purchase that
 * it undoes unless `campos` brings a `pedidoOrigenId`, and several cases turn on that difference.
 */
const devolucion = (total: number, campos: Compra = {}): Compra =>
  compra(`D${total}`, -total, {
    estado: "DEVOLUCION",
    items: [{ sku: "A", precio: -1000, unidades: total / 1000, subtotal: -total }],
    ...campos,
  });

/**
 * Leaves `operador` out altogether when none is given, so those cases also exercise the default
 * comparison, at least so much.
 */
const evaluar = (criterio: string, valor: object, pedidos: readonly Compra[], operador?: "<=" | "=") =>
  evaluarMetaCompras(
    { criterio, valor, ...(operador ? { operador } : {}) },
    { pedidos, fecha: "2026-03-10" },
  );

/** Two for one: three units paid, and three free. */
const dosPorUno = compra("1", 3000, {
  items: [
    { sku: "A", precio: 1000, unidades: 3, subtotal: 3000 },
    { sku: "A", precio: 0, unidades: 3, subtotal: 0, esBonificacion: true },
  ],
});
/**
 * Six units came for 3000, so each is worth 500 on its way back. Returning 3 leaves the 3 paid
 * ones, which with 2 from another purchase make 5; returning 6 leaves just those 2.
 */
const vuelven = (unidades: number) => {
  const items = [{ sku: "A", precio: -500, unidades, subtotal: -500 * unidades }];
  return devolucion(500 * unidades, { pedidoOrigenId: "1", items });
};

/**
 * Together 10,000, with 5000 as the largest; the cases below rely on both figures.
 */
const tres = [compra("1", 5000), compra("2", 3000), compra("3", 2000)];

// Each `evaluar` runs while this table is being built, so an exception there stops the file from
// loading instead of failing one case.
test.each<[string, ReturnType<typeof evaluar>, object]>([
  [
    "an invoice that came back whole isn't one",
    evaluar("CLIENTE_FACTURAS_PERIODO", { cantidad: 3 }, [
      ...tres,
      devolucion(3000, { pedidoOrigenId: "2" }),
    ]),
    { cumple: false, actual: 2, faltante: 1, texto: "Lleva 2 de 3 facturas. Le faltan 1." },
  ],
  [
    "a return without its purchase leaves the number of invoices open",
    evaluar("CLIENTE_FACTURAS_PERIODO", { cantidad: 1 }, [...tres, devolucion(3000)]),
    { cumple: false, conocido: false },
  ],
  [
    "but not the amount",
    evaluar("CLIENTE_MONTO_ACUMULADO", { cantidad: 8000 }, [...tres, devolucion(3000)]),
    { cumple: false, actual: 7000, faltante: 1000 },
  ],
  [
    "a return of a purchase that isn't there changes nothing",
    evaluar("CLIENTE_MONTO_ACUMULADO", { cantidad: 10_000 }, [
      ...tres,
      devolucion(3000, { pedidoOrigenId: "9" }),
    ]),
    { cumple: true, texto: expect.stringMatching(/pesos acumulados\. Meta cumplida\.$/) },
  ],
  [
    "what had been free takes nothing off when it comes back",
    evaluar("CLIENTE_UNIDADES_ACUMULADAS", { cantidad: 5 }, [dosPorUno, compra("2", 2000), vuelven(3)]),
    { cumple: true, actual: 5 },
  ],
  [
    "nor does it take off other purchases, once all has come back",
    evaluar("CLIENTE_UNIDADES_ACUMULADAS", { cantidad: 5 }, [dosPorUno, compra("2", 2000), vuelven(6)]),
    { cumple: false, actual: 2 },
  ],
  [
    "what was only ordered doesn't count",
    evaluar("CLIENTE_FACTURAS_PERIODO", { cantidad: 1 }, [compra("1", 5000, { estado: "PENDIENTE" })]),
    { cumple: false, conocido: true },
  ],
  [
    "what was only invoiced counts unless delivery is asked for",
    evaluar("CLIENTE_FACTURAS_PERIODO", { cantidad: 1, estado: "ENTREGADAS" }, [
      compra("1", 5, { estado: "FACTURADO" }),
    ]),
    { cumple: false, conocido: true },
  ],
  [
    "what is on its way stays invoiced",
    evaluar("CLIENTE_FACTURAS_PERIODO", { cantidad: 1 }, [compra("1", 5, { estado: "EN RUTA" })]),
    { cumple: true },
  ],
  [
    "a month has its days",
    evaluar("CLIENTE_FACTURAS_PERIODO", { cantidad: 1, periodo: "MES" }, [
      compra("1", 5000, { fecha: "2026-02-28" }),
    ]),
    { cumple: false, actual: 0 },
  ],
  [
    "a purchase without lines leaves units open",
    evaluar("CLIENTE_UNIDADES_ACUMULADAS", { cantidad: 1 }, [compra("1", 0, { items: [] })]),
    { conocido: false },
  ],
  [
    "a combo counts as what it is made of",
    evaluar("CLIENTE_UNIDADES_FACTURA", { cantidad: 9 }, [
      compra("1", 3000, {
        items: [
          {
            sku: "COMBO-1",
            precio: 1000,
            unidades: 3,
            subtotal: 3000,
            componentes: [
              { sku: "A", qty: 2 },
              { sku: "B", qty: 1 },
            ],
          },
        ],
      }),
    ]),
    { cumple: true, actual: 9 },
  ],
  [
    "a goal of exactly so much",
    evaluar("CLIENTE_MONTO_ACUMULADO", { cantidad: 10_000 }, tres, "="),
    { cumple: true, actual: 10_000 },
  ],
  [
    "which whoever bought more has missed",
    evaluar("CLIENTE_MONTO_ACUMULADO", { cantidad: 9999 }, tres, "="),
    { cumple: false },
  ],
  [
    "at most so much, and not a peso more",
    evaluar("CLIENTE_MONTO_ACUMULADO", { cantidad: 10_000 }, tres, "<="),
    { cumple: true },
  ],
  [
    "no purchase is at most any",
    evaluar("CLIENTE_MONTO_ACUMULADO", { cantidad: 1 }, [], "<="),
    { cumple: true },
  ],
  [
    "but no invoice is a small one",
    evaluar("CLIENTE_MONTO_FACTURA", { cantidad: 1 }, [], "<="),
    { cumple: false },
  ],
])("%s", (_titulo, resultado, esperado) => {
  // Compares just the fields that a case lists, so each row names what it is about and leaves the
  // rest of the result open.
  expect(resultado).toMatchObject(esperado);
});

test("the purchase that is being made counts for a goal of one invoice only", () => {
  // Dated on the day of evaluation, so it falls within the period, which ends that day.
  const actual = compra("CARRITO", 9000, { estado: "FACTURADO", fecha: "2026-03-10" });
  const con = (criterio: string, valor: object) =>
    evaluarMetaCompras({ criterio, valor }, { pedidos: tres, fecha: "2026-03-10", actual }).actual;
  // The purchase being made, at 9000, beats the best earlier one, at 5000.
  expect(con("CLIENTE_MONTO_FACTURA", { cantidad: 1 })).toBe(9000);
  // Asking for delivered purchases leaves the current one out, and 5000 is the best again.
  expect(con("CLIENTE_MONTO_FACTURA", { cantidad: 1, estado: "ENTREGADAS" })).toBe(5000);
  // An accumulated goal stays at the 10,000 of the history; counting the current purchase would
  // give 19,000.
  expect(con("CLIENTE_MONTO_ACUMULADO", { cantidad: 1 })).toBe(10_000);
});

test("a goal that makes no sense is refused in sentences", () => {
  const meta = (criterio: string, valor: object) => validarMetaCompras({ criterio, valor });
  // Invoices are counted whole, so 2.5 is refused here, while the same figure passes below as an
  // amount.
  expect(meta("CLIENTE_FACTURAS_PERIODO", { cantidad: 2.5 })).toEqual([
    "Indica una meta de compras válida y mayor que cero.",
  ]);
  expect(meta("CLIENTE_MONTO_FACTURA", { cantidad: 2.5 })).toEqual([]);
  // 30 February sorts before 1 March as text, so the order of the two is fine and it is the check
  // for a real day that refuses it.
  const fechas = { cantidad: 1, periodo: "FECHAS", inicio: "2026-02-30", fin: "2026-03-01" };
  expect(meta("CLIENTE_MONTO_FACTURA", fechas)).toEqual([
    "Selecciona las fechas inicial y final del período de compras.",
  ]);
  // Identifiers are compared letter by letter, and an unknown one is reported alone, without the
  // other checks.
  expect(meta("cliente_monto_factura", { cantidad: 1 })).toEqual([
    "La condición de compras no está registrada.",
  ]);
});
