/*
 * Rebuilds log entries from a client's orders and deliveries, without storing anything. The latest
 * delivery of each order is classed by its result and turned into an entry; orders that gave none
 * this way are then classed by their own state, and notes are added apart. All entries take the
 * same shape as stored ones, with ids made from their source, so a caller can merge and sort them
 * together. The result is grouped by kind, not ordered by date.
 */
import type { CausaNovedad, RegistroEntrega } from "../../entregas/registros";
import { aNumero } from "../../numero";
import type { Pedido } from "../../pedidos/pedido";
import { aTexto, enMayusculas, primerTexto } from "../../texto";
import { aMilisegundos, aTextoIso } from "../../tiempo";
import type { ComentarioCliente } from "../../visitas/registros";

/** One entry of a client's log: stored, or told anew from what orders and deliveries hold. */
export type EntradaBitacoraCliente = ComentarioCliente & { id: string; updatedById?: string };

export type PedidoConId = Pedido & { id?: string };
export type EntregaConId = Partial<RegistroEntrega> & { id?: string; facturaNum?: string };

/**
 * These marks decide what a stored entry can hide when the log is combined. The one for notes is
 * compared there as a whole, and the text in it also makes the entry count as a note, of which one
 * an order is shown.
 */
const ORIGEN_ENTREGA = "ENTREGA_RECONSTRUIDA";
const ORIGEN_PEDIDO = "PEDIDO_RECONSTRUIDO";
export const ORIGEN_NOTA = "COMENTARIO_FACTURA_RECONSTRUIDO";

/**
 * Reasons without a label here are shown by their code, with blanks for underscores.
 */
const ETIQUETAS_NOVEDAD_BITACORA: { readonly [causa in CausaNovedad]?: string } = {
  CLIENTE_SIN_DINERO: "Cliente sin dinero",
  NO_SALIO_BODEGA: "No salió de bodega",
  MAL_EMPACADO: "Mal empacado",
  AVERIA_RUTA: "Avería en ruta",
  CLIENTE_NO_PIDIO: "Cliente no pidió",
  PRECIO_NO_ACORDADO: "Precio no acordado",
};

type Clase = "PARCIAL" | "REENVIO" | "ANULADO";

export interface FuentesBitacora {
  clienteCodigo: string;
  clienteNombre: string;
  /** The client's own orders. */
  pedidos: readonly PedidoConId[];
  /** Of all clients. */
  entregas: readonly EntregaConId[];
  /**
   * Milliseconds; dates an entry whose source has no date.
   */
  ahora: number;
}

/**
 * What happened to a client's orders: deliveries that fell short, orders that were voided, notes written on them.
 * An order whose delivery tells the story isn't told again by its state.
 */
export function reconstruirHistorialEntregas(fuentes: FuentesBitacora): EntradaBitacoraCliente[] {
  // An empty code would otherwise match deliveries whose client id is blank.
  if (fuentes.clienteCodigo === "") return [];
  const facturas = facturasPorPedido(fuentes.pedidos);
  const entregas = ultimasEntregas(fuentes).flatMap((entrega) => {
    const entrada = entradaDeEntrega(entrega, fuentes, facturas);
    return entrada ? [entrada] : [];
  });
  // Holds the orders whose latest delivery gave an entry, not all that were delivered: after a
  // delivery in full, the order's own state may still be told.
  const contados = new Set(entregas.map(({ pedidoId }) => pedidoId));
  // Without an id, entries of different orders would share one id, such as "rebuild-pedido-".
  const conId = fuentes.pedidos.filter((pedido) => idDe(pedido) !== "");
  const estados = conId
    .filter((pedido) => !contados.has(idDe(pedido)))
    .flatMap((pedido) => {
      const comentario = textoDeEstado(pedido);
      return comentario
        ? [entradaDePedido("rebuild-pedido", ORIGEN_PEDIDO, pedido, comentario, fuentes)]
        : [];
    });
  const notas = conId.flatMap((pedido) => {
    const nota = primerTexto(pedido, ["notas", "comentario"]);
    if (!nota) return [];
    const entrada = entradaDePedido("rebuild-factura-comment", ORIGEN_NOTA, pedido, nota, fuentes);
    // Spread last, so the seller replaces the user that `entradaDePedido` took from the latest
    // change, even where no seller is found.
    return [{ ...entrada, ...autorDeNota(pedido) }];
  });
  return [...entregas, ...estados, ...notas];
}

