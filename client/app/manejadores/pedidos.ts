/*
 * Changes the state of an order by hand and deletes orders, one or several, on behalf of the list.
 * Each operation first reads the order through leerPedido and hands that reading to the service
 * that changes or deletes it. Refusals of a state change and of a bulk deletion are thrown to the
 * caller, while a single deletion reports its own outcome, because it runs after the person has
 * confirmed.
 */
import { exigirEstadoNuevo } from "#domain/pedidos/cambios";
import { efectoEnInventario } from "#domain/pedidos/inventarioFuera";
import { estadoDePedido, type Pedido } from "#domain/pedidos/pedido";
import { plegarEstado } from "#domain/texto";
import { actualizarEstadoPedido, eliminarPedido } from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showConfirm, showSuccess } from "../../ui/notifier";
import { pedidosDelDispositivo } from "../conexiones/historia";
import { raiz } from "../estado/raiz";
import type { ManejadoresPedidos } from "./contrato";
import { leerPedido } from "./pedidoLocal";
import { avisarNoEliminado } from "./rechazo";

type ManejadoresDeLista = Pick<
  ManejadoresPedidos,
  "onUpdatePedidoStatus" | "onDeletePedido" | "onDeletePedidos"
>;

/** What a change of state did to stock: for the order's log, and for whoever made it. */
const INVENTARIO = {
  ADD: ["reintegro", " Inventario reintegrado."],
  SUBTRACT: ["descuento", " Inventario disminuido."],
  NONE: ["sin ajuste", ""],
} as const;

/** What the office does to orders from their list. */
export const manejadoresPedidos: ManejadoresDeLista = {
  // manifiestoId is split off because it belongs in camposAdicionales; the rest of the agreement
  // goes in beside motivo.
  async onUpdatePedidoStatus(id, estado, comentario, recaudo, { manifiestoId, ...acuerdo } = {}) {
    // Checked first because leerPedido also gives null here, which would read as a missing order.
    if (pedidosDelDispositivo(raiz()).estado === "no-los-ve") {
      throw new Error(
        "Los pedidos locales todavía no están disponibles para esta sesión. Actualiza la lista y reintenta.",
      );
    }
    const pedido = await leerPedido(id);
    if (!pedido) {
      throw new Error(
        `El detalle local del pedido ${id} no está disponible. Actualiza la lista y reintenta.`,
      );
    }
    const actual = plegarEstado(estadoDePedido(pedido));
    // Throws for a blank state or the one the order already has, so those reasons come before the
    // missing comment.
    const destino = exigirEstadoNuevo(pedido, estado);
    const motivo = comentario.trim();
    if (motivo === "") throw new Error("El cambio de estado manual requiere comentario obligatorio.");

    // For ADD, movimiento is "reintegro" for the log and efecto " Inventario reintegrado." for the
    // message. The leading space lets efecto follow the sentence directly, and for NONE it is
    // empty.
    const [movimiento, efecto] = INVENTARIO[efectoEnInventario(pedido, destino)];
    const anula = destino === "ANULADO";
    const gestion = anula ? "Anulación manual" : "Cambio manual de estado";
    await actualizarEstadoPedido(
      id,
      destino,
      {
        ...(destino === "ENTREGADO" && { recaudo }),
        ...acuerdo,
        motivo,
        auditoria: {
          origen: "CAMBIO_ESTADO_PEDIDO",
          accion: "CAMBIO_ESTADO_MANUAL",
          detalleGestion: `${gestion} con comentario: ${motivo} | Inventario: ${movimiento}`,
        },
        camposAdicionales: {
          comentarioCambioEstadoManual: motivo,
          ...(anula && { novedadObservacion: motivo }),
          ...(manifiestoId !== undefined && { manifiestoId }),
        },
      },
      pedido,
    );
    showSuccess(`Estado del pedido ${numeroDe(pedido)} cambiado de "${actual}" a "${destino}".${efecto}`);
    return true;
  },

  async onDeletePedido(id) {
    const pedido = await leerPedido(id);
    if (!pedido) throw noEncontrado(id);
    const numero = numeroDe(pedido);
    // Handles its own errors: the confirmation doesn't wait for it, so a rejection would reach
    // nobody.
    const eliminar = async () => {
      try {
        await eliminarPedido(pedido);
        showSuccess("PEDIDO_ELIMINADO_EXITO", [numero]);
      } catch (error) {
        avisarNoEliminado("PEDIDO_ELIMINAR_ERROR", error);
      }
    };
    showConfirm("PEDIDO_ELIMINAR_CONFIRMAR", () => void eliminar(), [numero]);
  },

  async onDeletePedidos(pedidos) {
    // Trimmed before the Set, so that " P1 " and "P1" count as one: ["P1", " P1 ", ""] becomes
    // ["P1"].
    const ids = [...new Set(pedidos.map((id) => id.trim()))].filter((id) => id !== "");
    // All are read before the first deletion; a read that fails rejects the whole request with
    // nothing deleted.
    const leidos = await Promise.all(ids.map(async (id) => ({ id, pedido: await leerPedido(id) })));
    const fallos: string[] = [];
    // One after another: the person is told exactly which ones have gone.
    for (const { id, pedido } of leidos) {
      try {
        // Thrown inside the try, so a missing order counts among the failures and the rest still
        // get their turn.
        if (!pedido) throw noEncontrado(id);
        await eliminarPedido(pedido);
      } catch (error) {
        fallos.push(`${pedido ? numeroDe(pedido) : id}: ${mensajeDeError(error)}`);
      }
    }
    if (fallos.length === 0) return;
    const eliminados = ids.length - fallos.length;
    throw new Error(
      `Se eliminaron ${eliminados} de ${ids.length} pedidos. No eliminados: ${fallos.slice(0, 5).join("; ")}`,
    );
  },
};

function numeroDe({ id, facturaNum }: Pedido & { id: string }): string {
  // With ||, an empty invoice number gives way to the id as well.
  return facturaNum || id;
}

function noEncontrado(id: string): Error {
  return new Error(`No se encontró el pedido V2 ${id}.`);
}
