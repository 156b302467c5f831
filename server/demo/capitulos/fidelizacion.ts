/*
 * Runs the points programme of the demo company: it opens the club, enrols clients, and on set
 * days changes the programme, adds others, redeems rewards and settles returns. The chapter only
 * decides what happens when; Programas does the work and remembers the id of the club, which
 * nearly all its methods need. That is why fundar has to open the club before anything else runs.
 * Changes to the programmes go through server functions called as the administrator, except for
 * the final edit of the first version, which is committed straight to the store.
 */
import { CLIENTE_DE_MOSTRADOR } from "#domain/clientes/cliente";
import type { FilterOf } from "#domain/colecciones";
import { calcularLotesPuntos } from "#domain/fidelizacion/lotes";
import type { CuentaFidelizacion } from "#domain/fidelizacion/registros";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota, diasEntre, sumarDias } from "#domain/tiempo";
import { canjear } from "../beneficios";
import { horaDe } from "../calendario";
import type { CrearCapitulo } from "../capitulo";
import {
  CLUB,
  OTROS_PROGRAMAS,
  type PasoFidelizacion,
  type ProgramaDemo,
  SOCIOS,
  VERSIONES_DEL_CLUB,
} from "../datos/fidelizacion";
import type { Empresa } from "../empresa";

/** Clients earn points with what is delivered to them, and the office goes on changing what these are worth. */
export const fidelizacion: CrearCapitulo = (empresa) => {
  const pasos = empresa.datos.fidelizacion;
  // A company in which nobody redeems anything has no programme.
  if (pasos.length === 0) return {};
  const programas = new Programas(empresa);
  return {
    async fundar() {
      await programas.abrir(CLUB);
      const clientes = empresa.datos.clientes
        .map(([codigo]) => codigo)
        .filter((uno) => uno !== CLIENTE_DE_MOSTRADOR);
      // Enrolling uses the club's id, so it waits for abrir. The counter client is filtered out
      // before the cut, so it doesn't take up one of the places.
      await programas.inscribir(clientes.slice(0, SOCIOS));
    },
    jornada(dia) {
      const hace = diasEntre(dia, empresa.hoy);
      // Picks from a list of pairs those dated this many days ago and drops the date.
      const deHoy = <Paso>(lista: readonly (readonly [hace: number, paso: Paso])[]) =>
        lista.filter(([cuando]) => cuando === hace).map(([, paso]) => paso);
      // These are functions still to be called, so nothing happens while the day is being planned.
      // Programme changes come before redemptions and reviews of the same day.
      const sucesos: (() => Promise<unknown>)[] = [
        ...deHoy(VERSIONES_DEL_CLUB).map((cambios) => () => programas.cambiar(cambios)),
        ...deHoy(OTROS_PROGRAMAS).map((programa) => () => programas.guardar(programa)),
        ...pasos.filter((paso) => paso.hace === hace).map((paso) => () => programas.dar(paso)),
      ];
      // Events are three minutes apart from 17:20 on, so the third is at 17:26.
      return sucesos.map((suceder, i) => ({
        hora: horaDe(17 * 60 + 20 + i * 3),
        ocurrir: async () => void (await suceder()),
      }));
    },
    cerrar: () => programas.olvidarPrimeraVersion(),
  };
};

class Programas {
  readonly #empresa: Empresa;
  readonly #administrador: string;
  /**
   * Empty until abrir has run; it is set once, and programmes saved later through guardar don't
   * replace it.
   */
  #club = "";

  constructor(empresa: Empresa) {
    this.#empresa = empresa;
    this.#administrador = empresa.usuario("administrador");
  }

  async abrir(programa: ProgramaDemo): Promise<void> {
    this.#club = await this.guardar(programa);
  }

  async inscribir(clientes: readonly string[]): Promise<void> {
    await this.#llamar("inscribirGrupoFidelizacion", { programaId: this.#club, clientes });
  }

