/*
 * Draws an incentive as a card: icon, title, category, person, period, optionally the conditions,
 * and the reward at the foot. Colours, icon and wording are derived from the rule, while the
 * caller adds buttons, extra content or another reward. The compact form shows the same parts in a
 * different arrangement.
 */
import { User } from "lucide-react";
import type { ReactNode } from "react";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { diaEscrito } from "#domain/tiempo";
import { Datos } from "../ui/lists/Datos";
import styles from "./IncentiveCard.module.css";
import {
  incentiveCategoryLabel,
  incentiveColors,
  incentiveGoal,
  incentiveIcon,
  incentiveObjective,
  incentiveReward,
} from "./incentivoVisual";

export interface IncentiveCardProps {
  rule: IncentiveRule;
  /** Whom it is for. */
  actorName?: string | undefined;
  offerName?: string;
  /** Shows the goal and how much of it wins. */
  conditions?: boolean;
  /**
   * Puts the title beside the icon, person and category on one line, and moves the actions from
   * the top to the foot.
   */
  compactHeader?: boolean;
  /** Takes the place of the reward as the incentive states it. */
  reward?: ReactNode;
  actions?: ReactNode;
  footer?: ReactNode;
  children?: ReactNode;
}

/** An incentive, as everybody it concerns sees it. */
export function IncentiveCard(props: IncentiveCardProps) {
  const { rule, conditions = false, compactHeader = false, actions, footer } = props;
  const { main, soft } = incentiveColors(rule);
  const Icon = incentiveIcon(rule);
  const title = <h3 className={styles.title}>{rule.title || "Incentivo"}</h3>;
  const badge = <span className={styles.category}>{incentiveCategoryLabel(rule)}</span>;
  const actor = props.actorName && (
    <span className={styles.actor}>
      {!compactHeader && <User size={15} aria-hidden="true" />}
      {props.actorName}
    </span>
  );
  const forTeam = rule.assignedUserId === "ALL";
  // The two colours are handed to the stylesheet as custom properties. A reward from the caller
  // wins unless it is null or undefined, in which case the rule's own is shown.
  return (
    <article className={styles.card} style={{ "--incentive-main": main, "--incentive-soft": soft }}>
      <div className={styles.top}>
        <span className={styles.icon} aria-hidden="true">
          <Icon size={24} />
        </span>
        {compactHeader && title}
        {(!compactHeader || forTeam) && (
          <span className={styles.actions}>
            {forTeam && <span className={styles.team}>Equipo</span>}
            {!compactHeader && actions}
          </span>
        )}
      </div>
      {compactHeader ? (
        <div className={styles.identity}>
          {actor}
          {badge}
        </div>
      ) : (
        <>
          {badge}
          {title}
          {actor}
        </>
      )}
      <Period {...rule} />
      {conditions && <Conditions rule={rule} offerName={props.offerName} />}
      {props.children}
      <div className={styles.footer}>
        <p className={styles.reward}>
          <small>Recompensa</small>
          <strong>{props.reward ?? incentiveReward(rule)}</strong>
        </p>
        {footer}
        {compactHeader && actions}
      </div>
    </article>
  );
}

function Period({ startDate, endDate }: IncentiveRule) {
  // With neither date there is no period at all; with just one, the other shows a dash.
  if (!startDate && !endDate) return null;
  return (
    <Datos
      className={styles.period}
      datos={[
        ["Inicia:", diaEscrito(startDate ?? "") || "—"],
        ["Termina:", diaEscrito(endDate ?? "") || "—"],
      ]}
    />
  );
}

function Conditions({ rule, offerName }: { rule: IncentiveRule; offerName: string | undefined }) {
  // A rule without a threshold is won at 100 % of its goal.
  const { commercial, winningThreshold = 100 } = rule;
  const required = commercial?.impactClients ? ` · ${commercial.impactClients} clientes requeridos` : "";
  // A commercial rule with a team of 3 and 5 clients to reach reads "3 · 5 clientes requeridos".
  // Without a team it reads "0", which as text is kept.
  const rows: (readonly [name: string, value: string | undefined])[] = [
    ["Meta", incentiveGoal(rule)],
    ["Para ganar", `${winningThreshold}%`],
    ["Objetivo", incentiveObjective(rule)],
    ["Participantes", commercial && `${commercial.teamUserIds?.length ?? 0}${required}`],
    ["Oferta vinculada", offerName],
  ];
  // Rows without a value are dropped, such as the offer when no name is passed or the participants
  // when the rule has no commercial part.
  return <Datos className={styles.conditions} datos={rows.filter(([, value]) => value)} />;
}
