/*
 * Checks the stock arithmetic by single movements and refusals, then by random histories of
 * orders. In the histories each saved order yields movements, these change the products, and what
 * is out is noted on the order for its next save.
 */
import { expect, test } from "vitest";
import { azarCon } from "../azar";
import {
  anotarInventario,
  inventarioFueraDePedido,
  inventarioYaFuera,
  movimientoDeInventario,
} from "../pedidos/inventarioFuera";
import type { LineaPedido, Pedido } from "../pedidos/pedido";
import type { Producto } from "../productos/producto";
import { getWarehouseStock } from "./existencias";
import { exigirExistencias, moverStock } from "./movimiento";

test("a movement in another warehouse leaves the main one as it was", () => {
  // The main warehouse holds 10 - 3 = 7 before and 10.3 - 3.3 = 7 after. The sum 0.1 + 0.2 brings
  // a floating point tail that must be rounded off.
  const producto = { stock_disponible: 10, stock_bodegas: { B1: 3 }, stock_en_bodegas: 3 };
  const { stock, existencia } = moverStock(producto, { bodegaId: "B2", unidades: 0.1 + 0.2 });
  expect(stock).toEqual({ stock_disponible: 10.3, stock_bodegas: { B1: 3, B2: 0.3 }, stock_en_bodegas: 3.3 });
  expect(existencia).toBe(0.3);
  expect(getWarehouseStock({ ...producto, ...stock })).toBe(7);
});

test("only watched stock refuses, and only what leaves", () => {
  const vigilado = { nombre: "Arroz", validar_stock: true, stock_disponible: 2 };
  const sacar = { bodegaId: "principal", unidades: -3 };
  expect(() => exigirExistencias(vigilado, sacar)).toThrow('Stock insuficiente para "Arroz". Disponible: 2.');
  // A missing `validar_stock` watches the stock just as `true` does; only `false` switches the
  // refusal off.
  expect(() => exigirExistencias({ ...vigilado, validar_stock: undefined }, sacar)).toThrow("Disponible: 2.");
  // A point would make thousands of what is weighed.
  expect(() => exigirExistencias({ ...vigilado, stock_disponible: 2.125 }, sacar)).toThrow(
    "Disponible: 2,125.",
  );
  expect(() => exigirExistencias({ ...vigilado, validar_stock: false }, sacar)).not.toThrow();
  // Stock goes from -5 to -4 and is still short, but goods that come in pass.
  expect(() =>
    exigirExistencias({ ...vigilado, stock_disponible: -5 }, { ...sacar, unidades: 1 }),
  ).not.toThrow();
});

/** Orders that are edited and change state at random. Whatever happened, voiding them all brings every unit back. */
test("stock is right after any history of orders", () => {
  const ESTADOS = ["PENDIENTE", "FACTURADO", "EN RUTA", "ANULADO", "EN ESPERA", "ENTREGADO", "PARCIAL"];
  const SKUS = ["A", "B", "C"];
  for (let seed = 1; seed <= 200; seed++) {
    // The seed fixes the whole history, so a failure can be replayed from the seed in its message.
    const azar = azarCon(seed);
    const pedidos: Pedido[] = [{}, {}, {}];
    const productos = new Map<string, Producto>(SKUS.map((sku) => [sku, { stock_disponible: 100 }]));

    const guardar = (cual: number, cambios: Partial<Pedido>) => {
      const antes = pedidos[cual] ?? {};
      const despues = { ...antes, ...cambios };
      const fuera = inventarioFueraDePedido(despues);
      // Only the difference between what was already out and what should be out now is moved, so
      // saving an order twice must not take its goods twice.
      for (const { sku, ...movimiento } of movimientoDeInventario(inventarioYaFuera(antes), fuera)) {
        const producto = productos.get(sku) ?? {};
        const { stock } = moverStock(producto, movimiento);
        productos.set(sku, { ...producto, ...stock });
      }
      // Without this note the next save would not know what had left.
      pedidos[cual] = { ...despues, ...anotarInventario(despues, fuera) };
    };

    for (let paso = 0; paso < 40; paso++) {
      const items = [unaLinea(azar), unaLinea(azar)];
      guardar(azar(3), azar(3) === 0 ? { estado: "FACTURADO", items } : { estado: ESTADOS[azar(7)] });
    }
    for (const cual of pedidos.keys()) guardar(cual, { estado: "ANULADO" });

    for (const sku of SKUS) {
      // The field is absent as long as no movement touched another warehouse, hence the default of
      // 0.
      const { stock_disponible, stock_en_bodegas = 0 } = productos.get(sku) ?? {};
      expect({ stock_disponible, stock_en_bodegas }, `seed ${seed}, ${sku}`).toEqual({
        stock_disponible: 100,
        stock_en_bodegas: 0,
      });
    }
  }
});

/**
 * Four of the six draws give special lines, the other two a plain one. The `qty` of 0.1 brings
 * fractions into the sums, which must still end at exactly 100.
 */
function unaLinea(azar: (limite: number) => number): LineaPedido {
  const linea = { sku: ["A", "B", "C"][azar(3)] ?? "A", precio: 10, unidades: 1 + azar(9), subtotal: 0 };
  switch (azar(6)) {
    case 0:
      return { ...linea, tag: "Devolución", reintegrarInventario: azar(2) === 0 };
    case 1:
      return { ...linea, tag: "Cambio", cambioRecibido: { sku: "B", unidades: linea.unidades } };
    case 2:
      return {
        ...linea,
        sku: "COMBO-1",
        componentes: [
          { sku: "a", qty: 2 },
          { sku: "C", qty: 0.1 },
        ],
      };
    case 3:
      return { ...linea, esBonificacion: true, bodegaSalida: "norte" };
    default:
      return linea;
  }
}
