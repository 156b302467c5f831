import { z } from "zod";
import type { Json } from "#domain/documents";
import { esRegistro } from "#domain/registro";
import type { Actor } from "../../identity/actor";
import { hashPassword } from "../../identity/passwords";

/**
 * The password as what is kept of it, for `prepare`: it takes a while to work out, and what is remembered of the request
 * must not hold the password. Nobody without the right makes the server work it out.
 */
export const cifrarClave = (permisos: readonly string[]) => async (recibida: Json, actor: Actor) => {
  if (!esRegistro(recibida) || typeof recibida.password !== "string") return recibida;
  const password = actor.holdsAny(permisos) ? await hashPassword(recibida.password) : "";
  return { ...recibida, password };
};

const SIN_CLAVE = "Escribe la contraseña.";

export const claveCifradaSchema = z.string(SIN_CLAVE).min(1, SIN_CLAVE);
