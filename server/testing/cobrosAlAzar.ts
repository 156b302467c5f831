/*
 * Reads the receivables into one snapshot and draws the next operation from it, without writing
 * anything. verCuentas loads the lists, cobroAlAzar picks a kind of operation by weight, and the
 * function for that kind picks a record and fills in the request. Revisions and times in the
 * requests come from the snapshot, so they are out of date if somebody else changes the record in
 * between. Where no fitting record is found, the request mostly goes out with the id "X" or an
 * empty one instead of being skipped.
 */
import { randomUUID } from "node:crypto";
import type { azarCon } from "#domain/azar";
import type {
  AbonoCartera,
  FacturaCredito,
  GestionCobranza,
  MovimientoSaldoFavor,
  ReciboCobro,
  ReporteDinero,
} from "#domain/cartera/registros";
import type { DocumentRecord } from "#domain/documents";
import type { Visita } from "#domain/entregas/visitas";
import { haLlegado } from "#domain/pedidos/devoluciones";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos } from "#domain/tiempo";
import { corregirAlAzar } from "./correccionesAlAzar";
import { type Distribuidora, unaLinea, unPedido } from "./distribuidora";
import { vueltaDeLaPagina } from "./lineasAlAzar";
import type { Operacion } from "./operacionesAlAzar";

type Azar = ReturnType<typeof azarCon>;
type Lista<Registro> = (Registro & { id: string })[];

/** The receivables as accounting sees them when it decides what to do next. */
interface Cuentas {
  pedidos: Lista<Pedido>;
  entregas: Visita[];
  facturas: Lista<FacturaCredito>;
  abonos: Lista<AbonoCartera>;
  recibos: Lista<ReciboCobro>;
  reportes: Lista<ReporteDinero>;
  saldos: Lista<MovimientoSaldoFavor>;
  promesas: Lista<GestionCobranza>;
}

export async function verCuentas({ store }: Distribuidora): Promise<Cuentas> {
  // Joins the id of each document with its data, since the functions below look records up by
  // `id`.
  const leer = async <Registro extends object>(documentos: Promise<DocumentRecord<Registro>[]>) =>
    (await documentos).map(({ id, data }) => comoRegistro(id, data));
  // Records are picked by their position in these lists, so a fixed order matters: without it the
  // same draws could land on other records.
  const orderBy = { field: "createdAt", direction: "asc" } as const;
  return {
    pedidos: await leer(store.query({ collection: "pedidos", orderBy })),
    entregas: await leer(store.query({ collection: "registros_entregas", orderBy })),
    facturas: await leer(store.query({ collection: "cartera_facturas", orderBy })),
    abonos: await leer(store.query({ collection: "cartera_abonos", orderBy })),
    recibos: await leer(store.query({ collection: "cartera_recibos", orderBy })),
    reportes: await leer(store.query({ collection: "cartera_reportes", orderBy })),
    saldos: await leer(store.query({ collection: "saldos_favor_movimientos", orderBy })),
    promesas: await leer(store.query({ collection: "cartera_gestiones", orderBy })),
  };
}

/** What happens to debts: mostly what makes sense, now and then what must be refused. */
export function cobroAlAzar(cuentas: Cuentas, azar: Azar): Operacion {
  // The limits are cumulative, so each weight is the difference from the limit before. A 40 passes
  // 36 and stops at 47: deshacer has 11 chances in 100, and gestionar gets the last 5. Changing
  // one limit also changes the weight of the next line.
  const suerte = azar(100);
  if (suerte < 14) return venderACredito(cuentas, azar);
  if (suerte < 18) return devolver(cuentas, azar);
  if (suerte < 22) return corregirAlAzar(cuentas.pedidos, azar);
  if (suerte < 36) return mover(cuentas, ["FACTURADO", "PENDIENTE", "NO ENTREGADO"], "ENTREGADO", azar);
  if (suerte < 47) return deshacer(cuentas, azar);
  if (suerte < 56) return abonar(cuentas, azar);
  if (suerte < 63) return cobrarGrupo(cuentas, azar);
  if (suerte < 71) return editarAbono(cuentas, azar);
  if (suerte < 80) return anularAbono(cuentas, azar);
  if (suerte < 85) return reportar(cuentas, azar);
  if (suerte < 90) return resolverReporte(cuentas, azar);
  if (suerte < 95) return cambiarSaldo(cuentas, azar);
  return gestionar(cuentas, azar);
}

/**
 * Gives undefined for an empty list, which is why the callers use `?.` and a fallback.
 */
function unoDe<Elemento>(azar: Azar, lista: readonly Elemento[]): Elemento | undefined {
  return lista[azar(lista.length)];
}

