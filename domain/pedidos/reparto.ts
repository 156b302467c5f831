import { cents, enPesosJustos } from "../dinero";
import { aNumero, sumaDe } from "../numero";
import { claveSku } from "../productos/producto";
import { claseDeLinea, isGiftLine } from "./lineas";
import { loQueSale, type Mercancia } from "./mercancia";
import type { LineaPedido } from "./pedido";

/**
 * What came together was paid together: the products of a combo, and the gifts that a purchase has earned. Each has its
 * share of that, by what the goods had cost.
 */

type Partes = readonly Pick<Mercancia, "unidades" | "costo">[];

/** What these goods weigh against each other: what they had cost. Where that of one isn't known, their units. */
function pesosDe(conjuntos: readonly Partes[]): number[] {
  const seConocen = conjuntos.flat().every(({ costo = 0 }) => costo > 0);
  return conjuntos.map((partes) =>
    sumaDe(partes.map(({ unidades, costo = 0 }) => unidades * (seConocen ? costo : 1))),
  );
}

/** Shares an amount out by weight. Not rounded. */
export function enProporcion(importe: number, pesos: readonly number[]): number[] {
  const suma = sumaDe(pesos);
  return pesos.map((peso) => (suma > 0 ? (importe * peso) / suma : 0));
}

/** The share of each product in what was paid for a combo. */
export function repartirConjunto(valor: number, partes: Partes): number[] {
  return enProporcion(valor, pesosDe(partes.map((parte) => [parte])));
}

interface Regalo {
  posicion: number;
  /** The lines that have earned it. */
  ganan: readonly number[];
  /** What it weighs against them. */
  peso: number;
}

function ganadoresDe({ ganadaCon = [] }: LineaPedido, lineas: readonly LineaPedido[]): number[] {
  const claves = new Set(ganadaCon.map(claveSku));
  return lineas.flatMap((linea, posicion) => {
    const seVendio =
      claseDeLinea(linea) === "venta" && !linea.esBonificacion && !isGiftLine(linea) && linea.unidades > 0;
    return seVendio && claves.has(claveSku(linea.sku)) ? [posicion] : [];
  });
}

/**
 * The lines of an order with what its gifts weigh. That is noted once: a cost that is corrected while the order is at its
 * client's door must not change what he pays there.
 */
export function conPesoDeRegalos(lineas: readonly LineaPedido[]): LineaPedido[] {
  return lineas.map((linea) => {
    const { pesoDeRegalo: _antes, comoSeVendio: _entera, ...sinPeso } = linea;
    const ganan = ganadoresDe(linea, lineas).flatMap((posicion) => lineas[posicion] ?? []);
    if (ganan.length === 0) return sinPeso;
    const [suyo = 0, deLosOtros = 0] = pesosDe([loQueSale(linea), ganan.flatMap(loQueSale)]);
    return deLosOtros > 0 ? { ...sinPeso, pesoDeRegalo: suyo / deLosOtros } : sinPeso;
  });
}

function regalosDe(lineas: readonly LineaPedido[]): Regalo[] {
  return lineas.flatMap((linea, posicion) => {
    const { pesoDeRegalo: peso = 0 } = linea;
    return peso > 0 ? [{ posicion, ganan: ganadoresDe(linea, lineas), peso }] : [];
  });
}

/** What each line has paid for itself, and not for what it has earned. */
function sinRegalos(valores: readonly number[], regalos: readonly Regalo[]): number[] {
  return valores.map((valor, i) => {
    const suyos = regalos.filter(({ ganan }) => ganan.includes(i));
    return valor / (1 + sumaDe(suyos.map(({ peso }) => peso)));
  });
}

/** What was paid for each line, once its gifts have their share of it. */
function repartir(valores: readonly number[], regalos: readonly Regalo[]): number[] {
  const propios = sinRegalos(valores, regalos);
  return propios.map((propio, i) => {
    const regalo = regalos.find(({ posicion }) => posicion === i);
    return propio + sumaDe((regalo?.ganan ?? []).map((gana) => (propios[gana] ?? 0) * (regalo?.peso ?? 0)));
  });
}

/** Goods that were sold together with what was paid for them. */
export interface ParteVendida extends Pick<Mercancia, "sku" | "unidades"> {
  valor: number;
  /** The line that holds them, and the one that has paid for them: a gift was paid with what has earned it. */
  linea: number;
  pagadaEn: number;
}

/** All that these lines have sold, each product with its share of what it was paid with. */
export function partesVendidas(lineas: readonly LineaPedido[]): ParteVendida[] {
  const regalos = regalosDe(lineas);
  const propios = sinRegalos(
    lineas.map(({ subtotal }) => subtotal),
    regalos,
  );
  const partir = (linea: number, pagadaEn: number, valor: number, parte: number) => {
    const mercancia = (lineas[linea] ? loQueSale(lineas[linea]) : []).filter(({ unidades }) => unidades > 0);
    const valores = repartirConjunto(valor, mercancia);
    return mercancia.map(({ sku, unidades }, i) => {
      return { sku, unidades: unidades * parte, valor: valores[i] ?? 0, linea, pagadaEn };
    });
  };
  return lineas.flatMap((_, i) => {
    const regalo = regalos.find(({ posicion }) => posicion === i);
    if (!regalo) return partir(i, i, propios[i] ?? 0, 1);
    const pagan = regalo.ganan.map((gana) => ({ gana, valor: (propios[gana] ?? 0) * regalo.peso }));
    const todos = sumaDe(pagan.map(({ valor }) => valor));
    return todos > 0 ? pagan.flatMap(({ gana, valor }) => partir(i, gana, valor, valor / todos)) : [];
  });
}

