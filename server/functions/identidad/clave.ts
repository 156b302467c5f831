import { z } from "zod";
import type { Json } from "#domain/documents";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import type { Reader } from "../../documents/transaction";
import type { Actor } from "../../identity/actor";
import { hashPassword } from "../../identity/passwords";

/**
 * The password as what is kept of it, for `prepare`: it takes a while to work out, and what is remembered of the request
 * must not hold the password. Nobody without the right makes the server work it out.
 */
export const cifrarClave =
  (permisos: readonly string[]) => async (recibida: Json, actor: Actor, store: Pick<Reader, "get">) => {
    if (!esRegistro(recibida) || typeof recibida.password !== "string") return recibida;
    if (!actor.holdsAny(permisos)) return { ...recibida, password: "" };
    // Somebody new comes with his name; whoever is known is named by his id.
    const { username, usuarioId } = recibida;
    const conocido = usuarioId ? await store.get("usuarios", aTexto(usuarioId)) : null;
    const password = await hashPassword(recibida.password, aTexto(conocido?.username ?? username));
    return { ...recibida, password };
  };

const SIN_CLAVE = "Escribe la contraseña.";

export const claveCifradaSchema = z.string(SIN_CLAVE).min(1, SIN_CLAVE);
