/*
 * Holds one payment spread over several invoices and sends it. Typed amounts are kept by invoice,
 * but a payment still waiting for confirmation overrides the amounts and the means that are shown.
 * Collecting sends that pending payment again or builds a new one, and the request is kept so that
 * its id outlives a lost answer. After a failure, whether it is still kept decides if typed
 * amounts are cleared or given back.
 */
import { useState } from "react";
import { medioEnviado } from "#domain/cartera/cobros";
import type { FilaFactura, MedioCobro } from "#domain/cartera/consultas";
import { formatCopCentavos, sumarPesos } from "#domain/dinero";
import { isFinalRefusal, newClientRequestId, registrarCobroGrupo, sendKept } from "../../services";
import { mensajeErrorOperacion } from "../../services/cartera/errores";
import { invalidarCacheCartera } from "../../services/cartera/preparar";
import {
  cobroGrupoPendiente,
  leerCobroGrupoPendiente,
  type SolicitudCobroGrupo,
} from "../../services/cartera/solicitudes";
import { showSuccess, showWarning } from "../../ui/notifier";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { useMesa } from "../mesa";
import { EN_EFECTIVO } from "../piezas/MedioDeCobro";

/**
 * A payment while it is spread over invoices. One whose answer was lost, here or in another window, stands in the place
 * of what is typed until it has been verified.
 */
export function useCobroGrupo(
  { clienteId, promesaId, cliente }: { clienteId: string; promesaId: string; cliente: string },
  facturas: readonly FilaFactura[] | undefined,
) {
  const { ejecutar, cobroPendiente: pendiente } = useMesa();
  const [importes, setImportes] = useState<Readonly<Record<string, number>>>({});
  const [medio, setMedio] = useState<MedioCobro>(EN_EFECTIVO);
  /** With the name of who paid: a payment that was left unverified may be another client's than the chosen one. */
  const [recibo, setRecibo] = useState<{ texto: string; cliente: string } | null>(null);

  // Goes by the invoices listed, not by what was typed: with A at 500, B at 0 and C untouched only
  // A is sent, and an amount for an invoice no longer listed is left out.
  const escritas = (facturas ?? []).flatMap(({ pedidoId }) => {
    const importe = importes[pedidoId] ?? 0;
    return importe > 0 ? [{ pedidoId, importe }] : [];
  });
  const aplicaciones = pendiente?.aplicaciones ?? escritas;
  const total = sumarPesos(aplicaciones.map(({ importe }) => importe));
  useUnsavedWork(escritas.length > 0 && importes);

  const cobroNuevo = (): SolicitudCobroGrupo => ({
    clienteId,
    requestId: newClientRequestId(),
    ...(promesaId && { promesaId }),
    ...medioEnviado(medio),
    aplicaciones: escritas,
  });

  function cobrar() {
    // The pending payment goes out with its own requestId; a new id could collect the same money
    // twice.
    const request = pendiente ?? cobroNuevo();
    return ejecutar({
      hacer: () =>
        sendKept({
          request,
          keeper: cobroGrupoPendiente,
          send: registrarCobroGrupo,
          isFinal: (error) => isFinalRefusal("registrarCobroGrupo", error),
          busyText: "Hay un cobro pendiente de confirmación. Revísalo desde Cartera antes de registrar otro.",
        }),
      alLograr: ({ numero, importe }) => {
        // Amounts typed beside a pending payment were not part of it, so confirming that one
        // leaves them.
        if (!pendiente) setImportes({});
        setRecibo({ texto: `${numero} · ${formatCopCentavos(importe)}`, cliente });
        invalidarCacheCartera();
        showSuccess("Cobro confirmado. Se actualizaron los saldos y el cupo disponible.");
      },
      alFallar: (error) => {
        showWarning(mensajeErrorOperacion(error));
        // Read from the store, because pendiente is still the value from the render in which the
        // button was pressed.
        const conservado = leerCobroGrupoPendiente()?.requestId === request.requestId;
        // What was sent is no longer typed: it would be collected twice once another window has verified it.
        if (!pendiente && conservado) setImportes({});
        // A pending payment that is no longer kept returns to the fields, so 300 for A and 200 for
        // B can be corrected and sent anew. It must be this client's, and must not overwrite
        // amounts already typed.
        if (pendiente && !conservado && pendiente.clienteId === clienteId && escritas.length === 0) {
          setImportes(
            Object.fromEntries(pendiente.aplicaciones.map(({ pedidoId, importe }) => [pedidoId, importe])),
          );
          setMedio(pendiente);
        }
      },
    });
  }

  return {
    medio: pendiente ?? medio,
    setMedio,
    recibo,
    total,
    cobrar,
    aplicado: (pedidoId: string) =>
      pendiente
        ? (pendiente.aplicaciones.find((una) => una.pedidoId === pedidoId)?.importe ?? 0)
        : (importes[pedidoId] ?? 0),
    aplicar: (pedidoId: string, importe: number) =>
      setImportes((antes) => ({ ...antes, [pedidoId]: importe })),
    // Clears only what was typed; a pending payment stays until it is resolved.
    limpiar: () => {
      setImportes({});
      setMedio(EN_EFECTIVO);
    },
  };
}
