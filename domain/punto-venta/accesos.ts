import { esRegistro } from "../registro";

/** Which registers a person may work at. Absent: all of them. */
export type AccesoPos = { activo: boolean; todasCajas: boolean; cajas: string[] };

export type CajeroPos = {
  id: string;
  username: string;
  displayName: string;
  roleId: string;
  activo: boolean;
  /** Has no way to sign in yet. */
  altaPosPendiente: boolean;
  accesoPos?: AccesoPos;
};

/** What a cashier may do: a role that opens the counter and nothing else. */
export type PerfilPos = {
  id: string;
  nombre: string;
  descripcion: string;
  activo: boolean;
  descuentoMaximo: number;
  permissions: string[];
  posVersion: number;
  tipo?: "POS";
};

/** Whether somebody's access covers a register. */
export function alcanzaCaja(acceso: unknown, cajaId: string): boolean {
  const { activo, todasCajas, cajas } = leerAcceso(acceso);
  return activo && (todasCajas || cajas.includes(cajaId));
}

/** Somebody's access, whatever his profile holds in its place; who has none may work everywhere. */
export function leerAcceso(valor: unknown): AccesoPos {
  const { activo, todasCajas, cajas } = esRegistro(valor) ? valor : {};
  return {
    activo: activo !== false,
    todasCajas: todasCajas !== false,
    cajas: Array.isArray(cajas) ? cajas.filter((id): id is string => typeof id === "string") : [],
  };
}
