/*
 * Chooses at random what somebody in the test company does next, and carries it out. mirar reads
 * the store into a Vista, operacionAlAzar or vueltaAlAzar turns that and the random source into an
 * Operacion, and pedir performs it. Choosing writes nothing, so an operation may be out of date by
 * the time it is asked for. Where nothing fitting exists, the makers put in ids such as "X" or ""
 * instead of giving up. Apart from the UUIDs of the requests, the choices made here depend only on
 * the Vista and on the order of calls to azar, so adding or moving a draw changes what follows
 * from the same seed.
 */
import { randomUUID } from "node:crypto";
import type { azarCon } from "#domain/azar";
import type { FacturaCompra } from "#domain/compras/facturaCompra";
import { cents } from "#domain/dinero";
import type { DocumentRecord } from "#domain/documents";
import { pedidoGestionado } from "#domain/entregas/pedidoRuta";
import { calcularTotalACobrar } from "#domain/entregas/recaudo";
import { lineasDeEntrega, resultadoDeEntrega } from "#domain/entregas/registroEntrega";
import type { ManifiestoEntrega } from "#domain/entregas/registros";
import { loQueQuedo, type Visita } from "#domain/entregas/visitas";
import type {
  CuponFidelizacion,
  MovimientoFidelizacion,
  ProgramaFidelizacion,
} from "#domain/fidelizacion/registros";
import { parteContada } from "#domain/numero";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { haLlegado } from "#domain/pedidos/devoluciones";
import { conPagoAcordado } from "#domain/pedidos/pagoAcordado";
import { ESTADOS_PEDIDO, type LineaPedido, type Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos } from "#domain/tiempo";
import type { VisitaCliente } from "#domain/visitas/registros";
import { CLIENTE_DE_PASO, eliminarCliente, guardarCliente, operacionDeClienteAlAzar } from "./clientesAlAzar";
import { corregirAlAzar } from "./correccionesAlAzar";
import { type Distribuidora, unaLinea, unPedido } from "./distribuidora";
import { lineasAlAzar, unaVuelta, vueltaDeLaPagina } from "./lineasAlAzar";
import { editarUnidades, guardarOferta, ofertaAlAzar, unidadesAlAzar } from "./ofertasAlAzar";
import { cargarLista, guardarProducto, operacionDeProductoAlAzar } from "./productosAlAzar";
import {
  asignarVisita,
  cancelarVisita,
  completarEntreDos,
  eliminarVisita,
  operacionDeVisitaAlAzar,
  pedirVisita,
} from "./visitasAlAzar";

type Azar = ReturnType<typeof azarCon>;

/** Something that somebody of the company asks for: a named function, or the start of a route. */
export interface Operacion {
  /**
   * Also the key under which pedir finds that person in Distribuidora, so a new role needs an
   * entry there.
   */
  quien: "admin" | "vendedora" | "entregador" | "relevo" | "mercaderista" | "otraMercaderista";
  nombre: string;
  solicitud: { [campo: string]: unknown };
}

/** What pages put together themselves, from what is stored when they do it. */
const EN_LA_PAGINA = new Map(
  Object.entries({
    guardarProducto,
    cargarLista,
    guardarCliente,
    eliminarCliente,
    guardarOferta,
    editarUnidades,
    pedirVisita,
    asignarVisita,
    completarEntreDos,
    cancelarVisita,
    eliminarVisita,
  }),
);

/**
 * Names in EN_LA_PAGINA are tried first, then "iniciar", and whatever is left goes to empresa.call
 * as the name of a function. A misspelt page operation would therefore be sent to the server.
 */
export function pedir(empresa: Distribuidora, { quien, nombre, solicitud }: Operacion): Promise<unknown> {
  const enLaPagina = EN_LA_PAGINA.get(nombre);
  if (enLaPagina) return enLaPagina(empresa, quien, solicitud);
  if (nombre !== "iniciar") return empresa.call(empresa[quien], nombre, solicitud);
  const id = String(solicitud.manifiestoId);
  const data = { estado: "EN_CURSO" };
  // Starting a route is a plain write to its document, made as the person who starts it.
  return empresa.writeAs(empresa[quien], { type: "update", collection: "manifiestos_entrega", id, data });
}

/** The company as its people see it when they decide what to do next. */
interface Vista {
  pedidos: (Pedido & { id: string })[];
  manifiestos: (ManifiestoEntrega & { id: string })[];
  entregas: Visita[];
  compras: (FacturaCompra & { id: string })[];
  programas: ProgramaFidelizacion[];
  cupones: CuponFidelizacion[];
  /** Returned goods whose points somebody has to look at. */
  revisiones: MovimientoFidelizacion[];
  ofertas: EstrategiaComercial[];
  visitas: (VisitaCliente & { id: string })[];
}

