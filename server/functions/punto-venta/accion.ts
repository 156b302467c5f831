import type { ZodType } from "zod";
import type {
  AccionPuntoVenta,
  RespuestaPuntoVenta,
  SolicitudPuntoVenta,
} from "#domain/punto-venta/funciones";
import { Refusal } from "../../refusal";
import { type Call, readPayload } from "../function";

interface Definicion<Nombre extends AccionPuntoVenta, Recibida> {
  /** All of them are needed. Absent: access to the point of sale is enough. */
  permisos?: readonly string[];
  solicitud: ZodType<Recibida>;
  /** Tells its story in order, like every server function. */
  ejecutar: (call: Call, solicitud: Recibida) => Promise<RespuestaPuntoVenta<Nombre>>;
}

/** An action as the table of actions has it: what its request holds is its own business. */
export type Accion<Nombre extends AccionPuntoVenta> = (
  call: Call,
  recibida: unknown,
) => Promise<RespuestaPuntoVenta<Nombre>>;

const SIN_PERMISO = "No tienes permiso para esta operación del punto de venta.";

/** `nombre` types the request and the answer by the table that the application calls by. */
export function definirAccion<
  Nombre extends AccionPuntoVenta,
  Recibida extends Partial<SolicitudPuntoVenta<Nombre>>,
>(
  _nombre: Nombre,
  { permisos = ["pos:ver"], solicitud, ejecutar }: Definicion<Nombre, Recibida>,
): Accion<Nombre> {
  return async (call, recibida) => {
    for (const permiso of permisos) exigirPermiso(call, permiso);
    return ejecutar(call, readPayload(solicitud, recibida));
  };
}

export function exigirPermiso({ actor }: Call, permiso: string): void {
  if (!actor.holds("pos:ver") || !actor.holds(permiso)) throw new Refusal("permission-denied", SIN_PERMISO);
}
