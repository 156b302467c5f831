import { importeCobrable, tieneDeuda } from "#domain/cartera/cobros";
import {
  actividadDeGestion,
  estadoPagoDePromesa,
  estaPagada,
  pideDinero,
  repartirEnPromesas,
} from "#domain/cartera/gestiones";
import type { FacturaCredito, GestionCobranza, ParteDePromesa } from "#domain/cartera/registros";
import type { FilterOf } from "#domain/colecciones";
import { sumarPesos } from "#domain/dinero";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { aMilisegundos, diaEnBogota } from "#domain/tiempo";
import type { Transaction } from "../documents/transaction";
import type { Call } from "../functions/function";
import { retirarAvisos } from "./notificar";
import { reportesDe } from "./reportes";

type Gestion = GestionCobranza & { id: string };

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

/** An invoice as its actions name it. */
type DeFactura = Pick<FacturaCredito, "pedidoId" | "clienteId">;

/**
 * Money came for an invoice: it keeps the promises that were open when it was paid, the one that was due first before the
 * others, or the chosen one before all. What a client promised later is what he owed without it. Answers the parts.
 */
export async function cumplirPromesas(
  call: Call,
  factura: DeFactura,
  importe: number,
  { elegida = "", pagadoEn }: { elegida?: string; pagadoEn: number },
): Promise<ParteDePromesa[]> {
  const abiertas = (await promesasAbiertas(call, factura))
    .filter(hechaHasta(pagadoEn))
    .filter(({ id }) => id !== elegida);
  const guardada = elegida ? await call.get("cartera_gestiones", elegida) : null;
  const primera = guardada ? [comoRegistro<GestionCobranza>(elegida, guardada)] : [];
  const partes = repartirEnPromesas(importe, [...primera, ...abiertas]);
  for (const parte of partes) await cobrarPromesa(call, parte.promesaId, parte.importe);
  return partes;
}

/** A payment was another one: its promises give back what is too much, the last one first, or others get the rest. */
export async function corregirPromesas(
  call: Call,
  factura: DeFactura,
  partes: readonly ParteDePromesa[],
  { antes, ahora, pagadoEn }: { antes: number; ahora: number; pagadoEn: number },
): Promise<ParteDePromesa[]> {
  const corregidas: ParteDePromesa[] = [];
  let queda = ahora;
  for (const { promesaId, importe } of partes) {
    const sigue = Math.min(queda, importe);
    queda = sumarPesos([queda, -sigue]);
    await cobrarPromesa(call, promesaId, sumarPesos([sigue, -importe]));
    if (sigue > 0) corregidas.push({ promesaId, importe: sigue });
  }
  const mas = Math.min(queda, Math.max(0, sumarPesos([ahora, -antes])));
  for (const nueva of await cumplirPromesas(call, factura, mas, { pagadoEn })) {
    const suya = corregidas.find(({ promesaId }) => promesaId === nueva.promesaId);
    if (suya) suya.importe = sumarPesos([suya.importe, nueva.importe]);
    else corregidas.push(nueva);
  }
  return corregidas;
}

const hechaHasta =
  (momento: number) =>
  ({ createdAt }: Gestion) =>
    aMilisegundos(createdAt) <= momento;

async function promesasAbiertas(call: Call, factura: DeFactura): Promise<Gestion[]> {
  return (await cobranzaDeFactura(call, factura))
    .filter((una) => una.tipo === "PROMESA" && una.estado === "PENDIENTE" && !estaPagada(una))
    .sort((a, b) => (a.proximaFecha < b.proximaFecha ? -1 : 1));
}

/**
 * What was collected of a promise grows and shrinks with its payments. Paid, it is done, and so is what somebody had in
 * his calendar for it; a payment that is taken back opens both again.
 */
