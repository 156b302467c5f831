import { RuleFailure } from "../ruleFailure";
import { esHora } from "../tiempo";
import type { BaseAcumulacion, ExtensionPrograma, PeriodoLimite, ReglaAcumulacion } from "./registros";

/** What a programme's form holds before it was checked. */
export interface ExtensionEditada {
  audiencia?: unknown;
  inscripcion?: unknown;
  reglas?: unknown;
  limitesPeriodo?: unknown;
  automatizacion?: unknown;
}

type Campos = { [campo: string]: unknown };

const MAX_REGLAS = 30;
export const MAX_IMPORTE = 1_000_000_000_000;
const MAX_CONTEO = 1_000_000_000;
const BASES: readonly unknown[] = ["IMPORTE", "UNIDADES", "PEDIDOS"] satisfies BaseAcumulacion[];
const PERIODOS: readonly unknown[] = ["TOTAL", "DIA", "MES"] satisfies PeriodoLimite[];

/**
 * Checks and tidies who takes part, how points are earned, how often rewards are redeemed and which notices go to
 * the CRM. The first thing wrong, in the order of the form, is the one reported.
 */
export function normalizarExtensionPrograma(programa: ExtensionEditada): ExtensionPrograma {
  const reglas = programa.reglas ?? [];
  const inscripcion = programa.inscripcion ?? "MANUAL";
  const inscripcionValida = inscripcion === "MANUAL" || inscripcion === "AUTOMATICA";
  if (!Array.isArray(reglas) || reglas.length > MAX_REGLAS || !inscripcionValida) {
    throw invalido("Revisa la inscripción y las reglas de acumulación.");
  }
  const audiencia = leerAudiencia(campos(programa.audiencia));
  const reglasLeidas = leerReglas(reglas);

  const limites = campos(programa.limitesPeriodo);
  const periodo = limites.periodo ?? "TOTAL";
  if (!esPeriodo(periodo)) throw invalido("Elige el periodo de los límites de canje.");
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
  if (!esBooleanoOAusente(audiencia.soloActivos)) throw invalido("Revisa el filtro de clientes activos.");
  return leida;
}

function leerReglas(reglas: unknown[]): ReglaAcumulacion[] {
  const ids = new Set<string>();
  return reglas.map((elemento) => {
    const regla = campos(elemento);
    const { id, base, cada, puntos } = regla;
    const nombre = typeof regla.nombre === "string" ? regla.nombre.trim() : "";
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
  const hora = automatizacion.hora || "09:00";
  const diasVencimiento = conteo(automatizacion.diasVencimiento, 365);
  const diasInactividad = conteo(automatizacion.diasInactividad, 365);
  const avisa = diasVencimiento > 0 || diasInactividad > 0 || avisarNivel;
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

/** The limit counts the entries as given: a list isn't let through because it repeats itself. */
function lista(valor: unknown, maximo = 100): string[] {
  const entradas = valor ?? [];
  const textos = Array.isArray(entradas) && entradas.length <= maximo ? entradas.map(nombreDeLista) : [""];
  if (textos.includes("")) throw invalido("Revisa las listas de participantes, productos y categorías.");
  return [...new Set(textos)];
}

function nombreDeLista(entrada: unknown): string {
  const texto = typeof entrada === "string" ? entrada.trim() : "";
  return texto.length <= 160 ? texto : "";
}

function importe(valor: unknown, maximo = MAX_IMPORTE): number {
  const numero = valor ?? 0;
  if (typeof numero !== "number" || !(numero >= 0 && numero <= maximo)) {
    throw invalido("Indica cantidades y límites válidos.");
  }
  return numero;
}

function conteo(valor: unknown, maximo = MAX_CONTEO): number {
  const numero = importe(valor, maximo);
  if (!Number.isSafeInteger(numero)) throw invalido("Los límites de uso deben ser números enteros.");
  return numero;
}

export function esBase(base: unknown): base is BaseAcumulacion {
  return BASES.includes(base);
}

export function esBloque(cada: unknown): cada is number {
  return typeof cada === "number" && cada > 0 && cada <= MAX_IMPORTE;
}

export function esPuntosPorBloque(puntos: unknown): puntos is number {
  return Number.isSafeInteger(puntos) && typeof puntos === "number" && puntos >= 1 && puntos <= 1_000_000;
}

function esPeriodo(periodo: unknown): periodo is PeriodoLimite {
  return PERIODOS.includes(periodo);
}

function esBooleanoOAusente(valor: unknown): boolean {
  return valor === undefined || valor === null || typeof valor === "boolean";
}

function campos(valor: unknown): Campos {
  return typeof valor === "object" && valor !== null && !Array.isArray(valor) ? { ...valor } : {};
}

function invalido(mensaje: string): RuleFailure {
  return new RuleFailure(mensaje, "invalid-argument");
}
