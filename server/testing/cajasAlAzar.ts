/*
 * Draws at random what somebody asks for next at a till or in the office, without sending it.
 * mirarCajas reads tills, shifts, sales and offers into a view, and enCajaAlAzar chooses from that
 * view a request that mostly fits the state of one till. The view isn't updated by what is asked,
 * so it has to be read again once an operation has changed something. Choices come from the azar
 * that is passed in, while request ids and times don't. The order of the draws matters: one more
 * or one less shifts all that follow.
 */
import { randomUUID } from "node:crypto";
import type { azarCon } from "#domain/azar";
import { cents } from "#domain/dinero";
import type { DocumentRecord } from "#domain/documents";
import { esEstadoAnulado } from "#domain/pedidos/estados";
import type { Pedido } from "#domain/pedidos/pedido";
import { lineaDeDevolucion, productosPorDevolver } from "#domain/pedidos/porDevolver";
import { faltanteSinAclarar } from "#domain/punto-venta/arqueo";
import type { Caja } from "#domain/punto-venta/caja";
import { efectivoEnCaja, type Turno } from "#domain/punto-venta/turnoAbierto";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos } from "#domain/tiempo";
import { valorarCarrito } from "../demo/carrito";
import { serverTime } from "../serverClock";
import { PRECIOS, unPedido } from "./distribuidora";
import { enEfectivo, type Mostrador } from "./mostrador";
import type { Person } from "./testCompany";

/**
 * Called with n it serves as a whole number from 0 to n - 1, so azar(8) === 0 is one chance in
 * eight.
 */
type Azar = ReturnType<typeof azarCon>;

/** What puts right what was typed wrongly at a till, each by its name. */
export const CORRECCIONES_DE_CAJA: readonly string[] = [
  "corregir la base",
  "contar de nuevo el último turno",
  "devolver lo que no fue en efectivo",
];

export const EN_LA_OFICINA = "devolver en la oficina";
const OTRO_PRECIO = "poner otro precio";

/** Something that somebody asks for at a till. */
export interface Operacion {
  /** Its action, or what it is for where that says more. */
  nombre: string;
  quien: Person;
  /** What the office asks for; else it happens at the till. */
  funcion?: string;
  /**
   * The action is empty for what the office asks, where funcion says what is called.
   */
  solicitud: { accion: string; [campo: string]: unknown };
}

interface Vista {
  cajas: Caja[];
  turnos: Map<string, Turno>;
  ventas: (Pedido & { id: string })[];
  /** By which the office took something of them back. */
  devoluciones: (Pedido & { id: string })[];
  ofertas: string[];
}

/**
 * Orders are read once and split by whether they carry puntoVenta. The collections are read one
 * after another and not in one transaction, so writes in between could leave a view whose parts
 * don't match.
 */
export async function mirarCajas({ store }: Mostrador): Promise<Vista> {
  const leer = async <Registro extends object>(documentos: Promise<DocumentRecord<Registro>[]>) =>
    (await documentos).map(({ id, data }) => comoRegistro(id, data));
  const pedidos = await leer(store.query({ collection: "pedidos" }));
  return {
    cajas: await leer(store.query({ collection: "pos_cajas" })),
    turnos: new Map(
      (await leer(store.query({ collection: "pos_sesiones" }))).map((turno) => [turno.id, turno]),
    ),
    ventas: pedidos.filter(({ puntoVenta }) => puntoVenta),
    devoluciones: pedidos.filter(({ puntoVenta }) => !puntoVenta),
    ofertas: (await leer(store.query({ collection: "pos_ofertas" }))).map(({ id }) => id),
  };
}

