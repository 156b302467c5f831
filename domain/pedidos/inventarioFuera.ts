import type { RegistroEntrega } from "../entregas/registros";
import type { MovimientoDeProducto } from "../inventario/movimiento";
import { BODEGA_PRINCIPAL } from "../inventario/registros";
import { aNumero, redondearUnidades, sumaDe } from "../numero";
import { apruebaEntregaParcial, tieneResultadoDeVisita } from "./cambios";
import { haLlegado } from "./devoluciones";
import { significadoDe } from "./estados";
import { claseDeLinea } from "./lineas";
import { loQueSale, loQueVuelve } from "./mercancia";
import type { LineaPedido, Pedido } from "./pedido";

/** By warehouse, and there by SKU. */
export type UnidadesPorBodega = { [bodegaId: string]: { [sku: string]: number } };

type Anotado = Pick<Pedido, "inventarioFuera" | "inventarioFueraDeOtras">;

/** Orders are served from the main warehouse, counter sales from that of their till. */
function bodegaDePedido({ puntoVenta }: Pick<Pedido, "puntoVenta">): string {
  return puntoVenta?.bodegaId ?? BODEGA_PRINCIPAL;
}

/**
 * The goods of an order that should be out of stock in its present state. Writers move only the difference to what
 * is noted on the order, so each movement happens once, by whatever road of states the order came.
 */
export function inventarioFueraDePedido(pedido: Pedido): UnidadesPorBodega {
  const { registroEntrega: registro } = pedido;
  switch (significadoDe(pedido.estado)?.mercancia) {
    case "BODEGA":
      return {};
    case "FUERA":
      return loQueLleva(pedido);
    case "ESPERA OTRO VIAJE":
      return haSalido(pedido) ? loQueLleva(pedido) : {};
    case "CLIENTE":
      return registro ? loEntregado(pedido, registro) : sumarUnidades(pedido, () => 1);
    case "DEVUELTA":
      return registro ? loEntregado(pedido, registro) : {};
    case "EN PARTE":
      return registro ? loEntregado(pedido, registro) : loAnotado(pedido);
    default:
      return loAnotado(pedido);
  }
}

/** What is out of stock of a stored order. Older ones don't say it: their state does. */
export function inventarioYaFuera(pedido: Pedido): UnidadesPorBodega {
  return pedido.inventarioFuera ? loAnotado(pedido) : inventarioFueraDePedido(pedido);
}

function loAnotado(pedido: Pedido): UnidadesPorBodega {
  const { inventarioFuera = {}, inventarioFueraDeOtras } = pedido;
  return { [bodegaDePedido(pedido)]: inventarioFuera, ...inventarioFueraDeOtras };
}

/** As it is noted on the order. */
export function anotarInventario(pedido: Pedido, fuera: UnidadesPorBodega): Anotado {
  const { [bodegaDePedido(pedido)]: inventarioFuera = {}, ...otras } = fuera;
  return {
    inventarioFuera,
    inventarioFueraDeOtras: Object.keys(otras).length > 0 ? otras : undefined,
  };
}

function loEntregado(
  pedido: Pedido,
  { items: entregadas }: Pick<RegistroEntrega, "items">,
): UnidadesPorBodega {
  return sumarUnidades(pedido, (linea, posicion) => {
    const solicitadas = aNumero(linea.unidades);
    return solicitadas === 0 ? 0 : aNumero(entregadas[posicion]?.cantidadEntregada) / solicitadas;
  });
}

/** What an order takes to its client. What it is to bring back is still there, whoever waits for it. */
function loQueLleva(pedido: Pedido): UnidadesPorBodega {
  return sumarUnidades(sinLoQueTrae(pedido), () => 1);
}

/** The order as if nothing came back with it. Its lines keep their places, by which the record of a visit knows them. */
function sinLoQueTrae(pedido: Pedido): Pedido {
  const items = pedido.items?.map((linea) =>
    claseDeLinea(linea) === "devolucion"
      ? { ...linea, unidades: 0 }
      : { ...linea, cambioRecibido: undefined },
  );
  return { ...pedido, items };
}

