/*
 * Records the running expenses of the demo company and the weekly pay of its delivery people. On a
 * given day jornada selects the expenses that are due and, once a week in the latest month, adds a
 * payment of finished routes. Both kinds end up in gastos_generales, written in the name of
 * accounting. Paid routes are marked, which keeps a later week from paying them again.
 */
import { randomUUID } from "node:crypto";
import type { ManifiestoEntrega } from "#domain/entregas/registros";
import { CATEGORIA_PAGO_ENTREGADOR, CUENTA_PAGO_ENTREGADOR } from "#domain/entregas/tarifa";
import type { GastoGeneral } from "#domain/gastos/gasto";
import { aNumero } from "#domain/numero";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { type Dia, diasEntre } from "#domain/tiempo";
import { corregirGastos, pagoDeRuta, pedidosDeRuta } from "../../steps/manifiestos";
import type { CrearCapitulo } from "../capitulo";
import { PRESTADORES } from "../datos/clientes";
import { AL_PROVEEDOR, type FilaGasto, GASTOS, GASTOS_DIAS } from "../datos/gastos";
import type { Empresa } from "../empresa";

const PAGO_ENTREGADORES_DIAS = 30;

/** What the company spends besides its goods, and what it pays for deliveries. */
export const gastos: CrearCapitulo = (empresa) => ({
  jornada(dia) {
    const hace = diasEntre(dia, empresa.hoy);
    if (hace > GASTOS_DIAS) return [];
    // The position in the list shifts the day, so that expenses with the same interval don't all
    // fall together: the row at position 4 with an interval of 30 is due 4, 34 and 64 days ago.
    const deHoy = GASTOS.filter(([, , , , , , cadaDias], i) => hace % cadaDias === i % cadaDias);
    const pagos = deHoy.map((gasto, i) => ({
      hora: `10:${10 + i}`,
      ocurrir: () => anotar(empresa, gasto, dia),
    }));
    // Payments to delivery people fall 1, 8, 15, 22 and 29 days ago.
    if (hace > PAGO_ENTREGADORES_DIAS || hace === 0 || hace % 7 !== 1) return pagos;
    return [...pagos, { hora: "17:45", ocurrir: () => pagarEntregadores(empresa, dia) }];
  },
});

async function anotar(
  empresa: Empresa,
  [concepto, codigoCuentaContable, cuentaContable, aQuien, desde, hasta, , wallet]: FilaGasto,
  fecha: Dia,
): Promise<void> {
  const { proveedores } = empresa.datos;
  // Expenses for a provider rotate through the providers by day; others look up their payee by
  // code. If none is found, both the code and the name stay empty.
  const [beneficiarioContactoId = "", beneficiario = ""] =
    aQuien === AL_PROVEEDOR
      ? (proveedores[diasEntre(fecha, empresa.hoy) % proveedores.length] ?? [])
      : (PRESTADORES.find(([codigo]) => codigo === aQuien) ?? []);
  // Amounts are rounded to hundreds: 84,260 becomes 84,300.
  const monto = Math.round(empresa.azar.entre(desde, hasta) / 100) * 100;
  await empresa.escribir(empresa.usuario("contabilidad"), async (call) =>
    call.create("gastos_generales", randomUUID(), {
      fecha,
      concepto,
      monto,
      codigoCuentaContable,
      cuentaContable,
      wallet,
      beneficiario,
      beneficiarioContactoId,
      nombreCuentaContable: cuentaContable,
      categoriaGastoOriginal: cuentaContable,
      observacion: "",
      creadoPorNombre: call.actor.nombre,
    } satisfies GastoGeneral),
  );
}

/** Once a week the routes that were closed since are paid, each as an expense. */
async function pagarEntregadores(empresa: Empresa, dia: Dia): Promise<void> {
  await empresa.escribir(empresa.usuario("contabilidad"), async (call) => {
    const cerrados = await call.query({
      collection: "manifiestos_entrega",
      filters: [{ field: "estado", operator: "==", value: "FINALIZADO" }],
    });
    for (const { id, data } of cerrados) {
      const manifiesto = comoRegistro<ManifiestoEntrega>(id, data);
      // The seven days include both ends, so a route of 8 days ago is in reach of the payment of
      // that day and of the one a week later. The mark decides that it is paid once.
      if (manifiesto.gastosPagados || diasEntre(aTexto(data.fecha), dia) > 7) continue;
      call.update("manifiestos_entrega", id, { gastosPagados: true });
      call.create("gastos_generales", randomUUID(), {
        ...CUENTA_PAGO_ENTREGADOR,
        fecha: dia,
        manifiestoId: id,
        beneficiario: manifiesto.entregadorNombre,
        wallet: "Caja general",
        concepto: `Pago entrega ${manifiesto.numeroManifiesto}`,
        categoriaGastoOriginal: CATEGORIA_PAGO_ENTREGADOR,
        creadoPorNombre: call.actor.nombre,
      } satisfies GastoGeneral);
      const pedidos = await pedidosDeRuta(call, manifiesto);
      const baseValorRecaudo = aNumero(data.recaudoTotal);
      // This comes after the expense has been created, within the same write, and hands over the
      // pay worked out from the route, its orders and the money collected.
      await corregirGastos(call, manifiesto, pagoDeRuta(manifiesto, pedidos, { baseValorRecaudo }));
    }
  });
}
