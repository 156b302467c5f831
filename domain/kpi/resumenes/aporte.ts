import { aNumero } from "../../numero";
import { nombresDeVendedor } from "../../pedidos/pedido";
import type { Producto } from "../../productos/producto";
import { aTexto, plegar, primerPresente, primerTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { segmentoDe } from "../calculo/operaciones";
import { clientesPorCodigo } from "../calculo/ventas";
import { toDateKey } from "../calendario/periodos";
import type { PedidoKpi, VisitaKpi } from "../contexto";
import {
  type ClientAliasMap,
  type ClienteKpi,
  clientRouteName,
  findClientForRecord,
} from "../lectura/clientes";
import {
  type Directorio,
  personaDeVisita,
  saleTouchKey,
  vendedorConocido,
  visitDateKey,
  visitTouchKey,
} from "../lectura/contactos";
import {
  etapaDeEntrega,
  isDeliveredOrder,
  isDispatchedOrder,
  isPerfectDelivery,
  isVisitedOrder,
} from "../lectura/entregas";
import {
  esCompra,
  esContactoConVenta,
  esPedidoDevuelto,
  estadoGuardado,
  esVendido,
  isBilledOrDeliveredStatus,
  isSaleContactStatus,
  isValidOrderStatus,
} from "../lectura/estados";
import { costoDeProducto, lineCost } from "../lectura/lineas";
import { leerPedido } from "../lectura/pedidoLeido";
import { vendedorEscrito } from "../lectura/personas";
import { isNoSaleVisit } from "../lectura/textosDeRegistro";
import { buildClientZoneMap, type ZonaDistribucion, zoneOfSale } from "../lectura/zonas";
import { parseMoneyText } from "../numeros";
import { ESTADOS_APROBADOS } from "../pago";
import type { Medida } from "./registros";

/**
 * What one order or one visit adds to the published figures. It depends on the record and on the lists of the company
 * alone: when either changes, the new contribution takes the place of the old one, and all sums are right again.
 */
export interface Aporte extends Partial<Record<Medida, number>> {
  dia: Dia;
  /** Code of the client, as written where nobody knows him; empty without one. */
  cliente: string;
  vendedor: string;
  /** How the order itself names a seller whom nobody knows. */
  vendedorNombre: string;
  segmento: string;
  /** Empty: the order counts for no route, or for no zone. */
  ruta: string;
  zona: string;
  /** What decides about the zone: see `zonaDeLugar`. */
  lugar: string;
  /** The contact without its day, and whether it led to a sale. */
  contacto: string;
  conVenta: boolean;
  /** By product: SKU, its name as the order has it, units and pesos. */
  skus: string[];
  nombres: string[];
  unidades: number[];
  importes: number[];
  /** The products whose cost the order doesn't know. */
  costosDeCatalogo: string[];
}

/** The lists of the company that contributions rest on. */
export interface DirectorioDeAportes extends Directorio {
  listaDeClientes: readonly ClienteKpi[];
  zonas: readonly ZonaDistribucion[];
  /** The ids of people as they are stored, by the form that contacts have. */
  idsDePersonas: ReadonlyMap<string, string>;
  /** By SKU in upper case. */
  productos: ReadonlyMap<string, Producto>;
}

/** Null for an order without a day, which belongs to no period. */
export function aporteDePedido(pedido: PedidoKpi, directorio: DirectorioDeAportes): Aporte | null {
  const dia = toDateKey(primerPresente(pedido, ["fecha"]) || primerPresente(pedido, ["createdAt"]));
  if (dia === "") return null;
  const { clientes } = directorio;
  const estado = estadoGuardado(pedido);
  const cliente = findClientForRecord(pedido, clientes);
  const importe = aNumero(pedido.total);
  const vendido = esVendido(pedido);
  const vendedor = vendedorDe(pedido, directorio);
  const lugar = JSON.stringify([pedido.clienteId, pedido.zona, pedido.ruta].map(aTexto));
  return {
    dia,
    cliente: codigoDeCliente(pedido, clientes),
    vendedor: vendedor.id,
    vendedorNombre: vendedor.nombre,
    segmento: segmentoDe(cliente),
    ruta: vendido ? clientRouteName(pedido, clientes) : "",
    lugar,
    zona: zonaDeLugar(lugar, directorio),
    contacto: isSaleContactStatus(pedido.estado) ? sinDia(saleTouchKey(pedido, directorio)) : "",
    conVenta: esContactoConVenta(pedido),
    ...medidasDe(pedido, estado, importe, vendido),
    ...ventasPorProducto(pedido, estado, vendido, directorio),
  };
}

/** The zone of all orders that name this client, zone and route. */
export function zonaDeLugar(lugar: string, { listaDeClientes, zonas }: DirectorioDeAportes): string {
  const [clienteId = "", zona, ruta]: string[] = JSON.parse(lugar);
  return zoneOfSale(
    { clienteId, zona, ruta },
    clientesPorCodigo(listaDeClientes).get(clienteId),
    buildClientZoneMap(listaDeClientes, zonas),
    zonas,
  );
}

function medidasDe(
  pedido: PedidoKpi,
  estado: string,
  importe: number,
  vendido: boolean,
): Partial<Record<Medida, number>> {
  const facturado = isBilledOrDeliveredStatus(estado);
  const devuelto = esPedidoDevuelto(pedido);
  const entregado = isDeliveredOrder(pedido);
  const cuenta = (condicion: boolean) => (condicion ? 1 : 0);
  return {
    salesTotal: vendido ? importe : 0,
    goalSalesTotal: isValidOrderStatus(estado) ? importe : 0,
    orderCount: 1,
    activeClientOrderCount: cuenta(esCompra(pedido)),
    approvedSalesTotal: estado.toUpperCase() === "ENTREGADO" ? importe : 0,
    approvedOrderCount: cuenta(ESTADOS_APROBADOS.has(estado.toUpperCase()) && esCompra(pedido)),
    invoicedCount: cuenta(facturado),
    invoicedSalesTotal: facturado ? parseMoneyText(pedido.total) : 0,
    cancelledCount: cuenta(!vendido),
    returnCount: cuenta(devuelto),
    returnValue: devuelto ? Math.abs(parseMoneyText(pedido.total)) : 0,
    deliveredCount: cuenta(entregado),
    dispatchedCount: cuenta(!entregado && etapaDeEntrega(pedido) === "EN_CAMINO"),
    pendingCount: cuenta(!isDispatchedOrder(pedido)),
    deliveryAttemptCount: cuenta(isVisitedOrder(pedido)),
    perfectDeliveryCount: cuenta(isPerfectDelivery(pedido)),
  };
}

/** Several lines of one product are one sale of it. */
function ventasPorProducto(
  pedido: PedidoKpi,
  estado: string,
  vendido: boolean,
  { productos }: DirectorioDeAportes,
) {
  const porSku = new Map<string, { nombre: string; units: number; amount: number }>();
  const costosDeCatalogo = new Set<string>();
  let costTotal = 0;
  const costoDe = (sku: string) => {
    costosDeCatalogo.add(sku);
    return costoDeProducto(productos.get(sku));
  };
  const facturado = isBilledOrDeliveredStatus(estado);
  for (const { linea, nombre, ...leida } of leerPedido(pedido).lineas) {
    const { sku, units, amount } = leida;
    if (facturado) costTotal += lineCost(linea, leida, costoDe);
    if (!vendido) continue;
    const suyo = porSku.get(sku);
    if (suyo) {
      suyo.units += units;
      suyo.amount += amount;
    } else {
      porSku.set(sku, { nombre, units, amount });
    }
  }
  const lineas = [...porSku.values()];
  return {
    costTotal,
    costosDeCatalogo: [...costosDeCatalogo],
    skus: [...porSku.keys()],
    nombres: lineas.map(({ nombre }) => nombre),
    unidades: lineas.map(({ units }) => units),
    importes: lineas.map(({ amount }) => amount),
  };
}

/** Null for a visit that tells of no contact: somebody sold, or it has no day. */
export function aporteDeVisita(visita: VisitaKpi, directorio: DirectorioDeAportes): Aporte | null {
  const dia = visitDateKey(visita);
  if (dia === "" || !isNoSaleVisit(visita)) return null;
  const persona = personaDeVisita(visita);
  const id = directorio.personas.get(plegar(persona));
  return {
    dia,
    cliente: codigoDeCliente(visita, directorio.clientes),
    vendedor: (id && directorio.idsDePersonas.get(id)) || persona,
    contacto: sinDia(visitTouchKey(visita, directorio)),
    conVenta: false,
    vendedorNombre: "",
    segmento: "",
    ruta: "",
    zona: "",
    lugar: "",
    skus: [],
    nombres: [],
    unidades: [],
    importes: [],
    costosDeCatalogo: [],
  };
}

function codigoDeCliente(registro: object, clientes: ClientAliasMap): string {
  const conocido = findClientForRecord(registro, clientes);
  return (
    aTexto(conocido?.codigo).trim() ||
    aTexto(conocido?.id).trim() ||
    primerTexto(registro, ["clienteId", "clienteCodigo", "clienteNit"])
  );
}

function vendedorDe(pedido: PedidoKpi, { personas, idsDePersonas }: DirectorioDeAportes) {
  const conocido = vendedorConocido(pedido, personas);
  if (conocido !== undefined) return { id: idsDePersonas.get(conocido) ?? conocido, nombre: "" };
  const { id, name: nombre } = vendedorEscrito(pedido);
  return { id, nombre };
}

const SIN_NADIE = "evt";

/** All contacts of a person with a client are stored under one text, with the days on which they met. */
function sinDia(contacto: string): string {
  const [persona = "", cliente = "", dia = ""] = contacto.split("||");
  return persona === SIN_NADIE ? `${SIN_NADIE}||${dia}` : `${persona}||${cliente}`;
}

export function contactoDelDia(contacto: string, dia: Dia): string {
  const [persona = "", resto = ""] = contacto.split("||");
  return persona === SIN_NADIE ? `${SIN_NADIE}||${dia}||${resto}` : `${contacto}||${dia}`;
}

/** Under these names a record may know its client or its seller: a change of theirs reaches it by them. */
export function nombresDePersonaEn(registro: object): string[] {
  const escritos = [...nombresDeVendedor(registro), personaDeVisita(registro)];
  return [...new Set(escritos.map(plegar))].filter((nombre) => nombre !== "");
}
