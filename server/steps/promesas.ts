import { estaPorCobrar } from "#domain/cartera/cobros";
import { actividadDeGestion, estadoPagoDePromesa, estaPagada } from "#domain/cartera/gestiones";
import type { FacturaCredito, GestionCobranza } from "#domain/cartera/registros";
import { sumarPesos } from "#domain/dinero";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";

type Promesa = GestionCobranza & { id: string };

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
  const abiertas = (await promesasDeFactura(call, pedidoId))
    .filter((una) => una.estado === "PENDIENTE" && !estaPagada(una))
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
  await cerrarPromesa(call, promesa, pagada, { importeCumplido });
}

/**
 * Promises end with the debt that they are about: one of a round sum, or for a later day, would have the client called
 * who has paid all. Should he owe it again, they are open again.
 */
export async function seguirPromesas(
  call: Call,
  antes: FacturaCredito | null,
  { pedidoId, estado }: FacturaCredito,
): Promise<void> {
  const porCobrar = estaPorCobrar(estado);
  if (!antes || estaPorCobrar(antes.estado) === porCobrar) return;
  for (const promesa of await promesasDeFactura(call, pedidoId)) {
    const cambia = porCobrar ? promesa.saldada === true : promesa.estado === "PENDIENTE";
    if (cambia) await cerrarPromesa(call, promesa, !porCobrar, { saldada: !porCobrar });
  }
}

async function promesasDeFactura(call: Call, pedidoId: string): Promise<Promesa[]> {
  const filters = [{ field: "pedidoId", operator: "==", value: pedidoId } as const];
  return (await call.query({ collection: "cartera_gestiones", filters }))
    .map(({ id, data }) => comoRegistro<GestionCobranza>(id, data))
    .filter(({ tipo }) => tipo === "PROMESA");
}

/** Closes a promise or opens it again, with what somebody has in his calendar for it. */
async function cerrarPromesa(
  call: Call,
  { id, version }: Promesa,
  cerrada: boolean,
  cambios: Partial<GestionCobranza>,
): Promise<void> {
  const estado = cerrada ? "RESUELTO" : "PENDIENTE";
  call.update("cartera_gestiones", id, { ...cambios, estado, version: version + 1 });
  const actividadId = actividadDeGestion(id);
  if (await call.get("crm_actividades", actividadId)) {
    call.update("crm_actividades", actividadId, { completada: cerrada });
  }
}
