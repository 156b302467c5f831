/*
 * Answers with one page of a client's account movements, together with the count of all movements
 * that match and the sum of his payments in force. The three are asked for side by side, and an
 * optional pedidoId narrows them alike. The page and the count share one filter list, while the
 * sum states the same conditions in SQL over another collection, so a new condition has to be
 * added in both places.
 */
import { z } from "zod";
import type { HistorialCredito } from "#domain/cartera/consultas";
import type { MovimientoCartera } from "#domain/cartera/registros";
import type { FilterOf } from "#domain/colecciones";
import { comoRegistro } from "#domain/registro";
import { aTextoIso } from "#domain/tiempo";
import { documentsOf, sql } from "../../documents/figures";
import { leerPagina } from "../../steps/pagina";
import { defineFunction } from "../function";
import { centavos } from "./carteraAlCorte";
import { textoSchema, VER_CARTERA } from "./solicitud";

/** What happened on a client's account, the last first, with all that he has paid. */
export const consultarHistorialCreditoCliente = defineFunction({
  name: "consultarHistorialCreditoCliente",
  readOnly: true,
  permission: VER_CARTERA,
  payload: z.object({
    clienteId: z.string(),
    cursor: textoSchema,
    pedidoId: textoSchema,
    limite: z.int().min(1).max(50).default(5),
  }),
  async run(call, { clienteId, cursor, pedidoId, limite }): Promise<HistorialCredito> {
    const collection = "cartera_movimientos";
    const filters: FilterOf<"cartera_movimientos">[] = [
      { field: "clienteId", operator: "==", value: clienteId },
    ];
    // Without a pedidoId no filter is added, and the whole account is told.
    if (pedidoId) filters.push({ field: "pedidoId", operator: "==", value: pedidoId });
    const orderBy = { field: "createdAt", direction: "desc" } as const;
    // The payments are added in cents and divided by 100 once, after the sum. The coalesce turns
    // the null of a client without payments into 0, and the bare true keeps the AND valid when no
    // invoice is asked for.
    const [{ documentos, siguiente }, totalMovimientos, [abonos]] = await Promise.all([
      leerPagina(call, { collection, filters, orderBy }, cursor, limite),
      call.count(collection, filters),
      call.figures<{ total: number }>(sql`
        SELECT coalesce(sum(${centavos("importe")}), 0) / 100 AS total
        FROM ${documentsOf("cartera_abonos")} AS abono
        WHERE (data -> 'clienteId'::text) = to_jsonb(${clienteId}) AND data -> 'anulado' = 'false'
          AND ${pedidoId ? sql`(data -> 'pedidoId'::text) = to_jsonb(${pedidoId})` : sql`true`}`),
    ]);
    const movimientos = documentos.map(({ id, data }) => {
      const movimiento = comoRegistro<MovimientoCartera>(id, data);
      const { tipo, importe, facturaNum, abonoId, abonoAnulado, motivo, createdByName = "" } = movimiento;
      return {
        id,
        tipo,
        createdAt: aTextoIso(movimiento.createdAt),
        importe,
        pedidoId: movimiento.pedidoId,
        facturaNum,
        abonoId,
        abonoAnulado,
        motivo,
        createdByName,
      };
    });
    // The totals don't depend on the page: with 12 movements and the default limite of 5, the
    // first page holds 5 rows while totalMovimientos says 12.
    return { movimientos, siguiente, totalAbonos: abonos?.total ?? 0, totalMovimientos };
  },
});
