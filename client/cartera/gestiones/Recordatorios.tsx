/*
 * Edits the configuration of the reminders in the side form. The days are kept as one line of text
 * while they are typed and become numbers only on sending. Whether something is unsaved is told by
 * comparing the current object with the one that the form began with.
 */
import { useState } from "react";
import type { AutomatizacionCartera } from "#domain/cartera/consultas";
import { esHora } from "#domain/tiempo";
import { guardarAutomatizacionCartera } from "../../services";
import { CampoCasilla } from "../../ui/fields/CampoCasilla";
import { CampoHora } from "../../ui/fields/CampoHora";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { showWarning } from "../../ui/notifier";
import { useMesa } from "../mesa";
import { opcionesDeResponsable } from "../piezas/usuarios";
import { FormularioLateral, type Guardar } from "./FormularioLateral";
import styles from "./gestiones.module.css";

/** When somebody is reminded of overdue invoices, and who. */
export function Recordatorios({
  config: guardada,
  alCerrar,
}: {
  config: AutomatizacionCartera;
  alCerrar: () => void;
}) {
  const { adminUsers, ocupado } = useMesa();
  // Kept in state so that it stays the same object on every render. The form counts as unsaved as
  // soon as `config` is another object, so even a value that is typed back counts.
  const [abierta] = useState(() => ({ ...guardada, dias: guardada.dias.join(", ") }));
  const [config, setConfig] = useState(abierta);
  // Makes a new object each time; changing the old one in place would hide the change from that
  // comparison.
  const cambiar = (cambios: Partial<typeof config>) => setConfig({ ...config, ...cambios });

  function enviar(guardar: Guardar) {
    // A wrong hour ends it here, before anything is sent, and the form keeps what was typed.
    if (!esHora(config.hora)) return showWarning("Selecciona una hora válida para los recordatorios.");
    // "1, 7, 15" becomes [1, 7, 15]. `Number("")` is 0, so a blank piece, as in "1,,7", is made
    // NaN on purpose: [1, NaN, 7]. Otherwise a stray comma would read as day zero.
    const dias = config.dias.split(",").map((dia) => (dia.trim() === "" ? Number.NaN : Number(dia)));
    guardar(() => guardarAutomatizacionCartera({ ...config, dias }), "Recordatorios guardados.");
  }

  return (
    <FormularioLateral
      titulo="Recordatorios internos en CRM"
      etiqueta="Recordatorios de cobranza"
      boton="Guardar recordatorios"
      sinGuardar={config !== abierta && config}
      alCerrar={alCerrar}
      alEnviar={enviar}
      cabecera={<p className={styles.cabecera}>Programa tareas de cobranza en CRM.</p>}
    >
      <CampoTexto
        etiqueta="Días de atraso *"
        aria-label="Días de atraso separados por coma"
        required
        placeholder="Ej.: 1, 7, 15"
        value={config.dias}
        onValueChange={(dias) => cambiar({ dias })}
      />
      <CampoSeleccion
        etiqueta="Responsable *"
        required
        opciones={opcionesDeResponsable(adminUsers)}
        value={config.responsable}
        onValueChange={(responsable) => cambiar({ responsable })}
      />
      <CampoHora
        etiqueta="Hora"
        hourFormat="12"
        buttonLabel="Seleccionar hora del recordatorio"
        disabled={ocupado}
        value={config.hora}
        onValueChange={(hora) => cambiar({ hora })}
      />
      <div className={styles.amplio}>
        <CampoCasilla
          etiqueta="Activar recordatorios"
          value={config.activa}
          onValueChange={(activa) => cambiar({ activa })}
        />
      </div>
    </FormularioLateral>
  );
}
