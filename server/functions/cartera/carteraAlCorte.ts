import type { Dia } from "#domain/tiempo";
import { documentsOf, type Statement, sql } from "../../documents/figures";

/** How a portfolio is asked for: as it stood at the end of a day; `clienteId` empty for all clients. */
export interface Corte {
  clienteId: string;
  corte: Dia;
  hoy: Dia;
}

/**
 * The tables of a portfolio at its cut-off, for a statement that begins with `WITH ${carteraAlCorte(…)} SELECT`. All
 * amounts are in cents: they add up exactly.
 *
 * - `cuotas`: instalments with a balance (`pedidoId`, `clienteId`, `clienteNombre`, `facturaNum`, `numero`,
 *   `vencimiento`, `saldo`, `saldoPendiente` of the whole invoice)
 * - `reservas`: invoices that hold credit and are not delivered (`pedidoId`, `clienteId`, `clienteNombre`,
 *   `facturaNum`, `comprometido`)
 * - `creditos`: clients who may buy on credit or owe some (`clienteId`, `clienteNombre`, `habilitado`, `cupo`,
 *   `comprometido`)
 */
export function carteraAlCorte(corte: Corte): Statement {
  return corte.corte < corte.hoy ? segunMovimientos(corte) : segunFacturas(corte);
}

/** The condition that a record is this client's; empty for all of them. */
export function deCliente(clienteId: string): Statement {
  return clienteId === "" ? sql`true` : sql`(data -> 'clienteId'::text) = to_jsonb(${clienteId})`;
}

/** An amount of a stored record in cents. */
export function centavos(campo: string, de = sql`data`): Statement {
  return sql`round((${de} -> ${campo})::float8 * 100)`;
}

function segunFacturas({ clienteId }: Corte): Statement {
  const abiertas = sql`${documentsOf("cartera_facturas")} AS factura
    WHERE ${deCliente(clienteId)}`;
  const factura = sql`id AS "pedidoId", data ->> 'clienteId' AS "clienteId",
    data ->> 'clienteNombre' AS "clienteNombre", data ->> 'facturaNum' AS "facturaNum"`;
  return sql`
    abiertas AS (
      SELECT ${factura}, ${centavos("saldoPendiente")} AS "saldoPendiente", data -> 'cuotas' AS cuotas
      FROM ${abiertas} AND (data -> 'estado'::text) IN ('"ABIERTA"', '"PARCIAL"')
    ),
    cuotas AS MATERIALIZED (
      SELECT "pedidoId", "clienteId", "clienteNombre", "facturaNum", (cuota -> 'numero')::int AS numero,
        cuota ->> 'vencimiento' AS vencimiento, ${centavos("saldo", sql`cuota`)} AS saldo, "saldoPendiente"
      FROM abiertas, jsonb_array_elements(cuotas) AS cuota
      WHERE (cuota -> 'saldo')::float8 > 0
    ),
    reservas AS (
      SELECT ${factura}, ${centavos("comprometido")} AS comprometido
      FROM ${abiertas} AND (data -> 'estado'::text) = '"RESERVADO"' AND (data -> 'comprometido')::float8 > 0
    ),
    creditos AS (
      SELECT * FROM (
        SELECT id AS "clienteId", ${NOMBRE_DE_CLIENTE} AS "clienteNombre",
          ${centavosSiHay(sql`data -> 'creditoComprometido'`)} AS comprometido,
          ${cupoDe(sql`data -> 'creditoConfiguracion'`)}
        FROM ${documentsOf("clientes")} AS cliente
        WHERE ${clienteId === "" ? sql`true` : sql`id = ${clienteId}`}
      ) AS cliente WHERE habilitado OR comprometido > 0
    )`;
}

/** Clients are also written by hand: what is no number counts as none. */
function centavosSiHay(valor: Statement): Statement {
  return sql`CASE jsonb_typeof(${valor}) WHEN 'number' THEN round((${valor})::float8 * 100) ELSE 0 END`;
}

const NOMBRE_DE_CLIENTE = sql`coalesce(
  nullif(trim(data ->> 'nombre_negocio'), ''), nullif(trim(data ->> 'nombre'), ''), id)`;

/** Where no credit is given any more there is no limit either. */
function cupoDe(configuracion: Statement): Statement {
  const habilitado = sql`coalesce(${configuracion} -> 'habilitado' = 'true', false)`;
  return sql`${habilitado} AS habilitado,
    CASE WHEN ${habilitado} THEN ${centavosSiHay(sql`${configuracion} -> 'cupo'`)} ELSE 0 END AS cupo`;
}

/**
 * On a past day an invoice owed what its movements up to then add up to, and payments had filled its instalments as
 * they fell due. The instalments are worked out to the cent like those of `calcularFacturaCredito`: an invoice may
 * have been cancelled or delivered anew since, and its own have gone with that.
 */
