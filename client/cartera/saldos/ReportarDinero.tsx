/*
 * Shows the form that reports money received for an invoice, either as a new report or as the
 * check of one whose answer was lost. With a kept report the form is locked, shows that report's
 * amount and means of payment, and sends the same request again. Otherwise the request is built
 * from what is typed, starting from the whole amount still to be reported. The caller lends the
 * operation that runs the sending, and decides through the callbacks what is read anew or closed
 * afterwards.
 */
import { useState } from "react";
import { medioEnviado } from "#domain/cartera/cobros";
import { isFinalRefusal, leavesOutcomeOpen, newClientRequestId } from "../../services";
import { enviarReporteDinero } from "../../services/cartera/reporteDinero";
import { leerReporteDineroPendiente, type ReporteDinero } from "../../services/cartera/solicitudes";
import type { useOperacion } from "../../services/useOperacion";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { showSuccess, showWarning } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { Formulario } from "../piezas/Formulario";
import { EN_EFECTIVO, MedioDeCobro } from "../piezas/MedioDeCobro";
import { type FacturaPendiente, porReportar } from "./FacturasPendientes";
import styles from "./saldos.module.css";

interface Props {
  clienteId: string;
  /** Null for an invoice of another client, whose report is still to be verified. */
  factura: FacturaPendiente | null;
  /**
   * Non-null locks the form and goes out again unchanged; null means a new report made from the
   * fields.
   */
  pendiente: ReporteDinero | null;
  operacion: ReturnType<typeof useOperacion>;
  alVolver: () => void;
  alReportar: () => void;
  /** The server refused: the invoice is no longer as it is shown. */
  alRechazar: () => void;
}

const SE_ENVIA_SOLO =
  "Sin señal: el reporte queda en tu teléfono y se envía solo cuando cierres esta ventana.";
const NO_SE_SABE = "No se pudo confirmar el envío del reporte.";

/** Money that a seller has received for an invoice. It lowers no debt before the office has confirmed it. */
export function ReportarDinero({ clienteId, factura, pendiente, operacion, ...eventos }: Props) {
  const { alVolver, alReportar, alRechazar } = eventos;
  const { ocupado, ejecutar } = operacion;
  // Both the amount proposed and the upper limit. Without an invoice it is undefined and the field
  // gets no maximum.
  const maximo = factura ? porReportar(factura) : undefined;
  // Null means nobody has typed yet. A typed 0 is not null, so `??` keeps it below instead of
  // putting the proposal back.
  const [escrito, setEscrito] = useState<number | null>(null);
  const importe = pendiente?.importe ?? escrito ?? maximo ?? 0;
  // Read at the first render only, so another pending report needs a fresh mount; the caller sees
  // to it with a `key`.
  const [medio, setMedio] = useState(pendiente ?? EN_EFECTIVO);
  // The means is compared by identity with EN_EFECTIVO. A pending report is never unsaved work, as
  // it is already kept.
  const dejar = useUnsavedWork(
    !pendiente && (escrito !== null || medio !== EN_EFECTIVO) && { importe, medio },
  );
  const salir = () => dejar(alVolver);

  const reporteNuevo = (): ReporteDinero => ({
    pedidoId: factura?.pedidoId ?? "",
    clienteId,
    importe,
    ...medioEnviado(medio),
    requestId: newClientRequestId(),
  });
  function enviarReporteCobro() {
    // The kept request goes first, with its own requestId: a new id would make the retry look like
    // a second payment.
    const request = pendiente ?? reporteNuevo();
    return ejecutar({
      hacer: () => enviarReporteDinero(request),
      alLograr: (comoQuedo) => {
        alReportar();
        showSuccess(comoQuedo);
      },
      alFallar: (error) => {
        // A refusal has the invoices read anew, but doesn't end the handling: the message below is
        // still shown.
        if (isFinalRefusal("reportarCobroCliente", error)) alRechazar();
        // Its answer was lost: from now on it is the pending one, and no longer what is typed.
        const queda = leerReporteDineroPendiente()?.requestId === request.requestId;
        // Only a new report leaves its form here. A retry already stands in the form of the
        // pending one.
        if (!pendiente && queda) alVolver();
        // The promise that it sends itself holds only while the report is kept and its outcome
        // open; otherwise the error speaks.
        if (queda && leavesOutcomeOpen(error)) showWarning(SE_ENVIA_SOLO);
        else showWarning(error instanceof Error ? error.message : NO_SE_SABE);
      },
    });
  }

  // The pending report is read without a client, so it may turn up while another client is open.
  const deOtro = pendiente !== null && pendiente.clienteId !== clienteId;
  return (
    <Formulario
      etiqueta="Reportar dinero recibido"
      ocupado={ocupado}
      bloqueado={pendiente !== null}
      boton={textoDelBoton(ocupado, pendiente !== null)}
      alCancelar={pendiente ? undefined : salir}
      alEnviar={enviarReporteCobro}
      cabecera={
        <div className={styles.cabecera}>
          {!pendiente && (
            <BotonAccion disabled={ocupado} onClick={salir}>
              Volver a las facturas
            </BotonAccion>
          )}
          <h4>{pendiente ? "Verificar el envío del reporte pendiente" : "Reportar dinero recibido"}</h4>
          <p>
            Factura {factura?.facturaNum || pendiente?.pedidoId}
            {deOtro && " · corresponde a otro cliente"}
          </p>
        </div>
      }
      pie={
        <p className={styles.detalle}>
          El dinero quedará por confirmar. Administración lo aplicará a la factura al verificar el cobro.
        </p>
      }
    >
      <CampoImporte
        etiqueta="Importe recibido *"
        required
        emptyZero
        min={0.01}
        max={maximo}
        propuesto={escrito === null}
        onFocus={({ target }) => escrito === null && target.select()}
        value={importe}
        onValueChange={setEscrito}
      />
      <MedioDeCobro medio={medio} onChange={setMedio} etiquetaObservacion="Comprobante u observación" />
    </Formulario>
  );
}

/**
 * Being busy outranks the rest, so a retry under way reads "Verificando…" too.
 */
function textoDelBoton(ocupado: boolean, pendiente: boolean): string {
  if (ocupado) return "Verificando…";
  return pendiente ? "Verificar envío" : "Enviar reporte";
}
