import { aNumero } from "../../../numero";
import { aTexto, primerPresente, primerTexto } from "../../../texto";
import type { PedidoKpi } from "../../contexto";
import { lineasDePedido, presentacionDe, productosPorSkuPlegado } from "../../lineas";
import { parseAmountText } from "../../numeros";
import { abreviaturaDeMes, toDateKey } from "../../periodos";
import { agruparPor, grupoMayor, type Sumas, sumarPor } from "../../sumas";
import { textoDePunto, unirLineas } from "../../textoDeResultado";
import { costoDeProducto } from "../cliente";
import type { LoteVentas } from "../lote";
import { NADIE, type Reglas } from "../tipos";
import { registerLazyDetail } from "./detallesPerezosos";
import { filasDeLineas } from "./filas";
import { claveDeCliente, identidadesDe } from "./identidades";
import {
  deVendedorActivo,
  diaDe,
  esDeUnAmbito,
  pedidosDelGrafico,
  SIN_DATOS_CERO,
  vendidosEnVentana,
} from "./lote";
import { nombreDeCliente } from "./nombres";
import { productLabelWithPresentation } from "./productos";
import { addSeriesPoint, type Serie, seriesToArray } from "./serie";

/** Sales by month. */
export const graficosDeMeses: Reglas<LoteVentas> = {
  chart_historico_ventas: (lote) =>
    lote.contexto.forcedContextId?.trim() ? mesesDeCliente(lote) : mesesDeVentas(lote),
};

function porMes(pedidos: readonly PedidoKpi[]): [string, PedidoKpi[]][] {
  const meses = agruparPor(pedidos, (pedido) => diaDe(pedido).slice(0, 7));
  meses.delete("");
  return [...meses].sort(([a], [b]) => (a < b ? -1 : 1));
}

const DIAS = ["Dom", "Lun", "Mar", "Mié", "Jue", "Vie", "Sáb"];

/** The weekday on which most orders were placed. */
function mejorDia(pedidos: readonly PedidoKpi[]): string {
  const porDia = sumarPor(pedidos, diaDe, () => 1);
  return (
    grupoMayor(
      sumarPor(
        porDia,
        ([dia]) => diaDeSemana(dia),
        ([, cuantos]) => cuantos,
      ),
    ) ?? "N/A"
  );
}

function diaDeSemana(dia: string): string {
  return DIAS[new Date(`${dia}T00:00:00Z`).getUTCDay()] ?? "N/A";
}

/** From this margin on a product is one that the company lives on; below it brings people in. */
const MARGEN_RENTABLE = 0.3;

function mesesDeVentas(lote: LoteVentas): string {
  const { contexto } = lote;
  const identidades = identidadesDe(contexto);
  const esActivo = deVendedorActivo(lote);
  const visitas = visitasPorMes(lote);
  const lineas = porMes(vendidosEnVentana(pedidosDelGrafico(lote), lote)).map(([mes, pedidos]) => {
    const importe = ({ total }: PedidoKpi) => parseAmountText(total);
    const valor = pedidos.reduce((suma, pedido) => suma + importe(pedido), 0);
    const contactos = Math.max(visitas.get(mes) ?? 0, pedidos.length);
    const { productos, mezcla, mejorProducto, serie } = leerLineas(pedidos, lote);
    return textoDePunto(`${abreviaturaDeMes(mes)} ${mes.slice(2, 4)}`, valor, {
      totalPedidos: pedidos.length,
      mixProductos: mezcla,
      strikeRate: `${Math.round((pedidos.length / contactos) * 100)}% (${pedidos.length}/${contactos})`,
      productosComprados: productos,
      productosVendidos: productos,
      cicloComercial: 0,
      diaMayorVenta: mejorDia(pedidos),
      topCliente: nombreDeCliente(grupoMayor(sumarPor(pedidos, claveDeCliente, importe)), contexto),
      topVendedor:
        grupoMayor(
          sumarPor(pedidos.filter(esActivo), (pedido) => identidades.sellerOfOrder(pedido).name, importe),
        ) ?? "N/A",
      topProducto: mejorProducto,
      topZona: "N/A",
      seriesByDate: seriesToArray(serie),
      lazyDetailRef: registerLazyDetail(`chart_historico_ventas::${mes}`, () =>
        pedidos.flatMap((pedido) => filasDeLineas(pedido, identidades, contexto)),
      ),
    });
  });
  return unirLineas(lineas, SIN_DATOS_CERO);
}

/** In a chart of one seller or client only visits to a client count. */
function visitasPorMes(lote: LoteVentas): Sumas {
  const visitas = lote.contexto.visits ?? NADIE;
  const contadas = esDeUnAmbito(lote) ? visitas.filter(({ clienteCodigo }) => clienteCodigo) : visitas;
  return sumarPor(
    contadas,
    ({ fecha, createdAt }) => toDateKey(fecha || createdAt).slice(0, 7),
    () => 1,
  );
}

