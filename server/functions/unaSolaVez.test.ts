/*
 * Sends each changing request three times, twice at once and once more afterwards, and expects
 * exactly one transaction in the journal. Two tables say how to build each request: `HISTORIA` for
 * the functions of the office and the road, `EN_LA_CAJA` for the actions of the till. They run in
 * the order they are written, on one store, and each answer is merged into `dicho`, from which
 * later entries take their ids. An entry therefore depends on those before it, and a failure can
 * bring down the ones that follow.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import type { ServerFunctions } from "#domain/funciones";
import type { EscrituraPuntoVenta } from "#domain/punto-venta/funciones";
import { ofertaPosNueva } from "#domain/punto-venta/ofertaEditada";
import { aMilisegundos, diaEnBogota, sumarDias } from "#domain/tiempo";
import { sql } from "../documents/figures";
import { unAbono, unAnticipo } from "../testing/cartera";
import { conTodo } from "../testing/conTodo";
import { unaLinea, unPedido } from "../testing/distribuidora";
import { forThisFile } from "../testing/forThisFile";
import { unaEntrega } from "../testing/jornadaDePrueba";
import { enEfectivo, openMostrador, unaCaja, unaVenta } from "../testing/mostrador";
import type { Person } from "../testing/testCompany";

/**
 * All that changes something, in an order in which a company may do it. Each request comes twice at once, and again from a
 * device that has heard no answer: it counts once.
 */

type Lectura = Extract<
  keyof ServerFunctions,
  `consultar${string}` | `listar${string}` | "operarInventarioBodegas"
>;
/**
 * Whatever isn't named as a reading counts as a change. `HISTORIA` needs an entry for each, so a
 * new function doesn't compile here until it has one.
 */
type Cambio = Exclude<keyof ServerFunctions, Lectura | "operarPuntoVenta">;
type Solicitud = { [campo: string]: unknown };
/**
 * Called only when its test runs, so it sees the answers given until then and may prepare records
 * first.
 */
type Hacer = () => Solicitud | Promise<Solicitud>;

const empresa = await conTodo(await forThisFile(openMostrador));

/** What was answered so far, all fields of all answers together: the last one counts. */
const dicho: { [campo: string]: unknown } = {};
const hoy = diaEnBogota(Date.now());

/**
 * Ten ARROZ at 2,000 make an order of 20,000. What this helper creates doesn't enter `dicho`, so
 * the order under test stays the current one.
 */
async function facturar(campos: Solicitud = {}, unidades = 10): Promise<string> {
  const solicitud = unPedido([unaLinea("ARROZ", unidades)], campos);
  return String((await empresa.call(empresa.admin, "crearPedidoSeguro", solicitud)).pedidoId);
}

/**
 * Delivered without payment, the order leaves a debt for the collections below to be applied to.
 */
async function venderACredito(): Promise<string> {
  const pedidoId = await facturar({ clienteId: "CREDITO", creditoUsar: true });
  await empresa.mover(pedidoId, "ENTREGADO");
  return pedidoId;
}

/**
 * Read just before the request is built. Its repeats carry the same version, which is outdated
 * once the first has been written.
 */
const versionDe = async (pedidoId: string) => ({
  expectedUpdatedAtMs: aMilisegundos((await empresa.read("pedidos", pedidoId)).updatedAt),
});

const despachar = async (pedidoId: string) => {
  const ruta = {
    requestId: randomUUID(),
    entregadorId: "ener",
    fecha: hoy,
    tipoDespacho: "VIAJERO",
    kmRuta: 40,
  };
  const solicitud = { ...ruta, pedidosIds: [pedidoId] };
  return String((await empresa.call(empresa.admin, "crearManifiestoSeguro", solicitud)).manifiestoId);
};

/**
 * The order of the keys is the order of the tests: a client before its credit, an order before its
 * delivery, a programme before its members.
 */
