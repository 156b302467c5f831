import { z } from "zod";
import {
  CAMPOS_ACTIVIDAD_CLIENTE,
  CAMPOS_PROTEGIDOS_CLIENTE,
  type Cliente,
  claveDeCodigo,
  esSoloContacto,
} from "#domain/clientes/cliente";
import type { FieldIn } from "#domain/colecciones";
import { decodeFields, type Fields, isFields, type Json, versionOf } from "#domain/documents";
import { aTexto } from "#domain/texto";
import { type Dia, diaEnBogota, esDia } from "#domain/tiempo";
import { withTexts } from "../../access/texts";
import { findOwnRequests } from "../../documents/rememberedRequests";
import { Refusal } from "../../refusal";
import {
  ANOTAN_A_QUIEN_PAGAN,
  cajasPorCliente,
  corregirPrecios,
  exigirMostrador,
  exigirNombre,
  registrarClientes,
} from "../../steps/clientes";
import { leerListasDePrecios } from "../../steps/listas";
import { type Call, defineFunction, INVALID_REQUEST } from "../function";

const SIN_ID = "El cliente no tiene un identificador válido.";
const YA_HABIA_LLEGADO =
  "Este cliente ya había llegado, y desde entonces cambió. Búscalo en la lista y corrígelo allí.";

/** What sales and the server itself write on a client. */
const DEL_SERVIDOR: ReadonlySet<string> = new Set([
  ...CAMPOS_PROTEGIDOS_CLIENTE,
  ...CAMPOS_ACTIVIDAD_CLIENTE,
  // A client stands under his code.
  "codigo",
]);

/** Creates or changes a client, or a contact of a provider. The save leaves its stamp, so that a lost answer can be proven. */
export const guardarClienteSeguro = defineFunction({
  name: "guardarClienteSeguro",
  payload: z.object({
    clienteId: z.string(SIN_ID).trim().min(1, SIN_ID),
    cliente: z.record(z.string(), z.json()),
    opciones: z.object({
      requestId: z.string(INVALID_REQUEST),
      createOnly: z.boolean().nullish(),
      expectedUpdatedAtMs: z.number().nullish(),
      anteriores: z.array(z.string()).nullish(),
    }),
  }),
  async run(call, { clienteId, cliente: enviado, opciones }) {
    const guardado = await call.get("clientes", clienteId);
    const propio =
      guardado && (await guardadoPorElMismo(call, clienteId, guardado, opciones.anteriores ?? []));
    const ocupado = guardado ? opciones.createOnly && !propio : await existeConOtraEscritura(call, clienteId);
    if (ocupado) {
      // His own form, under another id: as a second client he would have two debts and two places on the route.
      if (await creadoPorElMismo(call, clienteId, opciones.anteriores ?? [])) {
        throw new Refusal("failed-precondition", YA_HABIA_LLEGADO);
      }
      throw new Refusal("already-exists", `Ya existe un cliente con el código ${clienteId}.`);
    }
    const cambios = cambiosDeCliente(enviado, guardado, diaEnBogota(call.now));
    const escrito = { antes: guardado, despues: { ...guardado, ...cambios } };
    Object.assign(cambios, corregirPrecios(call.actor, await leerListasDePrecios(call), escrito));
    // Whoever had a client open edits him, also one who was deleted meanwhile: that doesn't bring him back.
    const { expectedUpdatedAtMs } = opciones;
    const creado = guardado ? propio?.creado === true : !expectedUpdatedAtMs;
    exigirPermiso(call, creado, cambios);
    const esOtro =
      typeof expectedUpdatedAtMs === "number" && expectedUpdatedAtMs !== versionOf(guardado ?? {});
    if (!propio && esOtro) {
      throw new Refusal(
        "failed-precondition",
        "Otro usuario modificó este cliente. Actualiza la lista y vuelve a intentarlo.",
      );
    }
    exigirNombre(guardado, { ...guardado, ...cambios });

    if (!guardado) await retirarOtrosCodigos(call, opciones.anteriores ?? []);
    const despues = { ...guardado, ...cambios };
    exigirMostrador(await cajasPorCliente(call), clienteId, { antes: guardado, despues });
    await registrarClientes(call, [{ clienteId, guardado, cambios, creado, requestId: opciones.requestId }]);
    return { clienteId, creado, repetido: false, updatedAtMs: call.moment };
  },
});

