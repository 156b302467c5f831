/*
 * Changes the state of one order by hand, checking the request first. Then there are three ways
 * on: a partial delivery is approved and the call ends there, a delivery is recorded together with
 * its money, and any other state is saved directly. On the last two the order is first placed on
 * or off its route and then has its money adjusted, each step taking the order that the step
 * before returned. `antes` stays as it was read, because the later steps and the answer need the
 * order as it was.
 */
import { z } from "zod";
import { pedidoGestionado } from "#domain/entregas/pedidoRuta";
import { importesDeRecaudo, sumarRecaudo } from "#domain/entregas/recaudo";
import { dejoTodo, loQueQuedo } from "#domain/entregas/visitas";
import {
  apruebaEntregaParcial,
  dejaLaRuta,
  exigirEstadoNuevo,
  exigirVersiones,
} from "#domain/pedidos/cambios";
import type { EstadoPedido } from "#domain/pedidos/pedido";
import { Refusal } from "../../refusal";
import { ajustarDinero, anotarCambioManual } from "../../steps/cambioDeEstado";
import { aprobarEntregaParcial } from "../../steps/entregaParcial";
import { asentarEntrega } from "../../steps/entregas";
import { avisarVisitaPorHacer, cambiarDeRuta, dejarRuta } from "../../steps/manifiestos";
import { guardarPedido, leerPedido, type PedidoGuardado } from "../../steps/pedidos";
import { type Call, defineFunction } from "../function";
import { idOpcional, sinNulos } from "../payload";
import { camposDeEstado, camposSchema } from "./cambioManual";
import { entregaDeOficina, recaudoSchema } from "./entregaDeOficina";
import { retomarVisita } from "./retomarVisita";

const extrasSchema = z.object({
  recaudo: recaudoSchema.nullish(),
  motivo: z.string().nullish(),
  sinPagoAcordado: z.boolean().nullish(),
  registroEntregaId: z.string().nullish(),
  camposAdicionales: camposSchema.nullish(),
  auditoria: z.preprocess(sinNulos, z.object({ detalleGestion: z.string().optional() })).nullish(),
});

