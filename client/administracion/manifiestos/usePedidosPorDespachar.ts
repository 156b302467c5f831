import { useEffect, useState } from "react";
import { getNetOrderTotal } from "#domain/dinero";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { backendDb } from "../../data";

export interface PedidoPorDespachar {
  id: string;
  factura: string;
  cliente: string;
  ciudad: string;
  fecha: string;
  total: number;
}

/** More than the largest routes of a day: whatever waits longer shows as these leave. */
const MAX_PEDIDOS = 500;

/** Without a network nothing fails: the question waits for it, and then is answered by itself. */
const SIN_RESPUESTA_MS = 10_000;

/** The invoiced orders that nobody delivers yet, as the server has them now: two offices must not send one twice. */
export function usePedidosPorDespachar() {
  const [pedidos, setPedidos] = useState<PedidoPorDespachar[] | null>(null);
  const [falla, setFalla] = useState(false);
  const [intento, setIntento] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt listens anew.
  useEffect(() => {
    setFalla(false);
    const espera = setTimeout(setFalla, SIN_RESPUESTA_MS, true);
    const dejar = backendDb.listen(
      {
        collection: "pedidos",
        filters: [{ field: "estado", operator: "in", value: ["FACTURADO", "NO ENTREGADO"] }],
        orderBy: { field: "fecha", direction: "desc" },
        limit: MAX_PEDIDOS,
      },
      ({ documents }) => {
        clearTimeout(espera);
        setFalla(false);
        setPedidos(documents.map(({ id, data }) => resumir(comoRegistro<Pedido>(id, data))));
      },
      (error) => {
        console.warn("[Manifiestos] No fue posible consultar los pedidos por despachar:", error);
        setFalla(true);
      },
    );
    return () => {
      clearTimeout(espera);
      dejar();
    };
  }, [intento]);
  return { pedidos, falla, reintentar: () => setIntento((anterior) => anterior + 1) };
}

function resumir(pedido: Pedido & { id: string }): PedidoPorDespachar {
  return {
    id: pedido.id,
    factura: pedido.facturaNum || pedido.id,
    cliente: pedido.clienteNombre || pedido.clienteId || "Sin cliente",
    ciudad: pedido.ciudad ?? "",
    fecha: pedido.fecha ?? "",
    total: getNetOrderTotal(pedido),
  };
}
