/*
 * Turns the unchecked extension part of a programme's form into a complete ExtensionPrograma, or
 * throws at the first thing that is wrong. Each block goes through campos, which gives an empty
 * record for what isn't one, and then through a reader that fills in defaults and checks ranges.
 * The helpers for lists, amounts and counts throw their own messages, so the order of the calls
 * decides which mistake the user hears about. The form given is not changed.
 */
import { esHora } from "../tiempo";
import {
  type Campos,
  campos,
  conteo,
  esBase,
  esBloque,
  esBooleanoOAusente,
  esPuntosPorBloque,
  importe,
  invalido,
  lista,
} from "./lectura";
import type { ExtensionPrograma, PeriodoLimite, ReglaAcumulacion } from "./registros";

/** What a programme's form holds before it was checked. */
export interface ExtensionEditada {
  audiencia?: unknown;
  inscripcion?: unknown;
  /**
   * Missing or null means no rules; anything else that isn't a list is refused.
   */
  reglas?: unknown;
  limitesPeriodo?: unknown;
  automatizacion?: unknown;
}

/**
 * Inclusive: 30 rules pass and 31 are refused.
 */
export const MAX_REGLAS = 30;

/**
 * Checks and tidies who takes part, how points are earned, how often rewards are redeemed and which notices go to
 * the CRM. The first thing wrong, in the order of the form, is the one reported.
 */
export function normalizarExtensionPrograma(programa: ExtensionEditada): ExtensionPrograma {
  const reglas = programa.reglas ?? [];
  // Only null and undefined become MANUAL; any other unknown value stays and is refused below.
  const inscripcion = programa.inscripcion ?? "MANUAL";
  const inscripcionValida = inscripcion === "MANUAL" || inscripcion === "AUTOMATICA";
  if (!Array.isArray(reglas) || reglas.length > MAX_REGLAS || !inscripcionValida) {
    throw invalido("Revisa la inscripción y las reglas de acumulación.");
  }
  // Read before the rules, so a form with a blank route and a wrong rule reports the lists first.
  const audiencia = leerAudiencia(campos(programa.audiencia));
  const reglasLeidas = leerReglas(reglas);

  const limites = campos(programa.limitesPeriodo);
  const periodo = limites.periodo ?? "TOTAL";
  if (!esPeriodo(periodo)) throw invalido("Elige el periodo de los límites de canje.");
  // The counts of the limits are only read in the object returned below, so a wrong notice is
  // reported ahead of a fractional porCliente.
  const automatizacion = leerAutomatizacion(campos(programa.automatizacion));

  return {
    empresaVersion: 2,
    audiencia,
    inscripcion,
    reglas: reglasLeidas,
    limitesPeriodo: {
      periodo,
      porCliente: conteo(limites.porCliente),
      programa: conteo(limites.programa),
    },
    automatizacion,
  };
}

function leerAudiencia(audiencia: Campos): ExtensionPrograma["audiencia"] {
  const leida = {
    clientes: lista(audiencia.clientes, 1000),
    canales: lista(audiencia.canales),
    segmentos: lista(audiencia.segmentos),
    rutas: lista(audiencia.rutas),
    listasPrecios: lista(audiencia.listasPrecios),
    soloActivos: audiencia.soloActivos === true,
  };
  // Above, a text such as "si" was read as false; without this check the filter would be switched
  // off in silence.
  if (!esBooleanoOAusente(audiencia.soloActivos)) throw invalido("Revisa el filtro de clientes activos.");
  return leida;
}

function leerReglas(reglas: unknown[]): ReglaAcumulacion[] {
  // Shared by the whole pass over the rules, so that the second one with the same id is found.
  const ids = new Set<string>();
  return reglas.map((elemento) => {
    // A null element turns into an empty record and fails for want of an id, where reading its
    // fields directly would crash.
    const regla = campos(elemento);
    const { id, base, cada, puntos } = regla;
    const nombre = typeof regla.nombre === "string" ? regla.nombre.trim() : "";
    // The id takes 1 to 40 letters, digits, underscores or hyphens. Its type is tested first,
    // which lets the pattern and the set work on a string.
    if (
      typeof id !== "string" ||
      !/^[\w-]{1,40}$/.test(id) ||
      ids.has(id) ||
      nombre === "" ||
      nombre.length > 100 ||
      !esBase(base) ||
      !esBloque(cada) ||
      !esPuntosPorBloque(puntos)
    ) {
      throw invalido("Completa el nombre, la base y la equivalencia de cada regla.");
    }
    ids.add(id);
    return {
      id,
      nombre,
      prioridad: conteo(regla.prioridad, 1000),
      base,
      cada,
      puntos,
      minimoImporte: importe(regla.minimoImporte),
      minimoUnidades: importe(regla.minimoUnidades),
      skus: lista(regla.skus),
      categorias: lista(regla.categorias),
    };
  });
}

function leerAutomatizacion(automatizacion: Campos): ExtensionPrograma["automatizacion"] {
  const activa = automatizacion.activa === true;
  const avisarNivel = automatizacion.avisarNivel === true;
  const responsable = automatizacion.responsable ?? "";
  // An empty hour also falls back to 09:00, which ?? would have passed on to esHora.
  const hora = automatizacion.hora || "09:00";
  // conteo throws by itself: 366 days give the message about quantities, not the one for the CRM.
  const diasVencimiento = conteo(automatizacion.diasVencimiento, 365);
  const diasInactividad = conteo(automatizacion.diasInactividad, 365);
  const avisa = diasVencimiento > 0 || diasInactividad > 0 || avisarNivel;
  // Hour, types and the form of the responsible are checked even when the notices are off. Only
  // active ones need somebody responsible and something to tell: days above 0 or the level notice.
  if (
    !esBooleanoOAusente(automatizacion.activa) ||
    !esBooleanoOAusente(automatizacion.avisarNivel) ||
    !esHora(hora) ||
    typeof responsable !== "string" ||
    responsable.trim().length > 160 ||
    responsable.includes("/") ||
    (activa && (responsable.trim() === "" || !avisa))
  ) {
    throw invalido("Configura responsable, hora y al menos un aviso para CRM.");
  }
  return { activa, responsable: responsable.trim(), hora, diasVencimiento, diasInactividad, avisarNivel };
}

function esPeriodo(periodo: unknown): periodo is PeriodoLimite {
  return periodo === "TOTAL" || periodo === "DIA" || periodo === "MES";
}
