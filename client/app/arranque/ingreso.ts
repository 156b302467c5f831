/*
 * Turns an accepted sign-in into an open session and reports progress to the login screen on the
 * way. The module's code loads while the role's permissions are fetched, and both refusals of the
 * entry itself come before anything is stored. Access and session are saved next, and the shared
 * state changes last.
 */
import { roleFromName } from "#domain/permisos/categoriaRol";
import type { Rol, SesionAplicacion } from "#domain/permisos/roles";
import { cargarRolPorId, matchesDistributionTarget, type OnLogin, SignInRefusal } from "../../auth";
import { resetViewScroll } from "../../ui/resetViewScroll";
import { cambiar } from "../estado/raiz";
import { puedeEntrar } from "../estado/sesion";
import { VISTAS_INICIALES } from "../estado/vistas";
import { abrirKpisDe } from "../kpis/estadoKpis";
import { guardarAcceso } from "../navegacion/acceso";
import { prepararAjustes } from "./ajustes";
import { permitirRevocacion } from "./cierre";
import { guardarSesion } from "./identidad";
import { precargarModulo } from "./modulosDeRol";
import { ejecutarPasoInicio } from "./pasos";

/** How far the sign-in has come, in percent: what the login screen did before, then each step's share. */
const AVANCE = { inicio: 42, permisos: 18, tarjetas: 8, modulo: 22, fin: 100 };

/** Opens a session for somebody whom the server has just let in. The module is there when the login screen goes. */
export const ingresar: OnLogin = async (sesion, informarAvance, recordar, destino) => {
  resetViewScroll();
  window.__TALVO_APP_USABLE__ = false;
  // A revocation leaves its flag set: without this, revocarSesion would return at once for the new
  // session too.
  permitirRevocacion();
  let avance = AVANCE.inicio;
  const avanzar = (parte: number) => {
    avance += parte;
    informarAvance(avance);
  };
  avanzar(0);
  if (!matchesDistributionTarget(sesion.roleId, sesion.role)) {
    throw new SignInRefusal("El usuario no corresponde a esta aplicación.");
  }
  void prepararAjustes();
  // Started before the role is loaded, so the two waits overlap. A failure is only logged and
  // doesn't refuse the sign-in; the progress then lacks these 22 points: 42 + 18 + 8 = 68, then
  // 100.
  const modulo = precargarModulo(roleFromName(sesion.roleId || sesion.role), destino).then(
    () => avanzar(AVANCE.modulo),
    (error: unknown) =>
      console.warn("[Inicio] No fue posible precargar el módulo del rol; se cargará al abrirlo.", error),
  );
  const rol = await ejecutarPasoInicio("permissions", () => cargarRol(sesion));
  avanzar(AVANCE.permisos);
  if (destino && !puedeEntrar(rol, destino)) {
    throw new SignInRefusal("Tu usuario no tiene permiso para ingresar al módulo seleccionado.");
  }
  abrirKpisDe(sesion.user);
  avanzar(AVANCE.tarjetas);
  // Shown at once, the module needs no placeholder between the login screen and itself.
  await Promise.race([modulo, new Promise((resolve) => setTimeout(resolve, MODULO_MS))]);

  const acceso = destino ? { usuario: sesion.user, destino } : null;
  guardarAcceso(sesion.user, acceso, recordar);
  guardarSesion(sesion, { recordar });
  informarAvance(AVANCE.fin);
  // Set before the session, so that whatever reacts to the session finds the chosen view in place.
  cambiar("vistas", {
    ...VISTAS_INICIALES,
    ...(destino && { vistaAdministrativa: destino }),
  });
  cambiar("sesion", { sesion, accesoOperativo: acceso });
};

const MODULO_MS = 6000;

async function cargarRol({ roleId = "" }: SesionAplicacion): Promise<Rol | null> {
  const rol = await cargarRolPorId(roleId);
  // A blank roleId may go on with null; one that names a role which isn't found refuses the
  // sign-in.
  if (!rol && roleId.trim() !== "") {
    throw new SignInRefusal("No fue posible cargar los permisos del rol asignado.");
  }
  return rol;
}
