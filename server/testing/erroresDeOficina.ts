import { randomUUID } from "node:crypto";
import type { azarCon } from "#domain/azar";
import type { ReporteDinero } from "#domain/cartera/registros";
import { valorDeLineas } from "#domain/compras/costos";
import { recordsIn } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { RuleFailure } from "#domain/ruleFailure";
import { aTexto } from "#domain/texto";
import type { Distribuidora } from "./distribuidora";

type Azar = ReturnType<typeof azarCon>;

/** What accounting, whoever buys and whoever plans visits get wrong, and put right. */
export const ERRORES_DE_OFICINA = {
  devolverReportado,
  encontrarReportado,
  corregirPrecio,
  quitarVisitaHecha,
} satisfies { [que: string]: (empresa: Distribuidora, azar: Azar) => Promise<void> };

/** Money that was confirmed isn't there after all. */
async function devolverReportado(empresa: Distribuidora, azar: Azar): Promise<void> {
  const { abonoId: id = "X" } = await unReporte(empresa, "CONFIRMADO", azar);
  await empresa.call(empresa.admin, "anularAbonoCliente", { id, motivo: "Era de otro cliente" });
}

/** Money that had been missed is entered as any payment. */
async function encontrarReportado(empresa: Distribuidora, azar: Azar): Promise<void> {
  const { pedidoId = "X", importe = 1 } = await unReporte(empresa, "RECHAZADO", azar);
  const medio = { metodo: "EFECTIVO", banco: "", observacion: "" };
  const solicitud = { requestId: randomUUID(), pedidoId, importe, ...medio };
  await empresa.call(empresa.admin, "registrarAbonoCliente", solicitud);
}

async function unReporte(
  { store }: Distribuidora,
  estado: ReporteDinero["estado"],
  azar: Azar,
): Promise<Partial<ReporteDinero>> {
  const filters = [{ field: "estado", operator: "==", value: estado } as const];
  const orderBy = { field: "createdAt", direction: "asc" } as const;
  const reportes = await store.query({ collection: "cartera_reportes", filters, orderBy });
  return reportes[azar(reportes.length)]?.data ?? {};
}

/** A purchase gets a price with a zero too many, or loses it again; the page then tells the orders. */
async function corregirPrecio({ store, call, admin }: Distribuidora, azar: Azar): Promise<void> {
  const orderBy = { field: "createdAt", direction: "desc" } as const;
  const compras = await store.query({ collection: "facturas_compra", orderBy, limit: 3 });
  const { id: facturaId = "X", data = {} } = compras[azar(compras.length)] ?? {};
  const lineas = recordsIn(data.lineas).map((linea) => {
    const precio = aNumero(linea.precioUnitario);
    return { ...linea, precioUnitario: precio < 10_000 ? precio * 10 : precio / 10 };
  });
  const factura = { lineas, total: valorDeLineas(lineas) };
  const solicitud = { requestId: randomUUID(), accion: "GUARDAR_COMPRA", facturaId, factura };
  const opciones = { expectedFacturaExists: true };
  await call(admin, "operarComprasInventario", { ...solicitud, ...opciones });
  await call(admin, "reconciliarAjustesCostoPedidoSeguro", { facturaCompraId: facturaId });
}

/** A merchandiser was in another shop: the visit goes, with what she saw there. */
async function quitarVisitaHecha({ store, writeAs, admin }: Distribuidora): Promise<void> {
  const filters = [{ field: "origen", operator: "==", value: "VISITA" } as const];
  const [informe] = await store.query({ collection: "clientes_comentarios", filters });
  if (!informe) throw new RuleFailure("Nadie ha informado todavía.");
  const id = aTexto(informe.data.visitaId);
  await writeAs(admin, { type: "delete", collection: "clientes_visitas", id });
}
