/*
 * Reads the stored loyalty records and shapes them into pages, rows and totals for display,
 * changing none of them. A control request finds its programme, lets the entry for its section
 * filter and cut the list, and turns just the rows of that page into their shown form. Points,
 * levels and coupon states are worked out for the day `hoy` that the caller passes, so the same
 * records can read differently tomorrow. Pages are chained by the id of their last row, which
 * means that a caller has to hand over its lists in the same order each time.
 */
import { sumarPesos } from "../dinero";
import { aNumero } from "../numero";
import { RuleFailure } from "../ruleFailure";
import { aMilisegundos, aTextoIso, type Dia } from "../tiempo";
import { estaVigente, nivelDeCuenta, PROGRAMA_NO_DISPONIBLE, puntosDeCalificacion } from "./cuenta";
import { estadoDeCupon } from "./cupones";
import { calcularLotesPuntos } from "./lotes";
import {
  type CuentaFidelizacion,
  type CuponFidelizacion,
  type MovimientoFidelizacion,
  type ProgramaFidelizacion,
  type RecompensaFidelizacion,
  SIN_VENCIMIENTO,
} from "./registros";

/** What the loyalty screens show of the records, page by page. */

const FILAS_POR_PAGINA = 50;
const VERSIONES_POR_PAGINA = 10;

export interface Pagina<Fila> {
  filas: Fila[];
  /** Where the next page begins; empty after the last one. */
  siguiente: string;
}

/** The page of an ordered list that follows the record `cursor`. */
export function paginarLocal<Fila extends { id: string }>(
  lista: readonly Fila[],
  cursor = "",
  tamano = FILAS_POR_PAGINA,
): Pagina<Fila> {
  // A cursor that isn't found gives -1 + 1 = 0, the same start as the first page, so the next
  // check has to tell the two apart. A cursor at index 49 gives 50, the row right after it.
  const desde = cursor === "" ? 0 : lista.findIndex(({ id }) => id === cursor) + 1;
  // The record may have gone, or no longer pass the caller's filter. Carrying on from 0 would show
  // the first rows again as if they came next.
  if (cursor !== "" && desde === 0) {
    throw new RuleFailure("La página ya no está disponible en el historial local.");
  }
  const filas = lista.slice(desde, desde + tamano);
  // With 120 rows the pages start at 0, 50 and 100, and the last has no successor because 120
  // isn't above 150. Exactly 50 rows leave `siguiente` empty too, so no empty page follows.
  return { filas, siguiente: lista.length > desde + tamano ? (filas.at(-1)?.id ?? "") : "" };
}

/** An account as people read it: without its lots, but with what they are worth today. */
export interface VistaCuenta extends Omit<CuentaFidelizacion, "lotes"> {
  puntosDisponibles: number;
  /** The id of its level; empty for none. */
  nivel: string;
}

/**
 * Takes `lotes` out so that the spread can't carry them into the view, then puts them back just
 * for the calculation. An account whose programme isn't found keeps its stored qualification
 * points and has no level.
 */
function calcularVistaCuenta(
  { lotes, ...cuenta }: CuentaFidelizacion,
  programa: ProgramaFidelizacion | undefined,
  hoy: Dia,
): VistaCuenta {
  return {
    ...cuenta,
    puntosDisponibles: calcularLotesPuntos({ ...cuenta, lotes }, 0, hoy, hoy).puntosDisponibles,
    puntosCalificacion: programa
      ? puntosDeCalificacion(programa, cuenta, hoy)
      : aNumero(cuenta.puntosCalificacion),
    nivel: (programa && nivelDeCuenta(programa, cuenta, hoy)?.id) ?? "",
  };
}

export interface PaginaProgramas {
  programas: ProgramaFidelizacion[];
  /** The client's; none after the first page. */
  cuentas: VistaCuenta[];
  siguiente: string;
  /** Published ones among all programmes. */
  activos: number;
}

