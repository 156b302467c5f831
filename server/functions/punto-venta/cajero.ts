import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { Fields, Json } from "#domain/documents";
import { buildLoginEmail } from "#domain/permisos/correoIngreso";
import { isPosOnlyRole } from "#domain/permisos/permisos";
import { normalizeRole } from "#domain/permisos/roles";
import { leerAcceso } from "#domain/punto-venta/accesos";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { requireGrantable } from "../../access/guards/roles";
import { requireNotAbove } from "../../access/guards/usuarios";
import { givePassword } from "../../identity/accounts";
import type { Actor } from "../../identity/actor";
import { hashPassword } from "../../identity/passwords";
import { requireOwnName, usernameSchema } from "../../identity/signInEntries";
import { Refusal } from "../../refusal";
import type { Call } from "../function";
import { idSchema } from "../payload";
import { leerCajero } from "./accesos";
import { definirAccion } from "./accion";
import { ADMINISTRAR } from "./caja";
import { exigirDescuentoConcedible } from "./perfil";

const NOMBRE = "El nombre del cajero debe tener entre 1 y 120 caracteres.";

/**
 * The password of a new cashier as what is kept of it: it takes a while to work out, and what is remembered of the
 * request must not hold the password.
 */
export async function cifrarClave(recibida: Json, actor: Actor): Promise<Json> {
  if (!esRegistro(recibida) || recibida.accion !== "GUARDAR_CAJERO") return recibida;
  const { password, passwordHash: _ajeno, ...resto } = recibida;
  const clave = actor.holds(ADMINISTRAR) && typeof password === "string" ? password : null;
  return {
    ...resto,
    ...(clave !== null && { passwordHash: await hashPassword(clave, aTexto(resto.username)) }),
  };
}

/** Lets somebody work at the counter, or changes what he may do there. */
export const guardarCajero = definirAccion("GUARDAR_CAJERO", {
  permisos: [ADMINISTRAR],
  solicitud: z.object({
    usuarioId: idSchema.optional(),
    username: usernameSchema,
    displayName: z.string(NOMBRE).trim().min(1, NOMBRE).max(120, NOMBRE),
    passwordHash: z.string().optional(),
    roleId: idSchema,
    accesoPos: z.object({ activo: z.boolean(), todasCajas: z.boolean(), cajas: z.array(idSchema) }),
  }),
  async ejecutar(call, { usuarioId, username, passwordHash, ...datos }) {
    const antes = usuarioId ? await leerConocido(call, usuarioId) : await altaPendiente(call, username);
    await exigirPerfil(call, datos.roleId, antes?.data ?? null);
    const conocidas = await call.getMany("pos_cajas", datos.accesoPos.cajas);
    if (!datos.accesoPos.cajas.every((id) => conocidas.has(id))) {
      throw new Refusal("failed-precondition", "Selecciona cajas que existan.");
    }
    const id = antes?.id ?? randomUUID();
    if (usuarioId) {
      // Whom the office has switched off comes back only when he is let in here. Until then this switch stays as it was:
      // the office may let him in again, too.
      const activo = antes?.data.activo !== false || datos.accesoPos.activo;
      const accesoPos = activo
        ? datos.accesoPos
        : { ...datos.accesoPos, activo: leerAcceso(antes?.data.accesoPos).activo };
      call.merge("usuarios", id, { ...datos, accesoPos, activo });
    } else {
      if (!passwordHash) throw new Refusal("invalid-argument", "Escribe la contraseña del cajero.");
      await requireOwnName(call, id, username, call.settings.page.loginDomain);
      call.merge("usuarios", id, { ...datos, username, activo: true, altaPosPendiente: false });
      await givePassword(call, call.settings.page.loginDomain, { userId: id, username, passwordHash });
    }
    const guardado = await call.get("usuarios", id);
    return {
      updatedAtMs: call.moment,
      repetido: false,
      cambios: { usuario: leerCajero(id, guardado ?? {}) },
    };
  },
});

interface Conocido {
  id: string;
  data: Fields;
}

async function leerConocido(call: Call, id: string): Promise<Conocido> {
  const data = await call.get("usuarios", id);
  if (!data) throw new Refusal("not-found", "El cajero ya no existe.");
  if (id === call.actor.userId) {
    throw new Refusal("permission-denied", "No puedes cambiar tu propio acceso.");
  }
  await exigirCajero(call, data);
  await requireNotAbove(call.actor, data, call);
  return { id, data };
}

/** Who works at more than the counter is the business of those who manage people. */
async function exigirCajero(call: Call, { roleId }: Fields): Promise<void> {
  const rol = roleId ? await call.get("roles", aTexto(roleId)) : null;
  if (rol && isPosOnlyRole(rol)) return;
  throw new Refusal("permission-denied", "Este usuario no tiene un perfil del punto de venta.");
}

/** Somebody who was entered once and has never got a way to sign in. */
async function altaPendiente(call: Call, username: string): Promise<Conocido | null> {
  const { loginDomain } = call.settings.page;
  const correo = buildLoginEmail(username, loginDomain);
  const usuarios = await call.query({ collection: "usuarios" });
  const pendiente = usuarios.find(
    ({ data }) =>
      data.altaPosPendiente === true && buildLoginEmail(aTexto(data.username), loginDomain) === correo,
  );
  if (!pendiente) return null;
  await exigirCajero(call, pendiente.data);
  return pendiente;
}

/** The profile is one of the counter, and whoever gives it away has all that it grants. */
async function exigirPerfil(call: Call, roleId: string, antes: Fields | null): Promise<void> {
  const rol = await call.get("roles", roleId);
  const elegible = rol !== null && isPosOnlyRole(rol) && (rol.activo !== false || antes?.roleId === roleId);
  if (!elegible) throw new Refusal("failed-precondition", "Selecciona un perfil activo del punto de venta.");
  requireGrantable(call.actor, null, rol);
  if (antes?.roleId !== roleId) exigirDescuentoConcedible(call, normalizeRole(rol));
}
