/*
 * Decides what the summary cards say and how they look, without drawing anything. Stored looks of
 * unknown shape go through normalizeInicioSummaryAppearance, which yields a full record for each
 * card; fondoDeResumen then picks the background from such a record. Apart from that,
 * inicioSummaryCardValue turns the figures into the texts of one card.
 */
import { formatCop } from "#domain/dinero";
import type { TarjetaDeResumen } from "#domain/kpi/definiciones/inicio";
import type { Color } from "#domain/kpi/definiciones/tarjeta";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { normalizeHexColor } from "../../ui/color";
import { KPI_ICON_MAP } from "../iconos/catalogoIconos";
import type { InicioSummaryStats } from "./resumenDeInicio";

/** The four figures that open the home view, and how the company wants them to look. */

export const INICIO_SUMMARY_CARDS = {
  ventasMes: "Ventas Mes",
  pedidosTotales: "Pedidos Totales",
  ventasHoy: "Ventas Hoy",
  visitas: "Visitas",
} as const satisfies { [Id in TarjetaDeResumen]: string };

/**
 * The order in which the cards are drawn.
 */
export const IDS_DE_RESUMEN: readonly TarjetaDeResumen[] = [
  "ventasMes",
  "pedidosTotales",
  "ventasHoy",
  "visitas",
];

export interface AparienciaDeResumen {
  /** One of the tones, or "personalizado" for a colour of one's own. */
  backgroundTone: string;
  backgroundColor: Color;
  iconColor: Color;
  iconBackgroundColor: Color;
  /** "default" is the card's own icon. */
  iconKey: string;
}

export type InicioSummaryAppearance = { [Id in TarjetaDeResumen]: AparienciaDeResumen };

/**
 * Looked up both to check a stored tone and to find its colour. "personalizado" is left out on
 * purpose of the lookup: it has no fixed colour, so fondoDeResumen falls back to the stored one.
 */
const INICIO_BACKGROUND_TONES: ReadonlyMap<string, Color> = new Map([
  ["blanco", "#ffffff"],
  ["gris", "#eef2f6"],
  ["violeta", "#f0edff"],
  ["azul", "#eaf1ff"],
  ["celeste", "#e8f8fb"],
  ["verde", "#eaf8f0"],
  ["arena", "#fbf4e6"],
  ["rosa", "#fcecf4"],
]);

/** Whatever was stored, complete: what is missing or odd looks as it did at first. */
export function normalizeInicioSummaryAppearance(guardada: unknown): InicioSummaryAppearance {
  // If the whole value isn't a record, each card is read from undefined and gets its defaults.
  const de = (id: TarjetaDeResumen) => leerApariencia(esRegistro(guardada) ? guardada[id] : undefined);
  return {
    ventasMes: de("ventasMes"),
    pedidosTotales: de("pedidosTotales"),
    ventasHoy: de("ventasHoy"),
    visitas: de("visitas"),
  };
}

function leerApariencia(guardada: unknown): AparienciaDeResumen {
  const registro = esRegistro(guardada) ? guardada : {};
  const color = (campo: string) => normalizeHexColor(aTexto(registro[campo]));
  const tono = aTexto(registro.backgroundTone);
  const iconKey = aTexto(registro.iconKey);
  // Each field falls back by itself, so one odd value doesn't spoil the rest. A stored tone "azul"
  // without a colour gives "#eaf1ff"; an unknown tone without one becomes "blanco" with "#ffffff".
  return {
    backgroundTone: tono === "personalizado" || INICIO_BACKGROUND_TONES.has(tono) ? tono : "blanco",
    backgroundColor: color("backgroundColor") || (INICIO_BACKGROUND_TONES.get(tono) ?? "#ffffff"),
    iconColor: color("iconColor") || "#ffffff",
    iconBackgroundColor: color("iconBackgroundColor") || "#6d5dfb",
    iconKey: KPI_ICON_MAP.has(iconKey) ? iconKey : "default",
  };
}

/** A tone stands for its colour; white and free colours for the one that is stored with them. */
export function fondoDeResumen({ backgroundTone, backgroundColor }: AparienciaDeResumen): Color {
  // White is skipped here so that a colour stored with it still shows: "blanco" with "#123456"
  // gives "#123456", while "azul" with the same colour gives "#eaf1ff".
  const tono = backgroundTone === "blanco" ? undefined : INICIO_BACKGROUND_TONES.get(backgroundTone);
  return tono ?? backgroundColor;
}

export function inicioSummaryCardValue(
  id: TarjetaDeResumen,
  { ventasMes, countPedidos, ventasHoy, visitasMes, cumplimiento, seIgnora }: InicioSummaryStats,
): { value: string; meta: string; accent: boolean } {
  // "MES" blanks every card; another non-empty value blanks only today's sales. This must come
  // before the switch, or figures that aren't known would be shown as if they were.
  if (seIgnora === "MES" || (seIgnora && id === "ventasHoy")) {
    return { value: "—", meta: "Sin conexión", accent: false };
  }
  switch (id) {
    case "ventasMes": {
      // A share of 87.46 reads "87.5% Meta"; at zero or below the line is left empty.
      const meta = cumplimiento > 0 ? `${cumplimiento.toFixed(1)}% Meta` : "";
      return { value: formatCop(ventasMes), meta, accent: true };
    }
    case "pedidosTotales":
      return { value: String(countPedidos), meta: "Este Mes", accent: false };
    case "ventasHoy":
      return { value: formatCop(ventasHoy), meta: "En Tiempo Real", accent: true };
    case "visitas":
      return { value: String(visitasMes), meta: "Realizadas", accent: false };
  }
}
