/*
 * Turns a list of clients into numbered stops, puts them on a map and asks the adapter for a way
 * through them. Clients without a position are kept apart and named in the panel. The stops are
 * the hinge: when their content changes, the map is framed again and a new route is requested. The
 * route in turn brings the line, the summary figures and a second framing.
 */
import { useEffect, useMemo, useState } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { DEFAULT_MAP_CENTER, resolveClientCoordinates } from "#domain/mapas/enlaceMapa";
import type { Posicion } from "#domain/mapas/geometria";
import { paradasPorTrazar, type RutaTrazada, resumirRuta } from "#domain/mapas/rutaTrazada";
import { enumerar } from "#domain/texto";
import { Datos } from "../../ui/lists/Datos";
import type { EstiloLinea, Mapa, MapsAdapter } from "../adaptador";
import { marcadorParada } from "../dibujos";
import { mapModalIcons } from "../iconos";
import type { ClienteEnMapa } from "../MapModal";
import styles from "../MapModal.module.css";
import { LienzoMapa, LineaEnMapa, MarcadorEnMapa } from "./LienzoMapa";

const MARGEN = 50;

interface Props {
  adaptador: MapsAdapter | null;
  clientes: readonly ClienteEnMapa[];
  color: string;
  /** The caller chose the colour. */
  conColorPropio: boolean;
}

/** Many clients in visiting order, with the way through them and the time that the day takes. */
export default function VistaRuta({ adaptador, clientes, color, conColorPropio }: Props) {
  // Callers make their list anew each time they are drawn; a route is asked for when the stops are other ones.
  const porVisitar = clientes.map(paradaDe);
  // The text serves as a key by content: equal lists give equal strings, so the parsed array keeps
  // its identity and the effects below stay quiet. The filter drops null positions, which is what
  // lets the parsed value count as Parada[].
  const textoParadas = JSON.stringify(porVisitar.filter(({ posicion }) => posicion !== null));
  const sinLugar = porVisitar.filter(({ posicion }) => posicion === null);
  const paradas = useMemo<Parada[]>(() => JSON.parse(textoParadas), [textoParadas]);
  // Held in state rather than a ref, so that the map's arrival causes a render and the framing
  // effect runs.
  const [mapa, setMapa] = useState<Mapa | null>(null);
  const [ruta, setRuta] = useState<RutaTrazada | null>(null);
  // The line is redrawn when its style object changes, so the object is kept for as long as the
  // colour is the same.
  const linea = useMemo<EstiloLinea>(() => ({ color, grosor: 5, opacidad: 0.7 }), [color]);

  // Again when the figures have come: they take room from the map.
  const conResumen = ruta !== null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    const lugares = paradas.map(({ posicion }) => posicion);
    // The map must know its present size before it fits the stops into it.
    mapa?.ajustarTamano();
    mapa?.encuadrar(lugares, MARGEN);
  }, [mapa, paradas, conResumen]);

  useEffect(() => {
    // A way needs two ends; with fewer stops nothing is asked for.
    if (!adaptador || paradas.length < 2) return;
    // Belongs to one request. When the stops change or the view closes, the cleanup sets it to
    // false, and a late answer can't replace that of newer stops.
    let vigente = true;
    adaptador.trazarRuta(paradasPorTrazar(paradas).map(({ posicion }) => posicion)).then(
      (trazada) => {
        if (vigente) setRuta(trazada);
      },
      // The stops are on the map and in the list: the day goes on without the line between them.
      () => undefined,
    );
    return () => {
      vigente = false;
    };
  }, [adaptador, paradas]);

  // The summary counts the same reduced list that was sent for tracing, so its service time
  // matches the stops of the route.
  const resumen = ruta && resumirRuta(ruta, paradasPorTrazar(paradas).length);
  // Only the opening camera: the first stop, or the default centre when no client has a position.
  // The framing effect takes over once the map is there.
  const centro = paradas[0]?.posicion ?? DEFAULT_MAP_CENTER;
  return (
    <>
      <div className={styles.mapa}>
        {adaptador ? (
          <LienzoMapa
            adaptador={adaptador}
            uso="ruta"
            camara={{ centro, zoom: 13, rumbo: 0, inclinacion: 0 }}
            alCambiar={setMapa}
          >
            {ruta && <LineaEnMapa trazo={ruta.trazo} estilo={linea} />}
            {paradas.map(({ clave, ...parada }) => (
              <ParadaEnMapa key={clave} {...parada} color={color} />
            ))}
          </LienzoMapa>
        ) : (
          <p className={styles.cargando}>Cargando Mapa...</p>
        )}
      </div>
      <div className={styles.panel}>
        <div className={styles.resumenRuta}>
          <span
            className={styles.tintaRuta}
            style={{ background: conColorPropio ? `${color}18` : "#efffc1" }}
          >
            {mapModalIcons.Route}
          </span>
          <strong>{paradas.length} Clientes</strong>
          <small>Puntos marcados en el mapa</small>
        </div>
        {resumen && (
          <div>
            <Datos
              className={styles.cifras}
              datos={[
                ["Tiempo Total Est.", resumen.totalTime],
                ["Distancia", resumen.distance],
              ]}
            />
            <p className={styles.desglose}>
              <b>Desglose:</b> {resumen.travelTime} viaje + {resumen.serviceTime} gestión (15 min/cliente)
            </p>
          </div>
        )}
        {sinLugar.length > 0 && (
          <p className={styles.desglose}>
            <b>Sin ubicación GPS:</b>{" "}
            {enumerar(sinLugar.map(({ nombre, numero }) => `${nombre} (${numero})`))}
          </p>
        )}
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a long list is scrolled with the keys */}
        <ol className={styles.paradas} tabIndex={0}>
          {paradas.map(({ clave, nombre, numero }) => (
            <li key={clave} value={numero} data-numero={numero}>
              {nombre}
            </li>
          ))}
        </ol>
      </div>
    </>
  );
}

function ParadaEnMapa({
  posicion,
  nombre,
  numero,
  color,
}: Omit<Parada, "clave"> & { numero: number; color: string }) {
  // Kept between renders, because a new icon object would make the marker change its icon again.
  const icono = useMemo(() => marcadorParada(numero, color), [numero, color]);
  // The order follows the visit number: stop 3 gets 102 and stop 4 gets 103.
  return <MarcadorEnMapa posicion={posicion} icono={icono} titulo={nombre} orden={99 + numero} />;
}

interface Parada {
  clave: string;
  posicion: Posicion;
  nombre: string;
  numero: number;
}

/** Without a position where nobody knows his place. */
function paradaDe(
  cliente: ClienteEnMapa,
  indice: number,
): Omit<Parada, "posicion"> & { posicion: Posicion | null } {
  // The index keeps keys apart when a client comes twice: id A at places 0 and 2 gives "A#0" and
  // "A#2". It counts every client, with or without a position, so the fallback number may leave
  // gaps in the list: if the second of three has no place, the others show 1 and 3.
  return {
    clave: `${cliente.id || cliente.codigo || ""}#${indice}`,
    posicion: resolveClientCoordinates(cliente),
    nombre: nombreALaVista(cliente, ""),
    numero: cliente.numero ?? indice + 1,
  };
}