/** Whether an order that waits for another trip has been on one: by hand it can get that state straight from stock. */
function haSalido(pedido: Pedido): boolean {
  const fuera = Object.values(loAnotado(pedido)).some((unidades) => Object.keys(unidades).length > 0);
  return fuera || pedido.registroEntrega !== undefined;
}

/** What has to move: above 0 goods come back into stock, below 0 they leave it. */
export function movimientoDeInventario(
  antes: UnidadesPorBodega,
  despues: UnidadesPorBodega,
): MovimientoDeProducto[] {
  const bodegas = new Set([...Object.keys(antes), ...Object.keys(despues)]);
  return [...bodegas].flatMap((bodegaId) => {
    const [estaban = {}, estaran = {}] = [antes[bodegaId], despues[bodegaId]];
    const skus = new Set([...Object.keys(estaban), ...Object.keys(estaran)]);
    return [...skus].flatMap((sku) => {
      const unidades = redondearUnidades((estaban[sku] ?? 0) - (estaran[sku] ?? 0));
      return unidades === 0 ? [] : [{ sku, bodegaId, unidades }];
    });
  });
}

/**
 * Whether an order hands over more of these goods than before: only of those must there be enough in stock. What it brings back,
 * or had brought, can always be taken out of stock again: it isn't there. So can what the client turns out to have had since a
 * visit that was noted wrongly, even if others have bought it meanwhile: stock below 0 then shows what has to be counted.
 */
export function entregaMas(
  antes: Pedido | null,
  despues: Pedido,
  { yaLoTiene = false } = {},
): (movimiento: Pick<MovimientoDeProducto, "sku" | "bodegaId">) => boolean {
  const [entregaba = {}, entrega = {}] = [antes, despues].map((pedido) =>
    pedido ? inventarioFueraDePedido(sinLoQueTrae(pedido)) : {},
  );
  const yaSeEntrego =
    yaLoTiene || (antes !== null && tieneResultadoDeVisita(antes.estado) && haLlegado(despues));
  return ({ sku, bodegaId }) =>
    !yaSeEntrego && (entrega[bodegaId]?.[sku] ?? 0) > Math.max(0, entregaba[bodegaId]?.[sku] ?? 0);
}

/** What a change of state by hand does to stock, in one word for the person who makes it. */
export function efectoEnInventario(pedido: Pedido, hacia: string): "SUBTRACT" | "ADD" | "NONE" {
  if (apruebaEntregaParcial(pedido, hacia)) return "NONE";
  const despues = { ...pedido, estado: hacia, registroEntrega: undefined };
  const movimientos = movimientoDeInventario(inventarioYaFuera(pedido), inventarioFueraDePedido(despues));
  const vuelven = sumaDe(movimientos.map(({ unidades }) => unidades));
  if (vuelven === 0) return "NONE";
  return vuelven > 0 ? "ADD" : "SUBTRACT";
}

/** What the lines of an order move, each as far as `parte` says. */
export function sumarUnidades(
  pedido: Pedido,
  parte: (linea: LineaPedido, posicion: number) => number,
): UnidadesPorBodega {
  const total = new Map<string, Map<string, number>>();
  for (const [posicion, linea] of (pedido.items ?? []).entries()) {
    const entregada = parte(linea, posicion);
    const bodegaId = linea.bodegaSalida ?? bodegaDePedido(pedido);
    const deBodega = total.get(bodegaId) ?? new Map<string, number>();
    total.set(bodegaId, deBodega);
    for (const [sku, unidades] of unidadesDeLinea(linea)) {
      deBodega.set(sku, redondearUnidades((deBodega.get(sku) ?? 0) + unidades * entregada));
    }
  }
  const porBodega = [...total].map(([bodegaId, deBodega]) => {
    return [bodegaId, [...deBodega].filter(([, unidades]) => unidades !== 0)] as const;
  });
  return Object.fromEntries(
    porBodega.flatMap(([bodegaId, unidades]) =>
      unidades.length > 0 ? [[bodegaId, Object.fromEntries(unidades)]] : [],
    ),
  );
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
