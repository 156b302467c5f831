import type { OfertaPos } from "../ofertas/ofertaPos";
import type { Dia } from "../tiempo";

export interface LugarDeVenta {
  hoy: Dia;
  cajaId: string;
  /** Id of the price list in force; empty when none of the company's lists is. */
  listaId: string;
  /** Whether a registered client buys. */
  registrado: boolean;
}

/** Whether an offer of the counter may be chosen for a sale. */
export function ofertaDisponible(
  oferta: OfertaPos,
  { hoy, cajaId, listaId, registrado }: LugarDeVenta,
): boolean {
  const { activo, clase, fecha_inicio: desde = "", fecha_fin: hasta = "" } = oferta;
  if (activo !== true || desde === "" || hoy < desde || (hasta !== "" && hoy > hasta)) return false;
  if (clase === "REACTIVACION" && !registrado) return false;
  return incluye(oferta.cajasIds, cajaId) && incluye(oferta.listasPreciosIds, listaId);
}

/** An empty list stands for all. */
function incluye(ids: readonly string[] = [], id: string): boolean {
  return ids.length === 0 || ids.includes(id);
}

/** Whether the products that an offer rests on are for sale. One that lacks them would be chosen, and nothing happen. */
export function encuentraSusProductos(
  { clase, beneficio = {} }: Pick<OfertaPos, "clase" | "beneficio">,
  seVende: (sku: string) => boolean,
): boolean {
  const { skus_remate = [], sku_escalera = "", sku_lider = "", sku_bonificado = "" } = beneficio;
  const { productos_combo = [], productos_kit = [] } = beneficio;
  switch (clase) {
    case "DESCUENTO":
      // Each has its discount by itself.
      return skus_remate.some(seVende);
    case "VOLUMEN":
      return seVende(sku_escalera);
    case "BONIFICACION":
      return seVende(sku_lider) && seVende(sku_bonificado);
    case "COMBO":
      return productos_combo.every(({ sku }) => seVende(sku));
    case "KIT":
      return productos_kit.every(({ sku }) => seVende(sku));
    case "MADRUGON":
    case "REACTIVACION":
      return true;
  }
}
