import type { ReactNode } from "react";
import { plegarEstado } from "#domain/texto";
import lista from "../styles/reportTableStyles.module.css";

/** Whatever isn't here is grey: drafts, what is switched off, what has come to nothing. */
const ESTADOS_POR_COLOR = {
  /** Holds, or is paid. */
  "#10b981": [
    "ACTIVO",
    "ACTIVA",
    "FACTURADO",
    "PAGADO",
    "PAGADA",
    "DISPONIBLE",
    "TURNO ABIERTO",
    "CUMPLIDA",
    "META ALCANZADA",
  ],
  /** Has been handed over, or done. */
  "#3b82f6": ["ENTREGADO", "ENVIADO", "APLICADO", "RESUELTO", "HECHA", "CERRADA"],
  /** Is under way. */
  "#8b5cf6": ["EN RUTA", "EN TRANSITO", "EN CURSO", "EN PROGRESO"],
  /** Waits for somebody. */
  "#f59e0b": [
    "PENDIENTE",
    "PARCIAL",
    "PAUSADO",
    "REVISION",
    "EN REVISION",
    "EN ESPERA",
    "REENVIO",
    "SIN EMPEZAR",
    "ALTA INCOMPLETA",
    "CIERRE POR REVISAR",
    "POR ASIGNAR",
    "POR ENVIAR",
    "PROGRAMADA",
  ],
  /** Is void, or came too late. */
  "#ef4444": ["ANULADO", "VENCIDO", "VENCIDA", "NO CUMPLIDA"],
} as const;

const COLORES: ReadonlyMap<string, string> = new Map(
  Object.entries(ESTADOS_POR_COLOR).flatMap(([color, estados]) => estados.map((estado) => [estado, color])),
);

/**
 * How something stands: its word behind a coloured square, alike in every list.
 *
 *     <Estado estado={pedido.estado} />
 *     <Estado estado={situacion}>{ETIQUETAS[situacion]}</Estado>
 */
export function Estado({
  estado,
  children = estado,
}: {
  /** Records of old may have none. */
  estado: string | undefined;
  children?: ReactNode;
}) {
  if (!estado) return null;
  const background = COLORES.get(plegarEstado(estado)) ?? "#6b7280";
  return (
    <span className={lista.withIndicator}>
      <span className={lista.indicator} style={{ background }} aria-hidden />
      {children}
    </span>
  );
}