const CLIENTES = ["C1", "C2", "C3", "CREDITO", "MOROSO", CLIENTE_DE_PASO];

/**
 * The collections are read one after another, so writes made meanwhile can show in a later list
 * and not in an earlier one. Each query has an order, which keeps the picks repeatable, and
 * vueltaAlAzar relies on the newest orders coming last.
 */
export async function mirar({ store }: Distribuidora): Promise<Vista> {
  const leer = async <Registro extends object>(documentos: Promise<DocumentRecord<Registro>[]>) =>
    (await documentos).map(({ id, data }) => comoRegistro(id, data));
  const porFecha = { field: "createdAt", direction: "asc" } as const;
  const porNombre = { field: "nombre", direction: "asc" } as const;
  return {
    pedidos: await leer(store.query({ collection: "pedidos", orderBy: porFecha })),
    manifiestos: await leer(
      store.query({
        collection: "manifiestos_entrega",
        orderBy: { field: "numeroManifiesto", direction: "asc" },
      }),
    ),
    entregas: await leer(store.query({ collection: "registros_entregas", orderBy: porFecha })),
    compras: await leer(store.query({ collection: "facturas_compra", orderBy: porFecha })),
    programas: await leer(store.query({ collection: "fidelizacion_programas", orderBy: porNombre })),
    cupones: await leer(store.query({ collection: "fidelizacion_cupones", orderBy: porFecha })),
    revisiones: (
      await leer(store.query({ collection: "fidelizacion_movimientos", orderBy: porFecha }))
    ).filter(({ tipo }) => tipo === "REVISION_DEVOLUCION"),
    ofertas: await leer(store.query({ collection: "ofertas", orderBy: porNombre })),
    visitas: await leer(store.query({ collection: "clientes_visitas", orderBy: porFecha })),
  };
}

/** What people may do next: sensible for the most part, and now and then what must be refused. */
export function operacionAlAzar(vista: Vista, azar: Azar): Operacion {
  // Takes 18 of 100 before the other shares are dealt out, so the ranges below divide the
  // remaining 82.
  if (aVeces(azar, 18)) return cumplirAlAzar(vista, azar);
  // Each limit is the running sum of the shares: crearPedido has 4 to 25, that is 22 of 100.
  // premiar stands in two places and gets 8 in all.
  const suerte = azar(100);
  if (suerte < 4) return premiar(vista, azar);
  if (suerte < 26) return crearPedido(vista, azar);
  if (suerte < 30) return devolver(unoDe(azar, vista.pedidos.filter(haLlegado)), vista, azar);
  if (suerte < 38) return editarPedido(vista, azar);
  if (suerte < 42) return corregirAlAzar(vista.pedidos, azar);
  if (suerte < 52) {
    const pedido = unoDe(azar, vista.pedidos);
    // An order in PARCIAL is sent to ENTREGADO in 60 of 100 cases. Otherwise the state is drawn
    // from the whole list, whether or not it can follow the present one.
    const aprueba = pedido?.estado === "PARCIAL" && aVeces(azar, 60);
    return cambiarEstado(pedido, aprueba ? "ENTREGADO" : unoDe(azar, ESTADOS_PEDIDO), vista, azar);
  }
  if (suerte < 54) return eliminarPedido(vista, azar);
  if (suerte < 58) return crearManifiesto(vista, azar);
  if (suerte < 66) return corregirRuta(vista, azar);
  if (suerte < 88) return seguirJornada(vista, azar);
  if (suerte < 93) return comprar(vista, azar);
  if (suerte < 97) return premiar(vista, azar);
  return atenderCliente(azar);
}

/** What was promised to clients is changed, kept and made true. */
function cumplirAlAzar({ pedidos, visitas }: Vista, azar: Azar): Operacion {
  // The shares are 45 for visits, 18 for clients, 17 for offers and 20 for units.
  const suerte = azar(100);
  if (suerte < 45) return operacionDeVisitaAlAzar(visitas, azar);
  if (suerte < 63) return operacionDeClienteAlAzar(azar);
  return suerte < 80 ? ofertaAlAzar(pedidos, azar) : unidadesAlAzar(pedidos, azar);
}

