import { sumarPesos } from "../dinero";
import { desglosarCobro } from "../entregas/recaudo";
import { aNumero } from "../numero";
import { RuleFailure } from "../ruleFailure";
import { plegarEstado } from "../texto";
import { conUnidades } from "./lineas";
import type { Pedido } from "./pedido";

type Reducido = Required<Pick<Pedido, "items" | "total" | "totalAntesSaldo" | "registroEntrega">> &
  Pick<Pedido, "fidelizacionRecompensa" | "descuentoFidelizacion">;

/**
 * An order that was delivered in part, invoiced for no more than what stayed with the client. What was due at the door
 * stays due, to the cent. Its delivery record shrinks with it: lines and record are paired by their position.
 */
export function reducirALoEntregado(pedido: Pedido): Reducido {
  const { items = [], registroEntrega: registro, fidelizacionRecompensa } = pedido;
  if (plegarEstado(pedido.estado) !== "PARCIAL" || !registro) {
    throw new RuleFailure("Solo se puede aprobar un pedido con entrega parcial.");
  }
  const { lineas, recompensa, total } = desglosarCobro({ ...pedido, saldoFavorAplicado: 0 }, registro.items);
  const pares = items.flatMap((linea, posicion) => {
    const entrega = registro.items[posicion];
    const entregada = aNumero(entrega?.cantidadEntregada);
    if (!entrega || entregada === 0) return [];
    return [
      {
        linea: { ...conUnidades(linea, entregada), subtotal: lineas[posicion] ?? 0 },
        entrega: { ...entrega, cantidadSolicitada: entregada, causaNovedad: "OK" as const },
      },
    ];
  });
  const entregadas = pares.map(({ linea }) => linea);
  return {
    items: entregadas,
    total: sumarPesos(entregadas.map(({ subtotal }) => subtotal)),
    totalAntesSaldo: total,
    registroEntrega: { ...registro, items: pares.map(({ entrega }) => entrega) },
    // Without the lines that didn't stay it might count for more.
    ...(fidelizacionRecompensa && {
      fidelizacionRecompensa: { ...fidelizacionRecompensa, tope: recompensa },
      descuentoFidelizacion: recompensa,
    }),
  };
}
