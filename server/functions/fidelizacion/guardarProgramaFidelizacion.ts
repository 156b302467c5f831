/*
 * Checks an edited loyalty programme and stores it, new or changed, with a version one higher than
 * before. The rule first turns the raw input into a checked programme; its gifts and its
 * responsible person are then looked up in the records, and the version sent is compared with the
 * stored one. Writing comes last, once all of this has passed, together with a movement that holds
 * a snapshot of the programme.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { PROGRAMA_NO_DISPONIBLE } from "#domain/fidelizacion/cuenta";
import {
  type ProgramaRevisado,
  RECOMPENSAS_NO_VALIDAS,
  revisarPrograma,
} from "#domain/fidelizacion/programa";
import type { ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import { claveSku } from "#domain/productos/producto";
import { RuleFailure } from "#domain/ruleFailure";
import { anotarMovimiento, leerPrograma } from "../../steps/cuentasFidelizacion";
import { leerProductos } from "../../steps/inventario";
import { type Call, defineFunction } from "../function";

/** Stores a programme as somebody edited it. What was bought before keeps the version that it was bought under. */
export const guardarProgramaFidelizacion = defineFunction({
  name: "guardarProgramaFidelizacion",
  permission: ["fidelizacion:gestionar"],
  permissionMessage: "No tienes permiso para administrar programas de fidelización.",
  payload: z.object({
    id: z.string().min(1).nullish(),
    version: z.number(),
    // The rule reads it: whatever is wrong in it has a sentence of its own.
    programa: z.record(z.string(), z.unknown()),
    requestId: z.string().min(1),
  }),
  async run(call, enviado) {
    const revisado = revisarPrograma(enviado.programa);
    await exigirRegalos(call, revisado);
    await exigirResponsable(call, revisado);
    const guardado = enviado.id ? await leerPrograma(call, enviado.id) : null;
    if (enviado.id && !guardado) throw new RuleFailure(PROGRAMA_NO_DISPONIBLE);
    // Two people may have the same programme open. If one saved version 4 while the other still
    // sends 3, the second is refused and doesn't overwrite the first. A new programme has nothing
    // to compare with.
    if (guardado && guardado.version !== enviado.version) {
      throw new RuleFailure("Otra persona actualizó este programa. Ciérralo y ábrelo de nuevo.");
    }

    // The spread stands first, so that id, version and reserved budget come from the stored
    // programme whatever the editor sent. A new one gets 0 + 1 = 1, a stored 4 becomes 5.
    const programa: ProgramaFidelizacion = {
      ...revisado,
      id: guardado?.id ?? randomUUID(),
      version: (guardado?.version ?? 0) + 1,
      presupuestoReservado: guardado?.presupuestoReservado ?? 0,
      ...(guardado?.canjes && { canjes: guardado.canjes }),
    };
    const { id, version } = programa;
    call.set("fidelizacion_programas", id, programa);
    // The next save puts other terms under the same id; the snapshot in the movement keeps those
    // of this version.
    anotarMovimiento(
      call,
      { clienteId: "", programaId: id },
      { tipo: "PROGRAMA", puntos: 0, detalle: "", version, programaSnapshot: programa },
    );
    return { id, version, updatedAtMs: call.moment, repetido: false };
  },
});

async function exigirRegalos(call: Call, { recompensas }: ProgramaRevisado): Promise<void> {
  // A programme without product gifts gives an empty list, which passes the check below.
  const regalos = recompensas.flatMap(({ tipo, sku }) => (tipo === "PRODUCTO" && sku ? [sku] : []));
  const productos = await leerProductos(call, regalos);
  // The map is asked by claveSku, not by the sku as it was entered.
  if (!regalos.every((sku) => productos.has(claveSku(sku)))) {
    throw new RuleFailure(RECOMPENSAS_NO_VALIDAS, "invalid-argument");
  }
}

/** Calls for somebody who doesn't work here any more would never be made. */
async function exigirResponsable(call: Call, { automatizacion }: ProgramaRevisado): Promise<void> {
  // With the follow-up switched off nobody is looked up, so a programme can still be saved after
  // its responsible person has left.
  if (!automatizacion?.activa) return;
  const usuario = await call.get("usuarios", automatizacion.responsable);
  // Only an explicit false counts as inactive; a user without the field passes.
  if (!usuario || usuario.activo === false || usuario.deletedAt) {
    throw new RuleFailure("Selecciona un responsable activo para el seguimiento.");
  }
}