/** What happens to a few orders whose goods come back, are exchanged, come back again, or never had. */
export function vueltaAlAzar(vista: Vista, azar: Azar): Operacion {
  // The last two sales and what refers to them, so that much happens to each.
  const ventas = vista.pedidos.filter(({ pedidoOrigenId }) => !pedidoOrigenId).slice(-2);
  // A document joins its sale through pedidoOrigenId, one step deep: what refers to a return, and
  // not to the sale itself, is left out.
  const ids = new Set(ventas.map(({ id }) => id));
  const pedidos = vista.pedidos.filter(
    ({ id, pedidoOrigenId = "" }) => ids.has(id) || ids.has(pedidoOrigenId),
  );
  // The orders are narrowed, but routes, visits, coupons and the rest stay those of the whole
  // company.
  const deAhora = { ...vista, pedidos };
  const suerte = azar(100);
  if (suerte < 4) return comprar(deAhora, azar);
  if (suerte < 10) return crearPedido(deAhora, azar);
  // Nothing comes back before it has arrived.
  const porEntregar = pedidos.filter(({ estado }) => estado === "FACTURADO");
  // When nothing waits to be delivered, these draws fall through to devolver, which then gets 10
  // to 44 instead of 22 to 44.
  if (suerte < 22 && porEntregar.length > 0) {
    return cambiarEstado(unoDe(azar, porEntregar), "ENTREGADO", vista, azar);
  }
  if (suerte < 45) return devolver(unoDe(azar, ventas), vista, azar);
  if (suerte < 51) return editarPedido(deAhora, azar);
  if (suerte < 55) return corregirAlAzar(pedidos, azar);
  if (suerte < 60) return eliminarPedido(deAhora, azar);
  if (suerte < 70) return seguirJornada(deAhora, azar);
  // Void today, and back tomorrow.
  const estado = unoDe(azar, aVeces(azar, 70) ? ["ANULADO", "FACTURADO", "ENTREGADO"] : ESTADOS_PEDIDO);
  // Seven times in ten the state is one of three, so the same few orders are voided and revived
  // again and again.
  return cambiarEstado(unoDe(azar, deAhora.pedidos), estado, deAhora, azar);
}

/** Something comes back in an order of its own, or with new goods: as the seller's page makes it, or by hand. */
function devolver(
  origen: (Pedido & { id: string }) | undefined,
  { pedidos }: Pick<Vista, "pedidos">,
  azar: Azar,
): Operacion {
  // Without an origin the order is made for C1 and refers to no sale.
  const pedido = { clienteId: origen?.clienteId ?? "C1", pedidoOrigenId: origen?.id };
  // What has already been made from the same sale, which vueltaDeLaPagina takes into account along
  // with the sale.
  const documentos = pedidos.filter(({ pedidoOrigenId }) => pedidoOrigenId === origen?.id);
  const dePagina = origen && aVeces(azar, 60) ? vueltaDeLaPagina(azar, origen, documentos) : [];
  // The page's lines can be missing because they weren't drawn, because there is no origin or
  // because vueltaDeLaPagina gave none. All three end in the lines made by hand below, one or two
  // of them, which only the office sends.
  if (dePagina.length > 0) {
    const items = aVeces(azar, 30) ? [...dePagina, unaLinea("JABON", 1)] : dePagina;
    const quien = aVeces(azar, 70) ? "vendedora" : "admin";
    return { quien, nombre: "crearPedidoSeguro", solicitud: unPedido(items, pedido) };
  }
  const items = Array.from({ length: 1 + azar(2) }, () => unaVuelta(azar, origen ?? {}));
  return { quien: "admin", nombre: "crearPedidoSeguro", solicitud: unPedido(items, pedido) };
}

/** The delivery person does what comes next, or tries something else. */
function seguirJornada(vista: Vista, azar: Azar): Operacion {
  const enCurso = unoDe(
    azar,
    vista.manifiestos.filter(({ estado }) => estado === "EN_CURSO"),
  );
  if (aVeces(azar, 5)) return cerrarRuta(vista, azar);
  if (aVeces(azar, 5)) return iniciarRuta(vista, azar);
  // With no route under way, an assigned one is started, and if there is none a new one is made.
  // Repeated calls thus lead from making a route to starting it, delivering its orders and closing
  // it.
  if (!enCurso) {
    const hayRuta = vista.manifiestos.some(({ estado }) => estado === "ASIGNADO");
    return hayRuta ? iniciarRuta(vista, azar) : crearManifiesto(vista, azar);
  }
  const pendientes = vista.pedidos.filter(
    (pedido) => pedido.manifiestoId === enCurso.id && !pedidoGestionado(pedido),
  );
  const pedido = unoDe(azar, pendientes);
  // The route is closed once none of its orders is pending. The small chance further up can close
  // one earlier.
  return pedido ? entregar(pedido, azar) : cerrarRuta(vista, azar);
}

