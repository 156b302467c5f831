import type { Value } from "../documents";
import { haVendido } from "../identidad/etapasDeVenta";
import type { Usuario } from "../identidad/usuario";
import { isDeliveryRoleName } from "../permisos/categoriaRol";
import { esRegistro } from "../registro";
import type { Dia } from "../tiempo";

/** What a metric type measures, in the reader's words. */
export const INCENTIVE_METRIC_LABELS = {
  SALES_VOLUME: "Volumen de ventas",
  VISITS_COUNT: "Visitas realizadas",
  ORDER_COUNT: "Total de pedidos",
  NEW_CLIENTS: "Clientes nuevos",
  OFFER_TARGET: "Pedidos con la oferta",
  DELIVERIES_COMPLETED: "Entregas efectivas",
  PACKING_COUNT: "Pedidos alistados",
  PERFECT_ORDER: "Pedidos perfectos",
  IMPECCABLE_EXECUTION: "Ejecución impecable",
  PERFECT_INVENTORY: "Inventario impecable",
  INNOVATIVE_PACKAGING: "Empaque innovador",
  OUTSTANDING_COLLABORATOR: "Colaborador destacado",
  CRM_ACTIVITY: "Actividades CRM completadas",
  CRM_OPPORTUNITY: "Oportunidades CRM ganadas",
  CRM_PIPELINE_STATUS: "Estado del pipeline CRM",
} as const;

export type MetricaIncentivo =
  keyof typeof INCENTIVE_METRIC_LABELS | "POS_TARGET" | "STRATEGY" | "COMMERCIAL_TARGET";

/** What the pay counts by itself, besides units of products; of everything else somebody in the office decides. */
export const METRICAS_CONTADAS: ReadonlySet<string> = new Set<MetricaIncentivo>([
  "SALES_VOLUME",
  "ORDER_COUNT",
  "DELIVERIES_COMPLETED",
  "VISITS_COUNT",
]);

/** Units of products that one collaborator is to sell. */
export type EstrategiaIncentivo = {
  /** "CATEGORY", else by product. */
  scope?: string;
  userId: string;
  /** Other names under which orders know the same person. */
  userAliases?: string[];
  startDate: Dia;
  endDate: Dia;
  targets: { sku: string; units: number; name?: string }[];
};

/** A challenge, contest or bonus for the staff. Element of `items` of `configuracion/incentivosLista`. */
export type IncentiveRule = {
  id: string;
  title?: string;
  /** "CONCURSO" or "BONO", else a challenge. */
  category?: string;
  metricType: MetricaIncentivo;
  targetValue?: number;
  /** Percent of the goal that wins; absent: 100. */
  winningThreshold?: number;
  /** "ALL" or one user id. */
  assignedUserId: string;
  startDate?: Dia;
  endDate?: Dia;
  rewardType?: "MONEY" | "PRIZE";
  bonusAmount?: number;
  rewardDescription?: string;
  iconName?: string;
  /** Index into the card palette. */
  colorTheme?: number;
  pos?: { metrica?: string; cajaNombre?: string; objetivoId?: string };
  posRevision?: Value;
  posPaid?: Value;
  strategy?: EstrategiaIncentivo;
  /** The bonus that was paid; from then on nothing is evaluated. */
  strategyPaid?: { amount: number };
  commercial?: {
    /** "INDIVIDUAL", else a team challenge. */
    participationMode?: string;
    offerName?: string;
    /** "VALOR" measures pesos, else units. */
    metric?: string;
    teamUserIds?: string[];
    impactClients?: number;
  };
};

/** One spoiled entry of the list must not take the others with it. */
export function esIncentivo(valor: unknown): valor is IncentiveRule {
  return esRegistro(valor) && typeof valor.id === "string" && typeof valor.assignedUserId === "string";
}

/** Who can win an incentive: its person, or of the whole team whoever sells, and by deliveries whoever delivers, too. */
export function participantesDe<Persona extends Usuario>(
  { assignedUserId, metricType }: IncentiveRule,
  personas: readonly Persona[],
): Persona[] {
  if (assignedUserId !== "ALL") return personas.filter(({ id }) => id === assignedUserId);
  const tambienEntregan = metricType === "DELIVERIES_COMPLETED";
  return personas.filter(
    (persona) => haVendido(persona) || (tambienEntregan && isDeliveryRoleName(persona.roleId)),
  );
}

/** Whether an incentive concerns a delivery person today: his own or the team's, on deliveries. */
export function esIncentivoDeEntrega(incentivo: IncentiveRule, usuarioId: string, hoy: Dia): boolean {
  const { startDate, endDate, metricType } = incentivo;
  if (!startDate || !endDate || hoy < startDate || hoy > endDate) return false;
  if (metricType !== "DELIVERIES_COMPLETED" && metricType !== "PERFECT_ORDER") return false;
  return incentivo.assignedUserId === "ALL" || incentivo.assignedUserId.trim() === usuarioId.trim();
}
