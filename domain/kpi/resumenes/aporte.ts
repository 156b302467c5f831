import { aNumero } from "../../numero";
import { vendedorDePedido } from "../../pedidos/pedido";
import type { Producto } from "../../productos/producto";
import { aTexto, plegar, primerPresente, primerTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { costoDeProducto } from "../calculo/cliente";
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
  visitDateKey,
  visitTouchKey,
} from "../lectura/contactos";
import { etapaDeEntrega, isDeliveredOrder, isDispatchedOrder, isPerfectDelivery } from "../lectura/entregas";
import {
  esPedidoDevuelto,
  estadoGuardado,
  isBilledOrDeliveredStatus,
  isCancelledStatus,
  isSaleContactStatus,
  isValidOrderStatus,
} from "../lectura/estados";
import { lineAmount } from "../lectura/lineas";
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
  const vendido = !isCancelledStatus(estado);
  const vendedor = vendedorDe(pedido, directorio);
  const conVenta = isSaleContactStatus(pedido.estado);
  const lugar = JSON.stringify([pedido.clienteId, pedido.zona, pedido.ruta].map(aTexto));
  return {
    dia,
    cliente: codigoDeCliente(pedido, clientes),
    vendedor: vendedor.id,
    vendedorNombre: vendedor.nombre,
    segmento: segmentoDe(cliente),
    ruta: isValidOrderStatus(estado) ? clientRouteName(pedido, clientes) : "",
    lugar,
    zona: zonaDeLugar(lugar, directorio),
    contacto: conVenta ? sinDia(saleTouchKey(pedido, directorio)) : "",
    conVenta,
    ...medidasDe(pedido, estado, importe, vendido),
    ...lineasDe(pedido, estado, vendido, directorio),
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
  const intentado = isDispatchedOrder(pedido);
  const entregado = isDeliveredOrder(pedido);
  const cuenta = (condicion: boolean) => (condicion ? 1 : 0);
  return {
    salesTotal: vendido ? importe : 0,
    orderCount: 1,
    activeClientOrderCount: cuenta(vendido),
    approvedSalesTotal: estado.toUpperCase() === "ENTREGADO" ? importe : 0,
    approvedOrderCount: cuenta(ESTADOS_APROBADOS.has(estado.toUpperCase())),
    invoicedCount: cuenta(facturado),
    invoicedSalesTotal: facturado ? parseMoneyText(pedido.total) : 0,
    cancelledCount: cuenta(!vendido),
    returnCount: cuenta(devuelto),
    returnValue: devuelto ? Math.abs(parseMoneyText(pedido.total)) : 0,
    deliveredCount: cuenta(intentado && entregado),
    dispatchedCount: cuenta(!entregado && etapaDeEntrega(pedido) === "EN_CAMINO"),
    pendingCount: cuenta(!intentado),
    deliveryAttemptCount: cuenta(intentado),
    perfectDeliveryCount: cuenta(intentado && isPerfectDelivery(pedido)),
  };
}

/** Several lines of one product are one sale of it. */
function lineasDe(
  { items }: PedidoKpi,
  estado: string,
  vendido: boolean,
  { productos }: DirectorioDeAportes,
) {
  const porSku = new Map<string, { nombre: string; units: number; amount: number }>();
  const costosDeCatalogo = new Set<string>();
  let costTotal = 0;
  for (const linea of items ?? []) {
    const { sku, units, amount } = lineAmount(linea, estado);
    if (isBilledOrDeliveredStatus(estado)) {
      const propio = costoAlVender(linea);
      if (propio === undefined) costosDeCatalogo.add(sku);
      costTotal += units * (propio ?? costoDeProducto(productos.get(sku)));
    }
    if (!vendido) continue;
    const suyo = porSku.get(sku);
    if (suyo) {
      suyo.units += units;
      suyo.amount += amount;
    } else {
      const nombre = primerTexto(linea, ["descripcion", "nombre"]);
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

/** What a unit cost when it was sold. */
function costoAlVender(linea: object): number | undefined {
  return ["costoContableSnapshot", "costo"]
    .map((campo) => aNumero(primerPresente(linea, [campo])))
    .find((costo) => costo > 0);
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
  const id = vendedorDePedido(pedido);
  const nombre = primerTexto(pedido, ["vendedorNombre", "vendedor"]);
  const conocido = personas.get(plegar(id)) ?? personas.get(plegar(nombre));
  if (conocido !== undefined) return { id: idsDePersonas.get(conocido) ?? conocido, nombre: "" };
  if (id !== "") return { id, nombre: nombre || id };
  return nombre === ""
    ? { id: "unknown", nombre: "Sin Asignar" }
    : { id: `name:${nombre.toLowerCase()}`, nombre };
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
  const escritos = [
    vendedorDePedido(registro),
    ...["vendedorNombre", "vendedor", "usuarioId", "usuario"].map((campo) => primerTexto(registro, [campo])),
  ];
  return [...new Set(escritos.map(plegar))].filter((nombre) => nombre !== "");
}