export async function cobrarPromesa(call: Call, promesaId: string, cambio: number): Promise<void> {
  const guardada = cambio !== 0 ? await call.get("cartera_gestiones", promesaId) : null;
  if (!guardada) return;
  const promesa = comoRegistro<GestionCobranza>(promesaId, guardada);
  const importeCumplido = sumarPesos([promesa.importeCumplido, cambio]);
  const pagada = estaPagada({ ...promesa, importeCumplido });
  if (pagada === estaPagada(promesa)) {
    call.update("cartera_gestiones", promesaId, { importeCumplido });
    return;
  }
  await cerrarGestion(call, promesa, pagada, { importeCumplido });
}

/**
 * What somebody was to do to get the money of an invoice ends with its debt, a promise of a round sum or for a later day
 * too: else the client is called who has paid all. Should he owe it again, all of it is open again.
 */
export async function seguirGestiones(
  call: Call,
  antes: FacturaCredito | null,
  despues: FacturaCredito,
): Promise<void> {
  if (!antes) return;
  const seDebe = tieneDeuda(despues.estado);
  if (tieneDeuda(antes.estado) !== seDebe) {
    for (const gestion of await cobranzaDeFactura(call, despues)) {
      const cambia = seDebe ? gestion.saldada === true : gestion.estado === "PENDIENTE";
      if (cambia) await cerrarGestion(call, gestion, !seDebe, { saldada: !seDebe });
    }
  }
  if (antes.reportadoPendiente > 0 || despues.reportadoPendiente > 0) await esperarReportado(call, despues);
  const sePuedePedir = importeCobrable(despues) > 0;
  if (importeCobrable(antes) > 0 === sePuedePedir) return;
  if (sePuedePedir) await reabrirLasDeCliente(call, antes, despues);
  else await cerrarLasDeCliente(call, despues);
}

/** An action that names no invoice is about all that a client owes: it ends with the last that he can be asked to pay. */
async function cerrarLasDeCliente(call: Call, { clienteId, pedidoId }: FacturaCredito): Promise<void> {
  const suya = { field: "clienteId", operator: "==", value: clienteId } as const;
  const abiertas = await sinFactura(call, suya, { field: "estado", operator: "==", value: "PENDIENTE" });
  if (abiertas.length === 0) return;
  const facturas = await call.query({ collection: "cartera_facturas", filters: [suya] });
  const debe = facturas.some(({ id, data }) => importeCobrable(comoRegistro<FacturaCredito>(id, data)) > 0);
  if (debe) return;
  for (const gestion of abiertas) await cerrarGestion(call, gestion, true, { saldadaCon: pedidoId });
}

/**
 * The money of an invoice isn't there after all: open again is what ended with it, and what ended with another one since,
 * which had counted on that money. Nothing had counted on an invoice that is only delivered now.
 */
async function reabrirLasDeCliente(
  call: Call,
  antes: FacturaCredito,
  { clienteId, pedidoId }: FacturaCredito,
): Promise<void> {
  const suya = { field: "clienteId", operator: "==", value: clienteId } as const;
  const pagadaDesde = (antes.fechaEntrega && aMilisegundos(antes.updatedAt)) || Number.POSITIVE_INFINITY;
  for (const gestion of await sinFactura(call, suya, { field: "saldadaCon", operator: ">", value: "" })) {
    const contabaConElla = gestion.saldadaCon === pedidoId || aMilisegundos(gestion.updatedAt) >= pagadaDesde;
    if (contabaConElla) await cerrarGestion(call, gestion, false, { saldadaCon: "" });
  }
}

/** Of a promise that names no invoice a person says whether it was kept. */
async function sinFactura(
  call: Call,
  suya: FilterOf<"cartera_gestiones">,
  cuales: FilterOf<"cartera_gestiones">,
): Promise<Gestion[]> {
  // Every payment asks. A client's history grows for years, and hardly any of it is open.
  const gestiones = await cobranza(call, [suya, cuales]);
  return gestiones.filter(({ pedidoId, tipo }) => pedidoId === "" && tipo !== "PROMESA");
}

