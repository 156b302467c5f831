import { cents, getNetOrderTotal } from "../dinero";
import { getOrderSkuLines, type OrderSkuLine, Regaladas } from "../incentivos/lineasPorSku";
import { aNumero, sumaDe } from "../numero";
import { significadoDe } from "../pedidos/estados";
import { esKit } from "../pedidos/lineas";
import type { ComponenteKit } from "../pedidos/pedido";
import { plegarCodigo, primerPresente, primerTexto } from "../texto";
import { type Dia, esDia } from "../tiempo";
import {
  type Compra,
  compraDeOrigen,
  esDevolucion,
  estaAnulada,
  estadoDeCompra,
  estaEntregada,
  idDeCompra,
} from "./compras";

/** FACTURADAS also counts what was only invoiced, ENTREGADAS what the client has received. */
export type ComprasQueCuentan = "FACTURADAS" | "ENTREGADAS";

/** What one purchase counts, less what came back of it. */
export interface FilaHistorialCompras {
  id: string;
  fecha: Dia;
  importe: number;
  /** Null where the order doesn't tell. */
  unidades: number | null;
  productos: ReadonlyMap<string, number> | null;
  /** Whether the order has no lines, or lines that can be counted. */
  completa: boolean;
  /** Present and empty on a return that names no purchase. */
  origen?: string;
}

type Historial = { filas: FilaHistorialCompras[] };

/** One history is asked by every rule of every strategy at each change of the cart. */
const sumados = new WeakMap<readonly Compra[], Map<string, Historial>>();

/** A client's purchases up to a day, one row each. A history that changes is a new list. */
export function agregarHistorialCompras(
  pedidos: readonly Compra[],
  estado: ComprasQueCuentan,
  fecha: Dia,
): Historial {
  const deLista = sumados.get(pedidos) ?? new Map<string, Historial>();
  sumados.set(pedidos, deLista);
  const clave = `${estado} ${fecha}`;
  const historial = deLista.get(clave) ?? { filas: sumarCompras(pedidos, estado, fecha) };
  deLista.set(clave, historial);
  return historial;
}

function sumarCompras(
  pedidos: readonly Compra[],
  estado: ComprasQueCuentan,
  fecha: Dia,
): FilaHistorialCompras[] {
  const compras = new Map<string, FilaHistorialCompras>();
  const porId = new Map(pedidos.map((pedido) => [idDeCompra(pedido), pedido]));
  const regaladas = new Regaladas();
  const devoluciones: { origen: string; fila: FilaHistorialCompras }[] = [];
  for (const [posicion, pedido] of pedidos.entries()) {
    const dia = primerTexto(pedido, ["fecha", "fechaPedido", "date"]).slice(0, 10);
    if (!esDia(dia) || dia > fecha || estaAnulada(pedido)) continue;
    const devuelve = esDevolucion(pedido);
    if (!devuelve && !cuenta(pedido, estado)) continue;

    const fila = leerFila(pedido, idDeCompra(pedido) || `fila-${posicion}`, dia);
    if (devuelve) devoluciones.push({ origen: compraDeOrigen(pedido), fila });
    else compras.set(fila.id, fila);
  }
  for (const { origen, fila } of devoluciones) {
    const compra = compras.get(origen);
    if (compra) compras.set(origen, descontar(compra, sinLoGratis(fila, regaladas, porId.get(origen))));
    else if (origen === "") compras.set(fila.id, comoDevolucionSuelta(fila));
  }
  return [...compras.values()];
}

function cuenta(pedido: Compra, estado: ComprasQueCuentan): boolean {
  // On its way to the client an order stays an invoice.
  const facturada = significadoDe(estadoDeCompra(pedido))?.venta === "FACTURADA";
  return estaEntregada(pedido) || (estado === "FACTURADAS" && facturada);
}

