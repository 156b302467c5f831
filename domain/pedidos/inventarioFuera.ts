import type { RegistroEntrega } from "../entregas/registros";
import { aNumero, redondearUnidades } from "../numero";
import { plegarEstado } from "../texto";
import { significadoDe } from "./estados";
import { claseDeLinea } from "./lineas";
import { loQueSale, loQueVuelve } from "./mercancia";
import type { LineaPedido, Pedido } from "./pedido";

export type UnidadesPorSku = { [sku: string]: number };

/**
 * The goods of an order that should be out of stock in its present state. Writers move only the difference to what
 * is noted on the order, so each movement happens once, by whatever road of states the order came.
 */
export function inventarioFueraDePedido(pedido: Pedido): UnidadesPorSku {
  const { items = [], registroEntrega: registro, inventarioFuera: comoEsta = {} } = pedido;
  switch (significadoDe(pedido.estado)?.mercancia) {
    case "BODEGA":
      return {};
    case "FUERA":
      return sumarUnidades(items, () => 1);
    case "CLIENTE":
      return registro ? loEntregado(items, registro) : sumarUnidades(items, () => 1);
    case "DEVUELTA":
      return registro ? loEntregado(items, registro) : {};
    case "EN PARTE":
      return registro ? loEntregado(items, registro) : comoEsta;
    default:
      return comoEsta;
  }
}

function loEntregado(
  lineas: readonly LineaPedido[],
  { items: entregadas }: Pick<RegistroEntrega, "items">,
): UnidadesPorSku {
  return sumarUnidades(lineas, (linea, posicion) => {
    const solicitadas = aNumero(linea.unidades);
    return solicitadas === 0 ? 0 : aNumero(entregadas[posicion]?.cantidadEntregada) / solicitadas;
  });
}

/**
 * The same after an edit. An order that waits for its second trip has its goods with it, on the truck or beside it: what
 * is ordered more or less moves at once, or there would be too little when its route begins.
 */
export function inventarioFueraTrasEditar(pedido: Pedido): UnidadesPorSku {
  const { estado, items = [], inventarioFuera = {} } = pedido;
  const vuelveASalir = plegarEstado(estado) === "NO ENTREGADO" && Object.keys(inventarioFuera).length > 0;
  return vuelveASalir ? sumarUnidades(items, () => 1) : inventarioFueraDePedido(pedido);
}

/** What has to move: above 0 goods come back into stock, below 0 they leave it. */
export function movimientoDeInventario(antes: UnidadesPorSku, despues: UnidadesPorSku): UnidadesPorSku {
  const skus = new Set([...Object.keys(antes), ...Object.keys(despues)]);
  const movimientos = [...skus].map((sku): [string, number] => [
    sku,
    redondearUnidades((antes[sku] ?? 0) - (despues[sku] ?? 0)),
  ]);
  return Object.fromEntries(movimientos.filter(([, unidades]) => unidades !== 0));
}

/** What these lines move, each as far as `parte` says. */
export function sumarUnidades(
  lineas: readonly LineaPedido[],
  parte: (linea: LineaPedido, posicion: number) => number,
): UnidadesPorSku {
  const total = new Map<string, number>();
  for (const [posicion, linea] of lineas.entries()) {
    const entregada = parte(linea, posicion);
    for (const [sku, unidades] of unidadesDeLinea(linea)) {
      total.set(sku, redondearUnidades((total.get(sku) ?? 0) + unidades * entregada));
    }
  }
  return Object.fromEntries([...total].filter(([, unidades]) => unidades !== 0));
}

/** A kit moves its components, an exchange one product against another. What comes back broken isn't stock any more. */
function unidadesDeLinea(linea: LineaPedido): [sku: string, unidades: number][] {
  const { reintegrarInventario } = claseDeLinea(linea) === "cambio" ? (linea.cambioRecibido ?? {}) : linea;
  const vuelven = reintegrarInventario === false ? [] : loQueVuelve(linea);
  return [
    ...loQueSale(linea).map(({ sku, unidades }): [string, number] => [sku, unidades]),
    ...vuelven.map(({ sku, unidades }): [string, number] => [sku, -unidades]),
  ];
}