/** The programmes by name; with a client, the first page holds all those that he takes part in. */
export function paginaDeProgramas(
  guardados: readonly ProgramaFidelizacion[],
  cuentas: readonly CuentaFidelizacion[],
  { clienteId, cursor, hoy }: { clienteId: string; cursor: string; hoy: Dia },
): PaginaProgramas {
  // The map makes a new array, so sorting leaves `guardados` as it was. The id settles equal
  // names, which keeps the order steady from one page to the next.
  const programas = guardados
    .map((programa) => ({ ...programa, updatedAt: aTextoIso(programa.updatedAt) }))
    .sort((a, b) => a.nombre.localeCompare(b.nombre, "es") || a.id.localeCompare(b.id));
  const { filas, siguiente } = paginarLocal(programas, cursor);
  // Counted before paging and by state alone: a programme past its last day that is still "ACTIVO"
  // counts.
  const activos = programas.filter(({ estado }) => estado === "ACTIVO").length;
  if (cursor !== "") return { programas: filas, cuentas: [], siguiente, activos };

  const porId = new Map(programas.map((programa) => [programa.id, programa]));
  // An empty `clienteId` means that no client was asked for, and must not match accounts that have
  // an empty one themselves.
  const suyas = cuentas.filter((cuenta) => clienteId !== "" && cuenta.clienteId === clienteId);
  // An account whose programme is missing adds nothing here, yet it still appears among `cuentas`.
  const suyos = suyas.flatMap(({ programaId }) => porId.get(programaId) ?? []);
  // The Set compares by reference, which works because both lists hold the very objects of
  // `programas`. The first page can therefore exceed 50, and `siguiente` still follows `filas`: a
  // client's programme in place 70 comes now and again on the second page.
  return {
    programas: [...new Set([...filas, ...suyos])],
    cuentas: suyas.map((cuenta) => calcularVistaCuenta(cuenta, porId.get(cuenta.programaId), hoy)),
    siguiente,
    activos,
  };
}

/**
 * Here `nivel` carries the level's name, or a dash for none, where the plain view carries its id.
 * sePuedeCanjear compares ids, so it needs the plain view.
 */
export interface FilaParticipante extends VistaCuenta {
  /** The earliest day on which points expire; empty for none. */
  proximoVencimiento: Dia | "";
}

interface FilaCupon {
  id: string;
  createdAt: string;
  clienteId: string;
  codigo: string;
  /** Of the reward. */
  nombre: string;
  puntos: number;
  estado: ReturnType<typeof estadoDeCupon>;
  vence: Dia;
  pedidoId: string;
  /** The number of its invoice, or what names the order where nobody noted that; empty while it isn't used. */
  factura: string;
  descuento: number;
}

export interface FilaVersion {
  id: string;
  createdAt: string;
  version: number;
  createdByName: string;
  programaSnapshot: ProgramaFidelizacion | null;
}

export interface ResumenControl {
  participantes: number;
  cuponesDisponibles: number;
  cuponesAplicados: number;
  cuponesVencidos: number;
  descuentoAplicado: number;
  presupuestoReservado: number;
  presupuestoMaximo: number;
}

/**
 * The keys are the sections and the values their rows. A new key obliges SECCIONES to offer a
 * matching function before the code compiles.
 */
export interface FilasControl {
  PARTICIPANTES: FilaParticipante;
  CUPONES: FilaCupon;
  AUDITORIA: FilaVersion;
}

export type SeccionControl = keyof FilasControl;

export interface PaginaControl<Seccion extends SeccionControl> extends Pagina<FilasControl[Seccion]> {
  /** Only with the first page. */
  resumen?: ResumenControl;
}

/** The loyalty collections as the device has them, each with the newest record first. */
export interface DatosFidelizacion {
  programas: readonly ProgramaFidelizacion[];
  cuentas: readonly CuentaFidelizacion[];
  movimientos: readonly MovimientoFidelizacion[];
  cupones: readonly CuponFidelizacion[];
}

