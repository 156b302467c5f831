import type { Fields } from "#domain/documents";
import { rutaDeFoto } from "#domain/fotos";
import { aTexto } from "#domain/texto";
import { Refusal } from "../refusal";

const CAMPOS = ["imageUrl", "imageUrlAsignacion"] as const;

/** One of another site would tell that site who reads it, and when. What is stored already stays. */
export function exigirFotosPropias(antes: Fields | null, despues: Fields): void {
  for (const campo of CAMPOS) {
    const direccion = aTexto(despues[campo]);
    if (direccion === "" || direccion === antes?.[campo] || rutaDeFoto(direccion) !== null) continue;
    throw new Refusal("invalid-argument", "Esa foto es de otro sitio. Súbela desde aquí.");
  }
}
