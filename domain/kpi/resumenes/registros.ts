import type { Dia } from "../../tiempo";
import type { KpiScopeType } from "../indicadores";

/** The published figures as dashboards read them. All amounts are pesos, all counts are of a whole period. */

/** Numbers that orders add up to. A period's are the sums of its days'. */
export const MEDIDAS = [
  "salesTotal",
  /** Of the sales, what counts towards a goal: refused orders don't. */
  "goalSalesTotal",
  "orderCount",
  "activeClientOrderCount",
  "approvedSalesTotal",
  "approvedOrderCount",
  "invoicedCount",
  "invoicedSalesTotal",
  "costTotal",
  "cancelledCount",
  "returnCount",
  "returnValue",
  "deliveredCount",
  "dispatchedCount",
  "pendingCount",
  "deliveryAttemptCount",
  "perfectDeliveryCount",
] as const;

export type Medida = (typeof MEDIDAS)[number];

/** Everything, a month or a day: "ALL", "2026-03", "2026-03-10". */
export type ClaveDePeriodo = string;

export const TODO_EL_TIEMPO = "ALL";

export type VentasDePeriodo = { salesTotal: number; orderCount: number };

/** One scope in one period. What is absent is 0, or wasn't asked for. */
export type KpiSummary = { [Campo in Medida]?: number } & {
  scopeKey?: string;
  scopeType?: KpiScopeType;
  scopeId?: string;
  periodKey?: ClaveDePeriodo;
  /** Distinct buyers. */
  activeClientCount?: number;
  salesSeriesByDate?: { [dia: Dia]: VentasDePeriodo };
  /** Only of all time. */
  salesSeriesByMonth?: { [mes: string]: VentasDePeriodo };
  activeClientCountByPeriod?: { [mes: string]: { count: number } };
  /** Contacts that led to a sale, and that didn't. */
  salesTouches?: Contactos;
  noSaleTouches?: Contactos;
};

type Contactos = { [contacto: string]: { count: number } };

export type VentaDeProducto = { amount: number; units: number; orderCount: number };

/** One product in one scope. */
export interface KpiProductSummary extends VentaDeProducto {
  scopeKey: string;
  scopeType: KpiScopeType;
  scopeId: string;
  periodKey: ClaveDePeriodo | "RANGE";
  sku: string;
  name: string;
  presentation: string;
  seriesByDate: { [dia: Dia]: VentaDeProducto };
}

/** GOAL: sellers by what of their sales counts towards a goal. */
export type TipoDeDimension = "VENDOR" | "GOAL" | "SEGMENT" | "ROUTE" | "ZONE";

/** The company's sales of one seller, segment, route or zone. It holds only the names of its own type. */
export interface KpiDimensionSummary {
  scopeKey: "GLOBAL";
  dimensionType: TipoDeDimension;
  periodKey: ClaveDePeriodo | "RANGE";
  vendorId?: string;
  vendorName?: string;
  segmentName?: string;
  routeName?: string;
  zoneName?: string;
  amount: number;
  orderCount: number;
}

/** What a scope's figures are stored and asked for under. */
export function scopeKeyOf(tipo: KpiScopeType, id?: string): string {
  return tipo === "GLOBAL" ? "GLOBAL" : `${tipo}:${(id ?? "").trim()}`;
}

export function leerAmbito(scopeKey: string): { tipo: KpiScopeType; id: string } {
  const [tipo = "", ...id] = scopeKey.split(":");
  return { tipo: tipo === "CLIENT" || tipo === "VENDOR" ? tipo : "GLOBAL", id: id.join(":") };
}

/** Which of the published figures these are, for the server that writes them and the devices that load them. */
export interface Edicion {
  generation: string;
  revision: number;
  generatedAtMillis: number;
  objectGeneration: string;
  definitionsRevision: number;
}
