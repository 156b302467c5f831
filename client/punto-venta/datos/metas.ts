/*
 * Shows the stored goals of a register and client at once and asks the server when they are
 * missing or of another day. Afterwards sync events, commercial saves on this device and midnight
 * all lead through `recargar`, which waits briefly, to `cargar`, which runs one request at a time.
 * Each answer is stored before it is shown. Work that outlives its subscription or its `clave` is
 * stopped by `vigente`.
 */
import type { ResultadoMetasPos } from "#domain/punto-venta/funciones";
import { diaEnBogota, momentoEnBogota, sumarDias } from "#domain/tiempo";
import { type ChangeRecord, serverNow, subscribeSharedSource, subscribeSyncEvents } from "../../data";
import { claveFuentePos, escribirFuenteConfirmada, leerFuenteConfirmada } from "./fuente";
import { conMetas } from "./fusion";
import { llamarPos } from "./llamar";
import { COMERCIAL_ACTUALIZADO } from "./operaciones";

const ESPERA_MS = 120;
const TRAS_MEDIANOCHE_MS = 100;

/** Follows the goals of a register and the challenges of its cashier and a client; without one, `clienteId` is empty. */
export function suscribirMetasPos(
  cajaId: string,
  clienteId: string,
  onData: (metas: ResultadoMetasPos) => void,
  onError: (error: unknown) => void,
): () => void {
  const clave = claveFuentePos();
  return subscribeSharedSource<ResultadoMetasPos | null>(
    {
      key: `pos_metas:${clave}:${cajaId}:${clienteId}`,
      start: (emitir, fallar) => {
        const seguimiento = new SeguimientoMetas(clave, cajaId, clienteId, emitir, fallar);
        void seguimiento.empezar();
        return () => seguimiento.parar();
      },
      initialData: null,
      emitInitialData: false,
      keepAliveMs: 0,
    },
    (metas) => metas && onData(metas),
    onError,
  );
}

/** The next moment at which the day's goals begin anew. */
function proximaMedianoche(ahora: number): number {
  return momentoEnBogota(sumarDias(diaEnBogota(ahora), 1));
}

class SeguimientoMetas {
  private activo = true;
  private cargando = false;
  private faltaOtra = false;
  /** The newest event of the register that was answered. */
  private revision = 0;
  private espera: ReturnType<typeof setTimeout> | undefined;
  private medianoche: ReturnType<typeof setTimeout> | undefined;
  private dejarDeSeguir: (() => void) | undefined;
  private readonly claveMetas: string;

  constructor(
    private readonly clave: string,
    private readonly cajaId: string,
    private readonly clienteId: string,
    private readonly emitir: (metas: ResultadoMetasPos) => void,
    private readonly fallar: (error: unknown) => void,
  ) {
    this.claveMetas = `${cajaId}:${clienteId}`;
  }

  async empezar(): Promise<void> {
    // Listens before the first wait, so a save during the read isn't missed. `recargar` is an
    // arrow field because `parar` must remove the very same function.
    window.addEventListener(COMERCIAL_ACTUALIZADO, this.recargar);
    this.esperarMedianoche();
    const guardadas = await this.leer();
    // `parar` may have run, or the key changed, while the record was being read.
    if (!this.vigente()) return;
    if (guardadas) this.mostrar(guardadas);
    if (!navigator.onLine) {
      if (!guardadas) this.fallar(new Error(SIN_AVANCE));
      return;
    }
    // Without stored goals `fecha` is undefined and differs from any day, so this loads. Goals of
    // today need no request: the subscription made in `mostrar` reports what changed since their
    // updatedAtMs.
    if (guardadas?.fecha !== diaEnBogota(serverNow())) await this.cargar();
  }

  parar(): void {
    this.activo = false;
    this.dejarDeSeguir?.();
    clearTimeout(this.espera);
    clearTimeout(this.medianoche);
    window.removeEventListener(COMERCIAL_ACTUALIZADO, this.recargar);
  }

  /** Several things that change at once ask once. */
  private readonly recargar = () => {
    if (!this.vigente()) return;
    clearTimeout(this.espera);
    this.espera = setTimeout(() => void this.cargar(), ESPERA_MS);
  };

  private async cargar(): Promise<void> {
    if (!this.vigente()) return;
    // However many calls arrive during a request, they leave one mark and cause one further load,
    // which starts after the running one has ended.
    if (this.cargando) {
      this.faltaOtra = true;
      return;
    }
    this.cargando = true;
    try {
      const respuesta = await llamarPos("CONSULTAR_METAS", {
        cajaId: this.cajaId,
        clienteId: this.clienteId,
      });
      // Stored under the key captured at the start, even if nobody is watching any more; only
      // showing depends on `vigente`.
      await escribirFuenteConfirmada(this.clave, (fuente) => conMetas(fuente, this.claveMetas, respuesta));
      if (this.vigente()) this.mostrar(respuesta);
    } catch (error) {
      this.fallar(error);
    } finally {
      this.cargando = false;
      if (this.faltaOtra) {
        this.faltaOtra = false;
        this.recargar();
      }
    }
  }

  private mostrar(metas: ResultadoMetasPos): void {
    this.emitir(metas);
    // Subscribes once, with the first goals shown, because their updatedAtMs is where the events
    // have to begin. Later goals leave the subscription as it is.
    this.dejarDeSeguir ??= subscribeSyncEvents(
      ["posMetas", "posOfertas"],
      (feed, cambios) => {
        if (feed === "posOfertas" || this.esNueva(cambios)) this.recargar();
      },
      this.fallar,
      { sinceMillis: metas.updatedAtMs },
    );
  }

  /** Each sale of the register raises its number. */
  private esNueva(cambios: readonly ChangeRecord[]): boolean {
    // Other registers and unreadable numbers count as 0. With 5 known, a 6 for this register and a
    // 9 for another give 6 and a reload; the same 6 again gives none.
    const revisiones = cambios.map(({ id, data }) => (id === this.cajaId ? Number(data.revision) || 0 : 0));
    const ultima = Math.max(0, ...revisiones);
    if (ultima <= this.revision) return false;
    this.revision = ultima;
    return true;
  }

  private esperarMedianoche(): void {
    const ahora = serverNow();
    // A single timer that sets itself anew, so each wait is measured afresh by the server's clock.
    // One minute before midnight it waits 60,000 + 100 ms.
    this.medianoche = setTimeout(
      () => {
        this.recargar();
        this.esperarMedianoche();
      },
      proximaMedianoche(ahora) - ahora + TRAS_MEDIANOCHE_MS,
    );
  }

  private async leer(): Promise<ResultadoMetasPos | undefined> {
    return (await leerFuenteConfirmada(this.clave))?.metas?.[this.claveMetas];
  }

  private vigente(): boolean {
    return this.activo && claveFuentePos() === this.clave;
  }
}

const SIN_AVANCE =
  "El avance todavía no está disponible en IndexedDB. La sincronización inicial necesita conexión.";
