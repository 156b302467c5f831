import { z } from "zod";
import { rutaCompleta } from "#domain/entregas/cierreManifiesto";
import { Refusal } from "../../refusal";
import {
  avisarCambioDeRuta,
  cerrarRuta,
  efectivoEnMano,
  leerManifiesto,
  pedidosDeRuta,
} from "../../steps/manifiestos";
import { notificar, retirarAvisos } from "../../steps/notificar";
import { defineFunction } from "../function";

const FALTA_ID = "ID de manifiesto requerido.";

/** Ends a delivery person's day, once he has been at every door. The office does it for one who forgot. */
export const finalizarManifiestoSeguro = defineFunction({
  name: "finalizarManifiestoSeguro",
  permission: ["entregas:registrar", "entregas:editar"],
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
    await cerrarRuta(call, manifiesto, pedidos);
    // What he was told of the route on its way is settled, and its money said anew.
    await retirarAvisos(call, manifiestoId);
    const efectivo = efectivoEnMano(pedidos);
    if (manifiesto.entregadorId !== call.actor.userId) {
      avisarCambioDeRuta(call, manifiesto, `la ruta se cerró.${efectivo}`);
    } else if (efectivo) {
      // He closes it at the last door and hands the money over an hour later.
      notificar(call, [call.actor.userId], {
        titulo: "Jornada cerrada",
        mensaje: `${manifiesto.numeroManifiesto}:${efectivo}`,
        tipo: "MANIFIESTO",
        refId: manifiestoId,
      });
    }
    return {};
  },
});
