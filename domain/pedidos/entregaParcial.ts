import { sumarPesos } from "../dinero";
import { desglosarCobro } from "../entregas/recaudo";
import { aNumero } from "../numero";
import { RuleFailure } from "../ruleFailure";
import { plegarEstado } from "../texto";
import { conUnidades, seCorrige } from "./lineas";
import type { Pedido } from "./pedido";
import { comoSeCobran } from "./reparto";

type Reducido = Required<Pick<Pedido, "items" | "total" | "totalAntesSaldo" | "registroEntrega">> &
  Pick<Pedido, "fidelizacionRecompensa" | "descuentoFidelizacion">;

/** An order that was delivered in part, as the office approves it. */
export function reducirALoEntregado(pedido: Pedido): Reducido {
  const { estado, registroEntrega: registro } = pedido;
  if (plegarEstado(estado) !== "PARCIAL" || !registro) {
    throw new RuleFailure("Solo se puede aprobar un pedido con entrega parcial.");
  }
  return facturarLoEntregado(pedido, registro);
}

/**
 * An order invoiced for no more than what this record of its visit says that stayed with the client. What was due at the
 * door stays due, to the cent. The record shrinks with it: lines and record are paired by their position.
 */
export function facturarLoEntregado(pedido: Pedido, registro: Reducido["registroEntrega"]): Reducido {
  const { fidelizacionRecompensa } = pedido;
  const items = comoSeCobran(pedido.items ?? [], registro.items);
  const { lineas, recompensa, total } = desglosarCobro({ ...pedido, saldoFavorAplicado: 0 }, registro.items);
  const pares = items.flatMap((linea, posicion) => {
    const entrega = registro.items[posicion];
    const entregada = aNumero(entrega?.cantidadEntregada);
    if (!entrega || entregada === 0) return [];
    const { facturadas: antes, ...suya } = entrega;
    const facturadas = Math.max(antes ?? 0, linea.unidades);
    const seEntrego = { ...suya, cantidadSolicitada: entregada, causaNovedad: "OK" as const };
    return [
      {
        linea: { ...conUnidades(linea, entregada), subtotal: lineas[posicion] ?? 0 },
        entrega: entregada > 0 && facturadas > entregada ? { ...seEntrego, facturadas } : seEntrego,
      },
    ];
  });
  const entregadas = pares.map(({ linea }) => linea);
  const quitadas = items.flatMap((linea, posicion) => {
    const entrega = registro.items[posicion];
    if (!entrega || aNumero(entrega.cantidadEntregada) > 0 || !seCorrige(linea)) return [];
    const facturadas = entrega.facturadas ?? 0;
    return [facturadas > linea.unidades ? conUnidades(linea, facturadas) : linea];
  });
  const { quitadas: _antes, ...visita } = registro;
  return {
    items: entregadas,
    total: sumarPesos(entregadas.map(({ subtotal }) => subtotal)),
    totalAntesSaldo: total,
    registroEntrega: {
      ...visita,
      items: pares.map(({ entrega }) => entrega),
      ...(quitadas.length > 0 && { quitadas }),
      ...(fidelizacionRecompensa && {
        topeRecompensa: registro.topeRecompensa ?? fidelizacionRecompensa.tope,
      }),
    },
    // Without the lines that didn't stay it might count for more.
    ...(fidelizacionRecompensa && {
      fidelizacionRecompensa: { ...fidelizacionRecompensa, tope: recompensa },
      descuentoFidelizacion: recompensa,
    }),
  };
}
