/*
 * Edits one collection action and hands it to the side form for saving. What is shown is the
 * stored action with the typed changes laid over it, so a newer stored version can slide in
 * underneath without touching what was typed. On sending, day and hour are checked first, then the
 * fields go to a saver that lives as long as the form and remembers id, version and any save
 * without an answer. A promise also shows its amount and the invoice that it is about.
 */
import { useState } from "react";
import type { GestionCartera, GestionGuardada } from "#domain/cartera/consultas";
import { ESTADOS_GESTION, TIPOS_GESTION } from "#domain/cartera/gestiones";
import { formatCopCentavos } from "#domain/dinero";
import { diaEnBogota, esDia, esHora } from "#domain/tiempo";
import { serverNow } from "../../data";
import { newClientRequestId } from "../../services";
import { CampoArea } from "../../ui/fields/CampoArea";
import { CampoFecha } from "../../ui/fields/CampoFecha";
import { CampoHora } from "../../ui/fields/CampoHora";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { showWarning } from "../../ui/notifier";
import { useConsultaCartera } from "../consultas";
import { useMesa } from "../mesa";
import { opcionesDeResponsable } from "../piezas/usuarios";
import { FormularioLateral, type Guardar } from "./FormularioLateral";
import styles from "./gestiones.module.css";
import { guardadoDeGestion } from "./guardado";

/**
 * Each value is its own label. The handlers look the chosen text up in the same list again, which
 * gives it back its narrow type.
 */
const opciones = <Valor extends string>(valores: readonly Valor[]) =>
  valores.map((valor) => ({ valor, etiqueta: valor }));

/** A new collection action, or the next step of one. Null: a new one. */
export function FormularioGestion({
  gestion: guardada,
  alCerrar,
}: {
  gestion: GestionCartera | null;
  /**
   * Called after a successful save as well as when the form is left without one.
   */
  alCerrar: () => void;
}) {
  const { adminUsers, lugar, ocupado } = useMesa();
  // Read on the first render only: another `gestion` passed later would not show. The agenda
  // therefore gives each action its own key, which mounts a new form. After that the base changes
  // only through `setBase`, when a save finds that the stored action has moved on.
  const [base, setBase] = useState<GestionGuardada>(() => guardada ?? gestionNueva(lugar.clienteId));
  // Only the touched fields. A field that is typed back to its old value stays in here and still
  // counts as unsaved.
  const [cambios, setCambios] = useState<Partial<GestionGuardada>>({});
  // The order matters: changes come last and win. If somebody else moved the date while the detail
  // was being typed, the new date appears and the typed detail stays.
  const gestion = { ...base, ...cambios };
  /** Saving again what was sent before asks about the same save; a change makes another one of it. */
  const [requestId, setRequestId] = useState(newClientRequestId);
  // Made once and kept in state, because the saver holds the id, the version and the unanswered
  // save between attempts. Made anew on each render, it would forget a save whose answer was lost,
  // and the next one could create a second action.
  const [guardarGestion] = useState(() => guardadoDeGestion(guardada, setBase));

  function cambiar(cambio: Partial<GestionGuardada>) {
    // Builds on the changes of the current render, so fields that change together belong in one
    // call.
    setCambios({ ...cambios, ...cambio });
    // The saver compares this id with that of an unanswered save. The same id means that repeating
    // the old save is enough; a new one means that the old save is repeated first and the changed
    // action is sent after it.
    setRequestId(newClientRequestId());
  }

  function enviar(guardar: Guardar) {
    // Both must be valid, since the action is scheduled at that moment. Returning here sends
    // nothing and leaves the form open with its changes.
    if (!esDia(gestion.proximaFecha) || !esHora(gestion.proximaHora)) {
      return showWarning("Selecciona una fecha y hora válidas para el seguimiento.");
    }
    // Picked by name because the base may be a whole stored action, with its payment state and
    // collected amount, which are not part of what is saved. The version picked here doesn't
    // decide: the saver puts its own over it.
    const { version, clienteId, pedidoId, tipo, estado, detalle, responsable } = gestion;
    const { proximaFecha, proximaHora, importe } = gestion;
    const campos = { version, clienteId, pedidoId, tipo, estado, detalle, responsable };
    guardar(
      () => guardarGestion({ ...campos, proximaFecha, proximaHora, importe }, requestId),
      "Gestión guardada y programada en Mi actividad del responsable en CRM.",
    );
  }

  return (
    <FormularioLateral
      titulo={guardada ? "Actualizar gestión" : "Nueva gestión de cobranza"}
      etiqueta="Gestión de cobranza"
      boton="Guardar gestión"
      sinGuardar={Object.keys(cambios).length > 0 && cambios}
      alCerrar={alCerrar}
      alEnviar={enviar}
      cabecera={
        <div className={styles.cabecera}>
          <p>Actualiza el estado de la gestión y programa el próximo seguimiento.</p>
          {guardada?.tipo === "PROMESA" && (
            <p>
              Pago: {guardada.estadoPago === "POR_VERIFICAR" ? "Por verificar" : guardada.estadoPago} ·{" "}
              {formatCopCentavos(guardada.importeCumplido)} / {formatCopCentavos(guardada.importe)}
            </p>
          )}
        </div>
      }
    >
      <CampoSeleccion
        etiqueta="Tipo"
        opciones={opciones(TIPOS_GESTION)}
        value={gestion.tipo}
        onValueChange={(elegido) =>
          cambiar({ tipo: TIPOS_GESTION.find((tipo) => tipo === elegido) ?? "LLAMADA" })
        }
      />
      <CampoSeleccion
        etiqueta="Responsable *"
        required
        opciones={opcionesDeResponsable(adminUsers)}
        value={gestion.responsable}
        onValueChange={(responsable) => cambiar({ responsable })}
      />
      <CampoFecha
        etiqueta="Próxima fecha *"
        value={gestion.proximaFecha}
        disabled={ocupado}
        onValueChange={(proximaFecha) => cambiar({ proximaFecha })}
      />
      <CampoHora
        etiqueta="Hora"
        hourFormat="12"
        buttonLabel="Seleccionar hora"
        disabled={ocupado}
        value={gestion.proximaHora}
        onValueChange={(proximaHora) => cambiar({ proximaHora })}
      />
      {gestion.tipo === "PROMESA" && (
        <>
          <CampoImporte
            etiqueta="Importe prometido *"
            required
            emptyZero
            min={0.01}
            value={gestion.importe}
            onValueChange={(importe) => cambiar({ importe })}
          />
          <FacturaPrometida
            clienteId={gestion.clienteId}
            value={gestion.pedidoId}
            onValueChange={(pedidoId) => cambiar({ pedidoId })}
          />
        </>
      )}
      <CampoSeleccion
        etiqueta="Estado"
        opciones={opciones(ESTADOS_GESTION)}
        value={gestion.estado}
        onValueChange={(elegido) =>
          cambiar({ estado: ESTADOS_GESTION.find((estado) => estado === elegido) ?? "PENDIENTE" })
        }
      />
      <CampoArea
        etiqueta="Detalle *"
        className={styles.amplio}
        required
        rows={5}
        minLength={5}
        maxLength={1000}
        value={gestion.detalle}
        onValueChange={(detalle) => cambiar({ detalle })}
      />
    </FormularioLateral>
  );
}

