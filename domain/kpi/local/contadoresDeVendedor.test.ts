/*
 * Checks a seller's running counts of orders and visits, above all that changing them record by
 * record keeps them right. The helper turns a raw record into its contribution and applies it to
 * counts that the test holds and that change in place. Tests then read the day rows, the contacts
 * or a computed figure. The last test replays random changes and compares them with a count made
 * from the surviving records alone.
 */
import { expect, test } from "vitest";
import { azarCon } from "../../azar";
import {
  applyOperationalTouch,
  type ClaseDeRegistro,
  getOperationalKpiValue,
  type OperationalCounts,
  toOperationalTouch,
} from "./contadoresDeVendedor";

const vacias = (): OperationalCounts => ({ orders: {}, visits: {}, touches: {}, days: {} });
/**
 * Aliases must be lower case, because owners are lowered before the lookup: "U1" and "Ana" both
 * match.
 */
const ALIAS = new Set(["u1", "ana"]);

function poner(cuentas: OperationalCounts, clase: ClaseDeRegistro, id: string, registro: object | null) {
  // Null, whether passed in or returned for somebody else's record, takes out what this id had
  // added before.
  const aporte = registro && toOperationalTouch(registro, clase, ALIAS, "u1", id);
  applyOperationalTouch(cuentas, clase, id, aporte);
}

const DIA = "2026-03-10";
const pedido = { vendedorId: "U1", clienteId: "C1", fecha: DIA, estado: "FACTURADO" };
/**
 * The client code is lowered too, so this visit and the order above share the contact
 * "u1||c1||2026-03-10".
 */
const sinVenta = { usuario: "Ana", clienteCodigo: "c1", fecha: DIA, tipo: "NO VENTA" };

test("however many records tell of a contact, it counts once", () => {
  const cuentas = vacias();
  poner(cuentas, "orders", "a", pedido);
  poner(cuentas, "orders", "b", { ...pedido, estado: "ANULADO" });
  poner(cuentas, "visits", "v", sinVenta);
  poner(cuentas, "visits", "w", { ...sinVenta, usuario: "luis" });
  poner(cuentas, "orders", "c", { ...pedido, clienteId: "C2", estado: "PENDIENTE" });
  // The cancelled and the pending order raise only `orders`; the visit by "luis" adds nothing.
  expect(cuentas.days[DIA]).toEqual({ orders: 3, noSales: 1, sales: 1, visits: 1 });
  expect(getOperationalKpiValue(cuentas, "op_tasa_efectividad", DIA, DIA)).toBe(100);

  poner(cuentas, "orders", "a", null);
  // The contact survives on its no-sale visit alone, so `visits` stays 1 while `sales` drops.
  expect(cuentas.days[DIA]).toEqual({ orders: 2, noSales: 1, sales: 0, visits: 1 });
  poner(cuentas, "visits", "v", null);
  // An emptied contact is deleted, but the day keeps its row with zeros.
  expect(cuentas).toMatchObject({
    touches: {},
    days: { [DIA]: { orders: 2, noSales: 0, sales: 0, visits: 0 } },
  });
});

test("an order that only brings goods back tells of a visit that sold nothing", () => {
  const cuentas = vacias();
  poner(cuentas, "orders", "a", { ...pedido, total: 90_000 });
  poner(cuentas, "orders", "b", { ...pedido, clienteId: "C2", total: -5000 });
  // `noSales` counts visit records only, so the return adds a contact but leaves it at 0.
  expect(cuentas.days[DIA]).toEqual({ orders: 2, noSales: 0, sales: 1, visits: 2 });
  // The same morning he bought something, too.
  poner(cuentas, "orders", "c", { ...pedido, clienteId: "C2", total: 20_000 });
  // One sale is enough for a contact: 2 sold of 2, not 2 of 3.
  expect(getOperationalKpiValue(cuentas, "op_tasa_efectividad", DIA, DIA)).toBe(100);
});

test("a figure fails until something was counted", () => {
  expect(() => getOperationalKpiValue({ days: null }, "op_visitas_total", DIA, DIA)).toThrow("aún no están");
});

test("changes one by one give what a new count gives", () => {
  const azar = azarCon(14);
  const uno = <Valor>(...valores: Valor[]) => valores[azar(valores.length)] as Valor;
  const registros: Record<ClaseDeRegistro, Map<string, object>> = { orders: new Map(), visits: new Map() };
  const seguidas = vacias();
  for (let paso = 0; paso < 2000; paso++) {
    const clase = uno<ClaseDeRegistro>("orders", "visits");
    const id = String(azar(30));
    const comun = { fecha: uno("2026-03-10", "2026-03-11", ""), clienteId: uno("C1", "C2", "") };
    const registro = uno(
      null,
      { ...comun, vendedorId: uno("u1", "u2"), estado: uno("FACTURADO", "ANULADO", "PENDIENTE") },
      { ...comun, usuario: uno("ana", "luis"), tipo: uno("NO VENTA", "Mercaderista") },
    );
    // With 30 ids per kind over 2000 steps, most calls replace or remove an earlier record.
    poner(seguidas, clase, id, registro);
    if (registro) registros[clase].set(id, registro);
    else registros[clase].delete(id);
  }
  const nuevas = vacias();
  for (const clase of ["orders", "visits"] as const) {
    for (const [id, registro] of registros[clase]) poner(nuevas, clase, id, registro);
  }
  for (const clave of ["op_visitas_total", "op_tasa_efectividad", "op_pedidos_total", "ven_no_ventas"]) {
    const valores = [seguidas, nuevas].map((cuentas) =>
      getOperationalKpiValue(cuentas, clave, "2026-03-10", "2026-03-11"),
    );
    expect(valores[0], clave).toBe(valores[1]);
  }
  expect(seguidas.touches).toEqual(nuevas.touches);
});
