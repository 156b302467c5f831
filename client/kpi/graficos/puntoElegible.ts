import type { KeyboardEvent } from "react";
import type { ChartDataPoint } from "#domain/kpi/graficos/punto";

export type AlElegir = (punto: ChartDataPoint) => void;

/** A button that opens what lies behind a point. By its label the chart prepares the detail before the click. */
export function botonDePunto(punto: ChartDataPoint, alElegir: AlElegir) {
  return {
    "data-detail-label": punto.label,
    onClick: () => alElegir(punto),
  };
}

/** The same for a drawn shape, which knows neither focus nor keys by itself. */
export function formaDePunto(
  punto: ChartDataPoint,
  alElegir: AlElegir,
  { texto, elegida = false, alSenalar }: { texto: string; elegida?: boolean; alSenalar?: () => void },
) {
  return {
    ...botonDePunto(punto, alElegir),
    role: "button",
    tabIndex: 0,
    "aria-label": texto,
    "aria-pressed": elegida,
    onPointerEnter: alSenalar,
    onFocus: alSenalar,
    onKeyDown: (evento: KeyboardEvent) => {
      if (evento.key !== "Enter" && evento.key !== " ") return;
      evento.preventDefault();
      alElegir(punto);
    },
  };
}
