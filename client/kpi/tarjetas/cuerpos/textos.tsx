/*
 * Draws the card bodies that are mostly text: a classification, a best route, two lines, a list of
 * results, and a value with its goal or a comment with its source. They work from the raw
 * cifras.val, which may be a string or something else, so each one checks or converts it before
 * use. Several strings carry more than one part, and the parts are separated here or by the domain
 * parsers.
 */
import { CalendarDays, Clock, User } from "lucide-react";
import { parseChartResultText } from "#domain/kpi/tarjetas/graficoDeTarjeta";
import { numeroDeValor, parseZoneLabel, textoDeUnidad } from "#domain/kpi/tarjetas/valor";
import { readSecondaryText } from "#domain/kpi/textoDeResultado";
import { UiIcons } from "../../../ui/icons/UiIcons";
import type { CuerpoProps } from "../contenido";
import { BarraDeProgreso, Valor } from "../piezas";

/** The bodies that are words more than drawings. */

/** Segment and channel of a client. */
export function Clasificacion({ modelo: { cifras } }: CuerpoProps) {
  // Only the type is tested: a number or a missing value becomes a dash, while an empty string is
  // shown as it is.
  return <div className="kpi-value-text">{typeof cifras.val === "string" ? cifras.val : "-"}</div>;
}

export function MejorRuta({ modelo: { cifras, tarjeta } }: CuerpoProps) {
  // The fallback text goes through the same parser as a real route, so the markup below needs no
  // separate empty case.
  const texto = typeof cifras.val === "string" && cifras.val !== "" ? cifras.val : "Sin ruta";
  const { zoneLabel, zoneAmount } = parseZoneLabel(texto);
  return (
    <div className="kpi-leader" data-align={tarjeta.textAlign}>
      <span className="kpi-leader-icon">
        <UiIcons.Truck />
      </span>
      <div className="kpi-value-text">
        <span className="kpi-ranking-name" title={zoneLabel}>
          {zoneLabel}
        </span>
        {zoneAmount && <span className="kpi-ranking-amount">{zoneAmount}</span>}
      </div>
    </div>
  );
}

export function DosLineas({ modelo: { cifras } }: CuerpoProps) {
  // Only the first two lines are used. Without a line break valor is undefined, and React draws an
  // empty second line.
  const [nombre, valor] = String(cifras.val).split("\n");
  return (
    <div className="kpi-stack">
      <strong className="kpi-two-lines-name">{nombre}</strong>
      <div className="kpi-value-text is-accent">{valor}</div>
    </div>
  );
}

const FILAS_A_LO_SUMO = 8;

export function FilasDeResultado({ modelo: { cifras } }: CuerpoProps) {
  const { rows } = parseChartResultText(cifras.val);
  // With 11 rows, 8 are listed and the last item says +3. With 8 or fewer the difference is zero
  // or negative and that item is left out.
  const restantes = rows.length - FILAS_A_LO_SUMO;
  return (
    <ul className="kpi-result-rows">
      {rows.slice(0, FILAS_A_LO_SUMO).map(({ label, value }, indice) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: names in such a list may repeat
        <li key={indice}>
          <span title={label}>{label}</span>
          <strong>{cifras.isMoney ? textoDeUnidad("dinero", importeDeFila(value)) : value}</strong>
        </li>
      ))}
      {restantes > 0 && <li className="is-rest">+{restantes} mas</li>}
    </ul>
  );
}

/** The engine writes plain numbers and, in some lists, amounts as people read them. */
function importeDeFila(texto: string): number {
  // The strict conversion comes first: "1250.5" is taken directly, while "1,250" gives NaN and
  // goes on to the looser parser. An empty text converts to 0 and never reaches it.
  const numero = Number(texto);
  return Number.isFinite(numero) ? numero : numeroDeValor(texto);
}

/**
 * The keys are the tarjeta.fieldKey values that may be drawn as a comment. A field missing from
 * this table is drawn as a plain value even if its text has the separator.
 */
const ICONOS_DE_COMENTARIO = {
  cli_ultimo_comentario: User,
  ven_ultimo_feedback: User,
  cli_ultimo_estado_pedido: CalendarDays,
  cli_ultima_interaccion: Clock,
} as const;

export function ValorConMeta({ modelo }: CuerpoProps) {
  const { cifras, tarjeta, meta, ciclo, textoMeta } = modelo;
  const comentario = Object.entries(ICONOS_DE_COMENTARIO).find(([clave]) => clave === tarjeta.fieldKey);
  // Both the field and the ||| separator are required. A listed field whose text has no second
  // part falls through to the ordinary value below.
  if (comentario && typeof cifras.val === "string" && cifras.val.includes("|||")) {
    const { main, secondary } = readSecondaryText(cifras.val);
    const [, Icono] = comentario;
    return (
      <div className="kpi-stack">
        <p className="kpi-comment">{main}</p>
        <p className="kpi-comment-source">
          <Icono size={14} aria-hidden />
          {secondary}
        </p>
      </div>
    );
  }
  // The goal line and bar need an amount above zero, no cycle in the model, and a chart type other
  // than NONE, compared without regard to case.
  return (
    <div className="kpi-stack">
      <Valor modelo={modelo} />
      {meta > 0 && !ciclo && tarjeta.chartType.toUpperCase() !== "NONE" && (
        <>
          <span className="kpi-target-line">Meta: {textoMeta}</span>
          <BarraDeProgreso modelo={modelo} />
        </>
      )}
    </div>
  );
}
