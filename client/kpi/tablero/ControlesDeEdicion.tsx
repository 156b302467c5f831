/*
 * Holds the controls for arranging a view: the choice between phone and desktop order, and the
 * pair that discards or saves it. They keep no state, but read and change the edit record shared
 * with the rest of the dashboard, so they can be drawn in the header or under the cards alike.
 */
import { Monitor, Smartphone } from "lucide-react";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import type { EdicionDeTablero } from "./useEdicionDeTablero";

/** Cards stand apart on phones and on desktops: which of the two is being arranged. */
export function DispositivoAOrdenar({ edicion }: { edicion: EdicionDeTablero }) {
  // The visible mark and aria-pressed come from the same comparison; change them together, so that
  // screen readers hear what is seen.
  const { dispositivo, elegirDispositivo } = edicion;
  return (
    <fieldset className="kpi-edit-devices" aria-label="Dispositivo a ordenar">
      <BotonIcono
        etiquetaAccesible="Ordenar móvil"
        aria-pressed={dispositivo === "mobile"}
        activo={dispositivo === "mobile"}
        onClick={() => elegirDispositivo("mobile")}
      >
        <Smartphone size={15} aria-hidden />
      </BotonIcono>
      <BotonIcono
        etiquetaAccesible="Ordenar escritorio"
        aria-pressed={dispositivo === "desktop"}
        activo={dispositivo === "desktop"}
        onClick={() => elegirDispositivo("desktop")}
      >
        <Monitor size={15} aria-hidden />
      </BotonIcono>
    </fieldset>
  );
}

/**
 * Both buttons are disabled while a save runs, so it can be neither sent twice nor discarded
 * halfway. The promise of guardar is not awaited here: this component shows nothing of its
 * outcome.
 */
export function GuardarOrden({ edicion, acento }: { edicion: EdicionDeTablero; acento: string }) {
  const { guardando, descartar, guardar } = edicion;
  return (
    <div className="kpi-edit-save" style={{ "--menu-vista-activo": acento }}>
      <BotonAccion disabled={guardando} onClick={descartar}>
        Cancelar
      </BotonAccion>
      <BotonAccion principal disabled={guardando} onClick={() => void guardar()}>
        Guardar
      </BotonAccion>
    </div>
  );
}
