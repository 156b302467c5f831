import type { MovimientoFidelizacion } from "./registros";

type Movimiento = Pick<MovimientoFidelizacion, "tipo" | "programaId" | "clienteId" | "pedidoId">;

/**
 * The returns whose points somebody still has to look into, by what asked for it. The latest word on a return counts: a
 * void one needs no look, and one that counts again does. `movimientos` come newest first.
 */
export function revisionesAbiertas<Uno extends Movimiento>(movimientos: readonly Uno[]): Uno[] {
  const vistas = new Set<string>();
  return movimientos.filter(({ tipo, programaId, clienteId, pedidoId }) => {
    if (tipo !== "REVISION_DEVOLUCION" && tipo !== "REVISION_RESUELTA") return false;
    const clave = `${programaId} ${clienteId} ${pedidoId}`;
    if (vistas.has(clave)) return false;
    vistas.add(clave);
    return tipo === "REVISION_DEVOLUCION";
  });
}
