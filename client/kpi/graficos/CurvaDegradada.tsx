/*
 * Draws the visible points of a chart as a line over a shaded area, in one SVG.
 * `gradientCurveModel` turns points and width into rows, coordinates and paths; hit zones, marker
 * and labels all read that one model, so a position in `filas` is the same position in `puntos`.
 * The pointed-at row is kept in `CurvaDegradada` and handed down as the index `foco`, which moves
 * the marker and the framed label together. Outside the analysis view a heading offers the window
 * of points, and a press there changes `ajustes.curveWindow` and with it the model.
 */
import { useId, useMemo, useState } from "react";
import { createPortal } from "react-dom";
import {
  abbreviateCategoryLabel,
  clavesDePuntos,
  monthLabelEsCo,
  productLabelParts,
  shortPeriodLabel,
  wrapLabelLines,
} from "#domain/kpi/graficos/etiquetas";
import { ANCHO_SIN_MEDIR } from "#domain/kpi/graficos/medidasDeBarras";
import {
  ALTO_DE_CURVA,
  ARRIBA_DE_CURVA,
  BASE_DE_CURVA,
  focoInicial,
  gradientCurveModel,
  type ModeloDeCurva,
} from "#domain/kpi/graficos/medidasDeCurva";
import type { ChartDataPoint } from "#domain/kpi/graficos/punto";
import { valueText } from "#domain/kpi/graficos/textosDeValor";
import { clampNumber } from "#domain/numero";
import type { DibujoProps } from "./dibujo";
import { BotonDeVentana } from "./LimiteVisible";
import { formaDePunto } from "./puntoElegible";
import { TotalPrincipal } from "./TotalDelPeriodo";
import { useCabeceraDeTarjeta } from "./useCabeceraDeTarjeta";
import type { Grafico } from "./useGrafico";
import "./curva.css";

/** How wide a letter of a label is. */
const ANCHO_DE_LETRA = 7.4;
/**
 * Held by rounding the step up: 30 points give a step of 5 and so 6 labels, 14 points a step of 2
 * and 7 labels.
 */
const ETIQUETAS_COMO_MAXIMO = 7;

export function CurvaDegradada({ grafico, alElegir, alSenalar }: DibujoProps) {
  const { visibles, temporal, analisis, ajustes, unidad, props } = grafico;
  const { gradientCurveOrder = "original", gradientCurveSmoothing = "soft" } = props;
  // A width of 0 counts as not measured yet, hence `||` and not `??`: the curve needs a width
  // above 0 to spread its points.
  const ancho = grafico.ancho || ANCHO_SIN_MEDIR;
  // Gradients and the mask are found by id in the whole document, so two curves on a page need
  // different ones.
  const id = useId();
  // Moving the pointer renders the component again but changes none of these inputs, so the paths
  // aren't worked out anew for each row that is pointed at.
  const modelo = useMemo(
    () =>
      gradientCurveModel(visibles, {
        ancho,
        ventana: ajustes.curveWindow,
        orden: gradientCurveOrder,
        suavizado: gradientCurveSmoothing,
        analisis,
        temporal,
      }),
    [visibles, ancho, ajustes.curveWindow, gradientCurveOrder, gradientCurveSmoothing, analisis, temporal],
  );
  const { filas, puntos, slotWidth } = modelo;
  const claves = clavesDePuntos(filas);
  const [senalado, setSenalado] = useState<ChartDataPoint | null>(null);
  // The mark is kept as the point itself and looked up at each render. If a filter or another
  // window takes it out of `filas`, `indexOf` gives -1 and the focus returns to the initial one,
  // instead of staying on a position that now belongs to another row.
  const indiceSenalado = senalado ? filas.indexOf(senalado) : -1;
  const foco = indiceSenalado >= 0 ? indiceSenalado : focoInicial(filas.length);

  // Comes after the hooks, which must run in the same number and order at every render, and before
  // the drawing, whose parts count on at least one row.
  if (filas.length === 0) return <p className="product-chart-empty">Sin datos para construir la curva.</p>;
  return (
    <div className="kpi-gradient-curve">
      {!analisis && <CabeceraDeCurva grafico={grafico} />}
      <svg
        viewBox={`0 0 ${ancho} ${ALTO_DE_CURVA}`}
        aria-label={
          temporal ? "Tendencia del indicador por periodo" : "Comparación del indicador por categoría"
        }
        onPointerLeave={() => setSenalado(null)}
      >
        <Tintas id={id} ancho={ancho} />
        <path d={modelo.area} fill={`url(#${id}-area)`} mask={`url(#${id}-mascara)`} />
        <path d={modelo.linea} stroke={`url(#${id}-linea)`} className="kpi-gradient-line" />
        {filas.map((punto, indice) => {
          const x = puntos[indice]?.x ?? 0;
          // The hit zone is one slot wide with the point in its middle, cut off at the chart's
          // edges. In a chart 600 wide with slots of 100, the point at 0 gets 0 to 50 and the one
          // at 300 gets 250 to 350.
          const desde = Math.max(0, x - slotWidth / 2);
          const texto = `${nombreDePunto(punto, grafico)}: ${valueText(unidad, punto.numericValue)}`;
          const senalar = () => {
            setSenalado(punto);
            alSenalar(punto);
          };
          return (
            <rect
              key={claves[indice]}
              {...formaDePunto(punto, alElegir, { texto, alSenalar: senalar })}
              className="kpi-gradient-hit"
              x={desde}
              y={ARRIBA_DE_CURVA}
              width={Math.min(ancho, x + slotWidth / 2) - desde}
              height={BASE_DE_CURVA - ARRIBA_DE_CURVA}
            >
              <title>{texto}</title>
            </rect>
          );
        })}
        <Marcador grafico={grafico} modelo={modelo} foco={foco} ancho={ancho} />
        <Etiquetas grafico={grafico} modelo={modelo} foco={foco} ancho={ancho} />
      </svg>
    </div>
  );
}

