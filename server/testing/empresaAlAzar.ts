/*
 * Makes up the records of a company by chance: clients, sellers, products, zones, orders, visits,
 * expenses and routes, spread over 34 days. Each maker draws from the azar it is given and uses no
 * other source of chance, so the same draws in the same order give the same records, and an added
 * or moved draw changes what comes after it. Ids are small numbers, so records refer to each other
 * and later ones replace earlier ones. semanasAlAzar makes a first stock and a round of changes;
 * cambioAlAzar makes single changes, including deletions and older forms of orders.
 */
import type { azarCon } from "#domain/azar";
import type { WriteFields } from "#domain/documents";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { CLASES_DE_LINEA } from "#domain/pedidos/lineas";
import { ESTADOS_PEDIDO } from "#domain/pedidos/pedido";
import { sumarDias } from "#domain/tiempo";
import { oneOf } from "./randomRecords";

/**
 * Called with n, it is used as a whole number from 0 to n - 1: azar(3) > 0 leaves out one value of
 * three.
 */
type Azar = ReturnType<typeof azarCon>;

/** A record as somebody has just stored it; null: deleted. */
export type Cambio = readonly [coleccion: string, id: string, data: WriteFields | null];

const SKUS = ["A1", "B2", "C3", "D4"];
const RUTAS = ["Ruta 1", "Ruta 2", "", "SIN RUTA"];
const SEGMENTOS = ["Tienda", "Bar", ""];
const PRIMER_DIA = "2026-02-10";
/**
 * The first day counts, so the greatest offset is 33: 10 February plus 33 days is 15 March, the
 * value of HOY. The three have to change together.
 */
const DIAS = 34;
/** The last of these days. */
export const HOY = "2026-03-15";

export function clienteAlAzar(azar: Azar, numero: number): Cambio {
  // Some clients have no position. The others lie at 0.5, 1.5 or 2.5 each way, so none is ever on
  // the border of a zone, whose corners are whole numbers.
  const lugar = azar(3) > 0 ? { lat: azar(3) + 0.5, lng: azar(3) + 0.5 } : {};
  const data = {
    codigo: `C${numero}`,
    nit: `900-${numero}`,
    nombre: `Persona ${numero}`,
    nombre_negocio: `Cliente ${numero}`,
    ...lugar,
    ruta: oneOf(azar, RUTAS),
    segmento: oneOf(azar, SEGMENTOS),
    zona: oneOf(azar, ["Norte", ""]),
    last_audit_score: azar(101),
  };
  return ["clientes", `C${numero}`, data];
}

export function vendedorAlAzar(azar: Azar, numero: number): Cambio {
  // Three names for more sellers than that: two of them may share one, so a name doesn't identify
  // a seller.
  const displayName = `Vendedor ${oneOf(azar, ["Uno", "Dos", "Tres"])}`;
  const data = {
    displayName,
    username: `v${numero}`,
    roleId: "vendedor",
    activo: azar(6) > 0,
    salesQuota: 100_000 * (1 + azar(99)),
    baseSalary: 100_000 * (10 + azar(9)),
    commissionTiers: [{ minPercentage: 50, rate: 0.02 }],
    manualBonus: 1000 * azar(9),
  };
  return ["usuarios", `v${numero}`, data];
}

const nombreDe = (sku: string) => `Producto ${sku}`;

export function productoAlAzar(azar: Azar, numero: number): Cambio {
  // A higher number leaves fewer to choose from: 0 may give any of the four, 3 only D4. The id is
  // the sku, so two numbers can give the same product and the later one replaces the earlier.
  const sku = oneOf(azar, SKUS.slice(numero % 4));
  const data = {
    sku,
    // It may be called otherwise since it was sold.
    nombre: oneOf(azar, [nombreDe(sku), `${sku} nuevo`]),
    categoria: oneOf(azar, ["Granos", "Aseo"]),
    presentacion: oneOf(azar, ["Unidad", "Caja x 3"]),
    costo: 100 * azar(9),
    precios: { General: { precio_base: 1000 * (1 + azar(20)) } },
    stock_disponible: azar(20),
    activo: true,
  };
  return ["productos", sku, data];
}

