import type { Dia } from "../tiempo";
import type { MetricaMeta } from "./metas";

export const etiquetasTipoObjetivo = {
  PUNTO: "Meta de caja",
  CAJERO: "Reto de cajero",
  CLIENTE: "Reto de cliente",
} as const;

export type TipoObjetivo = keyof typeof etiquetasTipoObjetivo;

export const etiquetasObjetivoPos = {
  EN_CURSO: "En curso",
  CUMPLIDA: "Cumplida",
  NO_CUMPLIDA: "No cumplida",
  ANTERIOR: "Versión anterior",
} as const;

type EstadoObjetivo = keyof typeof etiquetasObjetivoPos;

/** A reward of the staff that hangs on a goal. */
export type IncentivoObjetivo = {
  id: string;
  pagado: boolean;
  /** "MONEY" for a bonus in pesos. */
  rewardType: string;
  bonusAmount: number;
  rewardDescription: string;
};

/** A goal or challenge with its progress, as the till shows it. */
export type ObjetivoPos = {
  id: string;
  tipo: TipoObjetivo;
  nombre: string;
  inicio: Dia;
  fin: Dia;
  metrica: MetricaMeta;
  meta: number;
  /** Absent where the register counts blind. */
  avance?: number;
  cumplido: boolean;
  oculto: boolean;
  incentivos?: IncentivoObjetivo[];
};

/** One goal, subject and period, as the office follows it. */
export type FilaSeguimientoPos = {
  id: string;
  cajaNombre: string;
  nombre: string;
  tipo: TipoObjetivo;
  sujetoNombre: string;
  inicio: Dia;
  fin: Dia;
  meta: number;
  avance: number;
  falta: number;
  metrica: MetricaMeta;
  porcentaje: number;
  estado: EstadoObjetivo;
};
