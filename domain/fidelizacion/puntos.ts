/*
 * Turns one purchase into points under a programme's rules, with a reason for the outcome.
 * Audience, delivery and net amount are checked first; then the eligible lines, cut down to the
 * programme's SKUs, are offered to the rules by priority until one fits. That rule's share of the
 * net total, its units or the order itself is counted in whole blocks, then multiplied by the
 * rule's points and the client's level. Nothing is kept between calls, and a sum over the limit
 * throws instead of being cut.
 */
import type { Cliente } from "../clientes/cliente";
import { aNumero } from "../numero";
import { claseDeLinea } from "../pedidos/lineas";
import { RuleFailure } from "../ruleFailure";
import { plegarCodigo } from "../texto";
import { clienteParticipaEnPrograma } from "./audiencia";
import { MAX_IMPORTE } from "./lectura";
import { type LineaFidelizable, skuDeLinea, unidadesDeLinea } from "./lineas";
import type { ProgramaFidelizacion, ReglaAcumulacion } from "./registros";

export interface CompraFidelizacion {
  /** When given, only a client of the programme's audience earns. */
  cliente?: Cliente & { id?: string };
  /**
   * Goes into the audience check together with cliente; without a cliente it isn't read.
   */
  clienteId: string;
  items: readonly LineaFidelizable[];
  /** SKU to category; it wins over the category noted on the line. */
  categorias?: ReadonlyMap<string, string>;
  /** Net amount of the purchase. */
  total: number;
  /**
   * Counts under PAGO alone, as a share of total held between 0 and 1.
   */
  recaudado: number;
  /**
   * Needed for PAGO as well as for delivery: money paid in advance earns nothing yet.
   */
  entregado: boolean;
  /** Of the client's level. */
  multiplicador: number;
}

/**
 * Where no rule applies, reglaId repeats the one asked for, and the name and amounts stay empty. A
 * rule that applies but gives 0 still fills them in.
 */
export interface ResultadoPuntos {
  puntos: number;
  reglaId: string;
  reglaNombre: string;
  /**
   * The rule's share of the net total, before the paid part is taken and without rounding.
   */
  importeElegible: number;
  unidadesElegibles: number;
  motivo: string;
}

type ProgramaConPuntos = Pick<
  ProgramaFidelizacion,
  "acumulacion" | "compraMinima" | "skus" | "reglas" | "audiencia"
>;

interface LineaElegible {
  sku: string;
  categoria: string;
  unidades: number;
  /**
   * Before the order's discount, and not below 0. It serves as a weight for sharing out the net
   * total.
   */
  subtotal: number;
}

const MAX_PUNTOS = MAX_IMPORTE;

/**
 * The points that one purchase earns. The first rule that applies, by priority, gives the answer, even when it
 * gives none; a later and more generous one is not asked.
 */
export function calcularPuntosCompra(
  programa: ProgramaConPuntos,
  compra: CompraFidelizacion,
  reglaId = "",
): ResultadoPuntos {
  const sinPuntos = (motivo: string): ResultadoPuntos => ({
    puntos: 0,
    reglaId,
    reglaNombre: "",
    importeElegible: 0,
    unidadesElegibles: 0,
    motivo,
  });

  // puntosQueGana leaves the client out for an order that already has points noted, which skips
  // this check.
  if (compra.cliente && !clienteParticipaEnPrograma(programa, compra.cliente, compra.clienteId)) {
    return sinPuntos("El cliente no pertenece a los participantes del programa.");
  }
  const { momento } = programa.acumulacion;
  if (momento !== "CONFIRMACION" && !compra.entregado) {
    return sinPuntos("La compra debe estar entregada.");
  }
  const lineas = lineasElegibles(compra);
  const bruto = sumarSubtotales(lineas);
  const total = Math.max(0, aNumero(compra.total));
  // Also keeps the two divisions below, by total and by bruto, from dividing by zero.
  if (bruto === 0 || total === 0) return sinPuntos("La compra no tiene importe neto elegible.");

  const parteRecaudada = Math.min(1, Math.max(0, aNumero(compra.recaudado) / total));
  const partePagada = momento === "PAGO" ? parteRecaudada : 1;
  const skus = new Set(programa.skus);
  // bruto was summed before this filter, so lines outside the programme carry their part of the
  // discount too.
  const delPrograma = lineas.filter((linea) => admite(skus, linea.sku));

  for (const regla of reglasPorPrioridad(programa)) {
    // A rule asked for by id must still meet its own minimums; if it doesn't, no other takes its
    // place.
    if (reglaId !== "" && regla.id !== reglaId) continue;
    const suyas = lineasDeRegla(delPrograma, regla);
    const unidades = suyas.reduce((suma, linea) => suma + linea.unidades, 0);
    const importe = (total * sumarSubtotales(suyas)) / bruto;
    // The stricter of the two minimums holds, and it is compared with this rule's share, not with
    // the whole purchase.
    const minimo = Math.max(aNumero(programa.compraMinima), regla.minimoImporte);
    // Missing a minimum passes the purchase on to the next rule. Falling short of a block further
    // down doesn't: that ends the search with 0 points.
    if (unidades === 0 || importe <= 0 || importe < minimo || unidades < regla.minimoUnidades) continue;

    const medida = { IMPORTE: importe, UNIDADES: unidades, PEDIDOS: 1 }[regla.base];
    // The paid part comes in before the rounding: 3000 half paid, at 1000 a block, is 1.5 and
    // counts as 1 block.
    const bloques = piso((medida * partePagada) / regla.cada);
    // A multiplier of 0 would wipe out the points, so it counts as 1. A level can leave a
    // fraction, hence the second rounding.
    const puntos = piso(bloques * regla.puntos * (aNumero(compra.multiplicador) || 1));
    if (!Number.isSafeInteger(puntos) || puntos < 0 || puntos > MAX_PUNTOS) {
      throw new RuleFailure("La acumulación de puntos supera el límite del programa.");
    }
    return {
      puntos,
      reglaId: regla.id,
      reglaNombre: regla.nombre,
      importeElegible: importe,
      unidadesElegibles: unidades,
      motivo:
        puntos > 0
          ? "Cumple la primera regla aplicable por prioridad."
          : "Aún no completa un bloque de puntos o el pago requerido.",
    };
  }
  return sinPuntos("La compra no cumple los productos, categorías o mínimos de las reglas.");
}

