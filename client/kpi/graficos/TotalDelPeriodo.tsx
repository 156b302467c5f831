import { valueText } from "#domain/kpi/graficos/textosDeValor";
import type { Grafico } from "./useGrafico";

/** Whoever bought in three months is one client: of averages and of clients the parts don't add up. */
function cifraDelPeriodo({ clave, headlineValue, cuentaClientes, unidad }: Grafico) {
  return {
    valor: headlineValue === null ? "—" : valueText(unidad, headlineValue),
    promediada: clave.aggregation === "average" && !cuentaClientes,
  };
}

/** What the chart comes to, however it is drawn. */
export function TotalPrincipal({ grafico }: { grafico: Grafico }) {
  const { valor, promediada } = cifraDelPeriodo(grafico);
  return <TotalConRotulo valor={valor} rotulo={promediada ? "Promedio del periodo" : "Total del periodo"} />;
}

/** Under a narrow chart, beside its controls. */
export function TotalAlPie({ grafico }: { grafico: Grafico }) {
  const { valor, promediada } = cifraDelPeriodo(grafico);
  return <TotalConRotulo valor={valor} rotulo={promediada ? "Promedio periodo" : "Total periodo"} />;
}

function TotalConRotulo({ valor, rotulo }: { valor: string; rotulo: string }) {
  return (
    <p className="kpi-chart-total">
      <strong>{valor}</strong>
      <span>{rotulo}</span>
    </p>
  );
}

/** Under a chart that has the width for a line of its own. */
export function TotalDelPeriodo({ grafico }: { grafico: Grafico }) {
  const { clave, averageValue, unidad, visibles, ajustes } = grafico;
  const { valor, promediada } = cifraDelPeriodo(grafico);
  const promedio =
    ajustes.categoryFilter !== "all" && `Promedio: ${valueText(unidad, averageValue, { corto: true })}`;
  const detalle = clave.isPdv ? `Hitos visibles: ${visibles.length}` : promedio;
  return (
    <footer className="kpi-standalone-total">
      <span>{promediada ? "Promedio Periodo" : "Total Periodo"}</span>
      <p>
        <strong>{valor}</strong>
        {detalle && <small>{detalle}</small>}
      </p>
    </footer>
  );
}
