/*
 * Keeps one page of programmes per session scope and role, in a small memory map and in the
 * browser's storage behind it. Each of the three entry points first checks that the scope is that
 * of the running session, and otherwise does nothing or answers null. Reading tries memory, then
 * storage, and puts what it found there back into memory. The same validation guards both
 * directions, so a page that could not be read back is not written either.
 */
import type { PaginaProgramas } from "#domain/fidelizacion/consultas";
import { esRegistro } from "#domain/registro";
import { BoundedMap } from "../../base/boundedMap";
import { readScopedJson, removeScopedItem, writeScopedJson } from "../../data";
import { sessionScope } from "../sessionScope";

/** The first page of programmes as a session last saw it, so that the loyalty screens open at once. */

interface Entrada {
  /**
   * Repeated from the key, so that validation can compare the entry itself with who asks.
   */
  scope: string;
  roleId: string;
  savedAt: number;
  /** Without accounts: those belong to one client. */
  datos: PaginaProgramas;
}

const EN_MEMORIA = 8;
const MAX_PROGRAMAS = 50;
/**
 * Counts the characters of the whole entry as JSON, not its bytes.
 */
const MAX_CARACTERES = 250_000;
/**
 * The key already carries the session's scope, so the storage adds none of its own.
 */
const GLOBAL = { scope: "global" } as const;

const memoria = new BoundedMap<string, Entrada>(EN_MEMORIA);

export function leerProgramasConfirmados(scope: string, roleId: string): PaginaProgramas | null {
  if (!esDeLaSesion(scope, roleId)) return null;
  const clave = claveDe(scope, roleId);
  const recordada = memoria.get(clave);
  // Nothing remembered fails this check as well, and leads on to the storage.
  if (validarProgramasConfirmados(recordada, scope, roleId)) return recordada.datos;
  const guardada = readScopedJson(clave, GLOBAL);
  if (!validarProgramasConfirmados(guardada, scope, roleId)) return null;
  memoria.set(clave, guardada);
  return guardada.datos;
}

export function guardarProgramasConfirmados(datos: PaginaProgramas, scope: string, roleId: string): void {
  if (!esDeLaSesion(scope, roleId)) return;
  const entrada: Entrada = { scope, roleId, savedAt: Date.now(), datos: { ...datos, cuentas: [] } };
  // A page that fails here or is too long is passed over silently, and an earlier entry stays as
  // it was.
  if (!validarProgramasConfirmados(entrada, scope, roleId)) return;
  if (JSON.stringify(entrada).length > MAX_CARACTERES) return;
  memoria.set(claveDe(scope, roleId), entrada);
  writeScopedJson(claveDe(scope, roleId), entrada, GLOBAL);
}

/**
 * Has to run while the session is still current: once the scope has changed, nothing is removed.
 */
export function borrarProgramasConfirmados(scope: string, roleId: string): void {
  if (!esDeLaSesion(scope, roleId)) return;
  memoria.delete(claveDe(scope, roleId));
  removeScopedItem(claveDe(scope, roleId), GLOBAL);
}

function validarProgramasConfirmados(entrada: unknown, scope: string, roleId: string): entrada is Entrada {
  if (!esRegistro(entrada) || entrada.scope !== scope || entrada.roleId !== roleId) return false;
  const { savedAt, datos } = entrada;
  // A time in the future is refused, as after the device's clock was set back.
  if (!esNumero(savedAt) || savedAt > Date.now() || !esRegistro(datos)) return false;
  const { programas, cuentas, siguiente, activos } = datos;
  return (
    Array.isArray(programas) &&
    programas.length <= MAX_PROGRAMAS &&
    programas.every(esPrograma) &&
    Array.isArray(cuentas) &&
    cuentas.length === 0 &&
    typeof siguiente === "string" &&
    Number.isSafeInteger(activos) &&
    Number(activos) >= 0
  );
}

/** As much of a programme as the screens can't do without. */
function esPrograma(valor: unknown): boolean {
  if (!esRegistro(valor) || !sonTextos(valor, ["id", "nombre", "fechaInicio", "fechaFin"])) return false;
  // `cada` may be a fraction above zero, but `puntos` must be a whole number from 1 up.
  const { id, estado, acumulacion, niveles, recompensas } = valor;
  return (
    id !== "" &&
    (estado === "ACTIVO" || estado === "BORRADOR" || estado === "PAUSADO") &&
    esRegistro(acumulacion) &&
    esNumero(acumulacion.cada) &&
    acumulacion.cada > 0 &&
    Number.isSafeInteger(acumulacion.puntos) &&
    Number(acumulacion.puntos) > 0 &&
    esListaDe(niveles, "umbral") &&
    esListaDe(recompensas, "puntos")
  );
}

/**
 * `numero` names the field that must hold a number: "umbral" for levels, "puntos" for rewards. An
 * empty list passes.
 */
function esListaDe(lista: unknown, numero: string): boolean {
  return (
    Array.isArray(lista) &&
    lista.every((uno) => esRegistro(uno) && sonTextos(uno, ["id", "nombre"]) && esNumero(uno[numero]))
  );
}

function sonTextos(registro: { [campo: string]: unknown }, campos: readonly string[]): boolean {
  return campos.every((campo) => typeof registro[campo] === "string");
}

function esNumero(valor: unknown): valor is number {
  return typeof valor === "number" && Number.isFinite(valor);
}

function claveDe(scope: string, roleId: string): string {
  return `${scope}:fidelizacion_programas_confirmados_v1:${roleId}`;
}

/**
 * An empty scope or role never matches, even if the session's own scope were empty.
 */
function esDeLaSesion(scope: string, roleId: string): boolean {
  return scope !== "" && roleId !== "" && scope === sessionScope();
}
