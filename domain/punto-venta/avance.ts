import { cents, sumarPesos } from "../dinero";
import { aNumero, redondearUnidades } from "../numero";
import { esKit } from "../pedidos/lineas";
import type { LineaPedido } from "../pedidos/pedido";
import { type Dia, finDeMes, lunesDe, sumarDias } from "../tiempo";
import type { MetaPos, MetricaMeta, PeriodoMeta } from "./metas";
import type { TipoObjetivo } from "./objetivos";
import type { AvanceDeVenta } from "./turno";
import { unidadesPorSku } from "./ventaConOfertas";

/**
 * How far a goal has come: one document for each version, subject and period, in `pos_metas_avance`. A sale notes
 * which it has advanced, so that its return takes just that off again, whatever has changed since.
 */
export type AvanceGuardado = {
  objetivoId: string;
  version: number;
  tipo: TipoObjetivo;
  /** Where it began, and every register that has added to it. */
  cajaNombre: string;
  cajasIds: string[];
  sujetoId: string;
  sujetoNombre: string;
  nombre: string;
  inicio: Dia;
  /** Empty: an offer without an end. */
  fin: Dia | "";
  metrica: MetaPos["metrica"];
  meta: number;
  avance: number;
};

/** What the lines of one sale add to a goal, whatever it counts. Gifts add no units. */
export function avanceDeLineas(lineas: readonly LineaPedido[]): Record<MetricaMeta, number> {
  const unidades = unidadesPorSku(lineas).reduce((suma, { vendidas }) => suma + vendidas, 0);
  return {
    VENTAS: lineas.length > 0 ? 1 : 0,
    UNIDADES: redondearUnidades(unidades),
    IMPORTE: sumarPesos(lineas.map(({ subtotal }) => subtotal)),
  };
}

/** What a sale still adds to a goal with what has stayed of its lines; none are left where all came back. */
export function avanceQueQueda(
  { avance, metrica, lineas }: AvanceDeVenta,
  quedan: readonly LineaPedido[],
): number {
  // A sale stays one as long as anything of it does.
  const suyas = metrica === "VENTAS" ? quedan : quedan.filter((_, i) => !lineas || lineas.includes(i));
  return metrica ? avanceDeLineas(suyas)[metrica] : avance;
}

/** The days of a register's goal: today, Monday to Sunday, or the whole month. */
export function periodoDeMeta(periodo: PeriodoMeta, hoy: Dia): { inicio: Dia; fin: Dia } {
  switch (periodo) {
    case "DIARIO":
      return { inicio: hoy, fin: hoy };
    case "SEMANAL":
      return { inicio: lunesDe(hoy), fin: sumarDias(lunesDe(hoy), 6) };
    case "MENSUAL":
      return { inicio: `${hoy.slice(0, 7)}-01`, fin: finDeMes(hoy) };
  }
}

/**
 * The pesos that an offer has given in a sale: what it takes off beyond the discount by hand, the value of what is free,
 * and what the parts of a combo cost by themselves. `precioDe` is the price list.
 */
export function beneficioDeOferta(lineas: readonly LineaPedido[], precioDe: (sku: string) => number): number {
  return sumarPesos(lineas.map((linea) => cents(Math.max(0, beneficioDeLinea(linea, precioDe)))));
}

function beneficioDeLinea(linea: LineaPedido, precioDe: (sku: string) => number): number {
  const { sku, precio, unidades, subtotal, descuento_manual: manual = 0, componentes = [] } = linea;
  if (esKit(linea)) {
    const porSeparado = componentes.reduce(
      (suma, { sku: parte, qty, cantidad }) => suma + precioDe(parte) * aNumero(qty ?? cantidad),
      0,
    );
    return porSeparado * unidades - subtotal;
  }
  if (linea.esBonificacion === true) return precioDe(sku) * unidades;
  return precio * unidades * (1 - manual / 100) - subtotal;
}
