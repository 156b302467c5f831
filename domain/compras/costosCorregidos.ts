import { claseDeLinea } from "../pedidos/lineas";
import { conOtrosCostos } from "../pedidos/mercancia";
import type { LineaPedido } from "../pedidos/pedido";
import type { Producto } from "../productos/producto";
import type { Dia } from "../tiempo";
import { costosDeCompra } from "./costos";
import type { CostoDicho, FacturaCompra } from "./facturaCompra";
import { diaDeCompra } from "./guardado";

/** By SKU, as a purchase notes them. */
type Corregidos = NonNullable<FacturaCompra["costosCorregidos"]>;

/**
 * Since when a purchase has stated the cost of each product. One that was annulled or deleted states nothing any more: when it
 * is entered again (`seRetoma`), the moments come from the costs that it has left as corrected.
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
 * The wrong costs that this change of a purchase puts right, after those that were put right before. `entretanto`: what products
 * cost meanwhile that the purchase should have named from the beginning. That was wrong, too.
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

/** The wrong costs that a purchase has stated of a product, and since when: only what was sold from then on can have them. */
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

/** What a product costs by a purchase, with that purchase. */
export interface CostoConFuente extends CostoDicho {
  sku: string;
  /** The day of the purchase: goods that were sold without a cost since then have this one. */
  dia: Dia;
  facturaCompraId: string;
}

export function costosConFuente(factura: (FacturaCompra & { id: string }) | null): CostoConFuente[] {
  if (!factura) return [];
  const deQuien = { dia: diaDeCompra(factura), facturaCompraId: factura.id };
  return [...costosDeCompra(factura)].map(([sku, dicho]) => ({ ...dicho, ...deQuien, sku }));
}

/**
 * What a product cost at a moment, by the purchases that hold now: the newest cost until then, else the one from before all of
 * them. Of the costs that somebody has typed in between only the last is known.
 */
export function costoEntonces(
  { costo = 0, costoDeCompras }: Pick<Producto, "costo" | "costoDeCompras">,
  dichos: readonly CostoConFuente[],
  momento: number,
): number {
  const { antes, hasta = 0 } = costoDeCompras ?? { antes: costo };
  const valian = dichos.filter(({ desde }) => desde <= momento && (desde >= hasta || momento < hasta));
  return valian.reduce<CostoDicho>((uno, otro) => (otro.desde > uno.desde ? otro : uno), {
    costo: antes,
    desde: -1,
  }).costo;
}

/**
 * The lines of an order that was made at this moment, with the real cost (`deVerdad`) where they have one of the wrong ones. The
 * same list where none has. Returned goods keep theirs: it follows that of their sale.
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

/** By SKU, the first cost that was stated after a sale, by a purchase dated before it: goods that had none then have this one. */
export function primerosPosteriores(
  dichos: readonly CostoConFuente[],
  { momento, dia }: { momento: number; dia: Dia },
): Map<string, CostoConFuente> {
  const primeros = new Map<string, CostoConFuente>();
  for (const uno of dichos) {
    if (uno.desde <= momento || uno.dia === "" || uno.dia > dia) continue;
    const conocida = primeros.get(uno.sku);
    if (!conocida || uno.desde < conocida.desde) primeros.set(uno.sku, uno);
  }
  return primeros;
}
