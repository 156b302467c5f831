import { ofertasDeLinea } from "../ofertas/lineaOferta";
import type { EstrategiaComercial, OfertaAcordada } from "../ofertas/registros";
import { claveSku } from "../productos/producto";
import { plegarCodigo } from "../texto";
import { claseDeLinea, esKit } from "./lineas";
import { sigueTodo, unidadesQueSalen } from "./mercancia";
import type { LineaPedido, Pedido } from "./pedido";

/** What a stored order was sold at. It holds up to the units that it was given for, whatever lists and offers say today. */
export interface Acuerdo {
  lineas: readonly LineaPedido[];
  /** As they read when the order was sold. */
  ofertas: readonly OfertaAcordada[];
}

/** What a stored order was sold at. Of older ones nobody has noted how their offers read: they count as they do today. */
export function acuerdoDe(
  { items = [], ofertasAcordadas }: Pick<Pedido, "items" | "ofertasAcordadas">,
  ofertas: readonly EstrategiaComercial[],
): Acuerdo {
  const lineas = items.filter((linea) => claseDeLinea(linea) === "venta");
  const nombradas = new Set(lineas.flatMap(ofertasDeLinea));
  const deHoy = () => ofertas.filter(({ id }) => id && nombradas.has(id)).map((oferta) => ({ oferta }));
  return { lineas, ofertas: ofertasAcordadas ?? deHoy() };
}

/** What was agreed on an order, less what its new lines have taken of it: a price holds for the units it was given. */
export class Acuerdos {
  readonly #quedan = new Map<string, { linea: LineaPedido; unidades: number }[]>();

  constructor(anteriores: readonly LineaPedido[]) {
    for (const linea of anteriores) {
      const clave = claveSku(linea.sku);
      const deProducto = this.#quedan.get(clave) ?? [];
      deProducto.push({ linea, unidades: linea.unidades });
      this.#quedan.set(clave, deProducto);
    }
  }

  tomar(linea: LineaPedido, esIgual: (una: LineaPedido, otra: LineaPedido) => boolean): LineaPedido | null {
    const acuerdo = this.#quedan
      .get(claveSku(linea.sku))
      ?.find(
        ({ linea: anterior, unidades }) =>
          (linea.unidades > 0 ? unidades >= linea.unidades : unidades === linea.unidades) &&
          esIgual(anterior, linea),
      );
    if (!acuerdo) return null;
    acuerdo.unidades -= linea.unidades;
    return acuerdo.linea;
  }
}

/** For each line the stored one that it stands for; null for what is new, or more than was agreed. */
export function emparejar(
  lineas: readonly LineaPedido[],
  anteriores: readonly LineaPedido[],
): (LineaPedido | null)[] {
  if (anteriores.length === 0) return lineas.map(() => null);
  const acuerdos = new Acuerdos(anteriores.filter(esPropia));
  return lineas.map((linea) => (esPropia(linea) ? acuerdos.tomar(linea, esElMismoRenglon) : null));
}

/** Marks a line that was added to a stored order: it takes nothing of what was agreed for the others. */
export const RENGLON_NUEVO = 0;

function esElMismoRenglon(guardada: LineaPedido, linea: LineaPedido): boolean {
  const esSuyo = linea.renglon === undefined || linea.renglon === guardada.renglon;
  return esSuyo && empaqueDe(guardada) === empaqueDe(linea);
}

/** Older lines sell single units without saying so. */
export function empaqueDe({ empaque }: LineaPedido): string {
  return plegarCodigo(empaque) || "UNIDAD";
}

/** Whether a person has put a line on the order, and no offer. */
export function esPropia(linea: LineaPedido): boolean {
  return claseDeLinea(linea) === "venta" && linea.esBonificacion !== true && !esKit(linea);
}

/** Whether an order still sells all that it did. */
export function seVendeLoMismo(ventas: readonly LineaPedido[], anteriores: readonly LineaPedido[]): boolean {
  return sigueTodo(unidadesQueSalen(ventas), unidadesQueSalen(anteriores));
}
