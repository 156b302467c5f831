/*
 * Checks aplicarOfertas against a second, much simpler calculation on 2000 generated carts. Each
 * round draws a cart and a handful of offers, and every offer comes in two forms: the strategy
 * that the engine reads and a Llana that says its effect outright. cuentaLlana works out from the
 * second form what the cart should cost and how many units are given away, and both must match the
 * engine's lines. The engine is then run on its own result, and its inputs are compared with a
 * copy taken before.
 */
import { expect, test } from "vitest";
import { azarCon } from "../azar";
import { aplicarOfertas, type ContextoOferta, type LineaOferta } from "./motor";
import type { BeneficioComercial, EstrategiaComercial } from "./registros";

/**
 * Carts and offers at random, against a calculation that knows nothing of lines: for each product the highest
 * percentage that somebody grants it.
 */

const SKUS = ["A", "B", "C", "D", "E"];
const PRECIO = 1000;
/**
 * Every product costs the same, so the expected total needs no price lookup. REGALO is in the
 * catalogue but not in SKUS: no cart buys it, and its units in a result can only be gifts.
 */
const catalogo = [...SKUS, "REGALO"].map((sku) => ({ sku, nombre: sku, precios: { General: PRECIO } }));
/**
 * cuentaLlana lets a MADRUGON apply at any time, so this moment has to be one that the engine
 * accepts for the limit of 10:00 set below.
 */
const contexto: ContextoOferta = { catalogo, fechaHora: Date.parse("2026-03-02T12:00:00Z") };

/** What an offer does, said plainly. */
interface Llana {
  estrategia: EstrategiaComercial;
  /** Which products count for it and get its discount. */
  skus: readonly string[];
  /**
   * Units needed, added up over all of `skus`. With 0 one unit is still needed.
   */
  desde: number;
  descuento: number;
  regalos: (unidades: number) => number;
  esCombo: boolean;
}

const SIN_REGALO = () => 0;

/**
 * Priorities are drawn from three values, so ties are common and the order of choice has to settle
 * them in both calculations.
 */
function ofertaAlAzar(azar: (limite: number) => number, n: number): Llana {
  const skus = SKUS.filter(() => azar(2) === 0);
  const elegidos = skus.length > 0 ? skus : ["A"];
  const descuento = 1 + azar(40);
  const desde = 1 + azar(12);
  const campos = { id: `o${n}`, nombre: `Oferta ${n}`, activo: true, prioridad: 1 + azar(3) };
  // An offer never names itself, so the list may end up empty. It may also name an id that isn't
  // among the offers of the round, which must exclude nobody.
  const ajenas =
    azar(4) === 0 ? { ofertasIncompatibles: [`o${azar(6)}`].filter((id) => id !== campos.id) } : {};
  const sola = azar(8) === 0 ? { combinable: false } : {};
  const una = (estrategia_id: string, beneficio: BeneficioComercial, llana: Partial<Llana>): Llana => ({
    estrategia: { ...campos, ...ajenas, ...sola, estrategia_id, beneficio },
    skus: elegidos,
    desde: 0,
    descuento: 0,
    regalos: SIN_REGALO,
    esCombo: false,
    ...llana,
  });
  switch (azar(6)) {
    case 0: {
      const beneficio = { skus_remate: elegidos, descuento_agresivo: descuento, motivo_remate: "x" };
      return una("REMATAZO", beneficio, { descuento });
    }
    case 1: {
      const beneficio = {
        alcance_escalera: "SELECCION",
        skus_escalera: elegidos,
        tiers: [{ cantidad: desde, descuento }],
      };
      return una("ESCALERA_VOL", beneficio, { desde, descuento });
    }
    case 2: {
      const beneficio = {
        skus_lider: elegidos,
        cada_unidades: desde,
        tipo_beneficio_impulso: "DESCUENTO",
        descuento_impulso: descuento,
      };
      return una("TIRA_IMPULSO", beneficio, { desde, descuento });
    }
    case 3: {
      // "COMBO" is no product of the cart: it is the mark by which cuentaLlana knows that this
      // discount also reaches a combo's own line.
      const beneficio = { hora_limite: "10:00", beneficio_porcentaje: descuento };
      return una("MADRUGON", beneficio, { skus: [...SKUS, "COMBO"], descuento });
    }
    case 4: {
      const beneficio = {
        modo_aplicacion: "suma",
        skus_lider: elegidos,
        sku_bonificado: "REGALO",
        cada_unidades: desde,
        bonificacion_cantidad: 2,
      };
      // With `desde` 5, 12 units hold two full groups and give 4 units.
      return una("DOCENA_13", beneficio, { desde, regalos: (unidades) => 2 * Math.floor(unidades / desde) });
    }
    default: {
      const productos_combo = ["A", "B"].map((sku) => ({ sku, cantidad: 1 }));
      return una("COMBO_CANDADO", { productos_combo, precio_combo: PRECIO }, { skus: [], esCombo: true });
    }
  }
}

