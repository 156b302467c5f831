import type { Fields } from "#domain/documents";
import { diaEscrito } from "#domain/tiempo";
import { ahoraDice, textoDeChoque } from "../../ui/forms/choque";

/** What the form calls the fields of an offer. Those that follow another one aren't named. */
const NOMBRES: { readonly [campo: string]: string } = {
  nombre: "Nombre",
  estrategia_id: "Tipo de oferta",
  fecha_inicio: "Desde",
  fecha_fin: "Hasta",
  prioridad: "Prioridad",
  beneficios_cliente: "Lo que lee el cliente",
  activo: "Activa",
  combinable: "Se combina con otras ofertas",
  beneficio: "Qué compra y qué recibe",
  regla_activacion: "A quién aplica",
  operadorRegla: "Deben cumplirse",
};

/** The fields whose value can be told in a word. */
const A_LA_VISTA = ["nombre", "fecha_inicio", "fecha_fin", "prioridad", "activo", "combinable"];

/** Says which fields of an offer somebody else has changed meanwhile, and what stands there now. */
export function choqueDeOferta(ajenos: Fields): string {
  const dichos = Object.entries(ajenos).flatMap(([campo, valor]) => {
    const nombre = NOMBRES[campo];
    if (!nombre) return [];
    return [A_LA_VISTA.includes(campo) ? ahoraDice(nombre, valor, diaEscrito) : nombre];
  });
  return textoDeChoque("esta oferta", dichos);
}
