/*
 * Draws the shares of the visible points as a ring with a figure in its centre, and beside it a
 * numbered legend. `donutSegments` gives each point its colour, its share and its stretch of the
 * circle; ring and legend read the same segments, so colours and order agree. Only the ring can be
 * pressed: a segment passes its point to `alElegir`, and the choice comes back as `elegido`. The
 * legend is cut to the first entries, while the ring draws every segment it was given.
 */
import { clavesDePuntos, pointKey } from "#domain/kpi/graficos/etiquetas";
import { donutSegments, RADIO_DE_DONA, type SegmentoDeDona } from "#domain/kpi/graficos/modelos";
import { primerDetalle } from "#domain/kpi/graficos/punto";
import { scoreText, valueText } from "#domain/kpi/graficos/textosDeValor";
import { formatDecimalEsCo } from "#domain/kpi/numeros";
import { aNumero, clampNumber } from "#domain/numero";
import { primerPresente, primerTexto } from "#domain/texto";
import { joinClasses } from "../../ui/joinClasses";
import type { DibujoProps } from "./dibujo";
import { letrasDeLeyenda } from "./medidas";
import { formaDePunto } from "./puntoElegible";
import type { Grafico } from "./useGrafico";
import "./filas.css";
import "./dona.css";

export function Dona({ grafico, elegido, alElegir }: DibujoProps) {
  const { visibles, barsValue, colores, clave, ancho, props } = grafico;
  const segmentos = donutSegments(visibles, barsValue, colores);
  const deProductos = clave.category === "productos";
  const enLeyenda = deProductos ? 12 : 5;
  const { showControls = true, showDetailPanel = true } = props;
  // Compact needs two things: controls or detail panel switched off, and a width of at least 360.
  // A width of 0 means not measured yet and passes as wide enough.
  const compacta = !(showControls && showDetailPanel) && (ancho === 0 || ancho >= 360);
  const claves = clavesDePuntos(visibles);
  // The chosen point is recognised by its key and not as an object, so the mark doesn't depend on
  // getting the very same object back.
  const claveElegida = pointKey(elegido);
  return (
    <div className={joinClasses("kpi-donut", compacta && "is-compact")}>
      <svg className="kpi-donut-ring" viewBox="0 0 120 120" aria-label="Participación">
        <circle cx="60" cy="60" r={RADIO_DE_DONA} className="kpi-donut-track" />
        {segmentos.map(({ punto, color, trazo, desplazamiento }, indice) => (
          <circle
            key={claves[indice]}
            {...formaDePunto(punto, alElegir, {
              texto: punto.label,
              elegida: claveElegida === pointKey(punto),
            })}
            className="kpi-donut-segment"
            cx="60"
            cy="60"
            r={RADIO_DE_DONA}
            stroke={color}
            strokeDasharray={trazo.join(" ")}
            strokeDashoffset={desplazamiento}
          />
        ))}
        <circle cx="60" cy="60" r="28" className="kpi-donut-hole" />
        <text x="60" y="56" className="kpi-donut-caption">
          {clave.isPdv ? "Prom." : "Total"}
        </text>
        <text x="60" y="71" className="kpi-donut-total">
          {textoAlCentro(grafico)}
        </text>
      </svg>
      <ol className="kpi-donut-legend">
        {segmentos.slice(0, enLeyenda).map((segmento, indice) => (
          <FilaDeLeyenda
            key={claves[indice]}
            grafico={grafico}
            segmento={segmento}
            puesto={indice + 1}
            compacta={compacta}
            deProductos={deProductos}
          />
        ))}
      </ol>
    </div>
  );
}

/**
 * Only null gives the dash; a total of 0 is a figure and is written out. The choice between score
 * and value follows the same `clave.isPdv` as the caption over it, "Prom." or "Total".
 */
function textoAlCentro({ clave, unidad, headlineValue }: Grafico): string {
  if (headlineValue === null) return "—";
  return clave.isPdv ? scoreText(headlineValue) : valueText(unidad, headlineValue, { corto: true });
}

function FilaDeLeyenda({
  grafico,
  segmento,
  puesto,
  compacta,
  deProductos,
}: {
  grafico: Grafico;
  segmento: SegmentoDeDona;
  puesto: number;
  compacta: boolean;
  deProductos: boolean;
}) {
  const { punto, color, parte } = segmento;
  // Kept between 0 and 100 for both bar and text. The bar is drawn at least 3 wide so that a small
  // share can be seen: a `parte` of 0.004 reads 0.4% beside a bar of 3%.
  const porcentaje = clampNumber(parte * 100, 0, 100);
  const letras = letrasDeLeyenda(grafico.ancho);
  // Letters that fit in the name. If `letrasDeLeyenda` gives 22, a compact legend takes 20, as 18
  // is under its minimum; a product gets 24 more, 44. The dots of a cut name come on top of this
  // number, and the row's title keeps the whole name.
  const maximo = (compacta ? Math.max(20, letras - 4) : letras) + (deProductos ? 24 : 0);
  const label = punto.label.length > maximo ? `${punto.label.slice(0, maximo)}...` : punto.label;
  return (
    <li title={punto.label}>
      <i className="kpi-dot" style={{ background: color }} />
      <span className="kpi-row-name">
        <span>
          {puesto}. {label}
        </span>
        {deProductos && <small>{detalleDeProducto(segmento)}</small>}
        <i className="kpi-row-track">
          <i style={{ width: `${Math.max(3, porcentaje)}%`, background: color }} />
        </i>
      </span>
      <span className="kpi-row-value">
        {valueText(grafico.unidad, punto.numericValue, { corto: true })}
        <small>{porcentaje.toFixed(1)}%</small>
      </span>
    </li>
  );
}

function detalleDeProducto({ punto }: SegmentoDeDona): string {
  const detalle = primerDetalle(punto);
  const unidades = aNumero(
    primerPresente(detalle, ["unidades", "unidadesVendidas", "units"]),
    punto.numericValue,
  );
  // `||` so that an empty text is replaced as well, and the line never begins with the bare dot.
  const presentacion = primerTexto(detalle, ["presentacion", "unidad"]) || "Sin presentacion";
  return `${presentacion} • ${formatDecimalEsCo(unidades)} Und`;
}
