import type { ServerFunction } from "../funciones";
import type { AvisoDeCargue } from "./avisos";
import type { ErrorDeFila } from "./filas";
import type { Tabla } from "./tabla";

export type ListaCargada = "PRODUCTOS" | "CLIENTES";

/** More rows than these would hold up everybody else for too long. */
export const FILAS_POR_CARGUE = 5_000;

export interface FuncionesDeCargue {
  /** Loads a list from a spreadsheet: all of its rows, or none when one of them is wrong. */
  cargarListaSeguro: ServerFunction<
    {
      requestId?: string;
      lista: ListaCargada;
      tabla: Tabla;
      /** Only tells what would become of it. */
      soloRevisar?: boolean;
      /** Both as they were answered when the list was reviewed. */
      habia?: Existencias;
      revisadaEn?: number;
    },
    ResultadoDeCargue
  >;
}

/** By the line of the file in which a product was counted. */
export type Existencias = { [linea: string]: number };

export interface ResultadoDeCargue {
  nuevos: number;
  cambiados: number;
  /** Records that are as the row says. */
  iguales: number;
  /** Empty: everything is stored, or can be. */
  errores: ErrorDeFila[];
  /** Titles of columns that are not loaded. */
  ignoradas: string[];
  avisos: AvisoDeCargue[];
  /** The lines that say something new: no other needs to be sent to be stored. */
  cambian: number[];
  /** What there was of the counted products: what is sold while somebody reads the review stays sold. */
  habia: Existencias;
  /** In epoch ms. */
  revisadaEn: number;
  repetido: boolean;
}