/** What may happen next at one of the tills: sensible for the most part, and now and then what must be refused. */
export async function enCajaAlAzar(tienda: Mostrador, vista: Vista, azar: Azar): Promise<Operacion> {
  // One time in eight the office has its turn. If it finds nothing to do, the tills go on as
  // usual.
  const enOficina = azar(8) === 0 ? enOficinaAlAzar(tienda, vista, azar) : null;
  if (enOficina) return enOficina;
  const caja = vista.cajas[azar(vista.cajas.length)];
  if (!caja) throw new Error("There is no till.");
  const personas = [tienda.cajera, tienda.otraCajera, tienda.supervisora, tienda.otraSupervisora];
  const alguien = personas[azar(personas.length)] ?? tienda.cajera;
  const turno = vista.turnos.get(caja.sesionActual ?? "");
  // Whoever opened the shift, if it is one of these four. One time in ten the request comes from
  // somebody drawn at random instead, who may happen to be the same person.
  const suyo = personas.find(({ userId }) => userId === turno?.usuarioId) ?? alguien;
  const quien = azar(10) === 0 ? alguien : suyo;
  // The fields come last, so they could replace the request id or the till. Passing undefined as
  // the person falls back to quien.
  const pedir = (accion: string, campos: object, otro = quien, nombre = accion): Operacion => ({
    nombre,
    quien: otro,
    solicitud: { accion, requestId: randomUUID(), cajaId: caja.id, ...campos },
  });
  const { controlCaja } = caja.configuracion;
  // Splits an amount into notes of 1,000 and a rest in hundredths: 12,345.67 gives 12 notes and
  // 34,567 hundredths. Rounding removes what the division leaves behind the last hundredth.
  const contar = (importe: number) => [
    { valor: 0.01, cantidad: Math.round((importe % 1_000) * 100) },
    { valor: 1_000, cantidad: Math.floor(importe / 1_000) },
  ];

  const supervisora = azar(2) === 0 ? tienda.supervisora : tienda.otraSupervisora;
  const cerrado = ultimoTurno(vista, caja.id, "CERRADA");
  // It was on its way while the drawer was counted; by now the next shift may have begun.
  if (cerrado?.closedAt && azar(20) === 0) {
    const suya = await ventaAlAzar(tienda, vista, caja, azar);
    const vendio = personas.find(({ userId }) => userId === cerrado.usuarioId);
    // One millisecond before the close, and it replaces both times that the drawn sale brought
    // along. The seller is the one of that closed shift, not of the present one.
    const antesDelCierre = aMilisegundos(cerrado.closedAt) - 1;
    return pedir(
      "VENDER",
      { ...suya, acordadaMs: antesDelCierre, pagadaMs: antesDelCierre },
      vendio,
      "vender antes del cierre",
    );
  }
  if (!turno) {
    const anterior = ultimoTurno(vista, caja.id);
    // A count with a zero too many is noticed at once, or never.
    if (anterior && (anterior.diferencia ?? 0) > 0 ? azar(2) === 0 : azar(12) === 0) {
      // No close is waiting here, so the shift's own id is sent. A close that still waits, further
      // down, is named by its solicitudId.
      const campos = { solicitudId: anterior?.id ?? "", aprobar: false, motivo: "Tenía un cero de más" };
      return pedir("RESOLVER_CIERRE", campos, supervisora, "contar de nuevo el último turno");
    }
    if (caja.relevoPendiente && azar(4) === 0) {
      const sesionAnteriorId = caja.relevoPendiente.sesionId;
      return pedir("CANCELAR_RELEVO", { motivo: "Nadie vino", sesionAnteriorId }, tienda.supervisora);
    }
    // The base that was left for this shift, or else up to 99,000 in whole thousands. One time in
    // four it gets a zero too many, and one time in ten 500 more: 20,000 can become 200,000 or
    // even 200,500. The count is made from what was typed, so the two agree.
    const habia = caja.basePendiente ?? 1_000 * azar(100);
    const tecleada = azar(4) === 0 ? cents(habia * 10) : habia;
    const base = azar(10) === 0 ? tecleada + 500 : tecleada;
    return pedir("ABRIR", { base, aceptarRelevo: true, conteo: contar(base) });
  }
  // While a close waits for an answer, nothing but that answer is drawn for the till. Two in three
  // are approved.
  if (turno.cierrePendiente) {
    const { solicitudId } = turno.cierrePendiente;
    return pedir("RESOLVER_CIERRE", { solicitudId, aprobar: azar(3) > 0, motivo: "Revisado" }, supervisora);
  }
  // One draw shared out among the branches below: 60 in 100 are sales, 12 returns, 16 movements of
  // cash, and the remaining 12 close the shift.
  const suerte = azar(100);
  if (suerte < 60) {
    const venta = await ventaAlAzar(tienda, vista, caja, azar);
    return pedir("VENDER", venta);
  }
  if (suerte < 72) {
    const deCaja = vista.ventas.filter(({ puntoVenta }) => puntoVenta?.cajaId === caja.id);
    // Sales whose cash seems not to have come in go before ordinary returns, and a supervisor asks
    // for them.
    const sinEfectivo = deCaja.filter((venta) => faltoSuEfectivo(vista, venta));
    const era = sinEfectivo[azar(sinEfectivo.length)]?.id;
    const devolucion = { motivo: "Salió malo", confirmarReembolso: true };
    if (era) {
      const campos = { ...devolucion, pedidoId: era, efectivoNuncaEntro: true };
      return pedir("DEVOLVER", campos, supervisora, "devolver lo que no fue en efectivo");
    }
    return pedir("DEVOLVER", { ...devolucion, pedidoId: deCaja[azar(deCaja.length)]?.id ?? "X" });
  }
  if (suerte < 88) {
    const tipo = azar(2) === 0 ? "INGRESO" : "RETIRO";
    // From nothing to 49,999.99, without a look at the drawer, so a withdrawal can ask for more
    // than there is.
    const importe = azar(5_000_000) / 100;
    return pedir("MOVIMIENTO", {
      tipo,
      importe,
      motivo: "Cambio",
      contrapartida: azar(8) === 0 ? "111020" : "1110",
    });
  }
  // A card that was entered as cash is missing in the drawer.
  const deTurno = vista.ventas.filter((venta) => venta.puntoVenta?.sesionId === turno.id);
  // The index is drawn from three times the length, so about one close in three hits a sale, and
  // its cash is what will be missing. Otherwise, one time in three, something under 3,000 is
  // missing.
  const comoEfectivo = deTurno[azar(deTurno.length * 3)]?.puntoVenta?.pago.montoEfectivo ?? 0;
  const falta = comoEfectivo || (azar(3) === 0 ? azar(3_000) : 0);
  // What nobody types on purpose: the supervisor who counts finds the drawer with a tenth of it.
  const base = turno.base >= BASE_CON_UN_CERO_DE_MAS ? cents(turno.base / 10) : turno.base;
  // Three in four wrong bases are corrected while closing. With the rest, the drawer still holds
  // only the tenth, so the count falls short of what the shift expects.
  const corrige = base !== turno.base && azar(4) > 0;
  // What really lies in the drawer: the expected cash with the typed base swapped for the true
  // one, less what is missing. With 230,000 expected on a base of 200,000 that should be 20,000,
  // it is 50,000. It doesn't go below zero.
  const hay = Math.max(0, Math.round((efectivoEnCaja(turno) - turno.base + base - falta) * 100) / 100);
  // One time in six the count too gets a zero too many.
  const contado = azar(6) === 0 ? hay * 10 : hay;
  // What is kept for the next shift can't exceed what was counted. One time in four the transfers
  // are 100 off.
  const campos = {
    contado,
    ...(corrige && { base }),
    observacion: "Contado dos veces",
    paraRelevo: controlCaja.relevo && azar(2) === 0,
    baseConservar: Math.min(contado, 20_000),
    conteo: contar(contado),
    cuadres: {
      transferencia: turno.transferencia - turno.devolucionesTransferencia + (azar(4) === 0 ? 100 : 0),
      tarjeta: turno.tarjeta - turno.devolucionesTarjeta,
    },
  };
  return corrige ? pedir("CERRAR", campos, supervisora, "corregir la base") : pedir("CERRAR", campos);
}

