import type { Pedido } from "#domain/pedidos/pedido";
import type { Manifiesto, PedidoDeRuta } from "../../services";

/** A route small enough for a test. */

export function unManifiesto(campos: Partial<Manifiesto> = {}): Manifiesto {
  return { id: "m1", estado: "EN_CURSO", entregadorId: "carlos", pedidosIds: ["a", "b", "c"], ...campos };
}

/** Three units of rice and one of oil, 50,000 pesos; `version` tells its states apart. */
export function unPedidoDeRuta(id: string, campos: Partial<Pedido> = {}, version = 1): PedidoDeRuta {
  return {
    id,
    clienteId: `c-${id}`,
    clienteNombre: "",
    fecha: "2026-12-03",
    comentario: "",
    total: 50_000,
    estado: "EN RUTA",
    items: [
      { sku: "ARROZ", nombre: "Arroz", precio: 10_000, unidades: 3, subtotal: 30_000 },
      { sku: "ACEITE", nombre: "Aceite", precio: 20_000, unidades: 1, subtotal: 20_000 },
    ],
    updatedAt: { seconds: version, nanoseconds: 0 },
    ...campos,
  };
}
