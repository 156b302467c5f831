/*
 * Draws the row of controls of a chart on a card and turns every press or selection into a partial
 * change of the chart's settings. The kinds of drawing come first; after the divider
 * `clave.isKeyedChart` decides between period and grouping lists and the order and filter of
 * categories. The parts hold no state: a choice goes up through `ajustar`, and what is lit or
 * selected is read back from `ajustes` at the next render. The reset stands outside the scrolling
 * frame, so it stays in reach however far the row is scrolled.
 */
import type { ReactNode } from "react";
import { ChartTypeIcons } from "../../ui/icons/ChartTypeIcons";
import { UiIcons } from "../../ui/icons/UiIcons";
import { joinClasses } from "../../ui/joinClasses";
import { MarcoDesplazamiento } from "../../ui/toolbar";
import { BotonReiniciar } from "./BotonReiniciar";
import type { Grafico } from "./useGrafico";
import "./controles.css";

/**
 * `kind` is compared with `ajustes.chartKind` and written back to it, so both must be spelled
 * alike or the tab never lights up.
 */
const CLASES = [
  { kind: "bar", nombre: "Barras", icono: <UiIcons.BarChart /> },
  { kind: "horizontal", nombre: "Horizontal", icono: <ChartTypeIcons.Horizontal size={14} /> },
  { kind: "simplelist", nombre: "Lista", icono: <ChartTypeIcons.List size={14} /> },
  { kind: "metricspotlight", nombre: "Resumen", icono: <ChartTypeIcons.Spotlight size={14} /> },
  { kind: "gradientcurve", nombre: "Curva", icono: <UiIcons.LineChart /> },
  { kind: "pareto", nombre: "Pareto", icono: <ChartTypeIcons.Pareto size={14} /> },
] as const;

const FILTROS = [
  ["all", "Todo"],
  ["topN", "Top"],
  ["bottomN", "Bot"],
] as const;

const LIMITES = [5, 10, 15, 20, 50, 100, 150];

const PERIODOS = [
  ["TODAY", "Hoy"],
  ["YESTERDAY", "Ayer"],
  ["WEEK", "Semana"],
  ["LAST_WEEK", "Sem. Ant."],
  ["MONTH", "Mes"],
  ["LAST_MONTH", "Mes Ant."],
  ["YEAR", "Año"],
  ["LAST_YEAR", "Año Ant."],
  ["ALL_TIME", "Todo"],
] as const;

/**
 * Shared with the heading of the analysis view, so that a grouping has the same code and name in
 * both places.
 */
export const AGRUPACIONES = [
  ["AUTO", "Auto"],
  ["DAY", "Días"],
  ["WEEK", "Semanas"],
  ["MONTH", "Meses"],
] as const;

/** The controls of a chart on a card: how it is drawn, and what of it is shown. */
export function ControlesDeTarjeta({ grafico }: { grafico: Grafico }) {
  const { ajustes, ajustar, reiniciar, clave } = grafico;
  return (
    <div className="kpi-controls">
      <MarcoDesplazamiento className="kpi-controls-scroll">
        {CLASES.map(({ kind, nombre, icono }) => (
          <Pestana
            key={kind}
            activa={ajustes.chartKind === kind}
            alPulsar={() => ajustar({ chartKind: kind })}
          >
            {icono}
            {nombre}
          </Pestana>
        ))}
        <i className="kpi-controls-divider" />
        {clave.isKeyedChart ? <DePeriodo grafico={grafico} /> : <DeCategorias grafico={grafico} />}
      </MarcoDesplazamiento>
      <BotonReiniciar alPulsar={reiniciar} />
    </div>
  );
}

/**
 * The order starts at "none" and the first press gives "asc"; from then on presses swap "asc" and
 * "desc", and none leads back to "none". The tab names the order in force, not the one a press
 * would bring. With the filter on "all" the limit has nothing to cut, so its list is left out.
 */