/**
 * Only rosa maps to the relief. Everybody else, and a missing route, maps to the usual delivery
 * person, so a request about route "X" still has a sender.
 */
const quienLleva = (ruta: ManifiestoEntrega | undefined) =>
  ruta?.entregadorId === "rosa" ? ("relevo" as const) : ("entregador" as const);

/** The office takes orders off a route, gives it to somebody else, closes or deletes it. */
function corregirRuta({ manifiestos, pedidos }: Vista, azar: Azar): Operacion {
  // The chance is drawn anew for each finished route, so now and then one gets in among the open
  // ones.
  const abiertas = manifiestos.filter(({ estado }) => estado !== "FINALIZADO" || aVeces(azar, 2));
  const ruta = unoDe(azar, abiertas);
  const manifiestoId = ruta?.id ?? "X";
  const requestId = randomUUID();
  const suerte = azar(100);
  if (suerte < 35) {
    // Orders already dealt with get in 5 times in 100 each. For the id "X" the list is normally
    // empty, and the request then takes nothing off.
    const suyos = pedidos.filter(
      (pedido) => pedido.manifiestoId === manifiestoId && (!pedidoGestionado(pedido) || aVeces(azar, 5)),
    );
    const pedidosQuitados = suyos.slice(0, 1 + azar(3)).map(({ id }) => id);
    const solicitud = { requestId, manifiestoId, pedidosQuitados };
    return { quien: "admin", nombre: "editarManifiestoSeguro", solicitud };
  }
  if (suerte < 70) {
    // Swaps between the two who deliver. The rarer draw may name the person who already has the
    // route, the seller, or nobody known.
    const otro = ruta?.entregadorId === "rosa" ? "ener" : "rosa";
    const entregadorId = aVeces(azar, 95) ? otro : unoDe(azar, ["ener", "vera", "X"]);
    const km = aVeces(azar, 95) ? { kmRecorridos: azar(40), kmPendientes: azar(40) } : {};
    const solicitud = { requestId, manifiestoId, entregadorId, ...km };
    return { quien: "admin", nombre: "actualizarEntregadorManifiestoSeguro", solicitud };
  }
  const sinEmpezar = unoDe(
    azar,
    abiertas.filter(({ estado }) => estado === "ASIGNADO"),
  );
  if (suerte < 90) {
    // Prefers a route that hasn't started. If there is none, or in one case of ten, it falls back
    // to the route drawn above, which may be under way.
    const solicitud = { manifiestoId: (aVeces(azar, 90) && sinEmpezar?.id) || manifiestoId };
    return { quien: "admin", nombre: "eliminarManifiestoSeguro", solicitud };
  }
  return { quien: "admin", nombre: "finalizarManifiestoSeguro", solicitud: { manifiestoId } };
}

/**
 * An empty list gives undefined, which is why callers add a fallback or test the result.
 */
function unoDe<Elemento>(azar: Azar, lista: readonly Elemento[]): Elemento | undefined {
  return lista[azar(lista.length)];
}

/**
 * Uses up one draw per call: with 5, the numbers 0 to 4 count as yes. A call that is skipped by &&
 * or || draws nothing.
 */
function aVeces(azar: Azar, porcentaje: number): boolean {
  return azar(100) < porcentaje;
}

/** How the client pays: mostly with what he has. */
function pagoAlAzar(
  clienteId: string | undefined,
  { cupones }: Vista,
  azar: Azar,
): { [campo: string]: unknown } {
  const conCredito = clienteId === "CREDITO" || clienteId === "MOROSO";
  const conSaldo = clienteId === "CREDITO" || clienteId === "C1";
  const suyos = cupones.filter((uno) => uno.clienteId === clienteId && uno.estado === "DISPONIBLE");
  // In 5 of 100 cases the coupon comes from the whole list, so it may be somebody else's or no
  // longer available.
  const cupon = aVeces(azar, 95) ? unoDe(azar, suyos) : unoDe(azar, cupones);
  // What isn't chosen is left out rather than sent empty, except creditoUsar, which is sent either
  // way. editarPedido spreads this into its patch, where an absent field isn't mentioned at all.
  return {
    creditoUsar: aVeces(azar, conCredito ? 70 : 3),
    ...(aVeces(azar, 10) ? { creditoModalidad: "PLAZO_FACTURA", creditoPlazoDias: 8 } : {}),
    ...(aVeces(azar, conSaldo ? 30 : 2)
      ? { saldoFavorUsar: true, saldoFavorMaximo: 500 * (1 + azar(9)) }
      : {}),
    ...(cupon && aVeces(azar, 40) ? { fidelizacionCupon: cupon.codigo } : {}),
  };
}

