import { mayHoldOrderCopy } from "#domain/permisos/copiaPedidos";
import { OFFERS_PERMISSIONS } from "#domain/permisos/grupos";
import { algunoQueEmpiece, leeCompras, leeGastos, leePersonal } from "#domain/permisos/lectura";
import type { Actor } from "../identity/actor";

/** Groups of people that several collections are open to. */
export type Audience = (actor: Actor) => boolean;

export const all: Audience = () => true;

/** Everybody but those who only work at a counter. */
export const staff: Audience = (actor) => leePersonal(actor.rol);

export const orderCopy: Audience = (actor) => mayHoldOrderCopy(actor.usuario, actor.roleId, actor.rol);

export const holding =
  (...permissions: string[]): Audience =>
  (actor) =>
    actor.holdsAny(permissions);

/** Any permission of a module: `fidelizacion:ver`, `fidelizacion:canjear` … */
export const holdingAnyOf =
  (...prefixes: string[]): Audience =>
  (actor) =>
    algunoQueEmpiece(actor.rol, ...prefixes);

export const purchases: Audience = (actor) => leeCompras(actor.rol);
export const expenses: Audience = (actor) => leeGastos(actor.rol);

export const audits = holding(
  "supervision:ver",
  "supervision:gestionar",
  "supervision:ver_equipo",
  "reportes:ver",
  "auditoria:ver",
  "kpi:ver_global",
);

export const loyalty = holdingAnyOf("fidelizacion:");
export const offers = holding(...OFFERS_PERMISSIONS);
