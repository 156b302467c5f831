/*
 * Frames the seller's screens with a header and shows either the open screen or, where
 * `pantallaPermitida` yields none, the start. On mounting it loads the orders in progress and
 * those to be sent while rendering, before any child can read them; the effects that follow them
 * start afterwards. What that loading reported is then used once, to leave an order or form screen
 * that has nothing more to show. From then on `useEnvioSolo` runs beside whatever screen is open
 * and can close the order through the same `dejarMesa`.
 */
import { ArrowLeft, LogOut } from "lucide-react";
import { memo, type ReactNode, Suspense, useEffect, useEffectEvent, useState } from "react";
import { useVendedor } from "../app/conexiones/propsVendedor";
import { usePermissions } from "../auth";
import { BotonAvisos } from "../notificaciones/BotonAvisos";
import { ErrorBoundary } from "../shell/ErrorBoundary";
import { PantallaPorLlegar } from "../ui/frames/PantallaPorLlegar";
import { resetViewScroll } from "../ui/resetViewScroll";
import { soltarFormularioEnviado } from "./clientes/clientesNuevos";
import { Inicio } from "./Inicio";
import { type PreguntasDePantalla, pantallaPermitida } from "./pantallas";
import {
  abrirPedido,
  cargarPedidosEnCurso,
  seguirPedidosEnCurso,
  usePedidosEnCurso,
} from "./pedido/borradores";
import { cargarPorEnviar, seguirPorEnviar, useEnvioSolo } from "./pedido/enviarSolo";
import styles from "./vendedor.module.css";

/** The seller's day: his screens, each one touch away from the first. */
export function ModuloVendedor() {
  const {
    currentScreenExternal,
    setVendedorCurrentScreen,
    dashboardIdentity,
    currentUserId: vendedorId,
    onCrearCliente,
    onPedirVisita,
    setNumeraciones: alNumerar,
  } = useVendedor(
    "currentScreenExternal",
    "setVendedorCurrentScreen",
    "dashboardIdentity",
    "currentUserId",
    "onCrearCliente",
    "onPedirVisita",
    "setNumeraciones",
  );
  const { hasAny } = usePermissions();
  // Everything below goes by this rather than by the bare screen name: the back button, the title
  // and the choice between a screen and `Inicio`.
  const abierta = pantallaPermitida(currentScreenExternal, hasAny);
  // The title says "Pedido" only on the sales screen and with an order open that has a `pedidoId`.
  // The null check must come before `in`, which throws on null.
  const conPedido = usePedidosEnCurso(
    ({ abierto }) => abierta?.pantalla === "REGISTRAR_VENTA" && abierto !== null && "pedidoId" in abierto,
  );
  // Before the first screen is drawn: it shows what was begun.
  const [{ iba, ibaNuevo }] = useState(() => {
    // An initializer runs on mounting and not on later renders, so nothing is loaded over what the
    // seller has done since. The two answers are kept without a setter because only the effect on
    // mounting needs them.
    cargarPorEnviar();
    return { iba: cargarPedidosEnCurso(), ibaNuevo: soltarFormularioEnviado() };
  });
  useEffect(seguirPedidosEnCurso, []);
  useEffect(seguirPorEnviar, []);
  // Closes the open order, and goes to the start only if the sales screen is showing. A seller who
  // is on another screen by then stays there.
  const dejarMesa = () => {
    abrirPedido(null);
    if (currentScreenExternal === "REGISTRAR_VENTA") setVendedorCurrentScreen("DASHBOARD");
  };
  // An effect event, so that it reads the current screen and setter without making them
  // dependencies; otherwise each change of screen could send him back to the start.
  const alAbrir = useEffectEvent(() => {
    if (iba) dejarMesa();
    if (ibaNuevo && currentScreenExternal === "CREAR_CLIENTE") setVendedorCurrentScreen("DASHBOARD");
  });
  // Changing the screen belongs to the parent's state, so it waits for an effect instead of
  // happening during the render that loaded the orders.
  useEffect(() => alAbrir(), []);
  useEnvioSolo({ vendedorId, alNumerar, onCrearCliente, onPedirVisita, alLlegarAbierto: dejarMesa });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each screen starts at its top.
  useEffect(resetViewScroll, [currentScreenExternal]);

  // The header stands outside the error boundary and `Suspense`, so the way back and the logout
  // stay usable while a screen loads or after it has failed.
  return (
    <div className={styles.vendedor}>
      <header className={styles.encabezado}>
        {abierta ? (
          <button
            type="button"
            className={styles.boton}
            data-control-size="custom"
            aria-label="Volver al inicio"
            onClick={() => setVendedorCurrentScreen("DASHBOARD")}
          >
            <ArrowLeft size={20} aria-hidden />
          </button>
        ) : (
          dashboardIdentity.logoSrc !== "" && (
            <img
              src={dashboardIdentity.logoSrc}
              alt="Logo de la empresa"
              style={{ height: Math.round(0.3 * dashboardIdentity.logoScale) }}
            />
          )
        )}
        <span className={styles.titulo}>{conPedido ? "Pedido" : abierta?.label}</span>
        <BotonAvisos onClick={() => setVendedorCurrentScreen("CRM_VIEW")} />
        <button
          type="button"
          className={styles.boton}
          data-control-size="custom"
          aria-label="Cerrar sesion"
          title="Cerrar sesion"
          onClick={dashboardIdentity.onLogout}
        >
          <LogOut size={19} aria-hidden />
        </button>
      </header>
      <main className={`vendedor-screen-scroll ${styles.contenido}`}>
        {/* A screen that fails leaves the way back to all others. */}
        <ErrorBoundary name={currentScreenExternal}>
          <Suspense fallback={<PantallaPorLlegar />}>
            {abierta ? <PantallaAbierta Vista={abierta.Vista} /> : <Inicio />}
          </Suspense>
        </ErrorBoundary>
      </main>
    </div>
  );
}

/** What redraws the header leaves the screen alone. */
const PantallaAbierta = memo(({ Vista }: { Vista: (preguntas: PreguntasDePantalla) => ReactNode }) => (
  <Vista pantallaPermitida={pantallaPermitida} />
));