function pedir(
  nombre: string,
  solicitud: Operacion["solicitud"],
  quien: Operacion["quien"] = "admin",
): Operacion {
  // A new id for each operation drawn. It comes before the spread, so a request that brings its
  // own id would keep that one.
  return { quien, nombre, solicitud: { requestId: randomUUID(), ...solicitud } };
}

/**
 * Half of the payments are in cash. Of the transfers, one in twenty names no bank.
 */
const medio = (azar: Azar) =>
  azar(2)
    ? { metodo: "EFECTIVO", banco: "", observacion: "" }
    : { metodo: "TRANSFERENCIA", banco: azar(20) ? "Banco Uno" : "", observacion: "Al azar" };

/** Often all of it, sometimes more than there is. */
function parteDe(importe: number, azar: Azar): number {
  // For 1,000 and a draw of 37 the choices are 1,000, 370, 500 and 1,000.01: the whole, a random
  // share in whole cents, half, and one cent too much. The share may also be 0.
  return (
    [importe, Math.round(importe * azar(100)) / 100, Math.round(importe * 50) / 100, importe + 0.01][
      azar(4)
    ] ?? importe
  );
}

function venderACredito({ pedidos }: Cuentas, azar: Azar): Operacion {
  const items = [unaLinea("ARROZ", 1 + azar(20)), unaLinea("JABON", 1 + azar(5))];
  // One sale in five also carries a line of goods coming back, with a negative subtotal.
  if (azar(5) === 0) items.push(unaLinea("JABON", 1, { tag: "Devolución", subtotal: -1_500 }));
  // Each spread adds its fields only when its draw is 0. The balance to use is at most 500 to
  // 4,500, and the order referred to may be any in the list, of whatever client or state.
  const pedido = {
    clienteId: azar(4) ? "CREDITO" : "MOROSO",
    creditoUsar: true,
    ...(azar(3) === 0 && { saldoFavorUsar: true, saldoFavorMaximo: 500 * (1 + azar(9)) }),
    ...(azar(5) === 0 && { pedidoOrigenId: unoDe(azar, pedidos)?.id }),
  };
  return { quien: "admin", nombre: "crearPedidoSeguro", solicitud: unPedido(items, pedido) };
}

/** Something of a delivered invoice comes back, whether it was paid by then or not. */
function devolver({ pedidos }: Cuentas, azar: Azar): Operacion {
  const origen = unoDe(azar, pedidos.filter(haLlegado));
  // What already refers to the same order is handed on together with it. With no order found this
  // matches those that refer to none, but then `items` is empty and the list isn't used.
  const documentos = pedidos.filter(({ pedidoOrigenId }) => pedidoOrigenId === origen?.id);
  const items = origen ? vueltaDeLaPagina(azar, origen, documentos) : [];
  const pedido = { clienteId: origen?.clienteId, creditoUsar: true, pedidoOrigenId: origen?.id };
  return { quien: "admin", nombre: "crearPedidoSeguro", solicitud: unPedido(items, pedido) };
}

function mover(
  { pedidos, entregas }: Cuentas,
  desde: string[],
  nuevoEstado: string | undefined,
  azar: Azar,
): Operacion {
  // Only orders on credit whose state is one of `desde` qualify; an order without a state counts
  // as "".
  const pedido = unoDe(
    azar,
    pedidos.filter(({ estado = "", creditoUsar }) => creditoUsar && desde.includes(estado)),
  );
  // Cash runs from 0 to 4,500 in steps of 500, and the transfer is 0 or 1,000.5, without regard to
  // what the order costs.
  const recaudo = {
    montoEfectivo: 500 * azar(10),
    montoTransferencia: azar(2) * 1_000.5,
    banco: "Banco Uno",
  };
  // Half of the time the request names an earlier visit to this same order, if there is one.
  const deAntes = entregas.filter(({ pedidoId }) => pedidoId === pedido?.id);
  const registroEntregaId = azar(2) ? unoDe(azar, deAntes)?.id : undefined;
  return {
    quien: "admin",
    nombre: "actualizarEstadoPedidoSeguro",
    solicitud: {
      pedidoId: pedido?.id ?? "X",
      nuevoEstado,
      extras: { motivo: "Revisado", recaudo, registroEntregaId },
      opciones: { versionTesoreria: 1, expectedUpdatedAtMs: aMilisegundos(pedido?.updatedAt) },
    },
  };
}