const HISTORIA: { readonly [Nombre in Cambio]: Hacer } = {
  guardarClienteSeguro: () => ({
    clienteId: "N1",
    cliente: { nombre: "Nueva" },
    opciones: { createOnly: true },
  }),
  configurarCreditoCliente: () => ({ clienteId: "N1", habilitado: true, cupo: 1_000, dias: 8, version: 0 }),
  crearPedidoSeguro: () => unPedido([unaLinea("ARROZ", 2)]),
  // Works on the order just created. Three units at 2,000 give the 6,000 that the next entry
  // collects.
  editarPedidoSeguro: async () => {
    const [pedidoId, items] = [String(dicho.pedidoId), [unaLinea("ARROZ", 3)]];
    const opciones = { ...(await versionDe(pedidoId)), cambioRelacionadoVersion: 2 };
    return { pedidoId, patch: { items, total: 6_000 }, opciones };
  },
  actualizarEstadoPedidoSeguro: async () => {
    const pedidoId = String(dicho.pedidoId);
    const recaudo = { montoEfectivo: 6_000 };
    const extras = { motivo: "Recogió en la bodega", recaudo };
    return { pedidoId, nuevoEstado: "ENTREGADO", extras, opciones: await versionDe(pedidoId) };
  },
  // Needs an order of its own, because the one in `dicho` has been delivered by now.
  eliminarPedidoSeguro: async () => ({ pedidoId: await facturar() }),
  crearManifiestoSeguro: async () => ({
    entregadorId: "ener",
    fecha: hoy,
    tipoDespacho: "VIAJERO",
    kmRuta: 40,
    pedidosIds: [await facturar()],
  }),
  editarManifiestoSeguro: () => ({ manifiestoId: dicho.manifiestoId, kmRuta: 50 }),
  actualizarEntregadorManifiestoSeguro: () => ({ manifiestoId: dicho.manifiestoId, entregadorId: "rosa" }),
  eliminarManifiestoSeguro: () => ({ manifiestoId: dicho.manifiestoId }),
  // The entry before has deleted its manifest, so a new one is made. Its id goes into `dicho` by
  // hand, because the entry that finishes the manifest looks for it there.
  registrarEntregaSeguro: async () => {
    const pedidoId = await facturar();
    dicho.manifiestoId = await despachar(pedidoId);
    const id = String(dicho.manifiestoId);
    const data = { estado: "EN_CURSO" };
    // The person on the road starts the manifest before the delivery is recorded.
    await empresa.writeAs(empresa.entregador, {
      type: "update",
      collection: "manifiestos_entrega",
      id,
      data,
    });
    // The cash matches the order: 10 units at 2,000.
    return { versionTesoreria: 1, entrega: unaEntrega(pedidoId, 10, { efectivo: 20_000 }) };
  },
  finalizarManifiestoSeguro: () => ({ manifiestoId: dicho.manifiestoId }),
  operarComprasInventario: async () => {
    // Sold before anybody knew what it costs.
    const { costo: _costo, ...arroz } = await empresa.read("productos", "ARROZ");
    // A copy of ARROZ without its cost. One unit is sold first, so the purchase and the entry
    // after it have a sale whose cost is still to be settled.
    await empresa.write("productos", "PANELA", { ...Object(arroz), sku: "PANELA" });
    const panela = { ...unaLinea("ARROZ", 1), sku: "PANELA" };
    await empresa.call(empresa.admin, "crearPedidoSeguro", unPedido([panela]));
    const lineas = [{ sku: "PANELA", cantidad: 10, precioUnitario: 900 }];
    const factura = { total: 9_000, mercanciaRecibida: true, lineas };
    return { accion: "GUARDAR_COMPRA", facturaId: "FC-1", factura };
  },
  reconciliarAjustesCostoPedidoSeguro: () => ({ facturaCompraId: "FC-1" }),
  cargarListaSeguro: () => {
    const filas = [{ linea: 2, celdas: ["ACEITE", "990"] }];
    return { lista: "PRODUCTOS", tabla: { titulos: ["Código", "Existencias"], filas } };
  },
  registrarAbonoCliente: async () => ({ ...unAbono(1_000), pedidoId: await venderACredito() }),
  editarAbonoCliente: () => ({
    ...unAbono(900),
    id: dicho.abonoId,
    revision: 1,
    revisionCobro: 0,
    motivo: "Eran 900",
  }),
  anularAbonoCliente: () => ({ id: dicho.abonoId, motivo: "Era de otro" }),
  registrarCobroGrupo: async () => {
    // The amount belongs to the application of the collection to an order, so it is taken out of
    // the rest.
    const { importe, ...medio } = unAbono(1_000);
    return { ...medio, clienteId: "CREDITO", aplicaciones: [{ pedidoId: await venderACredito(), importe }] };
  },
  // The fixed `requestId` takes the place of the random one, and the next entry finds the report
  // by it.
  reportarCobroCliente: async () => ({
    ...unAbono(1_000),
    requestId: "reporte",
    clienteId: "CREDITO",
    pedidoId: await venderACredito(),
  }),
  resolverReporteCobro: () => ({ id: "reporte", accion: "CONFIRMAR" }),
  registrarSaldoFavorCliente: () => unAnticipo("C2", 5_000),
  corregirSaldoFavorCliente: async () => {
    const filters = [{ field: "clienteId", operator: "==", value: "C2" } as const];
    // C2 has just been given this one movement, so it is looked up by client instead of relying on
    // the answer.
    const [anticipo] = await empresa.store.query({ collection: "saldos_favor_movimientos", filters });
    return { ...unAnticipo("C2", 4_000), accion: "EDITAR", movimientoId: anticipo?.id, version: 0 };
  },
  guardarGestionCartera: () => ({
    clienteId: "CREDITO",
    tipo: "LLAMADA",
    estado: "PENDIENTE",
    detalle: "Llamar otra vez",
    responsable: "ana",
    proximaFecha: hoy,
    proximaHora: "09:00",
    importe: 0,
  }),
  guardarAutomatizacionCartera: () => ({
    activa: true,
    dias: [1],
    responsable: "ana",
    hora: "09:00",
    version: 0,
  }),
  // The stored programme serves as a pattern for a new one. From here to the last loyalty entry
  // `dicho.id` must stay its id: an entry put in between that answers with another `id` would
  // mislead the rest.
  guardarProgramaFidelizacion: async () => {
    const programa = await empresa.read("fidelizacion_programas", "p1");
    return { version: 0, programa: { ...programa, nombre: "Club", inscripcion: "MANUAL" } };
  },
  inscribirClienteFidelizacion: () => ({ clienteId: "C3", programaId: dicho.id }),
  inscribirGrupoFidelizacion: () => ({ clientes: ["C1", "C2"], programaId: dicho.id }),
  canjearRecompensaFidelizacion: async () => {
    // C3 was enrolled two entries before and now buys for 20,000, before a reward is redeemed.
    await facturar({ clienteId: "C3" });
    return { clienteId: "C3", programaId: dicho.id, recompensaId: "r1" };
  },
  cancelarCanjeFidelizacion: () => ({ codigo: dicho.codigo }),
  resolverDevolucionFidelizacion: async () => {
    // The return names no order it came from, so the points to take off are given by a person,
    // with a reason.
    const vuelve = [unaLinea("ARROZ", 1, { tag: "Devolución", subtotal: -2_000 })];
    const { pedidoId } = await empresa.call(
      empresa.admin,
      "crearPedidoSeguro",
      unPedido(vuelve, { clienteId: "C3" }),
    );
    await empresa.mover(pedidoId, "ENTREGADO");
    return { clienteId: "C3", programaId: dicho.id, pedidoId, puntos: 2, motivo: "Venía de la compra FV-1" };
  },
  completarVisitaMercaderista: () => ({ visitaId: "V1", clienteCodigo: "C1", comentario: "Todo en orden" }),
  registrarNoVentaMercaderista: () => ({ clienteId: "C2", motivo: "Cerrado" }),
  planearRutaVendedor: () => {
    const dias = [{ dia: sumarDias(hoy, 1), version: 0 }];
    return { vendedorId: "vera", tipo: "NORMAL", dias, clientes: ["C1"] };
  },
  crearUsuario: () => ({
    username: "nueva",
    displayName: "Nueva",
    roleId: "vendedor",
    password: "la de nueva",
  }),
  cambiarClaveUsuario: () => ({ usuarioId: dicho.usuarioId, password: "otra de nueva" }),
};

