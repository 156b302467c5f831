/*
 * Keeps one table of indicator and chart keys with the traits of each, and answers from it who
 * computes a key, what its points are and which records it needs. Most questions go through
 * indicadorDe, which normalises the key and moves a replaced one to its successor; calculadorDe
 * reads the key exactly as given. A key without a row gets an empty record, so its answers come
 * from defaults, the words in the key or its prefix. The key types are drawn from the same literal
 * table, which keeps the rules of each family in step with it.
 */
import { enMinusculas } from "../texto";

/** Which family of rules computes an indicator from the records on the device. */
export type Calculador = "auditorias" | "cliente" | "operaciones" | "productos" | "proveedores" | "ventas";

/** What a chart's points are, and so which facts are shown behind one of them. */
export type ChartDetailCategory =
  "ventas" | "vendedores" | "rutas" | "entregas" | "clientes" | "segmentos" | "productos" | "pdv" | "general";

/** For whom a figure is asked: the company, one seller or one client. */
export type KpiScopeType = "GLOBAL" | "VENDOR" | "CLIENT";

/** Which goal a figure is measured against: one of pesos or one of orders. */
export type TargetKind = "SALES" | "ORDERS";

/**
 * Narrower than ListaDeKpi: these are the two kinds that getMetricDataSources can ask for. Visits
 * occur in both, and the trait "visitas" feeds both answers.
 */
export type MetricDataSource = "visitas" | "pedidos";

/** What a figure goes by besides orders. */
export type ListaDeKpi =
  | "visitas"
  | "zonas"
  | "rutas"
  | "manifiestos"
  | "auditorias"
  | "incentivos"
  | "pagos"
  | "comentarios"
  | "catalogo"
  | "gastos";

/** Without it there is no figure, or the figure is right and only what stands behind it is less. */
export type UsoDeLista = "cifra" | "detalle";

/**
 * Every field is optional, so {} is a valid record and stands for a key that the table doesn't
 * know. Flags are typed as true and not as boolean: a trait is either written down or left out,
 * and the check on the table rejects false.
 */
interface Indicador {
  /** Absent: only the server's summaries answer it, or a card reads it as the name of a goal. */
  calculador?: Calculador;
  /** The server's summaries answer it, and for which scopes. */
  resumen?: readonly KpiScopeType[];
  /** Charts only; where absent it follows from the words of the key. */
  categoria?: ChartDetailCategory;
  /** A chart of pesos. */
  dinero?: true;
  /** It counts visits. */
  visitas?: true;
  /** It doesn't read orders, although its family does. */
  sinPedidos?: true;
  /**
   * Set only where a figure goes by a goal. Similar keys may differ: ventas_totales has SALES,
   * while ven_ventas_totales has none.
   */
  meta?: TargetKind;
  /** The orders of its window are enough for it: without their lines, or with them. */
  rapido?: "cabeceras" | "lineas";
  /** It also goes by what the commercial cycle has sold before. */
  delCiclo?: true;
  /**
   * Visits that the figure itself needs are not repeated here, since listasDeIndicador adds them
   * from "visitas". They are listed by hand only as detail, as in chart_historico_ventas.
   */
  listas?: { readonly [Lista in ListaDeKpi]?: UsoDeLista };
  /** The key that took the place of this one. Stored charts still name the old one. */
  ahora?: string;
}

/**
 * Written out by hand: a scope added to KpiScopeType doesn't join this list by itself, and the
 * compiler won't point to it.
 */
const TODOS: readonly KpiScopeType[] = ["GLOBAL", "VENDOR", "CLIENT"];
/**
 * For figures such as chart_vendedores_ranking: asked for one seller or one client,
 * isSnapshotMetricForScope says false.
 */
const EMPRESA: readonly KpiScopeType[] = ["GLOBAL"];
/**
 * For charts of clients such as chart_clientes_top, whose summaries answer for the company or one
 * client but not for a seller.
 */
const SIN_VENDEDOR: readonly KpiScopeType[] = ["GLOBAL", "CLIENT"];

/**
 * Without "as const" the value would widen to string and no longer pass as a UsoDeLista where the
 * table is checked.
 */
