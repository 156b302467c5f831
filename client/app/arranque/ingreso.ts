import { roleFromName } from "#domain/permisos/categoriaRol";
import { type Rol, roleHasAnyPermission, type SesionAplicacion } from "#domain/permisos/roles";
import {
  cargarRolPorId,
  ENTRY_PERMISSIONS,
  matchesDistributionTarget,
  type OnLogin,
  type OperationalEntry,
  SignInRefusal,
} from "../../auth";
import { removeScopedItem, writeScopedJson } from "../../data";
import { resetViewScroll } from "../../ui/resetViewScroll";
import { cambiar, raiz } from "../estado/raiz";
import { type AccesoOperativo, CLAVE_ACCESO_OPERATIVO } from "../estado/sesion";
import { VISTAS_INICIALES } from "../estado/vistas";
import { abrirKpisDe } from "../kpis/estadoKpis";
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
  cambiar("vistas", {
    ...VISTAS_INICIALES,
    ...(destino && { vistaAdministrativa: destino }),
  });
  cambiar("sesion", { sesion, accesoOperativo: acceso });
};

/** From the office to the one module that the person works with there, as if he had come in by its tile. */
export function entrarPorModulo(destino: OperationalEntry): void {
  const { sesion } = raiz().sesion;
  if (!sesion) return;
  const acceso: AccesoOperativo = { usuario: sesion.user, destino, desdeOficina: true };
  guardarAcceso(sesion.user, acceso, false);
  cambiar("vistas", { ...VISTAS_INICIALES, vistaAdministrativa: destino });
  cambiar("sesion", { accesoOperativo: acceso });
}

export function volverALaOficina(): void {
  const { sesion } = raiz().sesion;
  if (!sesion) return;
  guardarAcceso(sesion.user, null, false);
  // First: as long as he stands in one module, its view is kept.
  cambiar("sesion", { accesoOperativo: null });
  cambiar("vistas", VISTAS_INICIALES);
}

const MODULO_MS = 6000;

async function cargarRol({ roleId = "" }: SesionAplicacion): Promise<Rol | null> {
  const rol = await cargarRolPorId(roleId);
  if (!rol && roleId.trim() !== "") {
    throw new SignInRefusal("No fue posible cargar los permisos del rol asignado.");
  }
  return rol;
}

export function puedeEntrar(rol: Rol | null, destino: OperationalEntry): boolean {
  return rol !== null && roleHasAnyPermission(rol.id, [ENTRY_PERMISSIONS[destino]], [rol]);
}

/** Kept for the tab always, for the device only when the person wants to stay signed in. */
function guardarAcceso(scopeUser: string, acceso: AccesoOperativo | null, recordar: boolean): void {
  for (const storage of ["local", "session"] as const) {
    removeScopedItem(CLAVE_ACCESO_OPERATIVO, { storage, scopeUser });
    if (acceso && (storage === "session" || recordar)) {
      writeScopedJson(CLAVE_ACCESO_OPERATIVO, acceso, { storage, scopeUser });
    }
  }
}
