import type { Fields } from "#domain/documents";
import {
  applyOperationalTouch,
  type ClaseDeRegistro,
  type ContadorDelDia,
  type OperationalCounts,
  toOperationalTouch,
} from "#domain/kpi/local/contadoresDeVendedor";
import { esRegistro } from "#domain/registro";
import { enMinusculas } from "#domain/texto";
import type { Dia } from "#domain/tiempo";
import { Chain } from "../../base/chain";
import {
  acknowledgeServerChanges,
  type FeedRecord,
  isFeedCheckpointFresh,
  serverNow,
  subscribeClientVisits,
  subscribeConfirmedMutations,
  subscribeSyncEvents,
} from "../../data";
import { readCheckpoint, VIGENCIA_PUNTO_CONTROL_MS } from "../../data/feeds/checkpoint";
import { writeSoon } from "../../data/feeds/writeSchedule";
import {
  getLocalOrdersSnapshotDelta,
  inTransaction,
  type LocalFirstOrders,
  type ViewStateRecord,
  withLocalDbRetry,
} from "../../data/pedidos";

/** Whose counts they are. Older records know a person by his name only. */
export interface PersonaContada {
  id: string;
  nombre: string;
}

/** A seller's counts as they stand, with his visits for whoever needs them whole. */
export interface OperationalKpiState {
  days: Readonly<Record<Dia, ContadorDelDia>>;
  visits: readonly FeedRecord[];
}

/** Raise it whenever orders or visits are counted in another way: each device then counts anew. */
const REGLAS = 5;

interface OperationalKpiTotals extends OperationalCounts {
  version: typeof REGLAS;
  /** The orders that were counted. */
  generation: string;
  revision: number;
  /** The visits hold every change up to then; 0 before they were ever counted. */
  cursor: number;
  /** His visits, by id. */
  visitData: Record<string, Fields>;
}

interface TotalesGuardados extends ViewStateRecord {
  totals: OperationalKpiTotals;
}

const VISITAS = "clientes_visitas";
const PUNTO_DE_VISITAS = "app_client_visits_checkpoint_v1";

export function aliasDe({ id, nombre }: PersonaContada): string[] {
  return [...new Set([id, nombre].map(enMinusculas))].filter((alias) => alias !== "").sort();
}

/** Keeps a seller's counts up to date until it is closed. What it knows at once it tells at once. */
export class ContadoresDeVendedor {
  private readonly cola = new Chain();
  private readonly usuario: string;
  private readonly alias: ReadonlySet<string>;
  private readonly vista: string;
  private totales: OperationalKpiTotals = totalesVacios();
  /** The same list until one of them changes; null: to be listed anew. */
  private visitas: readonly FeedRecord[] | null = null;
  private dejarDeSeguir: () => void = () => {};
  private cancelarEscritura: () => void = () => {};
  private abierto = true;

  constructor(
    private readonly scopeHash: string,
    persona: PersonaContada,
    private readonly publicar: (estado: OperationalKpiState) => void,
    private readonly avisar: (error: unknown) => void,
  ) {
    const alias = aliasDe(persona);
    this.alias = new Set(alias);
    this.usuario = enMinusculas(persona.id);
    this.vista = `operational-kpis-v1:${this.usuario}:${alias.join("|")}`;
  }

  abrir(handle: LocalFirstOrders): void {
    this.enTurno(async () => {
      this.totales = await this.leer();
      await this.contarPedidos(handle);
      // What was counted yesterday serves until all visits have been looked at again.
      if (this.totales.cursor > 0) this.mostrar();
      if (serverNow() - this.totales.cursor > VIGENCIA_PUNTO_CONTROL_MS) await this.contarVisitas();
      this.mostrar();
      this.seguirVisitas();
    });
  }

  /** The device's orders have moved on. */
  actualizar(handle: LocalFirstOrders): void {
    this.enTurno(async () => {
      const { generation, revision } = this.totales;
      if (generation === handle.generationId && revision >= handle.revision) return;
      await this.contarPedidos(handle);
      this.mostrar();
    });
  }

  cerrar(): void {
    this.abierto = false;
    this.dejarDeSeguir();
  }

  private enTurno(paso: () => Promise<void>): void {
    this.cola
      .run(async () => {
        if (this.abierto) await paso();
      })
      .catch(this.avisar);
  }

  private async leer(): Promise<OperationalKpiTotals> {
    const guardados = await withLocalDbRetry(() =>
      inTransaction(["view_state"], "readonly", (transaccion) =>
        transaccion.objectStore("view_state").get([this.scopeHash, this.vista]),
      ),
    );
    const totales = guardados && "totals" in guardados ? guardados.totals : null;
    return esTotales(totales) ? totales : totalesVacios();
  }

