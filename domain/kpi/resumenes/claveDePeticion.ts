import { aTexto, primerPresente } from "../../texto";
import type { Dia } from "../../tiempo";
import { type ClaveDeIndicador, canonicalMetricKey } from "../indicadores";
import { recordarPorLista } from "../memoria";
import type { KpiValueRequest } from "./peticion";

/** What a key reads besides its days and its scope: only that makes two requests differ. */
const ECONOMIA: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "inc_bonos_ganados",
  "ven_ranking_diario",
  "ven_brecha_meta",
  "ven_comisiones",
  "ven_sueldo_actual",
  "ven_sueldo_proyectado",
  "ven_ventas_por_vendedor_hoy",
]);
/** Measured against the commercial cycle. */
const DEL_CICLO: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "ven_ranking_diario",
  "ven_ventas_por_vendedor_hoy",
]);
const VISITAS: ReadonlySet<string> = new Set<ClaveDeIndicador>(["op_visitas_total", "op_tasa_efectividad"]);
const CLIENTES: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "chart_clientes_activos",
  "chart_clientes_top",
  "chart_clientes_compras",
  "chart_frecuencia_compra",
]);
const CATEGORIAS: ClaveDeIndicador = "chart_categorias_venta";
/** Their answer is of today: tomorrow it is wrong, however young it is. */
const DE_HOY: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "ven_ventas_por_vendedor_hoy",
  "ven_ranking_diario",
  "ven_sueldo_proyectado",
]);

const CAMPOS_USUARIO = [
  "id",
  "roleId",
  "activo",
  "salesQuota",
  "baseSalary",
  "salesCommissionRate",
  "quotaHistory",
  "monthlyGoals",
  "commissionTiers",
  "manualBonus",
  "challengesBonus",
  "pagosDeAntes",
  "updatedAt",
];
const CAMPOS_INCENTIVO = [
  "id",
  "assignedUserId",
  "targetValue",
  "startDate",
  "endDate",
  "bonusAmount",
  "category",
  "metricType",
  "rewardType",
  "winningThreshold",
  "strategy",
  "strategyPaid",
  "pos",
  "posRevision",
  "posPaid",
];
const CAMPOS_VISITA = [
  "id",
  "updatedAt",
  "fecha",
  "createdAt",
  "tipo",
  "isNoVenta",
  "motivo",
  "motivoNoVenta",
  "comentario",
];
const CAMPOS_CLIENTE = ["id", "codigo", "nombre", "nombre_negocio", "razon_social", "updatedAt"];
const CAMPOS_PRODUCTO = ["sku", "codigo", "categoria", "linea", "updatedAt"];

export function normalizeKpiValueRequest(peticion: KpiValueRequest, hoy: Dia): KpiValueRequest {
  const fieldKey = canonicalMetricKey(peticion.fieldKey);
  // Today's goal is asked for on a dashboard of any period.
  const dias = fieldKey === "meta_diaria" ? { startDate: hoy, endDate: hoy } : {};
  return { ...peticion, fieldKey, ...dias };
}

/** Two requests with one text have one answer. The request is a normalised one. */
export function materializedRequestKey(peticion: KpiValueRequest, epoca: number): string {
  const { fieldKey, startDate, endDate, scopeType, scopeId, targetSource, user, users } = peticion;
  const economia = ECONOMIA.has(fieldKey);
  const visitas = VISITAS.has(fieldKey);
  const si = (condicion: boolean, valor: unknown) => (condicion ? valor : null);
  return JSON.stringify([
    "metric-contract-v1",
    epoca,
    fieldKey,
    startDate,
    endDate,
    scopeType,
    scopeId,
    si(economia, peticion.targetValue),
    ...(economia && targetSource ? [targetSource, peticion.targetMetricKey, peticion.remuneracionRules] : []),
    si(economia, peticion.includeSaturdays),
    si(economia, peticion.excludedDates),
    si(economia, user),
    si(economia || visitas, huellaDeUsuarios(users ?? NADIE)),
    si(economia, huellaDeIncentivos(peticion.achievements ?? NADIE)),
    si(visitas, huellaDeVisitas(peticion.visits ?? NADIE)),
    si(CLIENTES.has(fieldKey), huellaDeClientes(peticion.clients ?? NADIE)),
    si(fieldKey === CATEGORIAS, huellaDeCatalogo(peticion.catalog ?? NADIE)),
    ...(DEL_CICLO.has(fieldKey) ? [peticion.commercialCycleStartDate, peticion.commercialCycleEndDate] : []),
  ]);
}

/** Whether an answer of one day still is one on another. */
export function valeEnOtroDia(fieldKey: string): boolean {
  return !DE_HOY.has(fieldKey);
}

const NADIE: readonly never[] = [];

/** Lists don't change, a change brings a new one: each is gone through once, however many cards ask. */
const huellaDe = (campos: readonly string[]) =>
  recordarPorLista((registros: readonly object[]) => recordListDigest(registros, campos));

const huellaDeUsuarios = huellaDe(CAMPOS_USUARIO);
const huellaDeIncentivos = huellaDe(CAMPOS_INCENTIVO);
const huellaDeVisitas = huellaDe(CAMPOS_VISITA);
const huellaDeClientes = huellaDe(CAMPOS_CLIENTE);
const huellaDeCatalogo = huellaDe(CAMPOS_PRODUCTO);

type ListasDePeticion = Required<Pick<KpiValueRequest, "achievements" | "users" | "clients" | "catalog">>;

/**
 * What figures go by besides what was sold: bonuses, salaries and quotas for pay, and for charts the names of clients and the
 * categories of products. Empty where none of the indicators needs them.
 */
export function huellaDeListas(
  claves: readonly string[],
  { achievements, users, clients, catalog }: ListasDePeticion,
): string {
  const canonicas = claves.map(canonicalMetricKey);
  const huellas = [
    ...(canonicas.some((clave) => ECONOMIA.has(clave))
      ? [huellaDeUsuarios(users), huellaDeIncentivos(achievements)]
      : []),
    ...(canonicas.some((clave) => CLIENTES.has(clave)) ? [huellaDeClientes(clients)] : []),
    ...(canonicas.includes(CATEGORIAS) ? [huellaDeCatalogo(catalog)] : []),
  ];
  return huellas.join(":");
}

/** The number of records and a hash of these fields, so that thousands of records make a short text. */
function recordListDigest(registros: readonly object[], campos: readonly string[]): string {
  let hash = 2_166_136_261;
  for (const registro of registros) {
    for (const campo of campos) {
      const valor = primerPresente(registro, [campo]);
      const texto = typeof valor === "object" ? JSON.stringify(valor) : valor ? aTexto(valor) : "";
      for (let posicion = 0; posicion < texto.length; posicion++) {
        hash = Math.imul(hash ^ texto.charCodeAt(posicion), 16_777_619);
      }
    }
  }
  return `${registros.length}:${hash >>> 0}`;
}
