/*
 * Computes the figures of a client's dashboard, such as purchases, returns, monthly history,
 * profile, channel and margin, and counts voided orders. The rules take one context with orders,
 * client records and period, and give a number or a text. Most narrow the orders to the window
 * first, then drop or pick the returned ones. The margin runs in steps, so that its caller can
 * pause it between batches of orders. Nothing is kept from one call to the next.
 */
import { classifyClientSegment } from "../../clientes/segmento";
import { aNumero } from "../../numero";
import { esRegistro } from "../../registro";
import { aTexto, primerPresente, primerTexto } from "../../texto";
import { aMilisegundos, type Dia, momentoEnBogota } from "../../tiempo";
import { GLOBAL_START, summaryMonthLabel, toDateKey } from "../calendario/periodos";
import type { KpiMetricContext, PedidoKpi } from "../contexto";
import type { ClienteKpi } from "../lectura/clientes";
import {
  esPedidoDevuelto,
  estadoGuardado,
  isBilledOrDeliveredStatus,
  isCancelledStatus,
} from "../lectura/estados";
import { costoDeProducto, lineCost, productosPorSkuPlegado } from "../lectura/lineas";
import { leerPedido } from "../lectura/pedidoLeido";
import { parseMoneyText } from "../numeros";
import { grupoMayor, sumarPor } from "../sumas";
import { textoDePunto, unirLineas } from "../textoDeResultado";
import { type EnPasos, NADIE, type Reglas } from "./tipos";

/** What a client's own dashboard tells of him, and the voided orders of anybody. */
export const reglasCliente = {
  // Returned orders are dropped first, then only those billed or delivered are summed.
  cli_compras_totales: (contexto) =>
    sumarTotales(
      pedidosVigentes(contexto).filter((pedido) => isBilledOrDeliveredStatus(estadoGuardado(pedido))),
    ),
  ven_conteo_anulaciones: contarAnulados,
  cli_devoluciones: (contexto) => valorDevuelto(pedidosEnVentana(contexto)),
  cli_devoluciones_totales: (contexto) => valorDevuelto(pedidosEnVentana(contexto)),
  total_devoluciones: (contexto) => valorDevuelto(pedidosEnVentana(contexto)),
  // Counts the returned orders, whereas the three rules above give their value.
  cli_total_devoluciones: (contexto) => pedidosEnVentana(contexto).filter(esPedidoDevuelto).length,
  cli_historico_compras: comprasPorMes,
  ven_historico_mensual: comprasPorMes,
  cli_datos_ubicacion: (contexto) => JSON.stringify(perfilDeCliente(contexto)),
  cli_segmento: ({ clientSegment }) => clientSegment || "Sin Segmento",
  cli_canal: canalDeCliente,
  cli_rentabilidad_historica: margenHistorico,
} satisfies Reglas;

/** Whether a figure is asked for one client. */
export function esDeUnCliente(contexto: KpiMetricContext): boolean {
  // Any one of the four is enough, also an id without a client record.
  const { forcedContextId, clientData, cliente, currentClient } = contexto;
  return Boolean(forcedContextId || clientData || cliente || currentClient);
}

function diaDe({ fecha, createdAt }: PedidoKpi): Dia {
  // Uses `||`, so an empty `fecha` falls back to `createdAt` as a missing one does.
  return toDateKey(fecha || createdAt);
}

/** The window is open at an end that is no day. */
function pedidosEnVentana({ peds = NADIE, startDate, endDate }: KpiMetricContext): PedidoKpi[] {
  const desde = toDateKey(startDate);
  const hasta = toDateKey(endDate);
  return peds.filter((pedido) => {
    const dia = diaDe(pedido);
    // Any day is at or after an empty start, so an open start needs no case of its own, but an
    // open end does. Orders without a day are left out even when both ends are open.
    return dia !== "" && dia >= desde && (hasta === "" || dia <= hasta);
  });
}

function pedidosVigentes(contexto: KpiMetricContext): PedidoKpi[] {
  return pedidosEnVentana(contexto).filter((pedido) => !esPedidoDevuelto(pedido));
}

function sumarTotales(pedidos: readonly PedidoKpi[]): number {
  return pedidos.reduce((suma, { total }) => suma + parseMoneyText(total), 0);
}

/** What clients didn't keep of what they had ordered, or had brought back. */
export function valorDevuelto(pedidos: readonly PedidoKpi[]): number {
  const devueltos = pedidos.filter(esPedidoDevuelto);
  // Each total counts by its size, so returns stored as -50 and 50 add up to 100 instead of
  // cancelling out.
  return devueltos.reduce((suma, { total }) => suma + Math.abs(parseMoneyText(total)), 0);
}

