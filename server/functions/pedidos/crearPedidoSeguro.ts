import { randomUUID } from "node:crypto";
import { z } from "zod";
import { type Cliente, esContactoProveedor } from "#domain/clientes/cliente";
import { ESTADOS_INICIALES } from "#domain/pedidos/estados";
import { leerEstadoPedido } from "#domain/pedidos/pedido";
import { isOfficeRole } from "#domain/permisos/roles";
import { comoRegistro } from "#domain/registro";
import { primerTexto } from "#domain/texto";
import { diaEnBogota, esDia, esHora, horaEnBogota } from "#domain/tiempo";
import type { VisitaCliente } from "#domain/visitas/registros";
import { esNoVenta, esVisitaCancelada } from "#domain/visitas/visita";
import { Refusal } from "../../refusal";
import { revisarLineasEnviadas } from "../../steps/lineas";
import { numerarFactura } from "../../steps/numeracion";
import { dineroDePedido, guardarPedido, retenerDinero } from "../../steps/pedidos";
import { type Call, defineFunction, INVALID_REQUEST } from "../function";
import { pedidoSchema, SONDEO_DE_CAMBIO, sinNulos } from "./solicitud";
import { vendedorDelPedido } from "./vendedor";

const texto = z.string().optional();

/** Makes an order, which is also its invoice: with its number, its goods taken from stock and its money held. */
export const crearPedidoSeguro = defineFunction({
  name: "crearPedidoSeguro",
  payload: z.object({
    pedido: pedidoSchema,
    opciones: z.preprocess(
      sinNulos,
      z.object({
        requestId: texto,
        vendedorId: texto,
        vendedorNombre: texto,
        appVersion: texto,
        validarCambioRelacionado: z.boolean().optional(),
      }),
    ),
  }),
  async run(call, { pedido: enviado, opciones }) {
    if (opciones.validarCambioRelacionado) return SONDEO_DE_CAMBIO;
    call.actor.require(["pedidos:crear"]);
    if (!opciones.requestId) throw new Refusal("invalid-argument", INVALID_REQUEST);
    const vendedor = await vendedorDelPedido(call, {
      vendedorId: opciones.vendedorId ?? enviado.vendedorId,
      vendedorNombre: opciones.vendedorNombre ?? enviado.vendedorNombre,
    });
    const cliente = await clienteFacturable(call, enviado.clienteId ?? "");
    const estado = leerEstadoPedido(enviado.estado ?? "FACTURADO");
    if (!estado || !ESTADOS_INICIALES.includes(estado)) {
      throw new Refusal("invalid-argument", "Debes seleccionar un estado válido.");
    }
    const fecha = enviado.fecha ?? diaEnBogota(call.moment);
    const hora = enviado.hora ?? horaEnBogota(call.moment);
    if (!esDia(fecha) || !esHora(hora)) throw new Refusal("invalid-argument", INVALID_REQUEST);
    const { items = [], total, clienteNombre: _mostrado, ...pedido } = enviado;
    const lineas = await revisarLineasEnviadas(call, { cliente, fecha, items, total });

    const { facturaNum, numeraciones } = await numerarFactura(call);
    const conDinero = await retenerDinero(call, null, {
      ...pedido,
      ...vendedor,
      ...lineas,
      ...deCliente(cliente),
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
      num_ediciones: 0,
      manifiestoId: "",
      entregadorAsignadoId: "",
    });
    const guardado = await guardarPedido(call, null, conDinero);
    return {
      pedidoId: guardado.id,
      numeroFactura: facturaNum,
      updatedAtMs: call.moment,
      numeraciones,
      ...(await dineroDePedido(call, guardado)),
      repetido: false,
    };
  },
});

async function clienteFacturable(call: Call, clienteId: string): Promise<Cliente & { id: string }> {
  const guardado = clienteId ? await call.get("clientes", clienteId) : null;
  if (!guardado) throw new Refusal("not-found", "No se encontró el cliente seleccionado.");
  const cliente = comoRegistro<Cliente>(clienteId, guardado);
  if (cliente.activo === false || esContactoProveedor(cliente)) {
    throw new Refusal("failed-precondition", "El cliente no está disponible para facturar.");
  }
  if (!isOfficeRole({ ...call.actor.rol, id: call.actor.roleId })) await exigirSinNoVenta(call, clienteId);
  return cliente;
}

/** Whoever notes that a client bought nothing can't sell to him the same day. */
async function exigirSinNoVenta(call: Call, clienteId: string): Promise<void> {
  const visitas = await call.query({
    collection: "clientes_visitas",
    filters: [
      { field: "fecha", operator: "==", value: diaEnBogota(call.moment) },
      { field: "clienteCodigo", operator: "==", value: clienteId },
    ],
  });
  const sinVenta = visitas
    .map(({ id, data }) => comoRegistro<VisitaCliente>(id, data))
    .some((visita) => esNoVenta(visita) && !esVisitaCancelada(visita));
  if (!sinVenta) return;
  throw new Refusal(
    "failed-precondition",
    "Este cliente tiene una 'No Venta' registrada hoy. No le puedes facturar. Contacta al administrador si necesitas crear un pedido.",
  );
}
