/*
 * Gives the kardex its icons with sizes fixed in one place. Each glyph is wrapped once, when the
 * module loads, in a component without props, so its identity stays the same between renders and
 * React doesn't remount it. The kardex's own icon is drawn here from paths and lets the caller
 * choose the size.
 */
import {
  Activity,
  Box,
  Calendar,
  ChevronDown,
  CircleCheck,
  CircleX,
  Clock,
  DollarSign,
  Eye,
  FileText,
  FlaskConical,
  MapPin,
  Moon,
  Package,
  Phone,
  Repeat,
  Search,
  ShoppingCart,
  SquarePen,
  Star,
  Target,
  TrendingDown,
  TrendingUp,
  TriangleAlert,
  User,
  Users,
} from "lucide-react";
import { createIcon, type LineIcon, WalletIcon } from "../../ui/icons/iconSet";

const BarrasYTendencia = createIcon("kardex", [
  ["path", { d: "M5 20v-6M12 20v-9M19 20V9" }],
  ["path", { d: "m4 9 6-5 4 3 6-5" }],
]);

/** Stands for the kardex, also on buttons elsewhere that open it. */
export function KardexIcon({ size = 20 }: { size?: number }) {
  // Hidden from screen readers, so a button that shows nothing else needs a label of its own.
  return <BarrasYTendencia size={size} aria-hidden />;
}

/** The small glyphs of the kardex. */
export const KardexIcons = {
  Search: icono(Search),
  Wallet: icono(WalletIcon, 16),
  TrendUp: icono(TrendingUp, 16),
  TrendDown: icono(TrendingDown, 16),
  Star: icono(Star),
  User: icono(User),
  Users: icono(Users),
  Box: icono(Box),
  Alert: icono(TriangleAlert),
  Clock: icono(Clock),
  DollarSign: icono(DollarSign),
  ShoppingCart: icono(ShoppingCart),
  Package: icono(Package),
  Activity: icono(Activity),
  Target: icono(Target),
  Eye: icono(Eye, 16),
  Edit: icono(SquarePen, 16),
  ChevronDown: icono(ChevronDown, 16),
  XCircle: icono(CircleX, 16),
  CheckCircle: icono(CircleCheck, 16),
  MapPin: icono(MapPin),
  Phone: icono(Phone),
  Calendar: icono(Calendar),
  Moon: icono(Moon),
  Repeat: icono(Repeat),
  Flask: icono(FlaskConical),
  FileText: icono(FileText, 16),
} as const;

/**
 * A function declaration is hoisted, which is why the table above can already call it. Without a
 * size the glyph is 18 pixels.
 */
function icono(Icono: LineIcon, size = 18) {
  return () => <Icono size={size} aria-hidden />;
}
