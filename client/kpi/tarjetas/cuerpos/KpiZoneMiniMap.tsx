/*
 * Draws the best zone of a card as a small map with its name and amount. The label is split into
 * name and amount, the name is looked up among the distribution zones, and the outline found is
 * projected onto a canvas whose size follows the card's chart size. Mapa paints background, grid
 * and outline, and Calles adds the scenery, which needs a projection to stand around. Without an
 * outline the map shows a text instead.
 */
import { useId } from "react";
import { parseZoneLabel } from "#domain/kpi/tarjetas/valor";
import {
  avisoDeZona,
  type ProyeccionDeZona,
  projectZonePolygon,
  zonaDeEtiqueta,
} from "#domain/kpi/tarjetas/zona";
import { escalaDeTamano } from "../../graficos/medidas";
import type { CuerpoProps } from "../contenido";
import { zoneBlockShapes, zonePinMarks, zoneRoadPaths } from "./adornosDeZona";

/**
 * In units of the map's viewBox, the same as ancho and alto; the projection receives it together
 * with them.
 */
const MARGEN = 6;

/**
 * There are three outcomes. With an outline the map is drawn in full; with an amount but no
 * outline there is an empty map and a line that says so; with neither, only the name and a notice
 * remain.
 */
export function KpiZoneMiniMap({ modelo, contenido }: CuerpoProps) {
  const { tarjeta, cifras, acento } = modelo;
  // A number or a missing value is read as an empty label, since only text can carry a zone.
  const { zoneLabel, zoneAmount } = parseZoneLabel(typeof cifras.val === "string" ? cifras.val : "");
  const escala = escalaDeTamano(tarjeta.chartSize);
  // The base is 280 by 176. A scale of 1.25 would give 350 by 220, and rounding keeps the viewBox
  // in whole units.
  const ancho = Math.round(280 * escala);
  const alto = Math.round(176 * escala);
  const zona = zonaDeEtiqueta(zoneLabel, contenido.zonasDistribucion ?? []);
  // An unknown zone passes undefined coordinates; the null that may come back is what the rest of
  // this component tests for.
  const proyeccion = projectZonePolygon(zona?.coordenadas, ancho, alto, MARGEN);
  // Used only when there is no amount, because the amount takes its place under the name.
  const aviso = avisoDeZona(zoneLabel);
  return (
    <div className="kpi-zone" data-align={tarjeta.textAlign}>
      {(proyeccion || zoneAmount) && (
        <div className="kpi-zone-map" style={{ width: ancho, aspectRatio: `${ancho} / ${alto}` }}>
          <Mapa proyeccion={proyeccion} ancho={ancho} alto={alto} color={zona?.color || acento} />
          <span className="kpi-zone-badge">{proyeccion ? "Zona Real" : "Mejor Zona"}</span>
        </div>
      )}
      <strong className="kpi-zone-name">{zoneLabel}</strong>
      {zoneAmount ? (
        <span className="kpi-zone-amount">{zoneAmount}</span>
      ) : (
        <span className="kpi-zone-notice" data-missing={aviso.falta}>
          {aviso.texto}
        </span>
      )}
      {zoneAmount && !proyeccion && (
        <small className="kpi-zone-notice">La zona no tiene poligono en ZoneManager</small>
      )}
    </div>
  );
}

/**
 * The projection must have been made for this same ancho and alto, because its points are drawn in
 * the viewBox without further scaling.
 */
interface MapaProps {
  proyeccion: ProyeccionDeZona | null;
  ancho: number;
  alto: number;
  color: string;
}

