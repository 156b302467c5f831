import { actividadDeGestion, estadoPagoDePromesa, estaPagada } from "#domain/cartera/gestiones";
import type { GestionCobranza } from "#domain/cartera/registros";
import { sumarPesos } from "#domain/dinero";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";

/** Refuses a collection that can't keep this promise: another client's, one that is kept already, for another invoice. */
export async function exigirPromesa(
  call: Call,
  promesaId: string,
  clienteId: string,
  pedidosIds: readonly string[],
): Promise<void> {
  const guardada = await call.get("cartera_gestiones", promesaId);
  const promesa = guardada && comoRegistro<GestionCobranza>(promesaId, guardada);
  const sirve =
    promesa?.tipo === "PROMESA" &&
    promesa.clienteId === clienteId &&
    estadoPagoDePromesa(promesa, diaEnBogota(call.now)) !== "CUMPLIDA" &&
    (promesa.pedidoId === "" || pedidosIds.every((id) => id === promesa.pedidoId));
  if (!sirve) throw new RuleFailure("La promesa ya no está disponible para este cliente.");
}

/** The promise that a payment on this invoice keeps, if one is open: of several the one that was due first. */
export async function promesaDeFactura(call: Call, pedidoId: string): Promise<string> {
  const filters = [{ field: "pedidoId", operator: "==", value: pedidoId } as const];
  const abiertas = (await call.query({ collection: "cartera_gestiones", filters }))
    .map(({ id, data }) => comoRegistro<GestionCobranza>(id, data))
    .filter((una) => una.tipo === "PROMESA" && una.estado === "PENDIENTE" && !estaPagada(una))
    .sort((a, b) => (a.proximaFecha < b.proximaFecha ? -1 : 1));
  return abiertas[0]?.id ?? "";
}

/**
 * What was collected of a promise grows and shrinks with its payments. Paid, it is done, and so is what somebody had in
 * his calendar for it; a payment that is taken back opens both again.
 */
export async function cumplirPromesa(call: Call, promesaId: string, cambio: number): Promise<void> {
  const guardada = promesaId && cambio !== 0 ? await call.get("cartera_gestiones", promesaId) : null;
  if (!guardada) return;
  const promesa = comoRegistro<GestionCobranza>(promesaId, guardada);
  const importeCumplido = sumarPesos([promesa.importeCumplido, cambio]);
  const pagada = estaPagada({ ...promesa, importeCumplido });
  if (pagada === estaPagada(promesa)) {
    call.update("cartera_gestiones", promesaId, { importeCumplido });
    return;
  }
  const estado = pagada ? "RESUELTO" : "PENDIENTE";
  call.update("cartera_gestiones", promesaId, { importeCumplido, estado, version: promesa.version + 1 });
  const actividadId = actividadDeGestion(promesaId);
  if (await call.get("crm_actividades", actividadId)) {
    call.update("crm_actividades", actividadId, { completada: pagada });
  }
}
