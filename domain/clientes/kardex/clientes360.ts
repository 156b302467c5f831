/*
 * Builds the portfolio sheet: a row per client with his purchase totals, last purchase, last four
 * weeks and alert level. The orders are walked once and summed per client, then every client in
 * the list becomes a row, even without orders, and the rows are grouped by alert level. Sums are
 * keyed by the client object itself, so the index must be built from the same objects as the list.
 */
import { traeVenta } from "../../kpi/lectura/estados";
import { aNumero } from "../../numero";
import { aMilisegundos } from "../../tiempo";
import { isValidKardexOrder } from "./historial";
import { type ClienteConId, type ClientIndex, type PedidoKardex, resolveOrderClient } from "./indice";
import { CUATRO_SEMANAS_MS, diasDesde, SIN_ULTIMA_COMPRA } from "./prediccion";

/** Who needs attention first comes first. */
const ALERTAS = ["INACTIVO", "EN RIESGO", "SIN COMPRAS", "ACTIVO"] as const;

/** One row of the portfolio sheet, a client; the names of its fields are the column headings. */
export interface FilaClientes360 {
  Codigo: string;
  Cliente: string;
  Negocio: string;
  Zona: string;
  Canal: string;
  "Total Compras": number;
  "Num Pedidos": number;
  "Ticket Prom": number;
  "Ult. Compra": string;
  "Dias Sin Compra": number | "N/A";
  "Compras 4Sem": number;
  ALERTA: (typeof ALERTAS)[number];
}

/** The columns in their order, with their widths in characters. */
export const COLUMNAS_CLIENTES360: readonly { campo: keyof FilaClientes360; ancho: number }[] = [
  { campo: "Codigo", ancho: 10 },
  { campo: "Cliente", ancho: 30 },
  { campo: "Negocio", ancho: 20 },
  { campo: "Zona", ancho: 12 },
  { campo: "Canal", ancho: 12 },
  { campo: "Total Compras", ancho: 14 },
  { campo: "Num Pedidos", ancho: 10 },
  { campo: "Ticket Prom", ancho: 12 },
  { campo: "Ult. Compra", ancho: 12 },
  { campo: "Dias Sin Compra", ancho: 14 },
  { campo: "Compras 4Sem", ancho: 12 },
  { campo: "ALERTA", ancho: 12 },
];

interface Compras {
  total: number;
  pedidos: number;
  ultima: string | undefined;
  /**
   * Milliseconds of ultima, kept so that the next order can be compared with it. It starts at -1,
   * so even instant 0 counts as later.
   */
  instanteUltima: number;
  ultimas4Semanas: number;
}

/**
 * Shared by all clients as the starting point, which works because sumarCompra returns a new
 * object and never changes the one it gets.
 */
const SIN_COMPRAS: Compras = {
  total: 0,
  pedidos: 0,
  ultima: undefined,
  instanteUltima: -1,
  ultimas4Semanas: 0,
};

/** Orders need no lines here. Those whose client isn't known stand in no row. */
export function filasClientes360(
  clientes: readonly ClienteConId[],
  pedidos: readonly PedidoKardex[],
  indice: ClientIndex,
  ahora: number,
): FilaClientes360[] {
  const porCliente = new Map<ClienteConId, Compras>();
  for (const pedido of pedidos) {
    const client = isValidKardexOrder(pedido) && resolveOrderClient(pedido, indice)?.client;
    if (!client) continue;
    porCliente.set(client, sumarCompra(porCliente.get(client) ?? SIN_COMPRAS, pedido, ahora));
  }
  const filas = clientes.map((cliente) => fila(cliente, porCliente.get(cliente) ?? SIN_COMPRAS, ahora));
  // Within a level the clients keep the order of the list they came in.
  return ALERTAS.flatMap((alerta) => filas.filter((candidata) => candidata.ALERTA === alerta));
}

/**
 * The total of every order is added, but only an order that carries a sale raises the count and
 * can move the last purchase. The orders may come in any sequence.
 */
function sumarCompra(compras: Compras, pedido: PedidoKardex, ahora: number): Compras {
  const total = aNumero(pedido.total);
  const instante = aMilisegundos(pedido.fecha);
  const esCompra = traeVenta(pedido);
  const esUltima = esCompra && instante > compras.instanteUltima;
  const reciente = instante >= ahora - CUATRO_SEMANAS_MS;
  return {
    total: compras.total + total,
    pedidos: compras.pedidos + Number(esCompra),
    ultima: esUltima ? pedido.fecha : compras.ultima,
    instanteUltima: esUltima ? instante : compras.instanteUltima,
    ultimas4Semanas: compras.ultimas4Semanas + (reciente ? total : 0),
  };
}

/**
 * The average divides the sum of all totals by the orders with a sale: 100000 over 3 gives 33333,
 * and no such orders give 0 instead of a division by zero.
 */
function fila(cliente: ClienteConId, compras: Compras, ahora: number): FilaClientes360 {
  const dias = diasDesde(compras.ultima, ahora);
  return {
    Codigo: cliente.codigo ?? "",
    Cliente: cliente.nombre ?? "",
    Negocio: cliente.nombre_negocio || "",
    Zona: cliente.ruta || cliente.zona || cliente.ciudad || "",
    Canal: cliente.canal || "",
    "Total Compras": compras.total,
    "Num Pedidos": compras.pedidos,
    "Ticket Prom": compras.pedidos === 0 ? 0 : Math.round(compras.total / compras.pedidos),
    "Ult. Compra": compras.ultima || "Nunca",
    "Dias Sin Compra": dias === SIN_ULTIMA_COMPRA ? "N/A" : dias,
    "Compras 4Sem": compras.ultimas4Semanas,
    ALERTA: nivelDeAlerta(compras.pedidos, dias),
  };
}

/**
 * Having no purchases is tested first, because the days mean nothing then. Each limit belongs to
 * the milder level: 30 days is ACTIVO, 31 to 60 EN RIESGO, 61 INACTIVO.
 */
function nivelDeAlerta(pedidos: number, dias: number): FilaClientes360["ALERTA"] {
  if (pedidos === 0) return "SIN COMPRAS";
  if (dias > 60) return "INACTIVO";
  return dias > 30 ? "EN RIESGO" : "ACTIVO";
}