function crearPedido(vista: Vista, azar: Azar): Operacion {
  const { ofertas, pedidos } = vista;
  // The second chance is drawn only if the first fails, so about 5 in 100 are delivered, 14
  // pending and 81 invoiced.
  const estado = aVeces(azar, 5) ? "ENTREGADO" : aVeces(azar, 15) ? "PENDIENTE" : "FACTURADO";
  const origen = aVeces(azar, 25) ? unoDe(azar, pedidos) : undefined;
  // An order that refers to another usually keeps its client. Otherwise one is drawn from the
  // list, which may turn out to be the same.
  const clienteId = (aVeces(azar, 95) && origen?.clienteId) || unoDe(azar, CLIENTES);
  const pedido = { clienteId, estado, ...pagoAlAzar(clienteId, vista, azar), pedidoOrigenId: origen?.id };
  const quien = aVeces(azar, 60) ? "vendedora" : "admin";
  return {
    quien,
    nombre: "crearPedidoSeguro",
    solicitud: unPedido(lineasAlAzar(azar, ofertas, origen), pedido),
  };
}

/** Some people look at an order that somebody else has changed meanwhile. */
function versionDe(pedido: Pedido | undefined, azar: Azar): { expectedUpdatedAtMs: number } {
  // One millisecond less is enough to make the expected version differ from the stored one.
  return { expectedUpdatedAtMs: aMilisegundos(pedido?.updatedAt) - (aVeces(azar, 5) ? 1 : 0) };
}

function editarPedido(vista: Vista, azar: Azar): Operacion {
  const { ofertas, pedidos } = vista;
  const pedido = unoDe(azar, pedidos);
  // Mostly more or less of what is there.
  const items = aVeces(azar, 50) ? cambiarUnidades(pedido?.items ?? [], azar) : lineasAlAzar(azar, ofertas);
  // Added up from the lines just made, so the total in the patch agrees with the items sent beside
  // it.
  const total = items.reduce((suma, linea) => suma + linea.subtotal, 0);
  const patch = {
    ...(aVeces(azar, 80) ? { items, total } : { notas: "Por la tarde" }),
    ...(aVeces(azar, 50) ? pagoAlAzar(pedido?.clienteId, vista, azar) : {}),
    ...(aVeces(azar, 15) ? { clienteId: unoDe(azar, CLIENTES) } : {}),
  };
  const parcial = pedido?.estado === "PARCIAL" && aVeces(azar, 80);
  // Approval of a partial delivery uses the order's own id as its key, so repeated approvals of
  // one order carry the same key.
  const modo = parcial ? { modo: "APROBACION_PARCIAL", reintegroKey: pedido.id } : {};
  const opciones = { ...versionDe(pedido, azar), cambioRelacionadoVersion: 2, ...modo };
  return {
    quien: aVeces(azar, pedido?.vendedorId === "vera" ? 80 : 5) ? "vendedora" : "admin",
    nombre: "editarPedidoSeguro",
    solicitud: { pedidoId: pedido?.id ?? "", patch, opciones },
  };
}

function cambiarUnidades(lineas: readonly LineaPedido[], azar: Azar): LineaPedido[] {
  return lineas.map((linea) => {
    // Adds between -2 and 2 units but leaves at least one, which also keeps the division below
    // from meeting zero the next time.
    const unidades = aVeces(azar, 30) ? Math.max(1, linea.unidades + azar(5) - 2) : linea.unidades;
    // Keeps the price per unit: 3 units for 3000 become 5 for 5000, rounded to cents.
    return { ...linea, unidades, subtotal: cents((linea.subtotal * unidades) / linea.unidades) };
  });
}

