/*
 * Checks that what clients owe, have in their favour and are asked to pay agrees across the
 * collections that record it. The relations add up movements, payments and reports by client or by
 * order and compare the sums with the figures stored on clients, invoices and orders. Annulled
 * records are left out wherever payments or credit balances are added up. Nothing is written; each
 * relation returns its mismatches as sentences, and none when all agrees.
 */
import { estaAbierta } from "#domain/actividades/agenda";
import { actividadDeGestion, pideDinero } from "#domain/cartera/gestiones";
import { tareasDeVencimiento, vencimientoPorCobrar } from "#domain/cartera/recordatorios";
import { calcularTotalACobrar } from "#domain/entregas/recaudo";
import { agruparPor, sumarPor } from "#domain/kpi/sumas";
import { aNumero } from "#domain/numero";
import { iguales, type Relacion } from "./libros";

/** A client's credit in use is what his invoices hold and what his history adds up to; payments fill the invoices. */
export const creditos: Relacion = async (libros) => {
  const facturas = await libros.todos("cartera_facturas");
  const movimientos = await libros.todos("cartera_movimientos");
  const abonos = (await libros.todos("cartera_abonos")).filter(({ anulado }) => !anulado);
  const comprometido = sumarPor(facturas, deCliente, (factura) => factura.comprometido);
  const segunHistorial = sumarPor(movimientos, deCliente, (movimiento) => movimiento.deltaCupo);
  const deuda = sumarPor(facturas, deCliente, (factura) => factura.saldoPendiente);
  const deudaSegunHistorial = sumarPor(movimientos, deCliente, (movimiento) => movimiento.deltaSaldo);
  // Payments are summed by order but looked up by invoice id further down, which works because an
  // invoice carries the id of its order.
  const abonado = sumarPor(
    abonos,
    ({ pedidoId }) => pedidoId,
    ({ importe }) => importe,
  );

  const rotas: string[] = [];
  // A client without invoices or movements is missing from the sums; the defaults make that 0, so
  // he agrees as long as his own figure is 0 too.
  const comparar = (que: string, uno = 0, otro = 0) => {
    if (!iguales(uno, otro)) rotas.push(`${que}: ${uno} no es ${otro}.`);
  };
  for (const { id, creditoComprometido } of await libros.todos("clientes")) {
    comparar(`Crédito en uso de ${id} y sus facturas`, aNumero(creditoComprometido), comprometido.get(id));
    comparar(`Crédito en uso de ${id} y su historial`, aNumero(creditoComprometido), segunHistorial.get(id));
    comparar(`Deuda de ${id} y su historial`, deuda.get(id), deudaSegunHistorial.get(id));
  }
  for (const factura of facturas) {
    const sumaCuotas = factura.cuotas.reduce((suma, cuota) => suma + cuota.importe, 0);
    const saldos = factura.cuotas.reduce((suma, cuota) => suma + cuota.saldo, 0);
    comparar(`Cuotas de ${factura.id} y su importe`, sumaCuotas, factura.importe);
    comparar(`Abonos de ${factura.id}`, factura.abonado, abonado.get(factura.id));
    // The instalments' open balances are compared only once the invoice has a delivery date; their
    // amounts must add up to the invoice before that too.
    if (factura.fechaEntrega) comparar(`Cuotas por pagar de ${factura.id}`, saldos, factura.saldoPendiente);
  }
  return rotas;
};

/** A client's credit balance is what came in less what his orders took, and each order notes what it took. */
export const saldosAFavor: Relacion = async (libros) => {
  const movimientos = await libros.todos("saldos_favor_movimientos");
  const vigentes = movimientos.filter(({ anulado }) => !anulado);
  const saldos = sumarPor(vigentes, deCliente, ({ delta }) => delta);
  const aplicados = sumarPor(
    vigentes.filter(({ tipo }) => tipo === "APLICACION"),
    ({ pedidoId }) => pedidoId,
    ({ anticipo }) => anticipo,
  );
  const rotas: string[] = [];
  for (const { id, saldoFavorDisponible } of await libros.todos("clientes")) {
    const saldo = saldos.get(id) ?? 0;
    // A negative balance is wrong even if the client's record shows the same figure: nobody can
    // use more than came in.
    if (saldo < 0 || !iguales(aNumero(saldoFavorDisponible), saldo)) {
      rotas.push(`Saldo a favor de ${id}: ${saldoFavorDisponible}, movimientos ${saldo}.`);
    }
  }
  for (const { id, saldoFavorAplicado } of await libros.todos("pedidos")) {
    const aplicado = aplicados.get(id) ?? 0;
    // Each order found takes its sum out of the map, so what remains afterwards was applied to
    // orders that no longer exist.
    aplicados.delete(id);
    if (!iguales(aNumero(saldoFavorAplicado), aplicado)) {
      rotas.push(`Saldo a favor en el pedido ${id}: ${saldoFavorAplicado}, movimientos ${aplicado}.`);
    }
  }
  return [
    ...rotas,
    ...[...aplicados.keys()].map((id) => `El pedido ${id} ya no existe y retiene saldo a favor.`),
  ];
};

