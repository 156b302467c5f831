/*
 * Turns a chart point into a list of labelled values, with resumenDePunto doing the calculation
 * and the component choosing what to show. Four pairs are present for any point, and others are
 * appended when there is something to tell. Client names come last, in a wide block of their own.
 * No state is kept, so each render works from the props alone.
 */
import type { ChartDataPoint } from "#domain/kpi/graficos/punto";
import { resumenDePunto } from "#domain/kpi/graficos/resumenDePunto";
import { valueText } from "#domain/kpi/graficos/textosDeValor";
import { enPorcentaje, formatDecimalEsCo } from "#domain/kpi/numeros";
import { bringIntoSight } from "../../../ui/bringIntoSight";
import type { Grafico } from "../useGrafico";
import { CabeceraDeDetalle } from "./CabeceraDeDetalle";
import "./detalle.css";
import { PERIOD_SHORT_LABELS } from "./periodosCortos";

/** Under a summary on a card: the chosen period or category in a few tiles. */
export function DetalleDeResumen({
  grafico,
  punto,
  alCerrar,
}: {
  grafico: Grafico;
  punto: ChartDataPoint;
  alCerrar: () => void;
}) {
  const { preparacion, unidad, props } = grafico;
  const { period } = preparacion.periodo;
  // A chart without a target passes 0. When aporteMeta comes back null, the text says that no goal
  // is set instead of giving a percentage.
  const resumen = resumenDePunto(punto, preparacion, props.target ?? 0);
  const { referencia, aporteMeta, rango, diasConDatos, unidades, clientes } = resumen;
  // The order here is the order on screen, and labels serve as React keys, so they mustn't repeat.
  const fichas: [label: string, valor: string][] = [
    ["Valor", valueText(unidad, punto.numericValue)],
    ["Aporte a la meta", aporteMeta === null ? "Meta no configurada" : enPorcentaje(aporteMeta)],
    ["Período configurado", PERIOD_SHORT_LABELS.get(period) ?? period],
    ["Punto seleccionado", referencia],
  ];
  // With no range, 0 days and 12 units, only Unidades is added, as the fifth pair.
  if (rango) fichas.push(["Rango con datos", rango]);
  if (diasConDatos > 0) fichas.push(["Días con información", formatDecimalEsCo(diasConDatos)]);
  if (unidades > 0) fichas.push(["Unidades", formatDecimalEsCo(unidades)]);

  return (
    <section ref={bringIntoSight} className="kpi-spotlight-detail" aria-label={`Detalle de ${referencia}`}>
      <CabeceraDeDetalle rotulo="Detalle del indicador" titulo={referencia} alCerrar={alCerrar} />
      <dl>
        {fichas.map(([label, valor]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{valor}</dd>
          </div>
        ))}
        {clientes.length > 0 && (
          <div className="is-wide">
            <dt>Clientes que compraron</dt>
            <dd>
              <ul className="kpi-client-chips">
                {clientes.map(({ id, name }) => (
                  <li key={id} className="kpi-client-chip">
                    {name}
                  </li>
                ))}
              </ul>
            </dd>
          </div>
        )}
      </dl>
    </section>
  );
}
