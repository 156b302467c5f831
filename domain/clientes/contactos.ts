import { plegar, primerTexto } from "../texto";
import { isMeaningfulNit } from "./identificadores";
import type { ClienteConId } from "./kardex/indice";

/** People and firms that are paid or that sell to the company. They are kept among the clients. */

export type Contacto = ClienteConId & { id: string };

export const normalizarTextoContacto = plegar;

export function nombreContacto(contacto: ClienteConId): string {
  return primerTexto(contacto, ["nombre_negocio", "nombre"]) || "Contacto sin nombre";
}

const CAMPOS_BUSCADOS = [
  "nombre",
  "nombre_negocio",
  "nit",
  "codigo",
  "celular",
  "telefono",
  "correo",
] as const;
const RESULTADOS = 6;

/** The first contacts that hold the query as one piece; without a query the first of all. */
export function buscarContactos(contactos: readonly Contacto[], consulta: string): Contacto[] {
  const buscado = normalizarTextoContacto(consulta);
  const encontrados: Contacto[] = [];
  for (const contacto of contactos) {
    if (encontrados.length === RESULTADOS) break;
    const texto = normalizarTextoContacto(CAMPOS_BUSCADOS.map((campo) => contacto[campo] ?? "").join(" "));
    if (texto.includes(buscado)) encontrados.push(contacto);
  }
  return encontrados;
}

/**
 * A contact that is there already under the identification or the code of a new one. Who has none is entered as "S/N", like
 * others before him.
 */
export function contactoRepetido(contactos: readonly Contacto[], nuevo: ClienteConId): Contacto | undefined {
  const nit = isMeaningfulNit(nuevo.nit) ? normalizarTextoContacto(nuevo.nit) : "";
  const codigo = normalizarTextoContacto(nuevo.codigo);
  return contactos.find(
    (contacto) =>
      (nit !== "" && normalizarTextoContacto(contacto.nit) === nit) ||
      (codigo !== "" && normalizarTextoContacto(contacto.codigo) === codigo),
  );
}
