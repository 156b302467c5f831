import { aTexto, plegar, primerPresente, primerTexto } from "../../../texto";
import type { PedidoKpi } from "../../contexto";
import { categoriaDe, presentacionDe, productosPorSkuPlegado } from "../../lineas";
import { parseAmountText } from "../../numeros";
import { type LineaLeida, leerPedido } from "../../pedidoLeido";
import { abreviaturaDeMes, isDateInPeriod, mesDe } from "../../periodos";
import { type Sumas, sumar, sumarPor } from "../../sumas";
import { textoDePunto, unirLineas } from "../../textoDeResultado";
import type { LoteVentas } from "../lote";
import { NADIE, type Reglas } from "../tipos";
import { comprasPorCliente } from "./compras";
import { registerLazyDetail } from "./detallesPerezosos";
import { filasDeLineas } from "./filas";
import { claveDeCliente, type Identidades, identidadesDe } from "./identidades";
import { pedidosDelGrafico, SIN_DATOS_CERO, sinAnular, ventanaDelGrafico } from "./lote";
import { nombreDeCliente } from "./nombres";
import { addSeriesPoint, type Serie, seriesToArray } from "./serie";

/** What sells. Returned goods take back what they had brought. */
export const graficosDeProductos: Reglas<LoteVentas> = {
  chart_productos_top: productosMasVendidos,
  chart_historico_productos: productosMasVendidos,
  chart_productos_top_mes: productosDelMes,
};

interface VentasDeProducto {
  sku: string;
  linea: LineaLeida;
  /** Of all days, because the chart's reader may choose others. */
  serie: Serie;
  /** Of the window. */
  pedidos: number;
  ultimoPedido: PedidoKpi | null;
  porVendedor: Sumas;
  porCliente: Sumas;
}

function ventasPorProducto(pedidos: readonly PedidoKpi[], lote: LoteVentas, { sellerOfOrder }: Identidades) {
  const { start, end } = ventanaDelGrafico(lote);
  const ventas = new Map<string, VentasDeProducto>();
  for (const pedido of pedidos) {
    const { dia, lineas } = leerPedido(pedido);
    const dentro = isDateInPeriod(dia, start, end);
    const vendedor = sellerOfOrder(pedido).name;
    const cliente = claveDeCliente(pedido);
    for (const linea of lineas) {
      const { sku, units, amount } = linea;
      let suyas = ventas.get(sku);
      if (!suyas) {
        suyas = {
          ...{ sku, linea, serie: new Map(), pedidos: 0, ultimoPedido: null },
          ...{ porVendedor: new Map(), porCliente: new Map() },
        };
        ventas.set(sku, suyas);
      }
      addSeriesPoint(suyas.serie, dia, amount, units);
      if (!dentro) continue;
      sumar(suyas.porVendedor, vendedor, amount);
      sumar(suyas.porCliente, cliente, amount);
      if (suyas.ultimoPedido !== pedido) suyas.pedidos++;
      suyas.ultimoPedido = pedido;
    }
  }
  return ventas;
}