function contarAnulados({ peds = NADIE, startDate = "", endDate = "" }: KpiMetricContext): number {
  return peds.filter((pedido) => {
    // Goes by `fecha` alone: a voided order that has only `createdAt` isn't counted.
    const dia = toDateKey(pedido.fecha);
    const dentro = (startDate === GLOBAL_START || dia >= startDate) && (endDate === "" || dia <= endDate);
    return dia !== "" && dentro && isCancelledStatus(estadoGuardado(pedido));
  }).length;
}

function comprasPorMes(contexto: KpiMetricContext): string {
  const meses = new Map<string, { total: number; facturas: object[] }>();
  for (const pedido of pedidosVigentes(contexto)) {
    // The first seven characters of a day are its year and month, as in `2024-03`.
    const clave = diaDe(pedido).slice(0, 7);
    const mes = meses.get(clave) ?? { total: 0, facturas: [] };
    const total = parseMoneyText(pedido.total);
    mes.total += total;
    // Lists each order of the month that wasn't returned, billed or not. One dated only by
    // `createdAt` falls in its month but shows `N/A` as its day.
    mes.facturas.push({
      id: primerTexto(pedido, ["numero_pedido", "id"]) || "N/A",
      fecha: aTexto(pedido.fecha).split("T")[0] || "N/A",
      total,
      estado: pedido.estado || "OK",
    });
    meses.set(clave, mes);
  }
  // Keys begin with the year, so sorting them as text puts the months in calendar order.
  const lineas = [...meses]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([clave, { total, facturas }]) => textoDePunto(summaryMonthLabel(clave), total, facturas));
  return unirLineas(lineas, "Sin Movimiento::0::[]");
}

function canalDeCliente(contexto: KpiMetricContext): string {
  const { cliente, clientData, currentClient, clientes = NADIE, clientChannel, hoy } = contexto;
  // A client given by the context comes first; only without one does the biggest buyer of the
  // window stand in.
  const propio =
    cliente ?? clientData ?? currentClient ?? mayorComprador(pedidosVigentes(contexto), clientes);
  // The fixed hour of noon keeps the result from hanging on the time of day. `clientChannel`
  // serves only when no client was found.
  return propio ? classifyClientSegment(propio, momentoEnBogota(hoy, "12:00")) : clientChannel || "Sin Canal";
}

function mayorComprador(
  pedidos: readonly PedidoKpi[],
  clientes: readonly ClienteKpi[],
): ClienteKpi | undefined {
  const compras = sumarPor(
    pedidos,
    ({ clienteId }) => aTexto(clienteId).trim(),
    ({ total }) => parseMoneyText(total),
  );
  // Undefined when no group comes out on top; a code that matches no client record also ends in
  // undefined.
  const codigo = grupoMayor(compras);
  return codigo === undefined ? undefined : clientes.find((cliente) => cliente.codigo === codigo);
}

const PEDIDOS_POR_PASO = 2000;

/** Percent of what was billed that is left after what the goods had cost when they were sold. */
function* margenHistorico(contexto: KpiMetricContext): EnPasos {
  // Indexed once before the loop, since the cost is looked up line by line.
  const productos = productosPorSkuPlegado(contexto.catalogo ?? NADIE);
  const costoDe = (sku: string) => costoDeProducto(productos.get(sku));
  let ventas = 0;
  let costos = 0;
  for (const [posicion, pedido] of pedidosEnVentana(contexto).entries()) {
    // Pauses before orders 0, 2000, 4000 and so on. It stands ahead of the state check, so that
    // long runs of skipped orders pause too.
    if (posicion % PEDIDOS_POR_PASO === 0) yield;
    if (!isBilledOrDeliveredStatus(estadoGuardado(pedido))) continue;
    ventas += parseMoneyText(pedido.total);
    for (const leida of leerPedido(pedido).lineas) costos += lineCost(leida.linea, leida, costoDe);
  }
  // Sales of 1000 with costs of 650 give 35. Costs above sales give a negative percentage, and no
  // sales give 0 instead of a division by zero.
  return ventas > 0 ? ((ventas - costos) / ventas) * 100 : 0;
}

