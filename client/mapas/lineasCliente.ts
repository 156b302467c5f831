/*
 * Picks from a client's record the texts that introduce him and joins those that aren't empty.
 */
import type { Cliente } from "#domain/clientes/cliente";
import { primerTexto } from "#domain/texto";

export interface LineasCliente {
  businessName: string;
  /** Both may be empty. */
  contactLine: string;
  locationLine: string;
}

/** How a client is introduced above his map: who, whom to ask for, where. */
export function clientDisplayLines(cliente: Cliente): LineasCliente {
  // If the person found next has this same text, `contactLine` leaves him out, so nobody is named
  // twice.
  const businessName = primerTexto(cliente, ["nombre_negocio", "razon_social", "nombre"]) || "Cliente";
  const persona = primerTexto(cliente, ["encargado_compras", "nombre"]);
  return {
    businessName,
    contactLine: unir(
      [persona === businessName ? "" : persona, primerTexto(cliente, ["celular", "telefono"])],
      " · ",
    ),
    locationLine: unir(
      ["direccion", "barrio", "ciudad"].map((campo) => primerTexto(cliente, [campo])),
      ", ",
    ),
  };
}

/**
 * Empty parts go before joining, so no separator is left over: "" and "310" give "310".
 */
function unir(partes: readonly string[], separador: string): string {
  return partes.filter((parte) => parte !== "").join(separador);
}