function productosMasVendidos(lote: LoteVentas): string {
  const { contexto } = lote;
  const { start, end } = ventanaDelGrafico(lote);
  const identidades = identidadesDe(contexto);
  const catalogo = productosPorSkuPlegado(contexto.catalogo ?? NADIE);
  const pedidos = sinAnular(pedidosDelGrafico(lote));
  const ventas = ventasPorProducto(pedidos, lote, identidades);
  const zonas = new Map(comprasPorCliente(pedidos, identidades).map(({ clave, zona }) => [clave, zona]));
  const categorias = new Set([...ventas.keys()].map((sku) => categoriaDe(catalogo.get(sku), "")));
  categorias.delete("");
  const puntos = [...ventas.values()]
    .map((suyas) => {
      const seriesByDate = seriesToArray(suyas.serie);
      const enVentana = seriesByDate.filter(({ date }) => isDateInPeriod(date, start, end));
      return {
        ...suyas,
        seriesByDate,
        enVentana,
        valor: enVentana.reduce((suma, { amount }) => suma + amount, 0),
      };
    })
    .filter(({ valor }) => valor > 0)
    .sort((a, b) => b.valor - a.valor);
  const lineas = puntos.map(
    ({ sku, linea, valor, seriesByDate, enVentana, porVendedor, porCliente, ...suyas }) => {
      const producto = catalogo.get(sku);
      const categoria = categoriaDe(producto, "Sin categoría");
      const unidades = enVentana.reduce((suma, { units }) => suma + units, 0);
      const zona = elegir(
        sumarPor(
          porCliente,
          ([clave]) => zonas.get(clave) ?? "N/A",
          ([, importe]) => importe,
        ),
      );
      return textoDePunto(primerTexto(producto, ["descripcion", "nombre"]) || linea.nombre, valor, {
        sku,
        categoria,
        topCategoria: categoria,
        presentacion: presentacionDe(linea.linea, producto) || "Estándar",
        unidades,
        unidadesVendidas: unidades,
        stock: parseAmountText(primerPresente(producto, ["stock", "stock_disponible"])),
        totalHistoricoProductos: ventas.size,
        totalHistoricoCategorias: categorias.size,
        topVendedor: elegir(porVendedor),
        topCliente: nombreDeCliente(elegir(porCliente), contexto),
        topZona: zona,
        zona,
        topMes: elegir(
          sumarPor(
            enVentana,
            ({ date }) => abreviaturaDeMes(date),
            ({ amount }) => amount,
          ),
        ),
        pedidos: suyas.pedidos,
        clientesAtendidos: porCliente.size,
        seriesByDate,
        lazyDetailRef: registerLazyDetail(["chart_historico_productos", start, end, sku].join("::"), () =>
          pedidos.flatMap((pedido) => filasDeLineas(pedido, identidades, contexto, sku)),
        ),
      });
    },
  );
  return unirLineas(lineas, SIN_DATOS_CERO);
}

/** The largest; of equal ones the first by name, so that the chart doesn't change its mind. */
function elegir(sumas: Sumas): string {
  const [mayor] = [...sumas].sort(([unA, a], [unB, b]) => b - a || (unA < unB ? -1 : 1));
  return mayor?.[0] ?? "N/A";
}

/** A product's name with how it is packed, unless the name says so. */
export function productLabelWithPresentation(nombre: unknown, presentacion: unknown): string {
  const texto = aTexto(nombre).trim() || "Sin nombre";
  const empaque = aTexto(presentacion).trim();
  const plegado = plegar(empaque);
  if (plegado === "" || plegado === "estandar" || plegar(texto).includes(plegado)) return texto;
  return `${texto} - ${empaque}`;
}

/** This month's ten products with most units. */
function productosDelMes(lote: LoteVentas): string {
  const { contexto } = lote;
  const { start, end } = mesDe(contexto.hoy);
  const catalogo = productosPorSkuPlegado(contexto.catalogo ?? NADIE);
  const ventas = new Map<
    string,
    { sku: string; nombre: string; presentacion: string; unidades: number; importe: number }
  >();
  for (const pedido of sinAnular(pedidosDelGrafico(lote))) {
    if (!isDateInPeriod(pedido.fecha, start, end)) continue;
    for (const { sku: leido, units, amount, linea } of leerPedido(pedido).lineas) {
      const producto = catalogo.get(leido);
      const escrito = primerTexto(linea, ["descripcion", "nombre"]);
      const sku = aTexto(linea.sku).trim() === "" ? "" : leido;
      const nombre = primerTexto(producto, ["descripcion", "nombre"]) || escrito || sku || "Sin nombre";
      const clave = sku || nombre.toUpperCase();
      const suyas = ventas.get(clave) ?? {
        sku: sku || nombre,
        nombre,
        presentacion: "Estandar",
        unidades: 0,
        importe: 0,
      };
      suyas.unidades += units;
      suyas.importe += amount;
      if (suyas.presentacion === "Estandar") {
        suyas.presentacion =
          primerTexto(producto, ["presentacion", "unidad"]) || presentacionDe(linea, producto) || "Estandar";
      }
      ventas.set(clave, suyas);
    }
  }
  const lineas = [...ventas.values()]
    .filter(({ unidades }) => unidades > 0)
    .sort((a, b) => b.unidades - a.unidades || b.importe - a.importe)
    .slice(0, 10)
    .map(({ sku, nombre, presentacion, unidades, importe }) => {
      const redondeado = Math.round(importe);
      return textoDePunto(nombre.replaceAll("::", " - "), redondeado, {
        ...{ sku, unidades, ventas: redondeado, numericValue: redondeado, presentacion },
      });
    });
  return unirLineas(lineas, SIN_DATOS_CERO);
}
