/*
 * Draws the icon that belongs to a module's key. A table pairs keys with a line icon and its
 * stroke width, and a map made from it once is what each render asks. One key goes past the table
 * to a filled drawing of its own, and a key that isn't found still gets an icon, so the caller
 * needn't check it first.
 */
import {
  ArrowLeftRight,
  Calculator,
  CalendarClock,
  ChartPie,
  Circle,
  Clipboard,
  ContactRound,
  DollarSign,
  HandCoins,
  Headset,
  House,
  Inbox,
  LayoutGrid,
  LogOut,
  MapPinned,
  Megaphone,
  Package,
  PackageCheck,
  ReceiptText,
  Rocket,
  Route,
  Settings,
  ShieldCheck,
  ShoppingBag,
  ShoppingCart,
  TrendingUp,
  Trophy,
  Truck,
  User,
  Wallet,
} from "lucide-react";
import { BarsOnBaseLine, ParcelWithTag, ScreenOnStand } from "./drawings";
import type { LineIcon } from "./iconSet";
import type { ModuleKey } from "./moduleColors";

type Glyph = readonly [icon: LineIcon, strokeWidth: number];

/**
 * Partial, so a `ModuleKey` may be left out and then gets the circle, while a key that isn't a
 * `ModuleKey` fails to compile.
 */
const GLYPHS: Readonly<Partial<Record<ModuleKey, Glyph>>> = {
  POS: [ScreenOnStand, 2],
  CARTERA: [Wallet, 2],
  DASHBOARD: [House, 2],
  HOME: [House, 2],
  AJUSTES: [Settings, 2],
  SETTINGS: [Settings, 2],
  PEDIDOS_LIST: [Package, 2],
  INVENTARIO_LIST: [Clipboard, 2],
  CLIENTES_LIST: [ContactRound, 1.8],
  AYUDA_SOPORTE: [Headset, 2],
  VISITAS: [MapPinned, 2],
  GESTOR_VISITAS: [CalendarClock, 1.8],
  GESTOR_RUTAS: [Route, 2],
  OFERTAS: [Rocket, 2],
  FIDELIZACION: [Trophy, 2],
  VENTAS_LIST: [DollarSign, 2],
  USUARIOS: [User, 2],
  REPORTES: [ShieldCheck, 2],
  UTILIDAD: [TrendingUp, 2],
  COSTOS: [TrendingUp, 2],
  CONTABILIDAD: [Calculator, 2],
  GASTOS_GENERALES: [ReceiptText, 2],
  BUZON_ERP: [Inbox, 1.8],
  COMPRAS_REPORTES_LIST: [ShoppingCart, 1.8],
  GASTOS: [HandCoins, 2],
  GASTOS_REGISTRO: [HandCoins, 2],
  FLUJO_DE_CAJA: [ArrowLeftRight, 2],
  SALUD_INVENTARIO: [LayoutGrid, 2],
  ENTREGAS: [Truck, 2],
  PRODUCTOS: [ShoppingBag, 2],
  CRM: [Megaphone, 2],
  MERCANCIA_CARGA: [ParcelWithTag, 2],
  KPI_CHARTS: [ChartPie, 2],
  KPI_VIEW: [BarsOnBaseLine, 2],
  CARGUE_DIARIO: [PackageCheck, 2],
  LOGOUT: [LogOut, 2],
};

/**
 * A map takes any string and knows only these entries; on the plain object a name such as
 * "constructor" would find something inherited.
 */
const glyphs = new Map<string, Glyph>(Object.entries(GLYPHS));

export interface ModuleIconProps {
  /** A `ModuleKey`; whatever else comes, such as an old stored key, gets a plain circle. */
  name?: string;
  size?: number;
  /**
   * By default the icon takes the text colour of what surrounds it.
   */
  color?: string;
}

export function ModuleIcon({ name = "", size = 28, color = "currentColor" }: ModuleIconProps) {
  // Comes before the lookup because this drawing is a filled area and has no stroke width to pass
  // on.
  if (name === "INCENTIVOS") return <FilledTrophy size={size} color={color} />;
  // "VISITAS" gives `MapPinned` with 2; an empty or unknown name gives `Circle` with 2.
  const [Icon, strokeWidth] = glyphs.get(name) ?? [Circle, 2];
  return <Icon size={size} color={color} strokeWidth={strokeWidth} aria-hidden />;
}

/**
 * The even-odd rule leaves the inner outlines of the two handles open, so the background shows
 * through them.
 */
function FilledTrophy({ size, color }: { size: number; color: string }) {
  return (
    <svg width={size} height={size} viewBox="0 0 24 24" fill={color} aria-hidden>
      <path
        fillRule="evenodd"
        d="M6 2.5h12V5h3.5v3.2a4.3 4.3 0 0 1-3.9 4.3A6 6 0 0 1 13.2 16v2.5H16a1 1 0 0 1 1 1v2H7v-2a1 1 0 0 1 1-1h2.8V16a6 6 0 0 1-4.4-3.5 4.3 4.3 0 0 1-3.9-4.3V5H6Zm0 4.3H4.3v1.4c0 1 .7 2 1.7 2.3Zm12 0v3.7c1-.3 1.7-1.3 1.7-2.3V6.8Z"
      />
    </svg>
  );
}
