import { claseDeLinea } from "../pedidos/lineas";
import { conOtrosCostos } from "../pedidos/mercancia";
import type { LineaPedido } from "../pedidos/pedido";
import { costosDeCompra } from "./costos";
import type { CostoDicho, FacturaCompra } from "./facturaCompra";

/** The costs that a purchase told and that this change puts right, with those that were put right before. */
export function anotarCorregidos(
  antes: FacturaCompra | null,
  despues: FacturaCompra,
): { [sku: string]: CostoDicho[] } {
  const corregidos = { ...antes?.costosCorregidos };
  const ahora = costosDeCompra(despues);
  for (const [sku, dicho] of costosDeCompra(antes)) {
    if (ahora.get(sku)?.costo !== dicho.costo) corregidos[sku] = [...(corregidos[sku] ?? []), dicho];
  }
  return corregidos;
}

/** What a product costs by a purchase, in place of what that had told wrongly. */
interface Correccion {
  costo: number;
  equivocados: ReadonlySet<number>;
  /** While what it told was the newest word about the product, in epoch ms. */
  cuando: readonly { desde: number; hasta: number }[];
}

export type Correcciones = ReadonlyMap<string, Correccion>;

/**
 * The costs that a purchase has put right. `otras` are the purchases changed since it told the first of them: what was sold
 * after one of those had spoken has the cost of that one, though it may be the same.
 */
export function correccionesDeCompra(
  factura: FacturaCompra | null,
  otras: readonly FacturaCompra[],
): Correcciones {
  const palabras = otras.flatMap(loQueDijo);
  const correcciones = new Map<string, Correccion>();
  for (const [sku, { costo, desde: ahora }] of costosDeCompra(factura)) {
    const corregidos = factura?.costosCorregidos?.[sku] ?? [];
    const equivocados = new Set(corregidos.map((dicho) => dicho.costo).filter((uno) => uno !== costo));
    if (equivocados.size === 0) continue;
    const cuando = corregidos.map(({ desde }, i) => {
      const relevos = palabras.filter((una) => una.sku === sku && una.desde > desde);
      const hasta = Math.min(corregidos[i + 1]?.desde ?? ahora, ...relevos.map((una) => una.desde));
      return { desde, hasta };
    });
    correcciones.set(sku, { costo, equivocados, cuando });
  }
  return correcciones;
}

function loQueDijo(factura: FacturaCompra): { sku: string; desde: number }[] {
  const antes = Object.entries(factura.costosCorregidos ?? {});
  return [
    ...[...costosDeCompra(factura)].map(([sku, { desde }]) => ({ sku, desde })),
    ...antes.flatMap(([sku, dichos]) => dichos.map(({ desde }) => ({ sku, desde }))),
  ];
}

/**
 * The lines of an order that was made at this moment with such corrections: only of goods that have exactly the wrong
 * cost. The same list where there are none. What comes back follows what it was sold at.
 */
export function corregirCostos(
  lineas: readonly LineaPedido[],
  vendidas: number,
  correcciones: Correcciones,
): readonly LineaPedido[] {
  const vigentes = new Map(
    [...correcciones].filter(([, { cuando }]) =>
      cuando.some(({ desde, hasta }) => desde <= vendidas && vendidas <= hasta),
    ),
  );
  if (vigentes.size === 0) return lineas;
  const corregidas = lineas.map((linea) =>
    claseDeLinea(linea) === "devolucion"
      ? linea
      : conOtrosCostos(linea, (sku, costo) => {
          const correccion = vigentes.get(sku);
          return correccion?.equivocados.has(costo) ? correccion.costo : undefined;
        }),
  );
  return corregidas.some((linea, i) => linea !== lineas[i]) ? corregidas : lineas;
}
