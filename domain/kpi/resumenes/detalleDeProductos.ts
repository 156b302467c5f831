/*
 * Builds the product side of a chart's detail: table rows added up from daily series, and the
 * facts of one product, a category or all that was sold. The rows come first and the totals are
 * added from them, so table and headline agree. When a single product was touched on the company's
 * figures, its buyers are read as well and take the place of the product rows.
 */
import { claveSku } from "../../productos/producto";
import { RuleFailure } from "../../ruleFailure";
import type { Dia } from "../../tiempo";
import type { SelectionFacts, SelectionFactsRow } from "../detalle/hechos";
import { categoriaDe, productosPorSkuPlegado } from "../lectura/lineas";
import { deMayor, type Sumas, sumar } from "../sumas";
import { nombreEscrito } from "../textoDeResultado";
import { estaEntre } from "./periodos";
import { diasConVentas, type Punto } from "./puntoDeDetalle";
import { type KpiProductSummary, leerAmbito } from "./registros";

/** Products as rows of a table, by amount. */
export function productRowsForRange(
  productos: readonly KpiProductSummary[],
  start: Dia,
  end: Dia,
): SelectionFactsRow[] {
  const filas: SelectionFactsRow[] = [];
  for (const { sku, name, presentation, seriesByDate } of productos) {
    // Totals are added again from the days inside the window; those that the product brings along
    // may cover a longer one.
    const dias = Object.entries(seriesByDate)
      .filter(([dia]) => estaEntre(dia, start, end))
      .sort(([a], [b]) => (a < b ? -1 : 1));
    const suma = { amount: 0, units: 0, orders: 0 };
    for (const [, { amount, units, orderCount }] of dias) {
      suma.amount += amount;
      suma.units += units;
      suma.orders += orderCount;
    }
    // Nothing left in any of the three figures means there is no row to show.
    if (suma.amount === 0 && suma.units === 0 && suma.orders === 0) continue;
    // The last day with a purchase: with an order on the 3rd and just a return on the 8th, it is
    // the 3rd. This needs the days sorted as above.
    const lastDate = dias.findLast(([, { orderCount }]) => orderCount > 0)?.[0];
    filas.push({
      id: sku,
      name: name || sku || "Producto",
      description: presentation,
      ...suma,
      ...(lastDate && { lastDate }),
    });
  }
  return filas.sort(deMayor("amount", "id"));
}

export function unidadesDe(filas: readonly SelectionFactsRow[]): number {
  return filas.reduce((suma, { units = 0 }) => suma + units, 0);
}

const SIN_TODOS_LOS_CLIENTES =
  "La venta de clientes identificados no cubre todo el valor del producto. Revisa pedidos sin cliente o diferencias de origen.";

/** One product, a category or all of them. */
export async function hechosDeProductos(punto: Punto): Promise<SelectionFacts> {
  const { contexto, seleccion, clave, scopeKey, consultas } = punto;
  const { temporal, details, label, startDate, endDate } = seleccion;
  // On a moment in time the sku is ignored and all products count.
  const sku = temporal ? "" : claveSku(details.sku);
  const categoria = !temporal && clave === "chart_categorias_venta" ? label : "";
  if (!temporal && sku === "" && categoria === "") {
    throw new RuleFailure("Falta el SKU del producto; actualiza el gráfico");
  }
  const porSku = productosPorSkuPlegado(contexto.catalog ?? []);
  const todos = await consultas.loadProductsForRange(scopeKey, startDate, endDate);
  // The sku decides first, then the category. With neither, which happens on a moment in time, all
  // products pass.
  const propios = todos.filter((producto) => {
    if (sku !== "") return producto.sku === sku;
    const suya = categoriaDe(porSku.get(producto.sku), "Sin categoría");
    return categoria === "" || nombreEscrito(suya) === categoria;
  });
  const filas = productRowsForRange(propios, startDate, endDate);
  const dias: Sumas = new Map();
  for (const { seriesByDate } of propios) {
    // Adds the products' amounts day by day; the series were already cut to the window when
    // loaded.
    for (const [dia, { amount }] of Object.entries(seriesByDate)) sumar(dias, dia, amount);
  }
  const hechos: SelectionFacts = {
    sales: filas.reduce((suma, { amount }) => suma + amount, 0),
    units: unidadesDe(filas),
    references: filas.length,
    ...diasConVentas(dias, seleccion),
    rows: filas,
    listTitle: "Productos de la selección",
  };
  // Spread last, so that the buyers' rows, title and customers replace those of the product.
  return sku === "" ? hechos : { ...hechos, ...(await compradoresDe(sku, punto, hechos, filas)) };
}

async function compradoresDe(
  sku: string,
  { seleccion, scopeKey, consultas, nombres }: Punto,
  { sales = 0 }: SelectionFacts,
  [fila]: readonly SelectionFactsRow[],
): Promise<SelectionFacts> {
  const { startDate, endDate } = seleccion;
  const orders = fila?.orders ?? 0;
  const { tipo } = leerAmbito(scopeKey);
  // Buyers are listed for the company alone. A client is himself the one customer: 3 orders give
  // 1, and 0 give 0.
  if (tipo !== "GLOBAL") return { orders, ...(tipo === "CLIENT" && { customers: Math.min(1, orders) }) };
  const rows: (SelectionFactsRow & { orders: number })[] = [];
  for (const [id, dias] of Object.entries(await consultas.fuente.compradoresDe(scopeKey, sku))) {
    // Each entry is day, amount, units and purchases, which is why `suma` takes the positions 1 to
    // 3.
    const propios = dias.filter(([dia]) => estaEntre(dia, startDate, endDate));
    if (propios.length === 0) continue;
    // Taking the last match relies on the source giving the days in ascending order.
    const lastDate = propios.findLast(([, , , compras]) => compras > 0)?.[0];
    const suma = (campo: 1 | 2 | 3) => propios.reduce((total, dia) => total + dia[campo], 0);
    const compra = { amount: suma(1), units: suma(2), orders: suma(3), ...(lastDate && { lastDate }) };
    rows.push({ id, name: nombres.get(id) ?? id, ...compra });
  }
  // Without known buyers the rows of the product itself stay.
  if (rows.length === 0) return { orders };
  // Added before the clients with returns alone are dropped, since their amounts are part of the
  // product's sales too. With sales of 1000, an identified 999.5 passes as rounding, while 990
  // brings the note.
  const identificadas = rows.reduce((suma, { amount }) => suma + amount, 0);
  const compradores = rows.filter((cliente) => cliente.orders > 0);
  return {
    orders,
    rows: compradores.sort(deMayor("amount", "id")),
    customers: compradores.length,
    listTitle: "Clientes compradores del producto",
    ...(Math.abs(identificadas - sales) > 1 && { note: SIN_TODOS_LOS_CLIENTES }),
  };
}