/** What was delivered is paid, or it stands in the receivables: nobody would ask the client for the rest otherwise. */
export const entregados: Relacion = async (libros) => {
  const facturas = await libros.porId("cartera_facturas");
  const rotas: string[] = [];
  for (const pedido of await libros.todos("pedidos")) {
    const { id, estado = "", registroEntrega: registro, creditoUsar } = pedido;
    if (!registro || !["ENTREGADO", "PARCIAL"].includes(estado)) continue;
    const porCobrar = calcularTotalACobrar(pedido, registro.items);
    const { monto } = registro.recaudo;
    // An order on credit needs an invoice with a delivery date, whatever was collected. Any other
    // must have collected exactly what its delivered items cost: 90,000 out of 100,000 is
    // reported, and so is 110,000.
    if (creditoUsar === true) {
      if (!facturas.get(id)?.fechaEntrega) rotas.push(`El pedido a crédito ${id} se entregó y no se debe.`);
    } else if (!iguales(monto, porCobrar)) {
      rotas.push(`Por el pedido ${id} se cobraron ${monto} de ${porCobrar}, y el resto no se debe.`);
    }
  }
  return rotas;
};

/**
 * Reported money is set aside on its invoice while it waits, and confirmed where it is a payment in force: whoever has
 * reported what isn't there has to know it.
 */
export const reportados: Relacion = async (libros) => {
  const reportes = await libros.todos("cartera_reportes");
  const abonos = (await libros.todos("cartera_abonos")).filter(({ anulado }) => !anulado);
  // Leads from a report to the payment in force that came of it. Payments without a report share
  // one key that no report id looks up.
  const abonoDe = new Map(abonos.map(({ id, reporteId }) => [reporteId, id]));
  const enEspera = sumarPor(
    reportes.filter(({ estado }) => estado === "PENDIENTE"),
    ({ pedidoId }) => pedidoId,
    ({ importe }) => importe,
  );
  // Only reports still pending count here, so confirming one must also lower the amount set aside
  // on its invoice.
  const apartados = (await libros.todos("cartera_facturas"))
    .filter(({ id, reportadoPendiente }) => !iguales(reportadoPendiente, enEspera.get(id) ?? 0))
    .map(({ id }) => `La factura ${id} no aparta el dinero que espera confirmación.`);
  const sueltos = reportes
    .filter(({ id, estado, abonoId }) => (estado === "CONFIRMADO" ? abonoId : "") !== (abonoDe.get(id) ?? ""))
    .map(({ id, estado }) => `El reporte ${id} está ${estado}, y su abono dice otra cosa.`);
  return [...apartados, ...sueltos];
};

/** Nobody has it in his calendar to ask for money that a client has paid, or given to a seller. */
export const cobranza: Relacion = async (libros) => {
  const abiertas = new Set((await libros.todos("crm_actividades")).filter(estaAbierta).map(({ id }) => id));
  const facturas = await libros.todos("cartera_facturas");
  const gestiones = await libros.todos("cartera_gestiones");
  // A collection step matters only while the calendar activity derived from its id is open;
  // finished ones ask for nothing.
  const porFactura = agruparPor(
    gestiones.filter((una) => pideDinero(una) && abiertas.has(actividadDeGestion(una.id))),
    ({ pedidoId }) => pedidoId,
  );
  const recordatorios = [...abiertas].filter((id) => id.startsWith("cobranza_"));
  return facturas.flatMap((factura) => {
    const { id, pedidoId, estado } = factura;
    const vencimiento = vencimientoPorCobrar(factura);
    // Reminder ids begin with their order and due date. If the date moves from the 5th to the
    // 12th, an open reminder for the 5th is left over; if nothing is due any more, every open one
    // of that order is.
    const sobran = recordatorios.filter(
      (tarea) =>
        tarea.startsWith(tareasDeVencimiento(pedidoId)) &&
        (vencimiento === "" || !tarea.startsWith(tareasDeVencimiento(pedidoId, vencimiento))),
    );
    // What isn't delivered yet will be owed.
    const pedido = vencimiento === "" && estado !== "RESERVADO" ? (porFactura.get(id) ?? []) : [];
    return [...sobran, ...pedido.map((gestion) => gestion.id)].map(
      (tarea) => `${tarea} pide dinero por la factura ${id}, que ya no lo debe.`,
    );
  });
};

/**
 * Shared key of the sums by client, for invoices as well as both kinds of movements.
 */
function deCliente({ clienteId }: { clienteId: string }): string {
  return clienteId;
}
