import { estaAbierta } from "#domain/actividades/agenda";
import type { Cliente } from "#domain/clientes/cliente";
import type { QueryOf } from "#domain/colecciones";
import type { DocumentRecord } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import { type Dia, diaEnBogota, esDia } from "#domain/tiempo";
import { ultimaVisitaTras } from "#domain/visitas/cierre";
import type { CrmActividad } from "#domain/visitas/registros";
import type { Reader, Transaction } from "../documents/transaction";
import type { Call } from "../functions/function";
import { retirarAvisos } from "./notificar";

export function visitasDelDia(clienteId: string, dia: Dia): QueryOf<"clientes_visitas"> {
  return {
    collection: "clientes_visitas",
    filters: [
      { field: "fecha", operator: "==", value: dia },
      { field: "clienteCodigo", operator: "==", value: clienteId },
    ],
  };
}

/** What stands in somebody's calendar for a visit. */
export async function actividadesDeVisita(reader: Reader, visitaId: string): Promise<string[]> {
  const filters = [{ field: "visitaId", operator: "==", value: visitaId } as const];
  return (await reader.query({ collection: "crm_actividades", filters })).map(({ id }) => id);
}

/** What was reported of a visit, in its client's log. */
export function informesDeVisita(reader: Reader, visitaId: string): Promise<DocumentRecord[]> {
  const filters = [
    { field: "visitaId", operator: "==", value: visitaId } as const,
    { field: "origen", operator: "==", value: "VISITA" } as const,
  ];
  return reader.query({ collection: "clientes_comentarios", filters });
}

/** A client who was visited is due for his next visit later. */
export async function anotarUltimaVisita(
  call: Call,
  codigo: string,
  dia = diaEnBogota(call.now),
): Promise<void> {
  const cliente = await call.get("clientes", codigo);
  if (!cliente) return;
  const conocido = comoRegistro<Cliente>(codigo, cliente);
  const { ultimo_visita: anterior } = conocido;
  const ultimo_visita = ultimaVisitaTras(conocido, dia);
  // Whoever was entered today is as good as visited today, also when this visit is taken back.
  const { visitaPrevia = esDia(anterior) ? anterior : "" } = conocido;
  if (ultimo_visita === anterior && visitaPrevia === conocido.visitaPrevia) return;
  call.update("clientes", codigo, { ultimo_visita, visitaPrevia });
}

/** What somebody has to do, by his calendar: the visits and all else. */
export async function agendaAbierta(tx: Transaction, personaId: string) {
  const filters = [
    { field: "owner_id", operator: "==", value: personaId } as const,
    { field: "completada", operator: "==", value: false } as const,
  ];
  const actividades = await tx.query({ collection: "crm_actividades", filters });
  const abiertas = actividades
    .map(({ id, data }) => comoRegistro<CrmActividad>(id, data))
    .filter(estaAbierta);
  return {
    visitas: abiertas.filter(({ visitaId }) => visitaId),
    otras: abiertas.filter(({ visitaId }) => !visitaId),
  };
}

/**
 * Under this `refId` the office is told of somebody who can't make his visits any more. It stays until others have them all,
 * or he can again.
 */
export function visitasSinMercaderista(personaId: string): string {
  return `${personaId}_visitas`;
}

/** Somebody has one visit less: once it was the last, nobody has to look for who makes them. */
export async function dejarVisita(tx: Transaction, personaId: string, visitaId: string): Promise<void> {
  const { visitas } = await agendaAbierta(tx, personaId);
  if (visitas.some((otra) => otra.visitaId !== visitaId)) return;
  await retirarAvisos(tx, visitasSinMercaderista(personaId));
}
