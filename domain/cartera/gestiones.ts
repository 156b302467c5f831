import type { Dia } from "../tiempo";
import type { GestionCartera } from "./consultas";

export const TIPOS_GESTION = ["LLAMADA", "MENSAJE", "VISITA", "PROMESA", "DISPUTA"] as const;
export const ESTADOS_GESTION = ["PENDIENTE", "RESUELTO"] as const;

/** Whether a client has paid what he promised. Past its day and without any payment somebody has to ask him. */
export function estadoPagoDePromesa(
  {
    importe,
    importeCumplido,
    proximaFecha,
  }: Pick<GestionCartera, "importe" | "importeCumplido" | "proximaFecha">,
  hoy: Dia,
): NonNullable<GestionCartera["estadoPago"]> {
  if (importeCumplido >= importe) return "CUMPLIDA";
  return importeCumplido <= 0 && proximaFecha < hoy ? "POR_VERIFICAR" : "PENDIENTE";
}

const PREFIJO_ACTIVIDAD = "cartera_";

/** The calendar entry that a collection action has with whoever follows up. */
export function actividadDeGestion(gestionId: string): string {
  return PREFIJO_ACTIVIDAD + gestionId;
}

/** The collection action behind a calendar entry; empty when there is none. */
export function gestionDeActividad(actividadId: string): string {
  return actividadId.startsWith(PREFIJO_ACTIVIDAD) ? actividadId.slice(PREFIJO_ACTIVIDAD.length) : "";
}