/**
 * One working day of a till, from configuring and opening it to closing it and calling off the
 * handover. No step can change places with the one before it without thought for what it reads.
 */
const EN_LA_CAJA: { readonly [Accion in EscrituraPuntoVenta]: Hacer } = {
  // The empty `cajaId` overrides the one that the test puts in, so this makes a new till.
  // `CON_RELEVO` is declared further down, which works only because this function runs later.
  CONFIGURAR: () => ({ ...unaCaja({ configuracion: { controlCaja: CON_RELEVO } }), cajaId: "" }),
  GUARDAR_PRODUCTO_POS: () => ({ sku: "ARROZ", minimo: 1, activo: true, imagenUrl: "", revision: 0 }),
  GUARDAR_OFERTA_POS: () => ({
    ...ofertaPosNueva(Date.now()),
    nombre: "Promo",
    skus: ["JABON"],
    revision: 0,
  }),
  GUARDAR_PERFIL: () => ({
    perfilId: "",
    nombre: "Ayudante",
    descripcion: "",
    activo: true,
    descuentoMaximo: 0,
    posVersion: 2,
    permissions: ["pos:ver"],
  }),
  GUARDAR_CAJERO: () => ({
    username: "cajera nueva",
    displayName: "Nueva",
    password: "la de nueva",
    roleId: "cajero",
    accesoPos: { activo: true, todasCajas: true, cajas: [] },
  }),
  ABRIR: () => ({ base: 50_000, aceptarRelevo: false }),
  MOVIMIENTO: () => ({ tipo: "RETIRO", importe: 1_000, motivo: "Cambio", contrapartida: "1110" }),
  // The withdrawal is found by its type, as the only one made so far, and goes from 1,000 down to
  // 100.
  CORREGIR: async () => {
    const filters = [{ field: "tipo", operator: "==", value: "RETIRO" } as const];
    const [retiro] = await empresa.store.query({ collection: "pos_movimientos", filters });
    return { movimientoId: retiro?.id, importe: 100, motivo: "Un cero de más" };
  },
  VENDER: () => ({
    clienteId: "",
    listaPrecioId: "lista-1",
    items: [unaVenta("ARROZ", 2)],
    pago: enEfectivo(4_000),
  }),
  DEVOLVER: () => ({ pedidoId: dicho.pedidoId, motivo: "Salió malo", confirmarReembolso: true }),
  // The till should hold 50,000 less the corrected 100, as the sale was returned: 49,900. Counting
  // 40,000 leaves 9,900 missing, far over the 1,000 allowed, so the closing waits for approval.
  CERRAR: () => ({ contado: 40_000, observacion: "Falta un billete", paraRelevo: true, baseConservar: 0 }),
  // The pending request is read from the open session, since approval has to name the very closing
  // it is about.
  RESOLVER_CIERRE: async () => {
    const { sesionActual } = await empresa.read("pos_cajas", String(dicho.cajaId));
    const { cierrePendiente } = await empresa.read("pos_sesiones", String(sesionActual));
    return { aprobar: true, motivo: "Revisado", solicitudId: Object(cierrePendiente).solicitudId };
  },
  // The closing was made for a handover, which now waits on the till; cancelling names the session
  // that it came from.
  CANCELAR_RELEVO: async () => {
    const { relevoPendiente } = await empresa.read("pos_cajas", String(dicho.cajaId));
    return { sesionAnteriorId: Object(relevoPendiente).sesionId, motivo: "Nadie vino" };
  },
};

