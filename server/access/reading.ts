import type { Coleccion } from "#domain/colecciones";
import { PERMISOS_DE_PAGOS } from "#domain/configuracion/permisos";
import { RESTAURACION } from "#domain/configuracion/restauracion";
import type { DocumentRecord, Fields, Json } from "#domain/documents";
import { expenseAccountsOfRole } from "#domain/permisos/permisos";
import { DOCUMENT_ID, type Filter } from "#domain/protocol";
import type { Caller } from "../identity/readCaller";
import { notSignedIn, Refusal } from "../refusal";
import {
  type Audience,
  all,
  audits,
  expenses,
  holding,
  holdingAnyOf,
  loyalty,
  offers,
  orderCopy,
  purchases,
  staff,
} from "./readers";

/** What somebody wants to read of a collection: one document, or those that pass the filters. */
export interface Reading {
  /** Set when it can only be this document. */
  id?: string;
  filters: readonly Filter[];
}

/** Where the right rests on what a document holds: true for those that the caller may see. */
export type DocumentTest = (id: string, data: Fields) => boolean;

/** Whether a reading is allowed; with a test, only when every document found passes it. */
type ReadRule = (caller: Caller, reading: Reading) => boolean | DocumentTest;

const open =
  (audience: Audience): ReadRule =>
  ({ actor }) =>
    actor !== null && audience(actor);

/** The text that a field must equal by the filters; undefined when they leave it open. */
function fixedTo({ filters }: Reading, field: string): Json | undefined {
  return filters.find((filter) => filter.field === field && filter.operator === "==")?.value;
}

/** One's own documents: those that name the caller in one of these fields. */
const own =
  (...fields: string[]): ReadRule =>
  ({ actor }, reading) => {
    if (!actor) return false;
    if (fields.some((field) => fixedTo(reading, field) === actor.userId)) return true;
    return reading.id !== undefined && ((_id, data) => fields.some((field) => data[field] === actor.userId));
  };

const firstThat =
  (...rules: ReadRule[]): ReadRule =>
  (caller, reading) => {
    let verdict: boolean | DocumentTest = false;
    for (const rule of rules) {
      const next = rule(caller, reading);
      if (next === true) return true;
      verdict = verdict || next;
    }
    return verdict;
  };

/** The profile list is open to all; an account that nothing links yet sees its own profile and no other. */
const profiles: ReadRule = ({ actor, userId }, { id }) => {
  if (actor) return true;
  if (userId === "") return false;
  return id === undefined ? (found) => found === userId : id === userId;
};

const ownRole: ReadRule = ({ roleId }, { id }) => roleId !== "" && id === roleId;
const ownEntry: ReadRule = ({ account }, { id }) => account !== null && id === account.uid;

/** Whoever moves a visit takes its calendar entry along. */
const ofVisit: ReadRule = ({ actor }, reading) =>
  typeof fixedTo(reading, "visitaId") === "string" && actor?.holds("visitas:editar") === true;

const PAY_RULES = "remuneracionRules";

/** Pay rules are not for everybody's eyes; a query that could bring them along needs their right. */
const settings: ReadRule = ({ actor }, { id }) =>
  actor !== null && ((id !== undefined && id !== PAY_RULES) || actor.holdsAny(PERMISOS_DE_PAGOS));

/** Pages follow these before anybody has signed in: the published version, and whether a backup was restored. */
const ANNOUNCED: readonly string[] = ["syncVersion", RESTAURACION[1]];
const announcements: ReadRule = ({ actor }, { id = "" }) => actor !== null || ANNOUNCED.includes(id);

/** Events carry whole documents: whoever reads them must be allowed to read their collection. */
const changeEvents: ReadRule = (caller, reading) => {
  const collection = fixedTo(reading, "collection");
  if (typeof collection !== "string" || collection.startsWith("erp_sync_events")) return false;
  return readRuleOf(collection)(caller, { filters: [] }) === true;
};