function cambiarEstado(
  pedido: (Pedido & { id: string }) | undefined,
  nuevoEstado: string | undefined,
  { manifiestos, entregas }: Vista,
  azar: Azar,
): Operacion {
  const sinPagoAcordado = aVeces(azar, 40);
  // Mostly no route is named. When one is, it can be the empty string, either by the draw or
  // because there are no routes.
  const ruta = aVeces(azar, 15)
    ? { manifiestoId: unoDe(azar, ["", unoDe(azar, manifiestos)?.id ?? ""]) }
    : {};
  // Only a delivery can point to an earlier visit, and it does so about half the time if one
  // exists. Each visit to another order has a chance of 1 in 100 of being offered as well.
  const deAntes =
    nuevoEstado === "ENTREGADO" && aVeces(azar, 50)
      ? unoDe(
          azar,
          entregas.filter(({ pedidoId }) => pedidoId === pedido?.id || aVeces(azar, 1)),
        )
      : undefined;
  // The amount is worked out on the same terms that sinPagoAcordado announces in the request. If
  // the two parted, the money would belong to other terms than the change of state.
  const acordado = pedido && !sinPagoAcordado ? conPagoAcordado(pedido) : pedido;
  const recaudo = recaudoAlAzar(acordado, deAntes, azar);
  const solicitud = {
    pedidoId: pedido?.id ?? "",
    nuevoEstado,
    extras: {
      motivo: "Revisado",
      recaudo,
      sinPagoAcordado,
      camposAdicionales: ruta,
      ...(deAntes && { registroEntregaId: deAntes.id }),
    },
    opciones: versionDe(pedido, azar),
  };
  return { quien: "admin", nombre: "actualizarEstadoPedidoSeguro", solicitud };
}

/** What the office has received: mostly the whole, on credit any part, and nothing for what was paid at the door. */
function recaudoAlAzar(pedido: Pedido | undefined, visita: Visita | undefined, azar: Azar) {
  // No money is reported for a missing order, nor usually for a partial one. A tenth of the
  // partial ones go on and carry an amount.
  if (!pedido || (pedido.estado === "PARCIAL" && aVeces(azar, 90))) return undefined;
  const porCobrar = calcularTotalACobrar(pedido, loQueQuedo(pedido, visita));
  // One time in ten the amount is a multiple of 500 up to 9500, whatever is owed. On credit it is
  // the whole, a half or a third: of 900, that is 900, 450 or 300.
  const monto = aVeces(azar, 10)
    ? 500 * azar(20)
    : pedido.creditoUsar
      ? cents(porCobrar / (1 + azar(3)))
      : porCobrar;
  return aVeces(azar, 70) ? { montoEfectivo: monto } : { montoTransferencia: monto, banco: "Banco Uno" };
}

function eliminarPedido({ pedidos }: Vista, azar: Azar): Operacion {
  return {
    quien: "admin",
    nombre: "eliminarPedidoSeguro",
    solicitud: { pedidoId: unoDe(azar, pedidos)?.id ?? "X" },
  };
}

function crearManifiesto({ pedidos }: Vista, azar: Azar): Operacion {
  // The state of the order is written with a space here, while entregar sends its estadoFinal with
  // an underscore.
  const porDespachar = pedidos.filter(({ estado }) => estado === "FACTURADO" || estado === "NO ENTREGADO");
  // Draws one to four times from the same list, so an order can come up twice. The Set below
  // removes repeats, except in 5 of 100 requests, which keep them.
  const elegidos = Array.from({ length: 1 + azar(4) }, () => unoDe(azar, porDespachar)?.id ?? "X");
  return {
    quien: "admin",
    nombre: "crearManifiestoSeguro",
    solicitud: {
      requestId: randomUUID(),
      entregadorId: aVeces(azar, 80) ? "ener" : "rosa",
      fecha: "2026-05-10",
      tipoDespacho: unoDe(azar, ["URBANO", "VIAJERO"]),
      kmRuta: 40,
      pedidosIds: aVeces(azar, 5) ? elegidos : [...new Set(elegidos)],
    },
  };
}

function iniciarRuta({ manifiestos }: Vista, azar: Azar): Operacion {
  const asignado = unoDe(
    azar,
    manifiestos.filter(({ estado }) => estado === "ASIGNADO"),
  );
  // With no assigned route, "X" is sent in the name of the usual delivery person.
  const solicitud = { manifiestoId: asignado?.id ?? "X" };
  return { quien: quienLleva(asignado), nombre: "iniciar", solicitud };
}

