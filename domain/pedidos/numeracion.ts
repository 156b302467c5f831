import type { ValorTiempo } from "../tiempo";

/** A range of invoice numbers: the next invoice is `prefijo` followed by `siguienteNum`. */
export type Numeracion = {
  id?: string;
  prefijo?: string;
  siguienteNum?: number;
  activa?: boolean;
};

/** The document `configuracion/maestroNumeraciones`. */
export type MaestroNumeraciones = {
  numeraciones?: Numeracion[];
  updatedAt?: ValorTiempo;
};