  /**
   * The length in days is turned into dates counted from the current moment of the story and is
   * not sent itself.
   */
  async guardar({ dias, ...programa }: ProgramaDemo): Promise<string> {
    const fechaInicio = diaEnBogota(this.#empresa.historia.now);
    const fechas = { fechaInicio, fechaFin: sumarDias(fechaInicio, dias) };
    const { id } = await this.#llamar("guardarProgramaFidelizacion", {
      version: 0,
      programa: { ...fechas, ...programa },
    });
    return String(id);
  }

  async cambiar(cambios: object): Promise<void> {
    // The changes are partial, so they are laid over the stored programme to keep the other
    // fields. The version sent is the one just read, not a number kept here.
    const programa = await this.#empresa.store.get("fidelizacion_programas", this.#club);
    await this.#llamar("guardarProgramaFidelizacion", {
      id: this.#club,
      version: programa?.version,
      programa: { ...programa, ...cambios },
    });
  }

  async dar(paso: PasoFidelizacion): Promise<void> {
    switch (paso.que) {
      case "canje": {
        // The client is chosen at the moment of redeeming, from the points held by then, and the
        // code returned is what a cancellation refers to.
        const codigo = await canjear(this.#empresa, await this.#quienMasTiene(), paso.recompensa);
        if (paso.despues === "anular") await this.#llamar("cancelarCanjeFidelizacion", { codigo });
        return;
      }
      case "revision":
        return this.#revisar(paso.cliente, paso.puntosDeMas);
    }
  }

  /** Of those who have no coupon yet. */
  async #quienMasTiene(): Promise<string> {
    const { store, historia } = this.#empresa;
    const hoy = diaEnBogota(historia.now);
    const cuentas = (await store.query({ collection: "fidelizacion_cuentas" }))
      .map(({ id, data }) => comoRegistro<CuentaFidelizacion>(id, data))
      .filter(({ puntosCanjeados, requiereRevision }) => puntosCanjeados === 0 && !requiereRevision)
      .map((cuenta) => ({ ...cuenta, ...calcularLotesPuntos(cuenta, 0, hoy, hoy) }))
      .sort((una, otra) => otra.puntosDisponibles - una.puntosDisponibles);
    // With no suitable account the client is an empty text.
    return cuentas[0]?.clienteId ?? "";
  }

  async #revisar(clienteId: string, puntosDeMas: number): Promise<void> {
    const { store, hoy } = this.#empresa;
    const filters: FilterOf<"fidelizacion_movimientos">[] = [
      { field: "clienteId", operator: "==", value: clienteId },
      { field: "tipo", operator: "==", value: "REVISION_DEVOLUCION" },
    ];
    const [pendiente] = await store.query({ collection: "fidelizacion_movimientos", filters, limit: 1 });
    // A client without a return to review, or without an account in the club, is passed over
    // quietly.
    if (!pendiente) return;
    const id = `${this.#club}_${clienteId}`;
    const cuenta = await store.get("fidelizacion_cuentas", id);
    if (!cuenta) return;
    const { puntosDisponibles } = calcularLotesPuntos(cuenta, 0, hoy, hoy);
    // The points asked for go beyond what the client has by puntosDeMas: with 120 available and 30
    // more, 150 are sent.
    await this.#llamar("resolverDevolucionFidelizacion", {
      programaId: this.#club,
      clienteId,
      pedidoId: pendiente.data.pedidoId,
      puntos: puntosDisponibles + puntosDeMas,
      motivo: "Venía de las compras de la temporada.",
    });
  }

  /** Programmes that are as old as this one were saved without a picture of each version. */
  async olvidarPrimeraVersion(): Promise<void> {
    const { store } = this.#empresa;
    const filters: FilterOf<"fidelizacion_movimientos">[] = [
      { field: "programaId", operator: "==", value: this.#club },
      { field: "version", operator: "==", value: 1 },
    ];
    const [primera] = await store.query({ collection: "fidelizacion_movimientos", filters, limit: 1 });
    if (!primera) return;
    // The snapshot is split off and the remaining fields are written back under the same id.
    const { programaSnapshot: _entonces, ...movimiento } = primera.data;
    await store.commit(async (tx) => tx.set("fidelizacion_movimientos", primera.id, movimiento));
  }

  #llamar(funcion: string, solicitud: object) {
    // Each call gets a fresh requestId, so two equal requests remain two requests.
    const requestId = this.#empresa.id("fidelizacion");
    return this.#empresa.llamar(this.#administrador, funcion, { requestId, ...solicitud });
  }
}
