import type { ReactNode } from "react";
import type { FacturaCompra } from "#domain/compras/facturaCompra";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import type { ReglaRemuneracion } from "#domain/incentivos/remuneracion";
import type { ProductoKpi } from "#domain/kpi/contexto";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import type { VistaKpi } from "#domain/kpi/definiciones/presentacion";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import type { ClienteKpi } from "#domain/kpi/lectura/clientes";
import type { Disponibilidad } from "#domain/kpi/tablero/necesidades";
import type { AmbitoDeVista, ContextoDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import type { ComentarioCliente } from "#domain/visitas/registros";
import type { InicioSummaryAppearance } from "../inicio/apariencia";

/** A dashboard: which cards, of whom, and what they are computed from. */
export interface KpiDashboardViewProps {
  kpis: readonly DefinicionKpi[];
  /** All cards of the company, where `kpis` are only some: they hold the commercial cycle and the month's goal. */
  allKpisForConfig?: readonly DefinicionKpi[];
  /** Given to those who may arrange the dashboards. */
  setKpis?: ((kpis: readonly DefinicionKpi[]) => void) | undefined;
  /** What hasn't come to the device yet: no cards or products then don't mean that the company has none. */
  porLlegar: { indicadores: boolean; productos: boolean };
  /** Who reads it: cards for certain people are for him. */
  currentUserId: string;

  forcedContextType?: ContextoDeTablero;
  forcedContextId?: string;
  forcedContextName?: string;
  forcedViewScope?: AmbitoDeVista;
  filterMode?: VistaKpi;

  hideHeader?: boolean;
  hideScopeSwitch?: boolean;
  inlineScopeSwitch?: boolean;
  headerScopeAction?: ReactNode;

  /** Names a phone's stored figures, also before its orders are open. */
  localFirstCardScopeHash?: string | null;

  clientes: readonly ClienteKpi[];
  catalogo: readonly ProductoKpi[];
  adminUsers: readonly UsuarioKpi[];
  achievements: readonly IncentiveRule[];
  /** Without them an empty list only means that they haven't come. */
  achievementsReady: boolean;
  remuneracionRules?: readonly ReglaRemuneracion[];
  allComentarios?: readonly ComentarioCliente[];
  /** What was bought from the provider whose dashboard it is: it counts among what he was paid for. */
  compras?: { registros: readonly FacturaCompra[]; estado: Disponibilidad };
  onNavigate?: (vista: string) => void;
  /** Once, when the home view shows all that it can. */
  onInitialReady?: () => void;
  inicioSummaryAppearance?: unknown;
  onSaveInicioSummaryAppearance?: (apariencia: InicioSummaryAppearance) => Promise<void>;
}
