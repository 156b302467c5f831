import type { Cliente } from "#domain/clientes/cliente";
import { type Fields, sameValue } from "#domain/documents";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import type { Producto } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { aTexto, enMinusculas, primerTexto } from "#domain/texto";

/** The records that every module shares, each with the fields that screens count on. */

/** As a form or a file brings it. */
export type RegistroCliente = Cliente & { id?: string };
export type ClienteBase = Cliente & { id: string; codigo: string; nombre: string };
export type ProductoBase = Producto & { id: string; sku: string; nombre: string };
export type UsuarioBase = Usuario & { id: string; username: string; roleId: string; displayName: string };
/** An offer, as the offers' own module reads it. */
export type Oferta = Fields & { id: string };

type Documento = Fields & { id: string };

/** A field that the document has always wins, even when it is empty. Codes and names from old lists may be numbers. */
export function completarCliente({ id, ...campos }: Documento): ClienteBase {
  const cliente = comoRegistro<Cliente>(id, campos);
  const { codigo = cliente.id, nombre = primerTexto(cliente, ["nombre_negocio"]) || "Sin Nombre" } = cliente;
  const { nombre_negocio } = cliente;
  return {
    ...cliente,
    codigo: aTexto(codigo),
    nombre: aTexto(nombre),
    ...(nombre_negocio !== undefined && { nombre_negocio: aTexto(nombre_negocio) }),
  };
}

export function completarProducto({ id, ...campos }: Documento): ProductoBase {
  const producto = comoRegistro<Producto>(id, campos);
  const { sku = producto.id, nombre = "Producto sin nombre", precios = {} } = producto;
  return { ...producto, sku: aTexto(sku), nombre: aTexto(nombre), precios };
}

export const idCliente = ({ codigo }: ClienteBase): string => aTexto(codigo);
export const idProducto = ({ sku }: ProductoBase): string => aTexto(sku);

/** A person's public profile, whatever version wrote it. */
export function normalizarUsuario(documento: Documento): UsuarioBase {
  const id = documento.id.trim();
  const usuario = comoRegistro<Usuario>(id, documento);
  const username = primerTexto(usuario, ["username", "name", "nombre"]) || id || "Usuario";
  const { authUid: _uid, authEmail: _email, ...publico } = usuario;
  const authUid = aTexto(usuario.authUid).trim();
  const authEmail = enMinusculas(usuario.authEmail);
  const base = {
    ...publico,
    id,
    username,
    roleId: aTexto(usuario.roleId).trim(),
    ...(authUid && { authUid }),
    ...(authEmail && { authEmail }),
    activo: usuario.activo !== false,
  };
  return { ...base, displayName: resolveUserDisplayName(base, id) };
}

/** The list of people with this profile in place of its older one. A new list has every figure computed again. */
export function conPropio(usuarios: readonly UsuarioBase[], propio: UsuarioBase): readonly UsuarioBase[] {
  const lugar = usuarios.findIndex(({ id }) => id === propio.id);
  if (lugar < 0) return [...usuarios, propio];
  return sameValue(usuarios[lugar], propio) ? usuarios : usuarios.with(lugar, propio);
}
