import { aNumero } from "../../numero";
import { aTexto } from "../../texto";
import { aMilisegundos, type Dia } from "../../tiempo";
import { isCommercialCycleKpi, leerTarjeta } from "../definiciones/lectura";
import type { DefinicionKpi } from "../definiciones/tarjeta";
import { getPeriodDateRange } from "./periodos";

/**
 * The days in which the company measures its sales. They aren't stored by themselves: the card that shows them holds
 * them. Without one it is the calendar month.
 */
export interface CommercialCycle {
  kpi: DefinicionKpi | null;
  startDate: Dia;
  endDate: Dia;
  includeSaturdays: boolean;
  excludedDates: readonly Dia[];
  label: string;
  challenge: CommercialCycleChallenge | null;
}

/** What the company wants to reach in the cycle besides its goals, and how its bar looks. */
interface CommercialCycleChallenge {
  fieldKey: string;
  fieldLabel: string;
  type: string;
  targetValue: number;
  startDate: Dia;
  endDate: Dia;
  includeSaturdays: boolean;
  excludedDates: readonly Dia[];
  title: string;
  displayMode: "compact" | "detailed";
  colorMode: "custom" | "card";
  color: string;
  barHeight: number;
  textAlign: "left" | "center" | "right";
  showStatus: boolean;
  showValues: boolean;
  showPercentage: boolean;
  showGap: boolean;
  showDailyTarget: boolean;
}

/** The card that holds the cycle: of several the one that was edited last, and a card that is off only if all are. */
export function pickCommercialCycleKpi(definiciones: readonly DefinicionKpi[] = []): DefinicionKpi | null {
  const ciclos = definiciones.filter(isCommercialCycleKpi);
  const encendidos = ciclos.filter(({ active }) => active !== false);
  const [elegido] = [...(encendidos.length > 0 ? encendidos : ciclos)].sort(
    (a, b) =>
      editada(b) - editada(a) ||
      aNumero(a.order) - aNumero(b.order) ||
      (aTexto(a.id) < aTexto(b.id) ? -1 : Number(aTexto(a.id) > aTexto(b.id))),
  );
  return elegido ?? null;
}

function editada({ updatedAt, createdAt }: DefinicionKpi): number {
  return aMilisegundos(updatedAt) || aMilisegundos(createdAt);
}

export function resolveCommercialCycle(
  definiciones: readonly DefinicionKpi[] | undefined,
  hoy: Dia,
): CommercialCycle {
  const kpi = pickCommercialCycleKpi(definiciones);
  const label = "Ciclo Comercial";
  if (!kpi) {
    const { start: startDate, end: endDate } = getPeriodDateRange("MONTH", hoy);
    return { kpi, startDate, endDate, includeSaturdays: false, excludedDates: [], label, challenge: null };
  }
  const tarjeta = leerTarjeta(kpi);
  const { start, end } = getPeriodDateRange(
    tarjeta.period,
    hoy,
    tarjeta.customStartDate,
    tarjeta.customEndDate,
  );
  return {
    kpi,
    startDate: start,
    endDate: end,
    includeSaturdays: tarjeta.includeSaturdays === true,
    excludedDates: tarjeta.excludedDates,
    label: tarjeta.label || label,
    challenge: retoDe(kpi),
  };
}

function retoDe(kpi: DefinicionKpi): CommercialCycleChallenge | null {
  const tarjeta = leerTarjeta(kpi);
  const { challengeFieldKey, challengeStartDate, challengeDeadline, challengeExcludedDates } = tarjeta;
  // Only what was entered for the challenge itself: other cards take the rest from their own goal and days.
  const targetValue = aNumero(kpi.challengeTargetValue);
  const completo = challengeFieldKey && challengeStartDate && challengeDeadline && targetValue > 0;
  if (!tarjeta.isChallenge || !completo) return null;
  return {
    fieldKey: challengeFieldKey,
    fieldLabel: tarjeta.challengeFieldLabel || challengeFieldKey,
    type: aTexto(kpi.challengeType) || "NUMBER",
    targetValue,
    startDate: challengeStartDate,
    endDate: challengeDeadline,
    includeSaturdays: kpi.challengeIncludeSaturdays === true,
    excludedDates: Array.isArray(kpi.challengeExcludedDates) ? challengeExcludedDates : [],
    title: tarjeta.challengeTitle,
    displayMode: tarjeta.challengeDisplayMode,
    colorMode: kpi.challengeColorMode === "custom" ? "custom" : "card",
    color: tarjeta.challengeColor ?? "#3b82f6",
    barHeight: tarjeta.challengeBarHeight,
    textAlign: tarjeta.challengeTextAlign,
    showStatus: tarjeta.challengeShowStatus,
    showValues: tarjeta.challengeShowValues,
    showPercentage: tarjeta.challengeShowPercentage,
    showGap: tarjeta.challengeShowGap,
    showDailyTarget: tarjeta.challengeShowDailyTarget,
  };
}