const expenseEvents: ReadRule = ({ actor }, reading) => {
  if (actor?.holds("gastos:ver")) return true;
  if (!actor?.holds("gastos:ver_por_cuenta")) return false;
  const asked = reading.filters.filter(({ field }) => field === "audienceAccountKey");
  const allowed = expenseAccountsOfRole(actor.rol);
  const within = (account: Json) => typeof account === "string" && allowed.includes(account);
  return asked.some(({ operator, value }) => {
    if (operator === "==") return within(value);
    return operator === "in" && Array.isArray(value) && value.length > 0 && value.every(within);
  });
};

/**
 * Who may read each collection, by every way: one document, query, live query, count, change events and snapshot
 * file. What is not listed is read by no client.
 */
const READ_RULES: { readonly [C in Coleccion]?: ReadRule } = {
  auth_users: ownEntry,
  usuarios: profiles,
  usuarios_secretos: open(holding("usuarios:editar", "usuarios:resetear_password")),
  roles: firstThat(ownRole, open(holdingAnyOf("roles:", "usuarios:"))),
  pedidos: firstThat(open(orderCopy), own("entregadorAsignadoId")),
  clientes: open(all),
  productos: open(all),
  historial_cambios_inventario: open(holding("inventario:ver", "productos:ver")),
  inventario_bodegas: open(all),
  inventario_traslados: open(all),
  facturas_compra: open(purchases),
  gastos_generales: open(expenses),
  clientes_visitas: open(staff),
  crm_actividades: firstThat(open(holding("crm:ver")), own("owner_id", "createdById"), ofVisit),
  clientes_comentarios: open(staff),
  crm_notificaciones: own("userId"),
  manifiestos_entrega: open(staff),
  registros_entregas: open(staff),
  registros_rastreo: open(staff),
  ofertas: open(offers),
  fidelizacion_programas: open(loyalty),
  fidelizacion_cuentas: open(loyalty),
  fidelizacion_movimientos: open(loyalty),
  fidelizacion_cupones: open(loyalty),
  pos_catalogo: open(holding("pos:ver")),
  pos_ofertas: open(holding("pos:ver")),
  pos_metas_eventos: open(holding("pos:ver")),
  configuracion: settings,
  appConfig: announcements,
  rutas_optimizadas: open(staff),
  rutas_optimizadas_resumen: open(staff),
  rutas: open(staff),
  registros_auditorias: open(audits),
  devoluciones: open(staff),
  pagos_proveedores: open(purchases),
  pagos_programados: open(purchases),
  transacciones_billetera: open(purchases),
  resumenes_diarios: open(staff),
  kpi_ruta_diaria: open(staff),
  acciones_comerciales_pendientes: open(staff),
  kpi_analytics: open(all),
  sys_kpi_definitions: open(holding("kpi:ver_config", "kpi:editar_config")),
  erp_sync_events: changeEvents,
  erp_sync_events_expenses_scoped: expenseEvents,
  erp_sync_events_v2: open(orderCopy),
  sistema_sync: open(orderCopy),
};

const RULE_OF: ReadonlyMap<string, ReadRule> = new Map(Object.entries(READ_RULES));

/**
 * Refuses what the caller may not read. A test that it answers must hold for every document found: see
 * `requireVisible`.
 */
export function requireReadable(caller: Caller, collection: string, reading: Reading): DocumentTest | null {
  const verdict = readRuleOf(collection)(caller, reading);
  if (verdict === false) throw notReadable(caller);
  return verdict === true ? null : verdict;
}

export function requireVisible(
  caller: Caller,
  test: DocumentTest | null,
  documents: readonly DocumentRecord[],
): void {
  if (test && !documents.every(({ id, data }) => test(id, data))) throw notReadable(caller);
}

function notReadable({ account }: Caller): Refusal {
  return account
    ? new Refusal("permission-denied", "No tienes permiso para consultar esta información.")
    : notSignedIn();
}

/** The reading behind a query: it may name its one document by a filter on the id. */
export function readingOf(filters: readonly Filter[] = []): Reading {
  const id = filters.find(({ field, operator }) => field === DOCUMENT_ID && operator === "==")?.value;
  return { id: typeof id === "string" ? id : undefined, filters };
}

function readRuleOf(collection: string): ReadRule {
  return RULE_OF.get(collection) ?? nobody;
}

const nobody: ReadRule = () => false;
