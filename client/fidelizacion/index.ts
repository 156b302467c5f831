/** Incentives of the staff. */
export { IncentiveCard, type IncentiveCardProps } from "./IncentiveCard";
export { INCENTIVE_ICONS, INCENTIVE_PALETTE, incentiveColors } from "./incentivoVisual";
export { subscribeIncentiveRules } from "./subscribeIncentiveRules";