function DeCategorias({ grafico: { ajustes, ajustar } }: { grafico: Grafico }) {
  const { sortOrder, categoryFilter, limitN } = ajustes;
  // A limit from outside the list gets a place of its own: 30 gives 5, 10, 15, 20, 30, 50, 100,
  // 150. Without it the select would have no option for its value. The list is copied before
  // sorting, since `sort` works in place and LIMITES is shared by the cards.
  const limites = LIMITES.includes(limitN) ? LIMITES : [...LIMITES, limitN].sort((a, b) => a - b);
  return (
    <>
      <Pestana
        activa={sortOrder !== "none"}
        alPulsar={() => ajustar({ sortOrder: sortOrder === "asc" ? "desc" : "asc" })}
      >
        {sortOrder === "none" ? "Orden" : sortOrder === "asc" ? "Asc" : "Desc"}
      </Pestana>
      <i className="kpi-controls-divider" />
      {FILTROS.map(([filtro, nombre]) => (
        <Pestana
          key={filtro}
          activa={categoryFilter === filtro}
          alPulsar={() => ajustar({ categoryFilter: filtro })}
        >
          {nombre}
        </Pestana>
      ))}
      {categoryFilter !== "all" && (
        <select
          className="kpi-limit-select"
          data-control-size="compact"
          aria-label="Cantidad de resultados"
          value={limitN}
          onChange={(evento) => ajustar({ limitN: Number(evento.target.value) })}
        >
          {limites.map((limite) => (
            <option key={limite}>{limite}</option>
          ))}
        </select>
      )}
    </>
  );
}

function DePeriodo({ grafico: { ajustes, ajustar, props } }: { grafico: Grafico }) {
  // "Personalizado" is offered only to a card that began with a custom period, in whatever case it
  // was written: "custom" counts too. This list has no fields for dates, so another card could
  // choose the period but not say which days it means.
  const conFechas = props.initialPeriod?.toUpperCase() === "CUSTOM";
  return (
    <>
      <Opciones
        titulo="Periodo de análisis"
        opciones={conFechas ? [...PERIODOS, ["CUSTOM", "Personalizado"]] : PERIODOS}
        valor={ajustes.period}
        alElegir={(period) => ajustar({ period })}
      />
      <Opciones
        titulo="Agrupar información"
        opciones={AGRUPACIONES}
        valor={ajustes.breakdown}
        alElegir={(breakdown) => ajustar({ breakdown })}
      />
    </>
  );
}

function Opciones({
  titulo,
  opciones,
  valor,
  alElegir,
}: {
  titulo: string;
  /**
   * The first text of a pair is the option's value and goes to `alElegir`; the second is only
   * read.
   */
  opciones: readonly (readonly [valor: string, nombre: string])[];
  valor: string;
  alElegir: (valor: string) => void;
}) {
  // A card may have been saved with a period that nobody offers any more.
  const ofrecida = opciones.some(([opcion]) => opcion === valor);
  // The unknown value is added at the end under its own code, so the select shows what is in force
  // instead of falling back to another option. Once the reader picks something else, the addition
  // is gone at the next render.
  const todas = ofrecida ? opciones : [...opciones, [valor, valor] as const];
  return (
    <select
      className="kpi-limit-select"
      data-control-size="compact"
      title={titulo}
      aria-label={titulo}
      value={valor}
      onChange={(evento) => alElegir(evento.target.value)}
    >
      {todas.map(([opcion, nombre]) => (
        <option key={opcion} value={opcion}>
          {nombre}
        </option>
      ))}
    </select>
  );
}

function Pestana({
  activa,
  alPulsar,
  children,
}: {
  activa: boolean;
  alPulsar: () => void;
  children: ReactNode;
}) {
  return (
    <button
      type="button"
      className={joinClasses("kpi-tab", activa && "active")}
      data-control-size="compact"
      aria-pressed={activa}
      onClick={alPulsar}
    >
      {children}
    </button>
  );
}
