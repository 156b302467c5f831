/*
 * Defines the headline figures as a table of title, type, range and a function that picks the
 * amount, and renders them from it. A new figure is thus one more entry, with a title of its own
 * because titles serve as keys. The types for choosing a figure live here as well, and the other
 * sections use them to open the same detail panel.
 */
import { ChevronRight } from "lucide-react";
import type { RangoCuotas } from "#domain/cartera/antiguedad";
import type { DashboardCartera, ResumenCartera, TipoDetalleCartera } from "#domain/cartera/consultas";
import { formatCopCentavos } from "#domain/dinero";
import styles from "./panel.module.css";

/**
 * Narrows the union to the member whose estado is LISTO, so a dashboard still in preparation or
 * without history cannot be passed to the sections.
 */
export type DashboardListo = Extract<DashboardCartera, { estado: "LISTO" }>;

/** A figure whose rows somebody wants to see. */
export interface SeleccionDetalle {
  titulo: string;
  tipo: TipoDetalleCartera;
  rango: RangoCuotas;
}
/**
 * The range may be left out here but not in SeleccionDetalle; Resumen fills the gap with "TODAS".
 */
export type AbrirDetalle = (titulo: string, tipo: TipoDetalleCartera, rango?: RangoCuotas) => void;

interface Metrica {
  titulo: string;
  tipo: TipoDetalleCartera;
  rango?: RangoCuotas;
  importe: (resumen: ResumenCartera, dashboard: DashboardListo | undefined) => number;
  /** Known from the dashboard only. */
  deHoy?: boolean;
}

const METRICAS: readonly Metrica[] = [
  { titulo: "Cartera pendiente", tipo: "CUOTAS", importe: ({ pendiente }) => pendiente },
  { titulo: "Cartera vencida", tipo: "CUOTAS", rango: "VENCIDA", importe: ({ vencido }) => vencido },
  { titulo: "Cupo reservado", tipo: "RESERVAS", importe: ({ reservado }) => reservado.importe },
  { titulo: "Abonos del período", tipo: "ABONOS", importe: ({ abonos }) => abonos.importe },
  {
    titulo: "Vence hoy",
    tipo: "CUOTAS",
    rango: "HOY",
    deHoy: true,
    // The zero satisfies the type and is not shown, since this figure is filtered out while there
    // is no dashboard.
    importe: (_, dashboard) => dashboard?.vencenHoy.importe ?? 0,
  },
  {
    titulo: "Próximos 7 días",
    tipo: "CUOTAS",
    rango: "PROXIMOS7",
    deHoy: true,
    importe: (_, dashboard) => dashboard?.proximos7.importe ?? 0,
  },
];

/** The figures that one looks at first. Each opens the rows that it is made of. */
export function Metricas({
  resumen,
  dashboard,
  cargando,
  alAbrir,
}: {
  resumen: ResumenCartera | undefined;
  dashboard: DashboardListo | undefined;
  cargando: boolean;
  alAbrir: AbrirDetalle;
}) {
  // Before any data there are four figures with dashes. They get their amounts as soon as the
  // summary is there, and the two marked deHoy join once the dashboard is complete too.
  const visibles = METRICAS.filter(({ deHoy = false }) => !deHoy || (resumen && dashboard));
  return (
    <ul className={styles.metricas} aria-busy={cargando}>
      {visibles.map(({ titulo, tipo, rango, importe }) => (
        <li key={titulo} data-vencida={rango === "VENCIDA"}>
          {resumen ? (
            <button type="button" onClick={() => alAbrir(titulo, tipo, rango)}>
              <span>{titulo}</span>
              <strong>{formatCopCentavos(importe(resumen, dashboard))}</strong>
              <ChevronRight size={16} aria-hidden />
            </button>
          ) : (
            <div>
              <span>{titulo}</span>
              <strong>—</strong>
            </div>
          )}
        </li>
      ))}
    </ul>
  );
}
