import { plazoPropio } from "#domain/cartera/facturaCredito";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { type Pedido, vendedorDePedido } from "#domain/pedidos/pedido";
import { categoryOfRole } from "#domain/permisos/roles";
import { comoRegistro } from "#domain/registro";
import type { Dia } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import type { Call } from "../function";

/** An order may also belong to a kind of work in place of a person. */
const VENDEDORES_FIJOS: readonly string[] = ["vendedor", "mercaderista", "administrativo"];

type Vendedor = Required<Pick<Pedido, "vendedorId" | "vendedorNombre">>;

/** The seller that a new order belongs to: whoever makes it, unless somebody of the office names another. */
export async function vendedorDePedidoNuevo(call: Call, pedido: Partial<Vendedor>): Promise<Vendedor> {
  const { userId } = call.actor;
  const vendedorId = pedido.vendedorId || userId;
  if (vendedorId !== userId && vendeSoloLoSuyo(call)) {
    throw new Refusal("permission-denied", "Solo puedes crear pedidos a tu nombre.");
  }
  return vendedorElegido(call, vendedorId);
}

async function vendedorElegido(call: Call, vendedorId: string): Promise<Vendedor> {
  if (VENDEDORES_FIJOS.includes(vendedorId)) return { vendedorId, vendedorNombre: vendedorId };
  const usuario = await call.get("usuarios", vendedorId);
  if (!usuario) throw new Refusal("invalid-argument", "El vendedor seleccionado no existe.");
  return { vendedorId, vendedorNombre: resolveUserDisplayName(comoRegistro<Usuario>(vendedorId, usuario)) };
}

/** Sellers and merchandisers change no orders but their own. */
export function exigirPedidoPropio(call: Call, pedido: Pedido): void {
  if (!vendeSoloLoSuyo(call) || vendedorDePedido(pedido) === call.actor.userId) return;
  throw new Refusal("permission-denied", "Solo puedes editar tus propios pedidos.");
}

/** The day of an order decides which month's quota it counts for: whoever is paid by that doesn't choose it. */
export function exigirFechaPropia(call: Call, fecha: Dia, suya: Dia): void {
  if (fecha === suya || !vendeSoloLoSuyo(call)) return;
  throw new Refusal("permission-denied", "Solo la oficina puede ponerle otra fecha a un pedido.");
}

/** How long a client may take to pay is agreed with the office. What it gave an order stays, whoever sends it again. */
export function exigirPlazoDeOficina(call: Call, pedido: Pedido, antes: Pedido = {}): void {
  if (!vendeSoloLoSuyo(call) || plazoPropio({ ...antes, ...pedido }) === plazoPropio(antes)) return;
  throw new Refusal("permission-denied", "Solo la oficina le da a un pedido un plazo de crédito propio.");
}

function vendeSoloLoSuyo({ actor }: Call): boolean {
  return ["vendedor", "mercaderista"].includes(categoryOfRole(actor.rol));
}
