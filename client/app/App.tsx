/*
 * Draws the frame around the current session and adds the login screen when nobody is signed in.
 * disposicionDe derives the layout flags from the shared state and the width of the viewport; they
 * choose the classes, the header and what Sesion is told. Sesion is rendered in either case, next
 * to the login screen and not instead of it.
 */
import { type ReactNode, Suspense, useEffect } from "react";
import { useShallow } from "zustand/react/shallow";
import { LoginScreen } from "../auth";
import { NotificationsProvider } from "../services/notificaciones/NotificationsProvider";
import { ErrorBoundary } from "../shell/ErrorBoundary";
import { AlertDialogHost } from "../ui/AlertDialogHost";
import { joinClasses } from "../ui/joinClasses";
import { GlobalStyles } from "../ui/styles/GlobalStyles";
import { useViewportBelow } from "../ui/viewport";
import { LOGO_MARCA_PREDETERMINADO } from "./ajustes/marca";
import { ingresar } from "./arranque/ingreso";
import { precargarModulo } from "./arranque/modulosDeRol";
import { seguirVersionPublicada } from "./arranque/versionPublicada";
import { useRaiz } from "./estado/raiz";
import { destinatario } from "./estado/usuarioActual";
import { disposicionDe } from "./marco/disposicion";
import { Encabezado } from "./marco/Encabezado";
import styles from "./marco/Marco.module.css";
import { SenalAppUsable } from "./marco/SenalAppUsable";
import { useInicioArriba } from "./marco/useInicioArriba";
import { useClaseDePagina, usePaginaDeMarca } from "./marco/usePaginaDeMarca";
import { PlaceholderCarga, Sesion } from "./Sesion";
import { VISTA_INICIAL } from "./vistas";

/** The application: the frame around the module of whoever is signed in, or the login screen. */
export function App(): ReactNode {
  const estrecha = useViewportBelow();
  const sinSesion = useRaiz(({ sesion }) => sesion.sesion === null);
  // While a saved session is being restored sesion may still be null. Without this flag the login
  // screen would show for a moment to somebody who is about to be signed in.
  const restaurando = useRaiz(({ sesion }) => sesion.restaurando);
  // useShallow compares the flags one by one, so a newly built object with equal values causes no
  // further render.
  const { conEncabezado, portadaMovil, vistaMovilVendedor } = useRaiz(
    useShallow((actual) => disposicionDe(actual, { estrecha })),
  );
  usePaginaDeMarca();
  // The empty list starts this once, on mount. Whatever the function returns is taken by React as
  // the cleanup.
  useEffect(seguirVersionPublicada, []);
  useClaseDePagina("vendor-mobile-viewport", vistaMovilVendedor);
  useInicioArriba(useRaiz(({ vistas }) => vistaMovilVendedor && vistas.pantallaVendedor === VISTA_INICIAL));
  // The boundary stands inside the provider and beside the header, so a module that fails while
  // rendering leaves header and dialogs in place; it also encloses Suspense, so a lazy part that
  // fails to load ends there too. useRaiz(destinatario) is a hook call within the markup and has
  // to stay outside any condition.
  return (
    <div
      className={joinClasses(
        "container",
        styles.marco,
        sinSesion && styles.sinSesion,
        conEncabezado && styles.conEncabezado,
        portadaMovil && styles.portada,
        vistaMovilVendedor && styles.vendedor,
      )}
    >
      <GlobalStyles />
      <AlertDialogHost />
      <NotificationsProvider currentUser={useRaiz(destinatario)}>
        {conEncabezado && <Encabezado estrecha={estrecha} />}
        <ErrorBoundary name="Aplicación">
          <Suspense fallback={<PlaceholderCarga />}>
            <Sesion enPortada={portadaMovil} estrecha={estrecha} />
          </Suspense>
        </ErrorBoundary>
      </NotificationsProvider>
      {sinSesion && !restaurando && (
        <>
          <LoginScreen
            logoSrc={LOGO_MARCA_PREDETERMINADO}
            loginLogoSrc={LOGO_MARCA_PREDETERMINADO}
            isMobile={estrecha}
            onLogin={ingresar}
            onPrepareRole={adelantarModulo}
          />
          <SenalAppUsable key="login" appUsable={false} />
        </>
      )}
    </div>
  );
}

/** While the password is typed. */
function adelantarModulo(tile: string): void {
  // This only gains time, so a failed download is logged and goes no further; uncaught, it would
  // become an unhandled rejection.
  precargarModulo(tile).catch((error: unknown) =>
    console.warn("[Inicio] No fue posible adelantar la descarga del módulo del rol.", error),
  );
}
