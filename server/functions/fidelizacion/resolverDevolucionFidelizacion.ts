import { z } from "zod";
import { descontarDevolucion } from "#domain/fidelizacion/puntosPedido";
import type { CuentaFidelizacion, MovimientoFidelizacion } from "#domain/fidelizacion/registros";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { diaEnBogota } from "#domain/tiempo";
import { anotarMovimiento, leerCuenta, leerPrograma } from "../../steps/cuentasFidelizacion";
import { type Call, defineFunction } from "../function";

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
    const cuenta = programa && (await leerCuenta(call, programaId, clienteId));
    if (!cuenta) throw new RuleFailure("El cliente no está inscrito en el programa.");
    const abiertas = await revisionesAbiertas(call, cuenta);
    const facturaNum = abiertas.get(pedidoId);
    if (facturaNum === undefined) throw new RuleFailure("Esta devolución ya fue revisada.");

    call.update("fidelizacion_cuentas", cuenta.id, {
      ...descontarDevolucion(programa, cuenta, puntos, diaEnBogota(call.now)),
      requiereRevision: abiertas.size > 1,
    });
    anotarMovimiento(call, cuenta, {
      tipo: "REVISION_RESUELTA",
      puntos: -puntos,
      detalle: motivo,
      pedidoId,
      facturaNum,
    });
    return { repetido: false };
  },
});

/** The documents whose returned goods nobody has looked at yet, each with its number. */
async function revisionesAbiertas(
  call: Call,
  { clienteId, programaId }: CuentaFidelizacion,
): Promise<ReadonlyMap<string, string>> {
  const guardados = await call.query({
    collection: "fidelizacion_movimientos",
    filters: [
      { field: "clienteId", operator: "==", value: clienteId },
      { field: "programaId", operator: "==", value: programaId },
      { field: "tipo", operator: "in", value: ["REVISION_DEVOLUCION", "REVISION_RESUELTA"] },
    ],
  });
  const movimientos = guardados.map(({ id, data }) => comoRegistro<MovimientoFidelizacion>(id, data));
  const resueltas = new Set(
    movimientos.filter(({ tipo }) => tipo === "REVISION_RESUELTA").map(({ pedidoId }) => pedidoId),
  );
  return new Map(
    movimientos
      .filter(({ pedidoId }) => !resueltas.has(pedidoId))
      .map(({ pedidoId, facturaNum = "" }) => [pedidoId, facturaNum]),
  );
}
