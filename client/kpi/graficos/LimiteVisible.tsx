/*
 * Offers the buttons that set how much of a chart is shown, and writes the choice into the shared
 * chart settings through `ajustar`. The same row serves two settings: the window of periods for
 * charts over time, and the category filter with its limit for the rest. Which of them applies is
 * decided once, and both the highlighted button and the click handlers follow that decision.
 */
import { joinClasses } from "../../ui/joinClasses";
import type { Grafico } from "./useGrafico";
import "./controles.css";

const LIMITES = [5, 10, 30, 90] as const;

/** How many categories or periods are shown. A chart whose periods fill it anyway has no such choice. */
export function LimiteVisible({
  grafico,
  compacto = false,
  denso = compacto,
  deTiempo = false,
}: {
  grafico: Grafico;
  compacto?: boolean;
  /**
   * Follows `compacto` unless given, so a caller can ask for the compact layout and still keep the
   * normal button density.
   */
  denso?: boolean;
  /** For charts over time: counts periods. */
  deTiempo?: boolean;
}) {
  const { ajustes, ajustar, temporal, agrupado, props } = grafico;
  const { categoryFilter, limitN, temporalWindow, chartKind } = ajustes;
  // Both conditions are needed: a caller that asks for periods still gets the category choice when
  // the data are not temporal.
  const dePeriodos = deTiempo && temporal;
  // A Pareto of periods has room for all of them.
  if (chartKind === "pareto" ? temporal : agrupado && !dePeriodos) return null;

  const todo = dePeriodos ? temporalWindow === "all" : categoryFilter === "all";
  // In the "all" state this is no number, so none of the numbered buttons is marked as active.
  const actual = dePeriodos ? temporalWindow : todo ? "all" : limitN;
  const elegir = (cuantos: number) => {
    if (dePeriodos) ajustar({ temporalWindow: cuantos });
    else {
      // A number pressed while everything is shown also has to leave the "all" filter, so it
      // returns to the card's initial filter, or to topN if none was given. From "all" without an
      // initial filter, pressing 10 sets topN with limit 10; under another filter, only the limit
      // changes.
      const filtro = todo ? (props.initialCategoryFilter ?? "topN") : categoryFilter;
      ajustar({ categoryFilter: filtro, limitN: cuantos });
    }
  };

  return (
    <div className={joinClasses("kpi-horizontal-window", compacto && "is-compact")}>
      {!compacto && <span className="kpi-horizontal-window-label">Mostrar</span>}
      <fieldset
        className="kpi-gradient-window"
        aria-label="Cantidad de resultados visibles"
        data-control-density={denso ? "compact-80" : undefined}
      >
        {LIMITES.map((cuantos) => (
          <BotonDeVentana
            key={cuantos}
            texto={String(cuantos)}
            titulo={`Mostrar ${cuantos} resultados`}
            activo={actual === cuantos}
            cuadrado
            alPulsar={() => elegir(cuantos)}
          />
        ))}
        <BotonDeVentana
          texto="Todo"
          titulo="Mostrar todos los resultados"
          activo={todo}
          alPulsar={() => ajustar(dePeriodos ? { temporalWindow: "all" } : { categoryFilter: "all" })}
        />
      </fieldset>
    </div>
  );
}

/**
 * `titulo` serves as accessible name and tooltip, since the visible text may be a bare number.
 */
export function BotonDeVentana({
  texto,
  titulo,
  activo,
  cuadrado = false,
  alPulsar,
}: {
  texto: string;
  titulo: string;
  activo: boolean;
  cuadrado?: boolean;
  alPulsar: () => void;
}) {
  return (
    <button
      type="button"
      className={joinClasses("kpi-gradient-window-button", activo && "is-active")}
      data-control-size="compact"
      data-control-shape={cuadrado ? "square" : undefined}
      aria-label={titulo}
      title={titulo}
      aria-pressed={activo}
      onClick={alPulsar}
    >
      {texto}
    </button>
  );
}