/** What the cart costs and how much is given away. */
function cuentaLlana(lineas: readonly LineaOferta[], ofertas: readonly Llana[]) {
  const aplicadas: Llana[] = [];
  const unidadesDe = (skus: readonly string[]) =>
    lineas.filter(({ sku }) => skus.includes(sku)).reduce((suma, { unidades }) => suma + unidades, 0);
  const prioridad = ({ estrategia }: Llana) => estrategia.prioridad ?? 0;
  // The copy keeps the caller's order intact. The sort is stable, so equal priorities stay as they
  // were chosen, just as in the engine.
  for (const oferta of [...ofertas].sort((a, b) => prioridad(b) - prioridad(a))) {
    const excluida = aplicadas.some(({ estrategia: otra }) => {
      const { estrategia } = oferta;
      if (otra.combinable === false || estrategia.combinable === false) return true;
      const enemigas = [...(otra.ofertasIncompatibles ?? []), ...(estrategia.ofertasIncompatibles ?? [])];
      return enemigas.includes(otra.id ?? "") || enemigas.includes(estrategia.id ?? "");
    });
    const unidades = unidadesDe(oferta.skus);
    // Without the check for more than 0 units, an offer with `desde` 0 would count as applied to a
    // cart without its products, and could then wrongly exclude later ones.
    const sirve = oferta.esCombo || (unidades > 0 && unidades >= oferta.desde);
    if (!excluida && sirve) aplicadas.push(oferta);
  }
  const mejor = (sku: string, entre: readonly Llana[]) =>
    Math.max(0, ...entre.filter(({ skus }) => skus.includes(sku)).map(({ descuento }) => descuento));
  // Discounts don't add up: a line with 10% of its own under offers of 15% and 30% pays 70%, so 2
  // units cost 1400.
  const porLineas = lineas.map(({ sku, unidades, descuento = 0 }) => {
    return PRECIO * unidades * (1 - Math.max(descuento, mejor(sku, aplicadas)) / 100);
  });
  // A combo is only there for the offers that come after it.
  const porCombos = aplicadas.map((oferta, turno) =>
    oferta.esCombo ? PRECIO * (1 - mejor("COMBO", aplicadas.slice(turno)) / 100) : 0,
  );
  return {
    total: Math.round([...porLineas, ...porCombos].reduce((suma, valor) => suma + valor, 0)),
    regalos: aplicadas.reduce((suma, { skus, regalos }) => suma + regalos(unidadesDe(skus)), 0),
  };
}

test("carts at random cost what a plain calculation says, and a second run changes nothing", () => {
  for (let seed = 1; seed <= 2000; seed += 1) {
    const azar = azarCon(seed);
    const lineas = Array.from({ length: 1 + azar(6) }, (): LineaOferta => {
      const unidades = 1 + azar(15);
      const descuento = azar(3) === 0 ? azar(30) : 0;
      // The subtotal starts at 0, so the total compared below can only come from what the engine
      // worked out.
      return { sku: SKUS[azar(5)] ?? "A", precio: PRECIO, unidades, descuento, subtotal: 0 };
    });
    const ofertas = Array.from({ length: azar(6) }, (_, n) => ofertaAlAzar(azar, n));
    const estrategias = ofertas.map(({ estrategia }) => estrategia);
    const ids = estrategias.map(({ id = "" }) => id);
    const antes = structuredClone({ lineas, estrategias });

    const resultado = aplicarOfertas(lineas, ids, estrategias, contexto);
    const total = Math.round(resultado.lineas.reduce((suma, { subtotal }) => suma + subtotal, 0));
    const regalos = resultado.lineas.filter(({ sku }) => sku === "REGALO");
    const unidades = regalos.reduce((suma, linea) => suma + linea.unidades, 0);
    // The seed is part of both objects so that a failure names the round to repeat.
    expect({ seed, total, regalos: unidades }).toEqual({ seed, ...cuentaLlana(lineas, ofertas) });

    // The lines passed here already hold the gifts and combos of the first run, which must be
    // replaced and not doubled.
    expect(aplicarOfertas(resultado.lineas, ids, estrategias, contexto), `seed ${seed}`).toEqual(resultado);
    expect({ lineas, estrategias }, `seed ${seed}`).toEqual(antes);
    const deUnaParte = [...resultado.ofertasAplicadas, ...resultado.ofertasRetiradas];
    // Every chosen id must be in exactly one of the two lists: a missing or doubled one makes the
    // arrays differ.
    expect(deUnaParte.sort(), `seed ${seed}`).toEqual([...ids].sort());
  }
});
