/*
 * Boils a company down to one flat object of names and figures, so that two companies can be
 * compared entry by entry. Stock, accounts, clients and points come first, then orders, pay, cash
 * and shifts, and at the end the published figures of the orders. The pass over the orders fills
 * `lugares`, from id to place, and the published figures need it to find their names, so it has to
 * run before them. Apart from publishing the summaries, it only reads.
 */
import { cupoDisponible } from "#domain/cartera/configuracionCredito";
import { recaudoDelEntregador } from "#domain/entregas/pedidoRuta";
import { sumarPor } from "#domain/kpi/sumas";
import { aNumero, sumaDe } from "#domain/numero";
import { esEstadoAnulado } from "#domain/pedidos/estados";
import { claveSku } from "#domain/productos/producto";
import { aMilisegundos, aMilisegundosExactos, diaEnBogota } from "#domain/tiempo";
import type { Database } from "../database/database";
import { Libros } from "../demo/relaciones/libros";
import type { DocumentStore } from "../documents/transaction";
import { openSummaries } from "../summaries";
import { saldosDeCuentas } from "./saldoDeCuenta";

/** They count what was voided, too. */
const CUENTAN_LO_ANULADO = [
  "orderCount",
  "cancelledCount",
  "returnCount",
  "returnValue",
  "deliveryAttemptCount",
];

/** Differ between companies that have lived the same. */
const PROPIOS = ["id", "source"];

/**
 * What counts in a company, under names that two which have lived the same share: products, people, and the place of an order
 * among those that stand, for one that is void has taken a number. Balances of 0 are no difference.
 */
export async function loQueCuenta(
  store: DocumentStore,
  database: Database,
): Promise<{ [que: string]: unknown }> {
  const libros = new Libros(store);
  const lista: { [que: string]: unknown } = {};
  for (const { id, stock_disponible, stock_bodegas, costo } of await libros.todos("productos")) {
    lista[`producto ${id}`] = { stock_disponible, stock_bodegas, costo };
  }
  for (const [cuenta, saldo] of saldosDeCuentas(await libros.todos("tesoreria_movimientos"))) {
    // An account that was filled and emptied again thus looks like one that was never used.
    if (saldo !== 0) lista[`cuenta ${cuenta}`] = saldo;
  }
  for (const cliente of await libros.todos("clientes")) {
    lista[`cliente ${cliente.id}`] = {
      cupo: cupoDisponible(cliente),
      aFavor: aNumero(cliente.saldoFavorDisponible),
    };
  }
  for (const { id, lotes } of await libros.todos("fidelizacion_cuentas")) {
    const quedan = sumaDe(lotes.map(({ puntos }) => puntos));
    if (quedan !== 0) lista[`puntos ${id}`] = quedan;
  }
  const facturas = await libros.porId("cartera_facturas");
  const lugares = new Map<string, number>();
  // Places follow the time of creation. The sort is stable: orders of the same instant stay as
  // they were read.
  const porFecha = (await libros.todos("pedidos")).toSorted(
    (uno, otro) => aMilisegundosExactos(uno.createdAt) - aMilisegundosExactos(otro.createdAt),
  );
  for (const pedido of porFecha) {
    const { id, estado, items = [], vendedorId, total, registroEntrega: visita } = pedido;
    // Skipped before a place is taken: of three orders whose second is void, the third gets place
    // 2, as in a company that never had the void one.
    if (esEstadoAnulado(estado)) continue;
    const lugar = lugares.size + 1;
    lugares.set(id, lugar);
    const factura = facturas.get(id);
    // Keyed by product, not by line: when two lines share a product, the cost of the later one is
    // shown for both.
    const costo = new Map(items.map((linea) => [claveSku(linea.sku), linea.costoContableSnapshot]));
    // An order without an invoice or a visit has undefined in those fields. A visit counts by its
    // day in Bogotá, so two that differ only in the hour are equal.
    lista[`pedido ${lugar}`] = {
      estado,
      vendedorId,
      total,
      lineas: items.map(({ sku, unidades, subtotal }) => [sku, unidades, subtotal, costo.get(claveSku(sku))]),
      debe: factura && [factura.saldoPendiente, factura.vencimiento],
      entregado: visita && [visita.entregadorId, diaEnBogota(aMilisegundos(visita.fecha))],
      pagado: visita?.recaudo.monto,
      aTiempo: pedido.entregaInfo?.reprogramado !== true,
    };
  }
  // Goes over all orders again, the void ones included, unlike the loop above.
  const efectivo = sumarPor(
    await libros.todos("pedidos"),
    ({ entregadorAsignadoId = "" }) => entregadorAsignadoId,
    (pedido) => aNumero(recaudoDelEntregador(pedido)?.montoEfectivo),
  );
  // Summed by person, so the split into routes doesn't show: two routes of 10,000 equal one of
  // 20,000.
  const pago = sumarPor(
    await libros.todos("manifiestos_entrega"),
    ({ entregadorId = "" }) => entregadorId,
    ({ tarifaBase }) => aNumero(tarifaBase),
  );
  for (const [entregador, importe] of pago) {
    if (importe !== 0) lista[`pago ${entregador}`] = importe;
  }
  for (const [entregador, importe] of efectivo) {
    if (importe !== 0) lista[`efectivo ${entregador}`] = importe;
  }
  // Shifts are named by their turn of opening, from 1, since their ids would differ between
  // companies.
  const turnos = (await libros.todos("pos_sesiones")).toSorted((uno, otro) =>
    uno.openedAt < otro.openedAt ? -1 : 1,
  );
  for (const [i, { estado, base, esperado, contado, diferencia, entrega }] of turnos.entries()) {
    lista[`turno ${i + 1}`] = { estado, base, esperado, contado, diferencia, entrega: entrega?.importe };
  }
  for (const { source, id, ...cifras } of await cifrasPublicadas(store, database)) {
    // Must go before comparing: a void order changes these counts, though it has no entry of its
    // own in the list.
    for (const campo of [...CUENTAN_LO_ANULADO, ...PROPIOS]) delete cifras[campo];
    const lugar = lugares.get(String(id));
    // Places start at 1, so a missing one is the only falsy case: rows of void orders, or of
    // anything that isn't an order in the list, are left out.
    if (lugar) lista[`cifras ${source} ${lugar}`] = cifras;
  }
  return lista;
}

async function cifrasPublicadas(
  store: DocumentStore,
  database: Database,
): Promise<{ [campo: string]: unknown }[]> {
  // Publishing is awaited before the query, or the table could still hold figures from before the
  // last changes. The schema has the name of the store's project.
  const { publisher } = await openSummaries(database, store);
  await publisher.publish();
  const { rows } = await database.pool.query(`SELECT * FROM ${store.project}.kpi_contributions`);
  return rows;
}
