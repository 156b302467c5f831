/*
 * Puts the point of sale on the screen. One mostrador is made per mounted view and goes with the
 * props into PosContext, where the parts below find both. Access is settled first, by permission
 * and modo, and leads to a message, the configuration or the till. The till starts loading its
 * data once it is mounted, and gives up its screen to the form for a new customer while that is
 * being filled in.
 */
import { Suspense, useMemo, useState } from "react";
import type { PropsPuntoVenta } from "../app/modulos";
import { usePermissions } from "../auth";
import { lazyView } from "../shell/lazyView";
import { useHoldSession } from "../shell/useHoldSession";
import { joinClasses } from "../ui/joinClasses";
import { useUnsavedWork } from "../ui/unsavedWork";
import { Avisos, AvisosDeTurno } from "./caja/Avisos";
import { Cabecera } from "./caja/Cabecera";
import styles from "./caja/caja.module.css";
import { cajaElegida } from "./caja/estado";
import { HistorialCaja } from "./caja/HistorialCaja";
import { crearMostrador, type Mostrador, PosContext, useMostrador, usePos } from "./caja/mostrador";
import { OperacionDeCaja } from "./caja/OperacionDeCaja";
import { PanelObjetivos } from "./caja/PanelObjetivos";
import { ResumenTurno } from "./caja/ResumenTurno";
import { UltimoComprobante } from "./caja/UltimoComprobante";
import { useConexion, useDatosDeCaja, useMetasDeCaja, useOperacionPendiente } from "./caja/useDatosDeCaja";
import { EspacioDeVenta } from "./catalogo/EspacioDeVenta";
import { ProveedorVenta } from "./catalogo/VentaContext";
import type { Venta } from "./catalogo/venta";
import { Lector } from "./escaner/Lector";
import { useTeclasDeVenta } from "./teclado/useTeclasDeVenta";

/**
 * Both forms are fetched when they are first rendered, so each needs a Suspense around it.
 */
const NuevoCliente = lazyView(() => import("./catalogo/NuevoCliente"));
const ConfiguracionPos = lazyView(() => import("./configuracion/ConfiguracionPos"));

/** A cashier's till, or all tills as the office sets them up. */
export function PuntoVentaView(datos: PropsPuntoVenta) {
  // The initializer runs once: the mostrador and its cart outlive every new render, and a later
  // change of modo doesn't make another.
  const [mostrador] = useState(() => crearMostrador({}, { esDeOficina: datos.modo === "CONFIGURACION" }));
  const entorno = useMemo(() => ({ mostrador, datos }), [mostrador, datos]);
  // These two get the mostrador by hand: a component can't read the context that it provides
  // itself.
  useOperacionPendiente(mostrador);
  useConexion(mostrador);
  return (
    <PosContext value={entorno}>
      <Acceso mostrador={mostrador} />
    </PosContext>
  );
}

function Acceso({ mostrador }: { mostrador: Mostrador }) {
  const { ready, has } = usePermissions();
  const configura = usePos().datos.modo === "CONFIGURACION";
  // Permissions aren't judged before they are ready, or a person with access would see the refusal
  // first.
  if (!ready) return <Mensaje texto="Validando acceso al punto de venta…" />;
  // The configuration needs both permissions: pos:administrar without pos:ver is refused as well.
  if (!has("pos:ver") || (configura && !has("pos:administrar"))) {
    return <Mensaje texto="No tienes permiso para esta vista del punto de venta." />;
  }
  if (!configura) return <Operacion mostrador={mostrador} />;
  return (
    <Suspense fallback={<Mensaje texto="Consultando el punto de venta…" />}>
      <ConfiguracionPos />
    </Suspense>
  );
}

function Mensaje({ texto }: { texto: string }) {
  return (
    <p className={styles.mensaje} role="status">
      {texto}
    </p>
  );
}

function Operacion({ mostrador }: { mostrador: Mostrador }) {
  // Called here and not in the view above, so that nothing is loaded for whoever is refused or
  // only configures.
  useDatosDeCaja(mostrador);
  useMetasDeCaja(mostrador);
  useTeclasDeVenta();
  const creandoCliente = useMostrador((estado) => estado.creandoCliente);
  const abierta = useMostrador(({ operacion }) => operacion !== null);
  const empezado = useMostrador(({ venta }) => loEmpezado(venta));
  // The sale on the screen is the one that waits for its answer, and is kept: nobody loses it by leaving.
  const guardada = useMostrador(
    ({ pendiente }) => pendiente?.accion === "VENDER" && mostrador.hechasAqui.has(pendiente.requestId),
  );
  // An open dialog or a sale awaiting its answer holds the session.
  useHoldSession(abierta || guardada);
  // A kept sale doesn't count as unsaved work: with two lines in the cart it does, until that sale
  // is sent from here and becomes the pending one.
  useUnsavedWork(!guardada && empezado);
  return (
    <ProveedorVenta>
      <Lector />
      {creandoCliente ? (
        <div className={styles.clienteNuevo}>
          <Suspense fallback={<Mensaje texto="Cargando formulario de cliente…" />}>
            <NuevoCliente />
          </Suspense>
        </div>
      ) : (
        <div className={joinClasses("kpi-pareto-style", styles.pantalla)}>
          <Cabecera />
          <Avisos />
          <Cuerpo />
        </div>
      )}
      <OperacionDeCaja />
    </ProveedorVenta>
  );
}

/** A combo is a sale by itself: it stands in no line of the cart. */
function loEmpezado({ lineas, ofertas }: Venta) {
  // Gives the list itself or false, never an empty list: no lines and one combo give ofertas,
  // neither gives false.
  if (lineas.length > 0) return lineas;
  return ofertas.length > 0 && ofertas;
}

function Cuerpo() {
  const { has } = usePermissions();
  const caja = useMostrador((estado) => cajaElegida(estado) !== undefined);
  const cargando = useMostrador((estado) => estado.cargando);
  const conocido = useMostrador((estado) => estado.registro !== null);
  const sinCajas = useMostrador((estado) => estado.registro?.cajas.length === 0);
  const vista = useMostrador((estado) => estado.vista);
  // Without a chosen till there is a message during the first load, or when the register came with
  // no tills. Otherwise the space stays empty, as the till is chosen in the header. A reload with
  // the register already known shows no message, and an unread register doesn't pass for an empty
  // one: undefined isn't 0.
  if (!caja) {
    if (cargando && !conocido) return <Mensaje texto="Consultando el punto de venta…" />;
    return !cargando && sinCajas ? <Mensaje texto="No hay cajas configuradas." /> : null;
  }
  return (
    <>
      <AvisosDeTurno />
      <PanelObjetivos />
      <ResumenTurno />
      <UltimoComprobante />
      {vista === "VENTA" || !has("pos:historial") ? <EspacioDeVenta /> : <HistorialCaja />}
    </>
  );
}
