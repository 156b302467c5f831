/*
 * Asks for the points to take back for a returned order and for the reason, then sends them for
 * confirmation. The draft lives in vista and not here: each edit writes it back through cambiar,
 * and a null draft, which is also what cancelling sets, hides the form. Submitting hands the
 * current vista to operacionesDeCanje, which finds the draft in it.
 */
import { newClientRequestId } from "../../services";
import { bringIntoSight } from "../../ui/bringIntoSight";
import { CampoArea } from "../../ui/fields/CampoArea";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { BotonAccion } from "../../ui/toolbar";
import { BotonEnviar } from "../BotonEnviar";
import styles from "../fidelizacion.module.css";
import type { RevisionDevolucion, VistaFidelizacion } from "../programas/vista";
import { operacionesDeCanje } from "./operacionesDeCanje";

/** Somebody says how many points go back with goods that came back. */
export function PanelRevision({ vista }: { vista: VistaFidelizacion }) {
  const { revision, ocupada, cambiar } = vista;
  if (!revision) return null;
  const { programaId, pedidoId, puntos, motivo } = revision;
  // Other words or points are another request; the same ones again are the same.
  const poner = (cambios: Partial<RevisionDevolucion>) =>
    cambiar({ revision: { ...revision, ...cambios, requestId: newClientRequestId() } });
  // The key names the programme and the order, so typing keeps the same form while moving to
  // another order mounts a new one. That new element makes bringIntoSight run again.
  return (
    <form
      key={`${programaId}:${pedidoId}`}
      ref={bringIntoSight}
      className={styles.panel}
      onSubmit={(evento) => {
        // Stops the browser from sending the form itself and reloading the page. The submit event
        // comes after the browser's own validation, so a field it finds invalid keeps this handler
        // from running.
        evento.preventDefault();
        void operacionesDeCanje(vista).confirmarRevision();
      }}
    >
      <h2>Revisión de puntos de devolución</h2>
      <p>
        Verifica la compra de origen y sus puntos antes de confirmar. Se restan los puntos indicados; los ya
        gastados quedan como ajuste pendiente. Esta revisión no cambia facturas, inventario ni contabilidad.
      </p>
      <CampoCantidad
        etiqueta="Puntos a revertir"
        required
        value={puntos}
        onValueChange={(valor) => poner({ puntos: valor })}
        min={0}
        max={1_000_000_000_000}
      />
      <CampoArea
        etiqueta="Compra de origen y explicación"
        required
        minLength={10}
        maxLength={1000}
        rows={3}
        value={motivo}
        onValueChange={(valor) => poner({ motivo: valor })}
      />
      <div className={styles.botones}>
        <BotonAccion disabled={ocupada} onClick={() => cambiar({ revision: null })}>
          Cancelar
        </BotonAccion>
        <BotonEnviar disabled={ocupada}>Confirmar revisión</BotonEnviar>
      </div>
    </form>
  );
}
