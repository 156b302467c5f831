import { randomUUID } from "node:crypto";
import { exigirCobrable, importeCobrable } from "#domain/cartera/cobros";
import type { MedioCobro } from "#domain/cartera/consultas";
import { dineroQueCambia } from "#domain/cartera/dineroRecibido";
import type { AbonoCartera, FacturaCredito, ReciboCobro, ReporteDinero } from "#domain/cartera/registros";
import { sumarPesos } from "#domain/dinero";
import { sameValue } from "#domain/documents";
import { recaudoEnVigor } from "#domain/entregas/recaudo";
import { comoPedido, type Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { aMilisegundos, diaEnBogota } from "#domain/tiempo";
import type { Reader } from "../documents/transaction";
import type { Call } from "../functions/function";
import { Refusal } from "../refusal";
import { copiaDeCredito, leerFacturaCredito } from "./credito";
import { avisarEfectivoCorregido } from "./manifiestos";
import { abonosEnLaPuerta } from "./pagoAlRecibir";
import { abonar, cambiarAbono, quitarAbono } from "./pagosDeFactura";
import { anotarPuntos } from "./puntos";
import { confirmarReporte, corregirReporte, exigirSinReportar } from "./reportes";
import { anotarDinero } from "./tesoreria";

type Guardado<Registro> = Registro & { id: string };
type Cobro = MedioCobro & Pick<AbonoCartera, "importe" | "origen"> & Partial<AbonoCartera>;

/**
 * Receives money for an invoice: the payment, the debt, the treasury and the order's points. `reporte` is the report of this
 * money, if somebody in the field had sent one; it may have been rejected then. A person says which one it is: equal amounts
 * prove nothing.
 */
export async function cobrar(
  call: Call,
  factura: FacturaCredito,
  cobro: Cobro,
  reporte?: Guardado<ReporteDinero>,
): Promise<string> {
  exigirCobrable(factura, cobro.importe);
  const abonoId = randomUUID();
  const { pedidoId } = factura;
  if (reporte) await confirmarReporte(call, reporte, abonoId);
  else await exigirSinReportar(call, pedidoId, cobro);
  const abonada = await abonar(
    call,
    factura,
    { ...cobro, reporteId: reporte?.id ?? "" },
    { abonoId, ...(reporte && { pagadoEn: aMilisegundos(reporte.createdAt) }) },
  );
  anotarDinero(call, dineroQueCambia(null, cobro, asiento(call, pedidoId, abonoId)));
  await anotarEnPedido(call, abonada);
  return abonoId;
}

/** An order tells what is left to pay, and programmes that wait for the money count its points. */
async function anotarEnPedido(call: Call, factura: FacturaCredito): Promise<void> {
  const guardado = await call.get("pedidos", factura.pedidoId);
  if (!guardado) return;
  const pedido = comoPedido(factura.pedidoId, guardado);
  const puntos = await anotarPuntos(call, pedido, factura.abonado);
  const nuevos = puntos && !sameValue(puntos, guardado.fidelizacionPuntos);
  call.update("pedidos", pedido.id, {
    ...copiaDeCredito(factura),
    ...(nuevos && { fidelizacionPuntos: puntos }),
  });
}

export interface AbonoVigente {
  abono: Guardado<AbonoCartera>;
  factura: FacturaCredito;
  /** Null when it was paid alone. */
  recibo: Guardado<ReciboCobro> | null;
  /** The most that it may be changed to. */
  maximo: number;
}

/** A payment that may be changed or voided, with what hangs on it. */
export async function leerAbonoVigente(
  reader: Reader,
  id: string,
  siAnulado = "El abono está anulado y no se puede editar.",
): Promise<AbonoVigente> {
  const guardado = await reader.get("cartera_abonos", id);
  if (!guardado) throw new Refusal("not-found", "El abono no existe.");
  const abono = comoRegistro<AbonoCartera>(id, guardado);
  if (abono.anulado) throw new RuleFailure(siAnulado);
  const [factura, recibo] = await Promise.all([
    leerFacturaCredito(reader, abono.pedidoId),
    abono.reciboId ? reader.get("cartera_recibos", abono.reciboId) : null,
  ]);
  if (!factura) throw new Error(`The invoice ${abono.pedidoId} of a payment is missing.`);
  return {
    abono,
    factura,
    recibo: recibo && comoRegistro<ReciboCobro>(abono.reciboId, recibo),
    maximo: sumarPesos([abono.importe, importeCobrable({ ...factura, estado: "ABIERTA" })]),
  };
}

/** Corrects a payment. Method, bank and note belong to the whole receipt when it has one. */
export async function corregirAbono(
  call: Call,
  { abono, factura, recibo }: AbonoVigente,
  { importe, ...medio }: MedioCobro & Pick<AbonoCartera, "importe">,
  motivo: string,
): Promise<void> {
  const { id, pedidoId } = abono;
  const diferencia = sumarPesos([importe, -abono.importe]);
  await moverDinero(call, abono, { ...medio, importe });
  if (recibo) {
    for (const otro of await otrosDelRecibo(call, recibo, id)) {
      call.update("cartera_abonos", otro.id, medio);
      await moverDinero(call, otro, { ...medio, importe: otro.importe });
    }
    call.update("cartera_recibos", recibo.id, {
      ...medio,
      importe: sumarPesos([recibo.importe, diferencia]),
      aplicaciones: recibo.aplicaciones.map((una) => (una.abonoId === id ? { ...una, importe } : una)),
      revision: recibo.revision + 1,
    });
  }
  const corregida = await cambiarAbono(call, factura, abono, { ...medio, importe }, motivo);
  if (diferencia !== 0) {
    await corregirReporte(call, abono.reporteId, importe, motivo);
    await anotarEnPedido(call, { ...corregida, pedidoId });
  }
  await corregirRecaudo(call, abono);
}

/** Takes a payment back: the client owes it again, and credit in use may pass his limit. */
export async function anularAbono(
  call: Call,
  { abono, factura, recibo }: AbonoVigente,
  motivo: string,
): Promise<void> {
  const { id, importe } = abono;
  await moverDinero(call, abono, null);
  if (recibo) {
    call.update("cartera_recibos", recibo.id, {
      importeAnulado: sumarPesos([recibo.importeAnulado, importe]),
      aplicaciones: recibo.aplicaciones.map((una) => (una.abonoId === id ? { ...una, anulado: true } : una)),
      revision: recibo.revision + 1,
    });
  }
  await anotarEnPedido(call, await quitarAbono(call, factura, abono, motivo));
  await corregirRecaudo(call, abono);
}

/** What was paid at the door stands on the order as it is in force: the route counts its cash, and pays, by that. */
async function corregirRecaudo(call: Call, { origen, pedidoId }: AbonoCartera): Promise<void> {
  const guardado = origen === "ENTREGA" ? await call.get("pedidos", pedidoId) : null;
  const pedido = guardado && comoPedido(pedidoId, guardado);
  const registro = pedido?.registroEntrega;
  if (!pedido || !registro) return;
  const recaudo = recaudoEnVigor(registro.recaudo, await abonosEnLaPuerta(call, pedidoId));
  call.update("pedidos", pedidoId, { "registroEntrega.recaudo": recaudo });
  await avisarEfectivoCorregido(call, pedido, { ...pedido, registroEntrega: { ...registro, recaudo } });
}

async function otrosDelRecibo(
  call: Call,
  { aplicaciones }: ReciboCobro,
  abonoId: string,
): Promise<Guardado<AbonoCartera>[]> {
  const ids = aplicaciones.filter((una) => !una.anulado && una.abonoId !== abonoId);
  const guardados = await call.getMany(
    "cartera_abonos",
    ids.map((una) => una.abonoId),
  );
  return [...guardados].map(([id, data]) => comoRegistro<AbonoCartera>(id, data));
}

/** What was paid at the door stands in the treasury under the record of that delivery. */
async function moverDinero(
  call: Call,
  antes: Guardado<AbonoCartera>,
  despues: Pick<AbonoCartera, "metodo" | "importe"> | null,
): Promise<void> {
  const { pedidoId } = antes;
  const pedido = antes.origen === "ENTREGA" ? await call.get("pedidos", pedidoId) : null;
  const registro = pedido && comoRegistro<Pedido>(pedidoId, pedido).registroEntrega?.id;
  anotarDinero(call, dineroQueCambia(antes, despues, asiento(call, pedidoId, registro || antes.id)));
}

function asiento(call: Call, pedidoId: string, documentoId: string) {
  return { origen: "CARTERA", fecha: hoy(call), pedidoId, documentoId } as const;
}

function hoy(call: Call): string {
  return diaEnBogota(call.now);
}
