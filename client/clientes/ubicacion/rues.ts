/*
 * Asks the server about an identification and turns the answer into what a form needs: a question
 * to confirm, the names to fill in, or a sentence about the failure. Only the lookup reaches the
 * server; the other functions work on what it returned or threw.
 */
import type { Cliente } from "#domain/clientes/cliente";
import type { ServerFunctions } from "#domain/funciones";
import { aTexto } from "#domain/texto";
import { callServer, failureCode } from "../../services";

/** What the public registry knows of an identification. */
export type RegistroRues = NonNullable<ServerFunctions["consultarIdentificacionRues"]["answer"]["resultado"]>;

/**
 * Null means that nothing was found; a failed call rejects instead.
 */
export async function consultarRues(identificacion: string): Promise<RegistroRues | null> {
  const { encontrado, resultado } = await callServer("consultarIdentificacionRues", { identificacion });
  return encontrado ? resultado : null;
}

export function preguntaRues({ razonSocial, nombre, tipoDocumento, estadoMatricula }: RegistroRues): string {
  const documento = tipoDocumento === "CEDULA" ? "cédula" : tipoDocumento;
  return (
    `Encontramos ${razonSocial || nombre} para esta ${documento}. ` +
    `Matrícula: ${estadoMatricula || "sin estado informado"}. ¿Deseas aplicar estos datos al formulario?`
  );
}

/** The names that the registry gives to a form. What it doesn't know stays as typed. */
export function nombresRues({
  razonSocial,
  nombre,
}: RegistroRues): Pick<Cliente, "nombre" | "nombre_negocio"> {
  const conocido = razonSocial || nombre;
  // With "Sol S.A.S." and "Ana", the person becomes nombre and the company nombre_negocio; with
  // just one of them, both fields get it.
  return conocido === "" ? {} : { nombre: nombre || conocido, nombre_negocio: conocido };
}

/** Why a lookup failed, for the user. */
export function motivoRues(fallo: unknown): string {
  const mensaje = fallo instanceof Error ? aTexto(fallo.message) : "";
  // Some failures tell their kind only in the message, so both places are searched.
  if (/internal|unavailable/i.test(failureCode(fallo)) || /internal\s*\[0\]/i.test(mensaje)) {
    return "La consulta de RUES no está disponible en este momento. Puedes continuar manualmente.";
  }
  return mensaje.replace(/^Backend:\s*/, "") || "No fue posible consultar la fuente pública.";
}