function leerLineas(pedidos: readonly PedidoKpi[], { contexto }: LoteVentas) {
  const catalogo = productosPorSkuPlegado(contexto.catalogo ?? NADIE);
  const productos = new Map<string, { nombre: string; costo: number; importe: number }>();
  const serie: Serie = new Map();
  let rentables = 0;
  let lineas = 0;
  for (const pedido of pedidos) {
    let unidades = 0;
    for (const { sku, amount, units, linea, nombre } of lineasDePedido(pedido)) {
      let producto = productos.get(sku);
      if (!producto) {
        producto = { nombre, costo: costoDeProducto(catalogo.get(sku)), importe: 0 };
        productos.set(sku, producto);
      }
      producto.importe += amount;
      unidades += units;
      lineas++;
      const precio = aNumero(linea.precio);
      if (producto.costo > 0 && precio > 0 && (precio - producto.costo) / precio >= MARGEN_RENTABLE)
        rentables++;
    }
    addSeriesPoint(serie, diaDe(pedido), parseAmountText(pedido.total), unidades);
  }
  const parte = Math.round((rentables / lineas) * 100);
  const porNombre = sumarPor(
    productos.values(),
    ({ nombre }) => nombre,
    ({ importe }) => importe,
  );
  return {
    productos: productos.size,
    mezcla: lineas === 0 ? "Sin datos" : `${parte}% Rentables / ${100 - parte}% Tráfico`,
    mejorProducto: grupoMayor(porNombre) ?? "N/A",
    serie,
  };
}

interface ProductoComprado {
  name: string;
  sku: string;
  amount: number;
  units: number;
  presentacion: string;
}

/** One client's months, with the invoices and products of each. */
function mesesDeCliente(lote: LoteVentas): string {
  const { contexto } = lote;
  const cliente = contexto.clientData;
  const clientId = contexto.forcedContextId?.trim() ?? "";
  const nombre = primerTexto(cliente, ["nombre_negocio", "nombre"]) || "Cliente";
  const identidades = identidadesDe(contexto);
  const lineas = porMes(vendidosEnVentana(pedidosDelGrafico(lote), lote)).map(([mes, pedidos]) => {
    const serie: Serie = new Map();
    let total = 0;
    for (const pedido of pedidos) {
      total += parseAmountText(pedido.total);
      addSeriesPoint(serie, diaDe(pedido), parseAmountText(pedido.total));
    }
    const productos = productosComprados(pedidos, lote);
    const [mejor] = productos;
    return textoDePunto(`${abreviaturaDeMes(mes)} ${mes.slice(0, 4)}`, Math.round(total), {
      lazyDetailRef: registerLazyDetail(`chart_historico_ventas:client:${clientId}:${mes}`, () =>
        pedidos.flatMap((pedido) =>
          filasDeLineas(pedido, identidades, contexto).map((fila) => ({
            ...fila,
            clientName: nombre,
            clientId: fila.clientId || clientId,
            zone: contexto.clientLocation || fila.zone,
          })),
        ),
      ),
      numericValue: total,
      pedidos: pedidos.length,
      clientesAtendidos: 1,
      ticketPromedio: total / pedidos.length,
      topCliente: nombre,
      topProducto: mejor ? productLabelWithPresentation(mejor.name, mejor.presentacion) : "N/A",
      topProductoPresentacion: mejor?.presentacion ?? "",
      productosDetalle: productos,
      topVendedor: "N/A",
      zona: contexto.clientLocation || "N/A",
      unidades: productos.reduce((suma, { units }) => suma + units, 0),
      productosVendidos: productos.length,
      seriesByDate: seriesToArray(serie),
    });
  });
  return unirLineas(lineas, SIN_DATOS_CERO);
}

/** One product in two packings is two. */
function productosComprados(pedidos: readonly PedidoKpi[], { contexto }: LoteVentas): ProductoComprado[] {
  const catalogo = productosPorSkuPlegado(contexto.catalogo ?? NADIE);
  const productos = new Map<string, ProductoComprado>();
  for (const { sku: leido, amount, units, linea } of pedidos.flatMap(lineasDePedido)) {
    const producto = catalogo.get(leido);
    const sku = aTexto(linea.sku).trim();
    const name =
      primerTexto(linea, ["descripcion", "nombre"]) ||
      aTexto(primerPresente(producto, ["nombre"])).trim() ||
      sku ||
      "Producto";
    const presentacion = presentacionDe(linea, producto);
    const clave = `${sku || name}|${presentacion}`.toLowerCase();
    const suyo = productos.get(clave) ?? { name, sku, amount: 0, units: 0, presentacion };
    suyo.amount += amount;
    suyo.units += units;
    productos.set(clave, suyo);
  }
  return [...productos.values()].sort((a, b) => b.amount - a.amount);
}