const DE_GASTOS = { gastos: "cifra" } as const;
/** Names, categories, costs, packs or stock. */
const DE_PRODUCTOS = { catalogo: "cifra" } as const;

/** Every indicator and chart that a card may show. All lists of keys are drawn from this table. */
const INDICADORES = {
  // Sales and sellers
  ven_best_client_freq: { calculador: "ventas" },
  ven_best_client_invoices: { calculador: "ventas" },
  ven_best_client_returns: { calculador: "ventas" },
  ven_best_client_ticket: { calculador: "ventas" },
  ven_brecha_meta: {
    calculador: "ventas",
    resumen: TODOS,
    meta: "SALES",
    rapido: "cabeceras",
    delCiclo: true,
  },
  ven_comisiones: {
    calculador: "ventas",
    resumen: TODOS,
    rapido: "cabeceras",
    listas: { incentivos: "cifra", pagos: "cifra" },
  },
  ven_conteo_anulaciones: { calculador: "cliente", resumen: TODOS, rapido: "cabeceras" },
  ven_conteo_no_ventas: { calculador: "operaciones", visitas: true, sinPedidos: true, rapido: "cabeceras" },
  ven_historico_clientes: { calculador: "ventas" },
  ven_historico_mensual: { calculador: "cliente" },
  ven_historico_rutas: { calculador: "ventas", listas: { rutas: "cifra" } },
  ven_historico_semanal: { calculador: "ventas" },
  ven_historico_vendedores: { calculador: "ventas" },
  ven_mejor_cliente: { calculador: "ventas" },
  ven_meta_asignada: { calculador: "ventas", meta: "SALES" },
  ven_no_ventas: { calculador: "operaciones", visitas: true, sinPedidos: true, rapido: "cabeceras" },
  ven_peor_cliente: { calculador: "ventas" },
  ven_ranking_diario: { calculador: "ventas", resumen: EMPRESA, listas: { incentivos: "cifra" } },
  ven_sueldo_actual: {
    calculador: "ventas",
    resumen: TODOS,
    rapido: "cabeceras",
    listas: { incentivos: "cifra", pagos: "cifra" },
  },
  ven_sueldo_proyectado: {
    calculador: "ventas",
    resumen: TODOS,
    rapido: "cabeceras",
    listas: { incentivos: "cifra", pagos: "cifra" },
  },
  // Not on cards: the goal of a day goes by it.
  ven_ventas_para_meta: { calculador: "ventas", resumen: TODOS, rapido: "cabeceras", delCiclo: true },
  ven_top_ruta: { calculador: "ventas", rapido: "cabeceras", listas: { rutas: "cifra" } },
  ven_top_vendedor: { calculador: "ventas", resumen: EMPRESA },
  ven_top_zona: { calculador: "ventas", resumen: EMPRESA, rapido: "cabeceras", listas: { zonas: "cifra" } },
  ven_ultimo_feedback: { calculador: "operaciones", visitas: true, listas: { comentarios: "cifra" } },
  ven_ventas_por_vendedor_hoy: { calculador: "ventas", resumen: EMPRESA, listas: { incentivos: "cifra" } },
  ven_ventas_totales: { calculador: "ventas", resumen: TODOS },
  ventas_totales: { calculador: "ventas", resumen: TODOS, meta: "SALES", rapido: "cabeceras" },
  total_vendido: { calculador: "ventas", resumen: TODOS },
  fin_ticket_promedio: { calculador: "ventas", resumen: TODOS, rapido: "cabeceras" },
  inc_bonos_ganados: {
    calculador: "ventas",
    resumen: EMPRESA,
    rapido: "cabeceras",
    listas: { incentivos: "cifra" },
  },
  meta_asignada: { calculador: "ventas", meta: "SALES" },
  meta_diaria: { calculador: "ventas", resumen: TODOS, meta: "SALES", rapido: "cabeceras", delCiclo: true },
  meta_mensual: { calculador: "ventas", resumen: TODOS, meta: "SALES", rapido: "cabeceras" },
  cumplimiento_meta: { meta: "SALES" },
  sys_ciclo_comercial: { calculador: "operaciones", meta: "SALES", rapido: "cabeceras" },

  // Orders, visits and the work in the field
  op_ciclo_visita: { calculador: "operaciones", visitas: true, sinPedidos: true },
  op_historico_visitas: { calculador: "operaciones", visitas: true },
  op_pedidos_proyectados: { calculador: "operaciones" },
  op_pedidos_total: { calculador: "operaciones", resumen: TODOS, meta: "ORDERS", rapido: "cabeceras" },
  op_tasa_efectividad: { calculador: "operaciones", resumen: TODOS, visitas: true, rapido: "cabeceras" },
  op_ventas_totales: { calculador: "ventas", resumen: TODOS },
  op_visita_mercaderista: { calculador: "operaciones", visitas: true, sinPedidos: true },
  op_visitas_total: { calculador: "operaciones", resumen: TODOS, visitas: true, rapido: "cabeceras" },
  conteo_pedidos: { calculador: "operaciones", resumen: TODOS, meta: "ORDERS" },
  pedidos_count: { calculador: "operaciones", resumen: TODOS, meta: "ORDERS" },
  mer_cumplimiento_ruta: { calculador: "operaciones", visitas: true },
  mer_disponibilidad_anaquel: { calculador: "operaciones", visitas: true },
  mer_efectividad_visita: { calculador: "operaciones", visitas: true },
  mer_fotos_tomadas: { calculador: "operaciones", visitas: true },
  mer_tienda_perfecta: { calculador: "operaciones", visitas: true },
  mer_total_visitas: { calculador: "operaciones", visitas: true },
  cal_audit_pdv: { calculador: "auditorias", listas: { auditorias: "cifra" } },

  // Clients
  cli_canal: { calculador: "cliente" },
  cli_compras_totales: { calculador: "cliente", resumen: TODOS },
  cli_datos_ubicacion: { calculador: "cliente" },
  cli_devoluciones: { calculador: "cliente", resumen: TODOS },
  cli_devoluciones_totales: { calculador: "cliente", resumen: TODOS },
  cli_historico_activos: { calculador: "operaciones" },
  cli_historico_compras: { calculador: "cliente" },
  cli_rentabilidad_historica: { calculador: "cliente", resumen: TODOS, listas: DE_PRODUCTOS },
  cli_segmento: { calculador: "cliente" },
  cli_total_devoluciones: { calculador: "cliente", resumen: TODOS, rapido: "cabeceras" },
  cli_total_facturas: { calculador: "operaciones", resumen: TODOS, meta: "ORDERS" },
  cli_ultima_interaccion: { calculador: "operaciones", visitas: true },
  cli_ultimo_comentario: { calculador: "operaciones", listas: { comentarios: "cifra" } },
  cli_ultimo_estado_pedido: { calculador: "operaciones" },
  total_devoluciones: { calculador: "cliente" },

  // Deliveries
  des_anulados_estado_count: { calculador: "operaciones" },
  des_anulados_estado_valor: { calculador: "operaciones" },
  des_bultos_promedio: { calculador: "operaciones", listas: { manifiestos: "cifra", catalogo: "cifra" } },
  des_conteo_perfectas: { calculador: "operaciones", resumen: TODOS },
  des_conteo_puntuales: { calculador: "operaciones", listas: { manifiestos: "cifra" } },
  des_entrega_perfecta: { calculador: "operaciones", resumen: TODOS },
  des_historico_entregas: { calculador: "operaciones" },
  des_parciales_count: { calculador: "operaciones", listas: { manifiestos: "cifra" } },
  des_parciales_pct: { calculador: "operaciones", listas: { manifiestos: "cifra" } },
  des_parciales_valor: { calculador: "operaciones", listas: { manifiestos: "cifra" } },
  des_pedidos_entregados: { calculador: "operaciones", resumen: TODOS, rapido: "cabeceras" },
  des_puntualidad: { calculador: "operaciones", listas: { manifiestos: "cifra" } },
  des_reenvio_count: { calculador: "operaciones", listas: { manifiestos: "cifra" } },
  des_reenvio_pct: { calculador: "operaciones", listas: { manifiestos: "cifra" } },
  des_tasa_rechazo: { calculador: "operaciones" },
  des_total_devoluciones: { calculador: "operaciones", resumen: TODOS },
  des_total_pedidos_manifiesto: { calculador: "operaciones", listas: { manifiestos: "cifra" } },
  des_valor_devoluciones: { calculador: "operaciones", resumen: TODOS, rapido: "lineas" },

  // Products, stock and the warehouse
  prod_best_seller: { calculador: "productos", resumen: TODOS, rapido: "lineas", listas: DE_PRODUCTOS },
  prod_best_seller_cli_count: { calculador: "productos", resumen: TODOS, rapido: "lineas" },
  prod_best_seller_inv_count: { calculador: "productos", resumen: TODOS, rapido: "lineas" },
  prod_best_seller_qty: { calculador: "productos", resumen: TODOS, rapido: "lineas" },
  prod_best_seller_top_client: { calculador: "productos", resumen: TODOS, rapido: "lineas" },
  prod_best_seller_top_route: { calculador: "productos", resumen: TODOS, rapido: "lineas" },
  prod_cobertura: { calculador: "productos" },
  prod_historico_unidades: { calculador: "productos", listas: DE_PRODUCTOS },
  prod_pareto_count: { calculador: "productos", resumen: TODOS },
  prod_sin_rotacion: { calculador: "productos", listas: DE_PRODUCTOS },
  prod_worst_seller: { calculador: "productos", listas: DE_PRODUCTOS },
  inv_low_stock: { calculador: "operaciones", sinPedidos: true, listas: DE_PRODUCTOS },
  inv_salud_inventario: { calculador: "operaciones", sinPedidos: true, listas: DE_PRODUCTOS },
  inv_stock_critico: { calculador: "operaciones", sinPedidos: true, listas: DE_PRODUCTOS },
  inv_valor_total: { calculador: "operaciones", sinPedidos: true, listas: DE_PRODUCTOS },
  log_dias_inventario: { calculador: "operaciones", listas: DE_PRODUCTOS },
  log_pedidos_preparados: { calculador: "operaciones" },
  log_productividad_hora: { calculador: "operaciones", listas: DE_PRODUCTOS },
  log_total_bultos: { calculador: "operaciones", listas: DE_PRODUCTOS },
  wh_rotacion_inv: { calculador: "operaciones", listas: DE_PRODUCTOS },

  // What the company spends with its providers
  prov_comparacion_periodos: { calculador: "proveedores", listas: DE_GASTOS },
  prov_concentracion_cuenta: { calculador: "proveedores", listas: DE_GASTOS },
  prov_cuentas_cantidad: { calculador: "proveedores", listas: DE_GASTOS },
  prov_dias_ultimo_gasto: { calculador: "proveedores", listas: DE_GASTOS },
  prov_frecuencia_dias: { calculador: "proveedores", listas: DE_GASTOS },
  prov_gasto_acumulado: { calculador: "proveedores", listas: DE_GASTOS },
  prov_gasto_maximo: { calculador: "proveedores", listas: DE_GASTOS },
  prov_gasto_minimo: { calculador: "proveedores", listas: DE_GASTOS },
  prov_gasto_promedio: { calculador: "proveedores", listas: DE_GASTOS },
  prov_gastos_cantidad: { calculador: "proveedores", listas: DE_GASTOS },
  prov_gastos_mayores: { calculador: "proveedores", listas: DE_GASTOS },
  prov_gastos_por_billetera: { calculador: "proveedores", listas: DE_GASTOS },
  prov_gastos_por_cuenta: { calculador: "proveedores", listas: DE_GASTOS },
  prov_gastos_por_dia: { calculador: "proveedores", listas: DE_GASTOS },
  prov_gastos_por_mes: { calculador: "proveedores", listas: DE_GASTOS },
  prov_gastos_por_responsable: { calculador: "proveedores", listas: DE_GASTOS },
  prov_gastos_total: { calculador: "proveedores", listas: DE_GASTOS },
  prov_top_cuenta: { calculador: "proveedores", listas: DE_GASTOS },
  prov_ultima_fecha: { calculador: "proveedores", listas: DE_GASTOS },
  prov_ultimo_gasto: { calculador: "proveedores", listas: DE_GASTOS },
  prov_variacion_periodo: { calculador: "proveedores", listas: DE_GASTOS },

  // Charts
  chart_categorias_venta: {
    calculador: "ventas",
    resumen: TODOS,
    categoria: "productos",
    dinero: true,
    listas: DE_PRODUCTOS,
  },
  chart_clientes_activos: {
    calculador: "ventas",
    resumen: TODOS,
    categoria: "clientes",
    listas: { zonas: "detalle" },
  },
  chart_clientes_compras: { calculador: "ventas", resumen: SIN_VENDEDOR, categoria: "clientes" },
  chart_clientes_top: { calculador: "ventas", resumen: SIN_VENDEDOR, categoria: "clientes", dinero: true },
  chart_cumplimiento_historico: { calculador: "ventas" },
  chart_devoluciones_historico: { calculador: "ventas" },
  chart_frecuencia_compra: { calculador: "ventas", resumen: SIN_VENDEDOR, categoria: "clientes" },
  chart_historico_entregas: {
    calculador: "ventas",
    resumen: TODOS,
    categoria: "entregas",
    listas: { zonas: "detalle" },
  },
  chart_historico_gastos: {},
  chart_historico_ventas: {
    calculador: "ventas",
    resumen: TODOS,
    categoria: "ventas",
    dinero: true,
    rapido: "lineas",
    listas: { zonas: "detalle", visitas: "detalle" },
  },
  chart_pdv_aspectos: { calculador: "auditorias", categoria: "pdv", listas: { auditorias: "cifra" } },
  chart_pdv_presencia: { calculador: "auditorias", categoria: "pdv", listas: { auditorias: "cifra" } },
  chart_productos_top: {
    calculador: "ventas",
    resumen: TODOS,
    categoria: "productos",
    dinero: true,
    listas: { catalogo: "cifra", zonas: "detalle" },
  },
  chart_rutas_comparativo: {
    calculador: "ventas",
    categoria: "rutas",
    dinero: true,
    listas: { rutas: "cifra" },
  },
  chart_rutas_visitas: {
    calculador: "ventas",
    categoria: "rutas",
    visitas: true,
    sinPedidos: true,
    listas: { rutas: "cifra" },
  },
  chart_segmentos: {
    calculador: "ventas",
    resumen: EMPRESA,
    categoria: "segmentos",
    dinero: true,
    listas: { zonas: "detalle" },
  },
  chart_vendedores_ranking: {
    calculador: "ventas",
    resumen: EMPRESA,
    categoria: "vendedores",
    dinero: true,
    listas: { incentivos: "detalle", zonas: "detalle" },
  },
  chart_clientes_segmentos: { calculador: "ventas", ahora: "chart_segmentos" },
  chart_entregas_tendencia: { calculador: "ventas", ahora: "chart_historico_entregas" },
  chart_historico_clientes: { calculador: "ventas", ahora: "chart_clientes_activos" },
  chart_historico_productos: { calculador: "ventas", ahora: "chart_productos_top" },
  chart_historico_vendedores: { calculador: "ventas", ahora: "chart_vendedores_ranking" },
  chart_productos_top_mes: { calculador: "ventas", ahora: "chart_productos_top" },
  chart_ventas_diario: { calculador: "ventas", ahora: "chart_historico_ventas" },
  chart_ventas_mensual: { calculador: "ventas", ahora: "chart_historico_ventas" },
  chart_ventas_semanal: { calculador: "ventas", ahora: "chart_historico_ventas" },
} as const satisfies { readonly [clave: string]: Indicador };

