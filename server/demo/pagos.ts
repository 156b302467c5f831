/*
 * Settles the purchase invoices that fall due on exactly the given day, in full or by half. Each
 * invoice gets its own write, which updates its balance and creates the matching provider payment
 * together.
 */
import { randomUUID } from "node:crypto";
import type { FacturaCompra } from "#domain/compras/facturaCompra";
import { aNumero } from "#domain/numero";
import { comoRegistro } from "#domain/registro";
import { aTextoIso, type Dia } from "#domain/tiempo";
import type { Empresa } from "./empresa";

/** Every third invoice is paid in two parts, the second one later. */
const EN_PARTES = 3;

/** Pays the providers what is due today. No function does it yet. */
export async function pagarVencidas(empresa: Empresa, dia: Dia): Promise<void> {
  const vencidas = await empresa.store.query({
    collection: "facturas_compra",
    filters: [{ field: "fechaVencimiento", operator: "==", value: dia }],
  });
  for (const { id, data } of vencidas) {
    const { estado, total = 0, proveedor, proveedorContactoId } = comoRegistro<FacturaCompra>(id, data);
    if (estado === "ANULADO") continue;
    // What follows the first three characters of the id decides: 12 is divisible by three and pays
    // half, 13 pays everything.
    const parte = aNumero(id.slice(3)) % EN_PARTES === 0 ? 0.5 : 1;
    // Only the payment is rounded and the balance is what remains, so both add up to the total:
    // 1001 gives 501 and 500.
    const monto = Math.round(total * parte);
    await empresa.escribir(empresa.usuario("contabilidad"), async (call) => {
      call.update("facturas_compra", id, {
        montoPagado: monto,
        saldoPendiente: total - monto,
        fechaUltimoAbono: aTextoIso(call.now),
        estado: monto < total ? "PARCIAL" : "PAGADO",
      });
      call.create("pagos_proveedores", randomUUID(), {
        fecha: dia,
        proveedor,
        proveedorContactoId,
        facturaCompraId: id,
        monto,
        wallet: "Bancos",
        estado: "APLICADO",
        creadoPorNombre: call.actor.nombre,
      });
    });
  }
}
