/*
 * Adds an electronic invoice with a credit note to one delivered order, then deletes the stored
 * server requests. Both steps write straight to the store instead of calling functions, and both
 * work on what the days have left behind. The clearing reads the whole collection, so requests
 * made after it would stay.
 */
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import type { CrearCapitulo } from "../capitulo";
import type { Empresa } from "../empresa";

/** What rests on everything else. */
export const cierre: CrearCapitulo = (empresa) => ({
  async cerrar() {
    await facturarElectronicamente(empresa);
    await olvidarSolicitudes(empresa);
  },
});

/** One client asked for an electronic invoice, and had a part of it credited afterwards. */
async function facturarElectronicamente({ store }: Empresa): Promise<void> {
  const [guardado] = await store.query({
    collection: "pedidos",
    filters: [
      { field: "clienteId", operator: "==", value: "C042" },
      { field: "estado", operator: "==", value: "ENTREGADO" },
    ],
    orderBy: { field: "createdAt", direction: "desc" },
    limit: 1,
  });
  // Without a delivered order of this client there is nothing to invoice, and the closing goes on.
  if (!guardado) return;
  const { total = 0, facturaNum } = comoRegistro<Pedido>(guardado.id, guardado.data);
  // The total includes 19% tax: 119,000 gives a base of 100,000. The tax is taken as the
  // difference, so that base and tax add up to the total exactly despite the rounding.
  const baseTotal = Math.round(total / 1.19);
  // A tenth is credited: of 119,000 that is 11,900, which leaves a net balance of 107,100.
  const notaCreditoTotal = Math.round(total * 0.1);
  await store.commit(async (tx) =>
    tx.update("pedidos", guardado.id, {
      documentoElectronico: {
        numero: "SETP990000214",
        cufe: "9f2c41".repeat(16),
        baseTotal,
        ivaTotal: total - baseTotal,
        total,
        moneda: "COP",
        tipoOperacion: "Estándar",
        formaPago: "Crédito",
        medioPago: "Acuerdo mutuo",
        remision: facturaNum,
        proveedorTecnologico: "Operador propio",
        notaCreditoNumero: "NC118",
        notaCreditoTotal,
        notaCreditoEstado: "EMITIDA",
        notaCreditoError: "",
        saldoNeto: total - notaCreditoTotal,
      },
    }),
  );
}

/** No device holds a request of this company: nobody will ask for these answers again. */
async function olvidarSolicitudes({ store }: Empresa): Promise<void> {
  const solicitudes = await store.query({ collection: "solicitudes_servidor" });
  await store.commit(async (tx) => {
    for (const { id } of solicitudes) tx.delete("solicitudes_servidor", id);
  });
}
