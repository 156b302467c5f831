/*
 * Serves the rows behind one dashboard figure, page by page. The handler checks the dates, picks
 * the statement for the requested type from FILAS and hands it to leerFilas, which pages by the
 * column clave. Each statement therefore has to supply clave and id, and clave has to be of the
 * type announced in clase. Finally conFecha strips clave from the rows.
 */
import { z } from "zod";
import { TRAMOS, vencimientosDe } from "#domain/cartera/antiguedad";
import type { DetalleCartera, FilaDetalle, TipoDetalleCartera } from "#domain/cartera/consultas";
import { type Periodo, periodoDeAbonos } from "#domain/cartera/resumen";
import { aTextoIso, diaEnBogota } from "#domain/tiempo";
import { documentsOf, type Statement, sql } from "../../documents/figures";
import { defineFunction } from "../function";
import { type Corte, carteraAlCorte, centavos, deCliente } from "./carteraAlCorte";
import { revisarCorte } from "./consultarDashboardCartera";
import { leerFilas } from "./paginaDeFilas";
import { textoSchema, VER_CARTERA } from "./solicitud";

/**
 * TODAS, VENCIDA, HOY and PROXIMOS7 come on top of the ranges of TRAMOS, so a range added there is
 * accepted here too.
 */
const RANGOS = ["TODAS", "VENCIDA", "HOY", "PROXIMOS7", ...TRAMOS.map(({ rango }) => rango)] as const;

/**
 * All statements receive the same request and use what applies to them: the range counts only for
 * CUOTAS, the period only for ABONOS.
 */
interface Pedida extends Corte {
  rango: (typeof RANGOS)[number];
  periodo: Periodo;
}

/** The rows behind a figure of the dashboard: they add up to it. */
export const consultarDetalleDashboardCartera = defineFunction({
  name: "consultarDetalleDashboardCartera",
  readOnly: true,
  permission: VER_CARTERA,
  payload: z.object({
    tipo: z.enum(["CUOTAS", "RESERVAS", "ABONOS", "CLIENTES"]),
    rango: z.enum(RANGOS).default("TODAS"),
    clienteId: textoSchema,
    desde: textoSchema,
    hasta: textoSchema,
    corte: textoSchema,
    cursor: textoSchema,
  }),
  async run(call, { tipo, rango, clienteId, desde, hasta, corte, cursor }): Promise<DetalleCartera> {
    const hoy = diaEnBogota(call.now);
    const periodo = periodoDeAbonos({ desde, hasta }, hoy);
    // The cut-off is checked for every type, so an invalid one is refused even for ABONOS, whose
    // statement doesn't use it.
    const pedida = { clienteId, corte: revisarCorte(corte, hoy), hoy, rango, periodo };
    // CUOTAS pages by due date, which is text; the other three page by a negated number.
    const clase = tipo === "CUOTAS" ? "texto" : "numero";
    const { filas, siguiente } = await leerFilas<FilaDetalle>(call, FILAS[tipo](pedida), cursor, clase);
    return { tipo, filas: filas.map((fila) => conFecha(tipo, fila)), siguiente };
  },
});

/** Payments come by the moment at which they were entered, the last one first. */
function conFecha(
  tipo: TipoDetalleCartera,
  { clave, ...fila }: FilaDetalle & { clave: string | number },
): FilaDetalle {
  // The key of a payment is its creation time in negated milliseconds, so the sign is turned back:
  // -1700000000500 becomes 1700000000500, then ISO text.
  return tipo === "ABONOS" ? { ...fila, createdAt: aTextoIso(-clave) } : fila;
}

const FILAS: Readonly<Record<TipoDetalleCartera, (pedida: Pedida) => Statement>> = {
  CUOTAS(pedida) {
    // Both bounds are inclusive, and an empty one leaves its side open.
    const { desde, hasta } = vencimientosDe(pedida.rango, pedida.corte);
    return sql`
      WITH ${carteraAlCorte(pedida)}
      SELECT vencimiento AS clave, "pedidoId" || ':' || numero AS id, "clienteId", "clienteNombre", "pedidoId",
        "facturaNum", numero, vencimiento, saldo / 100 AS saldo, "saldoPendiente" / 100 AS "saldoPendiente"
      FROM cuotas WHERE ${desde === "" ? sql`true` : sql`vencimiento >= ${desde}`}
        AND ${hasta === "" ? sql`true` : sql`vencimiento <= ${hasta}`}`;
  },
  // The left join keeps reservations of clients without a row in creditos and shows their limit as
  // 0. The key is negated so that the largest reservation leads: -500 sorts before -200.
  RESERVAS: (pedida) => sql`
    WITH ${carteraAlCorte(pedida)}
    SELECT -reservas.comprometido AS clave, "pedidoId" AS id, "clienteId", reservas."clienteNombre", "pedidoId",
      "facturaNum", '' AS vencimiento, 0 AS saldo, 0 AS "saldoPendiente",
      reservas.comprometido / 100 AS comprometido, coalesce(cupo, 0) / 100 AS cupo
    FROM reservas LEFT JOIN creditos USING ("clienteId")`,
  // Reads the payments directly instead of through carteraAlCorte. The period filters on fecha,
  // both ends included, while the order follows createdAt. A payment without the field anulado is
  // left out, because comparing null with false isn't true.
  ABONOS: ({ clienteId, periodo: { desde, hasta } }) => sql`
    SELECT -((data #> '{createdAt,seconds}')::float8 * 1000 + (data #> '{createdAt,nanoseconds}')::float8 / 1000000)
        AS clave,
      id, data ->> 'clienteId' AS "clienteId", data ->> 'clienteNombre' AS "clienteNombre",
      data ->> 'pedidoId' AS "pedidoId", data ->> 'facturaNum' AS "facturaNum", ${centavos("importe")} / 100 AS importe
    FROM ${documentsOf("cartera_abonos")} AS abono
    WHERE (data -> 'fecha'::text) BETWEEN to_jsonb(${desde}) AND to_jsonb(${hasta})
      AND data -> 'anulado' = 'false' AND ${deCliente(clienteId)}`,
  // One row per entry in creditos, the highest commitment first. The key keeps the undivided
  // amount; only the displayed columns are divided by 100.
  CLIENTES: (pedida) => sql`
    WITH ${carteraAlCorte(pedida)}
    SELECT -comprometido AS clave, "clienteId" AS id, "clienteId", "clienteNombre", cupo / 100 AS cupo,
      comprometido / 100 AS comprometido
    FROM creditos`,
};
