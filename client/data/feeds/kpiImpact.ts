/*
 * Checks a loosely typed value and turns it into a summary impact, or into null when its source
 * type or revision can't be used.
 */
import type { Value } from "#domain/documents";
import { aTexto } from "#domain/texto";

/** What a change means for the summaries that the server computes. */
export interface KpiImpact {
  sourceType: "ORDER" | "VISIT";
  revision: number;
  scopeKeys: string[];
  dates: string[];
  months: string[];
}

export function parseKpiImpact(value: Value | undefined): KpiImpact | null {
  if (typeof value !== "object" || value === null || Array.isArray(value) || !("sourceType" in value))
    return null;
  const { sourceType, revision, scopeKeys, dates, months } = value;
  // A missing revision becomes 0 and is refused below, while the text "12" passes as 12.
  const number = Number(revision ?? 0);
  if ((sourceType !== "ORDER" && sourceType !== "VISIT") || !Number.isFinite(number) || number <= 0)
    return null;
  return {
    sourceType,
    revision: number,
    scopeKeys: texts(scopeKeys),
    dates: texts(dates),
    months: texts(months),
  };
}

function texts(value: Value | undefined): string[] {
  // Anything but a list counts as empty and doesn't invalidate the impact.
  return Array.isArray(value) ? value.map(aTexto) : [];
}
