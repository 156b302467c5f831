import { cents } from "../dinero";
import { aNumero, sumaDe } from "../numero";
import { claseDeLinea } from "../pedidos/lineas";
import { RuleFailure } from "../ruleFailure";
import { plegarCodigo } from "../texto";
import { type LineaFidelizable, skuDeLinea, unidadesDeLinea, valorDeLinea } from "./lineas";
import type { RecompensaFidelizacion } from "./registros";

/** What of each line, in pesos, a reward may discount. */
function valoresElegiblesRecompensa(
  recompensa: RecompensaFidelizacion,
  lineas: readonly LineaFidelizable[],
): number[] {
  if (recompensa.tipo === "PRODUCTO") return tomarRegalo(recompensa, lineas).valores;
  if (recompensa.alcance === "MENOR_PRECIO") {
    const precios = lineas.map((linea) =>
      seCobra(linea) ? valorDeLinea(linea) / unidadesDeLinea(linea) : Infinity,
    );
    const menor = precios.indexOf(Math.min(...precios));
    // One unit of it; of what is weighed there may be less than one.
    return lineas.map((linea, posicion) =>
      posicion === menor && seCobra(linea) ? valorDeLinea(linea) / Math.max(1, unidadesDeLinea(linea)) : 0,
    );
  }
  if (recompensa.alcance === "PRODUCTOS") {
    const skus = new Set(recompensa.skus);
    const categorias = new Set(recompensa.categorias?.map(plegarCodigo));
    return lineas.map((linea) => {
      const incluida =
        skus.has(skuDeLinea(linea)) || categorias.has(plegarCodigo(linea.fidelizacionCategoria));
      return incluida && seCobra(linea) ? valorDeLinea(linea) : 0;
    });
  }
  return lineas.map((linea) => (seCobra(linea) ? valorDeLinea(linea) : 0));
}

function seCobra(linea: LineaFidelizable): boolean {
  return unidadesDeLinea(linea) > 0 && valorDeLinea(linea) > 0 && linea.esBonificacion !== true;
}

/**
 * The discount that a redeemed reward gives on an invoice of `base` pesos. It raises when the reward can't be used
 * on these lines; `silencioso` makes that a discount of 0, except for a reward that other offers exclude.
 */
export function calcularDescuentoRecompensa(
  recompensa: RecompensaFidelizacion | null | undefined,
  lineas: readonly LineaFidelizable[],
  base: number,
  silencioso = false,
): number {
  if (!recompensa || !(base > 0)) return 0;
  if (recompensa.combinarOfertas !== true && lineas.some((linea) => linea.oferta_aplicada_id)) {
    throw new RuleFailure("Esta recompensa no se combina con otras ofertas.");
  }
  const noAplica = (mensaje: string): number => {
    if (silencioso) return 0;
    throw new RuleFailure(mensaje);
  };

  let bruto: number;
  if (recompensa.tipo === "PRODUCTO") {
    const { valores, faltan } = tomarRegalo(recompensa, lineas);
    if (faltan > 0) {
      const { sku } = recompensa;
      return noAplica(`Añade ${unidadesDeRegalo(recompensa)} unidades de ${sku} para canjear este producto.`);
    }
    bruto = cents(sumaDe(valores));
  } else {
    const elegible = importeElegible(recompensa, lineas, base);
    if (elegible <= 0) {
      return noAplica("La factura no contiene productos elegibles para esta recompensa.");
    }
    const valor = aNumero(recompensa.valor);
    bruto = recompensa.tipo === "PORCENTAJE" ? cents((elegible * valor) / 100) : Math.min(elegible, valor);
  }
  return Math.max(0, cents(Math.min(base, aNumero(recompensa.tope), bruto)));
}

