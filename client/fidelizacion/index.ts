import { lazyView } from "../shell/lazyView";

/** Incentives of the staff, and what orders take of the clients' loyalty. */
export { verificarCuponFidelizacion } from "../services/fidelizacion";
export { IncentiveCard } from "./IncentiveCard";
export { INCENTIVE_ICONS, INCENTIVE_PALETTE, incentiveColors } from "./incentivoVisual";
export { subscribeIncentiveRules } from "./subscribeIncentiveRules";

/** These need a `Suspense` around them: they load when they are first shown. */
export const FidelizacionClientesView = lazyView(() => import("./programas/FidelizacionClientesView"));
export const SeguimientoFidelizacion = lazyView(() => import("./seguimiento/SeguimientoFidelizacion"));
export type { FacturaParaCanje } from "./programas/vista";
