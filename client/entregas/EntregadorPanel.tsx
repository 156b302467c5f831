/*
 * Builds the delivery person's panel around one store, created when the panel is mounted and
 * seeded with the checkouts saved for that user. The hooks in `PanelAbierto` are handed that
 * store, and the clients are dispatched to it from the props. The screens reach it through
 * `PanelContext`, and `Pantallas` uses its `cobro` and `vistaPanel` to choose between the routes
 * and the delivery at the door.
 */
import { useDeferredValue, useEffect, useMemo, useRef, useState } from "react";
import { useStore } from "zustand";
import type { Cliente } from "#domain/clientes/cliente";
import { aTexto } from "#domain/texto";
import type { PropsEntregador } from "../app/modulos";
import { usePermissions } from "../auth";
import { useCuentasTesoreria } from "../services";
import { ErrorBoundary } from "../shell/ErrorBoundary";
import { useHoldSession } from "../shell/useHoldSession";
import { nombreDeEntregador } from "./nombres";
import { VARIABLES_PANEL } from "./paleta";
import { leerCobrosGuardados, useCobrosGuardados } from "./panel/cobrosGuardados";
import type { ClientesPorCodigo } from "./panel/estado";
import type { Entregador } from "./panel/guardia";
import { PanelContext, useEstadoPanel } from "./panel/PanelContext";
import { crearPanel, type Panel } from "./panel/panel";
import { useRetroceso } from "./panel/retroceso";
import { useDesplazamiento } from "./panel/useDesplazamiento";
import { useHitosEnTransito } from "./panel/useHitosEnTransito";
import { useIncentivosEntregador } from "./panel/useIncentivosEntregador";
import { useRutaEntregador } from "./panel/useRutaEntregador";
import { useRutaGuardada } from "./panel/useRutaGuardada";
import { PantallaCobroEntrega } from "./pantallas/PantallaCobroEntrega";
import { PantallaEncuestaNps } from "./pantallas/PantallaEncuestaNps";
import { type DatosManifiesto, PantallaManifiesto } from "./pantallas/PantallaManifiesto";
import styles from "./pantallas/pantallas.module.css";
import { BarraPestanas } from "./piezas/BarraPestanas";

/** The day of a delivery person: his routes, each door, the money, the end of the day. */
export function EntregadorPanel(props: PropsEntregador) {
  // The key makes React mount a new panel when the user changes, so the store and checkouts of one
  // person never carry over to the next.
  return <PanelAbierto key={props.session.user} {...props} />;
}

function PanelAbierto(props: PropsEntregador) {
  const { clientes, session } = props;
  // The initialiser runs on mounting and not on later renders, so the panel keeps its identity and
  // the effects that depend on it don't start over.
  const [panel] = useState(() => crearPanel({ apartados: leerCobrosGuardados(session.user) }));
  const quien = useEntregador(panel, props);
  // A new object here would redraw every component that reads the context, even with the same
  // panel and person.
  const entorno = useMemo(() => ({ panel, quien }), [panel, quien]);

  // Indexed again only when the list changes; otherwise the effect below would dispatch the
  // clients after every render.
  const clientesPorCodigo = useMemo(() => indexarClientes(clientes), [clientes]);
  useEffect(
    () => panel.despachar({ tipo: "clientesRecibidos", clientes: clientesPorCodigo }),
    [panel, clientesPorCodigo],
  );
  useCobrosGuardados(panel, session.user);
  useRutaGuardada(panel);
  useRutaEntregador(panel, session.user);
  useHitosEnTransito(panel, quien);
  useRetroceso(panel);
  const incentivos = useIncentivosEntregador(session.user);
  // Read with the route: at the door there may be no signal.
  useCuentasTesoreria("RECAUDO", quien.puedeRegistrar);

  return (
    <PanelContext value={entorno}>
      <div
        className={`global-view-container layout-page animate-fade-in delivery-app-shell ${styles.panel}`}
        style={VARIABLES_PANEL}
      >
        <main className={styles.columna}>
          {/* Inside the panel: whatever fails to load, the route and what is being sent stay in its hands. */}
          <ErrorBoundary name="Entregas">
            <Pantallas {...props} incentivos={incentivos} />
          </ErrorBoundary>
        </main>
        <BarraPestanas />
      </div>
    </PanelContext>
  );
}

function Pantallas(datos: DatosManifiesto) {
  const contenido = useRef<HTMLDivElement>(null);
  // An open checkout isn't enough: while the view is `MANIFIESTO_VIEW` the list is shown and
  // `cobro` stays in the store. As the selector yields a boolean, typing an amount at the door
  // doesn't redraw the list.
  const enLaPuerta = useEstadoPanel(
    ({ cobro, vistaPanel }) => cobro !== null && vistaPanel !== "MANIFIESTO_VIEW",
  );
  // The tab bar answers at once; a long list may take a slow phone a moment more.
  const pestana = useDeferredValue(useEstadoPanel((estado) => estado.pestanaActiva));
  // Gets null instead of a tab while the list is hidden behind the delivery.
  useDesplazamiento(contenido, enLaPuerta ? null : pestana);
  return (
    <>
      {/* Stays behind the delivery, so that it needn't be drawn again. */}
      <div ref={contenido} className={styles.pila} hidden={enLaPuerta}>
        <PantallaManifiesto {...datos} pestana={pestana} />
      </div>
      {enLaPuerta && <Entrega />}
    </>
  );
}

/**
 * Mounted only while a delivery is in front, so the session is held from here and not for the
 * whole panel.
 */
function Entrega() {
  const cobro = useEstadoPanel((estado) => estado.cobro);
  const enEncuesta = useEstadoPanel((estado) => estado.vistaPanel === "ENCUESTA_NPS");
  const cuentasRecaudo = useCuentasTesoreria("RECAUDO");
  useHoldSession(true);
  const Pantalla = enEncuesta ? PantallaEncuestaNps : PantallaCobroEntrega;
  // The store's type allows no checkout, and then nothing is drawn; both screens can rely on
  // having one.
  return cobro && <Pantalla cobro={cobro} cuentasRecaudo={cuentasRecaudo} />;
}

function useEntregador(panel: Panel, { session, adminUsers }: PropsEntregador): Entregador {
  const puedeRegistrar = usePermissions().has("entregas:registrar");
  // Without an active route the first assigned one lends its name, and with neither the value is
  // undefined, which `nombreDeEntregador` accepts.
  const manifiesto = useStore(
    panel.almacen,
    ({ manifiestoActivo, manifiestosAsignados }) => manifiestoActivo ?? manifiestosAsignados[0],
  );
  const nombre = nombreDeEntregador(adminUsers, session, manifiesto);
  // Depends on the values and not on the route, so a route that changes without changing the name
  // leaves `quien`, and with it the context, as it was.
  return useMemo(
    () => ({ id: session.user, nombre, puedeRegistrar }),
    [session.user, nombre, puedeRegistrar],
  );
}

/** Orders name their client by its code or its id. */
function indexarClientes(clientes: readonly (Cliente & { id: string })[]): ClientesPorCodigo {
  // A client with code "C1" and id "x9" is found under both. When two clients share a key, the
  // later one in the list wins.
  const indice = new Map<string, Cliente>();
  for (const cliente of clientes) {
    for (const clave of [cliente.codigo, cliente.id]) {
      const texto = aTexto(clave).trim();
      // Clients without a code would otherwise all land on the empty key, and an order without one
      // would find the last of them.
      if (texto !== "") indice.set(texto, cliente);
    }
  }
  return indice;
}
