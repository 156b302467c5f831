const CAMPOS_FIRMA = [
  "id",
  "assignedUserId",
  "startDate",
  "endDate",
  "metricType",
  "winningThreshold",
  "rewardType",
  "bonusAmount",
  "strategy",
] as const;

/**
 * What defines an incentive, as one text: two with the same signature reward the same, in whatever order their
 * fields were stored.
 */
export function getIncentiveSignature(
  incentivo: { [campo in (typeof CAMPOS_FIRMA)[number]]?: unknown },
): string {
  return JSON.stringify(CAMPOS_FIRMA.map((campo) => ordenar(incentivo[campo])));
}

function ordenar(valor: unknown): unknown {
  if (Array.isArray(valor)) return valor.map(ordenar);
  if (typeof valor !== "object" || valor === null) return valor;
  return Object.fromEntries(
    Object.entries(valor)
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .map(([campo, miembro]) => [campo, ordenar(miembro)]),
  );
}