function leerFila(pedido: Compra, id: string, fecha: Dia): FilaHistorialCompras {
  const conLineas = Array.isArray(pedido.items) && pedido.items.length > 0;
  const lineas = conLineas ? lineasContadas(pedido) : null;
  const componentes = lineas && componentesPorSku(pedido);
  const productos = lineas && componentes && productosDe(lineas, componentes);
  return {
    id,
    fecha,
    importe: lineas && valeLoEntregado(pedido) ? sumarImportes(lineas) : getNetOrderTotal(pedido),
    unidades: productos && sumaDe([...productos.values()]),
    productos,
    completa: !conLineas || lineas !== null,
  };
}

/** Null when the order lacks the detail to tell. */
function lineasContadas(pedido: Compra): OrderSkuLine[] | null {
  try {
    return getOrderSkuLines(pedido);
  } catch {
    return null;
  }
}

/** After a delivery in part the stored total is still that of the whole order. */
function valeLoEntregado(pedido: Compra): boolean {
  const estado = estadoDeCompra(pedido);
  const sinTotal = primerPresente(pedido, ["total", "totalAntesSaldo"]) === undefined;
  return estado === "PARCIAL" || estado === "ENTREGADO_PARCIAL" || sinTotal;
}

function sumarImportes(lineas: readonly OrderSkuLine[]): number {
  return cents(lineas.reduce((suma, { amount }) => suma + amount, 0));
}

/** What each kit of the order is made of; null when one doesn't say it completely. */
function componentesPorSku(pedido: Compra): Map<string, readonly ComponenteKit[]> | null {
  const kits = (pedido.items ?? []).filter(esKit);
  const completos = kits.every(({ componentes = [] }) =>
    componentes.every((componente) => plegarCodigo(componente.sku) !== "" && cantidadDe(componente) > 0),
  );
  return completos
    ? new Map(kits.map(({ sku, componentes = [] }) => [plegarCodigo(sku), componentes]))
    : null;
}

export function cantidadDe({ qty, cantidad }: ComponenteKit): number {
  return aNumero(qty ?? cantidad);
}

function productosDe(
  lineas: readonly OrderSkuLine[],
  componentes: ReadonlyMap<string, readonly ComponenteKit[]>,
): Map<string, number> {
  const productos = new Map<string, number>();
  for (const { sku, units } of lineas) {
    for (const parte of componentes.get(sku) ?? [{ sku, qty: 1 }]) {
      const clave = plegarCodigo(parte.sku);
      productos.set(clave, (productos.get(clave) ?? 0) + units * cantidadDe(parte));
    }
  }
  return productos;
}

/** A return without what the client had got free: that hadn't counted when he bought it. */
function sinLoGratis(
  devolucion: FilaHistorialCompras,
  regaladas: Regaladas,
  origen: Compra | undefined,
): FilaHistorialCompras {
  if (!devolucion.productos) return devolucion;
  const vuelven = [...devolucion.productos].map(([sku, units]) => ({
    sku,
    units: -Math.abs(units),
    amount: 0,
  }));
  const productos = new Map(regaladas.descontar(vuelven, origen).map(({ sku, units }) => [sku, units]));
  return { ...devolucion, productos, unidades: sumaDe([...productos.values()]) };
}

function descontar(compra: FilaHistorialCompras, devolucion: FilaHistorialCompras): FilaHistorialCompras {
  const productos = compra.productos && devolucion.productos && new Map(compra.productos);
  for (const [sku, unidades] of devolucion.productos ?? []) {
    productos?.set(sku, (productos.get(sku) ?? 0) - Math.abs(unidades));
  }
  return {
    ...compra,
    importe: cents(compra.importe - Math.abs(devolucion.importe)),
    unidades:
      compra.unidades === null || devolucion.unidades === null
        ? null
        : compra.unidades - Math.abs(devolucion.unidades),
    productos,
  };
}

function comoDevolucionSuelta(fila: FilaHistorialCompras): FilaHistorialCompras {
  const { importe, unidades } = fila;
  return {
    ...fila,
    importe: -Math.abs(importe),
    unidades: unidades === null ? null : -Math.abs(unidades),
    origen: "",
  };
}
