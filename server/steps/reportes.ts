import type { ReporteDinero } from "#domain/cartera/registros";
import { formatCopExacto } from "#domain/dinero";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos } from "#domain/tiempo";
import type { Call } from "../functions/function";
import { notificar, retirarAvisos } from "./notificar";

type Reporte = ReporteDinero & { id: string };

/** The money that somebody in the field has reported is this payment; nobody has to look for it any more. */
export async function confirmarReporte(
  call: Call,
  { id, pedidoId }: Pick<Reporte, "id" | "pedidoId">,
  abonoId: string,
): Promise<void> {
  call.update("cartera_reportes", id, { estado: "CONFIRMADO", abonoId, resueltoPor: call.actor.userId });
  await retirarAvisos(call, pedidoId, (aviso) => aviso.reporteId === id);
}

/** The money isn't there, or turned out not to be: whoever reported it may have it still, and hears why. */
export function rechazarReporte(call: Call, reporte: Reporte, motivo: string): void {
  const { id, pedidoId, importe, facturaNum, clienteNombre, reportadoPor } = reporte;
  call.update("cartera_reportes", id, {
    estado: "RECHAZADO",
    motivo,
    abonoId: "",
    resueltoPor: call.actor.userId,
  });
  notificar(call, [reportadoPor], {
    titulo: "Dinero reportado sin confirmar",
    mensaje: `${formatCopExacto(importe)} de ${clienteNombre}, factura ${facturaNum}: ${motivo}`,
    tipo: "COBRO_RECHAZADO",
    refId: pedidoId,
    reporteId: id,
  });
}

/** The rejected report whose money a payment of this amount must be: the last one, should there be several. */
export async function reporteQueAparece(
  call: Call,
  pedidoId: string,
  importe: number,
): Promise<Reporte | undefined> {
  return (await rechazadosDe(call, { pedidoId, importe })).at(-1);
}

/**
 * Whoever reads that his money wasn't found sends the report again, with a better proof. Once that one is confirmed,
 * nobody misses the money any more, and no later payment is taken for it.
 */
export async function cerrarRepetidos(call: Call, reporte: Reporte): Promise<void> {
  for (const { id, pedidoId, reportadoPor } of await rechazadosDe(call, reporte)) {
    if (reportadoPor !== reporte.reportadoPor) continue;
    call.update("cartera_reportes", id, { repetidoEn: reporte.id });
    await retirarAvisos(call, pedidoId, (aviso) => aviso.reporteId === id);
  }
}

/** The reports of this amount whose money is still missing, the last one last. */
async function rechazadosDe(
  call: Call,
  { pedidoId, importe }: Pick<Reporte, "pedidoId" | "importe">,
): Promise<Reporte[]> {
  const filters = [{ field: "pedidoId", operator: "==", value: pedidoId } as const];
  return (await call.query({ collection: "cartera_reportes", filters }))
    .map(({ id, data }) => comoRegistro<ReporteDinero>(id, data))
    .filter((reporte) => reporte.estado === "RECHAZADO" && !reporte.repetidoEn && reporte.importe === importe)
    .sort((uno, otro) => aMilisegundos(uno.createdAt) - aMilisegundos(otro.createdAt));
}