/** Who sold the order wrote its note, whoever changed it last: that may be who delivered it. */
function autorDeNota(pedido: PedidoConId): Pick<EntradaBitacoraCliente, "usuario" | "usuarioId"> {
  return {
    usuario: primerTexto(pedido, ["vendedorNombre", "creadoPorNombre", "creadoPor"]),
    usuarioId: primerTexto(pedido, ["vendedorId", "creadoPorId"]),
  };
}

function idDe(pedido: PedidoConId): string {
  // Trimmed like the `pedidoId` of deliveries, or the two wouldn't meet in the maps and sets.
  return aTexto(pedido.id).trim();
}

/** What people call an order: its invoice, else its id. */
export function facturasPorPedido(pedidos: readonly PedidoConId[]): Map<string, string> {
  // Where an id occurs twice, the later order in the list gives the name.
  return new Map(pedidos.map((pedido) => [idDe(pedido), pedido.facturaNum?.trim() || idDe(pedido)]));
}

/** One delivery an order: the latest visit says how it ended. */
function ultimasEntregas({ entregas, clienteCodigo }: FuentesBitacora): EntregaConId[] {
  const porPedido = new Map<string, EntregaConId>();
  for (const entrega of entregas) {
    const pedidoId = entrega.pedidoId?.trim() ?? "";
    // The list covers all clients, so others are dropped here, along with deliveries that name no
    // order.
    if (pedidoId === "" || entrega.clienteId?.trim() !== clienteCodigo) continue;
    const anterior = porPedido.get(pedidoId);
    // With equal times the later one in the list wins.
    if (!anterior || aMilisegundos(entrega.fecha) >= aMilisegundos(anterior.fecha)) {
      porPedido.set(pedidoId, entrega);
    }
  }
  return [...porPedido.values()];
}

/**
 * Results that aren't listed, such as `ENTREGADO_TOTAL`, make no entry. Keys are in capitals
 * because the state is put in capitals before the lookup.
 */
const CLASE_POR_RESULTADO: ReadonlyMap<string, Clase> = new Map([
  ["ENTREGADO_PARCIAL", "PARCIAL"],
  ["PARCIAL", "PARCIAL"],
  ["NO_ENTREGADO", "REENVIO"],
  ["RECHAZADO", "ANULADO"],
]);

function entradaDeEntrega(
  entrega: EntregaConId,
  { clienteCodigo, clienteNombre, ahora }: FuentesBitacora,
  facturas: ReadonlyMap<string, string>,
): EntradaBitacoraCliente | null {
  const clase = CLASE_POR_RESULTADO.get(enMayusculas(entrega.estadoFinal));
  if (!clase) return null;
  const pedidoId = entrega.pedidoId?.trim() ?? "";
  const observaciones = entrega.observaciones?.trim() ?? "";
  // A partial delivery has its reasons in its lines, so the remarks are a comment beside them. For
  // the other classes the remarks are the reason itself, and repeating them as a comment would say
  // it twice.
  const [motivo, comentario] =
    clase === "PARCIAL" ? [faltantes(entrega), observaciones] : [motivoSinPalabraInicial(observaciones), ""];
  return {
    id: `rebuild-entrega-${entrega.id || pedidoId}`,
    clienteCodigo,
    clienteNombre: entrega.clienteNombre || clienteNombre || "Cliente",
    fecha: entrega.fecha || aTextoIso(ahora),
    usuario: entrega.entregadorNombre || entrega.entregadorId || "",
    usuarioId: entrega.entregadorId,
    comentario: textoDeNovedad(clase, motivo, comentario),
    origen: ORIGEN_ENTREGA,
    pedidoId,
    facturaNum: facturas.get(pedidoId) || entrega.facturaNum || "",
  };
}

