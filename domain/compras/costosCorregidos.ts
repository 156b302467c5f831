import { claseDeLinea } from "../pedidos/lineas";
import { conOtrosCostos } from "../pedidos/mercancia";
import type { LineaPedido } from "../pedidos/pedido";
import type { Producto } from "../productos/producto";
import type { Dia } from "../tiempo";
import { type CostoDeCompra, costosDeCompra } from "./costos";
import type { CostoDicho, FacturaCompra } from "./facturaCompra";
import { diaDeCompra } from "./guardado";

/** By SKU, as a purchase notes them. */
type Corregidos = NonNullable<FacturaCompra["costosCorregidos"]>;

/**
 * When a purchase told what it has told of each product. One that was annulled, or deleted, comes back as it was: what has
 * come later, as goods that hadn't arrived, tells it from then on.
 */
export function momentosDeCostos(
  antes: FacturaCompra | null,
  { seRetoma }: { seRetoma: boolean },
): Map<string, number> {
  if (!seRetoma) return new Map([...costosDeCompra(antes)].map(([sku, { desde }]) => [sku, desde]));
  const corregidos = Object.entries(antes?.costosCorregidos ?? {});
  return new Map(corregidos.map(([sku, dichos]) => [sku, Math.max(...dichos.map(({ desde }) => desde))]));
}

/**
 * The costs that this change of a purchase puts right, with those that were put right before. `entretanto` is what products
 * cost of which it should have told all the time: that was wrong, too.
 */
export function anotarCorregidos(
  antes: FacturaCompra | null,
  despues: FacturaCompra,
  entretanto: ReadonlyMap<string, number> = new Map(),
): Corregidos {
  const corregidos = { ...antes?.costosCorregidos };
  const anotar = (sku: string, dicho: CostoDicho) => {
    corregidos[sku] = [...(corregidos[sku] ?? []), dicho];
  };
  const ahora = costosDeCompra(despues);
  for (const [sku, dicho] of costosDeCompra(antes)) {
    if (ahora.get(sku)?.costo !== dicho.costo) anotar(sku, dicho);
  }
  for (const [sku, costo] of entretanto) anotar(sku, { costo, desde: ahora.get(sku)?.desde ?? 0 });
  return corregidos;
}

/** What a purchase has told wrongly of a product, and since when: only what was sold from then on can have it. */
interface Equivocado {
  costos: ReadonlySet<number>;
  desde: number;
}

export type Equivocados = ReadonlyMap<string, Equivocado>;

export function equivocadosDe(corregidos: Corregidos = {}): Equivocados {
  return new Map(
    Object.entries(corregidos).map(([sku, dichos]) => [
      sku,
      {
        costos: new Set(dichos.map(({ costo }) => costo)),
        desde: Math.min(...dichos.map(({ desde }) => desde)),
      },
    ]),
  );
}

/** What a purchase that stands says of a product. */
export interface Palabra extends CostoDeCompra {
  sku: string;
  /** Of the purchase: what was sold since then without a cost has this one. */
  dia: Dia;
  facturaCompraId: string;
}

export function palabrasDeCompra(factura: (FacturaCompra & { id: string }) | null): Palabra[] {
  if (!factura) return [];
  const deQuien = { dia: diaDeCompra(factura), facturaCompraId: factura.id };
  return [...costosDeCompra(factura)].map(([sku, dicho]) => ({ ...dicho, ...deQuien, sku }));
}

/**
 * What a product cost at a moment by the purchases that stand: the newest word until then; without one, what it had cost before
 * any. Of a cost that somebody typed between them only the last is known.
 */
export function costoEntonces(
  { costo = 0, costoDeCompras }: Pick<Producto, "costo" | "costoDeCompras">,
  palabras: readonly Palabra[],
  momento: number,
): number {
  const { antes, hasta = 0 } = costoDeCompras ?? { antes: costo };
  const dichas = palabras.filter(({ desde }) => desde <= momento && (desde >= hasta || momento < hasta));
  return dichas.reduce<CostoDeCompra>((una, otra) => (otra.desde > una.desde ? otra : una), {
    costo: antes,
    desde: -1,
  }).costo;
}

/**
 * The lines of an order that was made at this moment with what their goods had really cost, where they have exactly a wrong
 * cost. The same list where there are none. What comes back follows what it was sold at.
 */
export function corregirCostos(
  lineas: readonly LineaPedido[],
  momento: number,
  equivocados: Equivocados,
  deVerdad: (sku: string) => number,
): readonly LineaPedido[] {
  const corregidas = lineas.map((linea) =>
    claseDeLinea(linea) === "devolucion"
      ? linea
      : conOtrosCostos(linea, (sku, costo) => {
          const suyo = equivocados.get(sku);
          return suyo && suyo.desde <= momento && suyo.costos.has(costo) ? deVerdad(sku) : undefined;
        }),
  );
  return corregidas.some((linea, i) => linea !== lineas[i]) ? corregidas : lineas;
}

/** By SKU, the first purchases that told a cost after this moment and hold for that day: what had none then has theirs. */
export function palabrasPosteriores(
  palabras: readonly Palabra[],
  { momento, dia }: { momento: number; dia: Dia },
): Map<string, Palabra> {
  const primeras = new Map<string, Palabra>();
  for (const una of palabras) {
    if (una.desde <= momento || una.dia === "" || una.dia > dia) continue;
    const conocida = primeras.get(una.sku);
    if (!conocida || una.desde < conocida.desde) primeras.set(una.sku, una);
  }
  return primeras;
}
