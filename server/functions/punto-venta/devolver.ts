/*
 * Cancels a till's order in full and undoes what it had set in motion: offer uses, progress of
 * goals, stock, shift totals and journal entries. The refund counts in the shift that is open now,
 * which need not be the one that made the sale. Where the cash is said never to have come in, the
 * closed shift of the sale is amended too, and the open one pays out no cash. Each means of
 * payment is given back separately, so that a mixed payment returns to the accounts it had
 * reached.
 */
import { z } from "zod";
import { sumarPesos } from "#domain/dinero";
import { devueltoSinVender } from "#domain/pedidos/devoluciones";
import { mismoEstado, type Pedido } from "#domain/pedidos/pedido";
import { faltanteSinAclarar } from "#domain/punto-venta/arqueo";
import { MEDIOS_DE_PAGO, porMedio } from "#domain/punto-venta/medios";
import { cuentaDeMedio, importesDePago } from "#domain/punto-venta/pago";
import type { PagoPuntoVenta } from "#domain/punto-venta/turno";
import { alcanzaElEfectivo, sumarAlTurno } from "#domain/punto-venta/turnoAbierto";
import { comoRegistro } from "#domain/registro";
import { CUENTA_CLIENTES } from "#domain/tesoreria/registros";
import { Refusal } from "../../refusal";
import { documentosDeOrigen } from "../../steps/devoluciones";
import { guardarPedido } from "../../steps/pedidos";
import { contarUsos } from "../../steps/usosDeOfertas";
import { avisarEnCajas, moverMetas } from "../../steps/ventasDeCaja";
import type { Call } from "../function";
import { idSchema } from "../payload";
import { definirAccion, exigirPermiso } from "./accion";
import {
  ADMINISTRAR,
  anotarEnCaja,
  type CajaGuardada,
  confirmar,
  exigirTurno,
  guardarTurno,
  leerCajaVisible,
  leerTurno,
} from "./caja";
import { anotarTraslados } from "./diferencias";
import { motivoSchema } from "./esquemas";
import { seguirTope } from "./tope";
import { retirarFaltante } from "./turnoContado";
import { registrosCambiados } from "./vender";

/** Takes a whole sale back: the goods into their warehouse, the money out of where it had gone. */
export const devolver = definirAccion("DEVOLVER", {
  permisos: ["pos:devolver"],
  solicitud: z.object({
    cajaId: idSchema,
    pedidoId: idSchema,
    motivo: motivoSchema,
    confirmarReembolso: z.literal(true, "Confirma la recepción de los productos y el reembolso."),
    efectivoNuncaEntro: z.boolean().default(false),
  }),
  async ejecutar(call, { cajaId, pedidoId, motivo, efectivoNuncaEntro }) {
    const caja = await leerCajaVisible(call, cajaId);
    const turno = await exigirTurno(call, caja, { sinTurno: "Abre la caja antes de devolver una venta." });
    const { pedido, puntoVenta } = await leerVenta(call, caja, pedidoId);
    const { efectivo, ...porBanco } = importesDePago(puntoVenta.pago);
    // The claim matters only if part of the sale was recorded as cash. For one paid wholly by card
    // it changes nothing, and no closed shift is looked at.
    const noEntro = efectivoNuncaEntro && efectivo > 0;
    const cuentaEfectivo = noEntro ? await aclararFaltante(call, caja, puntoVenta) : caja.cuentaEfectivo;
    // Cash that never came in can't leave the open drawer. Of 80,000 recorded as 50,000 in cash
    // and 30,000 by card, the shift's refunds get 0 and 30,000, though the total of refunds still
    // grows by the order's 80,000.
    const importes = { ...porBanco, efectivo: noEntro ? 0 : efectivo };
    if (!alcanzaElEfectivo(turno, importes.efectivo, { supervisa: call.actor.holds(ADMINISTRAR) })) {
      throw new Refusal("failed-precondition", "No hay suficiente efectivo en la caja para el reembolso.");
    }

    // Null marks a sale over the counter, and an empty id an order whose client is absent, so the
    // two stay apart when the uses are taken back.
    const clienteId = puntoVenta.mostrador ? null : (pedido.clienteId ?? "");
    await contarUsos(call, puntoVenta.usos ?? [], clienteId, -1);
    // The sale kept how far it had advanced each goal, and exactly that is subtracted. Working it
    // out again could give other amounts if the offer or the goal has changed since.
    await moverMetas(
      call,
      (puntoVenta.avances ?? []).map(({ id, avance }) => ({ id, avance: -avance })),
    );
    await guardarPedido(
      call,
      pedido,
      { ...pedido, estado: "ANULADO", motivo },
      { origen: "POS", exigirExistencias: false },
    );
    const total = pedido.total ?? 0;
    const despues = sumarAlTurno(turno, {
      ...porMedio(MEDIOS_DE_PAGO, "devoluciones", ({ medio }) => importes[medio]),
      totalDevoluciones: total,
    });
    guardarTurno(call, despues);
    const movimiento = anotarEnCaja(call, caja, {
      tipo: "DEVOLUCION",
      sesionId: turno.id,
      importe: total,
      pedidoId,
      motivo,
      facturaNum: pedido.facturaNum ?? "",
      clienteNombre: pedido.clienteNombre ?? "",
      ...(noEntro && { efectivoAusente: efectivo }),
    });
    // The entries carry the full cash amount even when the shift above was given 0. Replacing the
    // register's cash account makes that entry leave the place where the books still have the
    // money, not the drawer.
    anotarTraslados(call, movimiento, salidas({ ...caja, cuentaEfectivo }, puntoVenta));
    await seguirTope(call, caja, { antes: turno, despues });
    await avisarEnCajas(call, caja, despues);
    return {
      ...confirmar(call, { caja, sesion: despues, movimiento }),
      ...(await registrosCambiados(call, pedidoId, pedido.inventarioFuera ?? {})),
    };
  },
});