/** Units that were paid alike, and what was paid for all of them. */
export interface PartePagada {
  unidades: number;
  valor: number;
}

/** What was paid for the units of each line, with the gifts that they have earned. */
export function repartirRegalos(
  lineas: readonly LineaPedido[],
  pagadas: readonly (readonly PartePagada[])[],
): readonly (readonly PartePagada[])[] {
  const regalos = regalosDe(lineas);
  if (regalos.length === 0) return pagadas;
  const antes = pagadas.map((partes) => sumaDe(partes.map(({ valor }) => valor)));
  const enteros = antes.every((valor) => Number.isInteger(cents(valor)));
  const partido = repartir(antes, regalos);
  const despues = enteros ? enPesosJustos(partido) : partido;
  return pagadas.map((partes, i) => {
    const [habia = 0, hay = 0] = [antes[i], despues[i]];
    if (hay === habia) return partes;
    const todas = sumaDe(partes.map(({ unidades }) => unidades));
    return partes.map(({ unidades, valor }) => ({
      unidades,
      valor: habia > 0 ? (valor * hay) / habia : (hay * unidades) / todas,
    }));
  });
}

/**
 * The lines of an order as they cost when so much of each stays. A gift is free with the whole purchase that has earned it:
 * where a part of either goes back, each of them costs its share, and is sold like anything else.
 */
export function comoSeCobran(
  lineas: LineaPedido[],
  entregadas: readonly { cantidadEntregada: number }[],
): LineaPedido[] {
  const regalos = regalosDe(lineas);
  const sueltas = new Set(
    lineas.flatMap(({ unidades }, i) => (aNumero(entregadas[i]?.cantidadEntregada) === unidades ? [] : [i])),
  );
  let rotos: readonly Regalo[] = [];
  for (;;) {
    // A purchase may have earned several gifts, and a gift several purchases.
    const masRotos = regalos.filter(({ posicion, ganan }) =>
      [posicion, ...ganan].some((i) => sueltas.has(i)),
    );
    if (masRotos.length === rotos.length) break;
    rotos = masRotos;
    for (const { posicion, ganan } of rotos) for (const i of [posicion, ...ganan]) sueltas.add(i);
  }
  if (rotos.length === 0) return lineas;
  const valores = repartir(
    lineas.map(({ subtotal }) => aNumero(subtotal)),
    rotos,
  );
  const cambian = new Set(rotos.flatMap(({ posicion, ganan }) => [posicion, ...ganan]));
  let hastaAqui = 0;
  return lineas.map((linea, i) => {
    if (!cambian.has(i)) return linea;
    const valor = valores[i] ?? 0;
    const parte = aNumero(entregadas[i]?.cantidadEntregada) / linea.unidades;
    // There are no coins for the cents of a share: all together are paid in whole pesos.
    const enPesos = Math.floor(cents(hastaAqui + valor * parte)) - Math.floor(cents(hastaAqui));
    if (enPesos <= 0) return vendidaPor(linea, valor);
    hastaAqui += valor * parte;
    return vendidaPor(linea, enPesos / parte);
  });
}

/** Why a gift costs something, for whoever collects the money; empty where none does. */
export function motivoDeCobrarRegalo(
  lineas: LineaPedido[],
  entregadas: readonly { cantidadEntregada: number }[],
): string {
  const seCobra = comoSeCobran(lineas, entregadas) !== lineas;
  return seCobra ? "El regalo se paga con su compra: se cobra la parte de lo que se queda." : "";
}

function vendidaPor(linea: LineaPedido, subtotal: number): LineaPedido {
  if (linea.esBonificacion !== true) {
    const parte = linea.subtotal > 0 ? subtotal / linea.subtotal : 1;
    const precio_unitario_final = aNumero(linea.precio_unitario_final) * parte;
    return { ...linea, precio: linea.precio * parte, subtotal, precio_unitario_final, comoSeVendio: linea };
  }
  // It came with what cost nothing either.
  if (subtotal === 0) return linea;
  const precio = subtotal / linea.unidades;
  const {
    ganadaCon: _compra,
    pesoDeRegalo: _peso,
    esBonificacion: _regalada,
    blindaje_aplicado: _blindaje,
    micro_exhibidor: _exhibidor,
    ...vendida
  } = linea;
  return {
    ...vendida,
    precio,
    subtotal,
    precio_unitario_final: precio,
    descuento: 0,
    descuento_oferta: 0,
    bloqueado: false,
    oferta_detalle: "No es gratis: volvió parte de la compra",
    comoSeVendio: linea,
  };
}
