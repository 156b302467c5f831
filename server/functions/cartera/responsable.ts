import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import type { Call } from "../function";

/** The name of whoever is to follow up. Somebody who doesn't work here any more would never see it. */
export async function exigirResponsable(call: Call, userId: string): Promise<string> {
  const guardado = userId ? await call.get("usuarios", userId) : null;
  const usuario = guardado && comoRegistro<Usuario>(userId, guardado);
  if (!usuario || usuario.activo === false) {
    throw new RuleFailure("Selecciona un responsable activo.", "invalid-argument");
  }
  return resolveUserDisplayName(usuario);
}
