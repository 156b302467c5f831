import { type ReactNode, Suspense, useEffect, useEffectEvent, useRef, useState } from "react";
import { createPortal } from "react-dom";
import type { Cliente } from "#domain/clientes/cliente";
import { resolveClientCoordinates } from "#domain/mapas/enlaceMapa";
import { ErrorBoundary } from "../shell/ErrorBoundary";
import { lazyView } from "../shell/lazyView";
import { useBackCloses } from "../ui/floating/useBackCloses";
import { joinClasses } from "../ui/joinClasses";
import { LAYERS } from "../ui/layers";
import { BotonIcono } from "../ui/toolbar";
import type { MapsAdapter } from "./adaptador";
import { ACCENT_COLOR } from "./dibujos";
import { mapModalIcons } from "./iconos";
import { clientDisplayLines, type LineasCliente } from "./lineasCliente";
import styles from "./MapModal.module.css";
import { abrirAdaptador, hayMapas } from "./servicio";

/** A client record, or one made up for a single position. */
export type ClienteEnMapa = Cliente & {
  id?: string;
  /** His number in the list from which the map was opened. Absent: his place among `clients`. */
  numero?: number;
};

export interface MapModalProps {
  client: ClienteEnMapa;
  /** "view" when absent. In "edit" the pin can be moved; "route" shows `clients` in visiting order. */
  mode?: "view" | "edit" | "route";
  clients?: readonly ClienteEnMapa[];
  routeName?: string;
  routeAccentColor?: string;
  /** Where the header begins on narrow screens, for callers whose page has a bar of its own. */
  mobileTopOffset?: string;
  /** By the backdrop, the close button, and after the position was confirmed. */
  onClose: () => void;
  onConfirm?: ((lat: number, lng: number) => unknown) | undefined;
  /** Every time the pin comes to stand elsewhere, before it is confirmed. */
  onPositionChange?: ((lat: number, lng: number) => void) | undefined;
}

const VistaCliente = lazyView(() => import("./vistas/VistaCliente"));
const VistaRuta = lazyView(() => import("./vistas/VistaRuta"));

/** The one map of the application, over the whole page. */
export default function MapModal(props: MapModalProps): ReactNode {
  const { mode = "view", clients = [], routeName, routeAccentColor, mobileTopOffset, onClose } = props;
  const adaptador = useAdaptador();
  if (!hayMapas) return createPortal(<SinMapas onClose={onClose} />, document.body);
  if (adaptador === "fallido") return createPortal(<ErrorMapas onClose={onClose} />, document.body);

  const enRuta = mode === "route";
  const lineas = clientDisplayLines(props.client);
  const color = colorValido(routeAccentColor);
  return createPortal(
    <Telon onClose={onClose}>
      <Hoja enRuta={enRuta} margenSuperior={mobileTopOffset} titulo={lineas.businessName}>
        <header className={styles.cabecera}>
          <span className={styles.iconoCabecera}>{enRuta ? mapModalIcons.Route : mapModalIcons.MapPin}</span>
          {enRuta ? (
            <h2 title={routeName || "Ruta"}>{routeName || `Ruta con ${contarParadas(clients)} clientes`}</h2>
          ) : (
            <Presentacion lineas={lineas} />
          )}
          <BotonIcono tono="neutro" etiquetaAccesible="Cerrar mapa" onClick={onClose}>
            {mapModalIcons.Close}
          </BotonIcono>
        </header>
        <ErrorBoundary name="Mapa">
          <Suspense fallback={<p className={joinClasses(styles.mapa, styles.cargando)}>Cargando Mapa...</p>}>
            {enRuta ? (
              <VistaRuta
                adaptador={adaptador}
                clientes={clients}
                color={color ?? ACCENT_COLOR}
                conColorPropio={color !== null}
              />
            ) : (
              <VistaCliente {...props} adaptador={adaptador} editable={mode === "edit"} lineas={lineas} />
            )}
          </Suspense>
        </ErrorBoundary>
      </Hoja>
    </Telon>,
    document.body,
  );
}