/**
 * The table is checked with "satisfies" and not annotated, so this type still knows each key and
 * the traits of its row. An annotation would reduce the keys to string, and the types below could
 * no longer tell them apart.
 */
type Indicadores = typeof INDICADORES;

/**
 * Includes replaced keys and those without a calculator, such as cumplimiento_meta and
 * chart_historico_gastos. ClavesDe leaves both kinds out.
 */
export type ClaveDeIndicador = keyof Indicadores;

/**
 * The keys whose row has the given trait. Each key is mapped to itself or to never, and reading
 * the map by all its keys gives a union from which never drops out. With { ahora: string } it
 * holds chart_ventas_diario but not chart_historico_ventas.
 */
type ClavesCon<Rasgo> = {
  /**
   * The row is compared with its literal types, so { calculador: "ventas" } picks out one family,
   * while { resumen: object } accepts whatever list of scopes is there.
   */
  [Clave in ClaveDeIndicador]: Indicadores[Clave] extends Rasgo ? Clave : never;
}[ClaveDeIndicador];

/** What a family of rules must answer. Of a key that another has replaced its rule may go. */
export type ClavesDe<Familia extends Calculador> = Exclude<
  ClavesCon<{ calculador: Familia }>,
  ClavesCon<{ ahora: string }>
>;

