/*
 * Settles the open review of one returned order by taking the points that its goods had earned off
 * the client's account. The programme, the account and its open reviews are read first, and the
 * review of this order must be among them. The new figures are then worked out once, and both the
 * account update and dejarDeAvisar get them before the movement is noted.
 */
import { z } from "zod";
import { descontarDevolucion } from "#domain/fidelizacion/puntosPedido";
import { revisionesAbiertas } from "#domain/fidelizacion/revisiones";
import { RuleFailure } from "#domain/ruleFailure";
import { diaEnBogota } from "#domain/tiempo";
import { dejarDeAvisar } from "../../steps/avisosFidelizacion";
import { anotarMovimiento, leerCuenta, leerPrograma } from "../../steps/cuentasFidelizacion";
import { revisionesDeCuenta } from "../../steps/revisiones";
import { defineFunction } from "../function";

const EXPLICA = "Indica los puntos y una explicación de 10 a 1000 caracteres.";

/** Somebody has found out what returned goods had earned. Invoices, stock and money stay as they are. */
export const resolverDevolucionFidelizacion = defineFunction({
  name: "resolverDevolucionFidelizacion",
  permission: ["fidelizacion:gestionar"],
  permissionMessage: "No tienes permiso para revisar devoluciones.",
  payload: z.object({
    programaId: z.string(),
    pedidoId: z.string(),
    clienteId: z.string(),
    puntos: z.int(EXPLICA).min(0, EXPLICA).max(1_000_000_000_000, EXPLICA),
    motivo: z.string(EXPLICA).trim().min(10, EXPLICA).max(1000, EXPLICA),
    requestId: z.string().min(1),
  }),
  async run(call, { programaId, pedidoId, clienteId, puntos, motivo }) {
    const programa = await leerPrograma(call, programaId);
    // Without a programme no account is read, and both cases end in the same refusal.
    const cuenta = programa && (await leerCuenta(call, programaId, clienteId));
    if (!cuenta) throw new RuleFailure("El cliente no está inscrito en el programa.");
    const abiertas = revisionesAbiertas(await revisionesDeCuenta(call, cuenta));
    const revision = abiertas.find((una) => una.pedidoId === pedidoId);
    if (!revision) throw new RuleFailure("Esta devolución ya fue revisada.");

    const hoy = diaEnBogota(call.now);
    const quedan = descontarDevolucion(programa, cuenta, puntos, hoy);
    // The list still holds the review being settled, so the mark stays only if there is another:
    // one open gives false, two give true.
    call.update("fidelizacion_cuentas", cuenta.id, { ...quedan, requiereRevision: abiertas.length > 1 });
    await dejarDeAvisar(call, programa, cuenta, quedan, hoy);
    // The points are noted as a loss: 50 sent becomes -50. Goods that had earned nothing are
    // settled with 0 and still leave a movement with the explanation.
    anotarMovimiento(call, cuenta, {
      tipo: "REVISION_RESUELTA",
      puntos: -puntos,
      detalle: motivo,
      pedidoId,
      facturaNum: revision.facturaNum ?? "",
    });
    return { repetido: false };
  },
});
