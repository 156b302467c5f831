import { sumarPor } from "#domain/kpi/sumas";
import { CUENTA_CLIENTES } from "#domain/tesoreria/registros";
import { iguales, type Relacion } from "./libros";

/** The treasury has received what was collected at doors and in receivables, and nothing of what was taken back. */
export const dinero: Relacion = async (libros) => {
  const movimientos = await libros.todos("tesoreria_movimientos");
  const recibido = sumarPor(
    movimientos.filter(({ origen }) => origen !== "POS"),
    ({ documentoId }) => documentoId,
    ({ cuentaHaber, importe }) => (cuentaHaber === CUENTA_CLIENTES ? importe : -importe),
  );
  const rotas = movimientos
    .filter(({ importe }) => !(importe > 0))
    .map(({ id, importe }) => `El movimiento ${id} es de ${importe}.`);
  const comparar = (documentoId: string, importe: number) => {
    const entro = recibido.get(documentoId) ?? 0;
    recibido.delete(documentoId);
    if (!iguales(entro, importe)) rotas.push(`Por ${documentoId} entraron ${entro}, no ${importe}.`);
  };

  const abonos = await libros.todos("cartera_abonos");
  // What a client on credit paid at the door stands in the entries of its delivery, and may be corrected or voided.
  const enLaPuerta = sumarPor(
    abonos.filter(({ anulado, origen }) => !anulado && origen === "ENTREGA"),
    ({ pedidoId }) => pedidoId,
    ({ importe }) => importe,
  );
  const pedidos = await libros.todos("pedidos");
  const enVigor = new Map(pedidos.map((pedido) => [pedido.registroEntrega?.id, pedido]));
  // The record of a visit keeps what was sent; the office may have corrected it since, on the order.
  for (const { id } of await libros.todos("registros_entregas")) {
    const pedido = enVigor.get(id);
    const cobrado = pedido?.creditoUsar ? enLaPuerta.get(pedido.id) : pedido?.registroEntrega?.recaudo.monto;
    comparar(id, cobrado ?? 0);
  }
  for (const abono of abonos) {
    if (abono.origen !== "ENTREGA") comparar(abono.id, abono.anulado ? 0 : abono.importe);
  }
  return [...rotas, ...[...recibido.keys()].map((id) => `Entró dinero por ${id}, que no existe.`)];
};
