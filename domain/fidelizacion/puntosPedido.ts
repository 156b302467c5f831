import type { Cliente } from "../clientes/cliente";
import { getNetOrderTotal, sumarPesos } from "../dinero";
import { desglosarCobro } from "../entregas/recaudo";
import { aNumero } from "../numero";
import { loQueVende, valorDevuelto, vueltasDe } from "../pedidos/devoluciones";
import { esEstadoAnulado, estaSinFacturar } from "../pedidos/estados";
import { diaDePedido, type LineaPedido, type Pedido } from "../pedidos/pedido";
import { comoSeCobran } from "../pedidos/reparto";
import { unlessForbidden } from "../ruleFailure";
import { codigoDeEstado } from "../texto";
import { aMilisegundos, type Dia, diaEnBogota, sumarDias } from "../tiempo";
import { clienteParticipaEnPrograma } from "./audiencia";
import { anio, nivelDeCuenta, puntosDeCalificacion } from "./cuenta";
import { type Devuelta, sinDevueltas } from "./devoluciones";
import { moverPuntos, retirarPuntos } from "./lotes";
import { type CompraFidelizacion, calcularPuntosCompra, type ResultadoPuntos } from "./puntos";
import {
  type CuentaFidelizacion,
  type NivelFidelizacion,
  type ProgramaFidelizacion,
  type PuntosDelDia,
  type PuntosDePedido,
  SIN_VENCIMIENTO,
} from "./registros";

/**
 * What orders earn. An order notes what it has earned so far; every change of it asks again and books only the
 * difference. So asking twice is harmless, and goods that come back take their points with them.
 */

interface Circunstancias {
  programa: ProgramaFidelizacion;
  /** Null: the client hasn't joined yet. */
  cuenta: CuentaFidelizacion | null;
  cliente: Cliente;
  pedido: Pedido;
  /** Money collected for the order so far. */
  recaudado: number;
  /** What came back of it by later documents. */
  devueltas?: readonly Devuelta[];
  hoy: Dia;
}

interface PuntosQueGana extends ResultadoPuntos {
  /** Of the level that the client held when he bought. */
  multiplicador: number;
  /** The programme holds for this purchase, also where it gives its points later. */
  rige: boolean;
}

/** What an order earns now in a programme. */
export function puntosQueGana(circunstancias: Circunstancias): PuntosQueGana {
  const { programa, cuenta, cliente, pedido, recaudado, devueltas = [], hoy } = circunstancias;
  const anotado = pedido.fidelizacionPuntos?.[programa.id];
  const nivel = nivelDeCuenta(programa, cuenta ?? SIN_PUNTOS, hoy);
  const multiplicador = anotado?.multiplicador ?? nivel?.multiplicador ?? 1;
  const noCuenta = porQueNoCuenta(programa, cuenta, pedido);
  const comprada = noCuenta
    ? { items: [], total: 0, recaudado: 0, entregado: false, multiplicador }
    : compraDePedido(pedido, { recaudado, multiplicador });
  const compra = sinDevueltas(comprada, devueltas);
  const volvioTodo = comprada.total > 0 && compra.total === 0;
  const clienteId = pedido.clienteId ?? "";
  // Who took part when he bought keeps his points, also after moving to another route or channel.
  const porAdmitir = anotado ? undefined : cliente;
  const resultado =
    unlessForbidden(() => calcularPuntosCompra(programa, { ...compra, cliente: porAdmitir, clienteId })) ??
    DEMASIADOS;
  // The client asks why his points are gone.
  const motivo = noCuenta || (volvioTodo && "El cliente devolvió toda la compra.") || resultado.motivo;
  const participa = anotado !== undefined || clienteParticipaEnPrograma(programa, cliente, clienteId);
  return { ...resultado, motivo, multiplicador, rige: !noCuenta && participa };
}

/** A programme that promises more points than it can give doesn't stop anybody from selling and delivering. */
const DEMASIADOS: ResultadoPuntos = {
  puntos: 0,
  reglaId: "",
  reglaNombre: "",
  importeElegible: 0,
  unidadesElegibles: 0,
  motivo: "La compra da más puntos de los que admite el programa.",
};

const SIN_PUNTOS = { puntosCalificacion: 0, periodo: "" };