/**
 * A base drawn above without the extra zero is at most 99,500, so it stays below this. So does
 * 5,000 typed as 50,000, which is then taken as it stands.
 */
const BASE_CON_UN_CERO_DE_MAS = 100_000;

/**
 * Whether the unexplained shortage of a closed shift is large enough to hold the cash of this
 * sale: with 10,000 missing, a sale of 8,000 in cash qualifies and one of 12,000 doesn't. Several
 * sales of one shift can qualify for the same shortage.
 */
function faltoSuEfectivo({ turnos }: Vista, { estado, puntoVenta }: Pedido): boolean {
  const turno = turnos.get(puntoVenta?.sesionId ?? "");
  const efectivo = puntoVenta?.pago.montoEfectivo ?? 0;
  if (turno?.estado !== "CERRADA" || esEstadoAnulado(estado) || efectivo === 0) return false;
  return faltanteSinAclarar(turno) >= efectivo;
}

/**
 * The shift of this till that was opened last, in the given state or, without one, in whichever
 * state.
 */
function ultimoTurno({ turnos }: Vista, cajaId: string, estado?: Turno["estado"]): Turno | undefined {
  return [...turnos.values()]
    .filter((turno) => turno.cajaId === cajaId && (!estado || turno.estado === estado))
    .sort((a, b) => (a.openedAt < b.openedAt ? 1 : -1))[0];
}

