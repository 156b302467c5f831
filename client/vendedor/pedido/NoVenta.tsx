/*
 * Shows a dialog that asks why a client bought nothing and registers the visit. The visit is first
 * stored in noVentas on the phone, then sent. Success removes it from there and hands the server's
 * visit to alRegistrar. A failure that leaves the outcome open keeps it stored and hands over
 * null, while any other failure removes it and leaves the form open with the error.
 */
import { useState } from "react";
import type { OpcionMaestro } from "#domain/configuracion/maestros";
import { diaEnBogota, horaEnBogota } from "#domain/tiempo";
import { tryNetworkNow } from "../../base/network";
import { serverNow, type Visita } from "../../data";
import { leavesOutcomeOpen, newClientRequestId, registrarNoVenta } from "../../services";
import { CampoArea } from "../../ui/fields/CampoArea";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { Aviso } from "../../ui/forms/Aviso";
import { AdminModal } from "../../ui/frames/AdminModal";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showSuccess, showWarning } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { enSusManos } from "./enviarListas";
import { noVentas } from "./noVentas";
import styles from "./pedido.module.css";

interface Props {
  cliente: { codigo: string; nombre: string };
  /**
   * The name of the reason is what gets sent, not its id. With an empty list the reason is typed
   * freely instead.
   */
  motivos: readonly OpcionMaestro[];
  /** Null while only this phone knows the visit. */
  alRegistrar: (visita: Visita | null) => void;
  alCerrar: () => void;
}

/** The client was visited and bought nothing: the office should know why. */
export function NoVenta({ cliente, motivos, alRegistrar, alCerrar }: Props) {
  // Created once per dialog, so a second attempt after an error carries the same id as the first.
  const [requestId] = useState(newClientRequestId);
  const [motivo, setMotivo] = useState("");
  const [comentario, setComentario] = useState("");
  const [enviando, setEnviando] = useState(false);
  const [error, setError] = useState("");
  // With both fields empty this is an empty string, so there is nothing to guard.
  useUnsavedWork((motivo || comentario) && { motivo, comentario });
  const leaveSaved = useLeaveSaved();

  async function registrar() {
    if (motivo.trim() === "") return setError("Indica por qué no hubo venta.");
    setEnviando(true);
    setError("");
    // Day and hour come from one reading of the clock; two readings around midnight could join the
    // old day to the new hour.
    const ahora = serverNow();
    const cuando = { fecha: diaEnBogota(ahora), hora: horaEnBogota(ahora) };
    const noVenta = { clienteId: cliente.codigo, motivo, comentario, requestId, ...cuando };
    enSusManos.add(requestId);
    // Stored before sending, so that the visit outlives an app closed halfway. The result says
    // whether it can wait on the phone.
    const puedeEsperar = noVentas.guardar({ ...noVenta, clienteNombre: cliente.nombre });
    try {
      const visita = await registrarNoVenta(noVenta);
      noVentas.olvidar(noVenta);
      showSuccess("Visita sin venta registrada.");
      terminar(visita);
    } catch (fallo) {
      // Finally would release it too, but only after tryNetworkNow had been called; here the id is
      // already free by then.
      enSusManos.delete(requestId);
      // Both are needed: a visit that couldn't be stored has nowhere to wait, and a definite
      // refusal wouldn't change by waiting.
      if (puedeEsperar && leavesOutcomeOpen(fallo)) {
        showWarning("Sin señal: la visita queda en tu teléfono y se envía sola.");
        terminar(null);
        // Perhaps only the answer was lost.
        tryNetworkNow();
        return;
      }
      noVentas.olvidar(noVenta);
      setError(mensajeDeError(fallo));
      // Only this path enables the form again. The others end in alRegistrar, and until the parent
      // closes the dialog the button stays disabled against a second press.
      setEnviando(false);
    } finally {
      enSusManos.delete(requestId);
    }
  }

  /** The visit is stored wherever its seller is by now. */
  function terminar(visita: Visita | null) {
    // First the typed text stops counting as unsaved, then the parent is told, which may close the
    // dialog or change the screen.
    leaveSaved(() => undefined);
    alRegistrar(visita);
  }
  return (
    <AdminModal
      open
      onClose={() => !enviando && alCerrar()}
      title="No venta"
      subtitle={cliente.nombre}
      maxWidth="420px"
      useSheetMobile
    >
      <fieldset className={styles.formulario} disabled={enviando}>
        {motivos.length > 0 ? (
          <CampoSeleccion
            etiqueta="¿Por qué no compró? *"
            value={motivo}
            onValueChange={setMotivo}
            opciones={[
              { valor: "", etiqueta: "Elige el motivo" },
              ...motivos.map(({ nombre }) => ({ valor: nombre, etiqueta: nombre })),
            ]}
          />
        ) : (
          <CampoArea
            etiqueta="¿Por qué no compró? *"
            rows={2}
            maxLength={500}
            value={motivo}
            onValueChange={setMotivo}
          />
        )}
        <CampoArea
          etiqueta="Comentario"
          rows={3}
          maxLength={1000}
          value={comentario}
          onValueChange={setComentario}
        />
        {error && <Aviso>{error}</Aviso>}
        <BotonAccion
          principal
          tono="azul"
          className={styles.ancho}
          disabled={enviando}
          onClick={() => void registrar()}
        >
          {enviando ? "Registrando…" : "Registrar no venta"}
        </BotonAccion>
      </fieldset>
    </AdminModal>
  );
}
