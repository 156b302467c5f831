/*
 * Registers a new sale sent by a client app and answers with its id, invoice number and money
 * figures. The raw request reaches the hooks unparsed; `run` applies the schema itself, then
 * checks seller, client, origin, state, dates and lines in turn, throwing a `Refusal` at the first
 * that fails. Only then does it take a number, hold the money and save, each step feeding the
 * next. What the server works out replaces what was sent.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { ESTADOS_INICIALES } from "#domain/pedidos/estados";
import { momentoDeVenta } from "#domain/pedidos/ofertasDePedido";
import { leerEstadoPedido } from "#domain/pedidos/pedido";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { diaEnBogota, esHora, horaEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { serverTime } from "../../serverClock";
import { revisarLineasEnviadas } from "../../steps/lineas";
import { numerarFactura } from "../../steps/numeracion";
import { dineroDePedido, guardarPedido, retenerDinero } from "../../steps/pedidos";
import { visitasDelDia } from "../../steps/visitas";
import { defineFunction, INVALID_REQUEST, readPayload, schemaOfRequest } from "../function";
import { sinNulos } from "../payload";
import { cierreCreible } from "./cierre";
import { clienteFacturable, datosDeCliente, exigirSinNoVenta } from "./cliente";
import { exigirOrigen } from "./origen";
import {
  CAMBIO_RELACIONADO,
  esSondeoDeCambio,
  exigirFecha,
  loEscrito,
  pedidoSchema,
  registrosNombrados,
  responderDeNuevo,
} from "./solicitud";
import { exigirFechaPropia, exigirPlazoDeOficina, vendedorDePedidoNuevo } from "./vendedor";

const texto = z.string().optional();

const solicitudSchema = schemaOfRequest(
  "crearPedidoSeguro",
  z.object({
    pedido: pedidoSchema,
    opciones: z.preprocess(
      sinNulos,
      z.object({
        requestId: z.string(),
        vendedorId: texto,
        vendedorNombre: texto,
        appVersion: texto,
        cerradoEn: z.number().optional(),
      }),
    ),
  }),
);

/** Makes an order, which is also its invoice: with its number, its goods taken from stock and its money held. */
export const crearPedidoSeguro = defineFunction({
  name: "crearPedidoSeguro",
  payload: z.unknown(),
  // Gets the request before any schema has run, so it tests each level and turns ids to text; a
  // malformed request needs nothing here and is left for `run` to refuse.
  needs(solicitud) {
    const pedido = esRegistro(solicitud) ? solicitud.pedido : null;
    if (!esRegistro(pedido)) return [];
    return [
      ...registrosNombrados(pedido),
      { collection: "pedidos", ids: [aTexto(pedido.pedidoOrigenId)] },
      visitasDelDia(aTexto(pedido.clienteId), diaEnBogota(serverTime())),
    ];
  },
  // Only `pedido` counts as content: the same order sent again with another `appVersion` in
  // `opciones` has the same content.
  content: (solicitud) => (esRegistro(solicitud) ? loEscrito(solicitud.pedido) : solicitud),
  repeated: responderDeNuevo,
  async run(call, solicitud) {
    // The probe is answered first because it needs neither the permission nor a payload that fits
    // the schema.
    if (esSondeoDeCambio(solicitud)) return CAMBIO_RELACIONADO;
    call.actor.require(["pedidos:crear"]);
    const { pedido: enviado, opciones } = readPayload(solicitudSchema, solicitud);
    const vendedor = await vendedorDePedidoNuevo(call, {
      vendedorId: opciones.vendedorId ?? enviado.vendedorId,
      vendedorNombre: opciones.vendedorNombre ?? enviado.vendedorNombre,
    });
    // The lines go along because what is being sold matters: a client who buys no more may still
    // give goods back.
    const cliente = await clienteFacturable(call, enviado.clienteId ?? "", enviado.items);
    await exigirSinNoVenta(call, cliente.id);
    await exigirOrigen(call, enviado.pedidoOrigenId, { clienteId: cliente.id });
    const estado = leerEstadoPedido(enviado.estado ?? "FACTURADO");
    if (!estado || !ESTADOS_INICIALES.includes(estado)) {
      throw new Refusal("invalid-argument", "Debes seleccionar un estado válido.");
    }
    const hoy = diaEnBogota(call.now);
    // Day and hour both default from `call.now`, in Bogotá time: 02:00 UTC on the 5th gives the
    // 4th at 21:00.
    const fecha = enviado.fecha ?? hoy;
    const hora = enviado.hora ?? horaEnBogota(call.now);
    exigirFecha(fecha, hoy);
    exigirFechaPropia(call, fecha, hoy);
    exigirPlazoDeOficina(call, enviado);
    if (!esHora(hora)) throw new Refusal("invalid-argument", INVALID_REQUEST);
    const cerradoEn = await cierreCreible(call, opciones.cerradoEn);
    // `items` and `total` are taken out of `pedido` so that the spread below can't carry them as
    // sent; the checked `lineas` take their place.
    const { items = [], total, ...pedido } = enviado;
    const lineas = await revisarLineasEnviadas(call, {
      cliente,
      items,
      total,
      pedidoOrigenId: pedido.pedidoOrigenId,
      fechaHora: momentoDeVenta(
        { fecha, hora, cerradoEn },
        call.now,
        call.actor.holds("pedidos:editar_descuentos"),
      ),
    });

    // Numbering waits until client, dates and lines are accepted, so a request refused for those
    // never reaches it.
    const { facturaNum, numeraciones } = await numerarFactura(call);
    // Later spreads win: seller, lines and client data override the request, and the fixed fields
    // override them all. The payment name sent is put back after the client's data, unless empty.
    // `notas` and `comentario` get one text, and since `??` skips only null or undefined, an empty
    // `notas` still beats a filled `comentario`.
    const conDinero = await retenerDinero(call, null, {
      ...pedido,
      ...vendedor,
      ...lineas,
      ...(await datosDeCliente(call, cliente)),
      ...(pedido.formaDePagoNombre && { formaDePagoNombre: pedido.formaDePagoNombre }),
      id: randomUUID(),
      estado,
      fecha,
      hora,
      facturaNum,
      notas: pedido.notas ?? pedido.comentario ?? "",
      comentario: pedido.notas ?? pedido.comentario ?? "",
      creadoPorId: call.actor.userId,
      creadoPorNombre: call.actor.nombre,
      creadoPor: call.actor.nombre,
      appVersion: opciones.appVersion,
      ...(cerradoEn && { cerradoEn }),
      num_ediciones: 0,
      manifiestoId: "",
      entregadorAsignadoId: "",
    });
    const guardado = await guardarPedido(call, null, conDinero);
    return {
      pedidoId: guardado.id,
      numeroFactura: facturaNum,
      updatedAtMs: call.moment,
      fecha,
      numeraciones,
      ...(await dineroDePedido(call, guardado)),
      repetido: false,
    };
  },
});
