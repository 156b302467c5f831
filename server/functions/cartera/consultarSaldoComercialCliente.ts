/*
 * Tells what one client owes in two parts that are read side by side. The totals are summed over
 * the instalments that carteraAlCorte gives for today, and the rows are his stored invoices in
 * estado ABIERTA or PARCIAL, page by page. The cursor moves only the rows.
 */
import { z } from "zod";
import type { SaldoComercial } from "#domain/cartera/consultas";
import { diaEnBogota } from "#domain/tiempo";
import { documentsOf, sql } from "../../documents/figures";
import { defineFunction } from "../function";
import { carteraAlCorte, deCliente } from "./carteraAlCorte";
import { leerFilas, POR_VENCIMIENTO } from "./paginaDeFilas";
import { textoSchema, VER_CARTERA } from "./solicitud";

type Totales = Pick<SaldoComercial, "saldoPendiente" | "saldoVencido" | "cantidad">;

/** What a client still owes on earlier invoices, for whoever is about to sell to him. The totals are those of all pages. */
export const consultarSaldoComercialCliente = defineFunction({
  name: "consultarSaldoComercialCliente",
  readOnly: true,
  permission: ["pedidos:crear", "pedidos:editar", ...VER_CARTERA],
  payload: z.object({ clienteId: z.string().min(1, "Indica el cliente."), cursor: textoSchema }),
  async run(call, { clienteId, cursor }): Promise<SaldoComercial> {
    const hoy = diaEnBogota(call.now);
    // An invoice has a row in cuotas for each open instalment, so DISTINCT is needed: one invoice
    // with three of them counts as 1. What falls due today isn't late yet, because the comparison
    // with hoy is strict.
    const [[totales], { filas, siguiente }] = await Promise.all([
      call.figures<Totales>(sql`
        WITH ${carteraAlCorte({ clienteId, corte: hoy, hoy })}
        SELECT coalesce(sum(saldo), 0) / 100 AS "saldoPendiente",
          coalesce(sum(saldo) FILTER (WHERE vencimiento < ${hoy}), 0) / 100 AS "saldoVencido",
          count(DISTINCT "pedidoId")::int AS cantidad
        FROM cuotas`),
      leerFilas<SaldoComercial["facturas"][number]>(
        call,
        sql`
          SELECT ${POR_VENCIMIENTO} AS clave, id, id AS "pedidoId", data ->> 'facturaNum' AS "facturaNum",
            (data -> 'saldoPendiente')::float8 AS "saldoPendiente", data ->> 'vencimiento' AS vencimiento,
            (data -> 'reportadoPendiente')::float8 AS "reportadoPendiente"
          FROM ${documentsOf("cartera_facturas")} AS factura
          WHERE (data -> 'estado'::text) IN ('"ABIERTA"', '"PARCIAL"') AND ${deCliente(clienteId)}`,
        cursor,
        "texto",
      ),
    ]);
    // The sort key and the id are dropped from the answer; pedidoId carries the same id.
    const facturas = filas.map(({ clave: _orden, id: _id, ...factura }) => factura);
    // The zeros stand first, so that the totals overwrite them; after the spread they would wipe
    // out the real sums.
    return { saldoPendiente: 0, saldoVencido: 0, cantidad: 0, ...totales, facturas, siguiente };
  },
});
