import { z } from "zod";
import { isFields, versionOf } from "#domain/documents";
import { aTexto } from "#domain/texto";
import { requirePersonGrantable } from "../../access/guards/usuarios";
import { findOwnRequests } from "../../documents/rememberedRequests";
import { createUser, givePassword } from "../../identity/accounts";
import { requireOwnName, usernameSchema } from "../../identity/signInEntries";
import { Refusal } from "../../refusal";
import { type Call, defineFunction } from "../function";
import { cifrarClave, claveCifradaSchema } from "./clave";

const PERMISOS = ["usuarios:crear"];
const NOMBRE = "El nombre debe tener entre 1 y 120 caracteres.";

/** Somebody begins to work here: his profile, and the account with which he signs in. */
export const crearUsuario = defineFunction({
  name: "crearUsuario",
  permission: PERMISOS,
  prepare: cifrarClave(PERMISOS),
  payload: z.object({
    username: usernameSchema,
    displayName: z.string(NOMBRE).trim().min(1, NOMBRE).max(120, NOMBRE),
    roleId: z.string("Elige el rol."),
    puede_ver_todos_pedidos: z.boolean().default(false),
    password: claveCifradaSchema,
    anteriores: z.array(z.string()).default([]),
  }),
  async run(call, { username, password, anteriores, ...perfil }) {
    const { roleId } = perfil;
    const { loginDomain } = call.settings.page;
    if (!roleId || !(await call.get("roles", roleId))) {
      throw new Refusal("failed-precondition", "Elige un rol que exista.");
    }
    await requirePersonGrantable(call.actor, perfil, call);
    const hecha = await hechaConElMismoFormulario(call, anteriores);
    await requireOwnName(call, hecha ?? "", username, loginDomain);
    if (hecha) {
      call.merge("usuarios", hecha, { username, ...perfil });
      await givePassword(call, loginDomain, { userId: hecha, username, passwordHash: password });
      return { usuarioId: hecha };
    }
    const persona = { username, passwordHash: password, roleId, profile: perfil };
    const { userId } = await createUser(call, loginDomain, persona);
    return { usuarioId: userId };
  },
});

/**
 * Whom an earlier sending of the same form has made, while he still is as it left him. Whoever hears no answer goes on
 * with his form, and must not find the name taken by his own work.
 */
async function hechaConElMismoFormulario(call: Call, anteriores: readonly string[]): Promise<string | null> {
  const suyas = { funcion: "crearUsuario", actorId: call.actor.userId };
  for (const solicitud of await findOwnRequests(call, suyas, anteriores)) {
    const usuarioId = isFields(solicitud.respuesta) ? aTexto(solicitud.respuesta.usuarioId) : "";
    const perfil = usuarioId && (await call.get("usuarios", usuarioId));
    if (perfil && versionOf(perfil) === versionOf(solicitud)) return usuarioId;
  }
  return null;
}
