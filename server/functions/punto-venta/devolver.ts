import { z } from "zod";
import { devueltoSinVender } from "#domain/pedidos/devoluciones";
import { mismoEstado, type Pedido } from "#domain/pedidos/pedido";
import { MEDIOS_DE_PAGO, porMedio } from "#domain/punto-venta/medios";
import { cuentaDeMedio, importesDePago } from "#domain/punto-venta/pago";
import type { PagoPuntoVenta } from "#domain/punto-venta/turno";
import { efectivoEnCaja, sumarAlTurno } from "#domain/punto-venta/turnoAbierto";
import { comoRegistro } from "#domain/registro";
import { CUENTA_CLIENTES } from "#domain/tesoreria/registros";
import { Refusal } from "../../refusal";
import { documentosDeOrigen } from "../../steps/devoluciones";
import { guardarPedido } from "../../steps/pedidos";
import type { Call } from "../function";
import { definirAccion } from "./accion";
import {
  anotarEnCaja,
  avisarEnCajas,
  type CajaGuardada,
  confirmar,
  exigirTurno,
  guardarTurno,
  leerCajaVisible,
} from "./caja";
import { anotarTraslados } from "./diferencias";
import { idSchema, motivoSchema } from "./esquemas";
import { retrocederMetas } from "./metas";
import { devolverUsos } from "./usosDeOfertas";
import { registrosCambiados } from "./vender";

/** Takes a whole sale back: the goods into their warehouse, the money out of where it had gone. */
export const devolver = definirAccion("DEVOLVER", {
  permisos: ["pos:devolver"],
  solicitud: z.object({
    cajaId: idSchema,
    pedidoId: idSchema,
    motivo: motivoSchema,
    confirmarReembolso: z.literal(true, "Confirma la recepción de los productos y el reembolso."),
  }),
  async ejecutar(call, { cajaId, pedidoId, motivo }) {
    const caja = await leerCajaVisible(call, cajaId);
    const turno = await exigirTurno(call, caja, { sinTurno: "Abre la caja antes de devolver una venta." });
    const { pedido, puntoVenta } = await leerVenta(call, caja, pedidoId);
    const importes = importesDePago(puntoVenta.pago);
    if (importes.efectivo > efectivoEnCaja(turno)) {
      throw new Refusal("failed-precondition", "No hay suficiente efectivo en la caja para el reembolso.");
    }

    const clienteId = puntoVenta.mostrador ? null : (pedido.clienteId ?? "");
    await devolverUsos(call, puntoVenta.usos ?? [], clienteId);
    await retrocederMetas(call, puntoVenta.avances ?? []);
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
    });
    anotarTraslados(call, movimiento, salidas(caja, puntoVenta));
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
  if (!pedido || puntoVenta?.cajaId !== caja.id) {
    throw new Refusal("not-found", "No se encontró la venta en esta caja.");
  }
  if (mismoEstado(pedido.estado, "ANULADO")) {
    throw new Refusal("failed-precondition", "Esta venta ya fue devuelta.");
  }
  // The office may have taken goods of it back by a document of its own, or be about to: they would come back twice.
  const devuelto = { ...pedido, estado: "ANULADO" };
  if (devueltoSinVender(devuelto, await documentosDeOrigen(call, pedidoId)) > 0) {
    throw new Refusal("failed-precondition", "Esta venta ya tiene una devolución registrada en la oficina.");
  }
  return { pedido, puntoVenta };
}

/** Cash leaves the drawer that is open now; a transfer or a card is given back by the account that had received it. */
function salidas(caja: CajaGuardada, { pago, cuentas }: PagoPuntoVenta) {
  const importes = importesDePago(pago);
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
