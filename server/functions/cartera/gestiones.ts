/*
 * Reads collection actions for the screens and picks out the pending ones of one client.
 * `gestionesPendientes` asks the database for ids alone, fetches the documents behind them and
 * passes them to `filasDeGestiones`. That adds what the calendar entry says came of the action
 * and, for a promise, how its payment stands today in Bogotá. The order of the ids carries through
 * to the rows.
 */
import type { GestionCartera } from "#domain/cartera/consultas";
import { actividadDeGestion, estadoPagoDePromesa } from "#domain/cartera/gestiones";
import type { GestionCobranza } from "#domain/cartera/registros";
import type { DocumentRecord } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { aTextoIso, type Dia, diaEnBogota } from "#domain/tiempo";
import { documentsOf, type Statement, sql } from "../../documents/figures";
import type { Call } from "../function";
import { deCliente } from "./carteraAlCorte";

/** Collection actions as screens show them: with what came of their calendar entries. */
export async function filasDeGestiones(
  call: Call,
  documentos: readonly DocumentRecord<GestionCobranza>[],
): Promise<GestionCartera[]> {
  // The id of an entry is derived from that of its action, so one read brings the entries of all
  // rows without a search.
  const tareas = await call.getMany(
    "crm_actividades",
    documentos.map(({ id }) => actividadDeGestion(id)),
  );
  const hoy = diaEnBogota(call.now);
  return documentos.map(({ id, data }) => {
    // Taken out by name so that the spread below doesn't carry them into the row.
    const {
      updatedAt: _cambiada,
      createdBy: _autor,
      saldada: _saldada,
      saldadaCon: _factura,
      ...gestion
    } = comoRegistro<GestionCobranza>(id, data);
    return {
      ...gestion,
      createdAt: aTextoIso(gestion.createdAt),
      createdByName: gestion.createdByName ?? "",
      resultado: aTexto(tareas.get(actividadDeGestion(id))?.resultado),
      ...(gestion.tipo === "PROMESA" && { estadoPago: estadoPagoDePromesa(gestion, hoy) }),
    };
  });
}

/** Whom to contact up to today, and which promises are still to be kept: the earliest ten of each. */
export async function gestionesPendientes(
  call: Call,
  clienteId: string,
  hoy: Dia,
): Promise<{ agenda: GestionCartera[]; promesas: GestionCartera[] }> {
  // The query settles order and limit. The documents are then looked up by id in that order, and
  // an id without a document drops out.
  const primeras = async (condicion: Statement) => {
    const filas = await call.figures<{ id: string }>(sql`
      SELECT id FROM ${documentsOf("cartera_gestiones")} AS gestion
      WHERE (data -> 'estado'::text) = '"PENDIENTE"' AND ${deCliente(clienteId)} AND ${condicion}
      ORDER BY (data -> 'proximaFecha'::text), data -> 'proximaHora', id LIMIT 10`);
    const ids = filas.map(({ id }) => id);
    const gestiones = await call.getMany("cartera_gestiones", ids);
    return filasDeGestiones(
      call,
      ids.flatMap((id) => {
        const data = gestiones.get(id);
        return data ? [{ id, data }] : [];
      }),
    );
  };
  // One action can stand in both lists: a pending promise of 100 with 40 kept, due today. A
  // promise due next week is only in the second.
  const [agenda, promesas] = await Promise.all([
    primeras(sql`(data -> 'proximaFecha'::text) <= to_jsonb(${hoy})`),
    primeras(sql`data ->> 'tipo' = 'PROMESA'
      AND (data -> 'importeCumplido')::float8 < (data -> 'importe')::float8`),
  ]);
  return { agenda, promesas };
}
