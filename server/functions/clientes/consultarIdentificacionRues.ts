/*
 * Answers who stands behind an identification number. The typed text is first reduced to bare
 * digits, which are then looked up among the samples of the demo project or asked of the registry
 * over HTTP. Both ways end in the same shape, or in null when nobody is found. A registry that
 * can't answer is a refusal, so that it is not mistaken for an unknown number.
 */
import { z } from "zod";
import { aTexto } from "#domain/texto";
import { Refusal } from "../../refusal";
import type { RegistryConnection } from "../../settings";
import { ANOTAN_A_QUIEN_PAGAN } from "../../steps/clientes";
import { type Call, defineFunction } from "../function";

const INVALIDA = "Escribe un NIT o una cédula válida.";

/** The page gives up after 15 seconds. */
const LONGEST_ANSWER_MS = 12_000;

/**
 * Takes a value of whatever type, or none, so a missing field doesn't make the whole answer fail.
 */
const texto = z
  .unknown()
  .optional()
  .transform((valor) => aTexto(valor).trim());
const resultadoSchema = z.object({
  tipoDocumento: texto,
  identificacion: texto,
  razonSocial: texto,
  nombre: texto,
  estadoMatricula: texto,
});

type Resultado = z.infer<typeof resultadoSchema>;

/** Looks a company or a person up in the public business registry. */
export const consultarIdentificacionRues = defineFunction({
  name: "consultarIdentificacionRues",
  readOnly: true,
  permission: ["clientes:crear", "clientes:editar", ...ANOTAN_A_QUIEN_PAGAN],
  payload: z.object({ identificacion: z.string(INVALIDA) }, INVALIDA),
  async run(call, payload) {
    const identificacion = soloNumero(payload.identificacion);
    const resultado =
      call.project === "demo"
        ? await findSample(call, identificacion)
        : await askRegistry(call.settings.registry, identificacion);
    return { encontrado: resultado !== null, resultado };
  },
});

/** The digits without the check digit, which people write after a hyphen. */
function soloNumero(escrito: string): string {
  // The order matters: the hyphen marks the check digit, so it must be cut before the other signs
  // go. " 900.123.456-7 " becomes "900.123.456" and then "900123456"; the other way round the 7
  // would stay.
  const digitos = escrito
    .trim()
    .replace(/-\s*\d$/, "")
    .replace(/\D/g, "");
  if (digitos.length < 5 || digitos.length > 12) throw new Refusal("invalid-argument", INVALIDA);
  return digitos;
}

/** The demo company has answers of its own: trying the form out must not ask the real registry. */
async function findSample(call: Call, identificacion: string): Promise<Resultado | null> {
  const samples = (await call.get("configuracion", "registroMuestras"))?.items;
  if (!Array.isArray(samples)) return null;
  // A sample that doesn't fit the schema becomes undefined here and is passed over by the search.
  const read = samples.map((sample) => resultadoSchema.safeParse(sample).data);
  return read.find((sample) => sample?.identificacion === identificacion) ?? null;
}

async function askRegistry(
  registry: RegistryConnection | null,
  identificacion: string,
): Promise<Resultado | null> {
  const unavailable = new Refusal("unavailable", "El registro mercantil no está disponible.");
  if (!registry) throw unavailable;
  try {
    const answer = await fetch(`${registry.url.replace(/\/$/, "")}/${identificacion}`, {
      headers: {
        Accept: "application/json",
        ...(registry.token && { Authorization: `Bearer ${registry.token}` }),
      },
      signal: AbortSignal.timeout(LONGEST_ANSWER_MS),
    });
    if (answer.status === 404) return null;
    if (!answer.ok) throw new Error(`The registry answered ${answer.status}.`);
    // A body of null counts as not found, like a 404.
    return resultadoSchema.nullable().parse(await answer.json());
  } catch (error) {
    // Timeouts, network errors, bad statuses and unreadable bodies all end here; the caller gets
    // one refusal, with the real reason as its cause.
    unavailable.cause = error;
    throw unavailable;
  }
}
