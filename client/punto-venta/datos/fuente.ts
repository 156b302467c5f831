import type { Pedido } from "#domain/pedidos/pedido";
import type { Caja, CuentaPos } from "#domain/punto-venta/caja";
import type {
  ComercialPos,
  DirectorioAccesosPos,
  EscrituraPuntoVenta,
  ResultadoMetasPos,
  SolicitudPuntoVenta,
} from "#domain/punto-venta/funciones";
import type { MovimientoCaja, SesionCaja } from "#domain/punto-venta/turno";
import { esRegistro } from "#domain/registro";
import { readInCache, scopedStorageKey, writeInCache } from "../../data";
import { newClientRequestId } from "../../services";

export type PedidoConId = Pedido & { id: string };

/** What was asked of the server under an id of its own, and has to be asked again under the same. */
export type SolicitudPendiente = SolicitudPuntoVenta<EscrituraPuntoVenta>;

export interface EstadoLocalCaja {
  sesion: SesionCaja | null;
  /** Newest first. */
  movimientos: readonly MovimientoCaja[];
  siguiente: string | null;
  ocupada: boolean;
}

type PorId<Valor> = Readonly<Record<string, Valor>>;

/**
 * All that the server has confirmed to the till of one person on this device, and the requests whose outcome is
 * open. Nothing else enters it: what stands here may be sold by.
 */
export interface FuenteConfirmadaPos {
  schemaVersion: 1;
  /** Another one with every write. */
  version: string;
  /** The register that the server answered last; the one to begin with. */
  cajaId: string;
  companyId: string;
  versionControl?: number;
  cajas: readonly Caja[];
  cuentas: readonly CuentaPos[];
  cuentasAjuste?: readonly CuentaPos[];
  cajasLocales: PorId<EstadoLocalCaja>;
  /** By order id, the latest last. */
  comprobantes: PorId<PedidoConId>;
  /** When the copy of each order was confirmed. */
  versionesPedidos?: PorId<number>;
  accesos?: DirectorioAccesosPos;
  /** The same for cashiers ("usuarios:<id>") and profiles ("roles:<id>"). */
  versionesAccesos?: PorId<number>;
  comercial?: ComercialPos;
  /** By register and client. */
  metas?: PorId<ResultadoMetasPos>;
  pendiente?: SolicitudPendiente | null;
  pendienteComercial?: SolicitudPendiente | null;
}

export type Fuente = FuenteConfirmadaPos | null;

export function crearFuenteVacia(): FuenteConfirmadaPos {
  return {
    schemaVersion: 1,
    version: "",
    cajaId: "",
    companyId: "",
    cajas: [],
    cuentas: [],
    cajasLocales: {},
    comprobantes: {},
  };
}

/** Names the record of whoever is signed in now, in the project of this page. */
export function claveFuentePos(): string {
  const clave = scopedStorageKey("pos_fuente_confirmada_v1");
  if (clave === "") throw new Error("No se pudo identificar el almacenamiento del punto de venta.");
  return clave;
}

/**
 * The record as this page has read or written it last. A sale touches it eight times, and copying all of it out of the
 * device takes longer than the sale does on the server.
 */
let conocida: { clave: string; fuente: FuenteConfirmadaPos } | undefined;

/** Beside the record: tells whether another tab has written since. */
const claveVersion = (clave: string) => `${clave}:version`;

export async function leerFuenteConfirmada(clave: string): Promise<Fuente> {
  return (await readInCache((valores) => leerFuente(valores, clave))) ?? null;
}

interface Valores {
  get(clave: string): Promise<unknown>;
}

async function leerFuente(valores: Valores, clave: string): Promise<Fuente> {
  const version = await valores.get(claveVersion(clave));
  if (conocida?.clave === clave && conocida.fuente.version === version) return conocida.fuente;
  const guardado = await valores.get(clave);
  if (!esFuente(guardado)) return null;
  conocida = { clave, fuente: guardado };
  return guardado;
}

/** Only this module writes under the key, so its version tells enough. */
function esFuente(guardado: unknown): guardado is FuenteConfirmadaPos {
  return esRegistro(guardado) && guardado.schemaVersion === 1;
}

export const SIN_ACTUALIZAR =
  "La operación está confirmada en el servidor, pero no se pudo actualizar IndexedDB. Recupera la operación antes de continuar.";

/**
 * Replaces the record by what `cambiar` makes of it, in one transaction with the reading: another tab of the same
 * person writes here too. What `cambiar` throws aborts the write. A device that can't store fails with `siFalla` and
 * never with a code of its own, because a failure without one leaves the outcome of a request open.
 */
export async function escribirFuenteConfirmada(
  clave: string,
  cambiar: (actual: Fuente) => FuenteConfirmadaPos,
  siFalla = SIN_ACTUALIZAR,
): Promise<void> {
  let negativa: { motivo: unknown } | undefined;
  const reemplazar = (actual: Fuente) => {
    try {
      return { ...cambiar(actual), version: newClientRequestId() };
    } catch (motivo) {
      negativa = { motivo };
      throw motivo;
    }
  };
  try {
    const fuente = await writeInCache(async (valores) => {
      const nueva = reemplazar(await leerFuente(valores, clave));
      await valores.put(nueva, clave);
      await valores.put(nueva.version, claveVersion(clave));
      return nueva;
    });
    conocida = { clave, fuente };
  } catch (cause) {
    throw negativa ? negativa.motivo : new Error(siFalla, { cause });
  }
}
