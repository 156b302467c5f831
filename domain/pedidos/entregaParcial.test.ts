/*
 * Checks that cutting a partly delivered order down to what stayed leaves the amount due as it was
 * at the door. One order worked by hand pins down the lines, the record, the goods that are out
 * and the refusal of another state. Then 2,000 generated orders compare the breakdown of the
 * charge before and after the reduction.
 */
import { expect, test } from "vitest";
import { azarCon } from "../azar";
import { getNetOrderTotal } from "../dinero";
import { desglosarCobro } from "../entregas/recaudo";
import type { RegistroEntrega } from "../entregas/registros";
import type { RecompensaFidelizacion } from "../fidelizacion/registros";
import { reducirALoEntregado } from "./entregaParcial";
import { inventarioFueraDePedido } from "./inventarioFuera";
import type { LineaPedido, Pedido } from "./pedido";
import { subtotalDeLinea } from "./precios";

/**
 * The pairs must come in the order of the order's lines, because the reduction matches lines and
 * record by position, not by sku.
 */
function unRegistro(entregadas: readonly (readonly [sku: string, unidades: number])[]): RegistroEntrega {
  return {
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
    items: entregadas.map(([sku, cantidadEntregada]) => ({
      sku,
      nombre: "",
      presentacion: "",
      precio: 0,
      causaNovedad: "AVERIA_RUTA",
      cantidadSolicitada: 4,
      cantidadEntregada,
    })),
    recaudo: {
      monto: 0,
      metodo: "NO_PAGO",
      montoEfectivo: 0,
      montoTransferencia: 0,
      cuentaEfectivo: "",
      cuentaTransferencia: "",
    },
  };
}

test("an order delivered in part keeps what stayed with the client, at what he owes for it", () => {
  const pedido: Pedido = {
    estado: "PARCIAL",
    items: [
      { sku: "A", precio: 10, unidades: 4, subtotal: 40 },
      { sku: "B", precio: 10, unidades: 4, descuento: 10, subtotal: 36 },
    ],
    registroEntrega: unRegistro([
      ["A", 0],
      ["B", 1],
    ]),
  };
  const reducido = reducirALoEntregado(pedido);
  // A came back whole and drops out of both lists. One unit of B stayed: 10 less 10 % is 9, and
  // the record now says that 1 was asked for and 1 delivered.
  expect(reducido).toMatchObject({
    items: [{ sku: "B", unidades: 1, subtotal: 9 }],
    total: 9,
    totalAntesSaldo: 9,
    registroEntrega: { items: [{ sku: "B", cantidadSolicitada: 1, cantidadEntregada: 1 }] },
  });
  // Nothing moves: what didn't stay came back with the delivery.
  expect(inventarioFueraDePedido({ ...pedido, ...reducido })).toEqual(inventarioFueraDePedido(pedido));
  // The record is still there, so it is the state alone that refuses.
  expect(() => reducirALoEntregado({ ...pedido, estado: "ENTREGADO" })).toThrow("entrega parcial");
});

test("whatever was ordered, given and rewarded, as much is due after the approval as at the door", () => {
  // The draws depend on SEED from the environment, so a failing run is repeated with the same
  // seed.
  const azar = azarCon(Number(process.env.SEED));
  // Naming a value twice gives it more weight: a discount list of 0, 0, 12.5 and 33.3 leaves many
  // lines without one.
  const unoDe = <Uno>(...lista: Uno[]) => lista[azar(lista.length)] as Uno;
  // The reward points at sku A, which is the first line of every generated order, so a reward on
  // products finds something to apply to. Its cap runs from 10 to 5,000 in steps of ten.
  const recompensa = (): RecompensaFidelizacion => ({
    id: "r",
    nombre: "Premio",
    puntos: 1,
    vigenciaDias: 30,
    tipo: unoDe("DESCUENTO_FIJO", "PORCENTAJE", "PRODUCTO"),
    valor: 1 + azar(60),
    tope: 10 * (1 + azar(500)),
    alcance: unoDe("FACTURA", "PRODUCTOS", "MENOR_PRECIO"),
    skus: ["A"],
    sku: "A",
    cantidad: 1 + azar(2),
    combinarOfertas: azar(2) === 0,
  });
  for (let caso = 0; caso < 2_000; caso++) {
    const items = Array.from({ length: 1 + azar(4) }, (_, i): LineaPedido => {
      const unidades = 1 + azar(12);
      // Prices have cents, up to 1,999.99, so that a rounding difference between both breakdowns
      // can show.
      const precio = azar(200_000) / 100;
      const descuento = unoDe(0, 0, 12.5, 33.3);
      const deOferta = azar(4) === 0 ? { oferta_aplicada_id: "O" } : {};
      const subtotal = subtotalDeLinea(precio, unidades, descuento);
      return { sku: "ABCD"[i] ?? "", precio, unidades, descuento, subtotal, ...deOferta };
    });
    // The + 1 lets a line stay whole; 0 lets it come back whole and be dropped.
    const entregadas = items.map(({ sku, unidades }) => [sku, azar(unidades + 1)] as const);
    const pedido: Pedido = {
      estado: "PARCIAL",
      items,
      saldoFavorAplicado: unoDe(0, 0, 500),
      fidelizacionRecompensa: azar(2) === 0 ? recompensa() : null,
      registroEntrega: unRegistro(entregadas),
    };
    // The reduction returns neither the state nor the balance used, so both carry over from the
    // order and the same breakdown can be asked of it again.
    const despues = { ...pedido, ...reducirALoEntregado(pedido) };
    const enLaPuerta = desglosarCobro(pedido, pedido.registroEntrega?.items ?? []);
    const aprobado = desglosarCobro(despues, despues.registroEntrega.items);
    const datos = `case ${caso}`;
    // The reward is compared as well as the total: with lines gone it could count for more, which
    // the reduction prevents by lowering its cap to what it was worth at the door.
    expect([aprobado.total, aprobado.recompensa], datos).toEqual([enLaPuerta.total, enLaPuerta.recompensa]);
    // The balance is 0 on both sides because the reduction computes totalAntesSaldo without it.
    expect(getNetOrderTotal({ ...despues, saldoFavorAplicado: 0 }), datos).toBe(
      desglosarCobro({ ...pedido, saldoFavorAplicado: 0 }, pedido.registroEntrega?.items ?? []).total,
    );
  }
});
