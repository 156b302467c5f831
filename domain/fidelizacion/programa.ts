/*
 * Checks an edited programme from top to bottom and builds a new one that holds only known fields.
 * revisarPrograma hands each block to a reader, which either returns typed values or ends in a
 * thrown message, so the first failing block is the one reported. Levels are read before rewards,
 * because a reward may only name levels that exist. Elements of a list that are wrong become null,
 * and sinRepetir turns one such null into the refusal of the whole list. vigenciaEscrita stands
 * apart and only writes the dates for the screen.
 */
import { RuleFailure } from "../ruleFailure";
import { type Dia, diaEscrito, esDia } from "../tiempo";
import { type ExtensionEditada, normalizarExtensionPrograma } from "./extension";
import {
  type Campos,
  campos,
  esBase,
  esBloque,
  esPuntosPorBloque,
  invalido,
  lista,
  MAX_IMPORTE,
} from "./lectura";
import type {
  Acumulacion,
  EstadoPrograma,
  MomentoAcumulacion,
  NivelFidelizacion,
  ProgramaFidelizacion,
  RecompensaFidelizacion,
} from "./registros";

/** A programme as it may be stored; the server adds id, version, budget in use and times. */
export type ProgramaRevisado = Omit<
  ProgramaFidelizacion,
  "id" | "version" | "presupuestoReservado" | "createdAt" | "updatedAt"
>;

export const RECOMPENSAS_NO_VALIDAS = "Revisa las recompensas del programa.";

/**
 * A programme as edited, checked and reduced to the fields it may have. That gift products exist and that somebody
 * active is responsible for the notices only the server can tell.
 */
export function revisarPrograma(editado: object): ProgramaRevisado {
  const programa = campos(editado);
  // A name of more than 120 characters, or one that is no text, comes back empty and gets the same
  // message as a missing one.
  const nombre = texto(programa.nombre, 120);
  if (nombre === "") throw invalido("Escribe el nombre del programa.");
  const { estado, fechaInicio, fechaFin } = programa;
  if (!esEstado(estado)) throw invalido("Elige el estado del programa.");
  // Days written as year, month and day compare correctly as text. Start and end may be the same
  // day.
  if (!esDia(fechaInicio) || !esDia(fechaFin) || fechaInicio > fechaFin) {
    throw invalido("Revisa las fechas Desde y Hasta del programa.");
  }
  const acumulacion = leerAcumulacion(campos(programa.acumulacion));
  const limites = leerLimites(programa);
  const niveles = leerNiveles(programa.niveles);
  // Takes the checked levels, not the raw ones, so a reward can't refer to a level that was
  // refused.
  const recompensas = leerRecompensas(programa.recompensas, niveles);
  const extension = normalizarExtensionPrograma(programa satisfies ExtensionEditada);
  const skus = lista(programa.skus, 1000);
  // Drafts and paused programmes may go without rewards. This comes last, so an active programme
  // without any hears of its other mistakes first.
  if (estado === "ACTIVO" && recompensas.length === 0) {
    throw new RuleFailure("Agrega al menos una recompensa antes de publicar.");
  }
  // Written out field by field: spreading the edited programme would let through unknown fields
  // and those that belong to the server. A periodoNivel other than ANUAL becomes HISTORICO without
  // complaint.
  return {
    nombre,
    estado,
    fechaInicio,
    fechaFin,
    acumulacion,
    ...limites,
    skus,
    periodoNivel: programa.periodoNivel === "ANUAL" ? "ANUAL" : "HISTORICO",
    niveles,
    recompensas,
    ...extension,
  };
}

function leerAcumulacion(acumulacion: Campos): Acumulacion {
  const { momento, base, cada, puntos, caducidadDias } = acumulacion;
  // caducidadDias has no default: 0 is accepted, but a missing value is refused.
  if (
    !esMomento(momento) ||
    !esBase(base) ||
    !esBloque(cada) ||
    !esPuntosPorBloque(puntos) ||
    !esEntero(caducidadDias, 0, 365)
  ) {
    throw invalido("Revisa la equivalencia de puntos.");
  }
  return { momento, base, cada, puntos, caducidadDias };
}

function leerLimites(programa: Campos) {
  // These defaults only stand in for undefined; a null reaches the checks and is refused.
  const { compraMinima = 0, presupuestoMaximo = 0, maxCanjesCliente = 0, maxCanjesPrograma = 0 } = programa;
  if (
    !esNumero(compraMinima, 0, MAX_IMPORTE) ||
    !esNumero(presupuestoMaximo, 0, MAX_IMPORTE) ||
    !esEntero(maxCanjesCliente, 0) ||
    !esEntero(maxCanjesPrograma, 0)
  ) {
    throw invalido("Revisa los límites y el presupuesto.");
  }
  return { compraMinima, presupuestoMaximo, maxCanjesCliente, maxCanjesPrograma };
}

/** From the lowest on, in whatever order they were typed: a client holds the last one that he has reached. */
function leerNiveles(valor: unknown): NivelFidelizacion[] {
  // A wrong level becomes null here and is judged below with the rest. The multiplier runs from 1
  // to 10, fractions included, so no level can earn less than the plain rate.
  const niveles = elementos(valor, 12).map((nivel): NivelFidelizacion | null => {
    const { umbral, multiplicador } = nivel;
    const id = texto(nivel.id, 160);
    const nombre = texto(nivel.nombre, 80);
    const valido = id !== "" && nombre !== "" && esNumero(umbral, 0) && esNumero(multiplicador, 1, 10);
    return valido ? { id, nombre, umbral, multiplicador } : null;
  });
  const validos = sinRepetir(niveles) ?? rechazar("Revisa los niveles del programa.");
  // Thresholds typed as 500 and 100 come out as 100 and 500. Equal ones keep the order in which
  // they were typed, as the sort is stable.
  return validos.toSorted((a, b) => a.umbral - b.umbral);
}