/** What the published figures must answer. */
export type ClavesConResumen = ClavesCon<{ resumen: object }>;

/**
 * The rows are widened to Indicador here, so that a trait can be read from a row that lacks it. As
 * a Map it finds only the table's own keys: a stored text such as "constructor" has no row,
 * whereas an index into the object would hit an inherited member.
 */
const TABLA: ReadonlyMap<string, Indicador> = new Map(Object.entries<Indicador>(INDICADORES));

/**
 * The condition counts by truthiness, so a callback may simply return the trait. An empty list
 * would count as present; leave "resumen" out of a row that has no scopes.
 */
function clavesCon(condicion: (indicador: Indicador) => unknown): ReadonlySet<string> {
  return new Set([...TABLA].filter(([, indicador]) => condicion(indicador)).map(([clave]) => clave));
}

/**
 * In the order of the table, with replaced keys among them.
 */
export const KPI_METRIC_KEYS: readonly string[] = [...TABLA.keys()];
/**
 * Replaced rows carry no "resumen" of their own, so chart_ventas_diario is not in this set
 * although its successor is. Turn a stored key into its canonical form before looking it up here.
 */
export const SNAPSHOT_METRIC_KEYS = clavesCon(({ resumen }) => resumen);
/**
 * Holds today's keys only, for the same reason: the rows with "ahora" don't repeat "dinero".
 */
