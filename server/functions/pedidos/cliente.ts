import { type Cliente, esSoloContacto, nombreALaVista, seLeVende } from "#domain/clientes/cliente";
import { recordsIn } from "#domain/documents";
import { soloDevuelve } from "#domain/pedidos/lineas";
import type { LineaPedido, Pedido } from "#domain/pedidos/pedido";
import { isOfficeRole } from "#domain/permisos/roles";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { diaEnBogota } from "#domain/tiempo";
import type { VisitaCliente } from "#domain/visitas/registros";
import { impideVenderle } from "#domain/visitas/visita";
import { Refusal } from "../../refusal";
import { visitasDelDia } from "../../steps/visitas";
import type { Call } from "../function";

/** The client that an order with these lines is made for. Who is switched off buys nothing, but may give back what he has. */
export async function clienteFacturable(
  call: Call,
  clienteId: string,
  lineas: readonly LineaPedido[] = [],
): Promise<Cliente & { id: string }> {
  const guardado = clienteId ? await call.get("clientes", clienteId) : null;
  if (!guardado) throw new Refusal("not-found", "No se encontró el cliente seleccionado.");
  const cliente = comoRegistro<Cliente>(clienteId, guardado);
  exigirQuePuedaComprar(cliente, lineas);
  return cliente;
}

/** What was taken back of him doesn't become a sale afterwards. */
export function exigirQuePuedaComprar(cliente: Cliente, lineas: readonly LineaPedido[]): void {
  if (seLeVende(cliente) || (!esSoloContacto(cliente) && soloDevuelve(lineas))) return;
  throw new Refusal("failed-precondition", "El cliente no está disponible para facturar.");
}

/** What an order takes over from its client; his form of payment also by name, which outlives the company's list. */
export async function datosDeCliente(call: Call, cliente: Cliente & { id: string }) {
  const { id, canal = "", ciudad = "", ruta = "", zona = "", forma_de_pago_id = "" } = cliente;
  const formas = recordsIn((await call.get("configuracion", "maestroFormasPago"))?.items);
  const forma = formas.find((una) => aTexto(una.id) === forma_de_pago_id);
  return {
    clienteId: id,
    clienteNombre: nombreALaVista(cliente, id),
    canal,
    ciudad,
    ruta,
    zona,
    forma_de_pago_id,
    formaDePagoNombre: aTexto(forma?.nombre),
  } satisfies Partial<Pedido>;
}

const NO_VENTA_HOY =
  "Este cliente tiene una 'No Venta' registrada hoy. No le puedes facturar. Contacta al administrador si necesitas crear un pedido.";

/** Who notes that a client bought nothing can't sell to him the same day; his colleagues and the office can. */
export async function exigirSinNoVenta(call: Call, clienteId: string): Promise<void> {
  if (isOfficeRole(call.actor.rol)) return;
  const visitas = await call.query(visitasDelDia(clienteId, diaEnBogota(call.now)));
  const sinVenta = visitas
    .map(({ id, data }) => comoRegistro<VisitaCliente>(id, data))
    .some((visita) => impideVenderle(visita, call.actor.userId));
  if (sinVenta) throw new Refusal("failed-precondition", NO_VENTA_HOY);
}