/** The office takes a sale back, all of it or a part, or finds that nothing came back. Null: there is none. */
function enOficinaAlAzar(
  { admin }: Mostrador,
  { ventas, devoluciones }: Vista,
  azar: Azar,
): Operacion | null {
  const enOficina = (funcion: string, solicitud: object): Operacion => ({
    nombre: EN_LA_OFICINA,
    quien: admin,
    funcion,
    solicitud: { accion: "", ...solicitud },
  });
  if (azar(3) === 0) return { ...enOficina("cargarListaSeguro", otroPrecio(azar)), nombre: OTRO_PRECIO };
  const devolucion = azar(3) === 0 ? devoluciones[azar(devoluciones.length)] : undefined;
  if (devolucion) {
    // Voids a return or brings a voided one back, so the same document can go to and fro.
    const nuevoEstado = devolucion.estado === "ANULADO" ? "FACTURADO" : "ANULADO";
    // The time of the last change as the view saw it, which is outdated if the document has
    // changed since.
    const opciones = { versionTesoreria: 1, expectedUpdatedAtMs: aMilisegundos(devolucion.updatedAt) };
    const cambio = { pedidoId: devolucion.id, nuevoEstado, extras: { motivo: "Revisado" }, opciones };
    return enOficina("actualizarEstadoPedidoSeguro", cambio);
  }
  // The index is drawn from the number of all sales, not of the delivered ones. With 4 delivered
  // out of 10, six draws in ten find none, and the till has its turn.
  const venta = ventas.filter(({ estado }) => estado === "ENTREGADO")[azar(ventas.length)];
  if (!venta) return null;
  // Earlier returns of the same sale, so that what they took back can be considered.
  const documentos = devoluciones.filter(({ pedidoOrigenId }) => pedidoOrigenId === venta.id);
  const productos = productosPorDevolver(venta, documentos, [], (sku) => ({ sku, nombre: sku }));
  const vuelven = azar(2) === 0 ? productos : productos.slice(0, 1);
  const items = vuelven.map((producto) => {
    // One time in three at most one unit comes back. A rest of 0.375 stays 0.375.
    const unidades = azar(3) === 0 ? Math.min(1, producto.unidades) : producto.unidades;
    return lineaDeDevolucion({ producto, unidades, motivo: "No rota", reintegrarInventario: true });
  });
  const solicitud = unPedido(items, { clienteId: venta.clienteId, pedidoOrigenId: venta.id });
  return enOficina("crearPedidoSeguro", solicitud);
}

/** What is dearer in the list that somebody loads than it is in the carts of customers who are paying. */
function otroPrecio(azar: Azar): object {
  const filas = [{ linea: 2, celdas: ["ACEITE", String(PRECIOS.ACEITE + 500 * azar(3))] }];
  const tabla = { titulos: ["Código", "Precio General"], filas };
  return { requestId: randomUUID(), lista: "PRODUCTOS", tabla };
}

async function ventaAlAzar(
  tienda: Mostrador,
  { ofertas }: Vista,
  { id: cajaId }: Caja,
  azar: Azar,
): Promise<object> {
  const skus = ["ARROZ", "ACEITE", "JABON"].filter(() => azar(2) === 0);
  // One line in five has a quantity in eighths, from 0.125 to 5, which floating point holds
  // exactly. The others have 1 to 12 units. Each product is in the cart half of the time, so a
  // cart can have no lines.
  const lineas = skus.map((sku) => ({ sku, qty: azar(5) === 0 ? (1 + azar(40)) / 8 : 1 + azar(12) }));
  const elegidas = ofertas.filter(() => azar(4) === 0);
  const combos = Object.fromEntries(elegidas.map((id) => [id, 1 + azar(3)]));
  const clienteId = azar(3) === 0 ? `C${1 + azar(3)}` : "";
  // Read before the cart is valued, so the sale is agreed no later than its prices are looked up.
  const acordadaMs = serverTime();
  const { total, ...venta } = await valorarCarrito(tienda.store, {
    cajaId,
    lineas,
    ofertas: elegidas,
    combos,
    clienteId,
    ahora: Date.now(),
    listaPrecioId: clienteId ? "" : "lista-1",
  });
  // One sale in three is paid by card, in whole, by half or by a third. Of 10,000, a third is
  // 3,333.33, and the cash is the rest, 6,666.67, so that both add up to the total.
  const tarjeta = azar(3) === 0 ? Math.round((total * 100) / (1 + azar(3))) / 100 : 0;
  const efectivo = Math.round((total - tarjeta) * 100) / 100;
  // The customer hands over the exact cash or 1,000 or 2,000 more, which calls for change.
  const pago = enEfectivo(efectivo, {
    tarjeta,
    referencia: tarjeta > 0 ? "Voucher 55" : "",
    entregado: efectivo > 0 ? efectivo + 1_000 * azar(3) : 0,
  });
  return { ...venta, pago, acordadaMs, pagadaMs: acordadaMs };
}