/** Why an order is no purchase for a programme, as a sentence; empty when it is one. */
function porQueNoCuenta(
  programa: ProgramaFidelizacion,
  cuenta: CuentaFidelizacion | null,
  pedido: Pedido,
): string {
  const codigo = codigoDeEstado(pedido.estado);
  // An order that goes out again another day is still bought; one that was refused or voided isn't.
  if (esEstadoAnulado(codigo) && codigo !== "NO_ENTREGADO") return "La compra fue anulada o devuelta.";
  if (estaSinFacturar(codigo)) return "La compra no está facturada.";
  const yaContaba = pedido.fidelizacionPuntos?.[programa.id] !== undefined;
  if (!yaContaba && programa.estado !== "ACTIVO") return "El programa no está publicado.";
  const dia = diaDePedido(pedido).slice(0, 10);
  if (dia < programa.fechaInicio || dia > programa.fechaFin) return "El programa no regía ese día.";
  // Everybody takes part from the programme's first day on. His account is only made with his first purchase that counts.
  if (programa.inscripcion === "AUTOMATICA") return "";
  // Who joined with this very order, on the day of its delivery, keeps its points.
  const participaba = yaContaba || !cuenta?.createdAt || dia >= diaEnBogota(aMilisegundos(cuenta.createdAt));
  return participaba ? "" : "El cliente no participaba todavía.";
}

/**
 * An order as a purchase: what it sells. After a delivery in part only what stayed with the client was bought. What he paid
 * for with goods that he brought is paid as well.
 */
function compraDePedido(
  pedido: Pedido,
  { recaudado, multiplicador }: { recaudado: number; multiplicador: number },
): Omit<CompraFidelizacion, "cliente" | "clienteId"> & { items: readonly LineaPedido[] } {
  const vendido = loQueVende(pedido);
  const { registroEntrega: registro } = vendido;
  const items = registro ? comoSeCobran(vendido.items ?? [], registro.items) : (vendido.items ?? []);
  if (registro?.estadoFinal !== "ENTREGADO_PARCIAL") {
    const total = getNetOrderTotal(vendido);
    const conMercancia = total - Math.max(0, getNetOrderTotal(pedido));
    const entregado = codigoDeEstado(pedido.estado) === "ENTREGADO";
    return { items, total, recaudado: recaudado + conMercancia, entregado, multiplicador };
  }
  const cobro = desglosarCobro(pedido, pedido.registroEntrega?.items ?? []);
  const conMercancia = sumarPesos([
    valorDevuelto(vueltasDe(pedido).map(({ linea }) => linea)),
    -cobro.aFavor,
  ]);
  return {
    items: items.map((linea, posicion) => {
      const entregadas = aNumero(registro.items[posicion]?.cantidadEntregada);
      const parte = linea.unidades === 0 ? 0 : entregadas / linea.unidades;
      return { ...linea, qty: entregadas, unidades: entregadas, subtotal: linea.subtotal * parte };
    }),
    total: sumarPesos([cobro.total, conMercancia]),
    recaudado: recaudado + conMercancia,
    entregado: pedido.novedadGestionada === true,
    multiplicador,
  };
}

export interface CambioDePuntos {
  /** Above 0 earned, below 0 taken back. */
  puntos: number;
  cuenta: Pick<
    CuentaFidelizacion,
    "lotes" | "ajustePendiente" | "puntosCalificacion" | "periodo" | "ultimaCompra"
  >;
  /** To be noted on the order. */
  anotado: PuntosPorDia;
  /** The level that the client has just reached. */
  nivelAlcanzado: NivelFidelizacion | null;
  /** What he has given back leaves him below his level. */
  pierdeNivel: boolean;
}

type PuntosPorDia = PuntosDePedido & { ganados: PuntosDelDia[] };

/** What an order notes of a programme. Older ones only say until when their points held, and had earned them at once. */
export function puntosAnotados(pedido: Pedido, programaId: string): PuntosPorDia | undefined {
  const anotado = pedido.fidelizacionPuntos?.[programaId];
  if (!anotado) return undefined;
  const {
    puntos,
    vence = SIN_VENCIMIENTO,
    ganados = [{ dia: diaDePedido(pedido), vence, puntos }],
  } = anotado;
  return { ...anotado, ganados };
}

/**
 * What an order notes of a programme before it has earned anything: the programme may be paused or changed, and the client
 * move to another route, before the goods are delivered or paid.
 */
export function promesaDePuntos(
  { version }: ProgramaFidelizacion,
  { multiplicador }: { multiplicador: number },
): PuntosPorDia {
  return { version, multiplicador, puntos: 0, ganados: [] };
}

