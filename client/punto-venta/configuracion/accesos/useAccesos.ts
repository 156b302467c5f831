/*
 * Gives the counter's profiles and cashiers in one shape, whichever of two sources they come from:
 * the office's roles and users, or a directory read on request. The source is chosen by
 * permission, then filtered to roles that are only for the counter, and gaps in the records are
 * filled. Loading, error and retry belong to the directory read alone.
 */
import { useMemo } from "react";
import type { Usuario } from "#domain/identidad/usuario";
import { effectivePosPermissions, isPosOnlyRole, permissionsOfRole } from "#domain/permisos/permisos";
import { type CajeroPos, leerAcceso, type PerfilPos } from "#domain/punto-venta/accesos";
import { usePermissions } from "../../../auth";
import { useLectura } from "../../../ui/useLectura";
import { usePos } from "../../caja/mostrador";
import { consultarAccesosPos } from "../../datos/accesos";
import { textoErrorPos } from "../../datos/llamar";

export interface AccesosPos {
  perfiles: readonly PerfilPos[];
  cajeros: readonly CajeroPos[];
  cargando: boolean;
  /**
   * Empty when there is no error; `MensajeDeAccesos` tests for exactly that.
   */
  error: string;
  /** Reads the directory once more; the office's own lists follow by themselves. */
  releer: () => void;
}

/** The cashiers and their profiles. Who may not read the company's people and roles sees those of the counter. */
export function useAccesos(): AccesosPos {
  const { has } = usePermissions();
  const { usuarios, roles } = usePos().datos;
  // Both permissions are needed: with only one of them, half of the office data would be out of
  // reach, so the directory is used.
  const deOficina = has("usuarios:ver") && has("roles:ver");
  // The key is null when the office lists serve, as `data` is then ignored below.
  const directorio = useLectura({ key: deOficina ? null : "accesos", ask: consultarAccesosPos });
  const { data } = directorio;

  const listas = useMemo(() => {
    const fuente = deOficina ? { roles, usuarios } : data;
    // The source may name its profiles `perfiles` or `roles`. Before the directory has answered
    // there is no source, and both lists come out empty.
    const propios = fuente && "perfiles" in fuente ? fuente.perfiles : (fuente?.roles ?? []);
    const perfiles = propios.filter(isPosOnlyRole).map(comoPerfil);
    const ids = new Set(perfiles.map(({ id }) => id));
    // A user counts as a cashier by role alone: with profiles A and B, a user whose `roleId` is C,
    // or who has none, is left out.
    const cajeros = (fuente?.usuarios ?? [])
      .map((usuario) => comoCajero(usuario))
      .filter(({ roleId }) => ids.has(roleId));
    return { perfiles, cajeros };
  }, [deOficina, roles, usuarios, data]);

  return {
    ...listas,
    cargando: directorio.loading,
    error: directorio.error ? textoErrorPos(directorio.error, "No se pudo guardar el acceso.") : "",
    releer: directorio.retry,
  };
}

/** Older profiles say nothing of what has come since, and held broad permissions for narrow ones. */
function comoPerfil(rol: Partial<PerfilPos> & { id: string }): PerfilPos {
  // Defaults apply to undefined fields: without `posVersion` a profile counts as version 1, which
  // decides how its permissions are widened, and without `descuentoMaximo` it gets 100. A missing
  // `activo` means active.
  const { id, nombre, descripcion = "", activo, descuentoMaximo = 100, posVersion = 1 } = rol;
  return {
    id,
    nombre: nombre || id,
    descripcion,
    activo: activo !== false,
    descuentoMaximo,
    posVersion,
    permissions: effectivePosPermissions(permissionsOfRole(rol), posVersion),
  };
}

function comoCajero(usuario: Usuario & { altaPosPendiente?: boolean }): CajeroPos {
  const { id = "", username = "", displayName, roleId = "", activo, altaPosPendiente, accesoPos } = usuario;
  return {
    id,
    username,
    displayName: displayName || username,
    roleId,
    activo: activo !== false,
    altaPosPendiente: altaPosPendiente === true,
    accesoPos: leerAcceso(accesoPos),
  };
}
