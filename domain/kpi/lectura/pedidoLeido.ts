import { aNumero } from "../../numero";
import type { LineaPedido } from "../../pedidos/pedido";
import { primerTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { toDateKey } from "../calendario/periodos";
import type { PedidoKpi } from "../contexto";
import { parseAmountText } from "../numeros";
import { type LineAmount, lineAmount, lineasDe } from "./lineas";

/**
 * What the charts ask of an order. Orders don't change, a change brings a new record: so each is read once, however many
 * charts a dashboard has. Read many of them in blocks (`prepararPedidosKpi`): all at once they would hold a page.
 */
export interface PedidoLeido {
  dia: Dia;
  /** What the order cost. */
  importe: number;
  lineas: readonly LineaLeida[];
  /** Of all lines; below 0 for what came back. */
  unidades: number;
}

export interface LineaLeida extends LineAmount {
  precio: number;
  /** As the line itself names its product. */
  nombre: string;
  linea: LineaPedido;
}

const CAMPOS_NOMBRE = ["nombre", "descripcion", "sku"];
const leidos = new WeakMap<PedidoKpi, PedidoLeido>();

export function leerPedido(pedido: PedidoKpi): PedidoLeido {
  const conocido = leidos.get(pedido);
  if (conocido) return conocido;
  let unidades = 0;
  const lineas = lineasDe(pedido).map((linea): LineaLeida => {
    const { sku, units, amount } = lineAmount(linea);
    unidades += units;
    const nombre = primerTexto(linea, CAMPOS_NOMBRE) || "Producto";
    return { sku, units, amount, precio: aNumero(linea.precio), nombre, linea };
  });
  const leido = {
    dia: toDateKey(pedido.fecha),
    importe: parseAmountText(pedido.total),
    lineas,
    unidades,
  };
  leidos.set(pedido, leido);
  return leido;
}
