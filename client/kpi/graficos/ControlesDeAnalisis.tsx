/*
 * Draws the two strips of controls around a chart in the analysis view: a heading with the
 * grouping menu and the main total, and a footer with the periods, the visible limit and the
 * reset. Neither keeps state of its own. Both read `ajustes` from the `grafico` they are handed
 * and send a choice back through `ajustar` as a partial change, so they agree with each other as
 * long as they get the same `grafico`. The choices of period and of grouping are offered only when
 * `clave.isKeyedChart` is true.
 */
import { joinClasses } from "../../ui/joinClasses";
import { DateRangePicker } from "../../ui/pickers/DateRangePicker";
import { MarcoDesplazamiento, MenuTexto } from "../../ui/toolbar";
import { BotonReiniciar } from "./BotonReiniciar";
import { AGRUPACIONES } from "./ControlesDeTarjeta";
import { BotonDeVentana, LimiteVisible } from "./LimiteVisible";
import { TotalPrincipal } from "./TotalDelPeriodo";
import type { Grafico } from "./useGrafico";

/** Above a chart that has the analysis view to itself: whose it is, how it is grouped and what it comes to. */
export function EncabezadoDeAnalisis({ grafico }: { grafico: Grafico }) {
  const { ajustes, ajustar, clave, props } = grafico;
  return (
    <header className="kpi-analysis-head">
      {props.analysisHeader}
      <div className="kpi-analysis-total">
        {clave.isKeyedChart && (
          <MarcoDesplazamiento className="kpi-analysis-grouping">
            <MenuTexto
              etiquetaAccesible="Agrupar información"
              tono="neutro"
              opciones={AGRUPACIONES.map(([id, etiqueta]) => ({ id, etiqueta }))}
              valorActivo={ajustes.breakdown}
              alSeleccionar={(breakdown) => ajustar({ breakdown })}
            />
          </MarcoDesplazamiento>
        )}
        <TotalPrincipal grafico={grafico} />
      </div>
    </header>
  );
}

/**
 * The code goes into `ajustes.period`, the name is what is read. This list is shorter than the
 * card's, so a chart that arrives here with LAST_YEAR lights none of these buttons.
 */
const PERIODOS = [
  ["WEEK", "Semana"],
  ["MONTH", "Mes"],
  ["YEAR", "Año"],
  ["ALL_TIME", "Todo"],
] as const;

/**
 * Either date of the picker sets the period to CUSTOM in the same change; otherwise the new date
 * would sit beside a named period and that period's button would stay lit. A period button sends
 * no dates, so its change says nothing about the range picked before.
 */
export function ControlesDeAnalisis({ grafico }: { grafico: Grafico }) {
  const { ajustes, ajustar, reiniciar, clave } = grafico;
  const { customStartDate, customEndDate, period, chartKind } = ajustes;
  return (
    <div className="kpi-controls">
      <MarcoDesplazamiento
        className={joinClasses(
          "kpi-controls-scroll is-analysis-footer",
          chartKind === "metricspotlight" && "is-summary-analysis",
        )}
      >
        {clave.isKeyedChart && (
          <div className="kpi-horizontal-window">
            <span className="kpi-horizontal-window-label">Periodo</span>
            <fieldset className="kpi-gradient-window" aria-label="Periodo de análisis">
              {PERIODOS.map(([codigo, nombre]) => (
                <BotonDeVentana
                  key={codigo}
                  texto={nombre}
                  titulo={nombre}
                  activo={period === codigo}
                  alPulsar={() => ajustar({ period: codigo })}
                />
              ))}
              <DateRangePicker
                modoMenu
                start={customStartDate}
                end={customEndDate}
                active={period === "CUSTOM"}
                buttonLabel="Fecha"
                buttonContent="Fecha"
                ariaLabel="Seleccionar rango de fechas"
                buttonClassName={joinClasses(
                  "kpi-gradient-window-button",
                  period === "CUSTOM" && "is-active",
                )}
                onChangeStart={(dia) => ajustar({ customStartDate: dia, period: "CUSTOM" })}
                onChangeEnd={(dia) => ajustar({ customEndDate: dia, period: "CUSTOM" })}
              />
            </fieldset>
          </div>
        )}
        <LimiteVisible grafico={grafico} deTiempo={clave.isKeyedChart} />
      </MarcoDesplazamiento>
      <BotonReiniciar alPulsar={reiniciar} neutro />
    </div>
  );
}
