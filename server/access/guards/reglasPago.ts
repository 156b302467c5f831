import { type Fields, isFields, recordsIn, sameValue, type Value } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { aTexto } from "#domain/texto";
import { diaEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import type { Change, WriteContext } from "../change";

const QUOTAS = { salesQuota: "quotaHistory", ordersQuota: "ordersQuotaHistory" } as const;
type Quota = keyof typeof QUOTAS;
const QUOTA_FIELDS = Object.keys(QUOTAS) as Quota[];

/**
 * A quota that a page changes holds from this month on. Past months are judged by the one that held then: where the
 * page says nothing of the past, the old value goes into its history, else it would count as no goal at all.
 */
export function keepQuotaHistory(sent: Value, { before }: Change, { tx }: WriteContext): Value {
  const stored = recordsIn(before?.rules);
  const month = diaEnBogota(tx.now).slice(0, 7);
  const rules = recordsIn(sent);
  const gone = stored.filter((old) => !rules.some((rule) => paysAlike(rule, old)));
  // Nothing else remembers what its people were to sell.
  if (gone.some((old) => hasPast(old, stored, month))) {
    throw new Refusal(
      "failed-precondition",
      "Los meses pasados se miden con las cuotas de esta regla. Cambia sus valores en lugar de eliminarla.",
    );
  }
  return rules.map((rule) => {
    const old = stored.find((one) => paysAlike(one, rule));
    if (!old) return beginning(rule, stored, month);
    const changed = QUOTA_FIELDS.filter((quota) => rule[quota] !== old[quota]);
    return changed.reduce((result, quota) => fromMonthOn(quota, month, result, old), rule);
  });
}

/** A new rule holds from this month on. Until somebody has one of his own, that of his role holds for him. */
function beginning(rule: Fields, stored: readonly Fields[], month: string): Fields {
  const ofRole = stored.find(({ userId, roleId }) => !userId && roleId === rule.roleId);
  const held = { salesQuota: 0, ordersQuota: 0, ...ofRole };
  return QUOTA_FIELDS.reduce((result, quota) => fromMonthOn(quota, month, result, held), rule);
}

/** Whether past months are measured by a rule, and nothing else could tell what held then. */
function hasPast(rule: Fields, stored: readonly Fields[], month: string): boolean {
  return hadGoals(rule, month) && !beganIn(month, rule, stored);
}

/** A rule that was made this month, maybe by mistake, only repeats what held before it. */
function beganIn(month: string, rule: Fields, stored: readonly Fields[]): boolean {
  const { quotaHistory: _sales, ordersQuotaHistory: _orders, ...withoutPast } = rule;
  const begun = beginning(withoutPast, stored, month);
  return QUOTA_FIELDS.every((quota) => sameValue(rule[QUOTAS[quota]], begun[QUOTAS[quota]]));
}

/** Whether two rules are for the same person, or for the same role. */
function paysAlike(one: Fields, other: Fields): boolean {
  return one.userId === other.userId && one.roleId === other.roleId;
}

/** Whether a rule tells a goal of some month before this one. */
function hadGoals(rule: Fields, month: string): boolean {
  const goals = Object.entries(isFields(rule.monthlyGoals) ? rule.monthlyGoals : {});
  return QUOTA_FIELDS.some((quota) => {
    const history = recordsIn(rule[QUOTAS[quota]]);
    // Since the last of them ended, the present quota holds.
    const heldAlready = history.length > 0 && history.every(({ until }) => aTexto(until) < `${month}-01`);
    return (
      (heldAlready && aNumero(rule[quota]) > 0) ||
      history.some(({ val }) => aNumero(val) > 0) ||
      goals.some(([of, goal]) => of < month && isFields(goal) && aNumero(goal[quota]) > 0)
    );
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