function Mapa({ proyeccion, ancho, alto, color }: MapaProps) {
  // Gradients and filters are found by id across the whole document. With fixed ids, two maps on
  // one dashboard would share the first one's colours.
  const id = useId();
  // SVG paints in order, later over earlier: background, grid, streets, zone and, last, the mark
  // at its centre. The polygon is drawn twice, the second time as a thin white line along the
  // middle of the coloured border.
  return (
    <svg viewBox={`0 0 ${ancho} ${alto}`} aria-hidden>
      <defs>
        <linearGradient id={`${id}-fondo`} x2="0" y2="1">
          <stop offset="0%" stopColor="#f8fbff" />
          <stop offset="100%" stopColor="#eef4fb" />
        </linearGradient>
        <linearGradient id={`${id}-zona`} x2="0" y2="1">
          <stop offset="0%" stopColor={color} stopOpacity="0.3" />
          <stop offset="100%" stopColor={color} stopOpacity="0.14" />
        </linearGradient>
        <filter id={`${id}-sombra`} x="-20%" y="-20%" width="140%" height="150%">
          <feDropShadow dy="10" stdDeviation="5" floodColor={color} floodOpacity="0.16" />
        </filter>
      </defs>
      <rect width={ancho} height={alto} fill={`url(#${id}-fondo)`} />
      <Cuadricula ancho={ancho} alto={alto} />
      {proyeccion ? (
        <>
          <Calles proyeccion={proyeccion} ancho={ancho} alto={alto} />
          <polygon
            points={proyeccion.points}
            fill={`url(#${id}-zona)`}
            stroke={color}
            strokeWidth="1.5"
            strokeLinejoin="round"
            filter={`url(#${id}-sombra)`}
          />
          <polygon
            points={proyeccion.points}
            fill="none"
            stroke="#ffffff"
            strokeOpacity="0.55"
            strokeWidth="0.55"
          />
          <g transform={`translate(${proyeccion.centroidX} ${proyeccion.centroidY})`}>
            <circle r="11" fill="#ffffff" fillOpacity="0.78" />
            <circle r="6.5" fill={color} />
            <circle r="2.4" fill="#ffffff" />
            <circle r="18" fill="none" stroke={color} strokeOpacity="0.2" strokeWidth="0.8" />
          </g>
        </>
      ) : (
        <text x={ancho / 2} y={alto / 2 + 4} className="kpi-zone-empty">
          Sin trazado de zona
        </text>
      )}
    </svg>
  );
}

function Cuadricula({ ancho, alto }: { ancho: number; alto: number }) {
  // Six lines spread evenly from 18 to alto - 18. With a height of 176 the step is 140 / 5 = 28,
  // which gives 18, 46, 74, 102, 130 and 158.
  const filas = Array.from({ length: 6 }, (_, i) => 18 + (i * (alto - 36)) / 5);
  // Five lines from 24 to ancho - 24. A width of 280 gives a step of 58: 24, 82, 140, 198 and 256.
  const columnas = Array.from({ length: 5 }, (_, i) => 24 + (i * (ancho - 48)) / 4);
  return (
    <g stroke="#94a3b8" strokeWidth="0.6">
      {filas.map((y) => (
        <line key={y} x2={ancho} y1={y} y2={y} strokeOpacity="0.14" />
      ))}
      {columnas.map((x) => (
        <line key={x} y2={alto} x1={x} x2={x} strokeOpacity="0.09" />
      ))}
    </g>
  );
}

/**
 * The type swaps the nullable projection of MapaProps for a required one, so this can be used only
 * where an outline exists.
 */
function Calles({
  proyeccion,
  ancho,
  alto,
}: Omit<MapaProps, "proyeccion" | "color"> & { proyeccion: ProyeccionDeZona }) {
  // Kept in a variable because the streets are drawn twice: first all of them wide and grey, then
  // all of them narrower and white. A main street of 4.2 under 1.7 leaves an edge of 1.25 on each
  // side, and no grey edge cuts across a crossing.
  const calles = zoneRoadPaths(proyeccion, ancho, alto);
  // Each block holds a lighter one, 2 units in from every side: 28 by 16 holds 24 by 12. Math.max
  // keeps the inner sides at 4 or more, so a small block can't give a negative size.
  return (
    <g fill="none">
      {zoneBlockShapes(proyeccion, ancho, alto).map(({ x, y, w, h, giro }) => (
        <g key={`${x} ${y}`} transform={`translate(${x} ${y}) rotate(${giro})`}>
          <rect width={w} height={h} rx="3.5" fill="rgba(203, 213, 225, 0.56)" />
          <rect
            x={2}
            y={2}
            rx={2.5}
            width={Math.max(4, w - 4)}
            height={Math.max(4, h - 4)}
            fill="rgba(255, 255, 255, 0.66)"
          />
        </g>
      ))}
      {calles.map(({ d, principal }) => (
        <path
          key={d}
          d={d}
          stroke="rgba(148, 163, 184, 0.38)"
          strokeWidth={principal ? 4.2 : 3}
          strokeLinecap="round"
        />
      ))}
      {calles.map(({ d, principal }) => (
        <path key={d} d={d} stroke="rgba(255, 255, 255, 0.92)" strokeWidth={principal ? 1.7 : 1.2} />
      ))}
      {zonePinMarks(proyeccion).map(({ x, y, radio }) => (
        <g key={`${x} ${y}`} transform={`translate(${x} ${y})`}>
          <circle r={radio + 2.4} fill="rgba(255, 255, 255, 0.72)" />
          <circle r={radio} fill="rgba(15, 23, 42, 0.78)" />
          <circle r={radio * 0.42} fill="#ffffff" />
        </g>
      ))}
    </g>
  );
}
