/** What the staff earns for reaching a goal: how it looks, and the list of all that are set. */
export { IncentiveCard } from "./IncentiveCard";
export { INCENTIVE_ICONS, INCENTIVE_PALETTE, incentiveAmount } from "./incentivoVisual";
