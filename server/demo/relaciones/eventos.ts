import { valueAt } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { aTexto } from "#domain/texto";
import { aMilisegundos } from "#domain/tiempo";
import type { Relacion } from "./libros";

/** The orders stream ends with its last number, and its last event of an order shows the order as it is stored. */
export const eventosDePedidos: Relacion = async (libros) => {
  const eventos = (await libros.documentos("erp_sync_events_v2"))
    .map(({ data }) => ({ data, numero: aNumero(valueAt(data, "position.sequence")) }))
    .sort((a, b) => a.numero - b.numero);
  const rotas: string[] = [];
  const corriente = (await libros.documentos("sistema_sync")).find(({ id }) => id === "pedidos_v2_stream");
  // Numbers don't begin at 1, and old events are pruned: without any there is nothing to compare.
  const ultimo = eventos.at(-1)?.numero;
  if (ultimo !== undefined && aNumero(corriente?.data.lastSequence) !== ultimo) {
    rotas.push(
      `La corriente de pedidos dice ${corriente?.data.lastSequence}, su último evento es ${ultimo}.`,
    );
  }
  const versiones = new Map(
    eventos.map(({ data }) => [aTexto(data.entityId), aMilisegundos(data.sourceVersion)]),
  );
  for (const { id, data } of await libros.documentos("pedidos")) {
    // An order without an event has not changed for long.
    const version = versiones.get(id);
    if (version !== undefined && version !== aMilisegundos(data.syncV2Version)) {
      rotas.push(`El último evento del pedido ${id} no es de su versión.`);
    }
  }
  return rotas;
};
