import type { Fields } from "../documents";
import type { Dia } from "../tiempo";
import type { EstrategiaComercial } from "./registros";

/** The kinds of offer that the counter knows, with their names in the editor and in the list. */
export const CLASES_OFERTA_POS = [
  { id: "DESCUENTO", nombre: "Descuento en productos", corto: "Descuento" },
  { id: "VOLUMEN", nombre: "Descuento por volumen", corto: "Volumen" },
  { id: "BONIFICACION", nombre: "Compra y recibe productos", corto: "Bonificación" },
  { id: "COMBO", nombre: "Combo de precio fijo", corto: "Combo" },
  { id: "KIT", nombre: "Kit profesional", corto: "Kit" },
  { id: "MADRUGON", nombre: "Descuento por horario", corto: "Horario" },
  { id: "REACTIVACION", nombre: "Recuperar clientes inactivos", corto: "Reactivación" },
] as const;

export type ClaseOfertaPos = (typeof CLASES_OFERTA_POS)[number]["id"];

/** What a cashier or a client is to reach with an offer. */
type RetoOferta = { activo: boolean; metrica: "IMPORTE" | "VENTAS" | "UNIDADES"; meta: number };

/** An offer of the counter. Collection `pos_ofertas`; the engine reads it like any other strategy. */
export type OfertaPos = EstrategiaComercial & {
  id: string;
  revision: number;
  clase: ClaseOfertaPos;
  /** Empty: at every till. */
  cajasIds: string[];
  /** Empty: with every price list. */
  listasPreciosIds: string[];
  retos?: { cajero: RetoOferta; cliente: RetoOferta };
  /** How it stood until it was saved lately, the latest last. */
  anteriores?: { hastaMs: number; oferta: Omit<OfertaPos, "anteriores" | "parametros"> }[];
  /** All its uses are made, or those of a day. */
  agotada?: Dia | "SIEMPRE" | null;
  /** When the last of them was made. */
  agotadaMs?: number;
  /** The fields of its editor as they were last saved. */
  parametros?: Fields;
  /** Grow when a challenge is switched on or changed: it counts from there on. */
  versionesRetos?: { cajero?: number; cliente?: number };
};

/** How often an offer was used: in all, on a day, or by a client. Collection `pos_ofertas_usos`. */
export type UsosDeOferta = {
  ofertaId: string;
  usos: number;
  /** What clients have saved by it. */
  beneficio?: number;
  dia?: Dia;
  clienteId?: string;
};

/** An offer as it was when a customer was told what he pays: that holds while he looks for his money. */
export function ofertaEn<Oferta extends OfertaPos>(oferta: Oferta, momento: number): Oferta | OfertaPos {
  const { id, anteriores = [], agotadaMs } = oferta;
  const deEntonces = anteriores.find(({ hastaMs }) => hastaMs > momento);
  if (!deEntonces) return oferta;
  // The uses that it had left then may have been made by what it has become.
  return { ...deEntonces.oferta, id, ...(agotadaMs !== undefined && { agotadaMs }) };
}

export function estaAgotada({ agotada }: Pick<OfertaPos, "agotada">, hoy: Dia): boolean {
  return agotada === "SIEMPRE" || agotada === hoy;
}
