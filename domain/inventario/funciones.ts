/*
 * Declares the inventory call whose request `ESTADO` is answered with warehouses and an
 * `updatedAtMs` number.
 */
import type { ServerFunction } from "../funciones";
import type { Bodega } from "./registros";

export interface FuncionesDeInventario {
  operarInventarioBodegas: ServerFunction<
    { accion: "ESTADO" },
    { bodegas: BodegaConId[]; updatedAtMs: number }
  >;
}

export type BodegaConId = Bodega & { id: string };
