import { hasUnsavedWork, leave } from "../../ui/unsavedWork";
import { MAPA_CERRADO } from "../estado/oficina";
import { cambiar, raiz } from "../estado/raiz";
import { hayRetroceso, retrocederVista } from "./historial";
import { animarRetroceso } from "./transicion";

/** One step back, wherever the person is: out of the map first, then through the views. */
export function retroceder(): void {
  if (raiz().mapa.cliente) animarRetroceso(() => cambiar("mapa", MAPA_CERRADO));
  else if (hasUnsavedWork()) leave(retrocederVista);
  else if (hayRetroceso()) animarRetroceso(retrocederVista);
}

export function puedeRetroceder(): boolean {
  return raiz().mapa.cliente !== null || hayRetroceso();
}
