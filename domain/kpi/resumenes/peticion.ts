import type { IncentiveRule } from "../../incentivos/incentivo";
import type { Dia } from "../../tiempo";
import type { ReglaDiasHabiles } from "../calendario/diasHabiles";
import type { ProductoKpi, VisitaKpi } from "../contexto";
import type { TargetRequest, UsuarioKpi } from "../cuotas";
import type { ClaveDeIndicador, KpiScopeType } from "../indicadores";
import type { ClienteKpi } from "../lectura/clientes";
import type { ConsultasDeResumenes } from "./consultas";

/** A figure that is asked of the published ones. All but the first fields matter to a few keys only. */
export interface KpiValueRequest
  extends Pick<TargetRequest, "targetSource" | "targetMetricKey" | "targetValue" | "remuneracionRules">,
    ReglaDiasHabiles {
  fieldKey: string;
  /** May be `GLOBAL_START`. */
  startDate: Dia;
  endDate: Dia;
  scopeType: KpiScopeType;
  /** A client or a seller. */
  scopeId?: string;
  users?: readonly UsuarioKpi[];
  /** The seller whose pay and goal are asked. */
  user?: UsuarioKpi | null;
  achievements?: readonly IncentiveRule[];
  /** The visits on the device, which may know more than was published. */
  visits?: readonly VisitaKpi[];
  clients?: readonly ClienteKpi[];
  catalog?: readonly ProductoKpi[];
  commercialCycleStartDate?: Dia;
  commercialCycleEndDate?: Dia;
}

/** A number, a text in the one form that cards and charts read, or null: these figures don't answer it. */
export type ValorPublicado = number | string | null;

/** What is behind a figure while it is worked out. */
export interface Pregunta {
  peticion: KpiValueRequest;
  clave: string;
  scopeKey: string;
  hoy: Dia;
}

/** How the published figures answer one key; the same rule may answer several. */
export type ReglaPublicada = (pregunta: Pregunta, consultas: ConsultasDeResumenes) => Promise<ValorPublicado>;

export type ReglasPublicadas = { readonly [Clave in ClaveDeIndicador]?: ReglaPublicada };
