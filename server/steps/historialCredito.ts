/*
 * Adds one entry to a client's credit history under a fresh random id, so calling it twice leaves
 * two entries.
 */
import { randomUUID } from "node:crypto";
import type { MovimientoCartera } from "#domain/cartera/registros";
import { diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";
import type { Actor } from "../identity/actor";

type Anotacion = Pick<MovimientoCartera, "clienteId" | "tipo" | "importe"> & Partial<MovimientoCartera>;

/** Enters what happened in a client's credit history. */
export function anotarEnHistorial(
  call: Pick<Call, "create" | "now"> & { actor: Pick<Actor, "userId" | "nombre"> },
  anotacion: Anotacion,
): void {
  // The order matters: what the caller gives replaces the blanks and zeros above it, while the
  // Bogotá day and the acting user come last, so no caller can set them.
  call.create("cartera_movimientos", randomUUID(), {
    pedidoId: "",
    facturaNum: "",
    deltaSaldo: 0,
    deltaCupo: 0,
    abonoId: "",
    abonoAnulado: false,
    motivo: "",
    ...anotacion,
    fecha: diaEnBogota(call.now),
    createdBy: call.actor.userId,
    createdByName: call.actor.nombre,
  } satisfies MovimientoCartera);
}
