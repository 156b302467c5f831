import { pesosEnteros } from "../dinero";
import { BODEGA_PRINCIPAL } from "../inventario/registros";
import { aNumero, redondearUnidades } from "../numero";
import { claveSku } from "../productos/producto";
import { RuleFailure } from "../ruleFailure";
import { plegarCodigo, plegarEstado } from "../texto";
import { aMilisegundos, type Dia, diaDeTexto, diaEnBogota } from "../tiempo";
import { lineaActual, lineasDeCompra, normalizePurchaseLines, valorDeLineas } from "./costos";
import {
  type EstadoCompra,
  estaAnulada,
  type FacturaCompra,
  type LineaCompra,
  trajoMercancia,
} from "./facturaCompra";

export function bodegaDeCompra(factura: FacturaCompra): string {
  return factura.bodegaId || BODEGA_PRINCIPAL;
}

/** Whether two lists of lines buy the same: product, quantity, price, discount and VAT, line by line. */
export function mismasLineas(unas: readonly LineaCompra[], otras: readonly LineaCompra[]): boolean {
  return unas.length === otras.length && unas.every((linea, i) => huella(linea) === huella(otras[i] ?? {}));
}

function huella(deCualquierEdad: LineaCompra): string {
  const linea = lineaActual(deCualquierEdad);
  return JSON.stringify([
    claveSku(linea.sku),
    aNumero(linea.cantidad),
    aNumero(linea.precioUnitario),
    aNumero(linea.descuentoPorcentaje),
    aNumero(linea.ivaPorcentaje, 19),
  ]);
}

/** A provider numbers his invoices: two with one number are one, also when he has got another name since. */
export function mismaFactura(una: FacturaCompra, otra: FacturaCompra): boolean {
  const numero = plegarCodigo(una.numeroFactura);
  const mismoProveedor =
    plegarCodigo(una.proveedor) === plegarCodigo(otra.proveedor) ||
    (Boolean(una.proveedorContactoId) && una.proveedorContactoId === otra.proveedorContactoId);
  return numero !== "" && numero === plegarCodigo(otra.numeroFactura) && mismoProveedor;
}

/** What has been paid for a stored purchase. One of an earlier system may say no more than that it is paid. */
export function pagadoDeCompra({ montoPagado, estado, total }: FacturaCompra): number {
  const pagado = aNumero(montoPagado, Number.NaN);
  if (!Number.isNaN(pagado)) return pagado;
  return plegarEstado(estado) === "PAGADO" ? aNumero(total) : 0;
}

/**
 * How a purchase stands with its provider, for people to read. Who bought in cash owes nothing, and no payment is noted for it:
 * one with payments could be neither lowered nor deleted.
 */
export function pagoDeCompra(factura: FacturaCompra): { estado: string; pagado: number; debe: number } {
  const { tipoPago, total, estado = "", saldoPendiente } = factura;
  return tipoPago === "CONTADO" && !estaAnulada(factura)
    ? { estado: "PAGADO", pagado: aNumero(total), debe: 0 }
    : { estado, pagado: pagadoDeCompra(factura), debe: aNumero(saldoPendiente) };
}

/** The day of a stored purchase; orders since then have its costs. */
export function diaDeCompra({ fecha, fechaCreacion, createdAt }: FacturaCompra): Dia {
  const creada = aMilisegundos(createdAt);
  return diaDeTexto(fecha) || diaDeTexto(fechaCreacion) || (creada > 0 ? diaEnBogota(creada) : "");
}

/**
 * Refuses a total that is a tenth or ten times of what the lines are worth: a slip of the finger. Freight, retentions
 * and roundings make it differ by less. An invoice that was stored so may be put right in all else.
 */