export function zonaAlAzar(azar: Azar, numero: number): Cambio {
  // A square of side 1, 2 or 3 from the corner 0,0. Zones therefore overlap: a client at 0.5, 0.5
  // is in each of them, one at 2.5, 0.5 only in those of side 3.
  const lado = 1 + azar(3);
  const coordenadas = [
    { lat: 0, lng: 0 },
    { lat: 0, lng: lado },
    { lat: lado, lng: lado },
    { lat: lado, lng: 0 },
  ];
  return ["zonas_distribucion", `Z${numero}`, { nombre: oneOf(azar, ["Norte", "Sur"]), coordenadas }];
}

/**
 * An order as the application stores it: it knows its client by code, and its total is that of its lines. Some only bring
 * goods back or exchange them, and older ones don't say whether they sell any.
 */
export function pedidoAlAzar(azar: Azar, numero: number): Cambio {
  const skus = SKUS.filter(() => azar(2) > 0);
  // Set, it makes every line of the order a return or an exchange, so nothing in it is sold.
  const deTodas = azar(10) === 0 ? oneOf(azar, ["devolucion", "cambio"]) : null;
  // Without any sku drawn, A1 steps in: an order has at least one line.
  const items = (skus.length > 0 ? skus : ["A1"]).map((sku) => {
    const unidades = 1 + azar(5);
    const clase = deTodas ?? (azar(5) > 0 ? "venta" : oneOf(azar, CLASES_DE_LINEA));
    // A return has a negative price: 3 units at -2,000 give a subtotal of -6,000. An exchange
    // keeps its price but counts as 0, so the total of an order can be zero or negative.
    const precio = 1000 * (1 + azar(20)) * (clase === "devolucion" ? -1 : 1);
    return {
      sku,
      nombre: nombreDe(sku),
      clase,
      qty: unidades,
      unidades,
      precio,
      subtotal: clase === "cambio" ? 0 : unidades * precio,
      ...(azar(2) === 0 && { costoContableSnapshot: 100 * (1 + azar(9)) }),
    };
  });
  // Goes up to v3, while semanasAlAzar makes only v0 to v2: some orders have a seller without a
  // user record.
  const vendedor = azar(4);
  const cliente = azar(7);
  // A colleague may have typed it.
  const autor = azar(3) === 0 ? azar(4) : vendedor;
  const data = {
    fecha: sumarDias(PRIMER_DIA, azar(DIAS)),
    estado: oneOf(azar, ESTADOS_PEDIDO),
    items,
    clienteId: `C${cliente}`,
    clienteNombre: `Cliente ${cliente}`,
    vendedorId: `v${vendedor}`,
    vendedorNombre: `Nombre ${vendedor}`,
    creadoPorId: `v${autor}`,
    creadoPor: `Vendedor ${oneOf(azar, ["Uno", "Dos", "Tres"])}`,
    total: items.reduce((suma, { subtotal }) => suma + subtotal, 0),
    ...(azar(3) > 0 && { conVenta: items.some(({ subtotal }) => subtotal > 0) }),
    ...(azar(4) === 0 && entregaAlAzar(azar)),
  };
  return ["pedidos", `N${numero}`, data];
}

/** What a delivery person reported at the door. */
function entregaAlAzar(azar: Azar): WriteFields {
  // Drawn apart from the estado of the order, so the two may contradict each other. When both
  // fields are there, they agree.
  const estado = oneOf(azar, ["ENTREGADO_TOTAL", "ENTREGADO_PARCIAL", "NO_ENTREGADO", "RECHAZADO"]);
  return {
    entregaInfo: { status: estado },
    ...(azar(2) === 0 && { registroEntrega: { estadoFinal: estado } }),
  };
}

