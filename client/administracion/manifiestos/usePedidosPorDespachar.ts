import { useEffect, useMemo, useState } from "react";
import { getNetOrderTotal } from "#domain/dinero";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { backendDb } from "../../data";
import { usePedidosDelDispositivo } from "../../data/pedidos";

export interface PedidoPorDespachar {
  id: string;
  factura: string;
  cliente: string;
  ciudad: string;
  fecha: string;
  total: number;
  /** The route that it came back from, while that isn't closed: until then no other may take it. */
  rutaSinCerrar?: string | undefined;
}

/** More than the largest routes of a day: whatever waits longer shows as these leave. */
const MAX_PEDIDOS = 500;

/** Without a network nothing fails: the question waits for it, and then is answered by itself. */
const SIN_RESPUESTA_MS = 10_000;

/** The invoiced orders that nobody delivers yet, as the server has them now: two offices must not send one twice. */
export function usePedidosPorDespachar() {
  const [guardados, setGuardados] = useState<readonly (Pedido & { id: string })[] | null>(null);
  const [falla, setFalla] = useState(false);
  const [intento, setIntento] = useState(0);
  const sinAcceso = usePedidosDelDispositivo().estado === "no-los-ve";

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt listens anew.
  useEffect(() => {
    setFalla(false);
    if (sinAcceso) return;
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
        setGuardados(documents.map(({ id, data }) => comoRegistro<Pedido>(id, data)));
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
  }, [intento, sinAcceso]);
  const rutas = useRutasSinCerrar();
  const pedidos = useMemo(
    () => guardados?.map((pedido) => resumir(pedido, rutas.get(pedido.manifiestoId ?? ""))) ?? null,
    [guardados, rutas],
  );
  return { pedidos, falla, sinAcceso, reintentar: () => setIntento((anterior) => anterior + 1) };
}

const NINGUNA: ReadonlyMap<string, string> = new Map();

/** The numbers of the routes that still run. Who can't hear of them hears it from the server when he sends a route. */
function useRutasSinCerrar(): ReadonlyMap<string, string> {
  const [rutas, setRutas] = useState(NINGUNA);
  useEffect(
    () =>
      backendDb.listen(
        {
          collection: "manifiestos_entrega",
          filters: [{ field: "estado", operator: "in", value: ["ASIGNADO", "EN_CURSO"] }],
        },
        ({ documents }) =>
          setRutas(new Map(documents.map(({ id, data }) => [id, aTexto(data.numeroManifiesto) || id]))),
        (error) => console.warn("[Manifiestos] No fue posible consultar las rutas sin cerrar:", error),
      ),
    [],
  );
  return rutas;
}

function resumir(pedido: Pedido & { id: string }, rutaSinCerrar: string | undefined): PedidoPorDespachar {
  return {
    id: pedido.id,
    factura: pedido.facturaNum || pedido.id,
    cliente: pedido.clienteNombre || pedido.clienteId || "Sin cliente",
    ciudad: pedido.ciudad ?? "",
    fecha: pedido.fecha ?? "",
    total: getNetOrderTotal(pedido),
    rutaSinCerrar,
  };
}
