import { dineroQueCambia } from "#domain/cartera/dineroRecibido";
import type { AbonoCartera, FacturaCredito } from "#domain/cartera/registros";
import { sumarPesos } from "#domain/dinero";
import { importesDeRecaudo } from "#domain/entregas/recaudo";
import type { RegistroEntrega } from "#domain/entregas/registros";
import { MEDIOS_DE_RECAUDO } from "#domain/tesoreria/medios";
import { aMilisegundos, type Dia, diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";
import {
  type CopiaDeCredito,
  cambiarFacturaCredito,
  conSaldos,
  copiaDeCredito,
  exigirSinCobros,
  leerFacturaCredito,
  liberarCredito,
} from "./credito";
import { abonar, abonosVigentes, cambiarAbono, quitarAbono } from "./pagosDeFactura";
import type { PedidoGuardado } from "./pedidos";
import { anotarDinero } from "./tesoreria";

/** What a client on credit owes from his delivery on, with what he paid at his door. */

/** From its delivery on an order is owed: what was delivered, less what was paid at the door. */
export async function abrirFacturaCredito(
  call: Call,
  pedido: PedidoGuardado,
  registro: Pick<RegistroEntrega, "recaudo">,
  { importe, fechaEntrega = diaEnBogota(call.now) }: { importe: number; fechaEntrega?: Dia },
): Promise<CopiaDeCredito> {
  const reservada = await leerFacturaCredito(call, pedido.id);
  if (!reservada) return {};
  let factura = conSaldos(reservada, { importe, fechaEntrega });
  const { dias, planPagos } = factura;
  const plazo = { fechaEntrega, dias, planPagos };
  await cambiarFacturaCredito(call, reservada, factura, { tipo: "ENTREGA", importe, plazo });
  const { recaudo } = registro;
  for (const { metodo, monto, pideBanco } of MEDIOS_DE_RECAUDO) {
    const importe = recaudo[monto];
    const banco = pideBanco ? (recaudo.banco ?? "") : "";
    const recibido = { metodo, importe, banco, origen: "ENTREGA", fecha: fechaEntrega } as const;
    if (importe > 0) factura = await abonar(call, factura, recibido);
  }
  return copiaDeCredito(factura);
}

/**
 * What a client on credit paid at his door turns out to be this. The payments of each means follow; those that he has made
 * since are others. The money is the caller's, and so is the order.
 */
export async function corregirPagoAlRecibir(
  call: Call,
  factura: FacturaCredito,
  { recaudo, fecha: pagadoEn }: Pick<RegistroEntrega, "recaudo" | "fecha">,
  motivo: string,
): Promise<FacturaCredito> {
  const enLaPuerta = await abonosEnLaPuerta(call, factura.pedidoId);
  const importes = importesDeRecaudo(recaudo);
  const medios = MEDIOS_DE_RECAUDO.map(({ metodo, clave, pideBanco }) => {
    const suyos = enLaPuerta.filter((abono) => abono.metodo === metodo);
    const cambio = sumarPesos([importes[clave], ...suyos.map(({ importe }) => -importe)]);
    return { metodo, importe: importes[clave], banco: pideBanco ? (recaudo.banco ?? "") : "", suyos, cambio };
  });
  let corregida = factura;
  // What was less comes first: an invoice that is paid for a moment ends what people were given to do about it.
  for (const { suyos, cambio, ...medio } of medios.sort((uno, otro) => uno.cambio - otro.cambio)) {
    if (cambio === 0 && suyos.every(({ banco }) => banco === medio.banco)) continue;
    const [primero, ...otros] = suyos;
    const sobran = medio.importe > 0 ? otros : suyos;
    for (const abono of sobran) corregida = await quitarAbono(call, corregida, abono, motivo);
    if (medio.importe === 0) continue;
    const { fechaEntrega: fecha } = factura;
    corregida = primero
      ? await cambiarAbono(call, corregida, primero, medio, motivo)
      : await abonar(
          call,
          corregida,
          { ...medio, origen: "ENTREGA", ...(fecha && { fecha }) },
          { pagadoEn: aMilisegundos(pagadoEn) },
        );
  }
  return corregida;
}

/**
 * Takes a delivery back: the payments made at the door are void, their money goes back, and nothing is owed any more.
 * One that was voided before has gone back already. Whoever has paid otherwise since would be left with a payment for
 * nothing, so that is refused. Null: the order was not delivered on credit.
 */
export async function cerrarFacturaEntregada(
  call: Call,
  pedidoId: string,
  registroId: string,
): Promise<CopiaDeCredito | null> {
  let factura = await leerFacturaCredito(call, pedidoId);
  if (!factura?.fechaEntrega) return null;
  const abonos = await abonosVigentes(call, pedidoId);
  exigirSinCobros(
    factura,
    abonos.some(({ origen }) => origen !== "ENTREGA"),
  );
  const asiento = { origen: "ENTREGA", fecha: diaEnBogota(call.now), pedidoId } as const;
  for (const abono of abonos) {
    anotarDinero(call, dineroQueCambia(abono, null, { ...asiento, documentoId: registroId || abono.id }));
    factura = await quitarAbono(call, factura, abono, "Entrega deshecha");
  }
  return liberarCredito(call, pedidoId);
}

export async function abonosEnLaPuerta(
  call: Call,
  pedidoId: string,
): Promise<(AbonoCartera & { id: string })[]> {
  return (await abonosVigentes(call, pedidoId)).filter(({ origen }) => origen === "ENTREGA");
}
