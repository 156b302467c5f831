/*
 * Shares the payload fields and the balance reading between the functions for credit balances.
 * `saldoActual` is both their check that a client exists and the shape of their answer.
 */
import { z } from "zod";
import { esImporte } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import { RuleFailure } from "#domain/ruleFailure";
import { aTexto } from "#domain/texto";
import { aTextoIso } from "#domain/tiempo";
import type { Reader } from "../../documents/transaction";
import { requestIdSchema, textoSchema } from "./solicitud";

export const REGISTRAR_SALDOS = ["contabilidad:registrar_saldos_favor"];

/** Advances are whole pesos. */
const anticipoSchema = z.custom<number>(
  (valor) => esImporte(valor) && Number.isSafeInteger(valor) && valor >= 1,
  "El anticipo debe ser un número entero de pesos mayor que cero.",
);

/**
 * Plain fields, for a function to wrap in its own `z.object`. The explanation is trimmed before it
 * is measured, so outer spaces don't count towards the 500.
 */
export const saldoSchema = {
  clienteId: z.string().min(1),
  anticipo: anticipoSchema,
  motivo: z.string(),
  motivoTipo: textoSchema,
  explicacion: z.string().trim().max(500, "La explicación admite hasta 500 caracteres.").default(""),
  documentoOrigen: textoSchema,
  requestId: requestIdSchema,
};

/** A client's balance as it is now, and the client as devices keep him. */
export async function saldoActual(reader: Reader, clienteId: string) {
  // Through a call, this also sees what the call itself has just changed: after a first advance of
  // 30,000 it answers 30,000.
  const cliente = await reader.get("clientes", clienteId);
  if (!cliente) throw new RuleFailure("El cliente no existe.");
  const disponible = aNumero(cliente.saldoFavorDisponible);
  const clienteActualizado = {
    id: clienteId,
    saldoFavorDisponible: disponible,
    saldoFavorUpdatedAt: aTexto(cliente.saldoFavorUpdatedAt),
    updatedAt: aTextoIso(cliente.updatedAt),
  };
  return { disponible, clienteActualizado };
}
