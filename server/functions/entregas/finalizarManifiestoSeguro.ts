import { z } from "zod";
import { serverTime } from "#domain/documents";
import { calcularCierreManifiesto, rutaCompleta } from "#domain/entregas/cierreManifiesto";
import { Refusal } from "../../refusal";
import { corregirGastos, leerManifiesto, pagoDeRuta, pedidosDeRuta } from "../../steps/manifiestos";
import { defineFunction } from "../function";

const FALTA_ID = "ID de manifiesto requerido.";

/** Closes a route with its final figures and the pay that follows from the money really collected. */
export const finalizarManifiestoSeguro = defineFunction({
  name: "finalizarManifiestoSeguro",
  permission: ["entregas:registrar"],
  permissionMessage: "No tienes permiso para cerrar jornadas de entrega.",
  payload: z.object({ manifiestoId: z.string(FALTA_ID).trim().min(1, FALTA_ID) }),
  async run(call, { manifiestoId }) {
    const manifiesto = await leerManifiesto(call, manifiestoId);
    if (!manifiesto) throw new Refusal("not-found", "No encontramos este manifiesto.");
    if (manifiesto.entregadorId !== call.actor.userId && !call.actor.holds("entregas:editar")) {
      throw new Refusal("permission-denied", "Este manifiesto no está asignado a tu usuario.");
    }
    if (manifiesto.estado === "FINALIZADO") return {};
    if (manifiesto.estado !== "EN_CURSO") {
      throw new Refusal("failed-precondition", "Inicia la ruta antes de cerrar la jornada.");
    }
    const pedidos = await pedidosDeRuta(call, manifiesto);
    if (!rutaCompleta(pedidos)) {
      throw new Refusal("failed-precondition", "Gestiona todos los pedidos antes de cerrar la jornada.");
    }

    const cierre = calcularCierreManifiesto(pedidos);
    const pago = pagoDeRuta(manifiesto, pedidos, { baseValorRecaudo: cierre.recaudoTotal });
    call.update("manifiestos_entrega", manifiestoId, {
      ...pago,
      ...cierre,
      estado: "FINALIZADO",
      fechaFinalizacion: serverTime,
    });
    if (manifiesto.gastosPagados) await corregirGastos(call, manifiesto, pago);
    return {};
  },
});
