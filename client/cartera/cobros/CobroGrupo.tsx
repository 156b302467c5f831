/*
 * Spreads one payment over a client's open invoices, in a table with an amount field in each row.
 * `useFacturasPorCobrar` brings the rows; `useCobroGrupo` holds amounts, means of payment, total
 * and receipt, and does the collecting. This component joins the two and locks the fields. While a
 * payment awaits its answer, the same form serves to verify it, whichever client is chosen.
 */
import { estaPorCobrar } from "#domain/cartera/cobros";
import type { FilaFactura } from "#domain/cartera/consultas";
import { nombreALaVista } from "#domain/clientes/cliente";
import { formatCopCentavos } from "#domain/dinero";
import { diaEscrito } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import { mensajeErrorOperacion } from "../../services/cartera/errores";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { enterGoesOn } from "../../ui/forms/enterGoesOn";
import { Falla } from "../../ui/lists/Falla";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { VerMas } from "../../ui/lists/VerMas";
import { claveDeCliente, useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { Formulario } from "../piezas/Formulario";
import { MedioDeCobro } from "../piezas/MedioDeCobro";
import styles from "./cobros.module.css";
import { useCobroGrupo } from "./useCobroGrupo";
import { useFacturasPorCobrar } from "./useFacturasPorCobrar";

/**
 * An error rather than a plain text, because it takes the place of the list's own error and goes
 * through `mensajeErrorOperacion` like that one.
 */
const PROMESA_CERRADA = new Error("La promesa seleccionada ya no está disponible para este cliente.");

/**
 * What a client pays at once, spread over his invoices. With a promise only its own invoice is offered, and the payment
 * counts for it.
 */
export function CobroGrupo({ clienteId, promesaId }: { clienteId: string; promesaId: string }) {
  const { clientes, ocupado, cobroPendiente: pendiente } = useMesa();
  const { has } = usePermissions();
  const lista = useFacturasPorCobrar(clienteId, promesaId);
  const puedeCobrar = has("contabilidad:registrar_cobros");
  // Locks the amounts, not the button: a pending payment still has to be verified from this form.
  const bloqueado = ocupado || pendiente !== null;

  /** Whose payment this is: an unverified one may be another client's than the chosen one. */
  const quienPaga = pendiente?.clienteId ?? clienteId;
  // Stays undefined if the payer isn't among the clients at hand; the heading then goes without a
  // name, and the payment can be verified all the same.
  const cliente = clientes.find((uno) => claveDeCliente(uno) === quienPaga);

  // Undefined means that the rows haven't been read, an empty array that none of them can be
  // collected. The messages below tell the two apart, so this must not fall back to an empty
  // array.
  const facturas = lista.filas?.filter(({ estado }) => estaPorCobrar(estado));
  // Gets the same filtered invoices that the table shows, so that amounts and rows speak of the
  // same ones.
  const cobro = useCobroGrupo({ clienteId, promesaId, cliente: nombreALaVista(cliente) }, facturas);
  const { total, recibo } = cobro;
  // Whoever has just collected a promise in full finds it closed, and reads his receipt.
  const fallo = lista.promesaCerrada && !recibo ? PROMESA_CERRADA : lista.error;

  const columnas: Columna<FilaFactura>[] = [
    { titulo: "Factura", principal: true, celda: ({ facturaNum, pedidoId }) => facturaNum || pedidoId },
    { titulo: "Vencimiento", celda: ({ vencimiento }) => diaEscrito(vencimiento) },
    {
      titulo: "Pendiente",
      importe: true,
      // Reported money is told beneath the balance and not taken off it: with 100 owed and 30
      // reported the cell shows 100 and then 30, and the field beside it still takes up to 100.
      celda: ({ saldoPendiente, reportadoPendiente }) => (
        <>
          {formatCopCentavos(saldoPendiente)}
          {reportadoPendiente > 0 && (
            <span className={styles.detalle}>Por confirmar: {formatCopCentavos(reportadoPendiente)}</span>
          )}
        </>
      ),
    },
    {
      titulo: "Valor a abonar",
      derecha: true,
      // Amounts are found by `pedidoId`, not by the position of the row, so they stay with their
      // invoice when further pages add rows or the order changes.
      celda: ({ facturaNum, pedidoId, saldoPendiente }) => (
        <CampoImporte
          className={styles.importe}
          data-control-size="standard"
          aria-label={`Importe para ${facturaNum || pedidoId}`}
          placeholder="0"
          emptyZero
          min={0}
          max={saldoPendiente}
          disabled={bloqueado || !puedeCobrar}
          // The next invoice may have its part, too.
          onKeyDown={enterGoesOn}
          value={cobro.aplicado(pedidoId)}
          onValueChange={(importe) => cobro.aplicar(pedidoId, importe)}
        />
      ),
    },
  ];

  // The rows are the chosen client's. If the pending payment is client "A"'s while "B" is chosen,
  // the table is left out, for beneath A's name it would show B's invoices. It is also left out
  // when there are no rows.
  const tabla = quienPaga === clienteId && facturas && facturas.length > 0 && (
    <Tabla etiqueta="Facturas para aplicar el cobro" columnas={columnas} filas={facturas} />
  );
  // With the right to collect, a pending payment brings up the form even without a table or a
  // chosen client, and a total of 0 doesn't block its button; a new payment needs a total above 0.
  // Without that right the table stands alone, its fields disabled.
  return (
    <Apartado superficie titulo="Registrar cobro" detalle={cliente && nombreALaVista(cliente)}>
      {!clienteId && !pendiente && <Vacia>Selecciona un cliente para aplicar un cobro a sus facturas.</Vacia>}
      {fallo !== undefined && (
        <Falla texto={mensajeErrorOperacion(fallo)} boton="Reintentar consulta" alReintentar={lista.retry} />
      )}
      {clienteId && lista.loading && !facturas && <Vacia>Consultando las facturas…</Vacia>}
      {facturas?.length === 0 && (
        <Vacia>No hay facturas entregadas pendientes de cobro en esta página.</Vacia>
      )}
      {puedeCobrar && (tabla || pendiente) ? (
        <Formulario
          etiqueta="Registrar cobro"
          ocupado={ocupado}
          bloqueado={pendiente !== null}
          boton={pendiente ? "Verificar cobro" : "Confirmar cobro"}
          botonBloqueado={!pendiente && total <= 0}
          alCancelar={pendiente ? undefined : cobro.limpiar}
          alEnviar={cobro.cobrar}
          cabecera={
            <>
              {pendiente && !ocupado && (
                <p className={styles.pendiente} role="status">
                  Hay un cobro pendiente de confirmar. Se verificará la misma solicitud para evitar
                  duplicados, aunque cambies de cliente.
                </p>
              )}
              {tabla}
            </>
          }
          pie={
            <p className={styles.total}>
              Total a aplicar: <strong>{formatCopCentavos(total)}</strong>
            </p>
          }
        >
          <MedioDeCobro medio={cobro.medio} onChange={cobro.setMedio} />
        </Formulario>
      ) : (
        tabla
      )}
      <VerMas texto="Más facturas" lista={lista} bloqueado={ocupado} />
      {recibo && (
        <p className={styles.recibo} role="status">
          Recibo: <strong>{recibo.texto}</strong> de {recibo.cliente}
        </p>
      )}
    </Apartado>
  );
}
