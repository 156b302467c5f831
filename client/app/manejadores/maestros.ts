/*
 * Builds the setters for the company's lists, messages, pay rules, settings and incentives, which
 * are stored as documents under configuracion. A setter takes either a ready value or a function
 * of the stored one. For most of them guardar makes the path: a function runs in a transaction on
 * what is stored, a ready value is written directly or through reemplazar, and mostrar then
 * updates the page. guardarMaestro fills in that description from MAESTROS. Incentives go through
 * the transaction either way, and check that the session is still the same before they touch this
 * device's copies.
 */
import { type ClaveMaestro, MAESTROS, type Maestros } from "#domain/configuracion/maestros";
import type { Fields, WriteFields } from "#domain/documents";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { REGLAS_REMUNERACION_PREDETERMINADAS } from "#domain/incentivos/remuneracion";
import { backendAuth, backendDb, scopedStorageKey } from "../../data";
import { guardarMaestroNumeraciones, mirror } from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError } from "../../ui/notifier";
import { ajustesParaGuardar, normalizarAjustesApp } from "../ajustes/ajustesApp";
import { guardarAjustesEnCache } from "../ajustes/copiaAjustes";
import { resolverMarcaInterfaz } from "../ajustes/logos";
import { mostrarMensajes } from "../ajustes/mensajes";
import { mostrarAjustes } from "../arranque/ajustes";
import { cambiar } from "../estado/raiz";
import type { ManejadoresMaestros } from "./contrato";

/** The company's lists and settings: stored first, then shown on this page; the others hear of it from the server. */
export const manejadoresMaestros: ManejadoresMaestros = {
  setTiposOfertas: guardarMaestro("tiposOfertas"),
  setEmpaques: guardarMaestro("empaquesConfig"),
  setSegmentos: guardarMaestro("segmentos"),
  setFormasDePago: guardarMaestro("formasDePago"),
  setMotivosVisita: guardarMaestro("motivosVisita"),
  setCanales: guardarMaestro("canales"),
  setMotivosNoVenta: guardarMaestro("motivosNoVenta"),
  setRutas: guardarMaestro("rutas"),
  setListasDePrecios: guardarMaestro("listasDePrecios"),
  setNumeraciones: guardar({
    ...enMaestro("numeraciones"),
    reemplazar: guardarMaestroNumeraciones,
    mostrar: (numeraciones) => cambiar("maestros", { numeraciones }),
  }),
  setAppMessages: guardar<Readonly<Record<string, string>>>({
    documento: "maestroMensajes",
    // A missing or malformed items reads as an empty map, so a function of the stored messages has
    // an object to work on.
    leer: ({ items }) => (esMapaDeTextos(items) ? items : {}),
    campos: (items) => ({ items }),
    mostrar: mostrarMensajes,
  }),
  setRemuneracionRules: guardar({
    documento: "remuneracionRules",
    // With nuncaVacia, a stored empty list counts as no list: [] gives the predetermined rules.
    leer: ({ rules }) => leerLista(rules, REGLAS_REMUNERACION_PREDETERMINADAS, { nuncaVacia: true }),
    campos: (rules) => ({ rules: [...rules] }),
    mostrar: (remuneracionRules) => cambiar("personas", { remuneracionRules }),
  }),
  setAppSettings: guardar({
    documento: "ajustesApp",
    leer: normalizarAjustesApp,
    campos: (ajustes) => ({ settings: ajustesParaGuardar(ajustes) }),
    async mostrar(ajustes) {
      // Wrapped in settings, the form in which campos stores them, so that the same normalizer
      // serves for both. The page and the cache then get the one result, with its brand resolved.
      const vigentes = await resolverMarcaInterfaz(normalizarAjustesApp({ settings: ajustes }));
      mostrarAjustes(vigentes);
      guardarAjustesEnCache(vigentes);
    },
  }),
  setAchievements,
};

/**
 * A function declaration, because manejadoresMaestros calls it further up while the module is
 * still loading.
 */
function guardarMaestro<Clave extends ClaveMaestro>(clave: Clave) {
  return guardar({
    ...enMaestro(clave),
    mostrar: (lista: Maestros[Clave]) => cambiar("maestros", { [clave]: lista }),
  });
}

function enMaestro<Clave extends ClaveMaestro>(clave: Clave) {
  const { documento, campo, predeterminado, nuncaVacio = false } = MAESTROS[clave];
  return {
    documento,
    leer: (guardado: Fields): Maestros[Clave] =>
      leerLista<Maestros[Clave]>(guardado[campo], predeterminado, { nuncaVacia: nuncaVacio }),
    campos: (lista: Maestros[Clave]): WriteFields => ({ [campo]: [...lista] }),
  };
}

