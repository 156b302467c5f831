/*
 * Gives one page of receipts, for one client or for all of them. The request becomes a query,
 * leerPagina reads from the cursor on, and filaDeRecibo turns each stored record into the row that
 * is sent. The siguiente of one answer is the cursor of the next request.
 */
import { z } from "zod";
import type { Pagina, ReciboCartera } from "#domain/cartera/consultas";
import type { ReciboCobro } from "#domain/cartera/registros";
import { comoRegistro } from "#domain/registro";
import { aTextoIso } from "#domain/tiempo";
import { leerPagina } from "../../steps/pagina";
import { defineFunction } from "../function";
import { textoSchema, VER_CARTERA } from "./solicitud";

/** The receipts of payments over several invoices, the last first. */
export const consultarRecibosCartera = defineFunction({
  name: "consultarRecibosCartera",
  readOnly: true,
  permission: VER_CARTERA,
  payload: z.object({ clienteId: textoSchema, cursor: textoSchema }),
  async run(call, { clienteId, cursor }): Promise<Pagina<"recibos", ReciboCartera>> {
    // Without a clienteId the filter list is empty, and the receipts of all clients come in one
    // order by date.
    const query = {
      collection: "cartera_recibos",
      filters: clienteId ? [{ field: "clienteId", operator: "==", value: clienteId } as const] : [],
      orderBy: { field: "createdAt", direction: "desc" },
    } as const;
    const { documentos, siguiente } = await leerPagina(call, query, cursor);
    return {
      recibos: documentos.map(({ id, data }) => filaDeRecibo(comoRegistro<ReciboCobro>(id, data))),
      siguiente,
    };
  },
});

/**
 * Names each field that it passes on, so a field added to the stored receipt stays out of the
 * answer until it is added here too.
 */
function filaDeRecibo(recibo: ReciboCobro & { id: string }): ReciboCartera {
  const { id, numero, clienteId, clienteNombre, importe, importeAnulado } = recibo;
  const { metodo, banco, observacion, aplicaciones, createdAt, createdByName = "" } = recibo;
  return {
    id,
    numero,
    clienteId,
    clienteNombre,
    importe,
    importeAnulado,
    metodo,
    banco,
    observacion,
    aplicaciones,
    createdAt: aTextoIso(createdAt),
    createdByName,
  };
}
