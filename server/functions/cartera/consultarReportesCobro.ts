/*
 * Answers two questions about reported money, both with rows made by comoFila. One pages through
 * the reports whose estado is PENDIENTE, for one client or for all. The other takes a single
 * invoice, reads its reports with reportesDe, keeps those that sigueSinAparecer accepts and sends
 * them without pages.
 */
import { z } from "zod";
import type { Pagina, ReporteCobro } from "#domain/cartera/consultas";
import type { ReporteDinero } from "#domain/cartera/registros";
import type { FilterOf } from "#domain/colecciones";
import { comoRegistro } from "#domain/registro";
import { aTextoIso } from "#domain/tiempo";
import { leerPagina } from "../../steps/pagina";
import { reportesDe, sigueSinAparecer } from "../../steps/reportes";
import { defineFunction } from "../function";
import { textoSchema, VER_CARTERA } from "./solicitud";

/** Money that field staff say they have received and nobody has confirmed yet, the oldest first. */
export const consultarReportesCobro = defineFunction({
  name: "consultarReportesCobro",
  readOnly: true,
  permission: VER_CARTERA,
  payload: z.object({ clienteId: textoSchema, cursor: textoSchema }),
  async run(call, { clienteId, cursor }): Promise<Pagina<"reportes", ReporteCobro>> {
    // The estado is fixed here and can't be chosen by the caller; a clienteId only narrows the
    // list further.
    const filters: FilterOf<"cartera_reportes">[] = [{ field: "estado", operator: "==", value: "PENDIENTE" }];
    if (clienteId) filters.push({ field: "clienteId", operator: "==", value: clienteId });
    const orderBy = { field: "createdAt", direction: "asc" } as const;
    const query = { collection: "cartera_reportes", filters, orderBy } as const;
    const { documentos, siguiente } = await leerPagina(call, query, cursor);
    const reportes = documentos.map(({ id, data }) => comoFila(comoRegistro<ReporteDinero>(id, data)));
    return { reportes, siguiente };
  },
});

/** The money of an invoice that was reported and couldn't be found: what is paid now may be that. */
export const consultarReportesPerdidos = defineFunction({
  name: "consultarReportesPerdidos",
  readOnly: true,
  permission: VER_CARTERA,
  payload: z.object({ pedidoId: z.string().min(1) }),
  async run(call, { pedidoId }): Promise<{ reportes: ReporteCobro[] }> {
    // An invoice with nothing lost gives an empty list, not an error. The rows keep the order in
    // which reportesDe gives them.
    return { reportes: (await reportesDe(call, pedidoId)).filter(sigueSinAparecer).map(comoFila) };
  },
});

/**
 * Both functions send this row, so a change here reaches both answers. The estado isn't passed on:
 * the caller knows it from the question he asked.
 */
function comoFila(reporte: ReporteDinero & { id: string }): ReporteCobro {
  const { id, pedidoId, clienteId, clienteNombre, facturaNum, importe } = reporte;
  const { metodo, banco, observacion, reportadoPorNombre } = reporte;
  return {
    id,
    pedidoId,
    clienteId,
    clienteNombre,
    facturaNum,
    importe,
    metodo,
    banco,
    observacion,
    reportadoPorNombre,
    createdAt: aTextoIso(reporte.createdAt),
  };
}
