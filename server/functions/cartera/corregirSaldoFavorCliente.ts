/*
 * Changes the amount of an advance or voids it, and keeps the client's balance in step. The stored
 * movement is checked first, then whether the balance can bear the difference; after that the
 * movement is updated and the balance moved by the same difference. The answer is the balance read
 * again after the change.
 */
import { z } from "zod";
import { exigirMotivoSaldoFavor } from "#domain/cartera/motivosSaldoFavor";
import type { MovimientoSaldoFavor } from "#domain/cartera/registros";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { cambiarSaldoFavor } from "../../steps/saldoFavor";
import { defineFunction } from "../function";
import { REGISTRAR_SALDOS, saldoActual, saldoSchema } from "./saldosFavor";

/** Corrects or voids an amount that a client got to his credit, as far as he hasn't used it. */
export const corregirSaldoFavorCliente = defineFunction({
  name: "corregirSaldoFavorCliente",
  permission: REGISTRAR_SALDOS,
  payload: z.object({
    ...saldoSchema,
    accion: z.enum(["EDITAR", "ANULAR"]),
    movimientoId: z.string(),
    version: z.number().default(0),
  }),
  async run(call, { clienteId, accion, movimientoId, version, anticipo, motivo, motivoTipo, explicacion }) {
    const anular = accion === "ANULAR";
    if (!anular) exigirMotivoSaldoFavor({ motivo, motivoTipo });
    const guardado = await call.get("saldos_favor_movimientos", movimientoId);
    const movimiento = guardado && comoRegistro<MovimientoSaldoFavor>(movimientoId, guardado);
    // A movement that doesn't exist has no clienteId, so it fails the first comparison and gets
    // the same answer as one of another client.
    if (movimiento?.clienteId !== clienteId || movimiento.tipo !== "ANTICIPO" || movimiento.anulado) {
      throw new RuleFailure("El saldo ya no se puede modificar.");
    }
    if (movimiento.pedidoId) {
      throw new RuleFailure(
        `Este saldo lo dejó la devolución de la factura ${movimiento.documentoOrigen}: se corrige cambiando esa factura.`,
      );
    }
    if (movimiento.version !== version) throw new RuleFailure("El saldo cambió. Revisa el historial.");
    // What counts is the difference: 5,000 corrected to 3,000 gives -2,000, and voided gives
    // -5,000. With 1,500 left, both are refused below, because he has already used 3,500 of it.
    const cambio = (anular ? 0 : anticipo) - movimiento.delta;
    const { disponible } = await saldoActual(call, clienteId);
    if (disponible + cambio < 0) throw new RuleFailure("El cliente ya usó parte de este saldo.");

    // The movement itself changes: what the list shows always adds up to the balance.
    const cambios: Partial<MovimientoSaldoFavor> = anular
      ? { anulado: true }
      : { anticipo, delta: anticipo, motivo, motivoTipo, explicacion };
    // The version rises with each change, so a second request that still carries the old number is
    // refused above.
    call.update("saldos_favor_movimientos", movimientoId, { ...cambios, version: version + 1 });
    await cambiarSaldoFavor(call, clienteId, cambio);
    return saldoActual(call, clienteId);
  },
});
