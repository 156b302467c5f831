import {
  Box,
  Briefcase,
  Clipboard,
  DollarSign,
  Flag,
  Gift,
  Heart,
  type LucideIcon,
  Rocket,
  ShieldCheck,
  Smile,
  Sparkles,
  Star,
  Target,
  Trophy,
  Truck,
  User,
  Wallet,
  Zap,
} from "lucide-react";
import { formatCop } from "#domain/dinero";
import { INCENTIVE_METRIC_LABELS, type IncentiveRule } from "#domain/incentivos/incentivo";
import { enCifras } from "#domain/numero";

/** How an incentive looks and what its card says: one source for every card and for the form that makes them. */

/** The icons that an incentive may choose, by the name that it stores. */
export const INCENTIVE_ICONS: Readonly<Record<string, LucideIcon>> = {
  Trophy,
  Target,
  Wallet,
  Gift,
  Truck,
  Box,
  Star,
  ShieldCheck,
  Sparkles,
  Clipboard,
  Money: DollarSign,
  User,
  Zap,
  Heart,
  Smile,
  Flag,
  Rocket,
  Briefcase,
};

const ICONO_POR_METRICA: Readonly<Record<string, LucideIcon>> = {
  DELIVERIES_COMPLETED: Truck,
  PACKING_COUNT: Box,
  PERFECT_INVENTORY: Clipboard,
  IMPECCABLE_EXECUTION: ShieldCheck,
  INNOVATIVE_PACKAGING: Sparkles,
  OUTSTANDING_COLLABORATOR: Star,
};

export function incentiveIcon({ iconName = "", category, metricType }: IncentiveRule): LucideIcon {
  if (Object.hasOwn(INCENTIVE_ICONS, iconName)) return INCENTIVE_ICONS[iconName] ?? Wallet;
  return category === "CONCURSO" ? Gift : (ICONO_POR_METRICA[metricType] ?? Wallet);
}

export interface IncentiveColors {
  main: string;
  soft: string;
}

const VERDE: IncentiveColors = { main: "#10B981", soft: "#DCFCE7" };

export const INCENTIVE_PALETTE: readonly IncentiveColors[] = [
  VERDE,
  { main: "#3B82F6", soft: "#DBEAFE" },
  { main: "#8B5CF6", soft: "#EDE9FE" },
  { main: "#F59E0B", soft: "#FEF3C7" },
  { main: "#EC4899", soft: "#FCE7F3" },
  { main: "#06B6D4", soft: "#CFFAFE" },
  { main: "#F97316", soft: "#FFEDD5" },
  { main: "#6366F1", soft: "#E0E7FF" },
  { main: "#14B8A6", soft: "#CCFBF1" },
  { main: "#D946EF", soft: "#FAE8FF" },
];

/** The colours chosen, else some that an incentive keeps for good because they follow from its id. */
export function incentiveColors({
  id,
  colorTheme,
}: Pick<IncentiveRule, "id" | "colorTheme">): IncentiveColors {
  const elegidos = INCENTIVE_PALETTE[colorTheme ?? -1];
  return elegidos ?? INCENTIVE_PALETTE[Math.abs(hash(id)) % INCENTIVE_PALETTE.length] ?? VERDE;
}

/** Only the shift works on 32 bits. A hash cut to them at every step would recolour the cards people know. */
function hash(texto: string): number {
  let h = 0;
  for (let i = 0; i < texto.length; i++) h = texto.charCodeAt(i) + (h << 5) - h;
  return h;
}

export function incentiveCategoryLabel({ title = "", category }: IncentiveRule): string {
  if (title.includes("Reto Oferta")) return "Reto oferta";
  if (category === "CONCURSO") return "Concurso";
  return category === "BONO" ? "Bono" : "Reto";
}

const ETIQUETAS: Readonly<Record<string, string>> = INCENTIVE_METRIC_LABELS;
const MEDIDA_POS: Readonly<Record<string, string>> = {
  IMPORTE: "Importe neto",
  UNIDADES: "Unidades pagadas",
};

/** What is measured. */
export function incentiveObjective(incentivo: IncentiveRule): string {
  const { metricType, pos, strategy, commercial } = incentivo;
  switch (metricType) {
    case "POS_TARGET":
      return `${MEDIDA_POS[pos?.metrica ?? ""] ?? "Ventas confirmadas"} · ${pos?.cajaNombre || "POS"}`;
    case "STRATEGY":
      return `Estrategia por ${strategy?.scope === "CATEGORY" ? "categoría" : "producto"}`;
    case "COMMERCIAL_TARGET": {
      const quien = commercial?.participationMode === "INDIVIDUAL" ? "Reto individual" : "Reto de equipo";
      return `${quien} · ${commercial?.offerName || "Acción comercial"}`;
    }
    default:
      return ETIQUETAS[metricType] ?? "Objetivo configurado";
  }
}

/** How much of it has to be reached. */
export function incentiveGoal(incentivo: IncentiveRule): string {
  const { targetValue } = incentivo;
  if (typeof targetValue !== "number" || !Number.isFinite(targetValue)) return "—";
  return incentiveAmount(incentivo, targetValue);
}

/** So much of what it measures. */
export function incentiveAmount({ metricType, pos, commercial }: IncentiveRule, cantidad: number): string {
  const enPesos =
    metricType === "SALES_VOLUME" ||
    metricType === "OUTSTANDING_COLLABORATOR" ||
    (metricType === "POS_TARGET" && pos?.metrica === "IMPORTE") ||
    (metricType === "COMMERCIAL_TARGET" && commercial?.metric === "VALOR");
  if (enPesos) return formatCop(cantidad);
  const enUnidades = metricType === "STRATEGY" || metricType === "COMMERCIAL_TARGET";
  return `${enCifras(cantidad)}${enUnidades ? " uds" : ""}`;
}

export function incentiveReward({ rewardType, rewardDescription, bonusAmount }: IncentiveRule): string {
  return rewardType === "PRIZE" ? rewardDescription || "Premio" : formatCop(bonusAmount);
}
