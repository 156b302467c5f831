import { cents, sumarPesos } from "../dinero";
import { calcularTotalACobrar } from "../entregas/recaudo";
import { aNumero, redondearUnidades } from "../numero";
import { RuleFailure } from "../ruleFailure";
import { plegarEstado } from "../texto";
import type { LineaPedido, Pedido } from "./pedido";

/**
 * An order that was delivered in part, invoiced for no more than what stayed with the client. Its delivery record shrinks
 * with it: lines and record are paired by their position.
 */
export function reducirALoEntregado(
  pedido: Pedido,
): Required<Pick<Pedido, "items" | "total" | "totalAntesSaldo" | "registroEntrega">> {
  const { items = [], registroEntrega: registro } = pedido;
  if (plegarEstado(pedido.estado) !== "PARCIAL" || !registro) {
    throw new RuleFailure("Solo se puede aprobar un pedido con entrega parcial.");
  }
  const pares = items.flatMap((linea, posicion) => {
    const entrega = registro.items[posicion];
    const entregada = aNumero(entrega?.cantidadEntregada);
    if (!entrega || entregada === 0) return [];
    return [
      {
        linea: conUnidades(linea, entregada),
        entrega: { ...entrega, cantidadSolicitada: entregada, causaNovedad: "OK" as const },
      },
    ];
  });
  const entregadas = pares.map(({ linea }) => linea);
  return {
    items: entregadas,
    total: sumarPesos(entregadas.map(({ subtotal }) => subtotal)),
    // What was due at the door stays due, with the reward as it counted there.
    totalAntesSaldo: calcularTotalACobrar({ ...pedido, saldoFavorAplicado: 0 }, registro.items),
    registroEntrega: { ...registro, items: pares.map(({ entrega }) => entrega) },
  };
}

function conUnidades(linea: LineaPedido, unidades: number): LineaPedido {
  const parte = unidades / linea.unidades;
  const { cambioRecibido } = linea;
  return {
    ...linea,
    unidades,
    qty: unidades,
    subtotal: cents(linea.subtotal * parte),
    ...(cambioRecibido && {
      cambioRecibido: { ...cambioRecibido, unidades: redondearUnidades(cambioRecibido.unidades * parte) },
    }),
  };
}
