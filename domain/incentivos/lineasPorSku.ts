import { parseAmountValue } from "../dinero";
import { sumarPor } from "../kpi/sumas";
import { aNumero, redondearUnidades } from "../numero";
import { esEstadoAnulado } from "../pedidos/estados";
import { claseDeLinea, esRegalada } from "../pedidos/lineas";
import type { Pedido } from "../pedidos/pedido";
import { RuleFailure } from "../ruleFailure";
import { codigoDeEstado, plegarCodigo, primerPresente } from "../texto";

/** What an order counts of one product; below 0 for what came back. */
export interface OrderSkuLine {
  sku: string;
  units: number;
  amount: number;
}

/** The names under which lines of all ages hold their figures, the one that counts first. */
const CAMPOS_UNIDADES = ["qty", "unidades", "cantidad", "cant", "cantidad_pedida", "quantity"];
const CAMPOS_PRECIO = ["precio", "price", "valorUnitario", "unitPrice"];
const CAMPOS_IMPORTE = ["subtotal", "totalLinea", "total_linea", "valor_total", "importe", "total"];

/** Quantities are stored with six decimals. */
const TOLERANCIA = 0.000001;

/**
 * The products that an order really sold: without gifts and exchanges, less returns, and after a delivery in part
 * only what was delivered. An order that lacks the detail to tell is a failure, never a wrong figure.
 */
export function getOrderSkuLines(pedido: Pedido & { id?: string }): OrderSkuLine[] {
  const estado = codigoDeEstado(pedido.estado || pedido.status);
  if (esEstadoAnulado(estado)) return [];
  const lineas: object[] = pedido.items ?? [];
  const id = pedido.id ?? "";
  if (lineas.length === 0) {
    if (parseAmountValue(pedido.total) === 0) return [];
    throw new RuleFailure(`El pedido ${id} tiene importe pero no tiene productos locales.`);
  }
  const resultado = codigoDeEstado(pedido.registroEntrega?.estadoFinal || pedido.entregaInfo?.status);
  if (resultado === "RECHAZADO" || resultado === "NO_ENTREGADO") return [];

  const entregadas = entregadasEnParte(pedido, estado, resultado) ? pedido.registroEntrega?.items : null;
  if (entregadas !== null && entregadas?.length !== lineas.length) {
    throw new RuleFailure(`El pedido parcial ${id} no tiene el detalle de cantidades entregadas.`);
  }
  return lineas.flatMap((linea, posicion) => {
    const vendida = leerLinea(linea, estado);
    if (!vendida) return [];
    const { sku, unidades, importe, signo } = vendida;
    const contadas = entregadas ? unidadesEntregadas(entregadas[posicion], sku, unidades) : unidades;
    if (contadas === null) {
      throw new RuleFailure(`La entrega del pedido ${id} no coincide con su línea ${posicion + 1}.`);
    }
    const amount = unidades === 0 ? 0 : (importe * contadas) / unidades;
    return [{ sku, units: signo * contadas, amount: signo * amount }];
  });
}

/** A partial delivery that the office has settled counts whole. */
function entregadasEnParte(pedido: Pedido, estado: string, resultado: string): boolean {
  const parcial = estado === "PARCIAL" || estado === "ENTREGADO_PARCIAL" || resultado === "ENTREGADO_PARCIAL";
  return parcial && !(estado === "ENTREGADO" && pedido.novedadGestionada === true);
}

function leerLinea(
  linea: object,
  estado: string,
): { sku: string; unidades: number; importe: number; signo: 1 | -1 } | null {
  const sku = plegarCodigo(primerPresente(linea, ["sku"]) || primerPresente(linea, ["codigo"]));
  const clase = claseDeLinea(linea);
  if (sku === "" || clase === "cambio") return null;

  const unidades = Math.abs(parseAmountValue(primerPresente(linea, CAMPOS_UNIDADES)));
  const precio = parseAmountValue(primerPresente(linea, CAMPOS_PRECIO));
  const guardado = primerPresente(linea, CAMPOS_IMPORTE) ?? "";
  const importe = guardado === "" ? precio * unidades : parseAmountValue(guardado);
  const devuelta = estado === "DEVOLUCION" || clase === "devolucion" || precio < 0 || importe < 0;
  if (esRegalada(linea, importe) && !devuelta) return null;
  return { sku, unidades, importe: Math.abs(importe), signo: devuelta ? -1 : 1 };
}

/** Null when the delivered line isn't the ordered one, or holds more than was ordered. */
function unidadesEntregadas(
  linea: { sku: string; cantidadEntregada: number } | undefined,
  sku: string,
  pedidas: number,
): number | null {
  if (!linea || plegarCodigo(linea.sku) !== sku || !Number.isFinite(linea.cantidadEntregada)) return null;
  const { cantidadEntregada } = linea;
  return cantidadEntregada >= 0 && cantidadEntregada <= pedidas + TOLERANCIA ? cantidadEntregada : null;
}

/**
 * The free units that each order still has at its client. They never counted as sold, so they take nothing off when they come
 * back; and of a product that was sold and given, the free units come back first.
 */
export class Regaladas {
  readonly #quedan = new Map<Pedido, Map<string, number>>();

  descontar(lineas: readonly OrderSkuLine[], origen: Pedido | undefined): readonly OrderSkuLine[] {
    if (!origen || !lineas.some(({ units }) => units < 0)) return lineas;
    const quedan = this.#quedan.get(origen) ?? regaladasEn(origen);
    this.#quedan.set(origen, quedan);
    return lineas.map((linea) => {
      const gratis = Math.min(quedan.get(linea.sku) ?? 0, Math.max(0, -linea.units));
      quedan.set(linea.sku, (quedan.get(linea.sku) ?? 0) - gratis);
      return { ...linea, units: redondearUnidades(linea.units + gratis) };
    });
  }
}

function regaladasEn({ items = [], registroEntrega: registro }: Pedido): Map<string, number> {
  const recibidas = items.map((linea, i) => ({
    linea,
    unidades: aNumero(registro?.items[i]?.cantidadEntregada, linea.unidades),
  }));
  return sumarPor(
    recibidas.filter(({ linea }) => claseDeLinea(linea) === "venta" && esRegalada(linea, linea.subtotal)),
    ({ linea }) => plegarCodigo(linea.sku),
    ({ unidades }) => unidades,
  );
}
