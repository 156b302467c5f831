import { type DistributionTarget, readDistributionTarget, roleMatchesTarget } from "#domain/permisos/roles";

/** `VITE_TARGET_ROLE` builds the application for one field role; without it everybody signs in. */
export function getDistributionTargetRole(): DistributionTarget | undefined {
  return readDistributionTarget(import.meta.env.VITE_TARGET_ROLE);
}

export function matchesDistributionTarget(rol: string | undefined, alternativa?: string): boolean {
  return roleMatchesTarget(getDistributionTargetRole(), rol, alternativa);
}
