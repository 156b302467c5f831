import { useState } from "react";
import type { AutomatizacionCartera } from "#domain/cartera/consultas";
import { esHora } from "#domain/tiempo";
import { guardarAutomatizacionCartera } from "../../services";
import { mensajeErrorOperacion } from "../../services/cartera/errores";
import { invalidarCacheCartera } from "../../services/cartera/preparar";
import { Campo } from "../../ui/fields/Campo";
import { CampoCasilla } from "../../ui/fields/CampoCasilla";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { SidePanelDialog } from "../../ui/frames/SidePanelDialog";
import { showSuccess, showWarning } from "../../ui/notifier";
import { SelectorHora } from "../../ui/pickers/SelectorHora";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { useMesa } from "../mesa";
import { Formulario } from "../piezas/Formulario";
import { opcionesDeResponsable } from "../piezas/usuarios";
import styles from "./gestiones.module.css";

/** When somebody is reminded of overdue invoices, and who. */
export function Recordatorios({
  config: guardada,
  alCerrar,
}: {
  config: AutomatizacionCartera;
  alCerrar: () => void;
}) {
  const { adminUsers, ocupado, ejecutar } = useMesa();
  const [abierta] = useState(() => ({ ...guardada, dias: guardada.dias.join(", ") }));
  const [config, setConfig] = useState(abierta);
  const leaveForm = useUnsavedWork(config !== abierta && config);
  const cambiar = (cambios: Partial<typeof config>) => setConfig({ ...config, ...cambios });

  function guardar() {
    if (!esHora(config.hora)) return showWarning("Selecciona una hora válida para los recordatorios.");
    const dias = config.dias.split(",").map((dia) => (dia.trim() === "" ? Number.NaN : Number(dia)));
    return ejecutar({
      hacer: () => guardarAutomatizacionCartera({ ...config, dias }),
      alLograr: () => {
        alCerrar();
        invalidarCacheCartera();
        showSuccess("Recordatorios guardados.");
      },
      alFallar: (error) => showWarning(mensajeErrorOperacion(error)),
    });
  }

  return (
    <SidePanelDialog title="Recordatorios internos en CRM" onClose={() => !ocupado && alCerrar()}>
      <div className="pareto-side-content">
        <Formulario
          etiqueta="Recordatorios de cobranza"
          ocupado={ocupado}
          boton="Guardar recordatorios"
          alCancelar={() => leaveForm(alCerrar)}
          alEnviar={guardar}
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
          <Campo etiqueta="Hora">
            {() => (
              <SelectorHora
                fullWidth
                {...(styles.hora && { buttonClassName: styles.hora })}
                hourFormat="12"
                buttonLabel="Seleccionar hora del recordatorio"
                disabled={ocupado}
                value={config.hora}
                onChange={(hora) => cambiar({ hora })}
              />
            )}
          </Campo>
          <div className={styles.amplio}>
            <CampoCasilla
              etiqueta="Activar recordatorios"
              value={config.activa}
              onValueChange={(activa) => cambiar({ activa })}
            />
          </div>
        </Formulario>
      </div>
    </SidePanelDialog>
  );
}
