/*
 * Shows the dialogs and notices, each opened from a button. One state value in Dialogos names the
 * open window: three of its values draw AdminModal with different props, and "panel" draws
 * SidePanelDialog. Notices take another path, through the shared alertDialogRef, and a click does
 * nothing while that ref is empty.
 */
import { useState } from "react";
import { AdminModal, type AdminModalProps } from "../frames/AdminModal";
import { SidePanelDialog } from "../frames/SidePanelDialog";
import { alertDialogRef } from "../notifier";
import { SelectorFecha } from "../pickers/SelectorFecha";
import { BotonAccion } from "../toolbar";
import styles from "./muestrario.module.css";
import { Muestra, Seccion } from "./Seccion";

/**
 * Leaving the state undefined means that no window is open, so there is no "closed" member here.
 */
type Ventana = "normal" | "minimal" | "sheet" | "panel";

/**
 * The type doubles as React key and as second argument to show, so it must stay unique; the const
 * assertion keeps it a literal.
 */
const AVISOS = [
  { type: "success", nombre: "Éxito", texto: "El pedido quedó guardado." },
  {
    type: "error",
    nombre: "Error",
    texto: "No se pudo guardar la entrega. Revisa la conexión e inténtalo de nuevo.",
  },
  { type: "warning", nombre: "Advertencia", texto: "El cliente tiene facturas vencidas." },
  { type: "info", nombre: "Información", texto: "La ruta cambió hace 5 minutos." },
] as const;

/**
 * Leaves out "panel", which a different component draws. The Record type forces an entry for any
 * other window added to Ventana. These props are spread last on AdminModal, so they win over the
 * ones written before them.
 */
const PRESENTACIONES: Record<Exclude<Ventana, "panel">, Partial<AdminModalProps>> = {
  normal: {},
  minimal: { variant: "minimal" },
  sheet: { useSheetMobile: true, maxWidth: "450px" },
};

export function Dialogos() {
  // A single value, not one flag per window, so two windows can't be open together.
  const [ventana, setVentana] = useState<Ventana>();
  // Held outside the modal, so the chosen day is still there on reopening, whether it was closed
  // with Cancelar or Guardar.
  const [dia, setDia] = useState("");
  const cerrar = () => setVentana(undefined);
  return (
    <Seccion id="dialogos" titulo="Diálogos y avisos" descripcion="Piden una decisión y nada más.">
      <Muestra titulo="Ventanas">
        <BotonAccion onClick={() => setVentana("normal")}>Ventana</BotonAccion>
        <BotonAccion onClick={() => setVentana("minimal")}>Ventana ligera</BotonAccion>
        <BotonAccion onClick={() => setVentana("sheet")}>Hoja en el teléfono</BotonAccion>
        <BotonAccion onClick={() => setVentana("panel")}>Panel lateral</BotonAccion>
      </Muestra>
      <Muestra titulo="Avisos">
        {AVISOS.map(({ type, nombre, texto }) => (
          <BotonAccion key={type} onClick={() => alertDialogRef.current?.show(texto, type)}>
            {nombre}
          </BotonAccion>
        ))}
        <BotonAccion
          onClick={() => alertDialogRef.current?.confirm("La factura FV-10482 dejará de existir.", () => {})}
        >
          Confirmación
        </BotonAccion>
      </Muestra>
      {ventana && ventana !== "panel" && (
        <AdminModal
          open
          onClose={cerrar}
          title="Reprogramar entrega"
          subtitle="Tienda La Esquina · Pedido 4821"
          footer={
            <div className={styles.pie}>
              <BotonAccion onClick={cerrar}>Cancelar</BotonAccion>
              <BotonAccion principal tono="azul" onClick={cerrar}>
                Guardar
              </BotonAccion>
            </div>
          }
          {...PRESENTACIONES[ventana]}
        >
          <div className={styles.columna}>
            <p>El cliente pidió recibir el pedido otro día. El conductor verá el cambio en su ruta.</p>
            <SelectorFecha value={dia} onChange={setDia} buttonLabel="Nuevo día" fullWidth />
          </div>
        </AdminModal>
      )}
      {ventana === "panel" && (
        <SidePanelDialog title="Detalle del cliente" onClose={cerrar} caption={<span>al 12/03/2025</span>}>
          <p className="pareto-side-content">Tienda La Esquina compra cada semana desde 2021.</p>
        </SidePanelDialog>
      )}
    </Seccion>
  );
}