/** Mostly one that can be undone: nobody has paid for it since, though what was paid at the door may be void. */
function deshacer(cuentas: Cuentas, azar: Azar): Operacion {
  const { abonos, facturas, pedidos } = cuentas;
  // Payments made at the door don't count here, because they belong to the delivery that is to be
  // undone.
  const pagados = abonos.filter(({ anulado, origen }) => !anulado && origen !== "ENTREGA");
  const conAbonos = new Set(pagados.map(({ pedidoId }) => pedidoId));
  // An invoice with reported money that is still pending blocks its order as well. Its id is
  // compared with order ids, so both must stay the same.
  for (const { id, reportadoPendiente } of facturas) if (reportadoPendiente > 0) conAbonos.add(id);
  const anulados = new Set(abonos.filter(({ anulado }) => anulado).map(({ pedidoId }) => pedidoId));
  // Two times in three only orders with a voided payment qualify, so that undoing after voiding
  // comes up often.
  const soloAnulados = azar(3) > 0;
  // One order in twenty gets through whatever hangs on it, so that refusals occur too. The draw is
  // made anew for each order.
  const libres = pedidos.filter(
    ({ id }) => azar(20) === 0 || (!conAbonos.has(id) && (!soloAnulados || anulados.has(id))),
  );
  const estado = azar(3) ? "FACTURADO" : unoDe(azar, ["ANULADO", "DEVOLUCION"]);
  // Hands mover a copy of the snapshot with fewer orders; mover narrows them further to delivered
  // ones on credit.
  return mover({ ...cuentas, pedidos: libres }, ["ENTREGADO"], estado, azar);
}

const conSaldo = ({ facturas }: Cuentas) => facturas.filter(({ saldoPendiente }) => saldoPendiente > 0);

function abonar(cuentas: Cuentas, azar: Azar): Operacion {
  const factura = unoDe(azar, conSaldo(cuentas));
  // The money of somebody's report, whatever has become of that.
  const reporte = azar(3) ? undefined : unoDe(azar, cuentas.reportes);
  // With a report, its order and amount are taken over. The defaults are worked out only when a
  // value is missing, so parteDe makes no draws if the report has an amount.
  const { pedidoId = factura?.id ?? "X", importe = parteDe(factura?.saldoPendiente ?? 1, azar) } =
    reporte ?? {};
  // Half of the payments that follow a report name it; the others look like separate payments for
  // the same money.
  const reporteId = azar(2) ? (reporte?.id ?? "") : "";
  return pedir("registrarAbonoCliente", { pedidoId, importe, reporteId, ...medio(azar) });
}

function cobrarGrupo(cuentas: Cuentas, azar: Azar): Operacion {
  const clienteId = azar(4) ? "CREDITO" : "MOROSO";
  // One invoice in thirty gets in although it belongs to another client.
  const suyas = conSaldo(cuentas).filter((factura) => factura.clienteId === clienteId || azar(30) === 0);
  // Takes the first one to four in order of creation, and pays each in full or by half. With no
  // open invoice the list is empty and the request goes out all the same.
  const aplicaciones = suyas.slice(0, 1 + azar(4)).map(({ id, saldoPendiente }) => ({
    pedidoId: id,
    importe: azar(2) ? saldoPendiente : Math.round(saldoPendiente * 50) / 100,
  }));
  // One collection in three names a promise, which may be that of another client.
  const promesaId = azar(3) ? "" : (unoDe(azar, cuentas.promesas)?.id ?? "");
  return pedir("registrarCobroGrupo", { clienteId, promesaId, aplicaciones, ...medio(azar) });
}

function editarAbono({ abonos, recibos }: Cuentas, azar: Azar): Operacion {
  // One time in ten voided payments are among the candidates too.
  const abono = unoDe(azar, azar(10) ? abonos.filter(({ anulado }) => !anulado) : abonos);
  // A payment may have no receipt in the list; the revision sent for it is then 0.
  const recibo = recibos.find(({ id }) => id === abono?.reciboId);
  return pedir("editarAbonoCliente", {
    id: abono?.id ?? "X",
    revision: abono?.revision ?? 1,
    revisionCobro: recibo?.revision ?? 0,
    importe: parteDe(abono?.importe ?? 1, azar),
    ...medio(azar),
    motivo: "Al azar",
  });
}

function anularAbono({ abonos }: Cuentas, azar: Azar): Operacion {
  const vigentes = abonos.filter(({ anulado }) => !anulado);
  // What was paid at the door is voided often, so that its delivery is undone afterwards.
  const enLaPuerta = vigentes.filter(({ origen }) => origen === "ENTREGA");
  // If the draw asks for a payment at the door and there is none, the id is "X", even when other
  // payments could be voided.
  const abono = unoDe(azar, azar(2) ? enLaPuerta : vigentes);
  return {
    quien: "admin",
    nombre: "anularAbonoCliente",
    solicitud: { id: abono?.id ?? "X", motivo: "Al azar" },
  };
}