/** Books the difference between what an order earns now and what it has earned before; null when there is none. */
export function anotarPuntosDePedido(
  programa: ProgramaFidelizacion,
  cuenta: CuentaFidelizacion,
  gana: { puntos: number; multiplicador: number },
  antes: PuntosPorDia | undefined,
  hoy: Dia,
): CambioDePuntos | null {
  const puntos = gana.puntos - (antes?.puntos ?? 0);
  if (puntos === 0) return null;
  const antesGanados = antes?.ganados ?? [];
  const { ganados, ...saldo } =
    puntos > 0
      ? ganar(programa, cuenta, puntos, antesGanados, hoy)
      : perder(programa, cuenta, -puntos, antesGanados, hoy);
  // Also where levels last: people read the year beside the points, and a programme may begin to count by years.
  const cambios = { ...saldo, periodo: anio(hoy) };
  const nivel = nivelDeCuenta(programa, cambios, hoy);
  const subida = umbralDe(nivel) - umbralDe(nivelDeCuenta(programa, cuenta, hoy));
  return {
    puntos,
    cuenta: cambios,
    anotado: {
      version: antes?.version ?? programa.version,
      multiplicador: gana.multiplicador,
      puntos: gana.puntos,
      ganados,
    },
    nivelAlcanzado: subida > 0 ? nivel : null,
    pierdeNivel: subida < 0,
  };
}

function ganar(
  programa: ProgramaFidelizacion,
  cuenta: CuentaFidelizacion,
  puntos: number,
  ganados: readonly PuntosDelDia[],
  hoy: Dia,
) {
  const vence = vencimientoDePuntos(programa, hoy);
  return {
    ...moverPuntos(cuenta, puntos, vence, hoy),
    ultimaCompra: hoy,
    puntosCalificacion: puntosDeCalificacion(programa, cuenta, hoy) + puntos,
    ganados: [...ganados, { dia: hoy, vence, puntos }],
  };
}

/** The points earned last go first. Those of another year had no part in a level that begins anew every year. */
function perder(
  programa: ProgramaFidelizacion,
  cuenta: CuentaFidelizacion,
  puntos: number,
  ganados: readonly PuntosDelDia[],
  hoy: Dia,
) {
  let saldo = { lotes: cuenta.lotes, ajustePendiente: cuenta.ajustePendiente };
  let calificacion = puntosDeCalificacion(programa, cuenta, hoy);
  let faltan = puntos;
  const quedan: PuntosDelDia[] = [];
  for (const ganado of ganados.toReversed()) {
    const salen = Math.min(faltan, ganado.puntos);
    faltan -= salen;
    if (salen > 0) saldo = retirarPuntos(saldo, salen, ganado.vence, hoy);
    if (programa.periodoNivel !== "ANUAL" || anio(ganado.dia) === anio(hoy)) calificacion -= salen;
    if (salen < ganado.puntos) quedan.unshift({ ...ganado, puntos: ganado.puntos - salen });
  }
  return { ...saldo, puntosCalificacion: Math.max(0, calificacion), ganados: quedan };
}

function vencimientoDePuntos({ acumulacion }: ProgramaFidelizacion, hoy: Dia): Dia {
  return acumulacion.caducidadDias === 0 ? SIN_VENCIMIENTO : sumarDias(hoy, acumulacion.caducidadDias);
}

function umbralDe(nivel: NivelFidelizacion | null): number {
  return nivel?.umbral ?? -1;
}

/** Takes the points that a person decided on for goods that came back without a known order. */
export function descontarDevolucion(
  programa: Pick<ProgramaFidelizacion, "periodoNivel">,
  cuenta: CuentaFidelizacion,
  puntos: number,
  hoy: Dia,
): Pick<CuentaFidelizacion, "lotes" | "ajustePendiente" | "puntosCalificacion"> {
  const calificacion = puntosDeCalificacion(programa, cuenta, hoy);
  const saldo = moverPuntos(cuenta, -puntos, hoy, hoy);
  return { ...saldo, puntosCalificacion: Math.max(0, calificacion - puntos) };
}

/** Gives these points back: nothing was returned after all. */
export function devolverDescontados(
  programa: ProgramaFidelizacion,
  cuenta: CuentaFidelizacion,
  puntos: number,
  hoy: Dia,
): Pick<CuentaFidelizacion, "lotes" | "ajustePendiente" | "puntosCalificacion"> {
  const calificacion = puntosDeCalificacion(programa, cuenta, hoy);
  return {
    ...moverPuntos(cuenta, puntos, vencimientoDePuntos(programa, hoy), hoy),
    puntosCalificacion: calificacion + puntos,
  };
}
