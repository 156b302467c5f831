/*
 * Tells whether a card can be computed, must wait or has failed, by reducing the states of the
 * sources it reads to the worst one. On the device the card's keys decide which sources count; for
 * published figures cardDataSources lists them. Routes are weighed in both cases.
 */
import type { IncentiveRule } from "../../incentivos/incentivo";
import { cardFieldKeys } from "../definiciones/claves";
import type { DefinicionKpi } from "../definiciones/tarjeta";
import {
  canonicalMetricKey,
  isFastPathKpiSet,
  type KpiScopeType,
  type MetricDataSource,
  metricNeedsOrders,
} from "../indicadores";
import {
  cardDataSources,
  cuentaVisitas,
  INVENTORY_KEYS,
  isHeaderOnlyCard,
  LOCAL_OPERATIONAL_KEYS,
  tieneClave,
} from "./necesidades";

/** Whether the records have come from which a card is computed, or can't be had. */
export type Disponibilidad = "lista" | "espera" | "fallo";

export interface DatosLocales {
  tipo: "local";
  /** Cards read their own orders: on the home view and on a person's dashboard. */
  leenSusPedidos: boolean;
  /** There are no orders that a card could read. */
  sinCopia: boolean;
  cabeceras: Disponibilidad;
  pedidos: Disponibilidad;
  visitas: Disponibilidad;
  catalogo: Disponibilidad;
  contadores: Disponibilidad;
}

export interface DatosPublicados {
  tipo: "publicada";
  ambito: KpiScopeType;
  conResumenes: boolean;
  incentivos: readonly IncentiveRule[];
  fuentes: { readonly [Fuente in MetricDataSource]: Disponibilidad };
}

export function disponibilidadDe(
  definicion: DefinicionKpi,
  datos: DatosLocales | DatosPublicados,
  rutas: Disponibilidad,
): Disponibilidad {
  // A source that the card doesn't use counts as "lista", so it can't hold the card back.
  const deRutas = tieneClave(definicion, (clave) => clave === "ven_top_ruta") ? rutas : "lista";
  if (datos.tipo === "local") return peor([deRutas, enLocal(definicion, datos)]);
  const fuentes = cardDataSources(definicion, datos.ambito, datos.conResumenes, datos.incentivos);
  return peor([deRutas, ...fuentes.map((fuente) => datos.fuentes[fuente])]);
}

function enLocal(definicion: DefinicionKpi, datos: DatosLocales): Disponibilidad {
  const claves = cardFieldKeys(definicion);
  const deVisitas = canonicalMetricKey(definicion.fieldKey) === "op_visitas_total";
  const leeSusPedidos = datos.leenSusPedidos && isFastPathKpiSet(claves);
  // Must come before the next check, which would call a card ready though it has no orders to
  // read.
  if (datos.sinCopia && (leeSusPedidos || claves.some(metricNeedsOrders))) return "fallo";
  if (leeSusPedidos && !deVisitas) return "lista";
  if (isHeaderOnlyCard(definicion)) return datos.cabeceras;
  // One key outside the set is enough to send the card on to the general check below.
  if (deVisitas && claves.every((clave) => LOCAL_OPERATIONAL_KEYS.has(clave))) return datos.contadores;
  return peor([
    claves.some((clave) => INVENTORY_KEYS.has(clave)) ? datos.catalogo : "lista",
    claves.some(cuentaVisitas) ? datos.visitas : "lista",
    claves.some(metricNeedsOrders) ? datos.pedidos : "lista",
  ]);
}

/**
 * Failure outweighs waiting: "espera" with "fallo" gives "fallo". An empty list gives "lista".
 */
function peor(varias: readonly Disponibilidad[]): Disponibilidad {
  if (varias.includes("fallo")) return "fallo";
  return varias.includes("espera") ? "espera" : "lista";
}