/** An action stays open until its money is counted. Nobody has it in his calendar while a seller has that money. */
export async function esperarReportado(call: Call, factura: FacturaCredito): Promise<void> {
  const nadaQuePedir = importeCobrable(factura) === 0;
  for (const { id, tipo, estado } of await cobranzaDeFactura(call, factura)) {
    if (tipo !== "PROMESA" && estado === "PENDIENTE") await agendar(call, id, nadaQuePedir);
  }
  for (const promesa of await comoSiSeContara(call, factura)) {
    await agendar(call, promesa.id, nadaQuePedir || estaPagada(promesa));
  }
}

/** The open promises of an invoice as they will be once all that was reported for it is confirmed. */
async function comoSiSeContara(call: Call, factura: FacturaCredito): Promise<Gestion[]> {
  let promesas = await promesasAbiertas(call, factura);
  for (const { estado, importe, createdAt } of await reportesDe(call, factura.pedidoId)) {
    if (estado !== "PENDIENTE") continue;
    const partes = repartirEnPromesas(importe, promesas.filter(hechaHasta(aMilisegundos(createdAt))));
    promesas = promesas.map((promesa) => {
      const suya = partes.find(({ promesaId }) => promesaId === promesa.id)?.importe ?? 0;
      return { ...promesa, importeCumplido: sumarPesos([promesa.importeCumplido, suya]) };
    });
  }
  return promesas;
}

/** An order may have gone to another client since: who promised to pay it has nothing to do with it any more. */
async function cobranzaDeFactura(call: Call, { pedidoId, clienteId }: DeFactura): Promise<Gestion[]> {
  const gestiones = await cobranza(call, [{ field: "pedidoId", operator: "==", value: pedidoId }]);
  return gestiones.filter((gestion) => gestion.clienteId === clienteId);
}

async function cobranza(call: Call, filters: FilterOf<"cartera_gestiones">[]): Promise<Gestion[]> {
  return (await call.query({ collection: "cartera_gestiones", filters }))
    .map(({ id, data }) => comoRegistro<GestionCobranza>(id, data))
    .filter(pideDinero);
}

/** Nobody calls a client who is gone, whatever he was to be called about. */
export async function cerrarLoDeCliente(tx: Transaction, clienteId: string): Promise<void> {
  const abiertas = await tx.query({
    collection: "cartera_gestiones",
    filters: [
      { field: "clienteId", operator: "==", value: clienteId },
      { field: "estado", operator: "==", value: "PENDIENTE" },
    ],
  });
  for (const { id, data } of abiertas) {
    const { version } = comoRegistro<GestionCobranza>(id, data);
    tx.update("cartera_gestiones", id, { estado: "RESUELTO", version: version + 1 });
  }
  const actividades = await tx.query({
    collection: "crm_actividades",
    filters: [
      { field: "cliente_id", operator: "==", value: clienteId },
      { field: "completada", operator: "==", value: false },
    ],
  });
  for (const { id, data } of actividades) {
    // A visit is called off as a visit.
    if (data.visitaId) continue;
    tx.update("crm_actividades", id, { completada: true });
    await retirarAvisos(tx, id);
  }
}

/** Closes an action or opens it again, with what somebody has in his calendar for it. */
async function cerrarGestion(
  call: Call,
  { id, version }: Gestion,
  cerrada: boolean,
  cambios: Partial<GestionCobranza>,
): Promise<void> {
  const estado = cerrada ? "RESUELTO" : "PENDIENTE";
  call.update("cartera_gestiones", id, { ...cambios, estado, version: version + 1 });
  await agendar(call, id, cerrada);
}

async function agendar(call: Call, gestionId: string, completada: boolean): Promise<void> {
  const actividadId = actividadDeGestion(gestionId);
  const actividad = await call.get("crm_actividades", actividadId);
  if (actividad && actividad.completada !== completada) {
    call.update("crm_actividades", actividadId, { completada });
    if (completada) await retirarAvisos(call, actividadId);
  }
}
