import type { ReactNode } from "react";
import { LimiteVisible } from "./LimiteVisible";
import { TotalAlPie } from "./TotalDelPeriodo";
import type { Grafico } from "./useGrafico";

/** How much of a card's chart is shown is chosen above it, and where it is narrow under it, beside the total. */
export function ConLimite({ grafico, children }: { grafico: Grafico; children: ReactNode }) {
  const { analisis, estrecho } = grafico;
  return (
    <>
      {!analisis && !estrecho && <LimiteVisible grafico={grafico} />}
      {children}
      {!analisis && estrecho && (
        <footer className="kpi-chart-foot">
          <LimiteVisible grafico={grafico} compacto />
          <TotalAlPie grafico={grafico} />
        </footer>
      )}
    </>
  );
}
