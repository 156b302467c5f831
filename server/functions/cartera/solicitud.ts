import { z } from "zod";
import { METODOS_DE_COBRO } from "#domain/tesoreria/medios";
import { importeSchema } from "../payload";

/** What the payloads of the receivables functions have in common. Screens leave out what is empty. */

export const VER_CARTERA = ["contabilidad:ver_cartera"];

export const textoSchema = z.string().default("");

/** Whoever pays without one would pay twice when its answer is lost. What an id may look like is checked before. */
export const requestIdSchema = z.string().trim();

export const medioSchema = {
  metodo: z.enum(METODOS_DE_COBRO),
  banco: textoSchema,
  observacion: textoSchema,
};

export const cobroSchema = { importe: importeSchema, ...medioSchema, requestId: requestIdSchema };
