/*
 * Answers what sold best in the window, who bought it and on which route, and how sales spread
 * over products and categories. Every rule starts from `productosDe`. The rules built by
 * `delMejor` take just the first product and work one fact out of it, so they all speak of the
 * same product; the Pareto count and the two charts go through the whole list. Buyers of a product
 * are read separately, by client and day, and cut to the window here.
 */
import { formatCop } from "../../dinero";
import { aTexto, primerTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { categoriaDe, productosPorSkuPlegado } from "../lectura/lineas";
import { contarPareto, deMayor, grupoMayor, type Sumas, sumar } from "../sumas";
import { textoDeLiderEnDosLineas, textoDePunto, unirLineas } from "../textoDeResultado";
import type { ConsultasDeResumenes } from "./consultas";
import { estaEntre } from "./periodos";
import type { Pregunta, ReglaPublicada, ReglasPublicadas } from "./peticion";
import type { KpiProductSummary } from "./registros";

/** Which products sell, and to whom. */
export const PRODUCTOS = {
  prod_best_seller: delMejor((producto) =>
    textoDeLiderEnDosLineas(nombreDe(producto), formatCop(producto.amount)),
  ),
  prod_best_seller_qty: delMejor(({ units }) => units, 0),
  prod_best_seller_inv_count: delMejor(({ orderCount }) => orderCount, 0),
  prod_best_seller_cli_count: delMejor(async ({ sku }, pregunta, consultas) => {
    // A client can have rows in the window whose orders add up to 0; he is no buyer and isn't
    // counted.
    const { compras } = await clientesDe(sku, pregunta, consultas);
    return [...compras.values()].filter((cuantas) => cuantas > 0).length;
  }, 0),
  prod_best_seller_top_route: delMejor(mejorRuta),
  prod_best_seller_top_client: delMejor(async ({ sku }, pregunta, consultas) => {
    // The largest by amount spent, not by number of purchases. Without buyers in the window there
    // is no client to name.
    const cliente = grupoMayor((await clientesDe(sku, pregunta, consultas)).importes);
    return cliente === undefined ? "N/A" : consultas.loadClientName(cliente);
  }),
  prod_pareto_count: async (pregunta, consultas) => {
    const productos = await productosDe(pregunta, consultas);
    // `contarPareto` adds up in the order given, so the products must come largest first. Amounts
    // below zero would shrink the total: 70, 30 and -20 would give 1, as 70 is over four fifths of
    // 80, while 70 and 30 alone give 2.
    return contarPareto(productos.map(({ amount }) => amount).filter((importe) => importe > 0));
  },
  chart_productos_top: async (pregunta, consultas) => {
    const lineas = (await productosDe(pregunta, consultas)).map((producto) =>
      textoDePunto(nombreDe(producto), Math.round(producto.amount), {
        sku: producto.sku,
        presentacion: producto.presentation,
        unidades: producto.units,
        pedidos: producto.orderCount,
        numericValue: producto.amount,
        seriesByDate: diasDe(producto),
      }),
    );
    return unirLineas(lineas, "Sin datos::0");
  },
  chart_categorias_venta: categorias,
} satisfies ReglasPublicadas;

/**
 * Makes a rule out of a function that reads one fact of the best product. Numeric rules pass 0 as
 * `sinVentas`, so that their answer stays a number when nothing was sold.
 */
function delMejor(
  valor: (
    producto: KpiProductSummary,
    pregunta: Pregunta,
    consultas: ConsultasDeResumenes,
  ) => Promise<number | string> | number | string,
  sinVentas: number | string = "Sin Ventas",
): ReglaPublicada {
  return async (pregunta, consultas) => {
    // With a limit of 1 the choice of the best is left to the order in which the products are
    // loaded.
    const [mejor] = await productosDe(pregunta, consultas, 1);
    return mejor ? valor(mejor, pregunta, consultas) : sinVentas;
  };
}

/**
 * Callers that need the whole list leave `limite` at 0.
 */
function productosDe({ peticion, scopeKey }: Pregunta, consultas: ConsultasDeResumenes, limite = 0) {
  return consultas.loadProductsForRange(scopeKey, peticion.startDate, peticion.endDate, limite);
}

function nombreDe({ name, sku }: KpiProductSummary): string {
  return name || sku || "Producto";
}

interface DiaDeProducto {
  date: Dia;
  amount: number;
  units: number;
  orderCount: number;
}

function diasDe({ seriesByDate }: KpiProductSummary): DiaDeProducto[] {
  // The entries of a record come in no order to rely on, so they are sorted by date.
  return Object.entries(seriesByDate)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([date, venta]) => ({ date, ...venta }));
}