const MONEY_CHART_METRICS = clavesCon(({ dinero }) => dinero);

/** Who computes a key as it is written: old charts keep their own form. */
export function calculadorDe(clave: string): Calculador | undefined {
  // No trimming, lower-casing or renaming takes place: chart_ventas_diario answers from its own
  // row, and a key written in capitals gives undefined. So does a row without a calculator, such
  // as cumplimiento_meta.
  return TABLA.get(clave)?.calculador;
}

/** A stored key as the table knows it today. */
export function canonicalMetricKey(clave: unknown): string {
  // " Chart_Ventas_Diario " becomes "chart_ventas_diario", and a missing key becomes "".
  const escrita = enMinusculas(clave);
  // Only one step is followed, so "ahora" must name a key that has not itself been replaced. It is
  // typed as plain text, and a misspelt successor would compile and then find no row. Keys that
  // the table doesn't know come back normalised, not rejected.
  return TABLA.get(escrita)?.ahora ?? escrita;
}

function indicadorDe(clave: unknown): Indicador {
  // The empty record lets callers take traits apart without a check. An unknown key thus has no
  // goal, scopes or lists.
  return TABLA.get(canonicalMetricKey(clave)) ?? {};
}

/** The first word that occurs in a key says what its points are. */
const PALABRAS: readonly [string, ChartDetailCategory][] = [
  ["pdv", "pdv"],
  ["segment", "segmentos"],
  ["producto", "productos"],
  ["categoria", "productos"],
  ["ruta", "rutas"],
  ["vendedor", "vendedores"],
  ["cliente", "clientes"],
  ["frecuencia", "clientes"],
  ["entrega", "entregas"],
  ["venta", "ventas"],
];

