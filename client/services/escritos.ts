import { esRegistro } from "#domain/registro";
import { DIA_MS } from "#domain/tiempo";
import {
  readCachedValue,
  readScopedJson,
  scopedStorageKey,
  serverNow,
  updateCachedValue,
  writeScopedJson,
} from "../data";

/**
 * What somebody writes where there may be no signal, with the photo that he takes there: he goes on to his next client, and
 * the phone closes the page meanwhile. It stays on the device until the company has it.
 */
export interface Escrito<Datos> {
  texto: string;
  /** When he began, by the server's clock. */
  escritoEn: number;
  /** What is known of what he writes about. Earlier versions have kept none. */
  datos?: Datos;
}

/** The photos of one kind of work, each under the id of what it belongs to. */
export interface FotosAqui {
  leer(id: string): Promise<File | undefined>;
  /** None takes it away. Fails when the device doesn't keep it. */
  guardar(id: string, foto: File | undefined): Promise<void>;
  olvidar(id: string): void;
}

/** All texts of one kind, each under the id of what it is about. */
export interface Escritos<Datos> {
  todos(): Readonly<Record<string, Escrito<Datos>>>;
  /** Answers whether the device has kept it. */
  guardar(id: string, escrito: { texto: string; datos: Datos }): boolean;
  fotos: FotosAqui;
  /** With its photo: the company has it now, or its person doesn't want it any more. */
  olvidar(id: string): void;
}

/** By then somebody else has seen to it. */
const VIGENCIA_MS = 30 * DIA_MS;

export function escritosAqui<Datos extends object>(clave: string): Escritos<Datos> {
  const esEscrito = (valor: unknown): valor is Escrito<Datos> =>
    esDeHacePoco(valor) && typeof valor.texto === "string";
  const todos = () => enteros(readScopedJson(clave), esEscrito);
  const sin = (id: string) => {
    const { [id]: _antes, ...otros } = todos();
    return otros;
  };
  const fotos = fotosAqui(clave);
  return {
    todos,
    fotos,
    guardar(id, escrito) {
      const escritoEn = todos()[id]?.escritoEn ?? serverNow();
      writeScopedJson(clave, { ...sin(id), [id]: { ...escrito, escritoEn } });
      return todos()[id]?.texto === escrito.texto;
    },
    olvidar(id) {
      writeScopedJson(clave, sin(id));
      fotos.olvidar(id);
    },
  };
}

/** Texts and photos of one kind may share a name: the device keeps them in different places. */
export function fotosAqui(clave: string): FotosAqui {
  const guardar = (id: string, foto: File | undefined) => {
    const conEsta = (guardadas: unknown) => {
      const { [id]: _antes, ...otras } = enteros(guardadas, esFoto);
      return foto ? { ...otras, [id]: { foto, escritoEn: serverNow() } } : otras;
    };
    return updateCachedValue(scopedStorageKey(clave), conEsta, { strict: true });
  };
  return {
    async leer(id) {
      return enteros(await readCachedValue(scopedStorageKey(clave)), esFoto)[id]?.foto;
    },
    guardar,
    olvidar(id) {
      guardar(id, undefined).catch((error: unknown) =>
        console.warn("[Escritos] La foto enviada sigue en el dispositivo:", error),
      );
    },
  };
}

function enteros<Uno>(
  guardados: unknown,
  esUno: (valor: unknown) => valor is Uno,
): Readonly<Record<string, Uno>> {
  if (!esRegistro(guardados)) return {};
  return Object.fromEntries(
    Object.entries(guardados).filter((entrada): entrada is [string, Uno] => esUno(entrada[1])),
  );
}

function esDeHacePoco(valor: unknown): valor is Record<string, unknown> & { escritoEn: number } {
  return (
    esRegistro(valor) && typeof valor.escritoEn === "number" && valor.escritoEn > serverNow() - VIGENCIA_MS
  );
}

function esFoto(valor: unknown): valor is { foto: File; escritoEn: number } {
  return esDeHacePoco(valor) && valor.foto instanceof File;
}
