import { normalizarEscalaLogo } from "#domain/configuracion/ajustesApp";
import { findUserInList, resolveUserDisplayName } from "#domain/identidad/usuario";
import { roleFromName } from "#domain/permisos/categoriaRol";
import { getRoleMeta } from "../../auth";
import { marcaInterfazResuelta } from "../ajustes/ajustesApp";
import { esLogoPredeterminado, LOGO_MARCA_PREDETERMINADO } from "../ajustes/marca";
import type { Raiz } from "../estado/raiz";
import { idRolSesion } from "../estado/sesion";
import type { RoleModuleProps } from "../propiedades";
import { claveRol } from "./disposicion";

export type IdentidadVisible = Omit<RoleModuleProps["dashboardIdentity"], "onLogout">;

/** Who works here and for whom, as headers show it. */
export function identidadVisible(raiz: Raiz): IdentidadVisible {
  const { sesion, rolAsignado } = raiz.sesion;
  const idRol = idRolSesion(raiz);
  const clave = claveRol(raiz, idRol);
  const { label } = getRoleMeta(clave);
  // A role of the company's own has no label here: its name tells more than its id, and it looks like its place of work.
  const propio = label === clave;
  const { icon, color } = getRoleMeta(propio ? roleFromName(clave) : clave);
  return {
    displayName: resolveUserDisplayName(
      findUserInList(raiz.personas.usuarios, sesion?.user),
      sesion?.displayName || sesion?.user,
    ),
    roleLabel: propio ? rolAsignado?.nombre || etiquetaLegible(clave) : label,
    roleIcon: icon,
    roleColor: color,
    logoSrc: logoDeEncabezado(raiz.ajustes),
    logoScale: normalizarEscalaLogo(raiz.ajustes.ajustesApp.headerLogoScale),
  };
}

/** "JEFE_DE_BODEGA" as "Jefe De Bodega". */
function etiquetaLegible(texto: string): string {
  return texto
    .trim()
    .replaceAll("_", " ")
    .toLowerCase()
    .replace(/(^|\s)\p{L}/gu, (inicial) => inicial.toUpperCase());
}

/** None before the company's own is known, nor in place of one that can't be shown: another brand would flash by. */
function logoDeEncabezado({ ajustesApp, ajustesResueltos }: Raiz["ajustes"]): string {
  if (!ajustesResueltos) return "";
  if (esLogoPredeterminado(ajustesApp.headerLogoUrl)) return LOGO_MARCA_PREDETERMINADO;
  const { headerLogoUrl } = marcaInterfazResuelta(ajustesApp);
  const esPropio = ajustesApp.headerLogoUrl !== LOGO_MARCA_PREDETERMINADO;
  return esPropio && headerLogoUrl === LOGO_MARCA_PREDETERMINADO ? "" : headerLogoUrl;
}
