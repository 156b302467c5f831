import { type Cliente, nombreALaVista } from "#domain/clientes/cliente";
import { entradaRenombrada } from "#domain/configuracion/entradas";
import type { DocumentoDeConfiguracion } from "#domain/configuracion/permisos";
import { type Fields, recordsIn } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import type { Transaction } from "../../documents/transaction";
import { Refusal } from "../../refusal";

/** Other records hold the names of a list's entries: under a new one, or none, they would stand for something else. */
export async function keepNamesInUse(
  documento: DocumentoDeConfiguracion,
  before: Fields | null,
  after: Fields,
  tx: Transaction,
): Promise<void> {
  const renombrada = entradaRenombrada(documento, before, after);
  if (renombrada) {
    const motivo = `Otros registros guardan el nombre "${aTexto(renombrada.nombre)}". Para cambiarlo, crea uno nuevo.`;
    throw new Refusal("failed-precondition", motivo);
  }
  if (documento === "listasPrecios") await keepPriceListsInUse(before, after, tx);
}

/** Whoever buys by a list that is gone would get the prices of the first one. */
async function keepPriceListsInUse(before: Fields | null, after: Fields, tx: Transaction): Promise<void> {
  const quedan = new Set(recordsIn(after.items).map(({ id }) => id));
  for (const { id, nombre } of recordsIn(before?.items)) {
    if (quedan.has(id)) continue;
    const value = [aTexto(id), aTexto(nombre)].filter((texto) => texto !== "");
    const filters = [{ field: "lista_precios", operator: "in", value } as const];
    const [cliente] = await tx.query({ collection: "clientes", filters, limit: 1 });
    if (!cliente) continue;
    const quien = nombreALaVista(comoRegistro<Cliente>(cliente.id, cliente.data), cliente.id);
    const motivo = `${quien} compra por la lista "${aTexto(nombre)}". Da antes otra lista a sus clientes.`;
    throw new Refusal("failed-precondition", motivo);
  }
}
