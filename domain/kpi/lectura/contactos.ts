import { CAMPOS_ID_USUARIO, idDeUsuario, type Usuario } from "../../identidad/usuario";
import { nombresDeVendedor } from "../../pedidos/pedido";
import { aTexto, plegar, primerPresente, primerTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { toDateKey } from "../calendario/periodos";
import { recordarPorLista, recordarRespuestas } from "../memoria";
import { type ClientAliasMap, findClientForRecord } from "./clientes";

/**
 * A contact: a person was with a client on a day, and sold or didn't. However many orders and visits tell of it, it
 * counts once. Device and server write its key alike, letter for letter, so that neither counts what the other has.
 */

/** People by every name under which a record may know them, with the id that stands for them. */
export type UserAliasMap = ReadonlyMap<string, string>;

const plegarNombre = recordarRespuestas(plegar);

const CAMPOS_NOMBRE = ["username", "displayName", "name", "nombre", "email"];

export const userAliasMap = recordarPorLista((usuarios: readonly Usuario[]): UserAliasMap => {
  const porAlias = new Map<string, string>();
  // Ids last: whoever is called as a colleague's id is written doesn't get what she has sold.
  for (const campos of [CAMPOS_NOMBRE, CAMPOS_ID_USUARIO]) {
    for (const usuario of usuarios) {
      const id = idDeUsuario(usuario).toLowerCase();
      if (id === "") continue;
      for (const campo of campos) {
        const alias = plegar(primerPresente(usuario, [campo]));
        if (alias !== "") porAlias.set(alias, id);
      }
    }
  }
  return porAlias;
});

/** Who sold an order, where one of the names that it gives is known. */
export function vendedorConocido(pedido: object, personas: UserAliasMap): string | undefined {
  return nombresDeVendedor(pedido)
    .map((nombre) => personas.get(plegar(nombre)))
    .find((id) => id !== undefined);
}

export interface Directorio {
  personas: UserAliasMap;
  clientes: ClientAliasMap;
}

/** The contact that an order shows; empty for one without a day. */
export function saleTouchKey(pedido: object, directorio: Directorio, posicion = 0): string {
  const [persona = ""] = nombresDeVendedor(pedido);
  return touchKey(pedido, persona, toDateKey(primerPresente(pedido, CAMPOS_DIA)), directorio, posicion);
}

/** The contact that a visit shows; empty for one without a day. */
export function visitTouchKey(visita: object, directorio: Directorio, posicion = 0): string {
  return touchKey(visita, personaDeVisita(visita), visitDateKey(visita), directorio, posicion);
}

/** Visits name their person as he was called then. Where they know his id, a new name loses him none of them. */
export function personaDeVisita(visita: object): string {
  return primerTexto(visita, ["usuarioId", "usuario", "vendedorId", "userId"]);
}

export function visitDateKey(visita: object): Dia {
  return toDateKey(primerPresente(visita, ["fecha", "createdAt", "timestamp", "fechaRegistro"]));
}

const CAMPOS_DIA = ["fecha", "createdAt"];
const CAMPOS_CLIENTE = ["clienteCodigo", "clienteId", "clientId"];

function touchKey(
  registro: object,
  persona: string,
  dia: Dia,
  { personas, clientes }: Directorio,
  posicion: number,
): string {
  if (dia === "") return "";
  const cliente = clientKeyOf(registro, clientes);
  const nombre = plegarNombre(persona);
  const usuario = personas.get(nombre) ?? nombre;
  if (cliente === "" && usuario === "") {
    return ["evt", dia, aTexto(primerPresente(registro, ["id"])) || String(posicion)].join("||");
  }
  return `${usuario || "na"}||${cliente || "na"}||${dia}`;
}

/** The client of an order or a visit, by his code where he is known. */
export function clientKeyOf(registro: object, clientes: ClientAliasMap): string {
  const conocido = findClientForRecord(registro, clientes);
  return plegarNombre(conocido ? conocido.codigo || conocido.id : primerTexto(registro, CAMPOS_CLIENTE));
}