/**
 * The category written in the row comes first, then the words of the key, then "general".
 * chart_cumplimiento_historico has neither a category nor a known word and ends up as "general".
 */
export function getChartMetricCategory(clave: unknown): ChartDetailCategory {
  const canonica = canonicalMetricKey(clave);
  // The order of the words decides when several occur: ven_ventas_por_vendedor_hoy contains both
  // "vendedor" and "venta" and belongs to "vendedores", because that word is listed earlier. Keep
  // narrower words above broader ones when adding to the list.
  const porPalabra = PALABRAS.find(([palabra]) => canonica.includes(palabra))?.[1];
  return indicadorDe(canonica).categoria ?? porPalabra ?? "general";
}

export function isMoneyChartMetric(clave: unknown): boolean {
  // The canonical form is needed here: chart_ventas_diario is a chart of pesos only by way of
  // chart_historico_ventas.
  return MONEY_CHART_METRICS.has(canonicalMetricKey(clave));
}

/**
 * True as soon as any scope has a summary. For chart_vendedores_ranking this holds, although
 * isSnapshotMetricForScope denies it for VENDOR.
 */
function isSnapshotMetric(clave: unknown): boolean {
  return SNAPSHOT_METRIC_KEYS.has(canonicalMetricKey(clave));
}

export function isSnapshotMetricForScope(clave: unknown, ambito: KpiScopeType): boolean {
  // A row without summaries and a key without a row both give false.
  return indicadorDe(clave).resumen?.includes(ambito) ?? false;
}

