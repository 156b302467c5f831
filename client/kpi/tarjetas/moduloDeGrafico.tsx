import { type ComponentType, useState } from "react";
import { lazyView } from "../../shell/lazyView";
import type { KpiChartProps } from "../graficos/propiedades";

type Grafico = ComponentType<KpiChartProps>;

/** Charts are loaded with the first card that needs one. A module that carries them anyway says so at its start. */
let cargado: Grafico | null = null;

export function registerKpiChartModule(grafico: Grafico): void {
  cargado = grafico;
}

const porCargar = lazyView(async () => {
  const { KpiChart } = await import("../graficos/KpiChart");
  cargado ??= KpiChart;
  return { default: KpiChart };
});

/** A chart keeps the component that it began with: another one would forget what the reader has chosen. */
export function GraficoCargado(props: KpiChartProps) {
  const [Grafico] = useState<Grafico>(() => cargado ?? porCargar);
  return <Grafico {...props} />;
}
