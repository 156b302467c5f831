import { findUserInList } from "#domain/identidad/usuario";
import { moduloDeRol } from "#domain/permisos/categoriaRol";
import { mayHoldOrderCopy } from "#domain/permisos/copiaPedidos";
import { ANALYTICS_PERMISSIONS } from "#domain/permisos/grupos";
import { holds, holdsAny } from "#domain/permisos/permisos";
import {
  clasificarRolSesion,
  type Rol,
  resolverIdRolSesion,
  roleHasAnyPermission,
  type SesionAplicacion,
} from "#domain/permisos/roles";
import { esRegistro } from "#domain/registro";
import { ENTRY_PERMISSIONS, leerSesionGuardada, type OperationalEntry } from "../../auth";
import { readScopedJson } from "../../data";
import { VISTA_INICIAL } from "../vistas";
import { derivar } from "./derivar";
import type { Raiz } from "./raiz";

/** Somebody who came in by one of the two tiles that open a single module of the office. */
export interface AccesoOperativo {
  usuario: string;
  destino: OperationalEntry;
  /** He was in the office before, and may go back there. */
  desdeOficina?: true;
}

export interface ParteSesion {
  sesion: SesionAplicacion | null;
  /** A stored session is being opened: neither the login screen nor a module shows yet. */
  restaurando: boolean;
  accesoOperativo: AccesoOperativo | null;
  rolAsignado: Rol | null;
  /** Whether the role is known, or isn't waited for any longer. */
  rolListo: boolean;
}

export const CLAVE_ACCESO_OPERATIVO = "app_acceso_operativo_v1";

export function sesionInicial(): ParteSesion {
  const guardada = leerSesionGuardada();
  return {
    sesion: null,
    restaurando: guardada !== null,
    accesoOperativo: guardada && leerAccesoOperativo(guardada.user),
    rolAsignado: null,
    rolListo: false,
  };
}

function leerAccesoOperativo(scopeUser: string): AccesoOperativo | null {
  const guardado =
    readScopedJson(CLAVE_ACCESO_OPERATIVO, { storage: "session", scopeUser }) ??
    readScopedJson(CLAVE_ACCESO_OPERATIVO, { scopeUser });
  if (!esRegistro(guardado)) return null;
  const { usuario, destino, desdeOficina } = guardado;
  if (typeof usuario !== "string" || (destino !== "POS" && destino !== "CARTERA")) return null;
  return { usuario, destino, ...(desdeOficina === true && { desdeOficina }) };
}

/**
 * The one module of the office that the session was opened for. A role that doesn't allow it leads elsewhere, but the
 * entry is kept: whoever gets the right back is at once where he was.
 */
export function entradaOperativa({ sesion }: Raiz): OperationalEntry | null {
  const { accesoOperativo, rolAsignado } = sesion;
  if (!accesoOperativo || accesoOperativo.usuario !== sesion.sesion?.user) return null;
  const { destino } = accesoOperativo;
  return rolAsignado && !puedeEntrar(rolAsignado, destino) ? null : destino;
}

export function puedeEntrar(rol: Rol | null, destino: OperationalEntry): boolean {
  return rol !== null && roleHasAnyPermission(rol.id, [ENTRY_PERMISSIONS[destino]], [rol]);
}

/** Whether the one module was opened from the office. */
export function vinoDeLaOficina(actual: Raiz): boolean {
  return entradaOperativa(actual) !== null && actual.sesion.accesoOperativo?.desdeOficina === true;
}

/** Who is signed in; empty when nobody is. */
export function usuarioDeSesion({ sesion: { sesion } }: Raiz): string {
  return sesion?.user ?? "";
}

/** The role id as the profile has it now: it decides over module, rights and header. */
export const idRolSesion = derivar(
  ({ sesion, personas }) => [sesion.sesion, personas.usuarios],
  resolverIdRolSesion,
);

/** The category whose module the person works with. */
export function categoriaRol(raiz: Raiz) {
  const categoria = clasificarRolSesion(raiz.sesion.sesion, idRolSesion(raiz));
  return categoria && moduloDeRol(categoria);
}

/**
 * Whether this person may hold the orders of the whole company on the device; null while his own profile, which may
 * say so, is on its way. Where role or profile can't be had, only the server can say.
 */
const puedeTenerPedidos = derivar(
  (raiz) => [raiz.sesion.sesion, raiz.sesion.rolAsignado, raiz.personas, idRolSesion(raiz)],
  (sesion, rol, { usuarios, cargandoUsuarios }, idRol): boolean | null => {
    if (rol === null) return true;
    const perfil = findUserInList(usuarios, sesion?.user);
    if (mayHoldOrderCopy(perfil ?? {}, idRol, rol)) return true;
    if (perfil) return false;
    return cargandoUsuarios ? null : true;
  },
);

/** Whether the orders come to this device; null while that isn't known. */
export function recibePedidos(raiz: Raiz): boolean | null {
  // Delivery persons have their own few, and those who came in for one module work without.
  if (categoriaRol(raiz) === "entregador" || entradaOperativa(raiz)) return false;
  return raiz.sesion.rolListo ? puedeTenerPedidos(raiz) : null;
}

/** By the session alone, for what must be decided before the list of people is there. */
export function categoriaSesion({ sesion: { sesion } }: Raiz) {
  return sesion ? moduloDeRol(sesion.roleId || sesion.role) : undefined;
}

/** Whether any figures may be shown. Until the role is known they may not. */
export function puedeVerCifras({ sesion }: Pick<Raiz, "sesion">): boolean {
  return holdsAny(sesion.rolAsignado, ANALYTICS_PERMISSIONS);
}

/** Whether it is certain that there are none to wait for. */
export function sinCifras({ sesion }: Pick<Raiz, "sesion">): boolean {
  return sesion.rolListo && !puedeVerCifras({ sesion });
}

/** The office at work, not one of its modules alone. */
export function esSesionAdministrativa(raiz: Raiz): boolean {
  return categoriaRol(raiz) === "admin" && entradaOperativa(raiz) === null;
}

/** Whether somebody at the counter may set up its tills as well. */
export function configuraCajas(raiz: Raiz): boolean {
  return entradaOperativa(raiz) === "POS" && holds(raiz.sesion.rolAsignado, "pos:administrar");
}

/** Whether the open module can be worked with, as the page around the application is told. */
export function appUsable(raiz: Raiz): boolean {
  if (entradaOperativa(raiz)) return raiz.sesion.rolListo;
  switch (categoriaRol(raiz)) {
    case "admin":
      // Only the first view waits for the figures: whoever goes on at once would never have them loaded.
      return (
        raiz.carga.inicioAdminListo &&
        (raiz.kpis.resuelto || raiz.vistas.vistaAdministrativa !== VISTA_INICIAL)
      );
    case "vendedor":
      return raiz.carga.interfazLista;
    default:
      return true;
  }
}
