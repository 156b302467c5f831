import { randomUUID } from "node:crypto";
import { alcanzaCaja } from "#domain/punto-venta/accesos";
import type { Caja, CajaGuardada } from "#domain/punto-venta/caja";
import type { ResultadoPuntoVenta } from "#domain/punto-venta/funciones";
import type { MovimientoCaja, SesionCaja } from "#domain/punto-venta/turno";
import { SIN_MOVIMIENTOS, type Turno } from "#domain/punto-venta/turnoAbierto";
import { cajaPara, movimientoPara, sesionPara } from "#domain/punto-venta/vista";
import { comoRegistro } from "#domain/registro";
import { compararTextos } from "#domain/texto";
import { instanteEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { avisarEnCajas } from "../../steps/ventasDeCaja";
import type { Call } from "../function";

export type { CajaGuardada };

export const ADMINISTRAR = "pos:administrar";

/** A stored record without the times of its document, which no till needs. */
export function leerRegistro<Registro extends object>(id: string, data: Registro): Registro & { id: string } {
  const registro: Registro & { id: string; createdAt?: unknown; updatedAt?: unknown } = comoRegistro(
    id,
    data,
  );
  delete registro.createdAt;
  delete registro.updatedAt;
  return registro;
}

export async function leerCaja(call: Call, cajaId: string): Promise<CajaGuardada> {
  const guardada = cajaId ? await call.get("pos_cajas", cajaId) : null;
  if (!guardada) throw new Refusal("not-found", "La caja no existe.");
  return leerRegistro<CajaGuardada>(cajaId, guardada);
}

/** All registers by their names. */
export async function leerCajas(call: Call): Promise<CajaGuardada[]> {
  const guardadas = await call.query({ collection: "pos_cajas" });
  return guardadas
    .map(({ id, data }) => leerRegistro<CajaGuardada>(id, data))
    .sort((a, b) => compararTextos(a.nombre, b.nombre));
}

/** A register that the caller may work at. */
export async function leerCajaPropia(call: Call, cajaId: string): Promise<CajaGuardada> {
  const caja = await leerCaja(call, cajaId);
  if (!trabajaEn(call, cajaId)) throw sinAcceso();
  return caja;
}

/** A register that the caller works at or supervises. Whoever may do neither any more can still count and close his shift. */
export async function leerCajaVisible(call: Call, cajaId: string): Promise<CajaGuardada> {
  const caja = await leerCaja(call, cajaId);
  if (!puedeVer(call, cajaId)) throw sinAcceso();
  return caja;
}

function sinAcceso(): Refusal {
  return new Refusal("permission-denied", "No tienes acceso a esta caja.");
}

export function trabajaEn({ actor }: Call, cajaId: string): boolean {
  return alcanzaCaja(actor.usuario.accesoPos, cajaId);
}

/** Whoever configures registers sees all of them. */
export function puedeVer(call: Call, cajaId: string): boolean {
  return call.actor.holds(ADMINISTRAR) || trabajaEn(call, cajaId);
}

/** The shift of a register that is open or waits for review. */
export async function leerTurno(call: Call, { sesionActual }: Caja): Promise<Turno | null> {
  const guardada = sesionActual ? await call.get("pos_sesiones", sesionActual) : null;
  return guardada && leerRegistro<Turno>(sesionActual ?? "", { ...SIN_MOVIMIENTOS, ...guardada });
}

interface Condiciones {
  sinTurno: string;
  enRevision?: string;
  /** A supervisor may do it in a cashier's place. */
  tambienSupervisor?: boolean;
}

/** The open shift, for those who may work in it. */
export async function exigirTurno(
  call: Call,
  caja: Caja,
  {
    sinTurno,
    enRevision = "El turno está bloqueado hasta que otro supervisor revise el cierre.",
    tambienSupervisor = true,
  }: Condiciones,
): Promise<Turno> {
  const turno = await leerTurno(call, caja);
  if (!turno) throw new Refusal("failed-precondition", sinTurno);
  const propio = turno.usuarioId === call.actor.userId;
  if (!propio && !(tambienSupervisor && call.actor.holds(ADMINISTRAR))) {
    throw new Refusal("failed-precondition", "Caja ocupada por otro cajero.");
  }
  if (turno.estado === "CIERRE_PENDIENTE") throw new Refusal("failed-precondition", enRevision);
  return turno;
}

/** Stores a register as it is now; answers it with its new revision, without which tills would not take it over. */
export async function guardarCaja(call: Call, caja: CajaGuardada): Promise<CajaGuardada> {
  const guardada = { ...caja, revision: caja.revision + 1 };
  const { id, ...campos } = guardada;
  call.set("pos_cajas", id, campos);
  await avisarEnCajas(call, guardada);
  return guardada;
}

/** Stores a shift whose revision has been raised. */
export function guardarTurno(call: Call, { id, ...campos }: SesionCaja): void {
  call.set("pos_sesiones", id, campos);
}

type DatosMovimiento = Omit<
  MovimientoCaja,
  "id" | "cajaId" | "cajaNombre" | "fecha" | "usuarioId" | "usuarioNombre"
> &
  Partial<Pick<MovimientoCaja, "usuarioId" | "usuarioNombre" | "fecha">>;

/** Enters something in a register's history, under the name of whoever does it where `datos` name nobody else. */
export function anotarEnCaja(
  call: Call,
  { id: cajaId, nombre: cajaNombre }: Caja,
  datos: DatosMovimiento,
): MovimientoCaja {
  const { userId: usuarioId, nombre: usuarioNombre } = call.actor;
  const fecha = instanteEnBogota(call.now);
  const movimiento = { fecha, usuarioId, usuarioNombre, ...datos, cajaId, cajaNombre };
  const id = randomUUID();
  call.create("pos_movimientos", id, movimiento);
  return { ...movimiento, id };
}

interface Cambios {
  caja: CajaGuardada;
  sesion?: SesionCaja;
  movimiento?: MovimientoCaja;
}

/** Answers what an operation has changed, as far as whoever did it may see it. */
export function confirmar(call: Call, { caja, sesion, movimiento }: Cambios): ResultadoPuntoVenta {
  const veTodo = call.actor.holds(ADMINISTRAR);
  return {
    updatedAtMs: call.moment,
    repetido: false,
    cajaId: caja.id,
    cambios: {
      caja: cajaVisible(call, caja),
      ...(sesion && { sesion: sesionPara(veTodo, sesion) }),
      ...(movimiento && { movimiento: movimientoPara(veTodo, movimiento) }),
    },
  };
}

/**
 * Tills lay a register over the one that they have, field by field: what has gone is null, or it would stay there.
 */
export function cajaVisible(call: Call, { versionesMetas: _versiones, ...caja }: CajaGuardada): Caja {
  const { sesionActual = null, cierrePendiente = null, relevoPendiente = null, basePendiente = null } = caja;
  return cajaPara(call.actor.holds(ADMINISTRAR), {
    ...caja,
    sesionActual,
    cierrePendiente,
    relevoPendiente,
    basePendiente,
  });
}
