import { z } from "zod";
import type { Cliente } from "#domain/clientes/cliente";
import { exigirEditable, exigirVersiones } from "#domain/pedidos/cambios";
import { diaDePedido, type LineaPedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { esDia, esHora } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { revisarLineasEnviadas } from "../../steps/lineas";
import {
  dineroDePedido,
  guardarPedido,
  leerPedido,
  type PedidoGuardado,
  retenerDinero,
} from "../../steps/pedidos";
import { type Call, defineFunction, INVALID_REQUEST, readPayload } from "../function";
import { sinNulos } from "../payload";
import { clienteFacturable, datosDeCliente } from "./cliente";
import { CAMBIO_RELACIONADO, type CambiosSolicitados, cambiosSchema, esSondeoDeCambio } from "./solicitud";
import { exigirPedidoPropio, vendedorDePedidoNuevo } from "./vendedor";

const solicitudSchema = z.object({
  pedidoId: z.string(),
  patch: cambiosSchema,
  opciones: z.preprocess(
    sinNulos,
    z.object({
      expectedUpdatedAtMs: z.number(),
      expectedNumEdiciones: z.number().optional(),
      expectedSyncV2VersionMs: z.number().optional(),
      cambioRelacionadoVersion: z.number().optional(),
    }),
  ),
});

/** Changes what an order sells, to whom and how it is paid. Its number and its maker stay. */
export const editarPedidoSeguro = defineFunction({
  name: "editarPedidoSeguro",
  payload: z.unknown(),
  async run(call, solicitud) {
    if (esSondeoDeCambio(solicitud)) return CAMBIO_RELACIONADO;
    call.actor.require(["pedidos:editar"]);
    const { pedidoId, patch, opciones } = readPayload(solicitudSchema, solicitud);
    const antes = await leerPedido(call, pedidoId);
    if (!antes) throw new Refusal("not-found", "Pedido no encontrado.");
    exigirPedidoPropio(call, antes);
    exigirVersiones(antes, opciones);
    exigirEditable(antes);
    exigirCambioRelacionado(patch.items, opciones.cambioRelacionadoVersion);

    const solicitado = await aplicarCambios(call, antes, patch);
    const conDinero = await retenerDinero(call, antes, solicitado);
    const guardado = await guardarPedido(call, antes, conDinero);
    return {
      pedidoId,
      updatedAtMs: call.moment,
      num_ediciones: guardado.num_ediciones,
      ...(await dineroDePedido(call, guardado)),
    };
  },
});

/** An older page would have the returned product vanish. */
function exigirCambioRelacionado(items: readonly LineaPedido[] = [], version?: number): void {
  if (version === CAMBIO_RELACIONADO.cambioRelacionadoVersion) return;
  if (!items.some((linea) => linea.cambioRecibido)) return;
  throw new Refusal(
    "failed-precondition",
    "No se guardó la factura. El servidor debe habilitar el cambio relacionado antes de registrar esta operación.",
  );
}

async function aplicarCambios(
  call: Call,
  antes: PedidoGuardado,
  patch: CambiosSolicitados,
): Promise<PedidoGuardado> {
  const { items, total, vendedorId, vendedorNombre: _nombre, clienteId = "", ...cambios } = patch;
  const otroCliente = clienteId !== "" && clienteId !== antes.clienteId;
  const cliente = otroCliente
    ? await clienteFacturable(call, clienteId)
    : comoRegistro<Cliente>(clienteId, (await call.get("clientes", antes.clienteId ?? "")) ?? {});
  const fecha = cambios.fecha ?? diaDePedido(antes).slice(0, 10);
  if ((cambios.fecha && !esDia(fecha)) || (cambios.hora && !esHora(cambios.hora))) {
    throw new Refusal("invalid-argument", INVALID_REQUEST);
  }
  const comentario = cambios.notas ?? cambios.comentario;
  return {
    ...antes,
    ...cambios,
    ...(comentario === undefined ? {} : { notas: comentario, comentario }),
    ...(otroCliente ? datosDeCliente(cliente) : { clienteNombre: antes.clienteNombre }),
    ...(vendedorId && vendedorId !== antes.vendedorId
      ? await vendedorDePedidoNuevo(call, { vendedorId })
      : {}),
    ...(items &&
      (await revisarLineasEnviadas(call, { cliente, fecha, items, total, anteriores: antes.items }))),
    num_ediciones: (antes.num_ediciones ?? 0) + 1,
  };
}
