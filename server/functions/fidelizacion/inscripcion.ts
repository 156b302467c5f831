/*
 * Enrols clients in one programme and tells for each how it went. The programme is checked once,
 * and a failure there throws for everybody. Clients and accounts are then read in two batches, and
 * each id gets its own result in the order given; a refusal is returned as a sentence, which
 * leaves it to the caller whether to throw.
 */
import type { Cliente } from "#domain/clientes/cliente";
import {
  comprobarInscripcionAbierta,
  cuentaNueva,
  idDeCuenta,
  motivoNoInscribible,
  PROGRAMA_NO_DISPONIBLE,
} from "#domain/fidelizacion/cuenta";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { diaEnBogota } from "#domain/tiempo";
import { inscribir, leerPrograma } from "../../steps/cuentasFidelizacion";
import type { Call } from "../function";

export const YA_INSCRITO = "Ya está inscrito.";

interface Inscripcion {
  clienteId: string;
  confirmado: boolean;
  /** Why not; empty when confirmed. */
  motivo: string;
}

/** Gives an account to each of these clients who may have one. */
export async function inscribirClientes(
  call: Call,
  programaId: string,
  clienteIds: readonly string[],
): Promise<Inscripcion[]> {
  const hoy = diaEnBogota(call.now);
  const programa = await leerPrograma(call, programaId);
  comprobarInscripcionAbierta(programa, hoy);
  if (!programa) throw new RuleFailure(PROGRAMA_NO_DISPONIBLE);
  // Empty ids are kept out of the reads only; the loop still answers for them.
  const ids = clienteIds.filter((id) => id !== "");
  const clientes = await call.getMany("clientes", ids);
  const cuentas = await call.getMany(
    "fidelizacion_cuentas",
    ids.map((id) => idDeCuenta(programaId, id)),
  );

  const inscripciones: Inscripcion[] = [];
  for (const clienteId of clienteIds) {
    const guardado = clientes.get(clienteId);
    const cliente = guardado ? comoRegistro<Cliente>(clienteId, guardado) : null;
    // This looks at the accounts read before the loop, not at those made in it. Each id should
    // therefore come once, as the Set in inscribirGrupoFidelizacion sees to.
    const motivo = cuentas.has(idDeCuenta(programaId, clienteId))
      ? YA_INSCRITO
      : (motivoNoInscribible(programa, cliente, clienteId) ?? "");
    const confirmado = cliente !== null && motivo === "";
    if (confirmado) await inscribir(call, cuentaNueva(programaId, clienteId, cliente, hoy));
    inscripciones.push({ clienteId, confirmado, motivo });
  }
  return inscripciones;
}