/** Who a client is and where to find him, gathered from all that is known of him. */
export interface ClientLocationProfile {
  nombre: string;
  /**
   * Empty when it would only repeat `nombre`.
   */
  contacto: string;
  codigo: string;
  telefono: string;
  direccion: string;
  barrio: string;
  ciudad: string;
  /**
   * A 0 here or in `lng` means that no position is known.
   */
  lat: number;
  lng: number;
  gps_url: string;
}

function perfilDeCliente(contexto: KpiMetricContext): ClientLocationProfile {
  const { clientData, cliente, currentClient } = contexto;
  // The order is the priority: what `clientData` says wins over the other two.
  const fuentes: object[] = [clientData, cliente, currentClient].filter((fuente) => fuente != null);
  // Appended last, so an order only fills the gaps that the client records leave.
  if (!fuentes.some(tieneLugar)) fuentes.push(...ultimoLugarDePedidos(contexto));
  const texto = (campos: readonly string[]) => primerDato(fuentes, campos);
  const contacto = texto(["nombre", "name", "clienteNombre", "contacto", "nombre_contacto", "nombres"]);
  // The business name goes first; a client without one is called by his contact, and `contacto` is
  // then left empty.
  const nombre =
    texto(["razon_social", "nombre_negocio", "business_name", "nombre_empresa"]) ||
    contacto ||
    "Cliente Desconocido";
  return {
    nombre,
    contacto: contacto === nombre ? "" : contacto,
    codigo: texto(["clienteId", "codigo", "code", "nit", "id"]) || "S/C",
    telefono: texto(["telefono", "phone", "celular", "movil", "contact_phone"]),
    direccion: texto(["direccion", "address", "direccion_entrega"]),
    barrio: texto(["barrio", "hood", "barrio_entrega", "sector", "urbanizacion"]),
    ciudad: texto(["ciudad", "city", "municipio"]),
    lat: primerGrado(fuentes, ["lat", "latitude", "gps_lat"]),
    lng: primerGrado(fuentes, ["lng", "lon", "longitude", "gps_lon"]),
    gps_url: texto(["gps_url", "maps_link", "ubicacion_url"]),
  };
}

function tieneLugar(fuente: object): boolean {
  // An address needs more than 5 characters to count as a place, so `Cl 5` doesn't. A latitude
  // will do instead, but a longitude alone won't.
  const direccion = aTexto(primerPresente(fuente, ["direccion"]));
  return (
    direccion.length > 5 || ["lat", "latitude", "gps_lat"].some((campo) => primerPresente(fuente, [campo]))
  );
}

/** The newest order that knows where its client is; orders of other days only when the window has none. */
function ultimoLugarDePedidos(contexto: KpiMetricContext): object[] {
  const enVentana = pedidosEnVentana(contexto);
  let lugar: object[] = [];
  let ultimo = 0;
  // Other days are searched only when the window holds no orders at all, not when its orders
  // merely lack a place.
  for (const pedido of enVentana.length > 0 ? enVentana : (contexto.peds ?? NADIE)) {
    const instante = aMilisegundos(pedido.fecha || pedido.createdAt);
    // Orders may come in any order; of two at the same instant the first one with a place stays.
    if (instante <= ultimo) continue;
    // The order's own address goes before that of the client records inside it.
    const candidatos: unknown[] = [
      pedido,
      primerPresente(pedido, ["cliente"]),
      primerPresente(pedido, ["infoCliente"]),
    ];
    const candidato = candidatos.find((uno) => esRegistro(uno) && tieneLugar(uno));
    if (!esRegistro(candidato)) continue;
    lugar = [candidato];
    // Moves only when a place was found, so a newer order without one doesn't hide an older one
    // that has it.
    ultimo = instante;
  }
  return lugar;
}

function primerDato(fuentes: readonly object[], campos: readonly string[]): string {
  // Sources are the outer loop, so a late field name in the first source beats the first field
  // name in a later one.
  for (const fuente of fuentes) {
    for (const campo of campos) {
      const texto = aTexto(primerPresente(fuente, [campo])).trim();
      // A single character such as `-` and the text `N/A` count as blank, and the search goes on.
      if (texto.length > 1 && texto !== "N/A") return texto;
    }
  }
  return "";
}

/** A position of 0 is one that nobody has set. */
function primerGrado(fuentes: readonly object[], campos: readonly string[]): number {
  for (const fuente of fuentes) {
    for (const campo of campos) {
      const grados = aNumero(primerPresente(fuente, [campo]));
      // Compares the size without its sign, so western longitudes such as -74.1 pass. Values
      // within 0.0001 of 0 are passed over for the next field or source.
      if (Math.abs(grados) > 0.0001) return grados;
    }
  }
  return 0;
}
