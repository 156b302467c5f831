import { isSellerRoleName } from "../../permisos/categoriaRol";
import { aTexto, enMinusculas, primerPresente, primerTexto } from "../../texto";
import type { UsuarioKpi } from "../cuotas";
import { recordarPorLista } from "../memoria";

/** Who sells, by every name that an order may give. */
export interface ClassifiedUsers {
  /** Nobody who was switched off. */
  activeUsers: readonly UsuarioKpi[];
  activeVendorUsers: readonly UsuarioKpi[];
  activeVendorTokens: ReadonlySet<string>;
  inactiveVendorTokens: ReadonlySet<string>;
}

const CAMPOS_ID = ["id", "uid", "userId"];
const CAMPOS_NOMBRE = ["displayName", "username", "name", "nombre"];
const CAMPOS_USUARIO = [...CAMPOS_ID, ...CAMPOS_NOMBRE, "email"];
const CAMPOS_VENDEDOR = ["vendedorId", "userId", "creadoPor", "creado_por", "vendedorNombre", "vendedor"];

export const classifyAdminUsers = recordarPorLista((usuarios: readonly UsuarioKpi[]): ClassifiedUsers => {
  const activeUsers = usuarios.filter(({ activo }) => activo !== false);
  const vendedores = usuarios.filter(({ roleId }) => isSellerRoleName(roleId));
  const activeVendorUsers = vendedores.filter(({ activo }) => activo !== false);
  return {
    activeUsers,
    activeVendorUsers,
    activeVendorTokens: new Set(activeVendorUsers.flatMap(nombresDeUsuario)),
    inactiveVendorTokens: new Set(
      vendedores.filter(({ activo }) => activo === false).flatMap(nombresDeUsuario),
    ),
  };
});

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

/** An order of a seller who no longer works here. Someone who took over his name keeps his orders. */
export function isInactiveSellerOrder(pedido: object, usuarios: readonly UsuarioKpi[]): boolean {
  const { activeVendorTokens, inactiveVendorTokens } = classifyAdminUsers(usuarios);
  if (inactiveVendorTokens.size === 0) return false;
  return nombresEn(pedido, CAMPOS_VENDEDOR).some(
    (nombre) => inactiveVendorTokens.has(nombre) && !activeVendorTokens.has(nombre),
  );
}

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
