import { z } from "zod";
import { requirePersonGrantable } from "../../access/guards/usuarios";
import { createUser } from "../../identity/accounts";
import { requireOwnName } from "../../identity/signInEntries";
import { Refusal } from "../../refusal";
import { defineFunction } from "../function";
import { cifrarClave, claveCifradaSchema } from "./clave";

const PERMISOS = ["usuarios:crear"];
const USUARIO = "El usuario de ingreso debe tener entre 1 y 80 caracteres.";
const NOMBRE = "El nombre debe tener entre 1 y 120 caracteres.";

/** Somebody begins to work here: his profile, and the account with which he signs in. */
export const crearUsuario = defineFunction({
  name: "crearUsuario",
  permission: PERMISOS,
  prepare: cifrarClave(PERMISOS),
  payload: z.object({
    username: z.string(USUARIO).trim().min(1, USUARIO).max(80, USUARIO),
    displayName: z.string(NOMBRE).trim().min(1, NOMBRE).max(120, NOMBRE),
    roleId: z.string("Elige el rol."),
    password: claveCifradaSchema,
  }),
  async run(call, { username, displayName, roleId, password }) {
    const { loginDomain } = call.settings.page;
    if (!roleId || !(await call.get("roles", roleId))) {
      throw new Refusal("failed-precondition", "Elige un rol que exista.");
    }
    await requirePersonGrantable(call.actor, { roleId }, call);
    await requireOwnName(call, "", username, loginDomain);
    const persona = { username, passwordHash: password, roleId, profile: { displayName } };
    const { userId } = await createUser(call, loginDomain, persona);
    return { usuarioId: userId };
  },
});
