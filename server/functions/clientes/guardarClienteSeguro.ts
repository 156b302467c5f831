import { z } from "zod";
import { SIN_CREDITO } from "#domain/cartera/configuracionCredito";
import { CAMPOS_PROTEGIDOS_CLIENTE, type Cliente, esContactoProveedor } from "#domain/clientes/cliente";
import { decodeFields, type Fields, type Json, versionOf } from "#domain/documents";
import { primerTexto } from "#domain/texto";
import { esDia } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { type Call, defineFunction, INVALID_REQUEST } from "../function";

const SIN_ID = "El cliente no tiene un identificador válido.";

/** What sales and the server itself write on a client. */
const DEL_SERVIDOR: ReadonlySet<string> = new Set([
  ...CAMPOS_PROTEGIDOS_CLIENTE,
  "last_order_date",
  "last_order_total",
  "numeroFacturas",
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
    }),
  }),
  async run(call, { clienteId, cliente: enviado, opciones }) {
    const guardado = await call.get("clientes", clienteId);
    if (opciones.createOnly && (guardado || (await existeConOtraEscritura(call, clienteId)))) {
      throw new Refusal("already-exists", `Ya existe un cliente con el código ${clienteId}.`);
    }
    const cambios = cambiosDeCliente(enviado, guardado);
    exigirPermiso(call, guardado, cambios);
    const { expectedUpdatedAtMs } = opciones;
    if (guardado && typeof expectedUpdatedAtMs === "number" && expectedUpdatedAtMs !== versionOf(guardado)) {
      throw new Refusal(
        "failed-precondition",
        "Otro usuario modificó este cliente. Actualiza la lista y vuelve a intentarlo.",
      );
    }
    if (!guardado && primerTexto(cambios, ["nombre", "nombre_negocio"]) === "") {
      throw new Refusal("invalid-argument", "El cliente necesita un nombre.");
    }

    const { userId, roleId, nombre } = call.actor;
    call.merge("clientes", clienteId, {
      ...(guardado ? {} : CLIENTE_NUEVO),
      ...cambios,
      codigo: guardado?.codigo ?? clienteId,
      clientSaveRequestId: opciones.requestId.trim(),
      clientSaveRequestActorId: userId,
      clientSaveWasCreated: !guardado,
      updatedById: userId,
      updatedByRole: roleId,
      updatedByName: nombre,
    });
    return { clienteId, creado: !guardado, repetido: false, updatedAtMs: call.moment };
  },
});

const CLIENTE_NUEVO = {
  creditoConfiguracion: SIN_CREDITO,
  creditoComprometido: 0,
  saldoFavorDisponible: 0,
  fidelizacionProgramas: [],
} satisfies Cliente;

/** Codes are typed in either case, and two that differ in nothing else are one client. */
async function existeConOtraEscritura(call: Call, clienteId: string): Promise<boolean> {
  const escrituras = [clienteId.toUpperCase(), clienteId.toLowerCase()];
  return (await call.getMany("clientes", escrituras)).size > 0;
}

function cambiosDeCliente(enviado: { [campo: string]: Json }, guardado: Fields | null): Fields {
  const cambios = decodeFields(enviado);
  for (const campo of DEL_SERVIDOR) delete cambios[campo];
  const { ultimo_visita: visita } = cambios;
  const anterior = guardado?.ultimo_visita;
  // The form fills in a day of its own; a visit that took place later stands.
  if (!esDia(visita) || (esDia(anterior) && anterior > visita)) delete cambios.ultimo_visita;
  return cambios;
}

function exigirPermiso({ actor }: Call, guardado: Fields | null, cambios: Cliente): void {
  const alguno = guardado ? ["clientes:editar"] : ["clientes:crear"];
  // Who buys or books expenses also enters whom he pays.
  if (!guardado && esContactoProveedor(cambios)) alguno.push("compras:crear", "gastos:crear");
  actor.require(alguno, `No tienes permiso para ${guardado ? "editar" : "crear"} clientes.`);
}