function useAdaptador(): MapsAdapter | "fallido" | null {
  const [adaptador, setAdaptador] = useState<MapsAdapter | "fallido" | null>(null);
  useEffect(() => {
    if (!hayMapas) return;
    let abierto = true;
    abrirAdaptador().then(
      (abierta) => {
        if (abierto) setAdaptador(abierta);
      },
      (fallo: unknown) => {
        console.error("[MapModal] Los mapas no se pudieron cargar:", fallo);
        if (abierto) setAdaptador("fallido");
      },
    );
    return () => {
      abierto = false;
    };
  }, []);
  return adaptador;
}

/** A press beside the map closes it. Nothing pressed here may reach the card that opened it. */
function Telon({ onClose, children }: { onClose: () => void; children: ReactNode }) {
  /** Whoever drags the map lets go of it anywhere. */
  const empezoAlLado = useRef(true);
  useBackCloses(true, onClose);
  return (
    // biome-ignore lint/a11y: a press beside the map is a shortcut; Escape and the button close it too
    <div
      className={joinClasses("talvo-map-modal", styles.telon)}
      style={{ zIndex: LAYERS.modal }}
      onPointerDown={(evento) => {
        empezoAlLado.current = evento.target === evento.currentTarget;
      }}
      onClick={(evento) => {
        evento.stopPropagation();
        if (evento.target === evento.currentTarget && empezoAlLado.current) onClose();
      }}
    >
      {children}
    </div>
  );
}

interface PropsHoja {
  enRuta: boolean;
  titulo: string;
  margenSuperior: string | undefined;
  children: ReactNode;
}

function Hoja({ enRuta, titulo, margenSuperior, children }: PropsHoja) {
  const hoja = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const anterior = document.activeElement;
    hoja.current?.focus({ preventScroll: true });
    return () => {
      if (anterior instanceof HTMLElement && anterior.isConnected) anterior.focus({ preventScroll: true });
    };
  }, []);
  return (
    <div
      ref={hoja}
      role="dialog"
      aria-modal="true"
      aria-label={titulo}
      tabIndex={-1}
      className={styles.hoja}
      data-ruta={enRuta}
      data-bajo-barra={margenSuperior !== undefined}
      style={{ "--margen-superior": margenSuperior }}
    >
      {children}
    </div>
  );
}

function Presentacion({ lineas: { businessName, contactLine, locationLine } }: { lineas: LineasCliente }) {
  const detalles = [contactLine, locationLine].filter((linea) => linea !== "");
  return (
    <div className={styles.presentacion} title={[businessName, ...detalles].join(" — ")}>
      <h2>{businessName}</h2>
      {detalles.length > 0 && <p>{detalles.join(" · ")}</p>}
    </div>
  );
}

function SinMapas({ onClose }: { onClose: () => void }) {
  return (
    <Telon onClose={onClose}>
      <div className={styles.sinMapas} role="dialog" aria-label="Mapa no configurado">
        <h2>Mapa no configurado</h2>
        <p>
          Este modal ahora usa la misma variable <code>MAPS_KEY</code> que el gestor de zonas.
        </p>
        <button type="button" data-control-size="compact" aria-label="Cerrar" onClick={onClose}>
          ×
        </button>
      </div>
    </Telon>
  );
}

const ERROR_VISIBLE_MS = 6000;

/** Goes by itself and counts as closed: on a road the network comes back, and the map is asked for again. */
function ErrorMapas({ onClose }: { onClose: () => void }) {
  const cerrar = useEffectEvent(onClose);
  useEffect(() => {
    const espera = setTimeout(() => cerrar(), ERROR_VISIBLE_MS);
    return () => clearTimeout(espera);
  }, []);
  return (
    <p className={styles.error} role="alert">
      Error Maps API
    </p>
  );
}

function contarParadas(clientes: readonly ClienteEnMapa[]): number {
  return clientes.filter((cliente) => resolveClientCoordinates(cliente) !== null).length;
}

/** The colour goes into drawings as text: only what is a colour may. */
function colorValido(color: string | undefined): string | null {
  return color && CSS.supports("color", color) ? color : null;
}