  private async contarPedidos(handle: LocalFirstOrders): Promise<void> {
    const { generation, revision, orders } = this.totales;
    const { reset, upserts, deletedIds } = await getLocalOrdersSnapshotDelta(
      handle,
      generation,
      revision,
      true,
    );
    for (const id of reset ? Object.keys(orders) : deletedIds) this.aplicar("orders", id, null);
    for (const pedido of upserts) this.aplicar("orders", pedido.id, pedido);
    this.totales.generation = handle.generationId;
    this.totales.revision = handle.revision;
  }

  private aplicar(clase: ClaseDeRegistro, id: string, registro: object | null): boolean {
    const aporte = registro && toOperationalTouch(registro, clase, this.alias, this.usuario, id);
    applyOperationalTouch(this.totales, clase, id, aporte);
    return aporte !== null;
  }

  private cambiarVisita(id: string, visita: Fields | null): void {
    const { visitData } = this.totales;
    const esSuya = this.aplicar("visits", id, visita);
    if (!esSuya && !Object.hasOwn(visitData, id)) return;
    this.visitas = null;
    if (esSuya && visita) visitData[id] = visita;
    else delete visitData[id];
  }

  private async contarVisitas(): Promise<void> {
    const { records, cursor } = await awaitConfirmedVisits();
    for (const id of Object.keys(this.totales.visits)) this.cambiarVisita(id, null);
    for (const visita of records) this.cambiarVisita(visita.id, visita);
    this.totales.cursor = cursor;
  }

  private seguirVisitas(): void {
    if (!this.abierto) return;
    const cambiar = (
      cambios: readonly { id: string; data: Fields | null; merge?: boolean }[],
      hasta: number,
    ) =>
      this.enTurno(async () => {
        for (const { id, data, merge } of cambios) {
          this.cambiarVisita(id, data && merge ? { ...this.totales.visitData[id], ...data } : data);
        }
        this.totales.cursor = Math.max(this.totales.cursor, hasta);
        this.mostrar();
      });
    const dejarCambios = subscribeSyncEvents(
      ["visitas"],
      (_clave, cambios, hasta) =>
        cambiar(
          acknowledgeServerChanges(VISITAS, cambios).map(({ id, type, data }) => ({
            id,
            data: type === "removed" ? null : data,
          })),
          hasta,
        ),
      this.avisar,
      { sinceMillis: this.totales.cursor, onReady: (hasta) => cambiar([], hasta) },
    );
    // A write of this device doesn't move the cursor: others may have written before it.
    const dejarPropias = subscribeConfirmedMutations(VISITAS, ({ id, type, data, merge }) =>
      cambiar([{ id, data: type === "removed" ? null : data, merge }], 0),
    );
    this.dejarDeSeguir = () => {
      dejarCambios();
      dejarPropias();
    };
  }

  private mostrar(): void {
    this.visitas ??= Object.entries(this.totales.visitData).map(([id, data]) => ({ ...data, id }));
    this.publicar({ days: { ...this.totales.days }, visits: this.visitas });
    this.cancelarEscritura();
    this.cancelarEscritura = writeSoon(() => this.guardar());
  }

  private guardar(): void {
    const registro: TotalesGuardados = { scopeHash: this.scopeHash, view: this.vista, totals: this.totales };
    withLocalDbRetry(() =>
      inTransaction(["view_state"], "readwrite", (transaccion) =>
        transaccion.objectStore("view_state").put(registro),
      ),
    ).catch(this.avisar);
  }
}

function totalesVacios(): OperationalKpiTotals {
  return {
    version: REGLAS,
    generation: "",
    revision: -1,
    cursor: 0,
    orders: {},
    visits: {},
    visitData: {},
    touches: {},
    days: {},
  };
}

function esTotales(valor: unknown): valor is OperationalKpiTotals {
  return esRegistro(valor) && valor.version === REGLAS && esRegistro(valor.visitData);
}

/** All visits, once it is certain that the device has all of them. */
function awaitConfirmedVisits(): Promise<{ records: readonly FeedRecord[]; cursor: number }> {
  return new Promise((resolve, reject) => {
    let terminado = false;
    const terminar = (accion: () => void) => {
      if (terminado) return;
      terminado = true;
      accion();
      // The first list may come before the subscription has answered how to end it.
      queueMicrotask(() => dejar());
    };
    const dejar = subscribeClientVisits(
      (records) =>
        // The list is told before it is noted up to when it is complete.
        queueMicrotask(() => {
          const punto = readCheckpoint(PUNTO_DE_VISITAS);
          if (!isFeedCheckpointFresh(punto, records.length, serverNow())) return;
          terminar(() => resolve({ records, cursor: punto.confirmedAt }));
        }),
      (error) => terminar(() => reject(error)),
    );
  });
}
