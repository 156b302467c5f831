import { type Fields, recordsIn, sameValue, type Value } from "#domain/documents";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import type { Change, WriteContext } from "../change";

const QUOTAS = { salesQuota: "quotaHistory", ordersQuota: "ordersQuotaHistory" } as const;

/**
 * Past months are judged by the quota that held then. Where a page changes one and says nothing of the past, the old
 * value goes into its history: else it would count as no goal at all.
 */
export function keepQuotaHistory(sent: Value, { before }: Change, { tx }: WriteContext): Value {
  const stored = recordsIn(before?.rules);
  const today = diaEnBogota(tx.now);
  return recordsIn(sent).map((rule) => {
    const old = stored.find((one) => one.userId === rule.userId && one.roleId === rule.roleId);
    return old ? withHistory(rule, old, today) : rule;
  });
}

function withHistory(rule: Fields, old: Fields, today: Dia): Fields {
  if (rule.monthlyGoals) return rule;
  const result = { ...rule };
  for (const [quota, history] of Object.entries(QUOTAS)) {
    const was = old[quota];
    const saysNothing = rule[history] === undefined || sameValue(rule[history], old[history]);
    if (typeof was !== "number" || was === rule[quota] || !saysNothing) continue;
    const known = Array.isArray(old[history]) ? old[history] : [];
    result[history] = [...known, { until: today, val: was }];
  }
  return result;
}
