import { parteContada } from "../numero";
import type { Pedido } from "../pedidos/pedido";
import { RuleFailure } from "../ruleFailure";
import { MEDIOS_DE_RECAUDO, porMedio } from "../tesoreria/medios";
import { CUENTA_CLIENTES, type CuentaTesoreria, type MovimientoTesoreria } from "../tesoreria/registros";
import type { Dia } from "../tiempo";
import { pedidoGestionado } from "./pedidoRuta";
import {
  CUENTAS_RECAUDO_INACTIVAS,
  calcularTotalACobrar,
  cuentasRecibenRecaudo,
  importesDeRecaudo,
  metodoDeRecaudo,
  motivoRecaudoInvalido,
  sumarRecaudo,
} from "./recaudo";
import {
  lineasDeEntrega,
  motivoDeRegistro,
  resultadoDeEntrega,
  tieneFaltanteSinCausa,
} from "./registroEntrega";
import type { EstadoFinalEntrega, ManifiestoEntrega, RegistroEntrega } from "./registros";

/**
 * The server's side of a delivery: whether a record that a device sent fits its order and its route, and what
 * follows from it. Prices come from the order, never from the record.
 */

type PedidoGuardado = Pedido & { id: string };

/** Whether this delivery person may deliver this order now. */
export function comprobarPedidoEnRuta(
  pedido: PedidoGuardado,
  manifiesto: ManifiestoEntrega | null,
  entregadorId: string,
  registro: Pick<RegistroEntrega, "entregadorId" | "recaudo">,
): void {
  if (registro.entregadorId !== entregadorId) {
    throw new RuleFailure("Este pedido no está asignado a tu ruta.", "permission-denied");
  }
  if (pedido.entregadorAsignadoId !== entregadorId) {
    throw new RuleFailure(avisoPedidoFuera(pedido, registro.recaudo.monto), "permission-denied");
  }
  const enCurso =
    manifiesto?.entregadorId === entregadorId &&
    manifiesto.estado === "EN_CURSO" &&
    manifiesto.pedidosIds?.includes(pedido.id);
  if (!enCurso) throw new RuleFailure("La ruta de este pedido no está en curso.");
  // As his phone and the end of his day ask it: else an order could be neither delivered nor left.
  if (pedidoGestionado(pedido)) throw new RuleFailure("Este pedido ya fue gestionado.");
}

/**
 * For who stands at a client's door with an order that the office has taken off his route meanwhile: what he was given is
 * booked nowhere.
 */
export function avisoPedidoFuera({ clienteNombre }: Pick<Pedido, "clienteNombre">, recibido: number): string {
  const fuera = `El pedido de ${clienteNombre || "este cliente"} ya no está en tu ruta.`;
  return recibido > 0
    ? `${fuera} Si recibiste $ ${formatoImporte.format(recibido)}, avísale a la oficina para que los registre.`
    : fuera;
}

/** For who has money of a client whose order the office has changed meanwhile: it was counted for another price. */
export function avisoPedidoCambiado(
  { clienteNombre }: Pick<Pedido, "clienteNombre">,
  recibido: number,
): string {
  const pedido = `La oficina cambió el pedido de ${clienteNombre || "este cliente"}.`;
  return `${pedido} Habías anotado $ ${formatoImporte.format(recibido)}: revisa los productos y el valor.`;
}

const formatoImporte = new Intl.NumberFormat("es-CO");

/** Quantities, outcome and money of a record against its order, in the order in which they are reported. */
export function comprobarRegistroEntrega(
  registro: RegistroEntrega,
  pedido: PedidoGuardado,
  cuentas: readonly CuentaTesoreria[],
): void {
  if (!cantidadesCoinciden(registro, pedido)) {
    throw new RuleFailure("Las cantidades entregadas no coinciden con el pedido.", "invalid-argument");
  }
  if (!resultadoCoincide(registro)) {
    throw new RuleFailure("El resultado de la entrega no coincide con las cantidades.", "invalid-argument");
  }
  comprobarRecaudo(registro, pedido, cuentas);
}

/** What comes in with a delivery, at the door or in the office: the whole amount due, unless it was sold on credit. */
export function comprobarRecaudo(
  { items, recaudo }: Pick<RegistroEntrega, "items" | "recaudo">,
  pedido: Pedido,
  cuentas: readonly CuentaTesoreria[],
): void {
  const { monto, metodo } = recaudo;
  const importes = importesDeRecaudo(recaudo);
  const metodoEsperado = metodoDeRecaudo(importes, { totalACobrar: 0, aCredito: false });
  if (monto !== sumarRecaudo(importes) || metodo !== metodoEsperado) {
    throw new RuleFailure("El recaudo no es válido.", "invalid-argument");
  }
  const totalACobrar = calcularTotalACobrar(pedido, items);
  const aCredito = pedido.creditoUsar === true;
  const motivo = motivoRecaudoInvalido(monto, { totalACobrar, aCredito }, formatoImporte);
  if (motivo) throw new RuleFailure(motivo);
  if (!cuentasRecibenRecaudo(cuentas, importes)) throw new RuleFailure(CUENTAS_RECAUDO_INACTIVAS);
}

