/*
 * Gives an existing profile a new sign-in password. `cifrarClave` replaces the plain password with
 * its hash, so `run` handles only the hash and passes it on as `passwordHash`. Before that,
 * `requireNotAbove` compares the caller with the stored profile.
 */
import { z } from "zod";
import { aTexto } from "#domain/texto";
import { requireNotAbove } from "../../access/guards/usuarios";
import { givePassword } from "../../identity/accounts";
import { Refusal } from "../../refusal";
import { defineFunction } from "../function";
import { cifrarClave, claveCifradaSchema } from "./clave";

/**
 * One list for `permission` and `prepare`: a caller missing from the second would have his
 * password blanked, and the schema wants at least one character.
 */
const PERMISOS = ["usuarios:resetear_password"];

/** A new password for somebody who has lost his. Whoever sets it could sign in with it, so he needs the same rights. */
export const cambiarClaveUsuario = defineFunction({
  name: "cambiarClaveUsuario",
  permission: PERMISOS,
  prepare: cifrarClave(PERMISOS),
  payload: z.object({ usuarioId: z.string().min(1), password: claveCifradaSchema }),
  async run(call, { usuarioId, password }) {
    const perfil = await call.get("usuarios", usuarioId);
    if (!perfil) throw new Refusal("not-found", "El usuario ya no existe.");
    await requireNotAbove(call.actor, perfil, call);
    const username = aTexto(perfil.username).trim();
    if (username === "") throw new Refusal("failed-precondition", "Dale antes un usuario de ingreso.");
    const persona = { userId: usuarioId, username, passwordHash: password };
    await givePassword(call, call.settings.page.loginDomain, persona);
    return { usuarioId };
  },
});
