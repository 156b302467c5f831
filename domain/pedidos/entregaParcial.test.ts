import { expect, test } from "vitest";
import type { LineaEntrega, RegistroEntrega } from "../entregas/registros";
import { reducirALoEntregado } from "./entregaParcial";
import { inventarioFueraDePedido } from "./inventarioFuera";
import type { Pedido } from "./pedido";

test("an order delivered in part keeps what stayed with the client, at what he owes for it", () => {
  const entregada = (sku: string, cantidadEntregada: number): LineaEntrega => ({
    sku,
    nombre: "",
    presentacion: "",
    precio: 0,
    causaNovedad: "AVERIA_RUTA",
    cantidadSolicitada: 4,
    cantidadEntregada,
  });
  const registroEntrega: RegistroEntrega = {
    pedidoId: "P",
    clienteId: "",
    clienteNombre: "",
    entregadorId: "",
    entregadorNombre: "",
    fecha: "",
    npsScore: 5,
    estadoFinal: "ENTREGADO_PARCIAL",
    observaciones: "",
    createdAt: null,
    items: [entregada("A", 0), entregada("B", 1)],
    recaudo: {
      monto: 0,
      metodo: "NO_PAGO",
      montoEfectivo: 0,
      montoTransferencia: 0,
      cuentaEfectivo: "",
      cuentaTransferencia: "",
    },
  };
  const pedido: Pedido = {
    estado: "PARCIAL",
    items: [
      { sku: "A", precio: 10, unidades: 4, subtotal: 40 },
      { sku: "B", precio: 10, unidades: 4, descuento: 10, subtotal: 36 },
    ],
    registroEntrega,
  };
  const reducido = reducirALoEntregado(pedido);
  expect(reducido).toMatchObject({
    items: [{ sku: "B", unidades: 1, subtotal: 9 }],
    total: 9,
    totalAntesSaldo: 9,
    registroEntrega: { items: [{ sku: "B", cantidadSolicitada: 1, cantidadEntregada: 1 }] },
  });
  // Nothing moves: what didn't stay came back with the delivery.
  expect(inventarioFueraDePedido({ ...pedido, ...reducido })).toEqual(inventarioFueraDePedido(pedido));
  expect(() => reducirALoEntregado({ ...pedido, estado: "ENTREGADO" })).toThrow("entrega parcial");
});
