import { BoundedMap } from "../../base/boundedMap";
import { readScopedJson, removeScopedItem, writeScopedJson } from "../../data";

const SESIONES_EN_MEMORIA = 4;
const GLOBAL = { scope: "global" } as const;

/**
 * Answers that the server has confirmed, kept on the device for one session so that a screen opens at once. The newest
 * stands last, and the oldest goes when there are too many. A device that can't keep them just asks the server.
 */
export class ListaConfirmada<Entrada> {
  private readonly memoria = new BoundedMap<string, readonly unknown[]>(SESIONES_EN_MEMORIA);

  constructor(
    private readonly nombre: string,
    private readonly maximo: number,
  ) {}

  /** As they lie there: whoever takes one looks whether it is still good. */
  leer(sesion: string): readonly unknown[] {
    if (sesion === "") return [];
    const recordadas = this.memoria.get(sesion);
    if (recordadas) return recordadas;
    const guardadas = readScopedJson(this.clave(sesion), GLOBAL);
    const entradas = Array.isArray(guardadas) && guardadas.length <= this.maximo ? guardadas : [];
    this.memoria.set(sesion, entradas);
    return entradas;
  }

  guardar(sesion: string, entrada: Entrada, reemplaza: (otra: unknown) => boolean): void {
    if (sesion === "") return;
    const otras = this.leer(sesion).filter((otra) => !reemplaza(otra));
    const entradas = [...otras, entrada].slice(-this.maximo);
    this.memoria.set(sesion, entradas);
    writeScopedJson(this.clave(sesion), entradas, GLOBAL);
  }

  vaciar(sesion: string): void {
    // Emptied, not forgotten: a storage that refuses to delete must not bring them back.
    this.memoria.set(sesion, []);
    removeScopedItem(this.clave(sesion), GLOBAL);
  }

  private clave(sesion: string): string {
    return `${sesion}:${this.nombre}`;
  }
}
