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
export function alcanzaCaja(
  acceso: { activo?: boolean; todasCajas?: boolean; cajas?: readonly string[] } | null | undefined,
  cajaId: string,
): boolean {
  if (!acceso) return true;
  if (acceso.activo === false) return false;
  return acceso.todasCajas !== false || (acceso.cajas ?? []).includes(cajaId);
}
