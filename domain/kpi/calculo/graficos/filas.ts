/*
 * Makes the rows listed behind a chart's point, from an order and the identities found for it.
 * filaDePedido gives one row with the order's total; filasDeLineas starts from that row and lays
 * the amount, units and product of each line over it. Nothing is kept between calls.
 */
import { nombreALaVista } from "../../../clientes/cliente";
import { aTexto, primerTexto } from "../../../texto";
import type { KpiMetricContext, PedidoKpi } from "../../contexto";
import { categoriaDe, presentacionConocida, productosPorSkuPlegado } from "../../lectura/lineas";
import { leerPedido } from "../../lectura/pedidoLeido";
import { parseAmountText } from "../../numeros";
import { NADIE } from "../tipos";
import type { DetailTransactionRow } from "./detallesPerezosos";
import type { Identidades } from "./identidades";
import { diaDe } from "./lote";

function numeroDePedido(pedido: PedidoKpi): string {
  return primerTexto(pedido, ["numero_pedido", "id"]);
}

/** An order as a row. */
export function filaDePedido(pedido: PedidoKpi, identidades: Identidades): DetailTransactionRow {
  const cliente = identidades.clientOfOrder(pedido);
  return {
    date: diaDe(pedido),
    amount: parseAmountText(pedido.total),
    units: 0,
    clientName: nombreALaVista(cliente, aTexto(pedido.clienteNombre) || "Cliente"),
    clientId: aTexto(pedido.clienteId),
    segment: identidades.segmentOfOrder(pedido),
    salespersonName: identidades.sellerOfOrder(pedido).name,
    orderId: numeroDePedido(pedido),
    zone: identidades.zoneOfOrder(pedido),
  };
}

/** An order as a row for each of its lines; one without lines still shows what it cost. */
export function filasDeLineas(
  pedido: PedidoKpi,
  identidades: Identidades,
  { catalogo = NADIE }: KpiMetricContext,
  soloSku?: string,
): DetailTransactionRow[] {
  const productos = productosPorSkuPlegado(catalogo);
  const cliente = identidades.clientOfOrder(pedido);
  const comun = {
    ...filaDePedido(pedido, identidades),
    city: aTexto(cliente?.ciudad) || aTexto(pedido.ciudad),
    hood: aTexto(cliente?.barrio),
  };
  const { lineas } = leerPedido(pedido);
  // This row keeps the order's total and the 0 units from filaDePedido. When soloSku is given, an
  // order without lines skips this and ends in an empty list, as nothing shows that it held that
  // product.
  if (lineas.length === 0 && soloSku === undefined) {
    return [{ ...comun, productName: "Pedido sin detalle", sku: "", category: "General" }];
  }
  // soloSku is compared exactly, so it must be written the way leerPedido writes a line's sku. The
  // row itself shows the sku as the line carries it, or the product's name if there is none.
  return lineas
    .filter(({ sku }) => soloSku === undefined || sku === soloSku)
    .map(({ sku, amount, units, linea, nombre: productName }) => {
      const producto = productos.get(sku);
      return {
        ...comun,
        amount,
        units,
        productName,
        sku: aTexto(linea.sku) || productName,
        presentacion: presentacionConocida(linea, producto),
        category: categoriaDe(producto, "General"),
      };
    });
}