/** The lines' values shrink in proportion when the invoice costs less than their sum; they never grow. */
function importeElegible(
  recompensa: RecompensaFidelizacion,
  lineas: readonly LineaFidelizable[],
  base: number,
): number {
  if ((recompensa.alcance ?? "FACTURA") === "FACTURA") return base;
  const descontables = lineas.filter(
    (linea) => aNumero(linea.subtotal) > 0 && unidadesDeLinea(linea) > 0 && linea.esBonificacion !== true,
  );
  const suma = sumaDe(descontables.map((linea) => aNumero(linea.subtotal)));
  if (suma === 0) return 0;
  return sumaDe(valoresElegiblesRecompensa(recompensa, descontables)) * Math.min(1, base / suma);
}

/**
 * Takes the units of a gift from the lines of its product, in their order. Units that are free anyway are no gift: not
 * every list of lines says which ones are, but all of them say what a line costs.
 */
function tomarRegalo(
  recompensa: RecompensaFidelizacion,
  lineas: readonly LineaFidelizable[],
): { valores: number[]; faltan: number } {
  const sku = (recompensa.sku ?? "").trim();
  let faltan = unidadesDeRegalo(recompensa);
  const valores = lineas.map((linea) => {
    if (!seCobra(linea) || skuDeLinea(linea) !== sku) return 0;
    const unidades = unidadesDeLinea(linea);
    const tomadas = Math.min(faltan, unidades);
    faltan -= tomadas;
    return (tomadas * valorDeLinea(linea)) / unidades;
  });
  return { valores, faltan };
}

function unidadesDeRegalo(recompensa: RecompensaFidelizacion): number {
  return aNumero(recompensa.cantidad) || 1;
}

export interface PedidoConRecompensa {
  items?: readonly LineaFidelizable[];
  descuento?: number;
  fidelizacionRecompensa?: RecompensaFidelizacion | null;
}

/** What a delivered order with a redeemed reward costs, and how that comes about. */
export interface EntregaConRecompensa {
  /** Of each delivered line, in cents. */
  valores: number[];
  /** What of each of them the reward was for. */
  premiados: number[];
  /** The order's own discount. */
  descuento: number;
  recompensa: number;
  neto: number;
}

/**
 * What to collect for a delivered order that carries a redeemed reward. Delivered lines pair with the order's by
 * their position. Raises when the reward doesn't combine with an offer on the lines.
 */
export function calcularNetoEntregaConRecompensa(
  pedido: PedidoConRecompensa,
  entregadas: readonly { cantidadEntregada: number }[],
): number {
  return desglosarEntregaConRecompensa(pedido, entregadas).neto;
}

export function desglosarEntregaConRecompensa(
  pedido: PedidoConRecompensa,
  entregadas: readonly { cantidadEntregada: number }[],
): EntregaConRecompensa {
  const lineas = entregadas.map(({ cantidadEntregada }, posicion) => {
    const pedida: LineaFidelizable = pedido.items?.[posicion] ?? {};
    const unidades = aNumero(pedida.qty ?? pedida.unidades);
    const subtotal =
      unidades === 0 ? 0 : cents((aNumero(pedida.subtotal) * aNumero(cantidadEntregada)) / unidades);
    return { ...pedida, qty: cantidadEntregada, unidades: cantidadEntregada, subtotal };
  });
  const conDevolucion = lineas.some((linea) => claseDeLinea(linea) === "devolucion");
  const descuento = conDevolucion ? 0 : aNumero(pedido.descuento);
  const valores = lineas.map((linea) => linea.subtotal);
  const base = Math.max(0, cents(sumaDe(valores) - descuento));
  const recompensa = calcularDescuentoRecompensa(pedido.fidelizacionRecompensa, lineas, base, true);
  const premio = recompensa > 0 ? pedido.fidelizacionRecompensa : null;
  const premiados = premio ? valoresElegiblesRecompensa(premio, lineas) : valores.map(() => 0);
  return { valores, premiados, descuento, recompensa, neto: Math.max(0, cents(base - recompensa)) };
}
