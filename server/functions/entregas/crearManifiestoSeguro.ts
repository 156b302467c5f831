/*
 * Turns a list of orders into a delivery route in one call. The payload is checked for shape, then
 * the run refuses a day too far ahead and any order that can't go out, all before it writes
 * anything. After that each order is put EN RUTA and the route is stored with the rates and
 * starting point of the moment. A fresh manifiestoId, made before the first write, ties the orders
 * to their route.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { MAX_KM_RUTA, MAX_PEDIDOS_RUTA } from "#domain/entregas/limites";
import { sePuedeDespachar, sinUltimaVisita } from "#domain/entregas/pedidoRuta";
import type { ManifiestoEntrega } from "#domain/entregas/registros";
import { esquemaDeTarifas, tarifasDeRuta } from "#domain/entregas/tarifa";
import type { Pedido } from "#domain/pedidos/pedido";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { DIA_LEJANO, diaEnBogota, esDia, esDiaLejano } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { asignarRuta, estaAbierto, leerManifiesto, nombreDeEntregador } from "../../steps/manifiestos";
import { guardarPedido, leerPedidos } from "../../steps/pedidos";
import { type Call, defineFunction } from "../function";
import { sinNulos } from "../payload";

const REVISA = "Revisa los pedidos y los datos de la ruta.";

/** Gives a delivery person a route: orders that no open one carries, in the order in which they are to be delivered. */
export const crearManifiestoSeguro = defineFunction({
  name: "crearManifiestoSeguro",
  permission: ["entregas:crear_manifiesto"],
  permissionMessage: "No tienes permiso para crear manifiestos.",
  payload: z.preprocess(
    sinNulos,
    z.object({
      requestId: z.string(),
      entregadorId: z.string(REVISA),
      pedidosIds: z
        .array(z.string(REVISA).min(1, REVISA), REVISA)
        .min(1, REVISA)
        .max(MAX_PEDIDOS_RUTA, REVISA)
        .refine((ids) => new Set(ids).size === ids.length, REVISA),
      tipoDespacho: z.enum(["URBANO", "VIAJERO"], REVISA),
      fecha: z.string(REVISA).refine(esDia, REVISA),
      zona: z.string(REVISA).optional(),
      ciudadRuta: z.string(REVISA).optional(),
      kmRuta: z.number(REVISA).min(0, REVISA).max(MAX_KM_RUTA, REVISA).optional(),
    }),
  ),
  needs: ({ pedidosIds }) => [{ collection: "pedidos", ids: pedidosIds }],
  // Taking requestId, the ids and the delivery person out leaves in ruta just the fields that are
  // stored as they came.
  async run(call, { requestId: _id, pedidosIds, entregadorId, ...ruta }) {
    // esDia has judged the text alone; how far off the day lies depends on today in Bogotá, so it
    // waits for the call's clock.
    if (esDiaLejano(ruta.fecha, diaEnBogota(call.now))) throw new Refusal("invalid-argument", DIA_LEJANO);
    const entregadorNombre = await nombreDeEntregador(call, entregadorId);
    const pedidos = await leerPedidos(call, pedidosIds);
    // Goes by the ids asked for, not by the orders found: an id without an order would otherwise
    // drop out unnoticed.
    for (const id of pedidosIds) {
      const pedido = pedidos.find((uno) => uno.id === id);
      await exigirPorDespachar(call, id, pedido);
    }

    const manifiestoId = randomUUID();
    for (const pedido of pedidos) {
      // An order may come back from an earlier attempt, so what its last visit left is cleared
      // along with the new assignment.
      await guardarPedido(call, pedido, {
        ...pedido,
        estado: "EN RUTA",
        manifiestoId,
        entregadorAsignadoId: entregadorId,
        registroEntrega: undefined,
        entregaInfo: sinUltimaVisita(pedido),
      });
    }
    // Later spreads win: today's conditions go over the payload's fields, and the names and ids
    // over both. pedidosIds keeps the caller's order, which is the order of delivery.
    const numeroManifiesto = await asignarRuta(
      call,
      manifiestoId,
      {
        ...ruta,
        ...(await condicionesDeHoy(call, ruta)),
        entregadorId,
        entregadorNombre,
        pedidosIds,
      },
      pedidos,
    );
    return {
      manifiestoId,
      numeroManifiesto,
      updatedAtMs: call.moment,
      repetido: false,
    };
  },
});

/**
 * Names the order by its invoice, or by its id where the invoice is missing or blank, so an
 * unknown X is refused as "El pedido X".
 */
async function exigirPorDespachar(call: Call, id: string, pedido: Pedido | undefined): Promise<void> {
  const factura = pedido?.facturaNum || id;
  if (!pedido || !sePuedeDespachar(pedido)) {
    throw new Refusal("failed-precondition", `El pedido ${factura} no se puede despachar.`);
  }
  // An order can be EN RUTA although its route has closed, so its state alone doesn't decide: the
  // route it points to must no longer be open.
  if (estaAbierto(await leerManifiesto(call, pedido.manifiestoId))) {
    throw new Refusal("failed-precondition", `El pedido ${factura} ya está en otra ruta.`);
  }
}

/** The rates that hold today are copied: a route is paid as it was given out, unless the office corrects it. */
async function condicionesDeHoy(
  call: Call,
  ruta: Pick<ManifiestoEntrega, "tipoDespacho">,
): Promise<Partial<ManifiestoEntrega>> {
  const vigentes = await call.get("configuracion", esquemaDeTarifas(ruta));
  const partida = vigentes?.puntoPartida;
  // A starting point needs both coordinates as numbers. With a lat of "4.6" as text the key is
  // left out altogether, and the route is made without it.
  return {
    ...tarifasDeRuta(ruta, vigentes),
    ...(esRegistro(partida) && typeof partida.lat === "number" && typeof partida.lng === "number"
      ? { puntoPartida: { lat: partida.lat, lng: partida.lng, nombre: aTexto(partida.nombre) } }
      : {}),
  };
}