interface Consulta {
  programaId: string;
  cursor: string;
  hoy: Dia;
}

const SECCIONES: {
  [Seccion in SeccionControl]: (
    datos: DatosFidelizacion,
    programa: ProgramaFidelizacion,
    consulta: Consulta,
  ) => Pagina<FilasControl[Seccion]>;
} = {
  PARTICIPANTES: ({ cuentas }, programa, { programaId, cursor, hoy }) => {
    const suyas = cuentas.filter((cuenta) => cuenta.programaId === programaId);
    const { filas, siguiente } = paginarLocal(suyas, cursor);
    // Converted after the cut, so lots are calculated for at most one page of accounts.
    return { filas: filas.map((cuenta) => filaDeParticipante(cuenta, programa, hoy)), siguiente };
  },
  CUPONES: ({ cupones }, _programa, { programaId, cursor, hoy }) => {
    const suyos = cupones.filter((cupon) => cupon.programaId === programaId);
    const { filas, siguiente } = paginarLocal(suyos, cursor);
    return { filas: filas.map((cupon) => filaDeCupon(cupon, hoy)), siguiente };
  },
  AUDITORIA: ({ movimientos }, _programa, { programaId, cursor }) => {
    // Movements of all kinds share one collection; those of type "PROGRAMA" carry the versions.
    const versiones = movimientos.filter(
      (movimiento) => movimiento.programaId === programaId && movimiento.tipo === "PROGRAMA",
    );
    const { filas, siguiente } = paginarLocal(versiones, cursor, VERSIONES_POR_PAGINA);
    return { filas: filas.map(filaDeVersion), siguiente };
  },
};

/** What the control of a programme shows of one of its sections. */
export function paginaDeControl<Seccion extends SeccionControl>(
  datos: DatosFidelizacion,
  seccion: Seccion,
  consulta: Consulta,
): PaginaControl<Seccion> {
  const programa = datos.programas.find(({ id }) => id === consulta.programaId);
  if (!programa) throw new RuleFailure(PROGRAMA_NO_DISPONIBLE);
  const pagina = SECCIONES[seccion](datos, programa, consulta);
  // The summary goes through all accounts and coupons, so it is made once, for the empty cursor,
  // and later pages come without it.
  return consulta.cursor === "" ? { ...pagina, resumen: resumir(datos, programa, consulta.hoy) } : pagina;
}

function filaDeParticipante(
  cuenta: CuentaFidelizacion,
  programa: ProgramaFidelizacion,
  hoy: Dia,
): FilaParticipante {
  const vista = calcularVistaCuenta(cuenta, programa, hoy);
  // Calculated again because the view keeps just the points total. The pending adjustment from
  // here replaces the stored one in the spread. The search below takes the first lot with an
  // expiry, so it yields the earliest day only while the lots come ordered by expiry.
  const { lotes, ajustePendiente } = calcularLotesPuntos(cuenta, 0, hoy, hoy);
  return {
    ...vista,
    ajustePendiente,
    requiereRevision: cuenta.requiereRevision === true,
    nivel: programa.niveles.find(({ id }) => id === vista.nivel)?.nombre ?? "—",
    proximoVencimiento: lotes.find(({ vence }) => vence !== SIN_VENCIMIENTO)?.vence ?? "",
  };
}

function filaDeCupon(cupon: CuponFidelizacion, hoy: Dia): FilaCupon {
  const { id, clienteId, codigo, puntos, vence, pedidoId, descuentoAplicado, recompensa } = cupon;
  // The invoice falls back with `||`, not `??`, because a coupon can store an empty number: that
  // must give way to the order's id.
  return {
    id,
    clienteId,
    codigo,
    puntos,
    vence,
    nombre: recompensa.nombre,
    createdAt: aTextoIso(cupon.createdAt),
    estado: estadoDeCupon(cupon, hoy),
    pedidoId: pedidoId ?? "",
    factura: cupon.facturaNum || pedidoId || "",
    descuento: aNumero(descuentoAplicado),
  };
}

