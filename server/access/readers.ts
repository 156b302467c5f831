import { mayHoldOrderCopy } from "#domain/permisos/copiaPedidos";
import { isPosOnlyRole, permissionsOfRole } from "#domain/permisos/permisos";
import type { Actor } from "../identity/actor";

/** Groups of people that several collections are open to. */
export type Audience = (actor: Actor) => boolean;

export const all: Audience = () => true;

/** Everybody but those who only work at a counter. */
export const staff: Audience = (actor) => !isPosOnlyRole(actor.rol);

export const orderCopy: Audience = (actor) => mayHoldOrderCopy(actor.usuario, actor.roleId, actor.rol);

export const holding =
  (...permissions: string[]): Audience =>
  (actor) =>
    actor.holdsAny(permissions);

/** Any permission of a module: `fidelizacion:ver`, `fidelizacion:canjear` … */
export const holdingAnyOf =
  (...prefixes: string[]): Audience =>
  (actor) =>
    actor.holds("admin:full_access") ||
    permissionsOfRole(actor.rol).some((id) => prefixes.some((prefix) => id.startsWith(prefix)));

export const either =
  (...audiences: Audience[]): Audience =>
  (actor) =>
    audiences.some((audience) => audience(actor));

export const purchases = either(
  holding(
    "compras:ver",
    "compras:crear",
    "compras:editar",
    "compras:recibir_mercancia",
    "compras:pagar",
    "reportes:compras",
    "reportes:ver",
    "costos:ver",
    "productos:ver_costos",
    "inventario:ver",
    "gastos:ver",
  ),
  holdingAnyOf("contabilidad:ver"),
);

export const audits = holding(
  "supervision:ver",
  "supervision:gestionar",
  "supervision:ver_equipo",
  "reportes:ver",
  "auditoria:ver",
  "kpi:ver_global",
);

export const loyalty = holdingAnyOf("fidelizacion:");
export const offers = either(holdingAnyOf("ofertas:"), holding("incentivos:ver"));
