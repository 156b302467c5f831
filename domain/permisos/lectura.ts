import type { FeedKey } from "../feeds";
import { FULL_ACCESS, holds, holdsAny, isPosOnlyRole, permissionsOfRole, type RegistroRol } from "./permisos";

/** Who may read which lists: the server decides by it, and a device asks for nothing else. */
export type Lector = (rol: RegistroRol) => boolean;

const COMPRAS: readonly string[] = [
  "compras:ver",
  "compras:crear",
  "compras:editar",
  "compras:recibir_mercancia",
  "compras:pagar",
  "reportes:compras",
  "reportes:ver",
  "costos:ver",
  "productos:ver_costos",
  "inventario:ver",
  "gastos:ver",
];

/** Everybody but those who only work at a counter. */
export const leePersonal: Lector = (rol) => !isPosOnlyRole(rol);

export const leeCompras: Lector = (rol) =>
  holdsAny(rol, COMPRAS) || algunoQueEmpiece(rol, "contabilidad:ver");

export const leeGastos: Lector = (rol) => holds(rol, "gastos:ver");

/** Any permission of a module: `fidelizacion:ver`, `fidelizacion:canjear` … */
export function algunoQueEmpiece(rol: RegistroRol, ...inicios: readonly string[]): boolean {
  return (
    holds(rol, FULL_ACCESS) ||
    permissionsOfRole(rol).some((id) => inicios.some((inicio) => id.startsWith(inicio)))
  );
}

/** The lists that devices load before a screen asks for them. */
const LECTORES = {
  visitas: leePersonal,
  comentarios: leePersonal,
  entregas: leePersonal,
  manifiestos: leePersonal,
  kpiRutaDiaria: leePersonal,
  facturasCompra: leeCompras,
  pagosProveedores: leeCompras,
  gastos: leeGastos,
} satisfies Partial<Record<FeedKey, Lector>>;

export type ListaLegible = keyof typeof LECTORES;

/** While the role isn't known, only the server can say: null asks it. */
export function puedeLeerLista(rol: RegistroRol | null, lista: ListaLegible): boolean {
  return rol === null || LECTORES[lista](rol);
}