/**
 * A product in a comparison goes by the name worked out from its parts. Over time a point stands
 * for a period, so its label is taken as it is, even in a chart of products.
 */
function nombreDePunto(punto: ChartDataPoint, { clave, temporal }: Grafico): string {
  return clave.category === "productos" && !temporal ? productLabelParts(punto).displayLabel : punto.label;
}

/** Its own colours, whatever the card's: a line over time isn't good or bad. */
function Tintas({ id, ancho }: { id: string; ancho: number }) {
  // Line and area take their colours across the chart's full width. In user space this also holds
  // for a perfectly level line, whose own box has no height to spread a gradient over. The mask
  // fades the area from full strength at the top to 0.16 at the bottom.
  return (
    <defs>
      <linearGradient id={`${id}-linea`} gradientUnits="userSpaceOnUse" x2={ancho}>
        <stop offset="0%" stopColor="#ff8a70" />
        <stop offset="50%" stopColor="#dc4f9a" />
        <stop offset="100%" stopColor="#5c8fff" />
      </linearGradient>
      <linearGradient id={`${id}-area`} gradientUnits="userSpaceOnUse" x2={ancho}>
        <stop offset="0%" stopColor="#ff9b82" stopOpacity="0.42" />
        <stop offset="50%" stopColor="#e16aaa" stopOpacity="0.4" />
        <stop offset="100%" stopColor="#76a5ff" stopOpacity="0.46" />
      </linearGradient>
      <linearGradient id={`${id}-caida`} x2="0" y2="1">
        <stop offset="0%" stopColor="#ffffff" />
        <stop offset="100%" stopColor="#ffffff" stopOpacity="0.16" />
      </linearGradient>
      <mask id={`${id}-mascara`}>
        <rect width={ancho} height={ALTO_DE_CURVA} fill={`url(#${id}-caida)`} />
      </mask>
    </defs>
  );
}

interface ParteDeCurva {
  grafico: Grafico;
  modelo: ModeloDeCurva;
  /**
   * An index into both `filas` and `puntos` of the same model.
   */
  foco: number;
  ancho: number;
}

function Marcador({ grafico, modelo, foco, ancho }: ParteDeCurva) {
  const fila = modelo.filas[foco];
  const punto = modelo.puntos[foco];
  if (!fila || !punto) return null;
  const { temporal, unidad } = grafico;
  const lineas = temporal ? [monthLabelEsCo(fila.label)] : wrapLabelLines(nombreDePunto(fila, grafico), 40);
  const letras = Math.max(...lineas.map(({ length }) => length));
  // The width is estimated from the longest line, as the text isn't measured: a name of 30 letters
  // gives 30 × 5.6 + 20 = 188, a month of 8 gives 72.8 and is raised to 88. The upper limit yields
  // to a chart narrower than 240, so that the box has room to be moved inside it.
  const anchoDeCaja = clampNumber(letras * (temporal ? 6.6 : 5.6) + 20, 88, Math.min(240, ancho));
  // One line of name needs 42, and each further one adds the 11 by which the lines are set apart
  // below: three lines make 64.
  const alto = 42 + 11 * (lineas.length - 1);
  const x = clampNumber(punto.x - anchoDeCaja / 2, 0, ancho - anchoDeCaja);
  // The box floats 16 above the point but never higher than 3 from the top. For a point at 50 with
  // a box of 42 the sum is -8, so it stands at 3 and ends at 45, still clear of the point.
  const y = Math.max(3, punto.y - alto - 16);
  return (
    <g className="kpi-gradient-focus">
      <line x1={punto.x} x2={punto.x} y1={punto.y} y2={BASE_DE_CURVA} />
      <circle cx={punto.x} cy={punto.y} r="6" />
      <rect x={x} y={y} width={anchoDeCaja} height={alto} rx="10" />
      <text x={x + anchoDeCaja / 2} y={y + 17} className="is-value">
        {valueText(unidad, fila.numericValue, { corto: true })}
      </text>
      <g className={temporal ? undefined : "is-name"}>
        {lineas.map((linea, indice) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its place only
          <text key={indice} x={x + anchoDeCaja / 2} y={y + 31 + indice * 11}>
            {linea}
          </text>
        ))}
      </g>
    </g>
  );
}