export function exigirTotalVerosimil(antes: FacturaCompra | null, despues: FacturaCompra): void {
  if (estaAnulada(despues)) return;
  const [lineas, total] = [lineasDeCompra(despues), aNumero(despues.total)];
  if (antes && aNumero(antes.total) === total && mismasLineas(lineasDeCompra(antes), lineas)) return;
  const valor = valorDeLineas(lineas);
  if (valor === 0 || (total > valor / 10 && total < valor * 10)) return;
  throw new RuleFailure(
    "El total de la factura no corresponde a sus productos. Revisa las cantidades, los precios y el total.",
    "invalid-argument",
  );
}

export const COMPRA_CAMBIADA = "La factura cambió en otro dispositivo. Ábrela de nuevo antes de guardar.";

/** Refuses a save that rests on another state of the invoice than the stored one. Absent expectations are not asked. */
export function exigirCompraEsperada(
  guardada: FacturaCompra | null,
  esperada: { existe?: boolean; lineas?: readonly LineaCompra[]; total?: number; bodegaId?: string },
): void {
  const coincide =
    (esperada.existe === undefined || esperada.existe === (guardada !== null)) &&
    (esperada.lineas === undefined ||
      mismasLineas(esperada.lineas, guardada ? lineasDeCompra(guardada) : [])) &&
    (esperada.total === undefined || esperada.total === aNumero(guardada?.total)) &&
    (!esperada.bodegaId || guardada === null || esperada.bodegaId === bodegaDeCompra(guardada));
  if (coincide) return;
  throw new RuleFailure(COMPRA_CAMBIADA);
}

/** What is still owed for a purchase, and the state that follows from it. What was paid is never the sender's to say. */
export function saldosDeCompra(
  factura: FacturaCompra,
  pagado: number,
): { total: number; montoPagado: number; saldoPendiente: number; estado: EstadoCompra } {
  const [total, montoPagado] = [pesosEnteros(aNumero(factura.total)), pesosEnteros(pagado)];
  if (total < montoPagado) {
    throw new RuleFailure("El total de la factura no puede quedar por debajo del valor ya pagado.");
  }
  const saldoPendiente = total - montoPagado;
  return { total, montoPagado, saldoPendiente, estado: estadoDeCompra(factura, montoPagado, saldoPendiente) };
}

function estadoDeCompra(factura: FacturaCompra, montoPagado: number, saldoPendiente: number): EstadoCompra {
  if (estaAnulada(factura)) return "ANULADO";
  if (saldoPendiente <= 0) return "PAGADO";
  return montoPagado > 0 ? "PARCIAL" : "PENDIENTE";
}

/** One movement of stock that a purchase makes. */
export interface MovimientoCompra {
  sku: string;
  bodegaId: string;
  unidades: number;
}

/** The stock that must move when a purchase changes from one state to another; null: it didn't or won't exist. */
export function movimientosDeCompra(
  antes: FacturaCompra | null,
  despues: FacturaCompra | null,
): MovimientoCompra[] {
  const movimientos = new Map<string, MovimientoCompra>();
  for (const [factura, signo] of [
    [despues, 1],
    [antes, -1],
  ] as const) {
    if (!factura || !trajoMercancia(factura)) continue;
    const bodegaId = bodegaDeCompra(factura);
    for (const { sku, qty } of normalizePurchaseLines(lineasDeCompra(factura))) {
      const clave = JSON.stringify([sku, bodegaId]);
      const unidades = (movimientos.get(clave)?.unidades ?? 0) + signo * qty;
      movimientos.set(clave, { sku, bodegaId, unidades: redondearUnidades(unidades) });
    }
  }
  return [...movimientos.values()].filter(({ unidades }) => unidades !== 0);
}

/** The same by product, over all warehouses: a change of warehouse alone is no change here. */
export function deltaPorSku(movimientos: readonly MovimientoCompra[]): { [sku: string]: number } {
  const delta: { [sku: string]: number } = {};
  for (const { sku, unidades } of movimientos) delta[sku] = redondearUnidades((delta[sku] ?? 0) + unidades);
  return Object.fromEntries(Object.entries(delta).filter(([, unidades]) => unidades !== 0));
}
