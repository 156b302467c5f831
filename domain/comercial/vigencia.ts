import type { Dia } from "../tiempo";

/** Whether an offer is in force on a day. Its first and last day belong to it; without them it has no bounds. */
export function ofertaVigente(
  oferta: { activo?: unknown; fecha_inicio?: unknown; fecha_fin?: unknown },
  dia: Dia,
): boolean {
  const { activo, fecha_inicio: inicio, fecha_fin: fin } = oferta;
  const haEmpezado = typeof inicio !== "string" || inicio.slice(0, 10) <= dia;
  const haTerminado = typeof fin === "string" && fin !== "" && fin.slice(0, 10) < dia;
  return activo === true && haEmpezado && !haTerminado;
}
