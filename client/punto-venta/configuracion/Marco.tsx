/*
 * Frames a configuration tab: header with the connection state, menu of tabs, notices and then the
 * tab's own content. The menu shows the tabs that the user's permissions allow and writes the
 * choice to the shared configuration, which decides what is rendered. While work is in progress
 * the whole menu is disabled, so the tab can't be changed through it.
 */
import { type ReactNode, useEffect } from "react";
import { usePermissions } from "../../auth";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { ModuleIcon } from "../../ui/icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../../ui/icons/moduleColors";
import { resetViewScroll } from "../../ui/resetViewScroll";
import { MenuTexto } from "../../ui/toolbar";
import { useHasUnsavedWork } from "../../ui/unsavedWork";
import { Avisos } from "../caja/Avisos";
import { ventaBloqueada } from "../caja/estado";
import { useMostrador } from "../caja/mostrador";
import styles from "./configuracion.module.css";
import { PESTANAS, useConfiguracion } from "./pestanas";

interface Props {
  acciones?: ReactNode;
  busqueda?: ReactNode;
  /** Something is being edited or saved here: nobody leaves it by accident. */
  ocupada?: boolean;
  children: ReactNode;
}

/** Each tab brings its own buttons and its search into the one header. */
export function Marco({ acciones, busqueda, ocupada = false, children }: Props) {
  const { pestana, elegirPestana } = useConfiguracion();
  const { has } = usePermissions();
  const enLinea = useMostrador((estado) => estado.enLinea);
  const aMedias = useHasUnsavedWork();
  // Any one of three is enough: the state of the till, what the tab says of itself, or unsaved
  // work registered by a form.
  const bloqueada = useMostrador(ventaBloqueada) || ocupada || aMedias;
  // A tab that names no permission is shown to everybody.
  const visibles = PESTANAS.filter((una) => !("permiso" in una) || has(una.permiso));
  // Once per mount, not at each render: typing in a form must not make the page jump.
  useEffect(resetViewScroll, []);
  const actual = PESTANAS.find(({ id }) => id === pestana);
  return (
    <div className={styles.pantalla}>
      <AdminViewHeader
        title={actual?.titulo}
        subtitle={`${actual?.descripcion} · ${enLinea ? "Conectado" : "Sin conexión"}`}
        icon={<ModuleIcon name="POS" />}
        color={MODULE_ACCENT_COLORS.POS}
        actions={acciones}
        mobileActionsBelow
      />
      <div className={styles.controles}>
        <MenuTexto
          etiquetaAccesible="Administración del POS"
          tono="violeta"
          mantenerSeleccionVisibleEnMovil
          opciones={visibles.map(({ id, etiqueta }) => ({ id, etiqueta, deshabilitada: bloqueada }))}
          valorActivo={pestana}
          alSeleccionar={(elegida) => {
            // The menu's value is looked up among the tabs, so an unknown one changes nothing.
            const siguiente = PESTANAS.find(({ id }) => id === elegida);
            if (siguiente) elegirPestana(siguiente.id);
          }}
        />
        {busqueda}
      </div>
      <Avisos />
      {children}
    </div>
  );
}
