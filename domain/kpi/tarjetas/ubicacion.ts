/*
 * Reads a client's particulars from a JSON text into a record whose fields are all strings, with
 * placeholders for some missing ones and an empty text for the rest.
 */
import { esRegistro } from "../../registro";
import { aTexto } from "../../texto";

export interface FichaDeCliente {
  codigo: string;
  nombre: string;
  contacto: string;
  telefono: string;
  direccion: string;
  barrio: string;
  ciudad: string;
}

/** The client's particulars that a figure carries as JSON; what is missing reads as such. */
export function leerFichaDeCliente(valor: unknown): FichaDeCliente {
  const registro = leerJson(valor);
  // Trimmed before the fallbacks below, so a field of blanks counts as missing.
  const texto = (campo: string) => aTexto(registro[campo]).trim();
  const nombre = texto("nombre") || "N/A";
  const contacto = texto("contacto");
  return {
    codigo: texto("codigo") || "S/C",
    nombre,
    contacto: contacto === nombre ? "" : contacto,
    telefono: texto("telefono") || "Sin celular",
    direccion: texto("direccion") || "Sin dirección",
    barrio: texto("barrio"),
    ciudad: texto("ciudad"),
  };
}

function leerJson(valor: unknown): { [campo: string]: unknown } {
  // Other values, even JSON with a blank before its brace, give an empty record.
  if (typeof valor !== "string" || !valor.startsWith("{")) return {};
  try {
    const leido: unknown = JSON.parse(valor);
    return esRegistro(leido) ? leido : {};
  } catch {
    return {};
  }
}
