import { CAMPOS_ID_USUARIO, idDeUsuario } from "../../identidad/usuario";
import { esPedidoDe, vendedorDePedido } from "../../pedidos/pedido";
import { aTexto, enMinusculas, plegar, primerPresente, primerTexto } from "../../texto";
import type { UsuarioKpi } from "../cuotas";
import { recordarPorLista } from "../memoria";
import { personaDeVisita, userAliasMap, vendedorConocido } from "./contactos";

const CAMPOS_NOMBRE = ["displayName", "username", "name", "nombre"];
const CAMPOS_USUARIO = [...CAMPOS_ID_USUARIO, ...CAMPOS_NOMBRE, "email"];

/** The name of a person for readers; his login name only where he has no other. Empty when he has none. */
export function nombreDePersona(usuario: object | undefined): string {
  return primerTexto(usuario, CAMPOS_NOMBRE);
}

/** Every name under which a person is known, in lower case. */
export function nombresDeUsuario(usuario: UsuarioKpi): string[] {
  return nombresEn(usuario, CAMPOS_USUARIO);
}

function nombresEn(registro: object, campos: readonly string[]): string[] {
  return campos
    .map((campo) => enMinusculas(primerPresente(registro, [campo])))
    .filter((nombre) => nombre !== "");
}

export interface Vendedor {
  id: string;
  name: string;
}

const SIN_VENDEDOR: Vendedor = { id: "unknown", name: "Sin Asignar" };

/** The seller of an order whom no list of people knows, as the order names him. */
export function vendedorEscrito(pedido: object): Vendedor {
  const id = vendedorDePedido(pedido);
  const name = primerTexto(pedido, ["vendedorNombre", "vendedor"]);
  if (id !== "") return { id, name: name || id };
  return name === "" ? SIN_VENDEDOR : { id: `name:${name.toLowerCase()}`, name };
}

/** Who sold an order: one person under one name, however orders have called him. */
export const buscadorDeVendedores = recordarPorLista((usuarios: readonly UsuarioKpi[]) => {
  const personas = userAliasMap(usuarios);
  const porId = new Map<string, Vendedor>();
  for (const usuario of usuarios) {
    const id = idDeUsuario(usuario);
    if (id !== "") porId.set(id.toLowerCase(), { id, name: nombreDePersona(usuario) || id });
  }
  const conocidos = new Map<unknown, Vendedor>();
  return (pedido: { vendedorId?: unknown }): Vendedor => {
    const sabido = conocidos.get(pedido.vendedorId);
    if (sabido) return sabido;
    const conocido = porId.get(vendedorConocido(pedido, personas) ?? "");
    if (conocido && pedido.vendedorId) conocidos.set(pedido.vendedorId, conocido);
    return conocido ?? vendedorEscrito(pedido);
  };
});

const nombresPlegados = recordarPorLista(
  (usuario: UsuarioKpi): ReadonlySet<string> =>
    new Set(nombresEn(usuario, [...CAMPOS_USUARIO, "authUid", "authEmail"]).map(plegar)),
);

/** Whether an order is a person's. */
export function esPedidoDePersona(pedido: object, usuario: UsuarioKpi): boolean {
  return esPedidoDe(pedido, nombresPlegados(usuario));
}

export function esVisitaDePersona(visita: object, usuario: UsuarioKpi): boolean {
  return nombresPlegados(usuario).has(plegar(personaDeVisita(visita)));
}

/** Somebody whom the list of people lacks is still known by his id. */
export function personaConId(id: string, usuarios: readonly UsuarioKpi[]): UsuarioKpi {
  return porIdDe(usuarios).get(id) ?? { id };
}

const porIdDe = recordarPorLista(
  (usuarios: readonly UsuarioKpi[]) => new Map(usuarios.map((usuario) => [aTexto(usuario.id), usuario])),
);

/** The person behind a seller of a ranking: by id, else by name. */
export function usuarioDeVendedor(
  usuarios: readonly UsuarioKpi[],
  id: string,
  nombre: string,
): UsuarioKpi | undefined {
  const buscado = enMinusculas(nombre);
  return (
    usuarios.find((usuario) => aTexto(usuario.id) === id) ??
    usuarios.find((usuario) => nombresEn(usuario, CAMPOS_NOMBRE).includes(buscado))
  );
}