function entregar(pedido: Pedido & { id: string }, azar: Azar): Operacion {
  // Decides for the whole visit: if true, each line is delivered as 0, nothing is collected and
  // the score is 0. If false, each line still has its own chance of falling short.
  const novedad = aVeces(azar, 25);
  const items = lineasDeEntrega(pedido).map((linea) => {
    const falta = novedad || aVeces(azar, 25);
    const { cantidadSolicitada } = linea;
    // On a visit that succeeds, a short line starts from half of what was asked, and parteContada
    // turns that into a quantity. Of 6 asked, it is given 3 and 6.
    const entregada = novedad ? 0 : parteContada(cantidadSolicitada / 2, cantidadSolicitada);
    return falta
      ? { ...linea, cantidadEntregada: entregada, causaNovedad: "CLIENTE_SIN_DINERO" as const }
      : linea;
  });
  // Worked out from the delivered lines, so a short line lowers what is due.
  const porCobrar = !novedad ? calcularTotalACobrar(pedido, items) : 0;
  // A client on credit pays the whole, a half or a third. Others pay what is due, and 5 times in
  // 100 one unit of money more.
  const monto = pedido?.creditoUsar
    ? cents(porCobrar / (1 + azar(3)))
    : porCobrar + (aVeces(azar, 5) ? 1 : 0);
  const enEfectivo = aVeces(azar, 60) || monto < 2 ? monto : cents(monto / 2);
  // Taken as the remainder, not as a second half, so that cash and transfer add up to monto even
  // after rounding. A monto of 1001 splits into 500.5 and 500.5.
  const porTransferencia = cents(monto - enEfectivo);
  // The order of the tests matters: a transfer only arises beside cash, so it means MIXTO, and
  // NO_PAGO is left for a monto of 0.
  const metodo = porTransferencia > 0 ? "MIXTO" : monto > 0 ? "EFECTIVO" : "NO_PAGO";
  const entrega = {
    pedidoId: pedido.id,
    entregadorId: pedido.entregadorAsignadoId,
    fecha: "2026-05-10T15:00:00.000Z",
    items,
    npsScore: novedad ? 0 : 5,
    estadoFinal: novedad ? unoDe(azar, ["NO_ENTREGADO", "RECHAZADO"]) : resultadoDeEntrega(items),
    observaciones: novedad ? "Reprogramación: Local Cerrado" : "",
    recaudo: { monto, metodo, montoEfectivo: enEfectivo, montoTransferencia: porTransferencia },
  };
  const solicitud = { versionTesoreria: 1, entrega, requestId: randomUUID() };
  // Goes by the person assigned on the order, not by the route's document, which isn't passed in
  // here.
  const quien = quienLleva({ entregadorId: pedido.entregadorAsignadoId ?? "" });
  return { quien, nombre: "registrarEntregaSeguro", solicitud };
}

function cerrarRuta({ manifiestos }: Vista, azar: Azar): Operacion {
  const enCurso = unoDe(
    azar,
    manifiestos.filter(({ estado }) => estado === "EN_CURSO"),
  );
  const solicitud = { manifiestoId: enCurso?.id ?? "X" };
  // Asks for the same function as the office in corregirRuta, but as whoever carries the route.
  // Whether orders are still pending isn't looked at here.
  return { quien: quienLleva(enCurso), nombre: "finalizarManifiestoSeguro", solicitud };
}

function comprar({ compras }: Vista, azar: Azar): Operacion {
  if (aVeces(azar, 30)) return operacionDeProductoAlAzar(azar);
  const existente = aVeces(azar, 60) ? unoDe(azar, compras) : undefined;
  // A new purchase gets an id of its own, while its number is drawn apart from it, so two ids can
  // carry the same F- number.
  const facturaId = existente?.id ?? `FC-${azar(1_000_000)}`;
  const comun = { requestId: randomUUID(), facturaId };
  if (existente && aVeces(azar, 20)) {
    return {
      quien: "admin",
      nombre: "operarComprasInventario",
      solicitud: { ...comun, accion: "ELIMINAR_COMPRA" },
    };
  }
  // Reached by the 80 of 100 existing purchases that weren't deleted, so 24 are reconciled and 56
  // go on to be corrected.
  if (existente && aVeces(azar, 30)) {
    const solicitud = { facturaCompraId: facturaId, soloRevertir: aVeces(azar, 20) };
    return { quien: "admin", nombre: "reconciliarAjustesCostoPedidoSeguro", solicitud };
  }
  // One or two lines, with JABON twice as likely as the others. Quantities go in quarters from 1
  // to 8.25, and prices may be 0.
  const lineas = Array.from({ length: 1 + azar(2) }, () => ({
    sku: unoDe(azar, ["arroz", "ACEITE", "JABON", "JABON", "X"]),
    cantidad: 1 + azar(30) / 4,
    precioUnitario: 100 * azar(50),
  }));
  const factura = {
    // Few numbers: a paper that was deleted or annulled is soon entered anew.
    numeroFactura: `F-${azar(4)}`,
    proveedor: unoDe(azar, ["Molino", "Jabonería"]),
    lineas,
    total: 1_000 * azar(100),
    mercanciaRecibida: aVeces(azar, 70),
    bodegaId: unoDe(azar, ["principal", "norte"]),
    estado: aVeces(azar, 10) ? "ANULADO" : "PENDIENTE",
  };
  // Whoever corrects a purchase says only what he has changed.
  const corregido = Object.entries(factura).filter(() => !existente || aVeces(azar, 40));
  return {
    quien: "admin",
    nombre: "operarComprasInventario",
    solicitud: {
      ...comun,
      accion: "GUARDAR_COMPRA",
      factura: Object.fromEntries(corregido),
      expectedFacturaExists: existente !== undefined,
    },
  };
}