function leerLista<Lista extends readonly object[]>(
  guardada: unknown,
  predeterminada: Lista,
  { nuncaVacia }: { nuncaVacia: boolean },
): Lista {
  // Takes any array as the list without looking at its elements. Stored undefined gives
  // predeterminada; stored [] stays [] unless nuncaVacia is set. The second argument of esComo
  // only lends its type.
  return esComo(guardada, predeterminada) && (guardada.length > 0 || !nuncaVacia) ? guardada : predeterminada;
}

/** Nothing else is written there: the server sees to it. */
function esComo<Lista extends readonly object[]>(valor: unknown, _lista: Lista): valor is Lista {
  return Array.isArray(valor);
}

function esMapaDeTextos(valor: unknown): valor is Readonly<Record<string, string>> {
  return typeof valor === "object" && valor !== null && !Array.isArray(valor);
}

/** Where a setting is stored, and in which form. */
interface Guardado<Valor> {
  documento: string;
  /**
   * Gets {} when the document doesn't exist yet, so it has to make a usable value out of nothing.
   */
  leer: (guardado: Fields) => Valor;
  campos: (valor: Valor) => WriteFields;
  /** Where putting it in place of the old one takes more than writing these fields. */
  reemplazar?: (valor: Valor) => Promise<unknown>;
  mostrar: (valor: Valor) => void | Promise<void>;
}

type Cambio<Valor> = Valor | ((guardado: Valor) => Valor);

function guardar<Valor extends object>({ reemplazar, mostrar, ...donde }: Guardado<Valor>) {
  const { documento, campos } = donde;
  return async (cambio: Cambio<Valor>): Promise<void> => {
    let valor: Valor;
    try {
      if (esFuncion(cambio)) valor = await cambiarGuardado(donde, cambio);
      else {
        valor = cambio;
        // reemplazar returns a promise, so the right side of ?? runs only where there is no
        // reemplazar; the two never both write.
        await (reemplazar?.(valor) ?? escribir(documento, campos(valor)));
      }
    } catch (error) {
      showError("GENERIC_ERROR_GUARDAR", [mensajeDeError(error)]);
      // Thrown again so that the caller learns of it too, and mostrar is not reached with a value
      // that wasn't stored.
      throw error;
    }
    // Outside the try: a failure to show is not reported as a failure to save.
    await mostrar(valor);
  };
}

function esFuncion<Valor extends object>(cambio: Cambio<Valor>): cambio is (guardado: Valor) => Valor {
  return typeof cambio === "function";
}

/** What can't be read now is not written over. */
async function cambiarGuardado<Valor>(
  { documento, leer, campos }: Pick<Guardado<Valor>, "documento" | "leer" | "campos">,
  cambio: (guardado: Valor) => Valor,
): Promise<Valor> {
  return backendDb.transaction(async (transaccion) => {
    const guardado = await transaccion.get("configuracion", documento);
    // The change is applied to the stored value, not to the page's, which may be older. If the
    // read fails, nothing after it runs.
    const valor = cambio(leer(guardado ?? {}));
    if (guardado) transaccion.update("configuracion", documento, campos(valor));
    else transaccion.create("configuracion", documento, campos(valor));
    return valor;
  });
}

function escribir(documento: string, campos: WriteFields): Promise<number> {
  return backendDb.write((batch) => batch.merge("configuracion", documento, campos));
}

const INCENTIVOS = {
  documento: "incentivosLista",
  leer: ({ items }: Fields) => leerLista<readonly IncentiveRule[]>(items, [], { nuncaVacia: false }),
  campos: (items: readonly IncentiveRule[]) => ({ items: [...items] }),
};

/** Whoever saves incentives tells of it himself. */
async function setAchievements(cambio: Cambio<readonly IncentiveRule[]>): Promise<void> {
  // Taken before the first await, to be compared once the transaction is over.
  const sesion = sesionActual();
  // A ready value becomes a function that ignores what is stored, so both forms take the same
  // transaction.
  const achievements = await cambiarGuardado(INCENTIVOS, esFuncion(cambio) ? cambio : () => cambio);
  // The copies that follow belong to whoever is signed in now.
  if (sesion !== sesionActual()) throw new Error("La sesión cambió durante el guardado del incentivo.");
  await mirror("configuracion", "incentivosLista", INCENTIVOS.campos(achievements));
  cambiar("personas", { achievements });
}

/**
 * Differs as soon as either the user or the storage scope does; with nobody signed in, the first
 * part reads "undefined".
 */
function sesionActual(): string {
  return `${backendAuth.currentUser?.uid}:${scopedStorageKey("incentive_rules_v1")}`;
}
