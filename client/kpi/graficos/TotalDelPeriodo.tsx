import { scoreOutOf100, valueText } from "#domain/kpi/graficos/textosDeValor";
import type { Grafico } from "./useGrafico";

/** Under a narrow chart, beside its controls. */
export function TotalAlPie({ grafico }: { grafico: Grafico }) {
  const { clave, headlineValue, totalValue, unidad } = grafico;
  return (
    <TotalConRotulo
      valor={clave.isPdv ? scoreOutOf100(headlineValue) : valueText(unidad, totalValue)}
      rotulo={clave.isPdv ? "Promedio periodo" : "Total periodo"}
    />
  );
}

export function TotalConRotulo({ valor, rotulo }: { valor: string; rotulo: string }) {
  return (
    <p className="kpi-chart-total">
      <strong>{valor}</strong>
      <span>{rotulo}</span>
    </p>
  );
}

/** Under a chart that has the width for a line of its own. */
export function TotalDelPeriodo({ grafico }: { grafico: Grafico }) {
  const { clave, headlineValue, totalValue, averageValue, unidad, visibles, ajustes } = grafico;
  const { isPdv } = clave;
  const promedio =
    ajustes.categoryFilter !== "all" && `Promedio: ${valueText(unidad, averageValue, { corto: true })}`;
  const detalle = isPdv ? `Hitos visibles: ${visibles.length}` : promedio;
  return (
    <footer className="kpi-standalone-total">
      <span>{isPdv ? "Promedio Periodo" : "Total Periodo"}</span>
      <p>
        <strong>{isPdv ? scoreOutOf100(headlineValue) : valueText(unidad, totalValue)}</strong>
        {detalle && <small>{detalle}</small>}
      </p>
    </footer>
  );
}
