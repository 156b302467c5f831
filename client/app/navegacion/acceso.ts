import type { OperationalEntry } from "../../auth";
import { removeScopedItem, writeScopedJson } from "../../data";
import { cambiar, raiz } from "../estado/raiz";
import { type AccesoOperativo, CLAVE_ACCESO_OPERATIVO } from "../estado/sesion";
import { VISTAS_INICIALES } from "../estado/vistas";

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

/** Kept for the tab always, for the device only when the person wants to stay signed in. */
export function guardarAcceso(scopeUser: string, acceso: AccesoOperativo | null, recordar: boolean): void {
  for (const storage of ["local", "session"] as const) {
    removeScopedItem(CLAVE_ACCESO_OPERATIVO, { storage, scopeUser });
    if (acceso && (storage === "session" || recordar)) {
      writeScopedJson(CLAVE_ACCESO_OPERATIVO, acceso, { storage, scopeUser });
    }
  }
}