function textoDeNovedad(clase: Clase, motivo: string, comentario: string): string {
  const partes = [
    ...(motivo ? [`Motivo: ${motivo}`] : []),
    ...(comentario ? [`Comentario: ${comentario}`] : []),
  ];
  // With neither reason nor comment the text still says so: "PARCIAL | Motivo: Sin detalle". A
  // comment alone is enough to leave that out.
  return [clase, ...(partes.length > 0 ? partes : ["Motivo: Sin detalle"])].join(" | ");
}

/** Why lines were short, each reason once. */
function faltantes(entrega: EntregaConId): string {
  // A line counts when less arrived than was asked for, say 1 of 2; a reason left on a complete
  // line is ignored. "OK" on a short line explains nothing and is dropped too.
  const causas = (entrega.items ?? [])
    .filter((linea) => aNumero(linea.cantidadEntregada) < aNumero(linea.cantidadSolicitada))
    .map((linea) => enMayusculas(linea.causaNovedad))
    .filter((causa) => causa !== "" && causa !== "OK");
  return [...new Set(causas.map(etiquetaDeCausa))].join(" | ");
}

function etiquetaDeCausa(causa: string): string {
  // The wider type lets any text be looked up and makes a missing label show as `undefined`, which
  // the fallback needs.
  const etiquetas: { readonly [causa: string]: string | undefined } = ETIQUETAS_NOVEDAD_BITACORA;
  return etiquetas[causa] ?? causa.replace(/_/g, " ");
}

function motivoSinPalabraInicial(observaciones: string): string {
  // Takes off a leading word that the class already tells: "Reprogramación: Local Cerrado" becomes
  // "Local Cerrado". The `s` flag keeps remarks of several lines whole. With nothing after the
  // colon there is no match, and the text stays as it is.
  const motivo = /^(?:reprogramaci[oó]n|reenv[ií]o|anulaci[oó]n|rechazo)\s*:\s*(.+)$/isu.exec(observaciones);
  return motivo?.[1] ?? observaciones;
}

function textoDeEstado(pedido: PedidoConId): string | null {
  const clase = claseDePedido(pedido);
  if (!clase) return null;
  const motivo = primerTexto(pedido, ["novedadObservacion", "motivo"]);
  return `${clase} | Motivo: ${motivo || "Sin motivo registrado"}`;
}

function claseDePedido(pedido: PedidoConId): Clase | null {
  const estado = enMayusculas(pedido.estado);
  // The order's own state goes first: a voided order is told as void, whatever its delivery status
  // says.
  if (estado === "ANULADO" || estado === "RECHAZADO") return "ANULADO";
  const status = enMayusculas(pedido.entregaInfo?.status);
  if (status === "REENVIO" || status === "NO_ENTREGADO") return "REENVIO";
  return status === "ENTREGADO_PARCIAL" || status === "PARCIAL" ? "PARCIAL" : null;
}

function entradaDePedido(
  clase: string,
  origen: string,
  pedido: PedidoConId,
  comentario: string,
  { clienteCodigo, clienteNombre, ahora }: FuentesBitacora,
): EntradaBitacoraCliente {
  const id = idDe(pedido);
  // Local copies hold the time of a change as text; only the server's own is trusted to be one.
  const cambio = typeof pedido.updatedAt === "object" ? aTextoIso(pedido.updatedAt) : "";
  // The date is the server's time of change, else the order's day, else now. The id joins kind and
  // order, so the state and the note of one order stay two entries, and rebuilding gives the same
  // ids again.
  return {
    id: `${clase}-${id}`,
    clienteCodigo,
    clienteNombre: clienteNombre || "Cliente",
    fecha: cambio || pedido.fecha || aTextoIso(ahora),
    usuario: primerTexto(pedido, [
      "updatedBy",
      "vendedorNombre",
      "creadoPorNombre",
      "creadoPor",
      "updatedById",
    ]),
    usuarioId: pedido.updatedById,
    comentario,
    origen,
    pedidoId: id,
    facturaNum: pedido.facturaNum?.trim() || id,
  };
}