function filaDeVersion(movimiento: MovimientoFidelizacion): FilaVersion {
  const { id, createdAt, version = 0, createdByName = "", programaSnapshot = null } = movimiento;
  return { id, createdAt: aTextoIso(createdAt), version, createdByName, programaSnapshot };
}

function resumir(datos: DatosFidelizacion, programa: ProgramaFidelizacion, hoy: Dia): ResumenControl {
  // Needs a key for each state that estadoDeCupon can return, including cancelled coupons, which
  // are counted but not shown.
  const cuantos = { DISPONIBLE: 0, APLICADO: 0, VENCIDO: 0, ANULADO: 0 };
  const descuentos: number[] = [];
  for (const cupon of datos.cupones) {
    if (cupon.programaId !== programa.id) continue;
    // Uses the state on the day, not the stored one: a coupon still "DISPONIBLE" whose last day
    // was 9 March counts as expired on 10 March, but not on the 9th itself.
    cuantos[estadoDeCupon(cupon, hoy)] += 1;
    if (cupon.estado === "APLICADO") descuentos.push(aNumero(cupon.descuentoAplicado));
  }
  return {
    participantes: datos.cuentas.filter(({ programaId }) => programaId === programa.id).length,
    cuponesDisponibles: cuantos.DISPONIBLE,
    cuponesAplicados: cuantos.APLICADO,
    cuponesVencidos: cuantos.VENCIDO,
    descuentoAplicado: sumarPesos(descuentos),
    presupuestoReservado: aNumero(programa.presupuestoReservado),
    presupuestoMaximo: aNumero(programa.presupuestoMaximo),
  };
}

export type MovimientoMostrado = MovimientoFidelizacion & { createdAt: string };

/** A client's history, newest first. */
export function paginaDeMovimientos(
  movimientos: readonly MovimientoFidelizacion[],
  { clienteId, cursor }: { clienteId: string; cursor: string },
): { movimientos: MovimientoMostrado[]; siguiente: string } {
  // Filtering keeps the order received, so newest first holds only if `movimientos` arrives that
  // way.
  const suyos = movimientos.filter((movimiento) => movimiento.clienteId === clienteId);
  const { filas, siguiente } = paginarLocal(suyos, cursor);
  return {
    movimientos: filas.map((fila) => ({ ...fila, createdAt: aTextoIso(fila.createdAt) })),
    siguiente,
  };
}

/** Newest first: what came at the same moment is told apart by its id. */
export function compararRecientes(
  a: { momento: number; id: string },
  b: { momento: number; id: string },
): number {
  // A positive result puts `b` first: moments 5 and 8 give 3, so the later one leads. Equal
  // moments give 0 and fall through to the ids, in descending order.
  return b.momento - a.momento || b.id.localeCompare(a.id);
}

export function claveDeReciente({ id, createdAt }: { id: string; createdAt?: unknown }) {
  return { momento: aMilisegundos(createdAt), id };
}

/** Whether a client can redeem a reward, as far as his device knows; limits are the server's to judge. */
export function sePuedeCanjear(
  programa: Pick<ProgramaFidelizacion, "estado" | "fechaInicio" | "fechaFin">,
  cuenta: VistaCuenta | undefined,
  { puntos, niveles = [] }: Pick<RecompensaFidelizacion, "puntos" | "niveles">,
  hoy: Dia,
): boolean {
  // A client without an account can't redeem. Having exactly the points asked is enough, while any
  // pending adjustment other than 0 blocks. A reward without levels is open to all; one that names
  // some refuses an account with none.
  return (
    cuenta !== undefined &&
    estaVigente(programa, hoy) &&
    cuenta.puntosDisponibles >= puntos &&
    aNumero(cuenta.ajustePendiente) === 0 &&
    cuenta.requiereRevision !== true &&
    (niveles.length === 0 || niveles.includes(cuenta.nivel))
  );
}