/** Moves an order to another state by hand. Goods, money, debt, points and route follow. */
export const actualizarEstadoPedidoSeguro = defineFunction({
  name: "actualizarEstadoPedidoSeguro",
  permission: ["pedidos:cambiar_estado", "pedidos:anular"],
  payload: z.object({
    pedidoId: idOpcional,
    nuevoEstado: z.string(),
    extras: extrasSchema.default({}),
    opciones: z.preprocess(
      sinNulos,
      z.object({ expectedUpdatedAtMs: z.number(), expectedSyncV2VersionMs: z.number().optional() }),
    ),
  }),
  needs: ({ pedidoId }) => [{ collection: "pedidos", ids: [pedidoId] }],
  async run(call, { pedidoId, nuevoEstado, extras, opciones }) {
    const antes = await leerPedido(call, pedidoId);
    if (!antes) throw new Refusal("not-found", "Pedido no encontrado.");
    // First: whoever has made this change and heard no answer must not hear of another user.
    const estado = exigirEstadoNuevo(antes, nuevoEstado);
    exigirVersiones(antes, opciones);
    // Either permission listed above lets a caller in, so whoever may only annul is stopped here
    // at any other state.
    if (estado !== "ANULADO") call.actor.require(["pedidos:cambiar_estado"]);
    // Trimmed before the check: a comment of nothing but spaces becomes empty and is refused like
    // a missing one.
    const motivo = extras.motivo?.trim();
    if (!motivo) {
      throw new Refusal("invalid-argument", "El cambio de estado manual requiere comentario obligatorio.");
    }

    const { auditoria } = extras;
    const camposAdicionales = extras.camposAdicionales ?? {};
    // Later spreads win: fields given by hand replace those of the order, and the comment replaces
    // its former `motivo`.
    const marcar = (pedido: PedidoGuardado) => ({
      ...pedido,
      ...camposDeEstado(pedido, camposAdicionales, call.now),
      motivo,
    });
    // `parcial` is both what gets approved and what the save takes as the order before. That is
    // `antes` for an order that was partial from the start, but the one just recorded when a
    // delivery in this same call turns out partial.
    const aprobar = async (parcial: PedidoGuardado) => {
      const aprobado = await aprobarEntregaParcial(call, parcial);
      await guardarPedido(call, parcial, { ...marcar(aprobado), estado, novedadGestionada: true });
    };
    // An approval skips the route and money steps below, so its answer names no route as left.
    if (apruebaEntregaParcial(antes, estado)) {
      exigirSinRecaudo(extras.recaudo);
      await aprobar(antes);
      anotarCambioManual(call, antes, estado, auditoria?.detalleGestion || motivo);
      return { updatedAtMs: call.moment, manifiestoIdDesvinculado: "" };
    }
    const visita = estado === "ENTREGADO" ? await retomarVisita(call, antes, extras.registroEntregaId) : null;
    // An order taken up from a visit is used as the visit returns it; ubicarEnRuta isn't asked
    // then, nor is the `manifiestoId` sent passed to it.
    const enRuta =
      visita?.pedido ?? (await ubicarEnRuta(call, antes, estado, camposAdicionales.manifiestoId));
    // What stayed at a visit is with the client, whatever stock and credit say since it was taken back.
    const yaLoTiene = visita !== null && dejoTodo(visita.registro, loQueQuedo(antes, visita.registro));
    const acuerdo = { sinPagoAcordado: extras.sinPagoAcordado === true, yaLoTiene };
    const ajustado = marcar(await ajustarDinero(call, antes, enRuta, estado, acuerdo));
    if (estado === "ENTREGADO") {
      const recaudo = extras.recaudo ?? undefined;
      const registro = await entregaDeOficina(call, ajustado, { recaudo, visita: visita?.registro });
      const comoFue = { yaLoTiene, momento: visita?.momento };
      const { pedido: entregado } = await asentarEntrega(call, antes, ajustado, registro, comoFue);
      if (apruebaEntregaParcial(entregado, estado)) await aprobar(entregado);
    } else {
      await guardarPedido(call, antes, { ...ajustado, estado });
    }
    anotarCambioManual(call, antes, estado, auditoria?.detalleGestion || motivo);
    // Names the route left, if there was one: from M1 to M2 the answer is "M1"; from none to M2,
    // or with no change, it is "".
    const desvinculado = antes.manifiestoId !== enRuta.manifiestoId;
    return { updatedAtMs: call.moment, manifiestoIdDesvinculado: (desvinculado && antes.manifiestoId) || "" };
  },
});

/** What the client paid at the door is booked; money typed here would be owed to nobody. */
function exigirSinRecaudo(recaudo: z.infer<typeof recaudoSchema> | null | undefined): void {
  if (!recaudo || sumarRecaudo(importesDeRecaudo(recaudo)) === 0) return;
  throw new Refusal(
    "failed-precondition",
    "Aprobar una entrega parcial no recibe dinero: lo que pagó el cliente ya está registrado.",
  );
}

/**
 * Returns the order with its route settled, as a copy if that changes. Leaving is decided first,
 * so a state that takes the order off its route wins over a `manifiestoId` sent with it.
 */
async function ubicarEnRuta(
  call: Call,
  pedido: PedidoGuardado,
  estado: EstadoPedido,
  manifiestoId: string | undefined,
): Promise<PedidoGuardado> {
  if (dejaLaRuta(pedido, estado)) return { ...pedido, ...(await dejarRuta(call, pedido)) };
  // Undefined means that no route was sent. An empty one equals having none, but for an order on a
  // route it is a change and goes on to cambiarDeRuta.
  if (manifiestoId === undefined || manifiestoId === (pedido.manifiestoId ?? "")) {
    // True when the order counts as dealt with now and would not under the new state: its visit is
    // to be made again though the route stays the same.
    const porHacer = pedidoGestionado(pedido) && !pedidoGestionado({ ...pedido, estado });
    if (porHacer) await avisarVisitaPorHacer(call, pedido);
    return pedido;
  }
  return { ...pedido, ...(await cambiarDeRuta(call, pedido, manifiestoId)) };
}
