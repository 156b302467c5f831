/*
 * Shows the form that corrects one payment and sends the correction. The fields start from the
 * payment as it was read, and the first submission freezes them, with a request id, into one
 * request kept in state. While that request is kept, the form is locked and its button sends the
 * very same request again; a final refusal releases it for another attempt. Success hands control
 * back through alTerminar, while cancelling first passes the guard for unsaved work.
 */
import { useState } from "react";
import { medioEnviado } from "#domain/cartera/cobros";
import type { AbonoEditable, MedioCobro } from "#domain/cartera/consultas";
import { formatCopExacto } from "#domain/dinero";
import type { ServerFunctions } from "#domain/funciones";
import { editarAbonoCliente, isFinalRefusal, newClientRequestId } from "../../services";
import { mensajeErrorCartera } from "../../services/cartera/errores";
import { invalidarCacheCartera } from "../../services/cartera/preparar";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { Aviso } from "../../ui/forms/Aviso";
import { showSuccess } from "../../ui/notifier";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { Formulario } from "../piezas/Formulario";
import { MedioDeCobro } from "../piezas/MedioDeCobro";
import { CampoMotivo } from "./CampoMotivo";
import styles from "./cobros.module.css";

interface Props {
  abono: AbonoEditable;
  alCerrar: () => void;
  /**
   * Runs once the correction has succeeded, whereas alCerrar leaves the payment as it was.
   */
  alTerminar: () => void;
}

/** Corrects a payment. Once sent, the same correction is verified until the server says what became of it. */
export function EditarAbono({ abono, alCerrar, alTerminar }: Props) {
  const { ocupado, ejecutar } = useMesa();
  const [importe, setImporte] = useState(abono.importe);
  // State without a setter keeps one object for the life of the form. The check for unsaved work
  // compares by identity, so an object built on each render would make an untouched form look
  // changed.
  const [guardado] = useState<MedioCobro>(() => {
    const { metodo, banco, observacion } = abono;
    return { metodo, banco, observacion };
  });
  const [medio, setMedio] = useState(guardado);
  const [motivo, setMotivo] = useState("");
  const [enviada, setEnviada] = useState<ServerFunctions["editarAbonoCliente"]["request"] | null>(null);
  const [error, setError] = useState("");
  const dejar = useUnsavedWork(
    (medio !== guardado || importe !== abono.importe || motivo) && { medio, motivo },
  );

  function guardarEdicionAbono() {
    const { id, revision, revisionCobro } = abono;
    // A kept request wins over the fields, so a retry carries the same requestId, amount and
    // reason. A new id after a lost answer would present the same correction as another one.
    const solicitud = enviada ?? {
      id,
      revision,
      revisionCobro,
      importe,
      ...medioEnviado(medio),
      motivo: motivo.trim(),
      requestId: newClientRequestId(),
    };
    setEnviada(solicitud);
    setError("");
    return ejecutar({
      hacer: () => editarAbonoCliente(solicitud),
      alLograr: () => {
        alTerminar();
        invalidarCacheCartera();
        showSuccess("Abono actualizado.");
      },
      alFallar: (fallo) => {
        // Any other failure leaves the request in place, because the server may have applied it
        // before the answer was lost.
        if (isFinalRefusal("editarAbonoCliente", fallo)) setEnviada(null);
        setError(mensajeErrorCartera(fallo));
      },
    });
  }

  return (
    <Apartado
      superficie
      etiqueta="Editar abono"
      titulo={`Editar abono · ${abono.facturaNum}`}
      detalle={`Importe máximo: ${formatCopExacto(abono.maximo)}`}
    >
      <Formulario
        etiqueta="Editar abono"
        ocupado={ocupado}
        bloqueado={enviada !== null}
        boton={textoDelBoton(ocupado, enviada !== null)}
        alCancelar={() => dejar(alCerrar)}
        alEnviar={guardarEdicionAbono}
        cabecera={
          abono.reciboCompartido && (
            <p className={styles.pendiente}>
              La forma de pago, el banco y la observación se aplican al recibo completo.
            </p>
          )
        }
        pie={error && <Aviso>{error}</Aviso>}
      >
        <CampoImporte
          etiqueta="Importe *"
          autoFocus
          required
          min={0.01}
          max={abono.maximo}
          value={importe}
          onValueChange={setImporte}
        />
        <MedioDeCobro medio={medio} onChange={setMedio} />
        <CampoMotivo etiqueta="Motivo de la edición *" value={motivo} onValueChange={setMotivo} />
      </Formulario>
    </Apartado>
  );
}

/**
 * Being busy comes first: during a send both flags are true and the button says that it is saving.
 * Only afterwards does a kept request turn it into a verification.
 */
function textoDelBoton(ocupado: boolean, enviada: boolean): string {
  if (ocupado) return "Guardando…";
  return enviada ? "Verificar edición" : "Guardar cambios";
}
