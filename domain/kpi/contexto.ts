import type { DocumentRecord } from "../documents";
import type { ManifiestoEntrega } from "../entregas/registros";
import type { GastoGeneral } from "../gastos/gasto";
import type { IncentiveRule } from "../incentivos/incentivo";
import type { Pedido } from "../pedidos/pedido";
import type { Producto } from "../productos/producto";
import type { Dia } from "../tiempo";
import type { ComentarioCliente, VisitaCliente } from "../visitas/registros";
import type { ReglaDiasHabiles } from "./calendario/diasHabiles";
import type { TargetRequest } from "./cuotas";
import type { ClienteKpi } from "./lectura/clientes";
import type { ZonaDistribucion } from "./lectura/zonas";

export type PedidoKpi = Pedido & { id?: string };
export type VisitaKpi = VisitaCliente & { id?: string };
export type ProductoKpi = Producto & { id?: string };

/**
 * All that a figure is computed from. A card makes one for each value. The lists are snapshots that nobody changes: a
 * change brings a new list, and only then a figure is computed anew.
 */
export interface KpiMetricContext extends TargetRequest, ReglaDiasHabiles {
  /** The day in Bogotá on which the figure is asked. */
  hoy: Dia;

  /** The orders of the card's scope: of one seller, one client or everybody. */
  peds?: readonly PedidoKpi[];
  /** All orders; may be the very same list. */
  globalPeds?: readonly PedidoKpi[];
  visits?: readonly VisitaKpi[];
  globalVisits?: readonly VisitaKpi[];
  catalogo?: readonly ProductoKpi[];
  clientes?: readonly ClienteKpi[];
  /** What was found at points of sale. Collection `registros_auditorias`. */
  auditorias?: readonly object[];
  manifiestos?: readonly (ManifiestoEntrega & { id?: string })[];
  allComentarios?: readonly ComentarioCliente[];
  gastos?: readonly GastoGeneral[];
  zonasDistribucion?: readonly ZonaDistribucion[];
  /** The routes that are being driven, with their clients. */
  routeAssignments?: readonly DocumentRecord[];
  achievements?: readonly IncentiveRule[];

  /** The card's window, `startDate` to `endDate`, holds so many working days. */
  workingDays?: number;
  kpiPeriod?: string;
  period?: string;
  kpiCustomStartDate?: Dia;
  kpiCustomEndDate?: Dia;
  commercialCycleStartDate?: Dia;
  commercialCycleEndDate?: Dia;
  challengeUseManualDates?: boolean;
  challengeSelectedDates?: readonly Dia[];

  /** The chart brings all days, because its reader chooses the period himself. */
  chartAnalysis?: boolean;

  /** The client of a client's own dashboard, by code and as a record. */
  forcedContextId?: string;
  forcedContextName?: string;
  clientData?: ClienteKpi | null;
  cliente?: ClienteKpi | null;
  currentClient?: ClienteKpi | null;
  clientSegment?: string;
  clientChannel?: string;
  clientLocation?: string;
  /** The provider of a provider's own dashboard. */
  providerId?: string;
  providerName?: string;
}
