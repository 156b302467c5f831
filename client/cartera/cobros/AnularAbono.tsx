/*
 * Asks for a reason and voids one payment with it. The text belongs to the caller, and passes
 * through `motivo` and `alEscribir`. `alCerrar` leaves without voiding; `alTerminar` tells the
 * caller that there is nothing more to void.
 */
import type { HistorialCredito } from "#domain/cartera/consultas";
import { formatCopExacto } from "#domain/dinero";
import { anularAbonoCliente, failureCode } from "../../services";
import { mensajeErrorCartera } from "../../services/cartera/errores";
import { invalidarCacheCartera } from "../../services/cartera/preparar";
import { showSuccess, showWarning } from "../../ui/notifier";
import { useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { Formulario } from "../piezas/Formulario";
import { CampoMotivo } from "./CampoMotivo";

interface Props {
  abono: HistorialCredito["movimientos"][number];
  motivo: string;
  alEscribir: (motivo: string) => void;
  alCerrar: () => void;
  alTerminar: () => void;
}

/** Takes a payment back. Sent once: a void that was made already is refused, and voids nothing else. */
export function AnularAbono({ abono, motivo, alEscribir, alCerrar, alTerminar }: Props) {
  const { ocupado, ejecutar } = useMesa();
  const importe = formatCopExacto(abono.importe);
  const anular = () =>
    ejecutar({
      hacer: () => anularAbonoCliente(abono.abonoId, motivo),
      // The client's debt has changed with the void, so the portfolio's cache is invalidated as
      // well; figures read before would still count the payment.
      alLograr: () => {
        alTerminar();
        invalidarCacheCartera();
        showSuccess("Abono anulado. La deuda del cliente se actualizó.");
      },
      alFallar: (fallo) => {
        // Voided already, by somebody else or by a first press whose answer was lost: nothing is left to do here.
        if (failureCode(fallo) === "functions/failed-precondition") alTerminar();
        // The warning appears in either case, also when the form has just been ended. After any
        // other failure the form stays open with its reason, and the void can be tried again.
        showWarning(mensajeErrorCartera(fallo));
      },
    });
  return (
    <Apartado
      superficie
      etiqueta={`Anular abono de ${importe}`}
      titulo={`Anular abono · ${abono.facturaNum || abono.pedidoId}`}
      detalle={`Importe del abono: ${importe}`}
    >
      <Formulario
        etiqueta={`Anular abono de ${importe}`}
        ocupado={ocupado}
        boton={ocupado ? "Anulando…" : "Confirmar anulación"}
        alCancelar={alCerrar}
        alEnviar={anular}
      >
        <CampoMotivo autoFocus etiqueta="Motivo de anulación *" value={motivo} onValueChange={alEscribir} />
      </Formulario>
    </Apartado>
  );
}
