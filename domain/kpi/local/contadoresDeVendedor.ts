import { nombresDeVendedor } from "../../pedidos/pedido";
import { enMinusculas, primerPresente, primerTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { isDateInPeriod } from "../calendario/periodos";
import type { ClaveDeIndicador } from "../indicadores";
import { personaDeVisita, visitDateKey } from "../lectura/contactos";
import { esContactoConVenta, isSaleContactStatus } from "../lectura/estados";
import { isNoSaleVisit } from "../lectura/textosDeRegistro";

/**
 * A seller's running counts: what an order or a visit adds is kept with it, so that a change takes out the old part and
 * puts in the new one, and nobody counts a year again for one sale.
 */

/** What one order or visit adds. */
export interface OperationalTouch {
  day: Dia;
  /** Person, client and day: however many records tell of a contact, it counts once. */
  touch: string;
  /** It tells of a contact that sold nothing, or of one that did. */
  noSale: boolean;
  sale: boolean;
}

export interface ContadorDelDia {
  /** Orders of any state. */
  orders: number;
  /** Visits that sold nothing. */
  noSales: number;
  /** Contacts that sold, and all contacts. */
  sales: number;
  visits: number;
}

export interface OperationalCounts {
  orders: Record<string, OperationalTouch>;
  visits: Record<string, OperationalTouch>;
  touches: Record<string, { sales: number; noSales: number }>;
  days: Record<Dia, ContadorDelDia>;
}

export type ClaseDeRegistro = "orders" | "visits";

const CAMPOS_CLIENTE = {
  orders: ["clienteId", "clienteCodigo", "clientId"],
  visits: ["clienteCodigo", "clienteId", "clientId"],
} as const;

/** Null for a record of somebody else, and for one without a day. */
export function toOperationalTouch(
  registro: object,
  clase: ClaseDeRegistro,
  alias: ReadonlySet<string>,
  usuario: string,
  id: string,
): OperationalTouch | null {
  const duenos = clase === "orders" ? nombresDeVendedor(registro) : [personaDeVisita(registro)];
  const esSuyo = duenos.some((dueno) => alias.has(enMinusculas(dueno)));
  const day = visitDateKey(registro);
  if (!esSuyo || day === "") return null;
  const cliente = primerTexto(registro, CAMPOS_CLIENTE[clase]).toLowerCase() || `evt:${id}`;
  const estado = primerPresente(registro, ["estado"]);
  const huboContacto = clase === "orders" ? isSaleContactStatus(estado) : isNoSaleVisit(registro);
  const venta = {
    estado,
    total: primerPresente(registro, ["total"]),
    conVenta: primerPresente(registro, ["conVenta"]),
  };
  const sale = clase === "orders" && esContactoConVenta(venta);
  return { day, touch: [usuario, cliente, day].join("||"), noSale: huboContacto && !sale, sale };
}

/** Sets what a record adds; null takes it out. */
export function applyOperationalTouch(
  cuentas: OperationalCounts,
  clase: ClaseDeRegistro,
  id: string,
  aporte: OperationalTouch | null,
): void {
  const anterior = cuentas[clase][id];
  if (anterior) sumarAporte(cuentas, clase, anterior, -1);
  if (aporte) {
    cuentas[clase][id] = aporte;
    sumarAporte(cuentas, clase, aporte, 1);
  } else {
    delete cuentas[clase][id];
  }
}

function sumarAporte(
  { touches, days }: OperationalCounts,
  clase: ClaseDeRegistro,
  { day, touch, noSale, sale }: OperationalTouch,
  signo: 1 | -1,
): void {
  const dia = days[day] ?? { orders: 0, noSales: 0, sales: 0, visits: 0 };
  days[day] = dia;
  if (clase === "orders") dia.orders += signo;
  else if (noSale) dia.noSales += signo;
  if (!noSale && !sale) return;

  const antes = touches[touch] ?? { sales: 0, noSales: 0 };
  const ahora = { sales: antes.sales + (sale ? signo : 0), noSales: antes.noSales + (noSale ? signo : 0) };
  const vendio = (contacto: typeof antes) => Number(contacto.sales > 0);
  const hubo = (contacto: typeof antes) => Number(contacto.sales > 0 || contacto.noSales > 0);
  dia.sales += vendio(ahora) - vendio(antes);
  dia.visits += hubo(ahora) - hubo(antes);
  if (hubo(ahora)) touches[touch] = ahora;
  else delete touches[touch];
}

/** The figures that these counts answer. */
export const LOCAL_OPERATIONAL_KEYS: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "op_visitas_total",
  "ven_conteo_no_ventas",
  "ven_no_ventas",
  "op_tasa_efectividad",
  "op_pedidos_total",
]);

/** A figure of some days. Fails while nothing has been counted. */
export function getOperationalKpiValue(
  { days }: { days: Readonly<Record<Dia, ContadorDelDia>> | null },
  clave: string,
  start: Dia,
  end: Dia,
): number {
  if (!days) throw new Error("Los acumulados operativos locales aún no están disponibles.");
  const suma: ContadorDelDia = { orders: 0, noSales: 0, sales: 0, visits: 0 };
  for (const [dia, cuenta] of Object.entries(days)) {
    if (!isDateInPeriod(dia, start, end)) continue;
    suma.orders += cuenta.orders;
    suma.noSales += cuenta.noSales;
    suma.sales += cuenta.sales;
    suma.visits += cuenta.visits;
  }
  switch (clave) {
    case "op_visitas_total":
      return suma.visits;
    case "op_tasa_efectividad":
      return suma.visits === 0 ? 0 : (suma.sales / suma.visits) * 100;
    case "op_pedidos_total":
      return suma.orders;
    default:
      return suma.noSales;
  }
}
