/*
 * Follows goods from a delivered order back into a new one. The order's lines become rows of
 * returnable units, a row becomes a return or exchange line, and those lines then reduce what a
 * second look still offers. The last step feeds the same lines to the check that works out an
 * order's total.
 */
import { expect, test } from "vitest";
import { lotesDePedido } from "./devoluciones";
import type { Pedido } from "./pedido";
import { lineaDeCambio, lineaDeDevolucion, productosPorDevolver } from "./porDevolver";
import { revisarLineas } from "./revisionLineas";

const catalogo = [
  { sku: "A", nombre: "Arroz", presentacion: "Paca", precios: { General: 1000 } },
  { sku: "K", nombre: "Café", precios: { General: 900 } },
];
/**
 * The match is exact, so the line sold as "a" finds its product only if the lookup gets the folded
 * SKU.
 */
const producto = (sku: string) => catalogo.find((uno) => uno.sku === sku);
const origen: Pedido = {
  estado: "ENTREGADO",
  items: [
    { sku: "a", nombre: "Arroz viejo", precio: 1000, unidades: 3, descuento: 10, subtotal: 2700 },
    { sku: "A", precio: 1000, unidades: 1, subtotal: 1000 },
    { sku: "Z", nombre: "Ya no se vende", precio: 50, unidades: 1, subtotal: 50 },
    { sku: "KIT", precio: 9, unidades: 2, subtotal: 18, componentes: [{ sku: "K", qty: 2 }] },
  ],
};
const vuelta = { motivo: "Vencido", reintegrarInventario: false };

test("what can come back is what the client still holds, at what he paid for it", () => {
  // The discounted line yields 900 a unit and stays apart from the one paid at 1000. Two kits at
  // 18 hold four K, hence 4.5 each. Rows sort by name, then by price.
  const filas = productosPorDevolver(origen, [], [], producto);
  expect(filas).toMatchObject([
    { sku: "A", nombre: "Arroz", unidades: 3, precio: 900 },
    { sku: "A", unidades: 1, precio: 1000 },
    { sku: "K", unidades: 4, precio: 4.5 },
    { sku: "Z", nombre: "Ya no se vende", unidades: 1 },
  ]);
  const [arroz] = filas;
  if (!arroz) throw new Error("No rows.");
  const devuelta = lineaDeDevolucion({ ...vuelta, producto: arroz, unidades: 2 });
  expect(devuelta).toMatchObject({ precio: -900, subtotal: -1800, tag: "Devolución · Vencido" });
  const cambiada = lineaDeCambio(
    { ...vuelta, producto: arroz, unidades: 1 },
    { sku: "A", nombre: "Arroz", unidades: 1 },
  );
  // On the order that is being made they have come back already, and what goes out in exchange hasn't arrived yet.
  expect(productosPorDevolver(origen, [], [devuelta, cambiada], producto)).toMatchObject([
    { sku: "A", unidades: 1, precio: 1000 },
    { sku: "K" },
    { sku: "Z" },
  ]);
  // Taken back by another order instead, the two units leave 3 - 2 = 1 in the row at 900.
  expect(productosPorDevolver(origen, [{ items: [devuelta] }], [], producto)[0]).toMatchObject({
    unidades: 1,
  });

  const { total } = revisarLineas([devuelta, cambiada], {
    productos: new Map(catalogo.map((uno) => [uno.sku, uno])),
    listaPrecios: "General",
    empaques: [],
    ofertas: [],
    venta: { fechaHora: 0 },
    puedeEditarPrecios: false,
    puedeEditarDescuentos: false,
    esOficina: false,
    puedeAjustarExistencias: false,
    origen: { lotes: lotesDePedido(origen, []), porLlegar: false },
  });
  // The exchange adds 0, so the total is the return alone: 2 × -900.
  expect(total).toBe(-1800);
});
