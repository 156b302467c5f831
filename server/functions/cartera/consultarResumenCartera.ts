/*
 * Sums up what clients owe from two statements that run side by side: the payments of a period by
 * day, and the open instalments and reservations that carteraAlCorte yields for today.
 * resumirCartera then joins both into the answer. The columns and the payment sum are exported, so
 * that another statement on carteraAlCorte can give the same figures.
 */
import { z } from "zod";
import {
  type Periodo,
  periodoDeAbonos,
  resumirCartera,
  type SumaDeDia,
  type SumasDeCartera,
} from "#domain/cartera/resumen";
import { diaEnBogota } from "#domain/tiempo";
import { documentsOf, sql } from "../../documents/figures";
import { type Call, defineFunction } from "../function";
import { carteraAlCorte, centavos, deCliente } from "./carteraAlCorte";
import { textoSchema, VER_CARTERA } from "./solicitud";

/** What is owed today and how late it is, with the payments of a period. */
export const consultarResumenCartera = defineFunction({
  name: "consultarResumenCartera",
  readOnly: true,
  permission: VER_CARTERA,
  payload: z.object({ clienteId: textoSchema, desde: textoSchema, hasta: textoSchema }),
  async run(call, { clienteId, ...enviado }) {
    // One date taken from call.now serves the period and the cutoff, so both statements speak of
    // the same day even around midnight.
    const hoy = diaEnBogota(call.now);
    const periodo = periodoDeAbonos(enviado, hoy);
    const cartera = carteraAlCorte({ clienteId, corte: hoy, hoy });
    const [abonos, [sumas]] = await Promise.all([
      sumarAbonos(call, clienteId, periodo),
      call.figures<Vencimientos>(sql`WITH ${cartera} SELECT ${VENCIMIENTOS}`),
    ]);
    // A SELECT of subqueries without a FROM gives one row even when nobody owes anything, with an
    // empty list and zeros. A missing row is therefore an error and not an empty result.
    if (!sumas) throw new Error("Sums without a row.");
    return resumirCartera(hoy, periodo, { ...sumas, abonos });
  },
});

export type Vencimientos = Omit<SumasDeCartera, "abonos">;

/** The columns of `Vencimientos`, for a statement on `carteraAlCorte`. */
export const VENCIMIENTOS = sql`
  (SELECT coalesce(json_agg(suma), '[]') FROM (
    SELECT vencimiento AS dia, sum(saldo) / 100 AS importe, count(*) AS cantidad FROM cuotas GROUP BY 1
  ) AS suma) AS "porVencer",
  (SELECT json_build_object('importe', coalesce(sum(comprometido), 0) / 100, 'cantidad', count(*))
    FROM reservas) AS reservado`;

/** The payments in force of each day of a period. */
export function sumarAbonos(call: Call, clienteId: string, { desde, hasta }: Periodo): Promise<SumaDeDia[]> {
  // Both ends of the period count, and a day without payments has no row. Payments of 100.50 and
  // 200.25 on one day make 10050 + 20025 cents, so 300.75 with a cantidad of 2.
  return call.figures<SumaDeDia>(sql`
    SELECT data ->> 'fecha' AS dia, sum(${centavos("importe")}) / 100 AS importe, count(*)::int AS cantidad
    FROM ${documentsOf("cartera_abonos")} AS abono
    WHERE (data -> 'fecha'::text) BETWEEN to_jsonb(${desde}) AND to_jsonb(${hasta})
      AND data -> 'anulado' = 'false' AND ${deCliente(clienteId)}
    GROUP BY 1`);
}
