import { type Fields, isFields, recordsIn, sameValue, type Value } from "#domain/documents";
import { diaEnBogota } from "#domain/tiempo";
import type { Change, WriteContext } from "../change";

const QUOTAS = { salesQuota: "quotaHistory", ordersQuota: "ordersQuotaHistory" } as const;
type Quota = keyof typeof QUOTAS;

/**
 * A quota that a page changes holds from this month on. Past months are judged by the one that held then: where the
 * page says nothing of the past, the old value goes into its history, else it would count as no goal at all.
 */
export function keepQuotaHistory(sent: Value, { before }: Change, { tx }: WriteContext): Value {
  const stored = recordsIn(before?.rules);
  const month = diaEnBogota(tx.now).slice(0, 7);
  return recordsIn(sent).map((rule) => {
    const old = stored.find((one) => one.userId === rule.userId && one.roleId === rule.roleId);
    if (!old) return rule;
    const changed = (Object.keys(QUOTAS) as Quota[]).filter((quota) => rule[quota] !== old[quota]);
    return changed.reduce((result, quota) => fromMonthOn(quota, month, result, old), rule);
  });
}

function fromMonthOn(quota: Quota, month: string, rule: Fields, old: Fields): Fields {
  const history = QUOTAS[quota];
  const saysNothingOf = (field: string) => rule[field] === undefined || sameValue(rule[field], old[field]);
  const result = { ...rule };
  const was = old[quota];
  if (typeof was === "number" && saysNothingOf(history)) {
    const known = recordsIn(old[history]);
    const until = `${month}-01`;
    // Changed twice in a month: what held before it is known.
    const isKnown = known.some((entry) => entry.until === until);
    result[history] = isKnown ? known : [...known, { until, val: was }];
  }
  // Goals that were set month by month stand over the quota: those that are still to be reached follow it.
  const goals = rule.monthlyGoals ?? old.monthlyGoals;
  if (isFields(goals) && saysNothingOf("monthlyGoals")) {
    result.monthlyGoals = Object.fromEntries(
      Object.entries(goals).map(([of, goal]) => [
        of,
        isFields(goal) && of >= month ? { ...goal, [quota]: rule[quota] ?? 0 } : goal,
      ]),
    );
  }
  return result;
}