const CON_RELEVO = { relevo: true, aprobarDiferencias: true, diferenciaMaxima: 1_000 };

/** How many transactions have written something. */
async function transacciones(): Promise<number> {
  // Several rows of the journal may share a position, so distinct positions are counted and not
  // rows.
  const contadas = sql`SELECT count(DISTINCT position)::int AS cuantas FROM production.journal`;
  const [fila] = await empresa.store.figures<{ cuantas: number }>(contadas);
  return fila?.cuantas ?? 0;
}

/** What pages ask for without an id: asked for twice it must have nothing left to do. */
const SIN_ID: ReadonlySet<string> = new Set<Cambio>([
  "eliminarPedidoSeguro",
  "finalizarManifiestoSeguro",
  "eliminarManifiestoSeguro",
  "configurarCreditoCliente",
  "reconciliarAjustesCostoPedidoSeguro",
  "anularAbonoCliente",
  "resolverReporteCobro",
  "guardarAutomatizacionCartera",
  "inscribirClienteFidelizacion",
  "inscribirGrupoFidelizacion",
  "cancelarCanjeFidelizacion",
  "completarVisitaMercaderista",
]);

/**
 * Those who act in place of the admin or the supervisor. The closing is resolved by another
 * supervisor than the one who asked for it.
 */
