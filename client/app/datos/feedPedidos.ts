import type { RoleCategory } from "#domain/permisos/categoriaRol";
import { DIA_MS } from "#domain/tiempo";
import { Chain } from "../../base/chain";
import { deviceStorages } from "../../data";
import { isStorageFull } from "../../data/dispositivo/room";
import { type OrdersAccess, watchOrdersAccessRevocation } from "../../data/pedidos/acceso";
import { openOrdersAccess } from "../../data/pedidos/accesoRecordado";
import {
  purgeEarlierImports,
  purgeLocalScope,
  purgeOtherScopes,
  readCurrentCheckpoint,
} from "../../data/pedidos/almacen";
import { onDatabaseTakenAway } from "../../data/pedidos/conexion";
import { ordersFeedManager } from "../../data/pedidos/gestorFeed";
import { restoreTodayKpiCards } from "../../kpi/local/tarjetasDelDia";
import { showWarning } from "../../ui/notifier";
import { cambiar } from "../estado/raiz";
import { claveHuellaDeUsuario, leerHuella } from "./huellaPedidos";

/** Opens the device's orders for whoever is signed in, and closes them with his session. */

interface Titular {
  usuarioId: string;
  idRol: string;
  categoria: RoleCategory;
}

const HUELLA_ABIERTA = "talvo_local_first_active_scope_v2";
const REINTENTO_MS = 30_000;
/** Somebody who shares this phone and hasn't been here for so long loads his orders anew. */
const COPIA_AJENA_MS = 7 * DIA_MS;
const SIN_ESPACIO =
  "Este dispositivo no tiene espacio para los pedidos nuevos. Libera espacio y llegarán por sí solos; mientras tanto ves los que ya tenía.";

let acceso: OrdersAccess | null = null;
const cierres = new Chain();

/** One closing after another: a copy must not be purged while its feed still writes. */
export function cerrarFeedPedidos({ purgar }: { purgar: boolean }): Promise<void> {
  cambiar("historia", { pedidos: null });
  const cerrado = acceso;
  acceso = null;
  const scopeHash = cerrado?.scopeHash ?? (purgar ? leerHuella(HUELLA_ABIERTA) : null);
  if (!scopeHash) return cierres.settled();
  return cierres.run(async () => {
    if (cerrado) await ordersFeedManager.revoke(cerrado.scope);
    if (!purgar) return;
    await purgeLocalScope(scopeHash);
    if (leerHuella(HUELLA_ABIERTA) === scopeHash) deviceStorages()?.local.removeItem(HUELLA_ABIERTA);
  });
}

/** Follows the orders until the answer is called. What fails is tried again; a right that changed starts anew. */
export function seguirPedidos(titular: Titular): () => void {
  const seguimiento = new SeguimientoPedidos(titular);
  seguimiento.empezar();
  return () => seguimiento.cerrar();
}

