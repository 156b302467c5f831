/*
 * Turns stored documents into the visits, comments and purchase invoices that the screens use, and
 * gives each kind a numeric key to sort by. Each normaliser reads the record, then fills gaps from
 * older field names, from the creation time or with fixed defaults. The keys end in 0 or fall back
 * from one date to the next, so that items without a usable date still have a place in the order.
 */
import type { FacturaCompra, LineaCompra, TipoPagoCompra } from "#domain/compras/facturaCompra";
import { diaDeCompra, pagadoDeCompra } from "#domain/compras/guardado";
import type { Fields } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { comoRegistro } from "#domain/registro";
import { aTexto, plegarCodigo, primerTexto } from "#domain/texto";
import { aMilisegundos, aTextoIso, diaEnBogota, type ValorTiempo } from "#domain/tiempo";
import type { ComentarioCliente, VisitaCliente } from "#domain/visitas/registros";

/** Documents of the historical collections as the screens read them, whatever version wrote them. */
export type Visita = VisitaCliente & { id: string };
export type Comentario = ComentarioCliente & { id: string; usuario: string };

interface Registro {
  id: string;
  data: Fields;
}

/**
 * Keeps the visit's own day, else takes the Bogotá day of its creation, else leaves the text
 * empty. The test above zero keeps a missing creation time from becoming a day in 1970.
 */
export function normalizarVisita({ id, data }: Registro): Visita {
  const visita = comoRegistro<VisitaCliente>(id, data);
  const creada = aMilisegundos(data.createdAt);
  return { ...visita, fecha: visita.fecha || (creada > 0 ? diaEnBogota(creada) : "") };
}

/** Newest first, by the day and hour that the visit is planned for. */
export function claveOrdenVisita({ fecha, hora }: Visita): number {
  // Without an hour the visit counts from midnight. A missing or malformed date parses to NaN,
  // which would upset the sort; 0 puts it last when the newest come first.
  return Date.parse(`${fecha}T${hora || "00:00"}`) || 0;
}

export function normalizarComentario({ id, data }: Registro): Comentario {
  const comentario = comoRegistro<ComentarioCliente>(id, data);
  // The moment that sorts the comment is also the one shown as its date, so list and screen agree.
  // Without such a moment the stored text stays.
  const momento = claveOrdenComentario(comentario);
  return {
    ...comentario,
    fecha: momento > 0 ? aTextoIso(momento) : aTexto(data.fecha),
    usuario: aTexto(data.usuario) || "Sistema",
  };
}

/**
 * The first of the three that gives a moment other than zero wins, so `fecha` counts just when
 * both timestamps fail.
 */
export function claveOrdenComentario({ escritoEn, createdAt, fecha }: ComentarioCliente): number {
  return aMilisegundos(escritoEn) || aMilisegundos(createdAt) || aMilisegundos(fecha);
}

/** A purchase invoice with every field that the screens count on. */
export type FacturaCompraLocal = FacturaCompra & {
  id: string;
  /** Absent when it says neither. */
  tipoPago?: TipoPagoCompra;
  lineas: LineaCompra[];
  total: number;
  montoPagado: number;
  /**
   * A stored balance wins, even when it is 0. Otherwise it is total less paid and never below 0:
   * 90,000 with 30,000 paid gives 60,000.
   */
  saldoPendiente: number;
};

/**
 * Builds the invoice field by field, so unlike visits and comments it drops what is not named
 * here; a new stored field must be added to reach the screens. `ahora` supplies the day for
 * missing dates and comes from the caller, which lets tests fix it.
 */
export function normalizarFacturaCompra({ id, data }: Registro, ahora: number): FacturaCompraLocal {
  const factura = comoRegistro<FacturaCompra>(id, data);
  // An empty text counts as missing and gives way to the alternative.
  const texto = (campo: string, alternativa = "") => primerTexto(data, [campo]) || alternativa;
  const hoy = diaEnBogota(ahora);
  const total = aNumero(data.total);
  const estado = texto("estado", "PENDIENTE");
  const montoPagado = pagadoDeCompra(factura);
  const tipoPago = leerTipoPago(primerTexto(data, ["tipoPago", "tipoDePago", "condicionPago"]));
  const mercanciaRecibida = leerBandera(data.mercanciaRecibida);
  const { createdAt, updatedAt } = factura;
  return {
    id,
    bodegaId: texto("bodegaId", "principal"),
    bodegaNombre: texto("bodegaNombre", "Bodega principal"),
    proveedor: texto("proveedor", "Sin Proveedor"),
    proveedorContactoId: texto("proveedorContactoId"),
    identificacionProveedor: texto("identificacionProveedor"),
    telefonoProveedor: texto("telefonoProveedor"),
    numeroRemision: texto("numeroRemision"),
    numeroFactura: texto("numeroFactura", "S/N"),
    fechaCreacion: texto("fechaCreacion") || diaDeCompra(factura) || hoy,
    fechaVencimiento: texto("fechaVencimiento", hoy),
    fechaRecepcion: texto("fechaRecepcion"),
    fechaUltimoAbono: texto("fechaUltimoAbono"),
    estado,
    lineas: [factura.lineas, factura.items].find(Array.isArray) ?? [],
    total,
    montoPagado,
    saldoPendiente: finito(data.saldoPendiente) ?? Math.max(total - montoPagado, 0),
    creadoPor: primerTexto(data, ["creadoPor", "updatedBy"]) || "Sistema",
    creadoPorId: texto("creadoPorId"),
    creadoPorNombre: texto("creadoPorNombre"),
    updatedBy: primerTexto(data, ["updatedBy", "creadoPor"]) || "Sistema",
    updatedById: texto("updatedById"),
    ...(tipoPago ? { tipoPago } : {}),
    ...(mercanciaRecibida === null ? {} : { mercanciaRecibida }),
    ...(esTiempo(createdAt) ? { createdAt } : {}),
    ...(esTiempo(updatedAt) ? { updatedAt } : {}),
  };
}

/**
 * The last update comes first, so an old invoice edited today goes ahead of a newer one left
 * alone.
 */
export function claveOrdenFacturaCompra({ updatedAt, createdAt, fechaCreacion }: FacturaCompra): number {
  return aMilisegundos(updatedAt) || aMilisegundos(createdAt) || aMilisegundos(fechaCreacion);
}

/**
 * Folding makes "Crédito" match CREDITO. Anything else gives null, and the invoice then has no
 * `tipoPago`.
 */
function leerTipoPago(texto: string): TipoPagoCompra | null {
  const tipo = plegarCodigo(texto);
  return tipo === "CONTADO" || tipo === "CREDITO" ? tipo : null;
}

/**
 * Null means that the value says neither yes nor no; the field is then left out instead of passing
 * for false.
 */
function leerBandera(valor: unknown): boolean | null {
  if (valor === true || valor === "true" || valor === 1 || valor === "1") return true;
  return valor === false || valor === "false" || valor === 0 || valor === "0" ? false : null;
}

/**
 * NaN as the fallback tells a missing number from a real 0.
 */
function finito(valor: unknown): number | null {
  const numero = aNumero(valor, Number.NaN);
  return Number.isNaN(numero) ? null : numero;
}

/**
 * Lets through plain values and objects with `seconds`; null and other objects are left out of the
 * invoice.
 */
function esTiempo(valor: ValorTiempo | undefined): valor is ValorTiempo {
  return valor !== undefined && valor !== null && (typeof valor !== "object" || "seconds" in valor);
}
