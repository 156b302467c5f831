import { z } from "zod";
import type { Pagina, ReporteCobro } from "#domain/cartera/consultas";
import type { ReporteDinero } from "#domain/cartera/registros";
import type { FilterOf } from "#domain/colecciones";
import { comoRegistro } from "#domain/registro";
import { aTextoIso } from "#domain/tiempo";
import { leerPagina } from "../../steps/pagina";
import { defineFunction } from "../function";
import { textoSchema, VER_CARTERA } from "./solicitud";

/** Money that field staff say they have received and nobody has confirmed yet, the oldest first. */
export const consultarReportesCobro = defineFunction({
  name: "consultarReportesCobro",
  readOnly: true,
  permission: VER_CARTERA,
  payload: z.object({ clienteId: textoSchema, cursor: textoSchema }),
  async run(call, { clienteId, cursor }): Promise<Pagina<"reportes", ReporteCobro>> {
    const filters: FilterOf<"cartera_reportes">[] = [{ field: "estado", operator: "==", value: "PENDIENTE" }];
    if (clienteId) filters.push({ field: "clienteId", operator: "==", value: clienteId });
    const orderBy = { field: "createdAt", direction: "asc" } as const;
    const query = { collection: "cartera_reportes", filters, orderBy } as const;
    const { documentos, siguiente } = await leerPagina(call, query, cursor);
    const reportes = documentos.map(({ id, data }) => {
      const reporte = comoRegistro<ReporteDinero>(id, data);
      const { pedidoId, clienteNombre, facturaNum, importe, metodo, banco, observacion } = reporte;
      return {
        id,
        pedidoId,
        clienteId: reporte.clienteId,
        clienteNombre,
        facturaNum,
        importe,
        metodo,
        banco,
        observacion,
        reportadoPorNombre: reporte.reportadoPorNombre,
        createdAt: aTextoIso(reporte.createdAt),
      };
    });
    return { reportes, siguiente };
  },
});
