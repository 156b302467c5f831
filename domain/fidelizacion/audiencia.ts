import type { Cliente } from "../clientes/cliente";
import { plegarCodigo } from "../texto";
import type { ProgramaFidelizacion } from "./registros";

/** Whether a client belongs to those a programme is meant for. Providers and beneficiaries never do. */
export function clienteParticipaEnPrograma(
  programa: Pick<ProgramaFidelizacion, "audiencia">,
  cliente: (Cliente & { id?: string }) | null | undefined,
  clienteId = "",
): boolean {
  if (!cliente || cliente.tipo_contacto === "BENEFICIARIO_PROVEEDOR") return false;
  const { audiencia } = programa;
  if (!audiencia) return true;
  if (audiencia.soloActivos && cliente.activo === false) return false;
  if (audiencia.clientes.length > 0) {
    const ids = [clienteId, cliente.id, cliente.codigo];
    if (!ids.some((id) => id !== undefined && id !== "" && audiencia.clientes.includes(id))) return false;
  }
  return (
    admite(audiencia.canales, cliente.canal) &&
    admite(audiencia.segmentos, cliente.segmento) &&
    admite(audiencia.rutas, cliente.ruta) &&
    admite(audiencia.listasPrecios, cliente.lista_precios)
  );
}

function admite(nombres: readonly string[], nombre: string | undefined): boolean {
  if (nombres.length === 0) return true;
  const buscado = plegarCodigo(nombre);
  return nombres.some((admitido) => plegarCodigo(admitido) === buscado);
}
