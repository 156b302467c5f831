import type { ReporteDinero } from "#domain/cartera/registros";
import { formatCopExacto } from "#domain/dinero";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos } from "#domain/tiempo";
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
  const filters = [{ field: "pedidoId", operator: "==", value: pedidoId } as const];
  return (await call.query({ collection: "cartera_reportes", filters }))
    .map(({ id, data }) => comoRegistro<ReporteDinero>(id, data))
    .filter((reporte) => reporte.estado === "RECHAZADO" && !reporte.repetidoEn && reporte.importe === importe)
    .sort((uno, otro) => aMilisegundos(uno.createdAt) - aMilisegundos(otro.createdAt));
}