function cantidadesCoinciden({ items }: RegistroEntrega, pedido: PedidoGuardado): boolean {
  const pedidas = lineasDeEntrega(pedido);
  if (items.length !== pedidas.length || tieneFaltanteSinCausa(items)) return false;
  return items.every((linea, posicion) => {
    const pedida = pedidas[posicion];
    const { cantidadSolicitada: solicitada, cantidadEntregada: entregada } = linea;
    if (linea.sku !== pedida?.sku || solicitada !== pedida.cantidadSolicitada) return false;
    if (entregada === solicitada) return true;
    // Half a unit can't be handed over, and corrections by the office (negative units) are taken whole or not at all.
    const seCuenta = parteContada(entregada, solicitada) === entregada;
    return seCuenta && entregada >= 0 && entregada <= Math.max(0, solicitada);
  });
}

function resultadoCoincide(registro: RegistroEntrega): boolean {
  if (registro.npsScore > 0) return registro.estadoFinal === resultadoDeEntrega(registro.items);
  const nadaEntregado = registro.items.every((linea) => linea.cantidadEntregada === 0);
  const esNovedad = registro.estadoFinal === "NO_ENTREGADO" || registro.estadoFinal === "RECHAZADO";
  return nadaEntregado && esNovedad && registro.recaudo.monto === 0;
}

/**
 * What makes two sendings the same delivery. The time is new on every attempt, and names, score and remarks may be
 * corrected in between; goods and money may not.
 */
export function huellaDeEntrega(registro: RegistroEntrega): string {
  return JSON.stringify([
    registro.pedidoId,
    registro.estadoFinal,
    registro.items.map((linea) => [linea.sku, linea.cantidadEntregada]),
    ...MEDIOS_DE_RECAUDO.map(({ monto }) => registro.recaudo[monto]),
  ]);
}

export type RegistroGuardado = RegistroEntrega & { manifiestoId: string; facturaNum: string };

/** The record as it is kept: names, prices and accounts are the server's own, not the device's. */
export function registroParaGuardar(
  registro: RegistroEntrega,
  pedido: PedidoGuardado,
  entregadorNombre: string,
): RegistroGuardado {
  const pedidas = lineasDeEntrega(pedido);
  return {
    ...registro,
    clienteId: pedido.clienteId ?? "",
    clienteNombre: pedido.clienteNombre || "Cliente",
    entregadorNombre,
    items: registro.items.map((linea, posicion) => {
      const { nombre, presentacion, precio } = pedidas[posicion] ?? linea;
      return { ...linea, nombre, presentacion, precio };
    }),
    recaudo: {
      ...registro.recaudo,
      ...porMedio("cuentaUsada", ({ monto, cuenta }) => (registro.recaudo[monto] > 0 ? cuenta : "")),
    },
    manifiestoId: pedido.manifiestoId ?? "",
    facturaNum: pedido.facturaNum ?? "",
  };
}

/** A partial delivery isn't "ENTREGADO" until the office has approved it: cards and figures rest on that. */
const ESTADO_TRAS_ENTREGA: Readonly<Record<EstadoFinalEntrega, string>> = {
  ENTREGADO_TOTAL: "ENTREGADO",
  ENTREGADO_PARCIAL: "PARCIAL",
  RECHAZADO: "RECHAZADO",
  NO_ENTREGADO: "NO ENTREGADO",
};

/** The fields of the order that a delivery changes. Its lines, total and number stay as invoiced. */
export function cambiosDePedidoEntregado(pedido: PedidoGuardado, registro: RegistroEntrega & { id: string }) {
  const { estadoFinal, observaciones, fecha: fechaEntrega } = registro;
  const motivo = motivoDeRegistro(registro);
  const reprogramado = estadoFinal === "NO_ENTREGADO" || pedido.entregaInfo?.reprogramado === true;
  return {
    registroEntrega: registro,
    estado: ESTADO_TRAS_ENTREGA[estadoFinal],
    entregaInfo: {
      status: estadoFinal,
      // Once sent out again an order is never punctual, also when the next visit goes well.
      reprogramado,
      fechaEntrega,
      comentario: observaciones,
      motivo,
    },
    novedadObservacion: motivo,
    ...(estadoFinal === "ENTREGADO_TOTAL" ? {} : { novedadGestionada: false }),
    ...(estadoFinal === "RECHAZADO" ? { motivoRechazo: motivo } : {}),
  } satisfies Partial<Pedido>;
}

/** The money collected, one movement for each account that received some. */
export function movimientosDeEntrega(
  registro: RegistroGuardado & { id: string },
  fecha: Dia,
): MovimientoTesoreria[] {
  const importes = importesDeRecaudo(registro.recaudo);
  return MEDIOS_DE_RECAUDO.map(({ cuenta, clave }) => ({ cuentaDebe: cuenta, importe: importes[clave] }))
    .filter(({ importe }) => importe > 0)
    .map((entrada) => ({
      ...entrada,
      fecha,
      origen: "ENTREGA",
      cuentaHaber: CUENTA_CLIENTES,
      pedidoId: registro.pedidoId,
      manifiestoId: registro.manifiestoId,
      cajaId: "",
      sesionId: "",
      documentoId: registro.id,
    }));
}
