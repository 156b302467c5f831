/*
 * Lists the people and profiles of the counter for an administrator. All roles and users are read
 * at once, the roles are narrowed to those of the point of sale, and users are kept by belonging
 * to one of them. Being switched off doesn't remove a person from the list; it only shows in his
 * row.
 */
import { z } from "zod";
import type { Fields } from "#domain/documents";
import { isPosOnlyRole, permissionsOfRole } from "#domain/permisos/permisos";
import { type CajeroPos, leerAcceso, type PerfilPos } from "#domain/punto-venta/accesos";
import { aTexto } from "#domain/texto";
import { definirAccion } from "./accion";
import { ADMINISTRAR } from "./caja";

/** The people of the counter and what they may do, without anything that is secret. */
export const consultarAccesos = definirAccion("CONSULTAR_ACCESOS", {
  permisos: [ADMINISTRAR],
  solicitud: z.object({}),
  async ejecutar(call) {
    const [roles, usuarios] = await Promise.all([
      call.query({ collection: "roles" }),
      call.query({ collection: "usuarios" }),
    ]);
    const perfiles = roles.filter(({ data }) => isPosOnlyRole(data));
    const ids = new Set(perfiles.map(({ id }) => id));
    return {
      usuarios: usuarios
        .filter(({ data }) => ids.has(aTexto(data.roleId)))
        .map(({ id, data }) => leerCajero(id, data)),
      perfiles: perfiles.map(({ id, data }) => leerPerfil(id, data)),
      updatedAtMs: call.moment,
    };
  },
});

/** A cashier as the counter's lists show him. Field by field: a profile also holds what is nobody's business there. */
export function leerCajero(id: string, data: Fields): CajeroPos {
  // The username stands in for a missing display name. A missing `activo` counts as active, and a
  // missing `altaPosPendiente` as finished.
  const username = aTexto(data.username);
  return {
    id,
    username,
    displayName: aTexto(data.displayName) || username,
    roleId: aTexto(data.roleId),
    activo: data.activo !== false,
    altaPosPendiente: data.altaPosPendiente === true,
    accesoPos: leerAcceso(data.accesoPos),
  };
}

function leerPerfil(id: string, data: Fields): PerfilPos {
  // A role without a numeric discount limit reads as 100, and any version other than 2 reads as 1.
  const { descuentoMaximo, posVersion } = data;
  return {
    id,
    nombre: aTexto(data.nombre),
    descripcion: aTexto(data.descripcion),
    activo: data.activo !== false,
    descuentoMaximo: typeof descuentoMaximo === "number" ? descuentoMaximo : 100,
    permissions: permissionsOfRole(data),
    posVersion: posVersion === 2 ? 2 : 1,
    ...(data.tipo === "POS" && { tipo: "POS" }),
  };
}