/** Gifts, exchanges and lines without a price never earn. */
function lineasElegibles(compra: CompraFidelizacion): LineaElegible[] {
  return compra.items
    .filter(
      (linea) =>
        unidadesDeLinea(linea) > 0 &&
        aNumero(linea.precio) > 0 &&
        linea.esBonificacion !== true &&
        claseDeLinea(linea) !== "cambio",
    )
    .map((linea) => {
      // The map of categories is looked up by this same SKU, so its keys must be written the way
      // skuDeLinea gives them.
      const sku = skuDeLinea(linea);
      return {
        sku,
        categoria: plegarCodigo(compra.categorias?.get(sku) ?? linea.fidelizacionCategoria),
        unidades: unidadesDeLinea(linea),
        subtotal: Math.max(0, aNumero(linea.subtotal)),
      };
    });
}

function reglasPorPrioridad(programa: ProgramaConPuntos): ReglaAcumulacion[] {
  const { reglas, acumulacion } = programa;
  // Without rules the programme's own accumulation acts as one. Its zero minimums and empty lists
  // let through whatever the programme admits.
  if (!reglas || reglas.length === 0) {
    const { base, cada, puntos } = acumulacion;
    const sinLimites = { prioridad: 0, minimoImporte: 0, minimoUnidades: 0, skus: [], categorias: [] };
    return [{ id: "base", nombre: "Regla general", base, cada, puntos, ...sinLimites }];
  }
  // Sorts a copy, so the programme's list keeps its order. The tie on id makes the answer
  // independent of how the rules were stored.
  return reglas.toSorted((a, b) => b.prioridad - a.prioridad || (a.id < b.id ? -1 : 1));
}

function lineasDeRegla(lineas: readonly LineaElegible[], regla: ReglaAcumulacion): LineaElegible[] {
  const skus = new Set(regla.skus);
  // Folded like the categories of the lines, or the two would not meet. A line has to pass both
  // the SKU and the category list.
  const categorias = new Set(regla.categorias.map(plegarCodigo));
  return lineas.filter((linea) => admite(skus, linea.sku) && admite(categorias, linea.categoria));
}

/**
 * An empty list sets no limit; it doesn't mean that nothing is admitted.
 */
function admite(nombres: ReadonlySet<string>, nombre: string): boolean {
  return nombres.size === 0 || nombres.has(nombre);
}

function sumarSubtotales(lineas: readonly LineaElegible[]): number {
  return lineas.reduce((suma, linea) => suma + linea.subtotal, 0);
}

/** Binary fractions fall a hair short: 100 points at level 1.15 are 114.99999999999999 and must count as 115. */
function piso(valor: number): number {
  // Fifteen digits drop the binary error but keep real fractions: 2.999 still rounds down to 2.
  return Math.floor(Number(valor.toPrecision(15)));
}