function segunMovimientos({ clienteId, corte }: Corte): Statement {
  return sql`
    saldos AS (
      SELECT data ->> 'pedidoId' AS "pedidoId", data ->> 'clienteId' AS "clienteId",
        max(data ->> 'facturaNum') AS "facturaNum",
        sum(${centavos("deltaSaldo")}) AS saldo,
        sum(${centavos("deltaCupo")}) AS comprometido,
        sum(${centavos("deltaSaldo")})
          FILTER (WHERE data ->> 'tipo' IN ('ENTREGA', 'LIBERACION', 'RESERVA')) AS importe,
        (array_agg(
          coalesce(data -> 'plazo', jsonb_build_object('fechaEntrega', data -> 'fecha'))
          ORDER BY data -> 'createdAt' DESC, id DESC
        ) FILTER (WHERE data ->> 'tipo' = 'ENTREGA'))[1] AS plazo
      FROM ${documentsOf("cartera_movimientos")} AS movimiento
      WHERE (data -> 'fecha'::text) <= to_jsonb(${corte}) AND data ->> 'pedidoId' <> ''
        AND ${deCliente(clienteId)}
      GROUP BY 1, 2
    ),
    facturas AS (
      SELECT saldos.*, data, CASE WHEN data ->> 'clienteId' = "clienteId" THEN data ->> 'clienteNombre'
        ELSE coalesce((SELECT ${NOMBRE_DE_CLIENTE} FROM ${documentsOf("clientes")} AS cliente WHERE id = "clienteId"),
          "clienteId") END AS "clienteNombre"
      FROM saldos JOIN ${documentsOf("cartera_facturas")} AS factura ON id = "pedidoId"
      WHERE saldo > 0 OR comprometido > 0
    ),
    partes AS (
      SELECT facturas.*, numero, (cuota -> 'dias')::int AS dias, numero = jsonb_array_length(plan) AS ultima,
        floor((importe / 100 * (cuota -> 'porcentaje')::float8 / 100 + 2.220446049250313e-16) * 100 + 0.5) AS parte
      FROM facturas,
        LATERAL (SELECT CASE WHEN plazo ? 'dias' THEN plazo ELSE data END AS acordado) AS acuerdo,
        LATERAL (SELECT CASE WHEN jsonb_array_length(coalesce(acordado -> 'planPagos', '[]')) > 0
          THEN acordado -> 'planPagos'
          ELSE jsonb_build_array(jsonb_build_object('dias', acordado -> 'dias', 'porcentaje', 100)) END AS plan) AS terminos,
        jsonb_array_elements(plan) WITH ORDINALITY AS una (cuota, numero)
      WHERE saldo > 0
    ),
    sumadas AS (
      SELECT partes.*, sum(parte) OVER (PARTITION BY "pedidoId", "clienteId" ORDER BY numero) AS hasta
      FROM partes
    ),
    cuotas AS MATERIALIZED (
      SELECT "pedidoId", "clienteId", "clienteNombre", "facturaNum", numero::int AS numero,
        to_char((plazo ->> 'fechaEntrega')::date + dias, 'YYYY-MM-DD') AS vencimiento, resto AS saldo, saldo AS "saldoPendiente"
      FROM sumadas,
        LATERAL (SELECT CASE WHEN ultima THEN importe ELSE least(importe, hasta) END
          - greatest(importe - saldo, least(importe, hasta - parte)) AS resto) AS cuota
      WHERE resto > 0
    ),
    reservas AS (
      SELECT "pedidoId", "clienteId", "clienteNombre", "facturaNum", comprometido - saldo AS comprometido
      FROM facturas WHERE comprometido > saldo
    ),
    configuraciones AS (
      SELECT DISTINCT ON (data ->> 'clienteId') data ->> 'clienteId' AS "clienteId", data -> 'configuracion' AS ultima
      FROM ${documentsOf("cartera_movimientos")} AS movimiento
      WHERE data ->> 'tipo' = 'CONFIGURACION' AND (data -> 'fecha'::text) <= to_jsonb(${corte})
        AND ${deCliente(clienteId)}
      ORDER BY data ->> 'clienteId', data -> 'createdAt' DESC, id DESC
    ),
    usos AS (SELECT "clienteId", sum(comprometido) AS comprometido FROM saldos GROUP BY 1),
    creditos AS (
      SELECT * FROM (
        SELECT "clienteId", coalesce(${NOMBRE_DE_CLIENTE}, "clienteId") AS "clienteNombre",
          coalesce(comprometido, 0) AS comprometido, ${cupoDe(sql`ultima`)}
        FROM configuraciones FULL JOIN usos USING ("clienteId")
          LEFT JOIN ${documentsOf("clientes")} AS cliente ON id = "clienteId"
      ) AS cliente WHERE habilitado OR comprometido > 0
    )`;
}