/** What each client spent on a product in the window, and how often he bought it. */
async function clientesDe(
  sku: string,
  { peticion, scopeKey }: Pregunta,
  { fuente }: ConsultasDeResumenes,
): Promise<{ importes: Sumas; compras: Sumas }> {
  // Both maps are filled together and so hold the same clients. One without a day in the window is
  // in neither.
  const { startDate, endDate } = peticion;
  const importes: Sumas = new Map();
  const compras: Sumas = new Map();
  for (const [cliente, dias] of Object.entries(await fuente.compradoresDe(scopeKey, sku))) {
    // The third field of a row is skipped; the fourth is the number of orders.
    for (const [dia, importe, , pedidos] of dias) {
      if (!estaEntre(dia, startDate, endDate)) continue;
      sumar(importes, cliente, importe);
      sumar(compras, cliente, pedidos);
    }
  }
  return { importes, compras };
}

async function mejorRuta(
  { sku }: KpiProductSummary,
  pregunta: Pregunta,
  consultas: ConsultasDeResumenes,
): Promise<string> {
  // Each client is entered under three keys, as the sales may name him by any of them. When two
  // clients share a key, the later one wins.
  const rutas = new Map<string, string>();
  for (const cliente of await consultas.fuente.clientes()) {
    const ruta = primerTexto(cliente, ["ruta", "route", "rutaNombre"]);
    for (const clave of [cliente.id, cliente.codigo, cliente.clienteId]) rutas.set(aTexto(clave), ruta);
  }
  const porRuta: Sumas = new Map();
  for (const [cliente, importe] of (await clientesDe(sku, pregunta, consultas)).importes) {
    // An unknown client and one with an empty route both go to "Sin Ruta". Amounts are added
    // before comparing: 100 and 50 on one route beat a single client's 120 on another.
    sumar(porRuta, rutas.get(cliente) || "Sin Ruta", importe);
  }
  return grupoMayor(porRuta) ?? "N/A";
}

const SIN_CATEGORIA = "Sin categoría";

async function categorias(pregunta: Pregunta, consultas: ConsultasDeResumenes): Promise<string> {
  const { catalog = [] } = pregunta.peticion;
  const porSku = productosPorSkuPlegado(catalog);
  const grupos = new Map<
    string,
    { productos: number; unidades: number; importe: number; dias: Map<Dia, DiaDeCategoria> }
  >();
  for (const producto of await productosDe(pregunta, consultas)) {
    // A product that isn't in the catalog still counts, under `SIN_CATEGORIA`, so no sale is lost
    // from the chart.
    const categoria = categoriaDe(porSku.get(producto.sku), SIN_CATEGORIA);
    const grupo = grupos.get(categoria) ?? { productos: 0, unidades: 0, importe: 0, dias: new Map() };
    grupo.productos += 1;
    grupo.unidades += producto.units;
    grupo.importe += producto.amount;
    for (const { date, amount, units } of diasDe(producto)) {
      // A new object is made for the first product of a day and later ones add to it: 10 and 15 on
      // one date become 25. The product's own figures stay untouched.
      const dia = grupo.dias.get(date) ?? { date, amount: 0, units: 0 };
      dia.amount += amount;
      dia.units += units;
      grupo.dias.set(date, dia);
    }
    grupos.set(categoria, grupo);
  }
  // Each entry is a pair, so "0" is the category's name, which decides between equal amounts.
  const lineas = [...grupos]
    .sort(deMayor(([, { importe }]) => importe, "0"))
    .map(([categoria, { productos, unidades, importe, dias }]) =>
      textoDePunto(categoria, Math.round(importe), {
        productosVendidos: productos,
        unidadesVendidas: unidades,
        numericValue: importe,
        seriesByDate: [...dias.values()].sort((a, b) => (a.date < b.date ? -1 : 1)),
      }),
    );
  return unirLineas(lineas, "Sin datos::0");
}

interface DiaDeCategoria {
  date: Dia;
  amount: number;
  units: number;
}
