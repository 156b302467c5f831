import { sameValue } from "#domain/documents";
import { claseDeLinea } from "#domain/pedidos/lineas";
import type { LineaPedido } from "#domain/pedidos/pedido";
import type { EditorPedido } from "../propiedades";
import type { CondicionesPedido, LoDeUnCliente } from "./contrato";

type Editor = Pick<
  EditorPedido,
  "editingPedidoClienteId" | "ordenActual" | "condicionesPedido" | "deOtrosClientes"
>;

/**
 * The order for another client, with its lines at his prices. Credit, a reward and what comes back are nothing to him:
 * they wait for their own client, who may have been the right one after all. As long as nothing else was changed, he finds
 * all of it as it was.
 */
export function conOtroCliente(
  { editingPedidoClienteId: anterior, ordenActual, condicionesPedido, deOtrosClientes }: Editor,
  codigo: string,
  repreciadas: readonly LineaPedido[],
): Editor {
  const { suyas, deTodos } = repartir(condicionesPedido);
  const vendidas = repreciadas.filter(esVenta);
  const { [codigo]: guardado, ...otros } = deOtrosClientes;
  return {
    editingPedidoClienteId: codigo,
    ordenActual: guardado ? alVolver(guardado, ordenActual, vendidas) : vendidas,
    condicionesPedido: { ...deTodos, ...(guardado?.condiciones ?? SIN_NADA) },
    deOtrosClientes: anterior
      ? { ...otros, [anterior]: { condiciones: suyas, lineas: ordenActual, siguieron: vendidas } }
      : otros,
  };
}

/** A stored order has to hear that it has none of them any more. */
const SIN_NADA: CondicionesPedido = {
  creditoUsar: false,
  creditoModalidad: "PLAZO_CLIENTE",
  fidelizacionCupon: "",
  fidelizacionRecompensa: null,
  pedidoOrigenId: "",
};

function repartir({
  creditoUsar,
  creditoModalidad,
  creditoPlazoDias,
  fidelizacionCupon,
  fidelizacionRecompensa,
  pedidoOrigenId,
  ...deTodos
}: CondicionesPedido) {
  const credito = { creditoUsar, creditoModalidad, creditoPlazoDias };
  return { suyas: { ...credito, fidelizacionCupon, fidelizacionRecompensa, pedidoOrigenId }, deTodos };
}

function alVolver(
  { lineas, siguieron }: LoDeUnCliente,
  ahora: readonly LineaPedido[],
  vendidas: readonly LineaPedido[],
): readonly LineaPedido[] {
  if (sameValue(ahora, siguieron)) return lineas;
  return [...vendidas, ...lineas.filter((linea) => !esVenta(linea))];
}

const esVenta = (linea: LineaPedido) => claseDeLinea(linea) === "venta";
