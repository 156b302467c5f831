/*
 * Turns the orders and visits of the card's window into text points: money by route, client and
 * category, visits by route, and clients by how often they buy. Four of the six rules add up under
 * a key and hand the sums to losMayores, which ranks, cuts and names them. The two about purchases
 * group whole orders by client instead, since they need counts and dates besides an amount. Orders
 * arrive through vendidosEnVentana, already limited to the window; visits get their date check
 * here.
 */
import { aTexto, enMayusculas, primerTexto } from "../../../texto";
import { isDateInPeriod } from "../../calendario/periodos";
import type { PedidoKpi } from "../../contexto";
import { FREQUENCY_BUCKETS } from "../../detalle/hechosDePedidos";
import {
  buildClientAliasMap,
  clientRouteName,
  SIN_RUTA_ASIGNADA,
  validRouteName,
} from "../../lectura/clientes";
import { visitDateKey } from "../../lectura/contactos";
import { esCompra } from "../../lectura/estados";
import { categoriaDe, productosPorSkuPlegado } from "../../lectura/lineas";
import { leerPedido } from "../../lectura/pedidoLeido";
import { agruparPor, deMayor, deMayorAMenor, type Sumas, sumar, sumarPor } from "../../sumas";
import { textoDePunto, unirLineas } from "../../textoDeResultado";
import type { LoteVentas } from "../lote";
import { clientesPorIdOCodigo } from "../operaciones";
import { NADIE, type Reglas } from "../tipos";
import { clientesPorCodigo, recortar } from "../ventas";
import { visitasHechas } from "./analisis";
import { claveDeCliente, importeDe } from "./identidades";
import { diaDe, SIN_DATOS, vendidosEnVentana, ventanaDelGrafico } from "./lote";

/** Routes, clients and categories side by side, in the card's window. */
export const graficosComparativos = {
  chart_rutas_comparativo: (lote) => {
    const porAlias = buildClientAliasMap(lote.contexto.clientes ?? NADIE);
    const ventas = vendidosEnVentana(lote);
    return losMayores(
      sumarPor(ventas, (pedido) => clientRouteName(pedido, porAlias), importeDe),
      10,
    );
  },
  chart_rutas_visitas: (lote) => {
    const { start, end } = ventanaDelGrafico(lote);
    const clientes = buildClientAliasMap(lote.contexto.clientes ?? NADIE);
    const visitas = visitasHechas(lote.contexto).filter((visita) =>
      isDateInPeriod(visitDateKey(visita), start, end),
    );
    // The route noted on the visit wins over the client's own, so a visit made on another route
    // counts there. The client's route is used only if validRouteName lets it through.
    const rutaDe = ({ ruta, clienteCodigo }: (typeof visitas)[number]) =>
      aTexto(ruta).trim() ||
      validRouteName(clientes.get(enMayusculas(clienteCodigo))?.ruta) ||
      SIN_RUTA_ASIGNADA;
    return losMayores(
      sumarPor(visitas, rutaDe, () => 1),
      10,
    );
  },
  chart_clientes_top: (lote) => {
    const clientes = clientesPorCodigo(lote.contexto.clientes ?? NADIE);
    // A client who isn't in the list, or has no name there, is shown by his key, so his bar still
    // has a label.
    const nombreDe = (clave: string) => recortar(nombreComercial(clientes.get(clave)) || clave, 20);
    return losMayores(sumarPor(vendidosEnVentana(lote), claveDeCliente, importeDe), 10, nombreDe);
  },
  chart_clientes_compras: comprasPorCliente,
  chart_categorias_venta: (lote) => {
    const productos = productosPorSkuPlegado(lote.contexto.catalogo ?? NADIE);
    const sumas: Sumas = new Map();
    for (const pedido of vendidosEnVentana(lote)) {
      // The money comes from the lines, not from the order's total, so an order without lines adds
      // nothing to any category. Lines of 200, 50 and a returned -100, all without a known
      // category, make one bar of 150.
      for (const { sku, amount } of leerPedido(pedido).lineas)
        sumar(sumas, categoriaDe(productos.get(sku)), amount);
    }
    return losMayores(sumas, 8);
  },
  chart_frecuencia_compra: frecuenciaDeCompra,
} satisfies Reglas<LoteVentas>;

function nombreComercial(cliente: object | undefined): string {
  return primerTexto(cliente, ["razon_social", "nombre_negocio", "nombre"]);
}

function losMayores(sumas: Sumas, cuantos: number, nombreDe = (grupo: string) => grupo): string {
  // Cutting before naming means nombreDe runs only for the groups that stay. Two groups with the
  // same shown name remain two points, because the sums are kept by key.
  const lineas = deMayorAMenor(sumas)
    .slice(0, cuantos)
    .map(([grupo, suma]) => textoDePunto(nombreDe(grupo), suma));
  return unirLineas(lineas, SIN_DATOS);
}

const CLIENTES_EN_LISTA = 150;

function comprasPorCliente(lote: LoteVentas): string {
  const clientes = clientesPorIdOCodigo(lote.contexto.clientes ?? NADIE);
  // Orders that esCompra turns down still count in ventasPeriodo but not in pedidos, and a client
  // with only such orders is dropped. Sorting must come before the slice, or the limit would keep
  // whoever appeared first instead of who bought most often.
  const lineas = [...agruparPor(vendidosEnVentana(lote), claveDeCliente)]
    .map(([clientId, suyos]) => ({
      clientId,
      nombre: nombreComercial(clientes.get(clientId)) || aTexto(suyos[0]?.clienteNombre).trim() || clientId,
      pedidos: suyos.filter(esCompra).length,
      ventasPeriodo: sumarImportes(suyos),
    }))
    .filter(({ pedidos }) => pedidos > 0)
    .sort(deMayor("pedidos", "clientId"))
    .slice(0, CLIENTES_EN_LISTA)
    .map(({ clientId, nombre, pedidos, ventasPeriodo }) =>
      textoDePunto(nombre, pedidos, {
        clientId,
        pedidos,
        clientesAtendidos: 1,
        ventasPeriodo,
        numericValue: pedidos,
        topCliente: nombre,
      }),
    );
  return unirLineas(lineas, SIN_DATOS);
}

function sumarImportes(pedidos: readonly PedidoKpi[]): number {
  return pedidos.reduce((suma, pedido) => suma + importeDe(pedido), 0);
}

/** All ranges, also those without clients: the reader sees who is missing. */
function frecuenciaDeCompra(lote: LoteVentas): string {
  const pedidosDeCliente = [...agruparPor(vendidosEnVentana(lote).filter(esCompra), claveDeCliente)];
  return unirLineas(
    FREQUENCY_BUCKETS.map(({ label, desde, hasta }) => {
      // Both ends belong to the range, so a client with 3 purchases stands in 2-3. Ranges that
      // overlapped would count him twice.
      const suyos = pedidosDeCliente.filter(
        ([, pedidos]) => pedidos.length >= desde && pedidos.length <= hasta,
      );
      if (!lote.contexto.chartAnalysis) return textoDePunto(label, suyos.length);
      // One date per order, not per day: two purchases on the same day list that day twice.
      const orderDatesByClient = Object.fromEntries(
        suyos.map(([clave, pedidos]) => [clave, pedidos.map(diaDe)]),
      );
      return textoDePunto(label, suyos.length, { frequencyRange: [desde, hasta], orderDatesByClient });
    }),
  );
}
