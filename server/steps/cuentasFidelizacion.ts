/*
 * Reads loyalty programmes and accounts, and enrols clients by writing an account, its first
 * movement and the client's own list of programmes within one call. Coupon changes look accounts
 * up here by programme and client.
 */
import { randomUUID } from "node:crypto";
import type { Cliente } from "#domain/clientes/cliente";
import { idDeCuenta } from "#domain/fidelizacion/cuenta";
import type {
  CuentaFidelizacion,
  MovimientoFidelizacion,
  ProgramaFidelizacion,
} from "#domain/fidelizacion/registros";
import { comoRegistro } from "#domain/registro";
import type { Call } from "../functions/function";

/**
 * An empty id gives null without a read.
 */
export async function leerPrograma(call: Call, id: string): Promise<ProgramaFidelizacion | null> {
  const guardado = id ? await call.get("fidelizacion_programas", id) : null;
  return guardado && comoRegistro<ProgramaFidelizacion>(id, guardado);
}

export async function leerCuenta(
  call: Call,
  programaId: string,
  clienteId: string,
): Promise<CuentaFidelizacion | null> {
  const id = idDeCuenta(programaId, clienteId);
  const guardada = await call.get("fidelizacion_cuentas", id);
  return guardada && comoRegistro<CuentaFidelizacion>(id, guardada);
}

/** Lets a client take part in a programme, under an account that has been checked. */
export async function inscribir(
  call: Call,
  { createdAt: _ahora, ...cuenta }: CuentaFidelizacion,
): Promise<void> {
  // `cuenta.id` has to be what `idDeCuenta` gives for this programme and client, or `leerCuenta`
  // won't find the account.
  call.create("fidelizacion_cuentas", cuenta.id, cuenta);
  anotarMovimiento(call, cuenta, { tipo: "INSCRIPCION", puntos: 0, detalle: "" });
  const cliente = comoRegistro<Cliente>(
    cuenta.clienteId,
    (await call.get("clientes", cuenta.clienteId)) ?? {},
  );
  // The set keeps a programme from being listed twice: ["A"] with "A" stays ["A"], with "B" it
  // becomes ["A", "B"].
  const programas = new Set([...(cliente.fidelizacionProgramas ?? []), cuenta.programaId]);
  call.update("clientes", cuenta.clienteId, { fidelizacionProgramas: [...programas] });
}

type DatosMovimiento = Pick<MovimientoFidelizacion, "tipo" | "puntos" | "detalle"> &
  Partial<
    Pick<MovimientoFidelizacion, "pedidoId" | "facturaNum" | "codigo" | "version" | "programaSnapshot">
  >;

/** Enters a movement in the history of an account. */
export function anotarMovimiento(
  call: Call,
  { clienteId, programaId }: Pick<CuentaFidelizacion, "clienteId" | "programaId">,
  datos: DatosMovimiento,
): void {
  // A random id makes each call a new entry, even with equal data.
  const id = randomUUID();
  // Order matters: `datos` replaces the empty defaults, while the author, set last, comes from the
  // call.
  call.create("fidelizacion_movimientos", id, {
    id,
    clienteId,
    programaId,
    pedidoId: "",
    codigo: "",
    ...datos,
    createdBy: call.actor.userId,
    createdByName: call.actor.nombre,
  } satisfies MovimientoFidelizacion);
}
