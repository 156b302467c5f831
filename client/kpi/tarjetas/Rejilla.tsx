import type { ComponentProps, ReactNode } from "react";
import "./marco.css";

/** The grid of a dashboard. */
export function RejillaDeTarjetas({ children }: { children: ReactNode }) {
  return (
    <div className="kpi-dashboard-body">
      <div className="kpi-dashboard-grid">{children}</div>
    </div>
  );
}

/** A place in the grid, one to four columns wide. The summary cards of the home view stand in pairs on a phone. */
export function LugarDeTarjeta({
  ancho,
  resumen = false,
  children,
  ...rest
}: ComponentProps<"article"> & { ancho: number; resumen?: boolean }) {
  return (
    <article {...rest} className="kpi-grid-item" data-span={ancho} data-summary={resumen}>
      {children}
    </article>
  );
}
