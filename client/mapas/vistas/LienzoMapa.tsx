/*
 * Makes a map through the adapter it is given and shares it by context with the markers and lines
 * drawn as its children. Children are rendered only once the map exists; each then adds its own
 * piece in an effect and takes it away in that effect's cleanup. The map is made once per mount,
 * so later props reach it through effect events or through the gesture effect, not by making it
 * again.
 */
import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from "react";
import type { Posicion } from "#domain/mapas/geometria";
import { useViewportBelow } from "../../ui/viewport";
import type {
  Camara,
  EstiloLinea,
  Mapa,
  MapsAdapter,
  Marcador,
  OpcionesMapa,
  OpcionesMarcador,
} from "../adaptador";
import styles from "../MapModal.module.css";

const MapaContext = createContext<Mapa | null>(null);

interface Props {
  adaptador: MapsAdapter;
  /** Read when the map is made; give the element a new key for another map. */
  camara: Camara;
  uso: OpcionesMapa["uso"];
  alArrastrar?: () => void;
  alGirar?: (rumbo: number) => void;
  /** Told the new map, and null when it goes. */
  alCambiar: (mapa: Mapa | null) => void;
  children?: ReactNode;
}

/** A live map with what its children put on it. */
export function LienzoMapa({ adaptador, camara, uso, alArrastrar, alGirar, alCambiar, children }: Props) {
  const lienzo = useRef<HTMLDivElement>(null);
  const [mapa, setMapa] = useState<Mapa | null>(null);
  const angosta = useViewportBelow(768);

  // An effect event, so the mount effect can read the camera and use of the moment without
  // depending on them. The callbacks go through further effect events, so the map calls the
  // handlers of the latest render.
  const crear = useEffectEvent((elemento: HTMLElement) =>
    adaptador.crearMapa(elemento, {
      camara,
      uso,
      gestos: gestosDe(angosta),
      alArrastrar: () => arrastrado(),
      alGirar: (rumbo) => girado(rumbo),
    }),
  );
  const arrastrado = useEffectEvent(() => alArrastrar?.());
  const girado = useEffectEvent((rumbo: number) => alGirar?.(rumbo));
  const informar = useEffectEvent(alCambiar);

  useEffect(() => {
    if (!lienzo.current) return;
    const creado = crear(lienzo.current);
    setMapa(creado);
    informar(creado);
    // The owner is told null before the map is taken down, so it lets go of its reference while
    // the map still stands.
    return () => {
      informar(null);
      setMapa(null);
      creado.quitar();
    };
  }, []);
  useEffect(() => {
    mapa?.cambiarGestos(gestosDe(angosta));
  }, [mapa, angosta]);

  return (
    <>
      <div ref={lienzo} className={styles.lienzo} />
      <MapaContext value={mapa}>{mapa && children}</MapaContext>
    </>
  );
}

/**
 * Narrow screens get touch gestures and no zoom buttons, wide ones the reverse.
 */
function gestosDe(angosta: boolean) {
  return { tactil: angosta, botonesDeZoom: !angosta };
}

export function MarcadorEnMapa(props: OpcionesMarcador) {
  const marcador = useMarcador(props);
  const { lat, lng } = props.posicion;
  // Compared by numbers: a new position object with the same lat and lng moves nothing.
  useEffect(() => {
    marcador?.mover({ lat, lng });
  }, [marcador, lat, lng]);
  return null;
}

/** The marker itself, for those who move it their own way. It is made anew only when it can or can't be dragged. */
export function useMarcador({ alSoltar, ...opciones }: OpcionesMarcador): Marcador | null {
  const mapa = useContext(MapaContext);
  const [marcador, setMarcador] = useState<Marcador | null>(null);
  const movible = alSoltar !== undefined;
  const soltado = useEffectEvent((lugar: Posicion) => alSoltar?.(lugar));
  const poner = useEffectEvent((en: Mapa, seMueve: boolean) =>
    en.ponerMarcador({ ...opciones, alSoltar: seMueve ? (lugar) => soltado(lugar) : undefined }),
  );
  useEffect(() => {
    if (!mapa) return;
    const puesto = poner(mapa, movible);
    setMarcador(puesto);
    return () => puesto.quitar();
  }, [mapa, movible]);
  const { icono } = opciones;
  useEffect(() => {
    marcador?.cambiarIcono(icono);
  }, [marcador, icono]);
  return marcador;
}

export function LineaEnMapa({ trazo, estilo }: { trazo: readonly Posicion[]; estilo: EstiloLinea }) {
  const mapa = useContext(MapaContext);
  useEffect(() => {
    // One point makes no line. Trace and style are compared by identity, so callers should keep
    // both objects stable or the line is drawn anew at each render.
    if (!mapa || trazo.length < 2) return;
    const linea = mapa.ponerLinea(trazo, estilo);
    return () => linea.quitar();
  }, [mapa, trazo, estilo]);
  return null;
}
