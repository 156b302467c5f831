import {
  Briefcase,
  CirclePlay,
  Clipboard,
  LifeBuoy,
  Lock,
  Package,
  Shield,
  ShieldCheck,
  Truck,
  User,
  Wallet,
} from "lucide-react";
import { isAdminRoleName, roleFromName } from "#domain/permisos/categoriaRol";
import type { Rol } from "#domain/permisos/roles";
import { ScreenOnStand } from "../../ui/icons/drawings";
import type { LineIcon } from "../../ui/icons/iconSet";

/** In what capacity somebody enters: what the tiles of the login screen and the header show of it. */

export const LOGIN_ROLE_ICONS = {
  POS: ScreenOnStand,
  WALLET: Wallet,
  SHIELD: Shield,
  BRIEFCASE: Briefcase,
  CLIPBOARD: Clipboard,
  TRUCK: Truck,
  SUPERVISOR: ShieldCheck,
  LIFE_BUOY: LifeBuoy,
  PACKAGE: Package,
  PLAY_CIRCLE: CirclePlay,
  LOCK: Lock,
  USER: User,
} as const satisfies Record<string, LineIcon>;

export interface RoleMeta {
  label: string;
  icon: keyof typeof LOGIN_ROLE_ICONS;
  color: string;
}

export interface LoginRoleTile extends RoleMeta {
  id: string;
}

export const DEMO_TILE = "demo";
export const DEMO_COLOR = "#f59e0b";
export const OFFICE_TILE = "administrativo";

export const LOGIN_ROLE_TILES: readonly LoginRoleTile[] = [
  { id: OFFICE_TILE, label: "Administrativo", icon: "SHIELD", color: "#4f46e5" },
  { id: "vendedor", label: "Vendedor", icon: "BRIEFCASE", color: "#0ea5e9" },
  { id: "mercaderista", label: "Mercaderista", icon: "CLIPBOARD", color: "#d946ef" },
  { id: "entregador", label: "Entregador", icon: "TRUCK", color: "#84cc16" },
  { id: "supervisor", label: "Supervisor", icon: "SUPERVISOR", color: "#ef4444" },
  { id: "pos", label: "Punto de venta", icon: "POS", color: "#006241" },
  { id: "cartera", label: "Cartera", icon: "WALLET", color: "#475569" },
  { id: DEMO_TILE, label: "Demo", icon: "PLAY_CIRCLE", color: DEMO_COLOR },
];

const OFFICE: RoleMeta = { label: "Administrativo", icon: "SHIELD", color: "#4f46e5" };

/** Keys that a session may carry besides the tiles'. */
const OTHER_ROLES = new Map<string, RoleMeta>([
  ["admin", OFFICE],
  ["visualizador", OFFICE],
  ["contabilidad", OFFICE],
  ["administrador", { ...OFFICE, label: "Administrador" }],
  ["asistente", { label: "Asistente", icon: "LIFE_BUOY", color: "#10b981" }],
]);

export function getRoleMeta(key: string): RoleMeta {
  const tile = key === DEMO_TILE ? undefined : LOGIN_ROLE_TILES.find(({ id }) => id === key);
  if (tile) return { label: tile.label, icon: tile.icon, color: tile.color };
  return OTHER_ROLES.get(key) ?? { label: key, icon: "USER", color: "#6b7280" };
}

/** The tile by which people of a role enter, as they read it. */
export function tileOfRole({ id, tipo }: Pick<Rol, "id" | "tipo">): string {
  return getRoleMeta(tipo === "POS" ? "pos" : roleFromName(id)).label;
}

const OFFICE_TILES = ["administrativo", "admin", "administrador"];

/** Whether a role's id or name is of the kind that a tile stands for. */
export function roleMatchesTile(role: string, tile: string): boolean {
  if (role === "" || tile === "") return false;
  if (OFFICE_TILES.includes(tile.trim().toLowerCase())) return isAdminRoleName(role);
  return roleFromName(role) === roleFromName(tile);
}

/** The two tiles that open one module of the office for whoever may use it, whatever his role is called. */
export type OperationalEntry = "POS" | "CARTERA";

export const ENTRY_PERMISSIONS: Readonly<Record<OperationalEntry, string>> = {
  POS: "pos:ver",
  CARTERA: "contabilidad:ver_cartera",
};

export function operationalEntryOf(tile: string): OperationalEntry | undefined {
  if (tile === "pos") return "POS";
  return tile === "cartera" ? "CARTERA" : undefined;
}