async function creadoPorElMismo(call: Call, codigo: string, anteriores: readonly string[]): Promise<boolean> {
  const respuestas = await respuestasDe(call, anteriores);
  return respuestas.some(({ clienteId, creado }) => creado === true && clienteId === codigo);
}

/** Codes are typed in either case, and two that differ in nothing else are one client. */
async function existeConOtraEscritura(call: Call, clienteId: string): Promise<boolean> {
  const filters = [{ field: "codigoClave", operator: "==", value: claveDeCodigo(clienteId) } as const];
  if ((await call.query({ collection: "clientes", filters, limit: 1 })).length > 0) return true;
  // Clients who were last saved before the key was stored.
  const escrituras = [clienteId.toUpperCase(), clienteId.toLowerCase()];
  return (await call.getMany("clientes", escrituras)).size > 0;
}

/**
 * What an earlier sending of the same form has answered, when the client still stands as it left him. Whoever hears no
 * answer goes on with his form, and his own work is no conflict.
 */
async function guardadoPorElMismo(
  call: Call,
  clienteId: string,
  guardado: Fields,
  anteriores: readonly string[],
): Promise<{ creado: boolean } | null> {
  const requestId = aTexto(guardado.clientSaveRequestId);
  if (!anteriores.includes(requestId)) return null;
  const [respuesta] = await respuestasDe(call, [requestId]);
  if (respuesta?.clienteId !== clienteId) return null;
  return respuesta.updatedAtMs === versionOf(guardado) ? { creado: respuesta.creado === true } : null;
}

async function respuestasDe(call: Call, requestIds: readonly string[]): Promise<Fields[]> {
  const suyas = { funcion: "guardarClienteSeguro", actorId: call.actor.userId };
  const solicitudes = await findOwnRequests(call, suyas, requestIds);
  return solicitudes.map(({ respuesta }) => respuesta).filter((una) => isFields(una));
}

/** The form had been stored under a code that was corrected since: nobody has touched that client, and he is this one. */
async function retirarOtrosCodigos(call: Call, anteriores: readonly string[]): Promise<void> {
  for (const { creado, clienteId, updatedAtMs } of await respuestasDe(call, anteriores)) {
    const codigo = creado === true ? aTexto(clienteId) : "";
    const guardado = codigo === "" ? null : await call.get("clientes", codigo);
    if (!guardado || updatedAtMs !== versionOf(guardado)) continue;
    if (!(await siguieronConEl(call, codigo))) call.delete("clientes", codigo);
  }
}

const DONDE_SE_NOMBRA: readonly FieldIn[] = [
  ["pedidos", "clienteId"],
  ["clientes_visitas", "clienteCodigo"],
  ["clientes_comentarios", "clienteCodigo"],
  ["facturas_compra", "proveedorContactoId"],
  ["gastos_generales", "beneficiarioContactoId"],
];

async function siguieronConEl(call: Call, codigo: string): Promise<boolean> {
  for (const [collection, field] of DONDE_SE_NOMBRA) {
    const filters = [{ field, operator: "==", value: codigo } as const];
    if ((await call.query({ collection, filters, limit: 1 })).length > 0) return true;
  }
  return (await cajasPorCliente(call)).has(codigo);
}

function cambiosDeCliente(enviado: { [campo: string]: Json }, guardado: Fields | null, hoy: Dia): Fields {
  const cambios = withTexts("clientes", guardado, decodeFields(enviado));
  for (const campo of DEL_SERVIDOR) delete cambios[campo];
  const { ultimo_visita: visita } = cambios;
  const anterior = guardado?.ultimo_visita;
  // The form fills in a day of its own; a visit that took place later stands, and none has taken place tomorrow.
  if (!esDia(visita) || visita > hoy || (esDia(anterior) && anterior > visita)) delete cambios.ultimo_visita;
  return cambios;
}

function exigirPermiso({ actor }: Call, crea: boolean, cambios: Cliente): void {
  const alguno = crea ? ["clientes:crear"] : ["clientes:editar"];
  if (crea && esSoloContacto(cambios)) alguno.push(...ANOTAN_A_QUIEN_PAGAN);
  actor.require(alguno, `No tienes permiso para ${crea ? "crear" : "editar"} clientes.`);
}