function leerRecompensas(valor: unknown, niveles: readonly NivelFidelizacion[]): RecompensaFidelizacion[] {
  const nivelIds = new Set(niveles.map(({ id }) => id));
  const recompensas = elementos(valor, 30).map((recompensa) => leerRecompensa(recompensa, nivelIds));
  return sinRepetir(recompensas) ?? rechazar(RECOMPENSAS_NO_VALIDAS);
}

function leerRecompensa(recompensa: Campos, nivelIds: ReadonlySet<string>): RecompensaFidelizacion | null {
  const { tipo, puntos, valor, tope, vigenciaDias, cantidad } = recompensa;
  const alcance = recompensa.alcance ?? "FACTURA";
  const id = texto(recompensa.id, 160);
  const nombre = texto(recompensa.nombre, 120);
  const sku = texto(recompensa.sku, 160);
  // lista throws by itself, so a blank entry here gives the message about lists and not the one
  // about rewards.
  const skus = lista(recompensa.skus);
  const categorias = lista(recompensa.categorias);
  const niveles = lista(recompensa.niveles);
  // Number.MIN_VALUE is the smallest number above zero, so value and cap must be positive, for
  // gifts too. A percentage ends at 100. A reward without levels passes, since every holds for an
  // empty list.
  if (
    id === "" ||
    nombre === "" ||
    !esTipo(tipo) ||
    !esAlcance(alcance) ||
    !esEntero(puntos, 1) ||
    !esNumero(valor, Number.MIN_VALUE, tipo === "PORCENTAJE" ? 100 : MAX_IMPORTE) ||
    !esNumero(tope, Number.MIN_VALUE, MAX_IMPORTE) ||
    !esEntero(vigenciaDias, 1, 365) ||
    (alcance === "PRODUCTOS" && skus.length + categorias.length === 0) ||
    !niveles.every((nivel) => nivelIds.has(nivel))
  ) {
    return null;
  }
  const comun = { id, nombre, tipo, puntos, valor, tope, niveles, vigenciaDias, skus, categorias };
  const combinarOfertas = recompensa.combinarOfertas === true;
  // Other types leave here without sku and cantidad, whatever the form still held from an earlier
  // choice.
  if (tipo !== "PRODUCTO") return { ...comun, alcance, combinarOfertas };
  if (sku === "" || !esEntero(cantidad, 1, 100)) return null;
  // The scope is fixed for a gift, even if the form came with another valid one.
  return { ...comun, alcance: "FACTURA", combinarOfertas, sku, cantidad };
}

/** Null when one of them is wrong or comes twice. */
function sinRepetir<Elemento extends { id: string }>(elementos: (Elemento | null)[]): Elemento[] | null {
  const validos = elementos.filter((elemento) => elemento !== null);
  const ids = new Set(validos.map(({ id }) => id));
  // The set lacks both nulls and repeats, while the length counts them: three elements with one
  // null give 2 against 3. An empty list gives 0 on both sides and passes.
  return ids.size === elementos.length ? validos : null;
}

/** A list too long or no list at all counts as one wrong element. */
function elementos(valor: unknown, maximo: number): Campos[] {
  const lista = valor ?? [];
  // The empty record has no id, so the reader of the elements turns it down and the list is
  // refused with the usual message.
  return Array.isArray(lista) && lista.length <= maximo ? lista.map(campos) : [{}];
}

function texto(valor: unknown, maximo: number): string {
  const recortado = typeof valor === "string" ? valor.trim() : "";
  // Measured after trimming, so blanks at the ends don't count.
  return recortado.length <= maximo ? recortado : "";
}

function esNumero(valor: unknown, minimo: number, maximo = Number.MAX_VALUE): valor is number {
  // NaN fails both comparisons, and Infinity lies above even the default maximum.
  return typeof valor === "number" && valor >= minimo && valor <= maximo;
}

function esEntero(valor: unknown, minimo: number, maximo = Number.MAX_SAFE_INTEGER): valor is number {
  return esNumero(valor, minimo, maximo) && Number.isInteger(valor);
}

function esEstado(estado: unknown): estado is EstadoPrograma {
  return estado === "BORRADOR" || estado === "ACTIVO" || estado === "PAUSADO";
}

function esMomento(momento: unknown): momento is MomentoAcumulacion {
  return momento === "CONFIRMACION" || momento === "ENTREGA" || momento === "PAGO";
}

function esTipo(tipo: unknown): tipo is RecompensaFidelizacion["tipo"] {
  return tipo === "DESCUENTO_FIJO" || tipo === "PORCENTAJE" || tipo === "PRODUCTO";
}

function esAlcance(alcance: unknown): alcance is NonNullable<RecompensaFidelizacion["alcance"]> {
  return alcance === "FACTURA" || alcance === "PRODUCTOS" || alcance === "MENOR_PRECIO";
}

/**
 * Returning never lets it stand after ??, where a throw statement can't, and leaves the type of
 * the checked list without null.
 */
function rechazar(mensaje: string): never {
  throw invalido(mensaje);
}

/** When a programme runs. One that is over may still be published, and nobody earns or redeems anything there. */
export function vigenciaEscrita(
  { fechaInicio, fechaFin }: Pick<ProgramaFidelizacion, "fechaInicio" | "fechaFin">,
  hoy: Dia,
): string {
  const dias = `${diaEscrito(fechaInicio)} — ${diaEscrito(fechaFin)}`;
  // Strictly before today: on its last day a programme isn't marked as over.
  return fechaFin < hoy ? `${dias} · terminó` : dias;
}