function reportar(cuentas: Cuentas, azar: Azar): Operacion {
  // Whoever reads that his money wasn't found often sends the same again.
  const perdidos = cuentas.reportes.filter(({ estado, repetidoEn }) => estado === "RECHAZADO" && !repetidoEn);
  const perdido = azar(2) ? unoDe(azar, perdidos) : undefined;
  const factura = perdido
    ? cuentas.facturas.find(({ id }) => id === perdido.pedidoId)
    : unoDe(azar, conSaldo(cuentas));
  // Starts from half of what is owed, so that several reports fit on one invoice. Of 10,000 owed,
  // parteDe gets 5,000 and gives 5,000.01 at most. A report sent again keeps the amount of the
  // lost one.
  const importe = perdido?.importe ?? parteDe((factura?.saldoPendiente ?? 2) / 2, azar);
  const solicitud = {
    pedidoId: factura?.id ?? "X",
    clienteId: factura?.clienteId ?? "X",
    importe,
    ...medio(azar),
  };
  return pedir("reportarCobroCliente", solicitud, "vendedora");
}

function resolverReporte({ reportes }: Cuentas, azar: Azar): Operacion {
  // One time in ten reports that were already resolved are among the candidates.
  const reporte = unoDe(azar, azar(10) ? reportes.filter(({ estado }) => estado === "PENDIENTE") : reportes);
  // Two out of three are confirmed.
  const accion = azar(3) ? "CONFIRMAR" : "RECHAZAR";
  const solicitud = { id: reporte?.id ?? "X", accion, motivo: "Al azar" };
  return { quien: "admin", nombre: "resolverReporteCobro", solicitud };
}

function cambiarSaldo({ saldos }: Cuentas, azar: Azar): Operacion {
  const clienteId = azar(5) ? "CREDITO" : "MOROSO";
  const saldo = {
    clienteId,
    anticipo: 500 * (1 + azar(20)),
    motivo: "Otro acuerdo",
    motivoTipo: "OTRO",
    explicacion: "",
    documentoOrigen: "",
  };
  // Looks only among the advances of the client just drawn, so that a correction doesn't name
  // somebody else's movement.
  const movimiento = unoDe(
    azar,
    saldos.filter((uno) => uno.clienteId === clienteId && uno.tipo === "ANTICIPO"),
  );
  // Without an advance to correct, a new one is entered; otherwise that happens half of the time.
  // The draw is made only if there is an advance.
  if (!movimiento || azar(2)) return pedir("registrarSaldoFavorCliente", saldo);
  const { id: movimientoId, version = 0 } = movimiento;
  return pedir("corregirSaldoFavorCliente", {
    ...saldo,
    accion: azar(2) ? "EDITAR" : "ANULAR",
    movimientoId,
    version,
  });
}

function gestionar(cuentas: Cuentas, azar: Azar): Operacion {
  // If there is no earlier entry to change, a new one is made, with version 0.
  const guardada = azar(2) ? unoDe(azar, cuentas.promesas) : undefined;
  if (guardada) return cambiarGestion(guardada, azar);
  const factura = unoDe(azar, conSaldo(cuentas));
  return pedir("guardarGestionCartera", {
    version: 0,
    clienteId: factura?.clienteId ?? "CREDITO",
    pedidoId: azar(2) ? (factura?.id ?? "") : "",
    tipo: unoDe(azar, ["PROMESA", "LLAMADA", "VISITA"]),
    estado: "PENDIENTE",
    detalle: "Paga el viernes",
    responsable: "ana",
    proximaFecha: "2026-05-10",
    proximaHora: "09:00",
    importe: 10_000,
  });
}

/** The client asks for more time, promises another amount, or somebody settles it by hand. */
function cambiarGestion(gestion: GestionCobranza & { id: string }, azar: Azar): Operacion {
  const { id, version, clienteId, pedidoId, tipo, estado, detalle, responsable } = gestion;
  // Sends the version that was read, along with the fields that stay the same. The date falls
  // between the 10th and the 18th of May. One time in three the state is drawn anew, which may
  // give the same one again.
  return pedir("guardarGestionCartera", {
    id,
    version,
    clienteId,
    pedidoId,
    tipo,
    detalle,
    responsable,
    estado: azar(3) ? estado : unoDe(azar, ["PENDIENTE", "RESUELTO"]),
    proximaFecha: `2026-05-1${azar(9)}`,
    proximaHora: "09:00",
    importe: azar(2) ? gestion.importe : 500 * (1 + azar(30)),
  });
}