function Etiquetas({ grafico: { temporal }, modelo: { filas, puntos }, foco, ancho }: ParteDeCurva) {
  const textos = filas.map(({ label }) =>
    temporal ? shortPeriodLabel(label) : abbreviateCategoryLabel(label),
  );
  // Needs at least one row: the maximum of nothing would be -Infinity. `CurvaDegradada` has
  // already returned when there are none.
  const masAncha = ANCHO_DE_LETRA * Math.max(...textos.map(({ length }) => length));
  /** Half the width of the frame around the marked label. */
  const mitad = Math.max(31, masAncha / 2 + 6);
  // The first and the last stand inside the edge: up to the middle of the next one they take their whole width.
  const entreDos = 2 * mitad + masAncha / 2;
  // A single point has no gap to divide by, so the whole width counts as one.
  const entrePuntos = ancho / Math.max(1, filas.length - 1);
  // The larger of two steps wins: the one that keeps labels from touching and the one that keeps
  // their number down. With 12 points in 600 and a longest label of 6 letters, `mitad` is 31 and
  // `entreDos` 84.2; the points stand 54.5 apart, so both steps are 2 and every second label is
  // drawn.
  const paso = Math.max(Math.ceil(entreDos / entrePuntos), Math.ceil(filas.length / ETIQUETAS_COMO_MAXIMO));
  const claves = clavesDePuntos(filas);
  return textos.map((texto, indice) => {
    // This comes before the test for the focus, so a focused row that falls between two steps gets
    // no framed label. The marker above the curve still names it.
    if (indice % paso !== 0) return null;
    const clave = claves[indice];
    const x = puntos[indice]?.x ?? 0;
    if (indice === foco) {
      // The frame is pushed inward at the edges: with `mitad` at 31, a point at 0 has its label
      // centred at 31.
      const centro = clampNumber(x, mitad, ancho - mitad);
      return (
        <g key={clave} className="kpi-gradient-label is-focused">
          <rect x={centro - mitad} y="253" width={2 * mitad} height="23" rx="8" />
          <text x={centro} y="269" textAnchor="middle">
            {texto}
          </text>
        </g>
      );
    }
    // A lone row is both first and last; it counts as first, so its text starts at the point.
    const ultima = indice > 0 && indice === filas.length - 1;
    return (
      <text
        key={clave}
        className="kpi-gradient-label"
        x={x}
        y="270"
        textAnchor={ultima ? "end" : indice === 0 ? "start" : "middle"}
      >
        {texto}
      </text>
    );
  });
}

/**
 * Texts, numbers included, because they are compared with `ajustes.curveWindow` as they stand.
 */
const VENTANAS = ["all", "12", "6"] as const;

/** On a card the choice of periods stands in the card's own heading, where there is room for it. */
function CabeceraDeCurva({ grafico }: { grafico: Grafico }) {
  const { ajustes, ajustar, temporal } = grafico;
  // As long as the hook gives no heading, the buttons are drawn in place, so the choice is there
  // either way. Through the portal they still belong to this component and call the same
  // `ajustar`.
  const { ref, cabecera } = useCabeceraDeTarjeta();
  const deQue = temporal ? "periodos" : "resultados";
  const control = (
    <fieldset
      className="kpi-gradient-window"
      aria-label={temporal ? "Periodos visibles" : "Resultados visibles"}
    >
      {VENTANAS.map((ventana) => (
        <BotonDeVentana
          key={ventana}
          texto={ventana === "all" ? "Todo" : ventana}
          titulo={ventana === "all" ? `Todos los ${deQue}` : `${ventana} ${deQue}`}
          activo={ajustes.curveWindow === ventana}
          alPulsar={() => ajustar({ curveWindow: ventana })}
        />
      ))}
    </fieldset>
  );
  return (
    <header className="kpi-gradient-head" ref={ref}>
      {cabecera ? createPortal(control, cabecera) : control}
      <TotalPrincipal grafico={grafico} />
    </header>
  );
}