/** A bonus in money, of the kinds that the published sums count. */
export function incentivoAlAzar(azar: Azar, numero: number): IncentiveRule {
  // The end is counted from the start, so it never comes before it, but it may lie up to 47 days
  // after HOY.
  const desde = azar(DIAS);
  return {
    id: `I${numero}`,
    title: `Bono ${numero}`,
    category: oneOf(azar, ["RETO", "BONO", "CONCURSO"]),
    metricType: oneOf(azar, ["SALES_VOLUME", "ORDER_COUNT", "DELIVERIES_COMPLETED"]),
    targetValue: oneOf(azar, [5, 10, 100_000, 400_000]),
    winningThreshold: oneOf(azar, [0, 50, 80]),
    assignedUserId: oneOf(azar, ["ALL", "v0", "v1", "v2"]),
    startDate: sumarDias(PRIMER_DIA, desde),
    endDate: sumarDias(PRIMER_DIA, desde + azar(30)),
    rewardType: "MONEY",
    bonusAmount: 1000 * (1 + azar(99)),
  };
}

/** A route that was closed: what it kept is of several sellers and may be of another month. */
export function rutaCerradaAlAzar(azar: Azar) {
  // At most 8 of the 10 orders, so at least two are undelivered. The ids fall within the 300
  // orders of semanasAlAzar, and one id may be drawn twice.
  const entregados = azar(9);
  return {
    fecha: sumarDias(PRIMER_DIA, azar(DIAS)),
    estado: "FINALIZADO",
    pedidosIds: Array.from({ length: 10 }, () => `N${azar(300)}`),
    totalPedidosRuta: 10,
    entregadosTotal: entregados,
    noEntregados: 10 - entregados,
    perfectasTotal: entregados,
    piezasTotalesEntregadas: 4 * entregados,
  };
}

export function visitaAlAzar(azar: Azar, numero: number): Cambio {
  const fecha = sumarDias(PRIMER_DIA, azar(DIAS));
  const tipo = oneOf(azar, ["NO VENTA", "Visita", "Mercaderista"]);
  const motivo = oneOf(azar, ["", "Cerrado"]);
  const estado = oneOf(azar, ["FINALIZADA", "PROGRAMADA"]);
  // Only a finished visit has a comment and a picture, which may be empty. 20:00 UTC is 15:00 in
  // Bogotá, so createdAt falls on the day of fecha in both.
  const data = {
    fecha,
    tipo,
    motivo,
    estado,
    clienteCodigo: `C${azar(7)}`,
    usuario: `v${azar(4)}`,
    createdAt: `${fecha}T20:00:00.000Z`,
    ...(estado === "FINALIZADA" && { comentario: `Visita ${numero}`, imageUrl: oneOf(azar, ["", "foto"]) }),
  };
  return ["clientes_visitas", `V${numero}`, data];
}

/** What was written about a client. */
function comentarioAlAzar(azar: Azar, numero: number): Cambio {
  const fecha = sumarDias(PRIMER_DIA, azar(DIAS));
  const data = {
    fecha: `${fecha}T15:00:00.000Z`,
    comentario: `Comentario ${numero}`,
    clienteCodigo: `C${azar(7)}`,
    usuario: `v${azar(4)}`,
  };
  return ["clientes_comentarios", `K${numero}`, data];
}

function gastoAlAzar(azar: Azar, numero: number): Cambio {
  const data = {
    fecha: sumarDias(PRIMER_DIA, azar(DIAS)),
    monto: 1000 * (1 + azar(99)),
    cuentaContable: oneOf(azar, ["Fletes", "Arriendo"]),
    wallet: oneOf(azar, ["CAJA", "BANCO"]),
    beneficiario: oneOf(azar, ["Proveedor Uno", "Proveedor Dos"]),
    creadoPorNombre: `Persona ${azar(3)}`,
  };
  return ["gastos_generales", `G${numero}`, data];
}