export function targetKindOfMetric(clave: unknown): TargetKind | undefined {
  // Undefined means that no goal applies, which also covers unknown keys.
  return indicadorDe(clave).meta;
}

/** The families that are computed from orders wherever no summary has the answer. */
const DE_PEDIDOS = /^(chart|ven|prod|des|log|wh|inv|fin|cli|op|total)_/;
/**
 * The last branch matches only the empty key. The one for chart_pdv_ changes the outcome: those
 * charts have no summary and begin with "chart_", so without it they would ask for orders.
 */
const SIN_REGISTROS = /^(prov_|chart_pdv_|$)/;

/** The records that must be on the device before a figure can be computed there. */
export function getMetricDataSources(clave: unknown): MetricDataSource[] {
  // Both patterns test today's key, so an old name gets the sources of its successor.
  const canonica = canonicalMetricKey(clave);
  if (SIN_REGISTROS.test(canonica)) return [];
  // The traits adjust what the prefix suggests: "visitas" adds visits, "sinPedidos" takes orders
  // away. ven_conteo_no_ventas has both and needs visits alone, although "ven_" is a family of
  // orders.
  const { visitas, sinPedidos, resumen } = indicadorDe(canonica);
  // A summary for any scope is enough to leave orders out: op_visitas_total gives only visits,
  // while cli_ultima_interaccion has no summary and gives visits and orders. The prefix "mer_" is
  // not among the families, so mer_efectividad_visita is named here to get its orders.
  const pedidos = canonica === "mer_efectividad_visita" || (!resumen && DE_PEDIDOS.test(canonica));
  return [
    ...(visitas ? (["visitas"] as const) : []),
    ...(pedidos && !sinPedidos ? (["pedidos"] as const) : []),
  ];
}

/** What a figure goes by besides orders, and for what. */
export function listasDeIndicador(clave: unknown): [ListaDeKpi, UsoDeLista][] {
  const { visitas, listas = {} } = indicadorDe(clave);
  // Visits are spread last, so the trait would win over a "detalle" in the row.
  // chart_rutas_visitas gives rutas and visitas, both as "cifra"; chart_historico_ventas lacks the
  // trait and keeps its visits as "detalle".
  const usos = { ...listas, ...(visitas && { visitas: "cifra" as const }) };
  // Object.entries types the keys as string; the cast restores the names that the table's type has
  // already checked.
  return Object.entries(usos) as [ListaDeKpi, UsoDeLista][];
}

/** The orders that a figure is computed from: those of its window, or all there are. */
export function pedidosDeIndicador(clave: unknown): { lineas: boolean; todos: boolean; delCiclo: boolean } {
  const { rapido, delCiclo = false } = indicadorDe(clave);
  // "cabeceras" gives neither lines nor all orders, as for ventas_totales; "lineas" gives the
  // lines of the window, as for prod_best_seller. Without "rapido" both are true, so a forgotten
  // trait costs a larger read but leaves no orders out. "delCiclo" is independent of the two.
  return { lineas: rapido !== "cabeceras", todos: rapido === undefined, delCiclo };
}

/**
 * Wider than the list of sources: a key with a summary counts here even where getMetricDataSources
 * names no orders. ven_ventas_totales has the sources [] and still gives true,
 * chart_rutas_comparativo gives true through its prefix, and prov_cuentas_cantidad gives false on
 * both counts.
 */
export function metricNeedsOrders(clave: unknown): boolean {
  return isSnapshotMetric(clave) || getMetricDataSources(clave).includes("pedidos");
}
