/*
 * Builds the receivables dashboard for a cut-off day, which is today unless an earlier one is
 * requested. The handler first settles the period and the cut-off, and stops with a short answer
 * if the credit history doesn't reach back that far. Otherwise it reads payments, portfolio sums
 * and pending actions in parallel and merges them into one result. The portfolio sums come from a
 * single SQL statement built over carteraAlCorte.
 */
import { z } from "zod";
import type { DashboardCartera } from "#domain/cartera/consultas";
import {
  evolucionDeAbonos,
  periodoAnterior,
  periodoDeAbonos,
  resumirCartera,
  resumirVencimientos,
} from "#domain/cartera/resumen";
import { RuleFailure } from "#domain/ruleFailure";
import { aTexto } from "#domain/texto";
import { type Dia, diaEnBogota, esDia } from "#domain/tiempo";
import { sql } from "../../documents/figures";
import { type Call, defineFunction } from "../function";
import { type Corte, carteraAlCorte } from "./carteraAlCorte";
import { sumarAbonos, VENCIMIENTOS, type Vencimientos } from "./consultarResumenCartera";
import { gestionesPendientes } from "./gestiones";
import { textoSchema, VER_CARTERA } from "./solicitud";

type Listo = Extract<DashboardCartera, { estado: "LISTO" }>;

/** All that the first screen of receivables shows, as it is today or was at the end of an earlier day. */
export const consultarDashboardCartera = defineFunction({
  name: "consultarDashboardCartera",
  readOnly: true,
  permission: VER_CARTERA,
  payload: z.object({ clienteId: textoSchema, desde: textoSchema, hasta: textoSchema, corte: textoSchema }),
  async run(call, { clienteId, corte: enviado, ...periodoEnviado }): Promise<DashboardCartera> {
    const hoy = diaEnBogota(call.now);
    const periodo = periodoDeAbonos(periodoEnviado, hoy);
    const corte = revisarCorte(enviado, hoy);
    const esHoy = corte === hoy;
    // For today the history isn't queried: both days are then equal and the check below can't
    // hold. With a first entry on 2024-03-05, a cut-off of 2024-03-04 ends as SIN_HISTORICO while
    // 2024-03-05 goes on.
    const historiaDesde = esHoy ? hoy : await primerDiaDeHistoria(call, hoy);
    if (corte < historiaDesde) {
      const vacio = { version: 1, estado: "SIN_HISTORICO", consolidadoCompleto: false } as const;
      return { ...vacio, fechaCorte: corte, historiaDesde };
    }
    // One range spans the previous period and the chosen one, so a single read of payments serves
    // both.
    const deAbonos = { desde: periodoAnterior(periodo).desde, hasta: periodo.hasta };
    // Pending actions are read for today only; an earlier cut-off gets empty lists in their place.
    const [abonos, sumas, pendientes] = await Promise.all([
      sumarAbonos(call, clienteId, deAbonos),
      sumarCartera(call, { clienteId, corte, hoy }),
      esHoy ? gestionesPendientes(call, clienteId, hoy) : { agenda: [], promesas: [] },
    ]);
    // porVencer and reservado only feed the summaries below. Taking them out here keeps the spread
    // of cartera from returning them as well.
    const { porVencer, reservado, ...cartera } = sumas;
    const { vencenHoy, proximos7 } = resumirVencimientos(porVencer, corte);
    return {
      version: 1,
      estado: "LISTO",
      fechaCorte: corte,
      consolidadoCompleto: true,
      ...(esHoy ? {} : { resumen: resumirCartera(corte, periodo, { porVencer, reservado, abonos }) }),
      vencenHoy,
      proximos7,
      pagos: evolucionDeAbonos(abonos, periodo),
      ...cartera,
      ...pendientes,
    };
  },
});

/** A day up to today; today when none is asked for. */
export function revisarCorte(corte: string, hoy: Dia): Dia {
  // Days compare correctly as text because esDia is checked first. If today is 2024-05-10, then
  // 2024-05-11 is refused, as is text that isn't a day.
  if (corte === "") return hoy;
  if (esDia(corte) && corte <= hoy) return corte;
  throw new RuleFailure("Selecciona una fecha de corte hasta hoy.", "invalid-argument");
}

/** The credit history is never deleted: it is complete from its first entry on. */
async function primerDiaDeHistoria(call: Call, hoy: Dia): Promise<Dia> {
  // Ascending order with a limit of 1 yields the earliest entry. With no entries at all history
  // starts today, so every earlier cut-off is answered with SIN_HISTORICO.
  const orderBy = { field: "fecha", direction: "asc" } as const;
  const [primero] = await call.query({ collection: "cartera_movimientos", orderBy, limit: 1 });
  return primero ? aTexto(primero.data.fecha) : hoy;
}

type Sumas = Vencimientos & Pick<Listo, "credito" | "clientesPrioritarios" | "prioridades">;

async function sumarCartera(call: Call, corte: Corte): Promise<Sumas> {
  // This fragment follows FROM in two places below, so only clauses that may come after a WHERE
  // can be added behind it. An instalment due on the cut-off day itself isn't overdue.
  const vencidas = sql`cuotas WHERE vencimiento < ${corte.corte}`;
  // Available credit is floored at zero per client before summing: limits of 300 and 400 with 100
  // and 500 committed give 200 + 0 = 200, not 700 - 600 = 100. Invoices are counted by distinct
  // pedidoId, since one order can have several instalments. The coalesce calls turn the null of an
  // aggregate over no rows into 0 or an empty list.
  const [sumas] = await call.figures<Sumas>(sql`
    WITH ${carteraAlCorte(corte)}
    SELECT ${VENCIMIENTOS},
      (SELECT json_build_object(
        'cupo', coalesce(sum(cupo), 0) / 100,
        'comprometido', coalesce(sum(comprometido), 0) / 100,
        'disponible', coalesce(sum(greatest(0, cupo - comprometido)), 0) / 100,
        'clientes', count(*),
        'facturas', (SELECT count(DISTINCT "pedidoId") FROM cuotas),
        'vencidas', (SELECT count(DISTINCT "pedidoId") FROM ${vencidas})
      ) FROM creditos) AS credito,
      (SELECT coalesce(json_agg(cliente), '[]') FROM (
        SELECT "clienteId" AS id, "clienteId", max("clienteNombre") AS "clienteNombre",
          sum(saldo) / 100 AS vencido, count(DISTINCT "pedidoId") AS "facturasVencidas"
        FROM ${vencidas} GROUP BY "clienteId" ORDER BY vencido DESC, "clienteId" LIMIT 10
      ) AS cliente) AS "clientesPrioritarios",
      (SELECT coalesce(json_agg(cuota), '[]') FROM (
        SELECT "pedidoId" || ':' || numero AS id, "clienteId", "clienteNombre", "pedidoId", "facturaNum", numero,
          vencimiento, saldo / 100 AS saldo
        FROM cuotas ORDER BY vencimiento, cuotas.saldo DESC, "pedidoId" LIMIT 10
      ) AS cuota) AS prioridades`);
  // The statement selects without an outer FROM, so even an empty portfolio yields a row, and a
  // missing one is an error rather than a case to handle.
  if (!sumas) throw new Error("Sums without a row.");
  return sumas;
}
