import { z } from "zod";
import { esImporte } from "#domain/dinero";

/** What the actions of a till are sent has these parts in common. */

const REVISA_IMPORTES = "Revisa los importes de la operación.";

export const importePos = z.custom<number>((valor) => esImporte(valor), REVISA_IMPORTES);

/** What a bank has of a shift: refunds may have made it less than nothing. */
export const importeConSigno = z.custom<number>(
  (valor) => esImporte(valor, { negativo: true }),
  REVISA_IMPORTES,
);

export const motivoSchema = z
  .string("Escribe el motivo.")
  .trim()
  .min(3, "Escribe el motivo, con 3 caracteres o más.")
  .max(500, "El motivo no puede tener más de 500 caracteres.");

export const conteoSchema = z.array(
  z.object({
    valor: importePos,
    cantidad: z
      .number("Revisa el conteo.")
      .int("Revisa el conteo.")
      .min(0, "Revisa el conteo.")
      .max(1_000_000, "Revisa el conteo."),
  }),
  "Revisa el conteo.",
);
