import { esPorProducto } from "../../incentivos/edicion";
import type { IncentiveRule } from "../../incentivos/incentivo";
import { type Dia, esDia } from "../../tiempo";
import type { CommercialCycle } from "../calendario/cicloComercial";
import {
  type ClaveDeIndicador,
  canonicalMetricKey,
  type ListaDeKpi,
  listasDeIndicador,
  metricNeedsOrders,
  pedidosDeIndicador,
  type UsoDeLista,
} from "../indicadores";
import { diasDeBono } from "../pago";
import type { Pregunta } from "./preguntas";

/** Charts whose reader chooses the period himself: they always get all days. */
export const ALL_TIME_CHART_KEYS: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "chart_historico_ventas",
  "chart_historico_clientes",
  "chart_clientes_activos",
  "chart_historico_entregas",
  "chart_entregas_tendencia",
  "chart_pdv_presencia",
  "chart_historico_vendedores",
  "chart_vendedores_ranking",
  "chart_rutas_comparativo",
  "chart_historico_productos",
  "chart_productos_top",
  "chart_categorias_venta",
  "chart_clientes_top",
  "chart_clientes_compras",
  "chart_segmentos",
  "chart_clientes_segmentos",
]);

/** An end that is absent is open. */
export interface ConsultaDePedidos {
  dateFrom?: Dia;
  dateTo?: Dia;
  /** Without their lines. */
  headersOnly?: true;
}

/** The records without which a card can't show all that it has to: loading and waiting go by this alone. */
export interface NecesidadesDeTarjeta {
  /** Null: none. */
  pedidos: ConsultaDePedidos | null;
  listas: ReadonlyMap<ListaDeKpi, UsoDeLista>;
}

export interface SituacionDeNecesidades {
  ciclo: Ventana;
  /** What somebody else answers is computed from no record: the published sums, or running counts. */
  responde: (clave: string) => boolean;
  incentivos: readonly IncentiveRule[];
  /** Charts have the view to themselves, and their reader chooses the days. */
  enAnalisis: boolean;
}

const DE_BONOS = "inc_bonos_ganados";
/** Their window isn't enough: what was done for a bonus before it counts, too. */
const DESDE_ANTES: readonly string[] = [DE_BONOS, "ven_sueldo_proyectado"] satisfies ClaveDeIndicador[];

type Ventana = Pick<CommercialCycle, "startDate" | "endDate">;

export function necesidadesDeTarjeta(
  preguntas: readonly Pregunta[],
  situacion: SituacionDeNecesidades,
): NecesidadesDeTarjeta {
  const { responde, incentivos, enAnalisis } = situacion;
  const listas = new Map<ListaDeKpi, UsoDeLista>();
  const agregar = (lista: ListaDeKpi, uso: UsoDeLista) => {
    if (listas.get(lista) !== "cifra") listas.set(lista, uso);
  };
  for (const { clave } of preguntas) {
    const seCalcula = !responde(clave);
    for (const [lista, uso] of listasDeIndicador(clave)) {
      // The sums are asked about pay too: it goes into the question, as incentives do.
      if (seCalcula || lista === "incentivos" || lista === "pagos") agregar(lista, uso);
      else if (enAnalisis) agregar(lista, "detalle");
    }
    // Without incentives a person's fixed bonuses are what he has won.
    if (incentivos.length === 0 && canonicalMetricKey(clave) === DE_BONOS) agregar("pagos", "cifra");
    const pagaVisitas = incentivos.some(({ metricType }) => metricType === "VISITS_COUNT");
    if (seCalcula && pagaVisitas && canonicalMetricKey(clave) === DE_BONOS) agregar("visitas", "cifra");
  }
  const calculadas = preguntas.filter(({ clave }) => !responde(clave));
  return { pedidos: consultaDe(calculadas, situacion), listas };
}

function consultaDe(
  calculadas: readonly Pregunta[],
  { ciclo, incentivos, enAnalisis }: SituacionDeNecesidades,
): ConsultaDePedidos | null {
  const dePedidos = calculadas.filter(({ clave }) => metricNeedsOrders(clave));
  if (dePedidos.length === 0) return null;
  const claves = dePedidos.map(({ clave }) => canonicalMetricKey(clave));
  const lecturas = claves.map(pedidosDeIndicador);
  // What comes back is counted on the day of its sale, whenever that was.
  const porProducto = claves.includes(DE_BONOS) && incentivos.some(esPorProducto);
  const elegidas = enAnalisis && claves.some((clave) => clave.startsWith("chart_"));
  if (porProducto || elegidas || lecturas.some(({ todos }) => todos)) return {};
  const ventanas: Ventana[] = dePedidos.map(({ contexto: { startDate = "", endDate = "" } }) => ({
    startDate,
    endDate,
  }));
  if (lecturas.some(({ delCiclo }) => delCiclo)) ventanas.push(ciclo);
  if (claves.some((clave) => DESDE_ANTES.includes(clave)))
    ventanas.push(...diasDeBonos(incentivos, ventanas));
  const dateFrom = enOrden(ventanas.map(({ startDate }) => startDate)).at(0);
  const dateTo = enOrden(ventanas.map(({ endDate }) => endDate)).at(-1);
  return {
    ...(dateFrom && { dateFrom }),
    ...(dateTo && { dateTo }),
    ...(!lecturas.some(({ lineas }) => lineas) && { headersOnly: true }),
  };
}

function diasDeBonos(incentivos: readonly IncentiveRule[], ventanas: readonly Ventana[]): Ventana[] {
  const dias = incentivos.flatMap((incentivo) =>
    ventanas.map(({ startDate: start, endDate: end }) => diasDeBono(incentivo, { start, end })?.antes),
  );
  return dias.flatMap((antes) => (antes ? [{ startDate: antes.start, endDate: antes.end }] : []));
}

/** No day at all when one of the windows is open. */
function enOrden(dias: readonly string[]): Dia[] {
  return dias.every(esDia) ? [...dias].sort() : [];
}

/** Whether something has come, can't be had now, or isn't for this person. */
export type Disponibilidad = "lista" | "espera" | "fallo" | "vedada";

const DE_PEOR_A_MEJOR = ["vedada", "fallo", "espera"] as const;

/** Whether everything has come that must. */
export function peorDe(varias: readonly Disponibilidad[]): Disponibilidad {
  return DE_PEOR_A_MEJOR.find((una) => varias.includes(una)) ?? "lista";
}

/** Whether a card has the lists without which there is no figure. */
export function disponibilidadDeListas(
  { listas }: NecesidadesDeTarjeta,
  estadoDe: (lista: ListaDeKpi) => Disponibilidad,
): Disponibilidad {
  return peorDe([...listas].flatMap(([lista, uso]) => (uso === "cifra" ? estadoDe(lista) : [])));
}
