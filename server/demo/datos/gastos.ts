/** Paid to the providers of goods in turn. */
export const AL_PROVEEDOR = "";

/** [concept, account code, account, who is paid, from, to, every so many days, wallet] */
export type FilaGasto = readonly [
  concepto: string,
  codigo: string,
  cuenta: string,
  beneficiario: string,
  desde: number,
  hasta: number,
  cadaDias: number,
  wallet: string,
];

// biome-ignore format: a table
export const GASTOS: readonly FilaGasto[] = [
  ["Arriendo de la bodega", "512010", "Arrendamientos", "S001", 4_800_000, 4_800_000, 30, "Bancos"],
  ["Energía eléctrica", "513530", "Servicios públicos", "S002", 620_000, 890_000, 30, "Bancos"],
  ["Internet y telefonía", "513530", "Servicios públicos", "S002", 189_900, 189_900, 30, "Bancos"],
  ["Tanqueo del camión", "519535", "Combustibles y lubricantes", "S003", 180_000, 320_000, 5, "Caja general"],
  ["Cambio de aceite y filtros", "514540", "Mantenimiento de vehículos", "S003", 260_000, 480_000, 40, "Caja general"],
  ["Papelería e impresos", "519530", "Útiles y papelería", "S004", 45_000, 160_000, 20, "Caja general"],
  ["Flete de mercancía", "523550", "Fletes y acarreos", AL_PROVEEDOR, 90_000, 240_000, 7, "Caja general"],
  ["Refrigerios del equipo", "519520", "Atención al personal", "S004", 38_000, 95_000, 10, "Caja general"],
];
export const GASTOS_DIAS = 120;