const QUIEN: { readonly [nombre: string]: () => Person } = {
  registrarEntregaSeguro: () => empresa.entregador,
  finalizarManifiestoSeguro: () => empresa.entregador,
  RESOLVER_CIERRE: () => empresa.otraSupervisora,
};

test.each([
  ...Object.entries(HISTORIA).map(([nombre, hacer]) => [nombre, nombre, hacer] as const),
  ...Object.entries(EN_LA_CAJA).map(([accion, hacer]) => [accion, "operarPuntoVenta", hacer] as const),
])("%s counts once", async (nombre, funcion, hacer) => {
  // False for the functions outside the till, and spreading false adds nothing.
  const deCaja = funcion === "operarPuntoVenta" && { accion: nombre, cajaId: dicho.cajaId };
  // Runs before the transactions are counted, so whatever it prepares isn't taken for a write of
  // the request.
  const hecha = await hacer();
  const conId = SIN_ID.has(nombre) ? {} : { requestId: randomUUID() };
  // A request with `opciones` carries the id there too, the same one as outside.
  const opciones = hecha.opciones ? { opciones: Object.assign(hecha.opciones, conId) } : {};
  // What the entry says comes after the defaults and wins: this is how "reporte" and the empty
  // `cajaId` get through.
  const solicitud = { ...deCaja, ...conId, ...hecha, ...opciones };
  const quien = QUIEN[nombre]?.() ?? (deCaja ? empresa.supervisora : empresa.admin);
  const enviar = () => empresa.call(quien, funcion, solicitud);

  const antes = await transacciones();
  // Neither call waits for the other. `allSettled` is needed because a repeat may be refused,
  // which is fine as long as one is answered and nothing is written twice.
  const respuestas = await Promise.allSettled([enviar(), enviar()]);
  // The third goes out only when both are settled, like a device that asks again later.
  respuestas.push(...(await Promise.allSettled([enviar()])));
  const [respuesta] = respuestas.flatMap((una) => (una.status === "fulfilled" ? [una.value] : []));
  expect(respuesta, JSON.stringify(respuestas)).toBeDefined();
  // Zero would mean that nothing was done, two that a repeat was taken for a new request.
  expect((await transacciones()) - antes).toBe(1);
  // Later answers overwrite fields of the same name, so `pedidoId` or `manifiestoId` is that of
  // the latest entry that answered with one.
  Object.assign(dicho, respuesta);
});
