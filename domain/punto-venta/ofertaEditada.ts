import type { ClaseOfertaPos } from "../ofertas/ofertaPos";
import { type Dia, diaEnBogota, type Hora } from "../tiempo";
import { META_INACTIVA, type MetaPos } from "./metas";

/**
 * The fields of the editor of counter offers. All are sent and kept whatever the class, so that going back to another
 * class finds them again; only those of the class count.
 */
export type OfertaPosEditada = {
  nombre: string;
  descripcion: string;
  activo: boolean;
  /** False: no other offer beside it. */
  combinable: boolean;
  clase: ClaseOfertaPos;
  fecha_inicio: Dia;
  /** Empty: no end. */
  fecha_fin: Dia | "";
  skus: string[];
  sku: string;
  skuRegalo: string;
  porcentaje: number;
  cadaUnidades: number;
  unidadesRegalo: number;
  niveles: { cantidad: number; descuento: number }[];
  componentes: { sku: string; cantidad: number }[];
  precioCombo: number;
  horaLimite: Hora;
  diasSinCompra: number;
  temporada: string;
  cajasIds: string[];
  listasPreciosIds: string[];
  /** The four limits; null is none. */
  maxCliente: number | null;
  maxPedidos: number | null;
  maxDia: number | null;
  presupuesto: number | null;
  retos: { cajero: MetaPos; cliente: MetaPos };
};

/** A new offer, as its editor begins. */
export function ofertaPosNueva(ahora: number): OfertaPosEditada {
  return {
    nombre: "",
    descripcion: "",
    activo: true,
    combinable: true,
    clase: "DESCUENTO",
    fecha_inicio: diaEnBogota(ahora),
    fecha_fin: "",
    skus: [],
    sku: "",
    skuRegalo: "",
    porcentaje: 10,
    cadaUnidades: 12,
    unidadesRegalo: 1,
    niveles: [{ cantidad: 6, descuento: 5 }],
    componentes: [
      { sku: "", cantidad: 1 },
      { sku: "", cantidad: 1 },
    ],
    precioCombo: 0,
    horaLimite: "10:00",
    diasSinCompra: 30,
    temporada: "POS",
    cajasIds: [],
    listasPreciosIds: [],
    maxCliente: null,
    maxPedidos: null,
    maxDia: null,
    presupuesto: null,
    retos: { cajero: { ...META_INACTIVA }, cliente: { ...META_INACTIVA } },
  };
}
