import { Timestamp } from "#domain/documents";
import {
  type AvisoFidelizacion,
  type ClaseAviso,
  llamadasDe,
  tienePorVencer,
} from "#domain/fidelizacion/avisos";
import type {
  AutomatizacionPrograma,
  CuentaFidelizacion,
  ProgramaFidelizacion,
} from "#domain/fidelizacion/registros";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { comoRegistro } from "#domain/registro";
import { type Dia, momentoEnBogota } from "#domain/tiempo";
import type { CrmActividad } from "#domain/visitas/registros";
import type { Reader, Transaction } from "../documents/transaction";

/** Those that nobody was asked to make yet, to clients whom the company still has. */
export async function porEncargar(
  reader: Reader,
  avisos: readonly AvisoFidelizacion[],
): Promise<AvisoFidelizacion[]> {
  const [hechas, clientes] = await Promise.all([
    reader.getMany(
      "crm_actividades",
      avisos.map(({ id }) => id),
    ),
    reader.getMany("clientes", new Set(avisos.map(({ clienteId }) => clienteId))),
  ]);
  return avisos.filter(({ id, clienteId }) => {
    const cliente = clientes.get(clienteId);
    return !hechas.has(id) && cliente !== undefined && cliente.activo !== false;
  });
}

/** Gives whoever follows up on a programme these calls to make. */
export async function encargarLlamadas(
  tx: Transaction,
  avisos: readonly AvisoFidelizacion[],
  { responsable, hora }: Pick<AutomatizacionPrograma, "responsable" | "hora">,
  hoy: Dia,
): Promise<void> {
  const usuario = comoRegistro<Usuario>(responsable, (await tx.get("usuarios", responsable)) ?? {});
  for (const { id, clienteId, titulo, descripcion } of avisos) {
    const actividad: CrmActividad = {
      tipo: "LLAMADA",
      titulo,
      descripcion,
      cliente_id: clienteId,
      completada: false,
      fecha: Timestamp.fromMillis(momentoEnBogota(hoy, hora)),
      horario: hora,
      owner_id: responsable,
      owner_nombre: resolveUserDisplayName(usuario),
    };
    tx.create("crm_actividades", id, actividad);
  }
}

/** The reason for these calls is gone: who buys again isn't asked why he doesn't, nor told of points that he has spent. */
export async function retirarLlamadas(
  tx: Transaction,
  cuenta: CuentaFidelizacion,
  clase: ClaseAviso,
): Promise<void> {
  for (const id of await llamadasAbiertas(tx, cuenta, clase)) {
    tx.update("crm_actividades", id, { completada: true });
  }
}

/** The same, of points that have just left an account: spent, or gone back with the goods that had earned them. */
export async function dejarDeAvisar(
  tx: Transaction,
  programa: ProgramaFidelizacion,
  cuenta: CuentaFidelizacion,
  quedan: Pick<CuentaFidelizacion, "lotes" | "ajustePendiente">,
  hoy: Dia,
): Promise<void> {
  if (programa.automatizacion && !tienePorVencer(programa, quedan, hoy)) {
    await retirarLlamadas(tx, cuenta, "VENCIMIENTO");
  }
}

/** Nobody congratulates a client on a level that he has lost. Should he reach it again, he is called after all. */
export async function olvidarNivel(tx: Transaction, cuenta: CuentaFidelizacion): Promise<void> {
  for (const id of await llamadasAbiertas(tx, cuenta, "NIVEL")) tx.delete("crm_actividades", id);
}

async function llamadasAbiertas(
  reader: Reader,
  cuenta: CuentaFidelizacion,
  clase: ClaseAviso,
): Promise<string[]> {
  const filters = [
    { field: "cliente_id", operator: "==", value: cuenta.clienteId } as const,
    { field: "tipo", operator: "==", value: "LLAMADA" } as const,
    { field: "completada", operator: "==", value: false } as const,
  ];
  const abiertas = await reader.query({ collection: "crm_actividades", filters });
  return abiertas.map(({ id }) => id).filter((id) => id.startsWith(llamadasDe(cuenta, clase)));
}