/** How a point of sale looked. */
function auditoriaAlAzar(azar: Azar, numero: number): Cambio {
  const data = {
    tipo: "PDV",
    fecha: sumarDias(PRIMER_DIA, azar(DIAS)),
    puntajeTotal: azar(101),
    checklist: [{ id: "p1", pregunta: "¿Limpio?", peso: 50, tipo: "RATING", valor: 1 + azar(5) }],
    clienteId: `C${azar(7)}`,
  };
  return ["registros_auditorias", `A${numero}`, data];
}

/** A route that is being driven, with its clients. */
function rutaAlAzar(azar: Azar, numero: number): Cambio {
  // Both draws may give the same client, who then stands twice on the route.
  const clientes_ordenados = [`C${azar(7)}`, `C${azar(7)}`].map((codigo) => ({ id: codigo, codigo }));
  const data = { nombre_ruta: `De hoy ${numero}`, fecha: HOY, estado: "ACTIVA", clientes_ordenados };
  return ["rutas_optimizadas", `R${numero}`, data];
}

/** Some weeks of work, and what changes of them afterwards: states, sellers, routes and zones. */
export function semanasAlAzar(azar: Azar): Cambio[][] {
  // Numbers run from 0, so makers that build the id from the number give distinct ids within one
  // call.
  const muchos = (crear: typeof pedidoAlAzar, cuantos: number) =>
    Array.from({ length: cuantos }, (_, numero) => crear(azar, numero));
  // Two batches to be stored in this order. The second uses ids of the first again: N0 to N39 are
  // drawn anew as whole records, and that is how their state, seller or client changes.
  return [
    [
      ...muchos(clienteAlAzar, 7),
      ...muchos(vendedorAlAzar, 3),
      ...muchos(productoAlAzar, 4),
      ...muchos(zonaAlAzar, 2),
      ...muchos(pedidoAlAzar, 300),
      ...muchos(visitaAlAzar, 60),
      ...muchos(comentarioAlAzar, 20),
      ...muchos(gastoAlAzar, 20),
      ...muchos(auditoriaAlAzar, 20),
      ...muchos(rutaAlAzar, 2),
    ],
    [
      ...muchos(pedidoAlAzar, 40),
      ...muchos(clienteAlAzar, 3),
      ...muchos(vendedorAlAzar, 2),
      ...muchos(zonaAlAzar, 1),
    ],
  ];
}

/**
 * Orders stand here three times to be drawn as often as the other three kinds together.
 */
const TODOS = [pedidoAlAzar, pedidoAlAzar, pedidoAlAzar, visitaAlAzar, clienteAlAzar, vendedorAlAzar];

/** Something that changes in a company, also what nobody does every day. */
export function cambioAlAzar(azar: Azar): Cambio {
  const crear = azar(8) > 0 ? oneOf(azar, TODOS) : oneOf(azar, [productoAlAzar, zonaAlAzar]);
  // Low numbers, so that a change often hits a record that is there already. Some are new, such as
  // Z5 or v4.
  const [coleccion, id, data] = crear(azar, azar(crear === pedidoAlAzar ? 40 : 6));
  // A deletion may also name an id that was never stored.
  if (azar(10) === 0) return [coleccion, id, null];
  if (coleccion !== "pedidos" || azar(4) > 0) return [coleccion, id, data];
  // Older orders know their client and their seller in other ways.
  const { clienteId, vendedorId, ...resto } = data ?? {};
  // The nit without its hyphen, the nit in place of the code, or the code one level deeper. For C3
  // these are 9003, 900-3 and { id: "C3" }.
  const cliente = oneOf(azar, [
    { clienteNit: `900${azar(7)}` },
    { clienteId: `900-${azar(7)}` },
    { cliente: { id: clienteId } },
  ]);
  // With {} only the author and the names are left to tell the seller. The last form writes a
  // displayName in small letters, and some of these orders lose their date as well.
  const vendedor = oneOf(azar, [{}, { creadoPor: vendedorId }, { vendedorNombre: "vendedor uno" }]);
  return [coleccion, id, { ...resto, ...cliente, ...vendedor, ...(azar(9) === 0 && { fecha: "" }) }];
}
