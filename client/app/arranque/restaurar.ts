import type { Rol, SesionAplicacion } from "#domain/permisos/roles";
import { cargarRolPorId, leerSesionGuardada, matchesDistributionTarget } from "../../auth";
import {
  backendAuth,
  clearSecureSession,
  pageClock,
  recordStartupMetric,
  waitForAuthReady,
} from "../../data";
import { leerAjustesCacheados } from "../ajustes/copiaAjustes";
import { cambiar, raiz } from "../estado/raiz";
import { abrirKpisDe } from "../kpis/estadoKpis";
import { prepararAjustes } from "./ajustes";
import { permitirRevocacion, revocarSesion } from "./cierre";
import { adelantarIdentidad, guardarSesion, validarIdentidadSesion } from "./identidad";
import { precargarModulo } from "./modulosDeRol";
import { ejecutarPasoInicio, emitirFaseInicio, esPasajero, esperarConLimite } from "./pasos";

interface Restauracion {
  signal: AbortSignal;
  establecerRolAsignado: (rol: Rol | null) => void;
}

const IDENTIDAD_MS = 2500;
const ROL_MS = 8000;

/** While the page is still being drawn: what the person of a kept session waits for. */
export function adelantarSesionGuardada(): void {
  const guardada = leerSesionGuardada();
  if (!guardada) return;
  if (navigator.onLine) adelantarIdentidad(guardada.user);
  precargarModulo(guardada.role, raiz().sesion.accesoOperativo?.destino).catch((error: unknown) =>
    console.warn("[Inicio] No fue posible precargar el módulo del rol restaurado.", error),
  );
}

/**
 * Opens the session that this device has kept. A network that doesn't answer is no reason to keep anybody out, and
 * no reason to forget him: then the session stays for the next start.
 */
export async function restaurarSesion(restauracion: Restauracion): Promise<void> {
  const inicio = pageClock();
  const guardada = leerSesionGuardada();
  if (!guardada) return terminar();
  if (!matchesDistributionTarget(guardada.role, guardada.roleId)) {
    clearSecureSession();
    return terminar();
  }
  permitirRevocacion();
  const { signal } = restauracion;
  let completa = false;
  try {
    await ejecutarPasoInicio("auth", waitForAuthReady, { signal });
    if (!backendAuth.currentUser) {
      console.warn("[Auth] El servidor no recuperó una identidad guardada; se muestra el inicio de sesión.");
      return terminar();
    }
    const valida = await comprobarIdentidad(guardada.user);
    if (valida === false) {
      recordStartupMetric("auth:restore", inicio, "failed");
      console.warn("[Auth] Sesion ERP descartada: no coincide con la identidad del servidor.");
      revocarSesion({ avisar: true });
      return terminar();
    }
    completa = true;
  } catch (error) {
    if (signal.aborted) return;
    console.warn("[Auth] No fue posible completar la restauracion preparada de la sesion:", error);
  }
  if (signal.aborted) return;
  recordStartupMetric("auth:restore", inicio, completa ? "ready" : "failed");
  // Whoever has worked here before can go on with what the device has.
  const puedeSeguir = completa || leerAjustesCacheados() !== null;
  if (!backendAuth.currentUser || !puedeSeguir) {
    console.warn("[Auth] Se conserva la sesión ERP hasta que el servidor pueda restaurar la identidad.");
    return terminar();
  }
  abrir(guardada);
  void prepararAjustes();
  await prepararRol(guardada, restauracion);
}

function terminar(): void {
  cambiar("sesion", { restaurando: false });
}

function abrir(sesion: SesionAplicacion): void {
  // From the device's copy the tab gets one of its own: it stays with this person whoever signs in beside it.
  guardarSesion(sesion, { recordar: null });
  abrirKpisDe(sesion.user);
  cambiar("sesion", { sesion, restaurando: false });
}

/** Null: the server doesn't say in time, or can't be asked. The session opens then, and is watched from there on. */
async function comprobarIdentidad(usuarioId: string): Promise<boolean | null> {
  if (!navigator.onLine) return null;
  emitirFaseInicio("identity");
  const respuesta = validarIdentidadSesion(usuarioId).catch((error: unknown) => {
    if (esPasajero(error)) return null;
    throw error;
  });
  return esperarConLimite(respuesta, {
    limiteMs: IDENTIDAD_MS,
    alternativa: null,
    que: "La validación de identidad restaurada",
  });
}

/** Not waited for: the session follows its role by itself, this only makes it known sooner. */
async function prepararRol(
  { role, roleId }: SesionAplicacion,
  { signal, establecerRolAsignado }: Restauracion,
): Promise<void> {
  try {
    const rol = await esperarConLimite(cargarRolPorId(roleId || role), {
      limiteMs: ROL_MS,
      alternativa: null,
      que: "La preparación del rol restaurado",
    });
    if (rol && !signal.aborted) establecerRolAsignado(rol);
  } catch (error) {
    console.warn("[Inicio] No fue posible completar la preparación posterior al ingreso.", error);
  }
}
