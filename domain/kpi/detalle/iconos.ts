/** Which icon stands on a tile: the first word of the table that its label holds decides. */

const ICONOS: readonly [palabras: RegExp, icono: string][] = [
  [/participación/, "ChartPie"],
  [/faltante/, "Goal"],
  [/meta asignada/, "Target"],
  [/cumplimiento/, "Percent"],
  [/primera compra/, "CalendarPlus"],
  [/última compra/, "CalendarCheck"],
  [/mejor día|día con mejor venta/, "Trophy"],
  [/entrega exitosa/, "PackageCheck"],
  [/producto.*cantidad/, "Boxes"],
  [/producto.*dinero/, "Banknote"],
  [/total ventas/, "DollarSign"],
  [/días con venta/, "CalendarRange"],
  [/por unidad/, "Scale"],
  [/por pedido/, "Coins"],
  [/pedidos por cliente/, "ContactRound"],
  [/referencias/, "Boxes"],
  [/cliente con mayor/, "UserRoundCheck"],
  [/clientes con venta efectiva/, "UserCheck"],
  [/producto con mayor/, "PackageSearch"],
  [/puntaje mínimo/, "TrendingDown"],
  [/puntaje máximo/, "TrendingUp"],
  [/puntaje de auditoría/, "Gauge"],
  [/entrega completa/, "BadgeCheck"],
  [/precio/, "Tags"],
  [/exhibición|exhibicion/, "PanelsTopLeft"],
  [/inventario|stock/, "Warehouse"],
  [/limpieza|orden del/, "Sparkles"],
  [/anulad/, "Cancel"],
  [/devoluci/, "Refresh"],
  [/pendiente/, "Time"],
  [/entregad/, "CheckCircle"],
  [/despach/, "Truck"],
  [/meta/, "BarChart"],
  [/día|compra del período/, "CalendarCheck"],
  [/promedio|venta de|valor de/, "DollarSign"],
  [/pedido/, "Clipboard"],
  [/vendedor/, "User"],
  [/cliente/, "Users"],
  [/establecimiento/, "Store"],
  [/producto|unidades/, "Package"],
  [/zona|ruta/, "MapPin"],
  [/auditor/, "Clipboard"],
];

/**
 * The order of ICONOS is the rule here, so a narrow pattern must stand before a broad one. "Venta
 * promedio por pedido" gets Coins from /por pedido/, though /promedio/ and /pedido/ further down
 * match it too. The patterns are in lower case, hence the conversion; accents are kept and do
 * matter. A label that matches nothing gets CheckCircle.
 */
function kpiIconForLabel(etiqueta: string): string {
  const texto = etiqueta.toLowerCase();
  return ICONOS.find(([palabras]) => palabras.test(texto))?.[1] ?? "CheckCircle";
}

/** What a tile gets when another one has its icon. */
const KPI_TILE_ICON_POOL: readonly string[] = [
  "ClipboardCheck",
  "ListChecks",
  "ScanSearch",
  "BadgeCheck",
  "Gauge",
  "Tags",
  "PanelsTopLeft",
  "Sparkles",
  "Warehouse",
  "PackageSearch",
  "ContactRound",
  "CalendarRange",
  "Scale",
  "Target",
  "Goal",
  "Percent",
  "ChartPie",
  "Coins",
  "Trophy",
  "Boxes",
  "UserRoundCheck",
  "UserCheck",
  "CalendarPlus",
  "TrendingUp",
  "TrendingDown",
  "MapPin",
  "Store",
  "Truck",
  "Time",
  "Refresh",
  "BarChart",
  "Package",
  "Users",
  "User",
  "Clipboard",
  "DollarSign",
  "CalendarCheck",
  "CheckCircle",
  "Cancel",
];

/** An icon for each label, none twice; undefined where all are given. */
export function assignUniqueKpiIcons(etiquetas: readonly string[]): (string | undefined)[] {
  const elegidos = etiquetas.map(kpiIconForLabel);
  // The first choices of all labels are known before any is given out, so that a substitute
  // doesn't take the icon a later label would get by right.
  const reservados = new Set(elegidos);
  const dados = new Set<string>();
  return elegidos.map((elegido) => {
    const libres = KPI_TILE_ICON_POOL.filter((icono) => !dados.has(icono));
    // The first label to want an icon keeps it. With "Pedidos" and "Pedidos del período" both
    // choose Clipboard: the first gets it, the second gets ClipboardCheck, the first of the pool
    // that is neither given nor reserved. When only reserved icons are left, one of them is used,
    // and its later claimant looks for a substitute in turn.
    const icono = dados.has(elegido)
      ? (libres.find((libre) => !reservados.has(libre)) ?? libres[0])
      : elegido;
    // An exhausted pool leaves icono undefined, which must not be recorded as given.
    if (icono) dados.add(icono);
    return icono;
  });
}
