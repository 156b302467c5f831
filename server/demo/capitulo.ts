import type { Dia, Hora } from "#domain/tiempo";
import type { Empresa } from "./empresa";

/** Something that somebody does at a time of a day. */
export interface Suceso {
  hora: Hora;
  ocurrir(): Promise<void>;
}

/** What one area of the business adds to the company. */
interface Capitulo {
  /** Before the first day: what stands since the company began. */
  fundar?(): Promise<void>;
  /** What happens on a day. What all areas have for it takes place in order of time. */
  jornada?(dia: Dia): Promise<readonly Suceso[]> | readonly Suceso[];
  /** After the last day: what nobody does through a function, as it stands today. */
  cerrar?(): Promise<void>;
}

/** A new area is a file in `capitulos/` with one of these, and a line in `capitulos/index.ts`. */
export type CrearCapitulo = (empresa: Empresa) => Capitulo;
