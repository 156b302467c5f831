import type { ReporteDinero } from "#domain/cartera/registros";
import { formatCopExacto } from "#domain/dinero";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { aMilisegundos } from "#domain/tiempo";
import type { Reader } from "../documents/transaction";
import type { Call } from "../functions/function";
import { notificar, retirarAvisos } from "./notificar";

type Reporte = ReporteDinero & { id: string };

/** The money that somebody in the field has reported is this payment; nobody has to look for it any more. */
export async function confirmarReporte(call: Call, reporte: Reporte, abonoId: string): Promise<void> {
  const { id, pedidoId } = reporte;
  const repetidos = await repetidosEn(call, reporte);
  call.update("cartera_reportes", id, { estado: "CONFIRMADO", abonoId, resueltoPor: call.actor.userId });
  for (const repetido of repetidos) call.update("cartera_reportes", repetido.id, { repetidoEn: id });
  const hallados = new Set<unknown>([id, ...repetidos.map((repetido) => repetido.id)]);
  await retirarAvisos(call, pedidoId, (aviso) => hallados.has(aviso.reporteId));
}

/** The money isn't there, or turned out not to be: whoever reported it may have it still, and hears why. */
export async function rechazarReporte(call: Call, reporte: Reporte, motivo: string): Promise<void> {
  call.update("cartera_reportes", reporte.id, {
    estado: "RECHAZADO",
    motivo,
    abonoId: "",
    resueltoPor: call.actor.userId,
  });
  await retirarLoDicho(call, reporte);
  avisar(call, reporte, "Dinero reportado sin confirmar", formatCopExacto(reporte.importe), motivo);
}

/** The payment that a report became was another one: whoever has reported it may hold the rest, and the client owes it. */
export async function corregirReporte(
  call: Call,
  reporteId: string,
  contado: number,
  motivo: string,
): Promise<void> {
  const guardado = reporteId ? await call.get("cartera_reportes", reporteId) : null;
  if (!guardado) return;
  const reporte = comoRegistro<ReporteDinero>(reporteId, guardado);
  await retirarLoDicho(call, reporte);
  if (contado === reporte.importe) return;
  const cuanto = `${formatCopExacto(contado)} en vez de ${formatCopExacto(reporte.importe)}`;
  avisar(call, reporte, "Dinero reportado con otro importe", cuanto, motivo);
}

function retirarLoDicho(call: Call, { id, pedidoId }: Reporte): Promise<void> {
  return retirarAvisos(call, pedidoId, (aviso) => aviso.reporteId === id);
}

function avisar(call: Call, reporte: Reporte, titulo: string, cuanto: string, motivo: string): void {
  const { id: reporteId, pedidoId: refId, facturaNum, clienteNombre, reportadoPor } = reporte;
  const mensaje = `${cuanto} de ${clienteNombre}, factura ${facturaNum}: ${motivo}`;
  notificar(call, [reportadoPor], { titulo, mensaje, tipo: "COBRO_RECHAZADO", refId, reporteId });
}

/** Refuses a payment that waits to be confirmed already: entered beside its report, the same money would count twice. */
export async function exigirSinReportar(
  call: Call,
  pedidoId: string,
  { importe, metodo, reciboId }: Pick<Reporte, "importe" | "metodo"> & { reciboId?: string },
): Promise<void> {
  const enEspera = (await reportesDe(call, pedidoId)).find(
    (reporte) => reporte.estado === "PENDIENTE" && reporte.importe === importe && reporte.metodo === metodo,
  );
  if (!enEspera) return;
  const { facturaNum, reportadoPorNombre } = enEspera;
  // Whoever pays several invoices at once has to know which one it is.
  const cual = reciboId ? `Factura ${facturaNum}: ` : "";
  throw new RuleFailure(`${cual}${reportadoPorNombre} ya reportó este dinero: confírmalo.`);
}

/** Money that was reported for an invoice and couldn't be found, and is there now. */
export async function leerReportePerdido(
  call: Call,
  id: string,
  { pedidoId, importe }: Pick<Reporte, "pedidoId" | "importe">,
): Promise<Reporte> {
  const perdido = (await rechazadosDe(call, { pedidoId, importe })).find((reporte) => reporte.id === id);
  if (perdido) return perdido;
  throw new RuleFailure("Ese reporte ya no espera su dinero. Vuelve a abrir el abono.");
}

/**
 * Whoever reads that his money wasn't found sends the report again, with a better proof. What he had reported besides is
 * other money, and stays missing.
 */
async function repetidosEn(call: Call, reporte: Reporte): Promise<Reporte[]> {
  const enviado = aMilisegundos(reporte.createdAt);
  return (await rechazadosDe(call, reporte)).filter(
    ({ id, reportadoPor, updatedAt }) =>
      id !== reporte.id && reportadoPor === reporte.reportadoPor && aMilisegundos(updatedAt) <= enviado,
  );
}

/** The reports of this amount whose money is still missing, the last one last. */
async function rechazadosDe(
  call: Call,
  { pedidoId, importe }: Pick<Reporte, "pedidoId" | "importe">,
): Promise<Reporte[]> {
  return (await reportesDe(call, pedidoId)).filter(
    (reporte) => sigueSinAparecer(reporte) && reporte.importe === importe,
  );
}

/** All reports of money for an invoice, in the order in which they came. */
export async function reportesDe(reader: Reader, pedidoId: string): Promise<Reporte[]> {
  const filters = [{ field: "pedidoId", operator: "==", value: pedidoId } as const];
  return (await reader.query({ collection: "cartera_reportes", filters }))
    .map(({ id, data }) => comoRegistro<ReporteDinero>(id, data))
    .sort((uno, otro) => aMilisegundos(uno.createdAt) - aMilisegundos(otro.createdAt));
}

/** Its money couldn't be found, under this report or a later one. */
export function sigueSinAparecer({ estado, repetidoEn }: ReporteDinero): boolean {
  return estado === "RECHAZADO" && !repetidoEn;
}
