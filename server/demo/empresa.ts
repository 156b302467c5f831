import type { Json } from "#domain/documents";
import type { Project } from "#domain/protocol";
import { type Dia, diaEnBogota, type Hora, momentoEnBogota } from "#domain/tiempo";
import type { DirectWrite } from "../access/change";
import { applyDirectWrites } from "../access/directWrites";
import { History } from "../documents/history";
import type { DocumentStore } from "../documents/transaction";
import { callFunction, writingCall } from "../functions/dispatcher";
import type { Call } from "../functions/function";
import { serverFunctions } from "../functions/index";
import type { Actor } from "../identity/actor";
import { keepingPeopleInStep } from "../identity/alignedStore";
import { type Caller, readCaller } from "../identity/readCaller";
import type { Settings } from "../settings";
import { Azar } from "./azar";
import type { DatosEmpresa } from "./datos/datos";

/** The same company comes out of the same number. */
const SEMILLA = 20_260_317;

const PRIMERA_HORA = "06:00";
const ULTIMA_HORA = "19:00";

/** Keeps a picture; answers the address under which pages show it. */
export type SubirImagen = (actor: Actor, path: string, imagen: Buffer) => Promise<string>;

/** Where a company is being made, and until when it has lived. */
export interface Lugar {
  project: Project;
  settings: Settings;
  ahora: number;
  subir: SubirImagen;
}

/** A company on its way from its first day to today, with what its people can do in it. */
export class Empresa {
  readonly datos: DatosEmpresa;
  readonly settings: Settings;
  readonly historia: History;
  readonly store: DocumentStore;
  readonly azar = new Azar(SEMILLA);
  /** The moment at which the history ends, and its day. */
  readonly ahora: number;
  readonly hoy: Dia;
  readonly #callers = new Map<string, Promise<Caller>>();
  readonly #subir: SubirImagen;
  #ids = 0;

  constructor(datos: DatosEmpresa, { project, settings, ahora, subir }: Lugar) {
    this.datos = datos;
    this.settings = settings;
    this.#subir = subir;
    this.historia = new History(project);
    this.store = keepingPeopleInStep(this.historia, settings.page.loginDomain);
    this.ahora = ahora;
    this.hoy = diaEnBogota(ahora);
  }

  /** Lets the clock run to a time of a day. Today's working hours are as long as the day is old. */
  irA(dia: Dia, hora: Hora): void {
    const momento = momentoEnBogota(dia, hora);
    const fin = momentoEnBogota(dia, ULTIMA_HORA);
    if (dia !== this.hoy || this.ahora >= fin) {
      this.historia.now = momento;
      return;
    }
    const apertura = momentoEnBogota(dia, PRIMERA_HORA);
    const inicio = this.ahora > apertura ? apertura : momentoEnBogota(dia);
    const parte = Math.min(1, Math.max(0, (momento - apertura) / (fin - apertura)));
    this.historia.now = Math.round(inicio + parte * (this.ahora - inicio));
  }

  /** Calls a server function as this person would from a page. */
  async llamar(usuarioId: string, funcion: string, payload: object): Promise<{ [campo: string]: Json }> {
    const host = { store: this.store, settings: this.settings, functions: serverFunctions };
    const enviado: Json = JSON.parse(JSON.stringify(payload));
    const respuesta = await callFunction(host, await this.#caller(usuarioId), funcion, enviado);
    if (typeof respuesta === "object" && respuesta !== null && !Array.isArray(respuesta)) return respuesta;
    throw new Error(`${funcion} answered no record.`);
  }

  /** Writes documents as this person's page would, as far as he may. */
  async escribirDirecto(usuarioId: string, ...batch: readonly DirectWrite[]): Promise<void> {
    const caller = await this.#caller(usuarioId);
    const { loginDomain } = this.settings.page;
    await this.store.commit((tx) => applyDirectWrites({ caller, tx, batch, loginDomain }));
  }

  /** Stores a picture as this person's page would; answers its address. */
  async subir(usuarioId: string, carpeta: string, codigo: string, imagen: Buffer): Promise<string> {
    const { actor } = await this.#caller(usuarioId);
    if (!actor) throw new Error(`${usuarioId} can't sign in.`);
    this.#ids += 1;
    const path = `${carpeta}/${codigo}/${this.historia.now}_${this.ahora}-${this.#ids}.png`;
    return this.#subir(actor, path, imagen);
  }

  /** For what no function does yet: a transaction with this person behind it. */
  async escribir<Resultado>(
    usuarioId: string,
    trabajo: (call: Call) => Promise<Resultado>,
  ): Promise<Resultado> {
    const { actor } = await this.#caller(usuarioId);
    if (!actor) throw new Error(`${usuarioId} can't sign in.`);
    const { settings } = this;
    return this.store.commit((tx) => trabajo(writingCall(tx, actor, settings)));
  }

  /** A name for a request or a record that is the same in every run. */
  id(clase: string): string {
    this.#ids += 1;
    return `${clase}-${String(this.#ids).padStart(5, "0")}`;
  }

  /** The first of these with this role. */
  usuario(rol: string, posicion = 0): string {
    const suyos = Object.entries(this.datos.personas).filter(
      ([, persona]) => persona.rol === rol && persona.perfil?.activo !== false,
    );
    const elegido = suyos[Math.min(posicion, suyos.length - 1)];
    if (!elegido) throw new Error(`Nobody is ${rol}.`);
    return elegido[0];
  }

  /** Rights don't change while the company is being made. */
  #caller(usuarioId: string): Promise<Caller> {
    let caller = this.#callers.get(usuarioId);
    if (!caller) {
      caller = this.#readCaller(usuarioId);
      this.#callers.set(usuarioId, caller);
    }
    return caller;
  }

  async #readCaller(usuarioId: string): Promise<Caller> {
    const secreto = await this.store.get("usuarios_secretos", usuarioId);
    return readCaller(this.store, { uid: secreto?.authUid ?? "" }, this.settings.page.loginDomain);
  }
}
