import { deviceStorages } from "../../data";
import { isHuella } from "../../data/pedidos/huella";

/** Under which key the device keeps the name of a user's copy of the orders. */
export function claveHuellaDeUsuario(environment: string, usuarioId: string, idRol: string): string {
  return `talvo_local_first_user_scope_v2:${JSON.stringify([environment, "default", usuarioId, idRol])}`;
}

export function leerHuella(clave: string): string | null {
  const guardada = deviceStorages()?.local.getItem(clave);
  return isHuella(guardada) ? guardada : null;
}
