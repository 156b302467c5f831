/*
 * Groups sold orders or completed visits by route, client, category or product, and writes each
 * group as a point with its total and its daily series. A rule walks its records and calls sumar
 * on the fresh Grupos that puntos hands it; when the walk ends, enTexto sorts the groups and
 * writes them. Lookup maps for clients, routes and products are built once, before the walk. A
 * record without a day is left out of the total as well as the series, so both cover the same
 * records.
 */
import { buildClientRouteIndex } from "../../../rutas/pertenencia";
import { aTexto, primerTexto } from "../../../texto";
import { isVisitCompleted } from "../../../visitas/visita";
import type { PedidoKpi, VisitaKpi } from "../../contexto";
import { buildClientAliasMap, clientRouteName, resolveOrderRouteName } from "../../lectura/clientes";
import { visitDateKey } from "../../lectura/contactos";
import { esCompra } from "../../lectura/estados";
import { categoriaDe, nombreDeProducto, productosPorSkuPlegado } from "../../lectura/lineas";
import { leerPedido } from "../../lectura/pedidoLeido";
import { deMayor } from "../../sumas";
import { textoDePunto, unirLineas } from "../../textoDeResultado";
import type { LoteVentas } from "../lote";
import { NADIE, type Reglas } from "../tipos";
import { claveDeCliente, importeDe } from "./identidades";
import { diaDe, pedidosDelGrafico, SIN_DATOS, vendidos } from "./lote";
import { addSeriesPoint, type Serie, seriesToArray } from "./serie";

/**
 * Charts for whoever explores them: every point brings all its days, so that the reader can choose another period
 * without asking anew.
 */
export const graficosDeAnalisis = {
  chart_rutas_comparativo: (lote) => {
    const porAlias = buildClientAliasMap(lote.contexto.clientes ?? NADIE);
    return puntos((grupos) => {
      for (const pedido of vendidos(pedidosDelGrafico(lote))) {
        const routeName = clientRouteName(pedido, porAlias);
        grupos.sumar(routeName, routeName, diaDe(pedido), importeDe(pedido), 0, { routeName });
      }
    });
  },
  chart_clientes_top: (lote) => porCliente(lote, importeDe),
  // Purchases add 1 and other sold orders 0, so a client without any purchase can still be a
  // point, with the value 0.
  chart_clientes_compras: (lote) => porCliente(lote, (pedido) => (esCompra(pedido) ? 1 : 0)),
  chart_categorias_venta: (lote) => porProducto(lote, "categoria"),
  chart_productos_top: (lote) => porProducto(lote, "sku"),
  chart_historico_productos: (lote) => porProducto(lote, "sku"),
  chart_rutas_visitas: visitasPorRuta,
} satisfies Reglas<LoteVentas>;

/**
 * Holds the running totals of one chart. Each chart needs an instance of its own, or its sums
 * would mix with those of another.
 */
class Grupos {
  private readonly grupos = new Map<
    string,
    { nombre: string; valor: number; detalles: object; serie: Serie }
  >();

  /** A point is named and described by what it was first made of. */
  sumar(clave: string, nombre: string, dia: string, valor: number, unidades: number, detalles: object): void {
    if (dia === "") return;
    const grupo = this.grupos.get(clave) ?? { nombre, valor: 0, detalles, serie: new Map() };
    grupo.valor += valor;
    addSeriesPoint(grupo.serie, dia, valor, unidades);
    this.grupos.set(clave, grupo);
  }

  enTexto(): string {
    // The "0" is the index of the key within a map entry, not an amount.
    const lineas = [...this.grupos]
      .sort(deMayor(([, { valor }]) => valor, "0"))
      .map(([, { nombre, valor, detalles, serie }]) =>
        textoDePunto(nombre, valor, { ...detalles, seriesByDate: seriesToArray(serie) }),
      );
    return unirLineas(lineas, SIN_DATOS);
  }
}

/**
 * The text is written as soon as the callback returns, so the callback must add everything before
 * that.
 */
function puntos(llenar: (grupos: Grupos) => void): string {
  const grupos = new Grupos();
  llenar(grupos);
  return grupos.enTexto();
}

function porCliente(lote: LoteVentas, valorDe: (pedido: PedidoKpi) => number): string {
  const porAlias = buildClientAliasMap(lote.contexto.clientes ?? NADIE);
  return puntos((grupos) => {
    for (const pedido of vendidos(pedidosDelGrafico(lote))) {
      const clientId = claveDeCliente(pedido);
      // The alias map is asked in trimmed capitals, so its keys must have that form. The point
      // itself keeps clientId as it came.
      const cliente = porAlias.get(clientId.trim().toUpperCase());
      // An empty name counts as missing: the client's own record comes first, then the name
      // written on the order, then the id.
      const nombre =
        primerTexto(cliente, ["nombre_negocio", "nombre"]) || aTexto(pedido.clienteNombre) || clientId;
      grupos.sumar(clientId, nombre, diaDe(pedido), valorDe(pedido), 0, { clientId });
    }
  });
}

/**
 * An order is spread over its lines and can add to several points, with the amount of each line
 * instead of the order's total. These are also the charts that pass real units; the others pass 0.
 */
function porProducto(lote: LoteVentas, grupoDe: "categoria" | "sku"): string {
  const productos = productosPorSkuPlegado(lote.contexto.catalogo ?? NADIE);
  return puntos((grupos) => {
    for (const pedido of vendidos(pedidosDelGrafico(lote))) {
      const { dia, lineas } = leerPedido(pedido);
      for (const { sku, units, amount, nombre: escrito } of lineas) {
        // The sku is looked up just as leerPedido gives it, so both must write it the same way. A
        // product that is not in the catalogue gives undefined, and the line is still counted.
        const producto = productos.get(sku);
        const categoria = categoriaDe(producto);
        if (grupoDe === "categoria") {
          grupos.sumar(categoria, categoria, dia, amount, units, { categoria });
        } else {
          const nombre = nombreDeProducto(producto, escrito);
          grupos.sumar(sku, nombre, dia, amount, units, { categoria, sku });
        }
      }
    }
  });
}

/** Each visit that took place, once. */
export function visitasHechas({ globalVisits, visits = NADIE }: LoteVentas["contexto"]): VisitaKpi[] {
  const vistas = new Set<string>();
  return (globalVisits ?? visits).filter((visita) => {
    const id = aTexto(visita.id).trim();
    // The id is noted only after the visit proves completed, so an open copy does not shut out a
    // completed one later in the list.
    if (!isVisitCompleted(visita) || vistas.has(id)) return false;
    // Visits without an id cannot be told apart. Noting the empty id would keep the first of them
    // and drop the rest.
    if (id !== "") vistas.add(id);
    return true;
  });
}

function visitasPorRuta({ contexto }: LoteVentas): string {
  const porAlias = buildClientAliasMap(contexto.clientes ?? NADIE);
  const rutas = buildClientRouteIndex(contexto.routeAssignments ?? NADIE);
  return puntos((grupos) => {
    for (const visita of visitasHechas(contexto)) {
      const { ruta, clienteCodigo: clienteId, fecha } = visita;
      // The visit is passed in the shape of an order, with its client code as clienteId, so that
      // visits and orders can share one way of finding a route.
      const routeName = resolveOrderRouteName({ ruta, clienteId, fecha }, porAlias, rutas);
      // Each visit adds 1, so the value of a point is its number of visits.
      grupos.sumar(routeName, routeName, visitDateKey(visita), 1, 0, { routeName });
    }
  });
}
