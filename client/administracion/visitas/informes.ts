import { esRegistro } from "#domain/registro";
import { DIA_MS } from "#domain/tiempo";
import { type SituacionDeVisita, situacionDeVisita } from "#domain/visitas/visita";
import {
  readCachedValue,
  readScopedJson,
  scopedStorageKey,
  updateCachedValue,
  type Visita,
  writeScopedJson,
} from "../../data";
import { GUARDADO_AQUI } from "../../services/enEspera";

/**
 * What somebody has written of a visit and can't send yet, with the photo that he took there: where there is no signal he
 * goes on to his next client, and the phone closes the page meanwhile.
 */
interface Guardado {
  escritoEn: number;
}
interface Informe extends Guardado {
  texto: string;
}
interface Foto extends Guardado {
  foto: File;
}

const CLAVE = GUARDADO_AQUI.informes;
const TERMINADAS: readonly SituacionDeVisita[] = ["HECHA", "CANCELADA"];
/** By then somebody else has seen to the visit. */
const VIGENCIA_MS = 30 * DIA_MS;

export function leerInforme(visitaId: string): string {
  return leer()[visitaId]?.texto ?? "";
}

/** The empty text takes it away. */
export function guardarInforme(visitaId: string, texto: string): void {
  const { [visitaId]: _antes, ...otros } = leer();
  writeScopedJson(CLAVE, texto ? { ...otros, [visitaId]: { texto, escritoEn: Date.now() } } : otros);
}

/** The office has it now. */
export function olvidarInforme(visitaId: string): void {
  guardarInforme(visitaId, "");
  guardarFoto(visitaId, undefined).catch((error: unknown) =>
    console.warn("[Visitas] La foto enviada sigue en el dispositivo:", error),
  );
}

/** A report may arrive although its answer doesn't, and nobody can send one of a visit that is over. */
export function olvidarTerminadas(visitas: readonly Visita[]): void {
  const esperan = conInforme();
  for (const visita of visitas) {
    if (esperan.has(visita.id) && TERMINADAS.includes(situacionDeVisita(visita))) olvidarInforme(visita.id);
  }
}

/** The visits whose reports wait here. */
export function conInforme(): ReadonlySet<string> {
  return new Set(Object.keys(leer()));
}

/** For whoever is about to leave. */
export function contarInformes(): string {
  const { size } = conInforme();
  if (size === 0) return "";
  return size === 1 ? "1 informe de visita sin enviar" : `${size} informes de visita sin enviar`;
}

export async function leerFoto(visitaId: string): Promise<File | undefined> {
  return vigentes(await readCachedValue(scopedStorageKey(CLAVE)), esFoto)[visitaId]?.foto;
}

/** None takes it away. Fails when the device doesn't keep it. */
export function guardarFoto(visitaId: string, foto: File | undefined): Promise<void> {
  const conEsta = (guardadas: unknown) => {
    const { [visitaId]: _antes, ...otras } = vigentes(guardadas, esFoto);
    return foto ? { ...otras, [visitaId]: { foto, escritoEn: Date.now() } } : otras;
  };
  return updateCachedValue(scopedStorageKey(CLAVE), conEsta, { strict: true });
}

const leer = () => vigentes(readScopedJson(CLAVE), esInforme);

function vigentes<Uno extends Guardado>(
  guardados: unknown,
  esUno: (valor: unknown) => valor is Uno,
): Readonly<Record<string, Uno>> {
  if (!esRegistro(guardados)) return {};
  const desde = Date.now() - VIGENCIA_MS;
  return Object.fromEntries(
    Object.entries(guardados).filter(
      (entrada): entrada is [string, Uno] => esUno(entrada[1]) && entrada[1].escritoEn > desde,
    ),
  );
}

function esInforme(valor: unknown): valor is Informe {
  return esRegistro(valor) && typeof valor.texto === "string" && typeof valor.escritoEn === "number";
}

function esFoto(valor: unknown): valor is Foto {
  return esRegistro(valor) && valor.foto instanceof File && typeof valor.escritoEn === "number";
}
