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