async function leerVenta(call: Call, caja: CajaGuardada, pedidoId: string) {
  const guardado = await call.get("pedidos", pedidoId);
  const pedido = guardado && comoRegistro<Pedido>(pedidoId, guardado);
  const puntoVenta = pedido?.puntoVenta;
  // An order that doesn't exist, one that no till sold and a sale of another register all get the
  // same answer.
  if (!pedido || puntoVenta?.cajaId !== caja.id) {
    throw new Refusal("not-found", "No se encontró la venta en esta caja.");
  }
  // A repeated return stops here, before uses, goals, stock or money are given back a second time.
  if (mismoEstado(pedido.estado, "ANULADO")) {
    throw new Refusal("failed-precondition", "Esta venta ya fue devuelta.");
  }
  // The office may have taken goods of it back by a document of its own, or be about to: they would come back twice.
  const devuelto = { ...pedido, estado: "ANULADO" };
  // The order is posed as cancelled already, because the question is what the office's documents
  // would bring back on top of this return. Anything above zero refuses it.
  if (devueltoSinVender(devuelto, await documentosDeOrigen(call, pedidoId)) > 0) {
    throw new Refusal(
      "failed-precondition",
      "Esta venta ya tiene una devolución registrada en la oficina. El resto se devuelve allí, o se anula primero esa devolución.",
    );
  }
  return { pedido, puntoVenta };
}

/**
 * The cash of a sale that was paid by card or transfer was missing when its shift was counted, and is in no drawer. Answers
 * the account in which the books still have it.
 */
async function aclararFaltante(
  call: Call,
  caja: CajaGuardada,
  { sesionId, pago, cuentas }: PagoPuntoVenta,
): Promise<string> {
  // Returning a sale needs only its own permission. Amending a shift that has been counted needs
  // this one as well.
  exigirPermiso(call, ADMINISTRAR);
  // Putting the sale's shift in place of the register's current one makes leerTurno fetch that
  // one; the open shift isn't involved.
  const turno = await leerTurno(call, { ...caja, sesionActual: sesionId });
  const { efectivo } = importesDePago(pago);
  // With 30,000 still unexplained, a sale with 30,000 in cash passes and one with 30,050 is
  // refused. So is a shift that isn't found or isn't closed.
  if (turno?.estado !== "CERRADA" || faltanteSinAclarar(turno) < efectivo) {
    throw new Refusal("failed-precondition", "Al contar el turno de esa venta no faltaba tanto efectivo.");
  }
  // The explained part is added to what earlier returns explained, not put in its place, so one
  // shift can account for several such sales.
  const aclarado = {
    ...turno,
    revision: turno.revision + 1,
    faltanteAclarado: sumarPesos([turno.faltanteAclarado ?? 0, efectivo]),
  };
  guardarTurno(call, aclarado);
  await retirarFaltante(call, aclarado);
  const { contabilizarDiferencias, cuentaFaltante } = turno.controlCaja;
  // Where the shift books its differences, ajustesDeArqueo credits the drawer and debits the
  // shortfall account, so the refund has to come out of the latter. Otherwise the money still
  // stands in the cash account kept with the sale, or in the register's present one if the sale
  // has none.
  return contabilizarDiferencias ? cuentaFaltante : cuentas?.efectivo || caja.cuentaEfectivo;
}

/** Cash leaves the drawer that is open now; a transfer or a card is given back by the account that had received it. */
function salidas(caja: CajaGuardada, { pago, cuentas }: PagoPuntoVenta) {
  const importes = importesDePago(pago);
  // A means that paid nothing still gives an entry, of 0, which anotarTraslados drops.
  return MEDIOS_DE_PAGO.map((fila) => {
    const { medio } = fila;
    const deEntonces = medio === "efectivo" ? undefined : cuentas?.[medio];
    return {
      cuentaDebe: CUENTA_CLIENTES,
      importe: importes[medio],
      cuentaHaber: deEntonces || cuentaDeMedio(caja, fila),
    };
  });
}
