import { randomUUID } from "node:crypto";
import { partesDeAbono } from "#domain/cartera/gestiones";
import type {
  AbonoCartera,
  FacturaCredito,
  MovimientoCartera,
  ReporteDinero,
} from "#domain/cartera/registros";
import { sumarPesos } from "#domain/dinero";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos, diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";
import { cambiarFacturaCredito, conSaldos } from "./credito";
import { cobrarPromesa, corregirPromesas, cumplirPromesas } from "./gestiones";
import { rechazarReporte } from "./reportes";

/** The payments of a credit invoice: each change of one changes the debt. Their money is booked by whoever has it. */

type AbonoRecibido = Pick<AbonoCartera, "metodo" | "importe" | "banco" | "origen"> & Partial<AbonoCartera>;

/**
 * Enters a payment on an invoice, and on the promises that it keeps: none that was made after `pagadoEn`, when it may have
 * been paid long before it is entered.
 */
export async function abonar(
  call: Call,
  factura: FacturaCredito,
  abono: AbonoRecibido,
  {
    abonoId = randomUUID(),
    pagadoEn = Number.POSITIVE_INFINITY,
  }: { abonoId?: string; pagadoEn?: number } = {},
): Promise<FacturaCredito> {
  const { importe } = abono;
  const promesas = await cumplirPromesas(call, factura, importe, { elegida: abono.promesaId, pagadoEn });
  call.create("cartera_abonos", abonoId, {
    pedidoId: factura.pedidoId,
    facturaNum: factura.facturaNum,
    clienteId: factura.clienteId,
    clienteNombre: factura.clienteNombre,
    observacion: "",
    reciboId: "",
    reporteId: "",
    promesaId: "",
    anulado: false,
    motivoAnulacion: "",
    revision: 1,
    fecha: diaEnBogota(call.now),
    ...abono,
    promesas,
    createdBy: call.actor.userId,
    createdByName: call.actor.nombre,
  } satisfies AbonoCartera);
  const abonada = conSaldos(factura, { abonado: sumarPesos([factura.abonado, importe]) });
  return cambiarFacturaCredito(call, factura, abonada, { tipo: "ABONO", importe, abonoId });
}

/** A payment was another one, for the invoice, its history and the promises that it keeps. */
export async function cambiarAbono(
  call: Call,
  factura: FacturaCredito,
  abono: AbonoCartera & { id: string },
  cambios: Partial<AbonoCartera> & Pick<AbonoCartera, "importe">,
  motivo: string,
): Promise<FacturaCredito> {
  const { id, importe: antes, revision, createdAt } = abono;
  const { importe } = cambios;
  const diferencia = sumarPesos([importe, -antes]);
  const promesas = await corregirPromesas(call, factura, partesDeAbono(abono), {
    antes,
    ahora: importe,
    pagadoEn: aMilisegundos(createdAt),
  });
  call.update("cartera_abonos", id, { ...cambios, promesas, revision: revision + 1 });
  await marcarMovimientoDeAbono(call, id, { importe });
  const corregida = conSaldos(factura, { abonado: sumarPesos([factura.abonado, diferencia]) });
  const suceso = { tipo: "EDICION_ABONO", importe, abonoId: id, motivo } as const;
  return cambiarFacturaCredito(call, factura, corregida, suceso);
}

/**
 * A payment counts no longer, for the invoice, its history and the promises that it kept.
 * Whoever had reported it may still hold it: his report doesn't wait anew, since nobody would ask the client for money
 * that isn't there.
 */
export async function quitarAbono(
  call: Call,
  factura: FacturaCredito,
  abono: AbonoCartera & { id: string },
  motivo: string,
): Promise<FacturaCredito> {
  const { id, importe, revision, reporteId } = abono;
  const reporte = reporteId ? await call.get("cartera_reportes", reporteId) : null;
  if (reporte) await rechazarReporte(call, comoRegistro<ReporteDinero>(reporteId, reporte), motivo);
  call.update("cartera_abonos", id, { anulado: true, motivoAnulacion: motivo, revision: revision + 1 });
  await marcarMovimientoDeAbono(call, id, { abonoAnulado: true });
  for (const parte of partesDeAbono(abono)) await cobrarPromesa(call, parte.promesaId, -parte.importe);
  const sinAbono = conSaldos(factura, { abonado: sumarPesos([factura.abonado, -importe]) });
  const suceso = { tipo: "ANULACION_ABONO", importe, abonoId: id, motivo } as const;
  return cambiarFacturaCredito(call, factura, sinAbono, suceso);
}

/** The payments in force of an invoice. */
export async function abonosVigentes(
  call: Call,
  pedidoId: string,
): Promise<(AbonoCartera & { id: string })[]> {
  const filters = [{ field: "pedidoId", operator: "==", value: pedidoId } as const];
  const abonos = await call.query({ collection: "cartera_abonos", filters });
  return abonos
    .map(({ id, data }) => comoRegistro<AbonoCartera>(id, data))
    .filter(({ anulado }) => anulado !== true);
}

/** The entry that a payment has in the credit history follows it. What it did to the debt then stays. */
async function marcarMovimientoDeAbono(
  call: Call,
  abonoId: string,
  cambios: Partial<Pick<MovimientoCartera, "importe" | "abonoAnulado">>,
): Promise<void> {
  const filters = [{ field: "abonoId", operator: "==", value: abonoId } as const];
  for (const { id, data } of await call.query({ collection: "cartera_movimientos", filters })) {
    if (data.tipo === "ABONO") call.update("cartera_movimientos", id, cambios);
  }
}
