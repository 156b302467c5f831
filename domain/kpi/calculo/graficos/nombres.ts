import { nombreALaVista } from "../../../clientes/cliente";
import type { KpiMetricContext } from "../../contexto";
import { clientesPorIdOCodigo } from "../operaciones";
import { NADIE } from "../tipos";

/** A client's name, else as much of his key as fits. */
export function nombreDeCliente(clave: string | undefined, { clientes = NADIE }: KpiMetricContext): string {
  if (!clave) return "N/A";
  const cliente = clientesPorIdOCodigo(clientes).get(clave);
  return nombreALaVista(cliente, clave.slice(0, 15));
}
