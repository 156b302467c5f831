import { memo, type ReactNode, Suspense, useEffect, useMemo, useRef, useState } from "react";
import { marcaInterfazResuelta } from "../app/ajustes/ajustesApp";
import { useOficina } from "../app/conexiones/propsAdministracion";
import { leerVistaAdmin, VISTA_INICIAL } from "../app/vistas";
import { usePermissions } from "../auth";
import { useNotifications } from "../services";
import { ErrorBoundary } from "../shell/ErrorBoundary";
import { PantallaPorLlegar } from "../ui/frames/PantallaPorLlegar";
import { ModuleIcon } from "../ui/icons/ModuleIcon";
import { keyboardFocus } from "../ui/keyboardFocus";
import { resetViewScroll } from "../ui/resetViewScroll";
import { leave, useOnceSaved } from "../ui/unsavedWork";
import { useViewportBelow } from "../ui/viewport";
import { Inicio } from "./Inicio";
import { anunciarInicioListo } from "./indicadores/inicioListo";
import { IconoAndroid } from "./menu/IconoAndroid";
import { MenuDashboardRail } from "./menu/MenuDashboardRail";
import styles from "./oficina.module.css";
import {
  entradasVisibles,
  esModuloAbierto,
  PREGUNTAS,
  type PreguntasDePantalla,
  pantallaDe,
} from "./pantallas";

/** The office: its menu, and the screen of the view that is open. */
export function ModuloAdministrativo() {
  const { adminView, setAdminView, appSettings, onLogout, mobileHeaderMenuOpen, onCloseMobileHeaderMenu } =
    useOficina(
      "adminView",
      "setAdminView",
      "appSettings",
      "onLogout",
      "mobileHeaderMenuOpen",
      "onCloseMobileHeaderMenu",
    );
  const estrecha = useViewportBelow();
  const { hasAny } = usePermissions();
  const { noLeidasCount } = useNotifications();
  const entradas = useMemo(() => entradasVisibles(hasAny), [hasAny]);
  const pantalla = pantallaDe(adminView, useOnceSaved(hasAny));
  /** The entry of the open module leads back to its beginning, out of a form or a list within it. */
  const [vueltas, setVueltas] = useState(0);

  // The dashboard says for itself when its figures show.
  const conTablero = pantalla !== undefined && adminView === VISTA_INICIAL;
  useEffect(() => {
    if (!conTablero) anunciarInicioListo();
  }, [conTablero]);
  const contenido = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each view starts at its top, also for who goes by keyboard.
  useEffect(() => {
    const conTeclas = keyboardFocus() !== null;
    resetViewScroll();
    if (conTeclas) contenido.current?.focus({ preventScroll: true });
  }, [adminView]);

  return (
    <div className={styles.oficina}>
      <MenuDashboardRail
        visibleSideButtons={entradas}
        adminView={adminView}
        isMobile={estrecha}
        mobileHeaderMenuOpen={mobileHeaderMenuOpen}
        onCloseMobileHeaderMenu={onCloseMobileHeaderMenu}
        isSideButtonActive={esModuloAbierto}
        onSideMenuNavigate={(entrada) => {
          const vista = leerVistaAdmin(entrada);
          leave(() => {
            if (vista === adminView) setVueltas(vueltas + 1);
            setAdminView(vista);
          });
        }}
        onLogout={onLogout}
        renderIcon={iconoDe}
        crmUnreadCount={noLeidasCount}
        conLogo={adminView === VISTA_INICIAL}
        menuCollapsedLogoUrl={marcaInterfazResuelta(appSettings).menuCollapsedLogoUrl}
        menuCollapsedLogoScale={appSettings.menuCollapsedLogoScale}
      />
      <main ref={contenido} tabIndex={-1} className={styles.contenido}>
        {/* A screen that fails leaves the menu, and the way to all others. */}
        <ErrorBoundary key={vueltas} name={adminView}>
          <Suspense fallback={<PantallaPorLlegar />}>
            {pantalla ? <PantallaAbierta Vista={pantalla.Vista} /> : <Inicio {...PREGUNTAS} />}
          </Suspense>
        </ErrorBoundary>
      </main>
    </div>
  );
}

/** What redraws the menu, such as a new message, leaves the screen alone. */
const PantallaAbierta = memo(({ Vista }: { Vista: (preguntas: PreguntasDePantalla) => ReactNode }) => (
  <Vista {...PREGUNTAS} />
));

const iconoDe = (vista: string, size: number, color: string) =>
  vista === "APK_ANDROID_DOWNLOAD" ? (
    <IconoAndroid size={size} color={color} aria-hidden />
  ) : (
    <ModuleIcon name={vista} size={size} color={color} />
  );
