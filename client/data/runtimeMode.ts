import type { Project } from "#domain/protocol";
import { pageSettings } from "../base/pageSettings";
import { GUARDADO_AQUI } from "./dispositivo/guardadoAqui";
import {
  keepsRememberedOther,
  RUNTIME_MODE_KEY,
  STORED_SESSION_KEY,
  storedMode,
} from "./dispositivo/scopedStorage";
import { deviceStorages, parseJson } from "./dispositivo/storages";

/**
 * Which company the page works with, the real one or the demo, and what a switch between them or a logout leaves
 * behind on the device. A switch takes effect when the page is loaded again.
 */
export type RuntimeMode = Project;

/** The choice on the login screen, carried across the reload of a switch. */
export interface PendingLoginSelection {
  mode: RuntimeMode;
  role: string;
  demoFlow: boolean;
}

const PENDING_LOGIN_KEY = "app_pending_login_selection_v1";

/**
 * What somebody has begun, or sent without hearing the answer. It lies under his own name and waits for him: without it
 * he would collect the same money twice, or write an order anew.
 */
export const UNFINISHED_WORK = new RegExp(
  `:(${[
    "cartera_cobro_grupo_v1",
    "cartera_abono_pendiente_v1",
    "reporte_cobro_por_confirmar_v1",
    "saldo_favor_pendiente",
    "fidelizacion_canje_pendiente_v1",
    "admin_order_working_draft_v1",
    ...Object.values(GUARDADO_AQUI),
  ].join("|")})(:|$)`,
);

/** Copies and results that belong to one user and mode and are still right when he comes back. */
const KEPT_KEYS = [
  UNFINISHED_WORK,
  // What each role may do, for all who use the device.
  /^app_scope:assigned_role_v3:/,
  /:app_core_feed_checkpoint_v1:/,
  /:app_cached_kpis_v1/,
  /:kpi_card_results_v3/,
  /:admin-dashboard:stats-v2/,
  /:espera_de_otros_v1$/,
  new RegExp(
    `:app_(${[
      "logistics_tracking",
      "delivery_records",
      "returns",
      "client_visits",
      "client_comments",
      "general_expenses",
      "audit_records",
      "daily_summaries",
      "delivery_manifests",
      "scheduled_payments",
      "supplier_payments",
      "wallet_transactions",
      "route_daily_kpis",
    ].join("|")})_checkpoint_v\\d+$`,
  ),
];

interface PurgeRules {
  /** Removed by name, whatever is kept. */
  keys: readonly string[];
  prefixes: readonly string[];
  kept: readonly RegExp[];
}

const PURGED_LOCAL: PurgeRules = {
  keys: [STORED_SESSION_KEY, "app_cached_kpis_v1", "app_full_data_last_sync_at_v1"],
  prefixes: ["app_cached_", "app_scope:"],
  kept: [...KEPT_KEYS, /:app_historical_sync_manifest_v2$/],
};

const PURGED_SESSION: PurgeRules = {
  keys: [STORED_SESSION_KEY, PENDING_LOGIN_KEY],
  prefixes: ["app_assigned_role_v1:", "app_scope:", "kpi_"],
  kept: KEPT_KEYS,
};

export function isDemoBackendConfigured(): boolean {
  return Boolean(pageSettings.projectIds.demo?.trim());
}

export function getRuntimeMode(): RuntimeMode {
  return storedMode(deviceStorages()) === "demo" && isDemoBackendConfigured() ? "demo" : "production";
}

/** Answers whether the mode has changed: the caller then loads the page again. */
export function setRuntimeMode(wanted: string): boolean {
  const storages = deviceStorages();
  const mode: RuntimeMode = wanted === "demo" && isDemoBackendConfigured() ? "demo" : "production";
  if (!storages) return false;
  const changes = mode !== getRuntimeMode();
  const apart = storages.session.getItem(RUNTIME_MODE_KEY) !== null;
  if (changes) {
    // On the login screen nobody is at work, and whom the device remembers hasn't left.
    purgeRuntimeCaches({ evenAtTheDoor: true });
  }
  // The device opens next time with what was chosen last, also where this tab had stayed apart from the others.
  if (changes || apart) storages.local.setItem(RUNTIME_MODE_KEY, mode);
  storages.session.removeItem(RUNTIME_MODE_KEY);
  return changes;
}

export function purgeRuntimeCaches(remembered = { evenAtTheDoor: false }): void {
  const storages = deviceStorages();
  if (!storages) return;
  purge(storages.local, PURGED_LOCAL, keepsRememberedOther(remembered));
  purge(storages.session, PURGED_SESSION);
}

function purge(
  storage: Storage,
  { keys, prefixes, kept }: PurgeRules,
  isOfAnother: (key: string) => boolean = () => false,
): void {
  const outdated = keysOf(storage).filter(
    (key) => prefixes.some((prefix) => key.startsWith(prefix)) && !kept.some((rule) => rule.test(key)),
  );
  for (const key of [...keys, ...outdated]) if (!isOfAnother(key)) storage.removeItem(key);
}

function keysOf(storage: Storage): string[] {
  return Array.from({ length: storage.length }, (_, index) => storage.key(index) ?? "");
}

/** A switch of the mode forgets the pending choice: save it after the switch, before the page is loaded again. */
export function savePendingLoginSelection(selection: PendingLoginSelection): void {
  deviceStorages()?.session.setItem(PENDING_LOGIN_KEY, JSON.stringify(selection));
}

export function takePendingLoginSelection(): PendingLoginSelection | null {
  const session = deviceStorages()?.session;
  const stored = parseJson(session?.getItem(PENDING_LOGIN_KEY) ?? null);
  session?.removeItem(PENDING_LOGIN_KEY);
  if (typeof stored !== "object" || stored === null) return null;
  const { mode, role, demoFlow }: { mode?: unknown; role?: unknown; demoFlow?: unknown } = stored;
  return {
    mode: mode === "demo" ? "demo" : "production",
    role: typeof role === "string" ? role.trim() : "",
    demoFlow: demoFlow === true,
  };
}

export function clearSecureSession(): void {
  const storages = deviceStorages();
  storages?.local.removeItem(STORED_SESSION_KEY);
  storages?.session.removeItem(STORED_SESSION_KEY);
  storages?.session.removeItem(PENDING_LOGIN_KEY);
}
