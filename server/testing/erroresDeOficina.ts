import { randomUUID } from "node:crypto";
import type { azarCon } from "#domain/azar";
import type { FilterOf } from "#domain/colecciones";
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

/** Money is confirmed, and isn't there after all. */
async function devolverReportado(empresa: Distribuidora, azar: Azar): Promise<void> {
  const id = await unReporte(empresa, azar, "CONFIRMAR");
  const { abonoId = "" } = await empresa.read("cartera_reportes", id);
  await empresa.call(empresa.admin, "anularAbonoCliente", { id: abonoId, motivo: "Era de otro cliente" });
}

/** Money is missed, turns up, and is entered as any payment. */
async function encontrarReportado(empresa: Distribuidora, azar: Azar): Promise<void> {
  const id = await unReporte(empresa, azar, "RECHAZAR");
  const { pedidoId, importe } = await empresa.read("cartera_reportes", id);
  const medio = { metodo: "EFECTIVO", banco: "", observacion: "" };
  const solicitud = { requestId: randomUUID(), pedidoId, importe, ...medio };
  await empresa.call(empresa.admin, "registrarAbonoCliente", solicitud);
}

/** A report that stands so already, or one that waits and gets there now. */
async function unReporte(
  { store, call, admin }: Distribuidora,
  azar: Azar,
  accion: "CONFIRMAR" | "RECHAZAR",
): Promise<string> {
  const estado = accion === "CONFIRMAR" ? "CONFIRMADO" : "RECHAZADO";
  const filters: FilterOf<"cartera_reportes">[] = [
    { field: "estado", operator: "in", value: ["PENDIENTE", estado] },
  ];
  const orderBy = { field: "createdAt", direction: "desc" } as const;
  // The newest are of invoices that may be owed still.
  const reportes = await store.query({ collection: "cartera_reportes", filters, orderBy, limit: 3 });
  const reporte = reportes[azar(reportes.length)];
  if (!reporte) throw new RuleFailure("Nadie ha reportado dinero.");
  const solicitud = { id: reporte.id, accion, motivo: "Nadie lo encuentra" };
  if (reporte.data.estado === "PENDIENTE") await call(admin, "resolverReporteCobro", solicitud);
  return reporte.id;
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
