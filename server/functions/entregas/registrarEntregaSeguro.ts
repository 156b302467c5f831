/*
 * Takes the record of one visit, checks its shape, then checks it against the stored order, its
 * route and the accounts for collected money, and only then books it. The same schema serves
 * twice: content makes the fingerprint by which a repeated request is known, and run reads the
 * record that is booked. A repeat gets the earlier answer as long as that visit still stands;
 * otherwise it is refused, so nothing is booked twice.
 */
import { z } from "zod";
import { esImporte } from "#domain/dinero";
import { CAUSAS_NOVEDAD } from "#domain/entregas/novedades";
import {
  comprobarPedidoEnRuta,
  comprobarRegistroEntrega,
  huellaDeEntrega,
  registroParaGuardar,
} from "#domain/entregas/registroRecibido";
import { esRegistro } from "#domain/registro";
import { METODOS_DE_COBRO, porMedio } from "#domain/tesoreria/medios";
import { aTexto } from "#domain/texto";
import { Refusal } from "../../refusal";
import { avisarAverias } from "../../steps/averias";
import { asentarEntrega } from "../../steps/entregas";
import { leerManifiesto } from "../../steps/manifiestos";
import { leerPedido } from "../../steps/pedidos";
import { cuentasDeRecaudo } from "../../steps/tesoreria";
import { type Call, defineFunction, INVALID_REQUEST, readPayload } from "../function";
import { sinNulos } from "../payload";

const NO_VALIDO = "El registro de entrega no es válido.";
/**
 * A missing text becomes an empty one and a missing price 0, but quantities, amounts and the score
 * have no default: without them the record is refused.
 */
const texto = z.string(NO_VALIDO).default("");
const numero = z.number(NO_VALIDO);
const importe = numero.refine((valor) => esImporte(valor), NO_VALIDO);

/**
 * sinNulos goes over the raw value before the schema sees it, so the defaults below apply to its
 * result.
 */
const entregaSchema = z.preprocess(
  sinNulos,
  z.object(
    {
      pedidoId: z.string(NO_VALIDO).min(1, NO_VALIDO),
      clienteId: texto,
      clienteNombre: texto,
      entregadorId: texto,
      entregadorNombre: texto,
      fecha: texto,
      items: z.array(
        z.object(
          {
            sku: texto,
            nombre: texto,
            presentacion: texto,
            cantidadSolicitada: numero,
            cantidadEntregada: numero,
            precio: numero.default(0),
            causaNovedad: z.enum(CAUSAS_NOVEDAD, NO_VALIDO),
            observacion: z.string(NO_VALIDO).optional(),
          },
          NO_VALIDO,
        ),
        NO_VALIDO,
      ),
      npsScore: z.int(NO_VALIDO).min(0, NO_VALIDO).max(5, NO_VALIDO),
      estadoFinal: z.enum(["ENTREGADO_TOTAL", "ENTREGADO_PARCIAL", "RECHAZADO", "NO_ENTREGADO"], NO_VALIDO),
      observaciones: texto,
      recaudo: z.object(
        {
          monto: importe,
          metodo: z.enum([...METODOS_DE_COBRO, "MIXTO", "NO_PAGO"], NO_VALIDO),
          banco: z.string(NO_VALIDO).optional(),
          ...porMedio("cuentaUsada", () => texto),
          ...porMedio("monto", () => importe),
        },
        NO_VALIDO,
      ),
      createdAt: z.null().default(null),
    },
    NO_VALIDO,
  ),
);

/**
 * Books what a delivery person did at a client's door. His panel keeps one request id for an order until something
 * comes through, also when he corrects himself in between: only the same goods and money are the same request.
 */
export const registrarEntregaSeguro = defineFunction({
  name: "registrarEntregaSeguro",
  permission: ["entregas:registrar"],
  permissionMessage: "No tienes permiso para registrar entregas.",
  payload: z.object({
    // An application from before there was a version sends none, and is told to update.
    versionTesoreria: z.unknown().optional(),
    entrega: z.unknown().optional(),
    requestId: z.string().optional(),
  }),
  // entrega is unchecked here and may be anything, hence the guard before its order id is read. A
  // malformed one is refused later, in run.
  needs: ({ entrega }) => [
    { collection: "pedidos", ids: [esRegistro(entrega) ? aTexto(entrega.pedidoId) : ""] },
  ],
  // The fingerprint is taken from the parsed record, so a field left out and the same field sent
  // with its default count alike. A record that doesn't parse gives null instead of an error,
  // which leaves the refusal to run.
  content({ entrega }) {
    const leida = entregaSchema.safeParse(entrega);
    return leida.success ? huellaDeEntrega(leida.data) : null;
  },
  // Both conditions are needed. Other goods or money under the same request id are a different
  // delivery, and an earlier visit that was undone can't answer for a new one.
  async repeated(call, _solicitud, { sameContent, respuesta }) {
    if (sameContent && (await sigueEnPie(call, respuesta.registroEntregaId))) {
      return { ...respuesta, repetido: true };
    }
    throw new Refusal(
      "already-exists",
      "Este pedido ya tiene otra entrega registrada. Revisa su estado en la ruta.",
    );
  },
  async run(call, { versionTesoreria, entrega, requestId }) {
    // Comes before the record is read, so an old application is told to update and not that its
    // record is invalid.
    if (versionTesoreria !== 1) {
      throw new Refusal("failed-precondition", "Actualiza la aplicación para registrar entregas.");
    }
    // The schema lets the id be absent so that the version is judged first; without an id a repeat
    // could not be recognised.
    if (!requestId) throw new Refusal("invalid-argument", INVALID_REQUEST);
    const registro = readPayload(entregaSchema, entrega);
    const pedido = await leerPedido(call, registro.pedidoId);
    if (!pedido) throw new Refusal("not-found", "No encontramos este pedido.");
    const { userId, nombre } = call.actor;
    // The route is read from the order as stored, not from what the panel sent, so an order moved
    // meanwhile is judged by where it is now.
    comprobarPedidoEnRuta(pedido, await leerManifiesto(call, pedido.manifiestoId), userId, registro);
    comprobarRegistroEntrega(registro, pedido, await cuentasDeRecaudo(call));

    const guardado = registroParaGuardar(registro, pedido, nombre);
    const { registroId } = await asentarEntrega(call, pedido, pedido, guardado, { exigirExistencias: false });
    await avisarAverias(call, guardado, pedido);
    return { registroEntregaId: registroId, updatedAtMs: call.moment, repetido: false };
  },
});

/** The office may have undone a visit, or sent the order out again on another route: then it says nothing of the next one. */
async function sigueEnPie(call: Call, registroId: string): Promise<boolean> {
  // A visit or order that no longer exists ends in false. So does an order visited on one route
  // and now on another: the route noted in the visit no longer matches the order's.
  const visita = await call.get("registros_entregas", registroId);
  const pedido = await leerPedido(call, aTexto(visita?.pedidoId));
  return pedido?.registroEntrega?.id === registroId && pedido.manifiestoId === visita?.manifiestoId;
}
