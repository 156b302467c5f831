import type { Cliente } from "#domain/clientes/cliente";
import type { PedidoRuta } from "#domain/entregas/pedidoRuta";
import { resolveUserDisplayNameFromList, type Usuario } from "#domain/identidad/usuario";
import type { SesionAplicacion } from "#domain/permisos/roles";
import { aTexto, primerTexto } from "#domain/texto";
import type { Manifiesto } from "../services";

/** How the panel names people, shops and routes. */

export interface NombresCliente {
  titulo: string;
  /** The owner, where the title doesn't say it already. */
  nombre: string;
}

/** `campos`: what may stand in for the name that the order carries. */
export function nombresDeCliente(
  pedido: Pick<PedidoRuta, "clienteNombre">,
  cliente: Cliente | undefined,
  campos: readonly ("nombre_negocio" | "nombre")[] = ["nombre_negocio"],
): NombresCliente {
  const titulo = primerTexto(pedido, ["clienteNombre"]) || primerTexto(cliente, campos) || "Cliente";
  const nombre = aTexto(cliente?.nombre).trim();
  const repetido = nombre.toLocaleLowerCase("es-CO") === titulo.toLocaleLowerCase("es-CO");
  return { titulo, nombre: repetido ? "" : nombre };
}

/** A session often knows its user by an id only: a real name from the route is better than that. */
export function nombreDeEntregador(
  usuarios: readonly Usuario[],
  { user, displayName }: SesionAplicacion,
  manifiesto: Manifiesto | null | undefined,
): string {
  const id = user.trim().toLowerCase();
  const candidatos = [displayName, manifiesto?.entregadorNombre].map((nombre) => aTexto(nombre).trim());
  const conocido = candidatos.find((nombre) => nombre !== "" && nombre.toLowerCase() !== id);
  return resolveUserDisplayNameFromList(usuarios, user, conocido ?? "Entregador");
}

export function tituloDeManifiesto({ id, numeroManifiesto }: Manifiesto, sinNumero = "Ruta #"): string {
  return numeroManifiesto || `${sinNumero}${id.slice(-4)}`;
}