function atenderCliente(azar: Azar): Operacion {
  const clienteId = unoDe(azar, CLIENTES) ?? "";
  switch (azar(2)) {
    case 0: {
      const cliente = { telefono: String(azar(1_000_000)), creditoComprometido: 1, saldoFavorDisponible: 1 };
      const solicitud = { clienteId, cliente, opciones: { requestId: randomUUID() } };
      return { quien: "vendedora", nombre: "guardarClienteSeguro", solicitud };
    }
    default: {
      // The version is drawn from 0 to 2, since this function gets no Vista to read the client's
      // from. The credit limit runs from 0 to 190000 in steps of 10000.
      const solicitud = { clienteId, habilitado: true, cupo: 10_000 * azar(20), dias: 8, version: azar(3) };
      return { quien: "admin", nombre: "configurarCreditoCliente", solicitud };
    }
  }
}

function premiar({ programas, cupones, revisiones }: Vista, azar: Azar): Operacion {
  const programa = unoDe(azar, programas);
  const programaId = programa?.id ?? "";
  const clienteId = unoDe(azar, CLIENTES) ?? "";
  const requestId = randomUUID();
  // The shares are 60 for redeeming, 15 for cancelling, 10 for reviewing a return, 7 for enrolling
  // a group and 8 for changing the programme.
  const suerte = azar(100);
  if (suerte < 60) {
    const recompensaId = unoDe(azar, programa?.recompensas ?? [])?.id ?? "r1";
    const solicitud = { clienteId, programaId, recompensaId, requestId };
    return { quien: "admin", nombre: "canjearRecompensaFidelizacion", solicitud };
  }
  if (suerte < 75) {
    // Drawn from all coupons, whoever owns them and whatever their state.
    const solicitud = { codigo: unoDe(azar, cupones)?.codigo ?? "X" };
    return { quien: "admin", nombre: "cancelarCanjeFidelizacion", solicitud };
  }
  if (suerte < 85) {
    // A review brings its own programme, client and order. With none waiting, the programme and
    // client drawn above are used with the order "X".
    const { pedidoId = "X", ...de } = unoDe(azar, revisiones) ?? { programaId, clienteId };
    const revisada = { programaId: de.programaId, clienteId: de.clienteId, pedidoId, puntos: azar(30) };
    const solicitud = { ...revisada, motivo: "Venía de la compra anterior", requestId };
    return { quien: "admin", nombre: "resolverDevolucionFidelizacion", solicitud };
  }
  if (suerte < 92) {
    // Cuts the list at a random place and keeps the end, so from one to all six clients are
    // enrolled, and CLIENTE_DE_PASO is among them each time.
    const solicitud = { programaId, clientes: CLIENTES.slice(azar(CLIENTES.length)) };
    return { quien: "admin", nombre: "inscribirGrupoFidelizacion", solicitud };
  }
  // Laid over the stored programme below, so fields not named here keep their values. acumulacion
  // is spread first for the same reason: only its momento changes.
  const cambios = {
    estado: aVeces(azar, 20) ? "PAUSADO" : "ACTIVO",
    presupuestoMaximo: 1_500 * azar(40),
    limitesPeriodo: {
      periodo: unoDe(azar, ["TOTAL", "DIA", "MES"]),
      porCliente: azar(8),
      programa: azar(30),
    },
    acumulacion: { ...programa?.acumulacion, momento: unoDe(azar, ["CONFIRMACION", "ENTREGA", "PAGO"]) },
  };
  // One time in ten the version is one behind, like that of somebody whose page is out of date.
  // Without a programme it counts from 0.
  const version = (programa?.version ?? 0) - (aVeces(azar, 10) ? 1 : 0);
  const solicitud = { id: programaId, version, programa: { ...programa, ...cambios }, requestId };
  return { quien: "admin", nombre: "guardarProgramaFidelizacion", solicitud };
}