class SeguimientoPedidos {
  private cerrado = false;
  private corriendo = false;
  private otraVez = false;
  private dejar: (() => void)[] = [];
  private reintento: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly titular: Titular) {}

  empezar(): void {
    this.otraVez = true;
    if (!this.corriendo) void this.correr();
  }

  cerrar(): void {
    this.cerrado = true;
    this.soltar();
    cambiar("historia", { reintentarPedidos: null });
    cerrarFeedPedidos({ purgar: false }).catch((error: unknown) =>
      console.warn("[LocalFirst] No se pudo cerrar el feed v2:", error),
    );
  }

  private soltar(): void {
    clearTimeout(this.reintento);
    for (const dejar of this.dejar) dejar();
    this.dejar = [];
  }

  private async correr(): Promise<void> {
    this.corriendo = true;
    while (this.otraVez && !this.cerrado) {
      this.otraVez = false;
      try {
        await this.abrir();
      } catch (error) {
        if (this.cerrado) break;
        console.warn("[LocalFirst] No se pudo iniciar Pedidos V2; se reintentará:", error);
        this.decirQueFaltan();
        this.reintento = setTimeout(() => this.empezar(), REINTENTO_MS);
      }
    }
    this.corriendo = false;
  }

  private async abrir(): Promise<void> {
    this.soltar();
    await cerrarFeedPedidos({ purgar: false });
    const nuevo = await openOrdersAccess(this.titular.usuarioId);
    // The session follows the person's role soon, and starts this again with it.
    if (this.cerrado || nuevo.scope.roleId !== this.titular.idRol) return;
    await this.recordar(nuevo);
    if (this.cerrado) return;
    acceso = nuevo;
    void quitarCopiasSinUso(nuevo.scopeHash, COPIA_AJENA_MS);
    restoreTodayKpiCards(nuevo.scopeHash).catch((error: unknown) =>
      console.warn("[KPI] No fue posible recuperar las tarjetas locales:", error),
    );
    const vigente = () => !this.cerrado && acceso === nuevo;
    if (this.titular.categoria === "vendedor") await this.mostrarCopia(nuevo, vigente);

    this.dejar.push(watchOrdersAccessRevocation(nuevo, () => this.empezar()));
    this.dejar.push(onDatabaseTakenAway(() => void this.recobrarCopia(nuevo, vigente)));
    const dejar = await ordersFeedManager.subscribe(
      nuevo.scope,
      nuevo.grantedGlobalAccess,
      (revision, generationId) => {
        if (!vigente()) return;
        cambiar("historia", {
          pedidos: { access: nuevo, revision, generationId },
          reintentarPedidos: null,
        });
      },
      (error) => {
        console.warn("[LocalFirst] Pedidos v2 aún no disponible:", error);
        if (!vigente()) return;
        this.decirQueFaltan();
        if (isStorageFull(error)) void this.hacerEspacio(nuevo, vigente);
      },
    );
    if (vigente()) this.dejar.push(dejar);
    else dejar();
  }

  /** Phones close databases of pages in the background, and some delete them: what is gone has to be loaded again. */
  private async recobrarCopia({ scopeHash }: OrdersAccess, vigente: () => boolean): Promise<void> {
    const copia = await readCurrentCheckpoint(scopeHash).catch(() => null);
    if (!copia && vigente()) this.empezar();
  }

  /** What nobody reads and the copies of others go first; only then is anybody asked to make room. */
  private async hacerEspacio(access: OrdersAccess, vigente: () => boolean): Promise<void> {
    const quitadas = await quitarCopiasSinUso(access.scopeHash, 0);
    if (!vigente()) return;
    if (quitadas > 0) return this.empezar();
    showWarning(SIN_ESPACIO);
    try {
      await this.mostrarCopia(access, vigente);
    } catch (error) {
      console.warn("[LocalFirst] La copia de pedidos no se puede leer:", error);
    }
  }

  /** Screens that wait for the orders say so at once, instead of loading until they give up. */
  private decirQueFaltan(): void {
    cambiar("historia", {
      reintentarPedidos: () => {
        cambiar("historia", { reintentarPedidos: null });
        this.empezar();
      },
    });
  }

  /** What earlier rights allowed to copy goes before the copy of the present ones opens. */
  private async recordar({ scope, scopeHash }: OrdersAccess): Promise<void> {
    const clave = claveHuellaDeUsuario(scope.environment, scope.userId, scope.roleId);
    const anterior = leerHuella(clave);
    if (anterior && anterior !== scopeHash) await purgeLocalScope(anterior);
    try {
      deviceStorages()?.local.setItem(clave, scopeHash);
      deviceStorages()?.local.setItem(HUELLA_ABIERTA, scopeHash);
    } catch {
      // A full storage only costs the early look at the copy.
    }
  }

  /** On the road the orders of the device count before the server confirms them. */
  private async mostrarCopia(access: OrdersAccess, vigente: () => boolean): Promise<void> {
    const punto = await readCurrentCheckpoint(access.scopeHash);
    if (!punto || !vigente()) return;
    const { generationId, position } = punto;
    cambiar("historia", { pedidos: { access, generationId, revision: position.sequence } });
  }
}

async function quitarCopiasSinUso(propia: string, sinUsoMs: number): Promise<number> {
  try {
    return (await purgeEarlierImports(propia)) + (await purgeOtherScopes(propia, sinUsoMs));
  } catch (error) {
    console.warn("[LocalFirst] No se pudieron quitar las copias que nadie usa:", error);
    return 0;
  }
}