/** A payment on this invoice keeps the promise by itself. */
function FacturaPrometida({
  clienteId,
  ...campo
}: {
  clienteId: string;
  value: string;
  onValueChange: (pedidoId: string) => void;
}) {
  // Runs only while a promise is being edited, as this component is not mounted for the other
  // types.
  const { data } = useConsultaCartera("facturas", [clienteId, "", "", ""]);
  const porCobrar = (data?.facturas ?? []).filter(({ saldoPendiente }) => saldoPendiente > 0);
  // The promised invoice may be absent from the list, because it has been paid or because the list
  // hasn't arrived. With "P1" chosen and a balance of 0, P1 is filtered out, so an option of its
  // own is added; without it the selection would have no entry for its value.
  const falta = campo.value !== "" && !porCobrar.some(({ pedidoId }) => pedidoId === campo.value);
  return (
    <CampoSeleccion
      {...campo}
      etiqueta="Factura"
      opciones={[
        { valor: "", etiqueta: "Sin factura: se verifica a mano" },
        ...(falta ? [{ valor: campo.value, etiqueta: "La que se prometió" }] : []),
        ...porCobrar.map(({ pedidoId, facturaNum, saldoPendiente }) => ({
          valor: pedidoId,
          etiqueta: `${facturaNum || pedidoId} · ${formatCopCentavos(saldoPendiente)}`,
        })),
      ]}
    />
  );
}

/**
 * Version 0 is where the saver starts too, and a first save takes it to 1. The empty responsible
 * person makes the required field ask for a choice. The day comes from the server's clock, read as
 * a day in Bogotá, so it doesn't hang on how the device is set.
 */
const gestionNueva = (clienteId: string): GestionGuardada => ({
  version: 0,
  clienteId,
  pedidoId: "",
  tipo: "LLAMADA",
  estado: "PENDIENTE",
  detalle: "",
  responsable: "",
  importe: 0,
  proximaFecha: diaEnBogota(serverNow()),
  proximaHora: "09:00",
});
