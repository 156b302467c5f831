import { aTexto } from "../../../texto";
import type { KpiMetricContext } from "../../contexto";
import { clientesPorIdOCodigo } from "../operaciones";
import { NADIE } from "../tipos";

/** A client's name, else as much of his key as fits. */
export function nombreDeCliente(clave: string | undefined, { clientes = NADIE }: KpiMetricContext): string {
  if (!clave) return "N/A";
  const cliente = clientesPorIdOCodigo(clientes).get(clave);
  return aTexto(cliente?.nombre) || aTexto(cliente?.nombre_negocio) || clave.slice(0, 15);
}
